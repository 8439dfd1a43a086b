// A benchmark for the startup check that finds missing or damaged containers. If nothing has changed, the
// check must not cost more than calculating the checksum of each container once.
#include <string>
#include <vector>

#include "client/resources/container_files.h"
#include "client/resources/resource_controller.h"
#include "compare.h"
#include "framework/core/data/checksum.h"
#include "framework/core/io/directory.h"
#include "support/temporary_folder.h"

namespace {

constexpr int kContainers = 500;
constexpr std::size_t kContainerBytes = 256 * 1024;

void unchangedList(benchmark::State& state) {
    const TemporaryFolder folder;
    tamselBase::IO::Directory::getIMP()->initialize(folder.path().c_str());
    ResourceController* const resources = ResourceController::getInstance();
    bench::require(resources, "preparing the pool");

    const std::vector<std::uint8_t> content(kContainerBytes);
    const std::string crc = std::to_string(QV_crc32(0, content.data(), content.size()));
    std::vector<std::string> paths;
    std::string list = R"({"resources": [)";
    for (int i = 0; i < kContainers; ++i) {
        const std::string name = std::to_string(i) + ".nty";
        paths.push_back(inCacheFolder(kContainerFolder) + "character/" + name);
        bench::require(writeContainerFile(paths.back(), content), "writing");
        list += R"({"type": "character", "url": "https://localhost", "name": ")" + name + R"(", "crc32": )" +
                crc + "},";
    }
    list.back() = ']';
    list += '}';
    resources->setUpdateResourceParams({ResourceController::kCharacter}, {ResourceController::kEverySubType},
                                       {});

    bench::Comparison comparison(state, 1.1);
    for (auto _ : state) {
        comparison.turn(
            [&] {
                ResourceController::clearCRCCache();
                resources->parseResList(list.c_str());
                resources->updateDLList();
            },
            [&] {
                for (const std::string& path : paths) QV_crc_from_file(path.c_str(), nullptr);
            });
        int done = 0, total = 0;
        resources->getUpdateProgress(&done, &total);
        bench::require(total == 0 && resources->includeResList(paths.back()),
                       "finding all containers up to date");
    }
}
BENCHMARK(unchangedList)->Iterations(20)->UseManualTime();

}  // namespace

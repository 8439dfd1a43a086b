// The game's own content, as it was built, against what the game asks for (content/required/).
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/core/archive/qv_file_decoder.h"
#include "framework/core/container/nty_reader.h"
#include "framework/core/io/memory_stream.h"
#include "framework/core/settings/service_settings.h"
#include "pack/build.h"
#include "pack/parallel.h"
#include "pack/requirements.h"

using namespace tamselBase;
namespace fs = std::filesystem;

namespace {

fs::path sources() {
    return fs::path(std::getenv("HOUSE_SOURCE")) / "content";
}

const pack::Catalogue& catalogue() {
    static const pack::Catalogue all(sources(), pack::Catalogue::Layout::kGame);
    return all;
}

}  // namespace

TEST(Content, HasAllThatTheGameAsksFor) {
    EXPECT_NO_THROW(
        pack::throwAll(pack::findFaults(catalogue(), sources() / "required", pack::Cache::ofUser())))
        << "`pack check` names them all";
}

TEST(Content, TheArchivesHoldWhatTheSourcesSay) {
    const std::string& text = settings::serviceSettings().key("resource");
    const Data::QV159::TamselKey key(text.data(), std::uint32_t(text.size()));
    for (const pack::Product& product : catalogue().getProducts()) {
        if (!product.isArchive) continue;
        Data::NtyReader archive;
        ASSERT_TRUE(archive.open(fs::absolute(product.path).c_str(), nullptr)) << product.path;
        EXPECT_EQ(archive.getSegmentCount(), product.assets.size()) << product.path;
        for (const pack::Asset& asset : product.assets) {
            unsigned member = 0;
            IO::BinaryStream out;
            ASSERT_GE(archive.findSegmentByTitle(asset.name.c_str(), &member), 0) << asset.name;
            ASSERT_GE(util::QVFileDecoder::extractToStream(&key, &archive, &out, member), 0) << asset.name;
            EXPECT_TRUE(std::string(out.bytes().begin(), out.bytes().end()) ==
                        pack::make(asset, pack::Cache::ofUser()))
                << asset.name;
        }
    }
}

#include "framework/core/archive/nty_pool_fso.h"

#include <cstring>

#include "framework/core/io/path.h"
#include "framework/core/platform/file_primitives.h"

namespace tamselBase::util::GNP {

void NtyPoolFSO::voiden(const char* path, bool isFolder) {
    const std::string given(path, strnlen(path, kMaxPathLength));
    isSet_ = true;

    IO::Path::IMP* const paths = IO::Path::getIMP();
    if (!IO::Path::lookupPathName(path_, given.c_str()) || path_.empty()) path_ = given;
    char part[1024] = "";
    const bool named = paths->getFileName(part, sizeof part, path_.c_str()) == 0 && *part;
    fileName_ = named ? part : given;
    const bool placed = !isFolder && paths->getPathName(part, sizeof part, path_.c_str()) == 0;
    folder_ = placed ? part : path_;
}

int NtyPoolFSO::unlink() const {
    return isSet_ && !isAsset() ? QV_io_remove(path_.c_str()) : 0;
}

}  // namespace tamselBase::util::GNP

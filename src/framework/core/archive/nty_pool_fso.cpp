#include "framework/core/archive/nty_pool_fso.h"

#include <cstring>

#include "framework/core/io/path.h"
#include "framework/core/platform/file_primitives.h"

namespace tamselBase::util::GNP {

void NtyPoolFSO::voiden(const char* path, bool isFolder) {
    m_rawPath.assign(path, strnlen(path, longestPath));
    m_isFolder = isFolder;
    m_isSet = true;

    IO::Path::IMP* const paths = IO::Path::getIMP();
    if (!IO::Path::lookupPathName(m_path, m_rawPath.c_str()) || m_path.empty()) m_path = m_rawPath;
    char part[1024] = "";
    const bool named = paths->getFileName(part, sizeof part, m_path.c_str()) == 0 && *part;
    m_fileName = named ? part : m_rawPath;
    const bool placed = !isFolder && paths->getPathName(part, sizeof part, m_path.c_str()) == 0;
    m_folder = placed ? part : m_path;
}

int NtyPoolFSO::unlink() const {
    return m_isSet && !isAsset() ? QV_io_remove(m_path.c_str()) : 0;
}

}  // namespace tamselBase::util::GNP

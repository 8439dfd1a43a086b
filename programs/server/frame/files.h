// Whole files, locks on files, and the server's log. Failures are thrown with a sentence that names the file.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace server {

std::string readFile(const std::filesystem::path& file);
// For its owner's eyes only. A reader finds the old content or the new one, never a part, also after a power
// cut.
void replaceFile(const std::filesystem::path& file, std::string_view bytes);

// A lock between processes that ends with its holder, however he ends.
class FileLock {
public:
    explicit FileLock(const std::filesystem::path& file);
    ~FileLock();
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;

    void acquire();
    bool tryAcquire();
    // With others. The program that this process turns into keeps it.
    void acquireShared();

private:
    int descriptor_;
};

// One line on standard error. Never a password, a key, a query or a body.
void logLine(const std::string& line);

}  // namespace server

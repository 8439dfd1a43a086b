// Writes the saved battle behind the frames' back, one write at a time. For one thread; each write has its
// own.
#pragma once

#include <future>
#include <string>

#include "battle/saving/resume_file.h"

namespace Battle {

class ResumeWriter {
public:
    ~ResumeWriter() { finish(); }

    // After the write before it. Without a thread to be had, at once.
    void startWriter(ResumeFile file, std::string document);
    // Whoever else touches the file calls this first: a late write would bring a deleted battle back.
    void finish();

private:
    std::future<void> running_;
};

}  // namespace Battle

#include "battle/saving/resume_writer.h"

#include <memory>

#include "framework/core/platform/result.h"
#include "framework/core/threading/artillery.h"

namespace Battle {

namespace {

using Write = std::packaged_task<void()>;

void WriterThreadProc(void* task) {
    const std::unique_ptr<Write> write(static_cast<Write*>(task));
    (*write)();
}

}  // namespace

void ResumeWriter::startWriter(ResumeFile file, std::string document) {
    finish();
    // Errors aren't reported, because the next save tries again.
    auto write = std::make_unique<Write>(
        [file = std::move(file), document = std::move(document)] { file.writeToFile(document); });
    running_ = write->get_future();
    Write* const task = write.release();
    if (tamselBase::failed(tamselBase::Threading::Artillery::init()->runImmediate_f(task, WriterThreadProc)))
        WriterThreadProc(task);
}

void ResumeWriter::finish() {
    if (running_.valid()) running_.get();
}

}  // namespace Battle

// What the framework needs of the phone: the Java machine, the activity, the app's files folder, and files
// that may also be assets of the app. Written once at start-up, read from every thread afterwards.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "phone/java/jni.h"

struct AAsset;
struct AAssetManager;

struct qv_android_context_t {
    jobject assetManagerObject = nullptr;  // global reference
    AAssetManager* assetManager = nullptr;
    std::string filesFolder;  // absolute, at most 1023 characters
};

// Steps of the start-up that belong to rooms above this one.
struct qv_android_start_steps_t {
    std::function<void()> initializeSound;
    // Makes the app's folders below the files folder (tamselBase::IO::prepareAppFolders).
    std::function<void()> prepareFolders;
};

// Ends silently at the first thing that is missing and keeps what was done until then.
void QV_android_init(JavaVM* vm, jobject activity, const qv_android_start_steps_t& steps);
void QV_android_init_helper(JavaVM* vm, jobject activity);
void QV_android_terminate();

// Null for a thread that is not attached; never attaches one.
JNIEnv* QV_android_get_current_JNIEnv();
JavaVM* QV_android_get_VM();
const qv_android_context_t* QV_android_get_context();

// Ends in the app's crash reporter on the Java side.
void QV_android_throw(const void* ignored, const char* format, ...) __attribute__((format(printf, 2, 3)));

// A readable descriptor with the place of the data in it, for those who play or read it themselves.
struct qv_android_descriptor_t {
    std::int32_t descriptor = -1;
    std::int32_t start = 0;
    std::int32_t length = 0;
};

// An open file or asset. Positions count from the start of its own data.
struct qv_android_io_t {
    enum Kind { none = -1, asset_file = 0, descriptor_file = 1 };

    Kind kind = none;
    int descriptor = -1;
    AAsset* asset = nullptr;
    qv_android_descriptor_t descriptorRange;  // filled in descriptor mode only
    bool window = false;  // an asset inside a larger file: only descriptorRange's range belongs to it
};

// Flags of QV_io_open and QV_IO_DESCRIPTOR. Null for a failure.
qv_android_io_t* QV_android_io_open(const char* path, std::uint32_t flags);
int QV_android_io_close(qv_android_io_t** file);
std::int64_t QV_android_io_get_length(qv_android_io_t* file);
std::int64_t QV_android_io_read(qv_android_io_t* file, void* buffer, std::int64_t length);
std::int64_t QV_android_io_write(qv_android_io_t* file, const void* buffer, std::int64_t length);
std::int64_t QV_android_io_seek(qv_android_io_t* file, std::int64_t offset, int whence);
std::int64_t QV_android_io_tell(qv_android_io_t* file);

// Assets are found by their plain name only: a name with a "/" is a path of the file system.
int QV_android_dir_exists(const char* path);
int QV_android_dir_stat(const char* path, std::uint32_t* kind);

namespace tamselBase {

// The calling thread's environment; null without a machine and for a thread that is not attached to it.
JNIEnv* environmentOf(JavaVM* vm);

// Attaches the calling thread to the Java machine for its life and detaches it again. Does nothing without
// a machine, and leaves a thread attached that was so before.
class JavaThread {
public:
    JavaThread();
    ~JavaThread();
    JavaThread(const JavaThread&) = delete;
    JavaThread& operator=(const JavaThread&) = delete;

private:
    JavaVM* vm_ = nullptr;
};

}  // namespace tamselBase

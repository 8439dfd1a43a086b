// Part of every program that is built with address checks. Touching a fresh page is most of what a test
// costs, above all in a virtual machine: so freed blocks rest for the next 32 MB instead of 256, which is
// still many seconds of play, and no page goes back to the system.
extern "C" const char* __asan_default_options() {
    return "quarantine_size_mb=32:allocator_release_to_os_interval_ms=-1:clear_shadow_mmap_threshold="
           "16777216";
}

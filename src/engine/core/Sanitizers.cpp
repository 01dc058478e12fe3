// Suppresses false alarms in builds with sanitizers: memory that libraries never free, and locks in libraries that the
// thread sanitizer doesn't recognize.
#ifdef __has_feature
#if __has_feature(address_sanitizer)
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\n"
           "leak:libcrypto\n"
           "leak:libssl\n";
}
// Keeps closed libraries in memory. Otherwise, what only their own variables point to would be reported as a leak.
extern "C" int dlclose(void*) { return 0; }
#elif __has_feature(thread_sanitizer)
extern "C" const char* __tsan_default_options() { return "ignore_noninstrumented_modules=1"; }
#endif
#endif

// What the sanitizers' builds pass over: libraries that keep something for the whole run, or lock by means that the
// thread sanitizer doesn't see.
#ifdef __has_feature
#if __has_feature(address_sanitizer)
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\n"
           "leak:libcrypto\n"
           "leak:libssl\n";
}
#elif __has_feature(thread_sanitizer)
extern "C" const char* __tsan_default_options() { return "ignore_noninstrumented_modules=1"; }
#endif
#endif

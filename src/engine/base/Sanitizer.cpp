// What a build with -DSANITIZE=ON leaves alone: graphics drivers keep memory until the end, and free some in a way of
// their own.
#ifdef __SANITIZE_ADDRESS__

extern "C" const char* __asan_default_options() {
    return "detect_leaks=0:alloc_dealloc_mismatch=0";
}

#endif

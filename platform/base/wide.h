// Loops that are worth compiling for more than the plainest machine.
#pragma once

// Compiles a function for several x86 machines; the best one is chosen when the program starts. The
// choice happens before the thread sanitizer is ready, and only GCC does it for templates.
#if defined(__x86_64__) && !defined(__clang__) && !defined(ALBUMIST_THREAD_SANITIZER)
#define PLATFORM_WIDE [[gnu::target_clones("default", "avx2"), gnu::flatten]]
#else
#define PLATFORM_WIDE [[gnu::flatten]]
#endif

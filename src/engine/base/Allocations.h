// Counts what a program takes from the heap. Only for programs and tests that measure: exactly one of their files
// includes it, since it replaces the operators of the whole program.
#pragma once

#include <cstdlib>
#include <new>

namespace engine {

inline size_t AllocationCount = 0;

}  // namespace engine

// Not inlined: the compiler would take what malloc gives for what new gives.
[[gnu::noinline]] void* operator new(size_t size) {
    ++engine::AllocationCount;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept {
    std::free(memory);
}
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}

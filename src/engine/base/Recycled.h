// Memory for small things that come and go while a level plays: what one gives back, the next one takes, and the heap
// isn't asked. For the main thread.
#pragma once

#include <memory>
#include <memory_resource>

namespace engine {

// Memory that outlives everything that was made in it.
std::pmr::memory_resource* RecycledMemory();

template <typename T, typename... Arguments>
std::shared_ptr<T> MakeRecycled(Arguments&&... arguments) {
    return std::allocate_shared<T>(std::pmr::polymorphic_allocator<T>(RecycledMemory()),
                                   std::forward<Arguments>(arguments)...);
}

}  // namespace engine

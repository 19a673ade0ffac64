/*
 * Makes one pool at the first call and never destroys it, so memory can be given back even during
 * exit.
 */
#include "engine/base/Recycled.h"

namespace engine {

std::pmr::memory_resource* RecycledMemory() {
    static std::pmr::memory_resource* const memory =
        std::make_unique<std::pmr::unsynchronized_pool_resource>().release();
    return memory;
}

}  // namespace engine

#include "core/Heap.h"

#include <malloc.h>
#include <sys/mman.h>

#include <cstdint>
#include <cstdlib>

void useLargePages() {
    // The heap itself takes this block and keeps its place when it is freed, untouched. The system remembers
    // what it was told about the place.
    constexpr int size = 256 << 20, page = 4096;
    mallopt(M_MMAP_THRESHOLD, size * 2);
    mallopt(M_TRIM_THRESHOLD, size * 2);
    void* const block = std::malloc(size);
    const std::uintptr_t start = (reinterpret_cast<std::uintptr_t>(block) + page) / page * page;
    if (block) madvise(reinterpret_cast<void*>(start), size - page, MADV_HUGEPAGE);
    std::free(block);
    // Pictures and sounds still go back to the system at once.
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
}

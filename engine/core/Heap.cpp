#include "core/Heap.h"

#include <malloc.h>
#include <sys/mman.h>

#include <cstdint>
#include <cstdlib>

void useLargePagesFor(void* block, std::size_t size) {
    constexpr std::uintptr_t page = 4096;
    const auto begin = reinterpret_cast<std::uintptr_t>(block);
    const std::uintptr_t start = (begin + page - 1) / page * page, end = (begin + size) / page * page;
    if (start < end) madvise(reinterpret_cast<void*>(start), end - start, MADV_HUGEPAGE);
}

void useLargePages() {
    // Allocate a large block, request huge pages for it, and free it again: objects that are created later
    // get this memory. The two thresholds make malloc() take the block from the heap, and make free() keep it
    // there.
    constexpr int size = 256 << 20;
    mallopt(M_MMAP_THRESHOLD, size * 2);
    mallopt(M_TRIM_THRESHOLD, size * 2);
    void* const block = std::malloc(size);
    if (block) useLargePagesFor(block, size);
    std::free(block);
    // From now on, blocks of more than 1 MB, such as pictures and sounds, are allocated outside the heap if
    // it has no room for them. free() then returns them to the system immediately.
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
}

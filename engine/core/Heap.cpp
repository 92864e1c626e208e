#include "core/Heap.h"

#include <malloc.h>
#include <sys/mman.h>

#include <cstdint>
#include <cstdlib>

void expectFilling(void* block, std::size_t size) {
    constexpr std::uintptr_t page = 4096;
    const auto begin = reinterpret_cast<std::uintptr_t>(block);
    const std::uintptr_t start = (begin + page - 1) / page * page, end = (begin + size) / page * page;
    if (start < end) madvise(reinterpret_cast<void*>(start), end - start, MADV_HUGEPAGE);
}

void useLargePages() {
    // With these high thresholds, malloc() takes the block from the heap, and the heap keeps the address
    // range after free(). The advice to use huge pages stays with that range and serves later objects.
    constexpr int size = 256 << 20;
    mallopt(M_MMAP_THRESHOLD, size * 2);
    mallopt(M_TRIM_THRESHOLD, size * 2);
    void* const block = std::malloc(size);
    if (block) expectFilling(block, size);
    std::free(block);
    // Larger blocks, such as pictures and sounds, still go back to the system as soon as they are freed.
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
}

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
    // These thresholds make malloc() take the block from the heap instead of mapping it separately, and keep
    // the memory range after free(). Objects that are created later get this range, for which expectFilling()
    // has requested huge pages.
    constexpr int size = 256 << 20;
    mallopt(M_MMAP_THRESHOLD, size * 2);
    mallopt(M_TRIM_THRESHOLD, size * 2);
    void* const block = std::malloc(size);
    if (block) expectFilling(block, size);
    std::free(block);
    // Larger blocks, such as pictures and sounds, still go back to the system as soon as they are freed.
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
}

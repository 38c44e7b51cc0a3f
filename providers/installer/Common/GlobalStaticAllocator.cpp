#include "GlobalStaticAllocator.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <new>

namespace Common {

namespace {

// The header of a free block. A block in use has a shorter header, which only contains the size of the payload.
struct [[gnu::packed]] Block {
    uint16_t size;
    uint16_t next; // distance to the next free block in bytes, or 0 if this is the last free block
};
constexpr ptrdiff_t payloadOffset = sizeof(uint16_t);

Block* getBlockAt(void* address, ptrdiff_t offset = 0)
{
    return reinterpret_cast<Block*>(static_cast<char*>(address) + offset);
}

Block* getNextFreeBlock(Block* block)
{
    return block->next ? getBlockAt(block, block->next) : nullptr;
}

// Returns the distance from a block to the next free block in bytes, or 0 if "next" is null.
uint16_t getDistance(Block* block, Block* next)
{
    return next ? reinterpret_cast<char*>(next) - reinterpret_cast<char*>(block) : 0;
}

class Pool {
public:
    Pool() { *_firstFree = {sizeof _bytes, 0}; }

    size_t getFreeBlockCount() const { return _freeBlockCount; }
    bool contains(void const* address) const { return address >= _bytes && address < _bytes + sizeof _bytes; }

    // Returns a block of this size, or null if no free block fits. The size includes the header of the block. All bytes
    // after the header are 0. A larger free block only fits if its unused rest has room for the header of another free
    // block.
    Block* allocate(size_t size)
    {
        Block* previous = nullptr;
        auto* block = _firstFree;
        while (block && block->size != size && block->size < size + sizeof(Block))
            block = getNextFreeBlock(previous = block);
        if (!block)
            return nullptr;
        auto* next = getNextFreeBlock(block);
        if (block->size > size) {
            auto* const remainder = getBlockAt(block, size);
            *remainder = {static_cast<uint16_t>(block->size - size), getDistance(remainder, next)};
            next = remainder;
        } else {
            --_freeBlockCount;
        }
        setNextFreeBlock(previous, next);
        std::memset(block, 0, size);
        block->size = size - payloadOffset;
        return block;
    }

    void release(Block* block)
    {
        auto const size = block->size + payloadOffset;
        Block* previous = nullptr;
        auto* next = _firstFree;
        while (next && next < block)
            next = getNextFreeBlock(previous = next);
        std::memset(block, 0, size);
        *block = {static_cast<uint16_t>(size), getDistance(block, next)};
        setNextFreeBlock(previous, block);
        ++_freeBlockCount;
        mergeWithNextIfAdjacent(block);
        if (previous)
            mergeWithNextIfAdjacent(previous);
    }

private:
    // Sets the successor of a free block in the list. If "previous" is null, "next" becomes the first free block.
    void setNextFreeBlock(Block* previous, Block* next)
    {
        if (previous)
            previous->next = getDistance(previous, next);
        else
            _firstFree = next;
    }

    // Merges a free block with the next free block if the two are adjacent.
    void mergeWithNextIfAdjacent(Block* block)
    {
        if (block->next != block->size)
            return;
        auto* const next = getNextFreeBlock(block);
        auto* const afterNext = getNextFreeBlock(next);
        block->size += next->size;
        block->next = getDistance(block, afterNext);
        --_freeBlockCount;
    }

    char _bytes[65535] = {};
    Block* _firstFree = getBlockAt(_bytes);
    size_t _freeBlockCount = 1;
};

std::array<Pool, 10>& getPools()
{
    static std::array<Pool, 10> instance;
    return instance;
}

} // namespace

void* GlobalStaticAllocator::operator new(size_t size)
{
    auto const blockSize = std::max(size + payloadOffset, sizeof(Block));
    std::array<Pool*, 10> sortedPools;
    std::ranges::transform(getPools(), sortedPools.begin(), [](Pool& pool) { return &pool; });
    std::ranges::stable_sort(sortedPools, {}, &Pool::getFreeBlockCount);
    for (auto* const pool : sortedPools)
        if (auto* const block = pool->allocate(blockSize))
            return getBlockAt(block, payloadOffset);
    throw std::bad_alloc();
}

void GlobalStaticAllocator::operator delete(void* object)
{
    for (auto& pool : getPools())
        if (pool.contains(object))
            pool.release(getBlockAt(object, -payloadOffset));
}

void* GlobalStaticAllocator::allocateSlot(size_t elementSize, size_t count, void* array, char* used, int overflowPolicy)
{
    auto* const slot = std::find(used, used + count, 0);
    if (slot != used + count) {
        *slot = 1;
        return static_cast<char*>(array) + (slot - used) * elementSize;
    }
    return overflowPolicy == takeFromPool ? operator new(elementSize) : overflowPolicy == reuseFirst ? array : nullptr;
}

void GlobalStaticAllocator::releaseSlot(void* slot, size_t elementSize, void* array, char* used, int overflowPolicy)
{
    if (overflowPolicy == takeFromPool) {
        operator delete(slot);
        return;
    }
    std::memset(slot, 0xDD, elementSize);
    used[(static_cast<char*>(slot) - static_cast<char*>(array)) / elementSize] = 0;
}

} // namespace Common

#include "GlobalStaticAllocator.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <new>

namespace Common {

namespace {

// How a free block begins. A block in use begins with the size of its payload, which follows at once.
struct [[gnu::packed]] Block {
    uint16_t size;
    uint16_t next; // distance to the next free one, 0: none
};
constexpr ptrdiff_t payloadAt = sizeof(uint16_t);

Block* blockAt(void* place, ptrdiff_t distance = 0)
{
    return reinterpret_cast<Block*>(static_cast<char*>(place) + distance);
}

Block* nextOf(Block* block)
{
    return block->next ? blockAt(block, block->next) : nullptr;
}

uint16_t distance(Block* block, Block* next)
{
    return next ? reinterpret_cast<char*>(next) - reinterpret_cast<char*>(block) : 0;
}

class Pool {
public:
    Pool() { *_first = {sizeof _bytes, 0}; }

    size_t freeBlocks() const { return _freeBlocks; }
    bool holds(void const* place) const { return place >= _bytes && place < _bytes + sizeof _bytes; }

    // A block of that size, all zero but for its beginning; null when there is none.
    Block* take(size_t size)
    {
        Block* before = nullptr;
        auto* block = _first;
        while (block && block->size != size && block->size < size + sizeof(Block))
            block = nextOf(before = block);
        if (!block)
            return nullptr;
        auto* rest = nextOf(block);
        if (block->size > size) {
            auto* const remainder = blockAt(block, size);
            *remainder = {static_cast<uint16_t>(block->size - size), distance(remainder, rest)};
            rest = remainder;
        } else {
            --_freeBlocks;
        }
        link(before, rest);
        std::memset(block, 0, size);
        block->size = size - payloadAt;
        return block;
    }

    void give(Block* block)
    {
        auto const size = block->size + payloadAt;
        Block* before = nullptr;
        auto* after = _first;
        while (after && after < block)
            after = nextOf(before = after);
        std::memset(block, 0, size);
        *block = {static_cast<uint16_t>(size), distance(block, after)};
        link(before, block);
        ++_freeBlocks;
        joinNext(block);
        if (before)
            joinNext(before);
    }

private:
    void link(Block* before, Block* block)
    {
        if (before)
            before->next = distance(before, block);
        else
            _first = block;
    }

    void joinNext(Block* block)
    {
        if (block->next != block->size)
            return;
        auto* const next = nextOf(block);
        auto* const after = nextOf(next);
        block->size += next->size;
        block->next = distance(block, after);
        --_freeBlocks;
    }

    char _bytes[65535] = {};
    Block* _first = blockAt(_bytes);
    size_t _freeBlocks = 1;
};

std::array<Pool, 10>& pools()
{
    static std::array<Pool, 10> instance;
    return instance;
}

} // namespace

void* GlobalStaticAllocator::operator new(size_t size)
{
    auto const need = std::max(size + payloadAt, sizeof(Block));
    std::array<Pool*, 10> order;
    std::ranges::transform(pools(), order.begin(), [](Pool& pool) { return &pool; });
    std::ranges::stable_sort(order, {}, &Pool::freeBlocks);
    for (auto* const pool : order)
        if (auto* const block = pool->take(need))
            return blockAt(block, payloadAt);
    throw std::bad_alloc();
}

void GlobalStaticAllocator::operator delete(void* object)
{
    for (auto& pool : pools())
        if (pool.holds(object))
            pool.give(blockAt(object, -payloadAt));
}

void* GlobalStaticAllocator::allocateSlot(size_t elementSize, size_t count, void* array, char* used, int overflow)
{
    auto* const slot = std::find(used, used + count, 0);
    if (slot != used + count) {
        *slot = 1;
        return static_cast<char*>(array) + (slot - used) * elementSize;
    }
    return overflow == takeFromPool ? operator new(elementSize) : overflow == reuseFirst ? array : nullptr;
}

void GlobalStaticAllocator::releaseSlot(void* slot, size_t elementSize, void* array, char* used, int overflow)
{
    if (overflow == takeFromPool) {
        operator delete(slot);
        return;
    }
    std::memset(slot, 0xDD, elementSize);
    used[(static_cast<char*>(slot) - static_cast<char*>(array)) / elementSize] = 0;
}

} // namespace Common

#pragma once

#include <cstddef>

namespace Common {

// Base class for objects that are stored in ten pools of 65,535 bytes each, not on the heap. "new" throws
// std::bad_alloc if no pool has a free block that fits. Objects may be stored at unaligned addresses. Not thread-safe.
class GlobalStaticAllocator {
public:
    static void* operator new(size_t size);
    static void* operator new[](size_t size) { return operator new(size); }
    static void operator delete(void* object);
    static void operator delete[](void* objects) { operator delete(objects); }

    // These operators accept an argument, as in "new (argument) Type", and ignore it.
    template <class Ignored>
    static void* operator new(size_t size, Ignored const&)
    {
        return operator new(size);
    }
    template <class Ignored>
    static void* operator new[](size_t size, Ignored const&)
    {
        return operator new(size);
    }

    // What allocateSlot() does if every slot of the array is in use.
    enum OverflowPolicy {
        fail = 0,         // returns null
        takeFromPool = 2, // returns memory from the pools
        reuseFirst = 4,   // returns the first slot, although it is in use
    };

    // Returns the first free slot of an array and marks it as used. The array "used" has one flag for each slot. If no
    // slot is free, the result depends on overflowPolicy.
    static void* allocateSlot(size_t elementSize, size_t count, void* array, char* used, int overflowPolicy);
    // Releases a slot that allocateSlot() has returned. With the policy takeFromPool, this function only releases
    // memory from the pools, and ignores slots of the array. These slots stay marked as used, and can't be allocated
    // again.
    static void releaseSlot(void* slot, size_t elementSize, void* array, char* used, int overflowPolicy);
};

} // namespace Common

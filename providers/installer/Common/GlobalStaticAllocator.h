#pragma once

#include <cstddef>

namespace Common {

// The base of classes whose objects live in ten pools of 65,535 bytes each instead of on the heap. What fits nowhere
// throws std::bad_alloc. The pools have no lock, and hand out odd addresses too.
class GlobalStaticAllocator {
public:
    static void* operator new(size_t size);
    static void* operator new[](size_t size) { return operator new(size); }
    static void operator delete(void* object);
    static void operator delete[](void* objects) { operator delete(objects); }

    // The same, whatever else is given.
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

    // What happens when every slot of an array is in use.
    enum Overflow { fail = 0, takeFromPool = 2, reuseFirst = 4 };

    // The first free slot of an array; null when there is none and the overflow has no other answer.
    static void* allocateSlot(size_t elementSize, size_t count, void* array, char* used, int overflow);
    // With takeFromPool only what came from the pool is given back; slots stay in use.
    static void releaseSlot(void* slot, size_t elementSize, void* array, char* used, int overflow);
};

} // namespace Common

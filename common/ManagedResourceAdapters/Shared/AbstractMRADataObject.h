#pragma once

#include <cstdint>

// Base class for the records of an adapter. The caller creates a record, and the adapter copies its data into it.
class AbstractMRADataObject {
public:
    virtual ~AbstractMRADataObject() = default;
    virtual void logData() = 0;

    // For the records of fans, power supplies and their redundancy groups: the position in the adapter's list, from 1.
    // 0 for all other records.
    int32_t index = 0;

protected:
    AbstractMRADataObject() = default;
    AbstractMRADataObject(AbstractMRADataObject const&) = default;
    AbstractMRADataObject& operator=(AbstractMRADataObject const&) = default;
};

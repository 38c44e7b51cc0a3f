#pragma once

#include <cstdint>

// Base class for the records of the adapters for processors, fans and power supplies. The caller creates an empty
// record, and the adapter fills this record with data.
class AbstractMRADataObject {
public:
    virtual ~AbstractMRADataObject() = default;
    virtual void logData() = 0;

    // The position of the record in the adapter's list, beginning with 1. Only the adapters for fans, power supplies
    // and their redundancy groups set this member. It is 0 in all other records.
    int32_t index = 0;

protected:
    AbstractMRADataObject() = default;
    AbstractMRADataObject(AbstractMRADataObject const&) = default;
    AbstractMRADataObject& operator=(AbstractMRADataObject const&) = default;
};

#pragma once

#include <cstdint>

// One record of an adapter that copies its records. The caller owns it and hands it in to be filled.
class AbstractMRADataObject {
public:
    virtual ~AbstractMRADataObject() = default;
    virtual void logData() = 0;

    // Set with each record: its place in the adapter's list, counted from 1; 0 where there is but one record.
    int32_t index = 0;

protected:
    AbstractMRADataObject() = default;
    AbstractMRADataObject(AbstractMRADataObject const&) = default;
    AbstractMRADataObject& operator=(AbstractMRADataObject const&) = default;
};

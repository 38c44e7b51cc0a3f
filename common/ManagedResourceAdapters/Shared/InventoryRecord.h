#pragma once

#include "BmcSession.h"
#include "toValidText.h"

#include <cstring>
#include <string>

// The inventory record of a part, read from the BMC. If error() returns BMC_FRU_PARSEABLE, some fields may be wrong. If
// it returns any other error, there is no data.
class InventoryRecord {
public:
    InventoryRecord(BMC_t& bmc, int fruId) : _error(ZMV::callBmc(BMC_FRU_read, &bmc, fruId, 255, &_record)) {}
    ~InventoryRecord() { BMC_FRU_free(&_record); }
    InventoryRecord(InventoryRecord const&) = delete;
    InventoryRecord& operator=(InventoryRecord const&) = delete;

    int error() const { return _error; }
    FRU_t const& operator*() const { return _record; }
    FRU_t const* operator->() const { return &_record; }

private:
    FRU_t _record = {};
    int const _error;
};

// Returns the text of a field. The text ends at the first zero byte, or at the length that the field specifies.
inline std::string getText(FRU_field_t const& field)
{
    return ZMV::toValidText({field.text, strnlen(field.text, field.typeLength & 0x3F)});
}

#pragma once

#include <algorithm>
#include <string>
#include <vector>

// Removes all blanks. Use this for serial numbers and names that become part of an identifier, because the firmware
// pads them with blanks.
inline std::string removeBlanks(std::string text)
{
    std::erase(text, ' ');
    return text;
}

// Identifies a drive, a volume or an enclosure among the devices of its controller. A device usually has the same
// identity each time the controller is read. Devices of different controllers may have the same identity.
struct RilexIdentity {
    std::string serialNumber;
    std::string place; // such as the numbers of the box and the bay; empty if the serial number is sufficient

    friend auto operator<=>(RilexIdentity const&, RilexIdentity const&) = default;
};

// Returns a pointer to the record with this identity in the list, or null if there is none.
template <class Record>
Record const* findRecord(std::vector<Record> const& records, RilexIdentity const& identity)
{
    auto const found = std::ranges::find(records, identity, &Record::getIdentity);
    return found == records.end() ? nullptr : &*found;
}

#pragma once

#include <algorithm>
#include <string>
#include <vector>

// Firmware fills up numbers and names with blanks, which identifiers leave out.
inline std::string withoutBlanks(std::string text)
{
    std::erase(text, ' ');
    return text;
}

// What a drive, a volume or an enclosure is recognised by from one state of its controller to the next, and by those
// who publish it. Other controllers may have a device of the same identity.
struct RilexIdentity {
    std::string serialNumber;
    std::string place; // where the serial number alone doesn't do

    friend auto operator<=>(RilexIdentity const&, RilexIdentity const&) = default;
};

// Null when there is none. The record stays that of the list.
template <class Record>
Record const* findRecord(std::vector<Record> const& records, RilexIdentity const& identity)
{
    auto const found = std::ranges::find(records, identity, &Record::identity);
    return found == records.end() ? nullptr : &*found;
}

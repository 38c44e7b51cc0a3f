// The test fixture for RAID controllers.
//
// The expected events are numbers from common/catalogues/events.inc: 1 to 11 are about controllers, 101 to 103 about
// volumes, 201 to 207 about drives, and 301 to 309 about enclosures. The values of OperationalStatus are 0 (unknown),
// 2 (OK), 3 (degraded) and 6 (failed).
#pragma once

#include "ProviderTest.h"

// A server with two controllers. The drives of both controllers have the same bay numbers. The second drive of each
// controller has no serial number.
inline machine::Json const raidRack = machine::Json::parse(R"json({
    "host": {"name": "srv1"},
    "bmc": {},
    "smbios": {"systemSlots": [{"slotId": 3, "pci": "0b:00.0"}, {"slotId": 4, "pci": "0c:00.0"}]},
    "raid": {
        "0b:00.0": {
            "board": 1, "serialNumber": " P1 23ABC ",
            "enclosures": {"1": {"paths": ["1I"]}},
            "drives": {
                "0": {"box": 1, "bay": 1, "paths": ["1I"], "serialNumber": " A 01", "model": "XY 100",
                      "firmWareRevision": "5.06", "totalBlocks": 1000000},
                "1": {"box": 1, "bay": 2, "paths": ["1I", "2I"]},
                "2": {"box": 1, "bay": 3, "paths": ["1I"], "serialNumber": "A03", "model": "XY 100"}},
            "volumes": {"L 1": {"tolerance": 2, "data": [0, 1], "spares": {"2": null}, "totalBlocks": 900000}}},
        "0c:00.0": {
            "board": 2, "serialNumber": "Q9",
            "drives": {
                "0": {"box": 1, "bay": 1, "paths": ["1I"], "serialNumber": "B01", "model": "XY 100"},
                "1": {"box": 1, "bay": 2, "paths": ["1I"]}}}}})json");

class RaidTest : public ProviderTest {
protected:
    RaidTest() : ProviderTest("ZMVRilex", raidRack) {}

    // Resets the first controller to its original description, with the given changes.
    void resetControllerWith(char const* changes)
    {
        auto controller = raidRack["raid"]["0b:00.0"];
        controller.merge_patch(machine::Json::parse(changes));
        EXPECT_EQ(server("set /raid/0b:00.0 '" + controller.dump() + "'"), "");
    }

    // Returns the status that is published for all RAID controllers together, such as "{2}". Returns an empty string if
    // no status is published.
    std::string getAreaStatus()
    {
        auto const status = selectProperties({"GroupOperationalStatus"}, enumerate("ZMV_VZStorageSpecificCollection"));
        return status.empty() ? "" : status.substr(sizeof "GroupOperationalStatus =", 3);
    }
};

// Returns the value of the last key of each path, followed by a space: "XY100-A01 XY100-A03 ".
inline std::string getLastKeys(std::string const& paths)
{
    std::istringstream lines(paths);
    std::string ids;
    for (std::string line; std::getline(lines, line);) {
        line.pop_back();
        ids += line.substr(line.rfind('"') + 1) + ' ';
    }
    return ids;
}

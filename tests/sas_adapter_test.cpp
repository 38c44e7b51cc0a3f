// Tests of the library SasHbaMRA, which reads SAS adapters with their drives, volumes and enclosures.
#include "Machine.h"
#include "SasHbaMRA.h"

#include <gmock/gmock.h>

using machine::Json;
using machine::Machine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The first adapter has a mirrored volume on the drives D1 and D2, with the spare drive D3. These drives are in an
// enclosure. The solid-state drive D4 is connected directly to the adapter. The second adapter has no devices.
char const* const serverDescription = R"({
    "smbios": {"systemSlots": [{"slotId": 3, "pci": "0b:00.0"}], "onboardDevices": [{"instance": 1, "pci": "03:00.0"}]},
    "sas": {
        "0b:00.0": {
            "model": 12, "serialNumber": "SH1", "firmware": "1.26.82.0",
            "enclosures": {"BX1": {"address": "100", "port": "1E", "external": true, "vendor": "JQ", "product": "SHELF25",
                                   "revision": "1.05", "bays": 25, "powerSupplies": [1, 1], "fans": [1, 1],
                                   "temperatures": [1]}},
            "drives": {
                "D1": {"address": "1", "enclosure": "BX1", "bay": 1, "vendor": "JQ", "product": "DK0072", "revision": "R1",
                       "megabytes": 70007, "rpm": 10025, "carrier": {"answer": 1, "application": 12, "bootLoader": 3}},
                "D2": {"address": "2", "enclosure": "BX1", "bay": 2, "vendor": "JQ", "megabytes": 70007,
                       "blockSize": 4096},
                "D3": {"address": "3", "enclosure": "BX1", "bay": 3, "vendor": "JQ", "megabytes": 70007},
                "D4": {"address": "4", "port": 2, "external": false, "sata": true, "vendor": "ELEVENMAKERS",
                       "megabytes": 4194304, "rpm": 1, "wear": {"hours": 1000, "used": 5000},
                       "osDeviceName": "/dev/sg2"}
            },
            "volumes": {"0": {"type": 2, "megabytes": 70000, "members": ["D2", "D1"], "spares": ["D3"]}}
        },
        "03:00.0": {}
    }
})";

// The simulated server is shared by the whole program, while the fixture object and its `control`
// are new for each test. A test changes the server by JSON pointers and then updates `control`
// again. The records in `control` survive these updates, so a test can check how a record changes,
// disappears or is used again.
class SasHbaMRATest : public testing::Test {
protected:
    // Starts each test with the description above. Tests with a table of independent cases repeat
    // this call and also reset `control`, because otherwise the state of one case would influence
    // the next one.
    SasHbaMRATest() { Machine::current().start(Json::parse(serverDescription)); }

    // Sets a field of the first adapter or of a device behind this adapter.
    void setAdapterField(std::string const& pointer, Json const& value)
    {
        // The pointer must begin with a slash: "/drives/D2/product" becomes
        // "/sas/0b:00.0/drives/D2/product". A whole object such as "/volumes/0" can be replaced,
        // too. Then all its fields that aren't given again are gone.
        Machine::current().setField("/sas/0b:00.0" + pointer, value);
    }
    // Makes an operation of the simulated hardware fail. All other operations succeed.
    void makeOperationFail(std::string const& operation, std::string const& target, int errorCode = 5)
    {
        // Replaces the complete list of failures, so a second call ends the failure of the first
        // one. The target is the PCI address of an adapter, or the address of a device with 16
        // digits. The first bytes of a command can follow, so "0000000000000004 4D" only affects
        // commands to the device 4 that begin with 4D.
        Machine::current().setField("/failures", {{operation, {{target, errorCode}}}});
    }
    void removeFailures() { Machine::current().setField("/failures", Json::object()); }

    // Reads the hardware and returns the first adapter.
    SasHbaRecord const& updateAndGetFirstAdapter()
    {
        // The lists must be created first, because UpdateSasData() reads the adapters that are in
        // `control`. Both functions are called for each update, as existing records are kept and
        // only new devices are added.
        CreateSasLists(control);
        UpdateSasData(control);
        return control.hbaList.at(0);
    }
    // The number is the position in the list, starting with 1. It isn't taken from the name of the
    // drive: in one of the tests below, the drive D6 is getDrive(5), because its record is the
    // fifth one.
    SasPhyDrvRecord const& getDrive(int number) { return control.hbaList.at(0).phyDrvList.at(number - 1); }
    // Returns the first record even if its volume no longer exists. Tests must check `listed` to
    // distinguish these cases.
    SasLogDrvRecord const& getVolume() { return control.hbaList.at(0).logDrvList.at(0); }
    SasBoxRecord const& getBox() { return control.hbaList.at(0).boxList.at(0); }

    // Holds all records between two updates. The library compares new data with them, so assigning
    // an empty object makes it forget which devices were present before.
    SasListControl control;
};

} // namespace

TEST_F(SasHbaMRATest, ReadsAdapterVolumeAndEnclosure)
{
    auto const& hba = updateAndGetFirstAdapter();
    // This must be an ASSERT, because the next lines access the second record and would be invalid
    // if it didn't exist.
    ASSERT_EQ(control.hbaList.size(), 2);
    EXPECT_EQ(control.hbaList[1].controllerIndex, 1);
    // The second adapter is an onboard device and isn't in a system slot, so its slot number is 0.
    EXPECT_EQ(control.hbaList[1].slotNumber, 0);
    EXPECT_EQ(control.hbaList[1].modelCode, 2);

    EXPECT_EQ(hba.modelCode, 12);
    EXPECT_EQ(hba.slotNumber, 3);
    EXPECT_EQ(hba.serialNumber, "SH1");
    EXPECT_EQ(hba.firmwareVersion, "1.26.82.0");
    EXPECT_EQ(hba.controllerStatus, SasCondition::ok);
    EXPECT_EQ(hba.overallCondition, SasCondition::ok);
    EXPECT_FALSE(hba.hasUnreadableParts());

    // Volumes are numbered from 1, although the description calls this volume "0".
    EXPECT_EQ(getVolume().logDrvNumber, 1);
    EXPECT_EQ(getVolume().raidLevel, SasRaidLevel::raid1);
    EXPECT_EQ(getVolume().logDrvStatus, SasLogDrvStatus::ok);
    // The list contains the numbers of the drives in the order in which the volume names them. The
    // description has D2 before D1, so the result is 2, 1 and not sorted.
    EXPECT_THAT(getVolume().memberDrives, ElementsAre(2, 1));
    EXPECT_THAT(getVolume().spareDrives, ElementsAre(3));

    EXPECT_EQ(getBox().boxNumber, 1);
    // The four texts are joined so that a failed check shows all of them at once. The enclosure
    // has no explicit serial number in the description, so its key BX1 is expected here.
    EXPECT_EQ(getBox().vendorId + '/' + getBox().productId + '/' + getBox().productRevision + '/' +
                  getBox().serialNumber,
              "JQ/SHELF25/1.05/BX1");
    EXPECT_EQ(getBox().locationText, "Port 1E Box 1");
    EXPECT_EQ(getBox().driveBayCount, 25);
    EXPECT_EQ(getBox().fanStatus, SasFanStatus::ok);
    EXPECT_EQ(getBox().powerStatus, SasPowerStatus::redundant);
    EXPECT_EQ(getBox().tempSensorStatus, SasTempSensorStatus::ok);
    EXPECT_EQ(getBox().boxCondition, SasCondition::ok);
}

TEST_F(SasHbaMRATest, ReadsDrives)
{
    // The two leading spaces must be removed, but the padding at the end stays. A product name has
    // 16 characters in the response of a drive: 6 characters from here and 10 spaces. Without the
    // leading spaces, 14 characters are left.
    setAdapterField("/drives/D2/product", "  DK 1");
    updateAndGetFirstAdapter();
    EXPECT_EQ(getDrive(2).productId, "DK 1          ");
    // With blocks of 4096 bytes, 70007 MiB are 17921792 blocks instead of 143374336 blocks of 512
    // bytes. The capacity must therefore be calculated with the block size of the drive.
    EXPECT_EQ(getDrive(2).capacityMiB, 70007) << "the drive has larger blocks than the others";
    EXPECT_EQ(getDrive(1).serialNumber, "D1");
    EXPECT_EQ(getDrive(1).vendorId + '/' + getDrive(1).productId, "JQ/DK0072          ");
    EXPECT_EQ(getDrive(1).firmwareRevision, "R1");
    EXPECT_EQ(getDrive(1).locationText, "Port 1E Box 1 Bay 1");
    EXPECT_EQ(getDrive(1).boxNumber, 1);
    EXPECT_EQ(getDrive(1).placement, SasPlacement::external);
    EXPECT_EQ(getDrive(1).interface, SasInterface::sas);
    EXPECT_EQ(getDrive(1).driveUsage, SasDriveUsage::member);
    // The drive reports 10025 revolutions per minute, but the record contains the rounded speed.
    EXPECT_EQ(getDrive(1).rotationalSpeed, 10000);
    EXPECT_FALSE(getDrive(1).solidState);
    EXPECT_EQ(getDrive(1).carrierAuthStatus, SasCarrierStatus::authentic);
    EXPECT_EQ(getDrive(1).carrierAppFwRevision, 12);
    EXPECT_EQ(getDrive(1).carrierBootFwRevision, 3);
    EXPECT_EQ(getDrive(3).driveUsage, SasDriveUsage::spare);

    // The manufacturer is cut off after 8 characters, the length of this field in the response of
    // a drive. The missing product name becomes an empty text and not a text of spaces.
    EXPECT_EQ(getDrive(4).vendorId + '/' + getDrive(4).productId, "ELEVENMA/");
    // Without an enclosure, there is neither a box nor a bay. The text is made from the port
    // instead, and the box number is 0.
    EXPECT_EQ(getDrive(4).locationText, "Index 2 Device 4");
    EXPECT_EQ(getDrive(4).boxNumber, 0);
    EXPECT_EQ(getDrive(4).placement, SasPlacement::internal);
    EXPECT_EQ(getDrive(4).interface, SasInterface::sata);
    EXPECT_EQ(getDrive(4).driveUsage, SasDriveUsage::unassigned);
    // 4194304 MiB with 2048 blocks each are 2^22 * 2^11 = 2^33 blocks, twice as many as a 32-bit
    // number can count.
    EXPECT_EQ(getDrive(4).blockCount, 8589934592) << "the number of blocks needs more than 32 bits";
    EXPECT_EQ(getDrive(4).capacityMiB, 4194304);
    EXPECT_TRUE(getDrive(4).solidState);
    EXPECT_EQ(getDrive(4).osDeviceName, "/dev/sg2");
    EXPECT_EQ(getDrive(4).powerOnHours, 1000);
    EXPECT_EQ(getDrive(4).enduranceUsed, 5000);
    // Half of the endurance was used in 1000 hours, so the other half is expected to last for 1000
    // hours, too.
    EXPECT_EQ(getDrive(4).lifeRemaining, 1000);
    EXPECT_EQ(getDrive(4).carrierAuthStatus, SasCarrierStatus::unavailable);
}

TEST_F(SasHbaMRATest, CalculatesWearStatusOfSolidStateDrives)
{
    using enum SasWearStatus;
    // The remaining life is hours * (10000 - used) / used, rounded down: 50000 * 500 / 9500 =
    // 2631. It isn't available if nothing has been used yet, or if it exceeds 32 bits as in the
    // last case. The status depends on the used endurance and on the remaining hours, where 1367
    // is too short but 1368 isn't. "Worn out" needs both the report of the drive and a used
    // endurance of at least 100 per cent: 9999 with the report is only "at end".
    struct {
        uint32_t powerOnHours;
        int enduranceUsed; // in hundredths of a per cent
        bool isWornOut;    // whether the drive reports that it is worn out
        SasWearStatus status;
        uint32_t lifeRemaining; // in hours
    } const cases[] = {
        {5000, 0, false, ok, SasPhyDrvRecord::notAvailable},
        {5000, 1, false, ok, 49995000},
        {1368, 5000, false, ok, 1368},
        {1367, 5000, false, shortLife, 1367},
        {50000, 9500, false, nearEnd, 2631},
        {50000, 9800, false, atEnd, 1020},
        {50000, 10000, false, atEnd, 0},
        {50000, 9999, true, atEnd, 5},
        {50000, 20000, true, wornOut, 0},
        {4000000000, 1, false, ok, SasPhyDrvRecord::notAvailable},
    };
    // The server and `control` aren't reset between the cases. So the cases also show that a
    // status can improve again, for example from "worn out" to "ok" in the last one.
    for (auto const& [powerOnHours, enduranceUsed, isWornOut, status, lifeRemaining] : cases) {
        setAdapterField("/drives/D4/wear", {{"hours", powerOnHours}, {"used", enduranceUsed}, {"wornOut", isWornOut}});
        updateAndGetFirstAdapter();
        EXPECT_EQ(getDrive(4).wearStatus, status) << enduranceUsed;
        EXPECT_EQ(getDrive(4).lifeRemaining, lifeRemaining) << enduranceUsed;
        // Only a drive that is completely worn out gets another drive status. The earlier stages
        // of wear leave it at "ok". The names from SasDriveStatus must be qualified here, because
        // `using enum` has imported the names of SasWearStatus.
        EXPECT_EQ(getDrive(4).driveStatus, status == wornOut ? SasDriveStatus::wornOut : SasDriveStatus::ok)
            << enduranceUsed;
    }
}

TEST_F(SasHbaMRATest, IncludesStatusOfDriveInConditionOfAdapter)
{
    using enum SasDriveStatus;
    // D4 is the unassigned drive, D3 the spare drive and D1 the member. A failed drive has less
    // influence on the adapter if a volume uses it: a failed spare drive only degrades the
    // adapter, and a failed member has no influence while its volume reports that it is OK. A
    // predicted failure or a carrier that isn't authentic degrades the adapter in all three cases.
    struct {
        char const* field;
        Json value;
        SasDriveStatus status;
        // The condition of the adapter, which depends on how the drive is used.
        SasCondition conditionIfUnassigned;
        SasCondition conditionIfSpare;
        SasCondition conditionIfMember;
    } const cases[] = {
        {"vendor", "", unidentified, SasCondition::failed, SasCondition::degraded, SasCondition::ok},
        {"failed", true, failed, SasCondition::failed, SasCondition::degraded, SasCondition::ok},
        {"megabytes", 0, failed, SasCondition::failed, SasCondition::degraded, SasCondition::ok},
        {"failurePredicted", true, failurePredicted, SasCondition::degraded, SasCondition::degraded,
         SasCondition::degraded},
        {"carrier",
         {{"answer", 255}},
         notAuthentic,
         SasCondition::degraded,
         SasCondition::degraded,
         SasCondition::degraded},
        {"carrier", {{"answer", 7}}, ok, SasCondition::ok, SasCondition::ok, SasCondition::ok},
    };
    for (auto const& [field, value, status, conditionIfUnassigned, conditionIfSpare, conditionIfMember] : cases) {
        for (auto const& [number, condition] :
             {std::pair(4, conditionIfUnassigned), std::pair(3, conditionIfSpare), std::pair(1, conditionIfMember)}) {
            SCOPED_TRACE(field + std::to_string(number));
            // Both the server and the records must be reset. Otherwise, the previously changed
            // drive would still be defective, or its return would be treated as a change, and the
            // condition wouldn't only depend on the current drive.
            Machine::current().start(Json::parse(serverDescription));
            control = {};
            setAdapterField("/drives/D" + std::to_string(number) + "/" + field, value);
            EXPECT_EQ(updateAndGetFirstAdapter().overallCondition, condition);
            EXPECT_EQ(getDrive(number).driveStatus, status);
        }
    }
}

TEST_F(SasHbaMRATest, ListsRemovedDriveForOneMoreUpdateAndKeepsItsNumber)
{
    updateAndGetFirstAdapter();
    setAdapterField("/drives/D4/attached", false);
    // The removal of an unassigned drive counts as a failure of the adapter, but only in the
    // update that detects it. The next update no longer lists the drive, and the adapter is OK
    // again. The record stays in the list, so the numbers of other drives don't change.
    EXPECT_EQ(updateAndGetFirstAdapter().overallCondition, SasCondition::failed);
    EXPECT_EQ(getDrive(4).driveStatus, SasDriveStatus::okGone);
    EXPECT_TRUE(getDrive(4).listed);
    EXPECT_EQ(updateAndGetFirstAdapter().overallCondition, SasCondition::ok);
    EXPECT_FALSE(getDrive(4).listed);

    // D4 is inserted again, and now predicts its own failure. Then D5 replaces D4 in the same slot, and therefore has
    // the same address. At first, the library can't read whether D5 predicts a failure. In this case, it must not use
    // the prediction of D4 for D5.
    setAdapterField("/drives/D4/attached", true);
    setAdapterField("/drives/D4/failurePredicted", true);
    updateAndGetFirstAdapter();
    EXPECT_EQ(getDrive(4).driveStatus, SasDriveStatus::failurePredicted);
    setAdapterField("/drives/D4/attached", false);
    setAdapterField("/drives/D5", {{"address", "4"}, {"sata", true}, {"vendor", "JQ"}, {"megabytes", 1}});
    // Only the commands to this address that begin with 4D fail. The drive still reports its
    // serial number, so the library can tell that D5 isn't D4 in spite of the same address.
    makeOperationFail("sendScsi", "0000000000000004 4D");
    updateAndGetFirstAdapter();
    EXPECT_EQ(getDrive(5).serialNumber, "D5");
    EXPECT_EQ(getDrive(5).driveStatus, SasDriveStatus::ok);
    // The status of a removed drive remembers its last status before the removal.
    EXPECT_EQ(getDrive(4).driveStatus, SasDriveStatus::failurePredictedGone);
    removeFailures();
    updateAndGetFirstAdapter();
    EXPECT_FALSE(getDrive(4).listed);
    // Otherwise D4 would predict its failure again when it is inserted below.
    setAdapterField("/drives/D4/failurePredicted", false);

    // Both drives have the same address and are exchanged within one update. Each must get its own
    // previous record, which the library can only find by the serial number.
    setAdapterField("/drives/D5/attached", false);
    setAdapterField("/drives/D4/attached", true);
    updateAndGetFirstAdapter();
    EXPECT_EQ(getDrive(4).driveStatus, SasDriveStatus::ok);
    EXPECT_TRUE(getDrive(4).listed);
    EXPECT_EQ(getDrive(5).driveStatus, SasDriveStatus::okGone);
    // The returned drive must not get a sixth record.
    EXPECT_EQ(updateAndGetFirstAdapter().phyDrvList.size(), 5);

    // A drive that stops responding has failed, but keeps its record.
    makeOperationFail("sendScsi", "0000000000000004");
    updateAndGetFirstAdapter();
    EXPECT_EQ(getDrive(4).driveStatus, SasDriveStatus::ok) << "a single failure must be ignored";
    updateAndGetFirstAdapter();
    EXPECT_EQ(getDrive(4).driveStatus, SasDriveStatus::failed);
    EXPECT_FALSE(getDrive(5).listed);
}

TEST_F(SasHbaMRATest, RecognisesReinsertedSataDriveOnceItReportsItsSerialNumber)
{
    updateAndGetFirstAdapter();
    setAdapterField("/drives/D4/attached", false);
    updateAndGetFirstAdapter();
    setAdapterField("/drives/D4/attached", true);
    // Only the serial number can't be read. The address doesn't help to recognise the drive, so it
    // first gets a new record with the number 5. As soon as the serial number is known, the old
    // record is used again and the temporary one is no longer listed.
    makeOperationFail("sendScsi", "0000000000000004 12 01 80");
    updateAndGetFirstAdapter();
    EXPECT_EQ(getDrive(4).driveStatus, SasDriveStatus::okGone);
    EXPECT_EQ(getDrive(5).driveStatus, SasDriveStatus::ok);
    removeFailures();
    updateAndGetFirstAdapter();
    EXPECT_EQ(getDrive(4).driveStatus, SasDriveStatus::ok);
    EXPECT_FALSE(getDrive(5).listed) << "the new drive was the removed drive 4";
}

TEST_F(SasHbaMRATest, ReadsWhichDrivesBelongToVolumes)
{
    updateAndGetFirstAdapter();
    setAdapterField("/drives/D1/attached", false);
    setAdapterField("/volumes/0/status", 1);
    // Unlike an unassigned drive, a missing member stays listed in each update, because the volume
    // still refers to it. The third update would reveal a record that is only kept a little
    // longer.
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(updateAndGetFirstAdapter().overallCondition, SasCondition::degraded);
        EXPECT_EQ(getDrive(1).driveStatus, SasDriveStatus::okGone);
        EXPECT_EQ(getDrive(1).driveUsage, SasDriveUsage::member);
        EXPECT_TRUE(getDrive(1).listed);
    }
    // Replaces the whole volume: D1 is no longer a member, and D3 changes from a spare drive to a
    // member on which the volume is being rebuilt. D1 is therefore no longer listed.
    setAdapterField("/volumes/0", {{"type", 2}, {"status", 2}, {"members", {"D2", "D3"}}, {"rebuilding", "D3"}});
    updateAndGetFirstAdapter();
    EXPECT_EQ(getVolume().getCondition(), SasCondition::degraded);
    EXPECT_TRUE(getDrive(3).rebuilding);
    EXPECT_EQ(getDrive(3).driveUsage, SasDriveUsage::member);
    EXPECT_FALSE(getDrive(1).listed);
    // Only the status changes. The description still names D3 as the drive being rebuilt, but this
    // must have no effect once the volume is OK.
    setAdapterField("/volumes/0/status", 0);
    EXPECT_EQ(updateAndGetFirstAdapter().overallCondition, SasCondition::ok);
    EXPECT_FALSE(getDrive(3).rebuilding);

    // The drive D6 belongs to a volume, but has never been present.
    setAdapterField("/drives/D6", {{"address", "6"}, {"vendor", "JQ"}, {"megabytes", 1}, {"attached", false}});
    setAdapterField("/volumes/1", {{"members", {"D6"}}});
    updateAndGetFirstAdapter();
    // The volume proves that a drive exists, but nothing else is known about it. It gets a record
    // with the number 5 as a placeholder, and D6 takes over this record when it appears.
    EXPECT_EQ(getDrive(5).locationText, "Unknown (5)");
    EXPECT_EQ(getDrive(5).driveStatus, SasDriveStatus::other);
    setAdapterField("/drives/D6/attached", true);
    updateAndGetFirstAdapter();
    EXPECT_EQ(getDrive(5).serialNumber, "D6");
    EXPECT_EQ(getDrive(5).driveStatus, SasDriveStatus::ok);
}

TEST_F(SasHbaMRATest, IgnoresRemovedDriveThatItsVolumeNoLongerUses)
{
    updateAndGetFirstAdapter();
    // The spare drive is removed.
    setAdapterField("/drives/D3/attached", false);
    EXPECT_EQ(updateAndGetFirstAdapter().overallCondition, SasCondition::degraded) << "the volume still refers to it";
    setAdapterField("/drives/D3/attached", true);
    EXPECT_EQ(updateAndGetFirstAdapter().overallCondition, SasCondition::ok);
    setAdapterField("/drives/D3/attached", false);
    // The volume gives up the spare drive in the same update in which the drive disappears. Then
    // the removal must not degrade the adapter, but must still be visible for one update.
    setAdapterField("/volumes/0/spares", Json::array());
    EXPECT_EQ(updateAndGetFirstAdapter().overallCondition, SasCondition::ok);
    EXPECT_EQ(getDrive(3).driveStatus, SasDriveStatus::okGone);
    EXPECT_TRUE(getDrive(3).listed) << "the caller must see the removal";

    // A member is removed, and the drive D3 replaces it immediately.
    setAdapterField("/drives/D3/attached", true);
    updateAndGetFirstAdapter();
    setAdapterField("/drives/D1/attached", false);
    setAdapterField("/volumes/0", {{"type", 2}, {"status", 2}, {"members", {"D2", "D3"}}, {"rebuilding", "D3"}});
    // The adapter is degraded because the volume is being rebuilt. D1 was a member in the previous
    // update, so its removal must not count like that of an unassigned drive, which would make the
    // adapter "failed".
    EXPECT_EQ(updateAndGetFirstAdapter().overallCondition, SasCondition::degraded);

    // A drive that no longer belongs to a volume when it is removed is treated like any other unassigned drive.
    setAdapterField("/drives/D1/attached", true);
    // This update is necessary: it records that D1 is present but belongs to no volume. Without
    // it, D1 would still be known as a former member when it is removed.
    updateAndGetFirstAdapter();
    setAdapterField("/drives/D1/attached", false);
    EXPECT_EQ(updateAndGetFirstAdapter().overallCondition, SasCondition::failed);
}

TEST_F(SasHbaMRATest, KeepsRecordsWhileAdapterCantBeRead)
{
    updateAndGetFirstAdapter();
    for (auto const* operation : {"readSasController", "readSasDevices", "readSasRaidSet"}) {
        SCOPED_TRACE(operation);
        makeOperationFail(operation, "0b:00.0");
        // The first failure is ignored, so the adapter only has unreadable parts from the second
        // update on. The records must keep their last values in all three updates.
        for (int i = 0; i < 3; ++i)
            EXPECT_EQ(updateAndGetFirstAdapter().hasUnreadableParts(), i > 0);
        EXPECT_EQ(control.hbaList[0].serialNumber, "SH1");
        EXPECT_TRUE(getVolume().listed);
        EXPECT_TRUE(getBox().listed);
        EXPECT_TRUE(getDrive(4).listed);
        EXPECT_EQ(getDrive(4).driveStatus, SasDriveStatus::ok);
        EXPECT_EQ(getDrive(1).driveUsage, SasDriveUsage::member);
        removeFailures();
        EXPECT_FALSE(updateAndGetFirstAdapter().hasUnreadableParts());
    }
    // A drive that no longer identifies itself becomes "unidentified", but its record keeps the serial number.
    makeOperationFail("sendScsi", "0000000000000001 12");
    updateAndGetFirstAdapter();
    // The second update is needed because a single failure is ignored.
    updateAndGetFirstAdapter();
    EXPECT_EQ(getDrive(1).driveStatus, SasDriveStatus::unidentified);
    EXPECT_EQ(getDrive(1).serialNumber, "D1");
}

TEST_F(SasHbaMRATest, ReusesRecordOfVolumeThatReappears)
{
    updateAndGetFirstAdapter();
    // Keeps a copy, because the next line removes the volume from the server.
    auto const description = Machine::current().getField("/sas/0b:00.0/volumes/0");
    setAdapterField("/volumes/0", nullptr);
    setAdapterField("/volumes/3", {{"type", 8}});
    updateAndGetFirstAdapter();
    EXPECT_FALSE(getVolume().listed);
    EXPECT_EQ(getVolume().logDrvStatus, SasLogDrvStatus::missing);
    EXPECT_EQ(getDrive(1).driveUsage, SasDriveUsage::unassigned);
    // The number comes from the name of the volume, 3 + 1 = 4, and not from its position in the
    // list, which is 1.
    EXPECT_EQ(control.hbaList[0].logDrvList.at(1).logDrvNumber, 4);
    EXPECT_EQ(control.hbaList[0].logDrvList.at(1).raidLevel, SasRaidLevel::plainVolume);
    setAdapterField("/volumes/0", description);
    updateAndGetFirstAdapter();
    EXPECT_TRUE(getVolume().listed);
    EXPECT_EQ(getVolume().logDrvStatus, SasLogDrvStatus::ok);
}

TEST_F(SasHbaMRATest, CombinesStatesOfFansPowerSuppliesAndSensorsOfEnclosure)
{
    enum : int { good = 1, critical, notCritical, unrecoverable, absent, unknown };
    // A single defective fan or power supply only degrades the enclosure if another one still
    // works. If none works, the enclosure has failed. Parts that are absent or unknown from the
    // start don't count as defective. For the temperature sensors, the worst state decides.
    struct {
        char const* parts;
        std::vector<int> states;
        int status; // a SasFanStatus, SasPowerStatus or SasTempSensorStatus as a number, depending on `parts`
        SasCondition condition;
    } const cases[] = {
        {"fans", {good, good}, 2, SasCondition::ok},
        {"fans", {good, critical}, 5, SasCondition::degraded},
        {"fans", {good, absent}, 2, SasCondition::ok},
        {"fans", {good, unknown}, 2, SasCondition::ok},
        {"fans", {critical, unrecoverable}, 3, SasCondition::failed},
        {"fans", {absent}, 4, SasCondition::ok},
        {"fans", {unknown}, 1, SasCondition::ok},
        {"powerSupplies", {good, good}, 2, SasCondition::ok},
        {"powerSupplies", {good, absent}, 5, SasCondition::ok},
        {"powerSupplies", {good, critical}, 3, SasCondition::degraded},
        {"powerSupplies", {critical, critical}, 4, SasCondition::failed},
        {"powerSupplies", {}, 5, SasCondition::ok},
        {"temperatures", {good, notCritical}, 3, SasCondition::degraded},
        {"temperatures", {notCritical, critical}, 4, SasCondition::failed},
        {"temperatures", {}, 5, SasCondition::ok},
    };
    for (auto const& [parts, states, status, condition] : cases) {
        SCOPED_TRACE(parts + testing::PrintToString(states));
        // The previous parts must be forgotten. Otherwise, the case with one good and one absent
        // fan would look like the removal of a fan, because the previous case had two fans.
        control = {};
        Machine::current().start(Json::parse(serverDescription));
        setAdapterField(std::string("/enclosures/BX1/") + parts, states);
        EXPECT_EQ(updateAndGetFirstAdapter().overallCondition, condition);
        EXPECT_EQ(getBox().boxCondition, condition);
        auto const actualStatus = parts[0] == 'f'   ? static_cast<int>(getBox().fanStatus)
                                  : parts[0] == 'p' ? static_cast<int>(getBox().powerStatus)
                                                    : static_cast<int>(getBox().tempSensorStatus);
        EXPECT_EQ(actualStatus, status);
    }
}

TEST_F(SasHbaMRATest, ReportsRemovedFanButNoUnusedFanConnectors)
{
    enum : int { good = 1, absent = 5, unknown };
    setAdapterField("/enclosures/BX1/fans", {good, good, absent});
    updateAndGetFirstAdapter();
    EXPECT_EQ(getBox().fanStatus, SasFanStatus::ok);
    // The library must remember that the second fan was present. The third one was absent from the
    // start and is an unused connector. So one of two fans is missing now, and not two of three.
    setAdapterField("/enclosures/BX1/fans", {good, absent, absent});
    updateAndGetFirstAdapter();
    EXPECT_EQ(getBox().fanStatus, SasFanStatus::degraded);
    setAdapterField("/enclosures/BX1/fans", {absent, absent, absent});
    updateAndGetFirstAdapter();
    EXPECT_EQ(getBox().fanStatus, SasFanStatus::failed);
    // A fan with an unknown state isn't a removed fan, so the status returns to "ok".
    setAdapterField("/enclosures/BX1/fans", {good, unknown, absent});
    updateAndGetFirstAdapter();
    EXPECT_EQ(getBox().fanStatus, SasFanStatus::ok);
}

TEST_F(SasHbaMRATest, ReusesRecordOfEnclosureThatReappears)
{
    makeOperationFail("sendScsi", "0000000000000100");
    updateAndGetFirstAdapter();
    EXPECT_EQ(getBox().productId, "SHELF25") << "the SAS expander of the enclosure still reports its model";
    // An enclosure that doesn't respond isn't treated as failed, because its actual condition is
    // unknown.
    EXPECT_EQ(getBox().boxCondition, SasCondition::other);
    removeFailures();
    updateAndGetFirstAdapter();
    EXPECT_EQ(getBox().boxCondition, SasCondition::ok);

    setAdapterField("/enclosures/BX1/attached", false);
    EXPECT_EQ(updateAndGetFirstAdapter().overallCondition, SasCondition::ok);
    EXPECT_FALSE(getBox().listed);
    EXPECT_EQ(getBox().boxCondition, SasCondition::failed);
    EXPECT_EQ(getBox().fanStatus, SasFanStatus::unknown);
    setAdapterField("/enclosures/BX1/attached", true);
    EXPECT_EQ(updateAndGetFirstAdapter().boxList.size(), 1);
    EXPECT_EQ(getBox().fanStatus, SasFanStatus::ok);
}

TEST_F(SasHbaMRATest, RetriesAdaptersThatCantBeOpened)
{
    makeOperationFail("countSasControllers", "*");
    CreateSasLists(control);
    EXPECT_THAT(control.hbaList, IsEmpty());
    // The first adapter is counted, but can't be opened. It must not prevent the library from
    // using the second one, whose index stays 1 although its record is the first one.
    makeOperationFail("readSasController", "0b:00.0", ENODEV);
    CreateSasLists(control);
    ASSERT_EQ(control.hbaList.size(), 1);
    EXPECT_EQ(control.hbaList[0].controllerIndex, 1);
    removeFailures();
    CreateSasLists(control);
    ASSERT_EQ(control.hbaList.size(), 2);
    // The adapter that is opened later is appended. The order of the list can therefore differ
    // from the order of the indexes.
    EXPECT_EQ(control.hbaList[1].controllerIndex, 0);
}

TEST_F(SasHbaMRATest, ReportsFieldThatOnlyDrivesOfRaidControllersHave)
{
    setAdapterField("/drives/D1/status", 3);
    updateAndGetFirstAdapter();
    // The adapter with the volumes isn't of the kind that reports a status for single drives. The
    // simulated server must complain about such a field, so that a mistake in a description
    // doesn't remain unnoticed.
    EXPECT_THAT(Machine::current().takeErrors(), ElementsAre("readSasDevices 0b:00.0: \"status\" is not known"));
}

TEST_F(SasHbaMRATest, IncludesTapeDrivesInConditionOfAdapter)
{
    // T1 is in order and T2 degrades the adapter. Then T1 fails as well, and the worse state wins.
    setAdapterField("/tapes", {{"T1", {{"address", "10"}}}, {"T2", {{"address", "11"}, {"failurePredicted", true}}}});
    EXPECT_EQ(updateAndGetFirstAdapter().overallCondition, SasCondition::degraded);
    setAdapterField("/tapes/T1/failed", true);
    EXPECT_EQ(updateAndGetFirstAdapter().overallCondition, SasCondition::failed);
    setAdapterField("/tapes", nullptr);
    EXPECT_EQ(updateAndGetFirstAdapter().overallCondition, SasCondition::ok);
    // Tape drives influence the condition, but get no records in the list of the disk drives.
    EXPECT_EQ(control.hbaList[0].phyDrvList.size(), 4);
}

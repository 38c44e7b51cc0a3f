#include "Machine.h"
#include "SasHbaMRA.h"

#include <gmock/gmock.h>

using machine::Json;
using machine::Machine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

char const* const server = R"({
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

class SasAdapters : public testing::Test {
protected:
    SasAdapters() { Machine::current().start(Json::parse(server)); }

    void set(std::string const& pointer, Json const& value)
    {
        Machine::current().setField("/sas/0b:00.0" + pointer, value);
    }
    void fail(std::string const& operation, std::string const& what, int code = 5)
    {
        Machine::current().setField("/failures", {{operation, {{what, code}}}});
    }
    void failNothing() { Machine::current().setField("/failures", Json::object()); }

    // The first adapter after another pass.
    SasHbaRecord const& pass()
    {
        CreateSasLists(control);
        UpdateSasData(control);
        return control.hbaList.at(0);
    }
    SasPhyDrvRecord const& drive(int number) { return control.hbaList.at(0).phyDrvList.at(number - 1); }
    SasLogDrvRecord const& volume() { return control.hbaList.at(0).logDrvList.at(0); }
    SasBoxRecord const& box() { return control.hbaList.at(0).boxList.at(0); }

    SasListControl control;
};

} // namespace

TEST_F(SasAdapters, AreListedWithAllThatHangsBehindThem)
{
    auto const& hba = pass();
    ASSERT_EQ(control.hbaList.size(), 2);
    EXPECT_EQ(control.hbaList[1].controllerIndex, 1);
    EXPECT_EQ(control.hbaList[1].slotNumber, 0);
    EXPECT_EQ(control.hbaList[1].modelCode, 2);

    EXPECT_EQ(hba.modelCode, 12);
    EXPECT_EQ(hba.slotNumber, 3);
    EXPECT_EQ(hba.serialNumber, "SH1");
    EXPECT_EQ(hba.firmwareVersion, "1.26.82.0");
    EXPECT_EQ(hba.controllerStatus, SasCondition::ok);
    EXPECT_EQ(hba.overallCondition, SasCondition::ok);
    EXPECT_FALSE(hba.hasUnreadableParts());

    EXPECT_EQ(volume().logDrvNumber, 1);
    EXPECT_EQ(volume().raidLevel, SasRaidLevel::raid1);
    EXPECT_EQ(volume().logDrvStatus, SasLogDrvStatus::ok);
    EXPECT_THAT(volume().memberDrives, ElementsAre(2, 1));
    EXPECT_THAT(volume().spareDrives, ElementsAre(3));

    EXPECT_EQ(box().boxNumber, 1);
    EXPECT_EQ(box().vendorId + '/' + box().productId + '/' + box().productRevision + '/' + box().serialNumber,
              "JQ/SHELF25/1.05/BX1");
    EXPECT_EQ(box().locationText, "Port 1E Box 1");
    EXPECT_EQ(box().driveBayCount, 25);
    EXPECT_EQ(box().fanStatus, SasFanStatus::ok);
    EXPECT_EQ(box().powerStatus, SasPowerStatus::redundant);
    EXPECT_EQ(box().tempSensorStatus, SasTempSensorStatus::ok);
    EXPECT_EQ(box().boxCondition, SasCondition::ok);
}

TEST_F(SasAdapters, KnowTheirDrives)
{
    set("/drives/D2/product", "  DK 1");
    pass();
    EXPECT_EQ(drive(2).productId, "DK 1          ");
    EXPECT_EQ(drive(2).capacityMiB, 70007) << "in larger blocks";
    EXPECT_EQ(drive(1).serialNumber, "D1");
    EXPECT_EQ(drive(1).vendorId + '/' + drive(1).productId, "JQ/DK0072          ");
    EXPECT_EQ(drive(1).firmwareRevision, "R1");
    EXPECT_EQ(drive(1).locationText, "Port 1E Box 1 Bay 1");
    EXPECT_EQ(drive(1).boxNumber, 1);
    EXPECT_EQ(drive(1).placement, SasPlacement::external);
    EXPECT_EQ(drive(1).interface, SasInterface::sas);
    EXPECT_EQ(drive(1).driveUsage, SasDriveUsage::member);
    EXPECT_EQ(drive(1).rotationalSpeed, 10000);
    EXPECT_FALSE(drive(1).solidState);
    EXPECT_EQ(drive(1).carrierAuthStatus, SasCarrierStatus::authentic);
    EXPECT_EQ(drive(1).carrierAppFwRevision, 12);
    EXPECT_EQ(drive(1).carrierBootFwRevision, 3);
    EXPECT_EQ(drive(3).driveUsage, SasDriveUsage::spare);

    EXPECT_EQ(drive(4).vendorId + '/' + drive(4).productId, "ELEVENMA/");
    EXPECT_EQ(drive(4).locationText, "Index 2 Device 4");
    EXPECT_EQ(drive(4).boxNumber, 0);
    EXPECT_EQ(drive(4).placement, SasPlacement::internal);
    EXPECT_EQ(drive(4).interface, SasInterface::sata);
    EXPECT_EQ(drive(4).driveUsage, SasDriveUsage::unassigned);
    EXPECT_EQ(drive(4).blockCount, 8589934592) << "more than 32 bits can tell";
    EXPECT_EQ(drive(4).capacityMiB, 4194304);
    EXPECT_TRUE(drive(4).solidState);
    EXPECT_EQ(drive(4).osDeviceName, "/dev/sg2");
    EXPECT_EQ(drive(4).powerOnHours, 1000);
    EXPECT_EQ(drive(4).enduranceUsed, 5000);
    EXPECT_EQ(drive(4).lifeRemaining, 1000);
    EXPECT_EQ(drive(4).carrierAuthStatus, SasCarrierStatus::unavailable);
}

TEST_F(SasAdapters, JudgeTheWearOfSolidStateDrives)
{
    using enum SasWearStatus;
    struct {
        uint32_t hours;
        int used;
        bool wornOut;
        SasWearStatus status;
        uint32_t life;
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
    for (auto const& [hours, used, worn, status, life] : cases) {
        set("/drives/D4/wear", {{"hours", hours}, {"used", used}, {"wornOut", worn}});
        pass();
        EXPECT_EQ(drive(4).wearStatus, status) << used;
        EXPECT_EQ(drive(4).lifeRemaining, life) << used;
        EXPECT_EQ(drive(4).driveStatus, status == wornOut ? SasDriveStatus::wornOut : SasDriveStatus::ok) << used;
    }
}

TEST_F(SasAdapters, TellWhatAilsADrive)
{
    using enum SasDriveStatus;
    struct {
        char const* fact;
        Json value;
        SasDriveStatus status;
        SasCondition ofUnassigned;
        SasCondition ofSpare;
        SasCondition ofMember;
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
    for (auto const& [fact, value, status, ofUnassigned, ofSpare, ofMember] : cases) {
        for (auto const& [number, condition] :
             {std::pair(4, ofUnassigned), std::pair(3, ofSpare), std::pair(1, ofMember)}) {
            SCOPED_TRACE(fact + std::to_string(number));
            Machine::current().start(Json::parse(server));
            control = {};
            set("/drives/D" + std::to_string(number) + "/" + fact, value);
            EXPECT_EQ(pass().overallCondition, condition);
            EXPECT_EQ(drive(number).driveStatus, status);
        }
    }
}

TEST_F(SasAdapters, KeepAPulledDriveForAPassAndItsNumberForEver)
{
    pass();
    set("/drives/D4/attached", false);
    EXPECT_EQ(pass().overallCondition, SasCondition::failed);
    EXPECT_EQ(drive(4).driveStatus, SasDriveStatus::okGone);
    EXPECT_TRUE(drive(4).listed);
    EXPECT_EQ(pass().overallCondition, SasCondition::ok);
    EXPECT_FALSE(drive(4).listed);

    // Another drive in the slot has the same address, but none of the old one's answers.
    set("/drives/D4/attached", true);
    set("/drives/D4/failurePredicted", true);
    pass();
    EXPECT_EQ(drive(4).driveStatus, SasDriveStatus::failurePredicted);
    set("/drives/D4/attached", false);
    set("/drives/D5", {{"address", "4"}, {"sata", true}, {"vendor", "JQ"}, {"megabytes", 1}});
    fail("sendScsi", "0000000000000004 4D");
    pass();
    EXPECT_EQ(drive(5).serialNumber, "D5");
    EXPECT_EQ(drive(5).driveStatus, SasDriveStatus::ok);
    EXPECT_EQ(drive(4).driveStatus, SasDriveStatus::failurePredictedGone);
    failNothing();
    pass();
    EXPECT_FALSE(drive(4).listed);
    set("/drives/D4/failurePredicted", false);

    set("/drives/D5/attached", false);
    set("/drives/D4/attached", true);
    pass();
    EXPECT_EQ(drive(4).driveStatus, SasDriveStatus::ok);
    EXPECT_TRUE(drive(4).listed);
    EXPECT_EQ(drive(5).driveStatus, SasDriveStatus::okGone);
    EXPECT_EQ(pass().phyDrvList.size(), 5);

    // It is still the one that was there though it doesn't answer.
    fail("sendScsi", "0000000000000004");
    pass();
    EXPECT_EQ(drive(4).driveStatus, SasDriveStatus::ok) << "once is no news";
    pass();
    EXPECT_EQ(drive(4).driveStatus, SasDriveStatus::failed);
    EXPECT_FALSE(drive(5).listed);
}

TEST_F(SasAdapters, TakeNoDriveInASlotForThePulledOneBeforeItTellsItsName)
{
    pass();
    set("/drives/D4/attached", false);
    pass();
    set("/drives/D4/attached", true);
    fail("sendScsi", "0000000000000004 12 01 80");
    pass();
    EXPECT_EQ(drive(4).driveStatus, SasDriveStatus::okGone);
    EXPECT_EQ(drive(5).driveStatus, SasDriveStatus::ok);
    failNothing();
    pass();
    EXPECT_EQ(drive(4).driveStatus, SasDriveStatus::ok);
    EXPECT_FALSE(drive(5).listed) << "it was this one";
}

TEST_F(SasAdapters, KnowWhatVolumesCountOn)
{
    pass();
    set("/drives/D1/attached", false);
    set("/volumes/0/status", 1);
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(pass().overallCondition, SasCondition::degraded);
        EXPECT_EQ(drive(1).driveStatus, SasDriveStatus::okGone);
        EXPECT_EQ(drive(1).driveUsage, SasDriveUsage::member);
        EXPECT_TRUE(drive(1).listed);
    }
    set("/volumes/0", {{"type", 2}, {"status", 2}, {"members", {"D2", "D3"}}, {"rebuilding", "D3"}});
    pass();
    EXPECT_EQ(volume().getCondition(), SasCondition::degraded);
    EXPECT_TRUE(drive(3).rebuilding);
    EXPECT_EQ(drive(3).driveUsage, SasDriveUsage::member);
    EXPECT_FALSE(drive(1).listed);
    set("/volumes/0/status", 0);
    EXPECT_EQ(pass().overallCondition, SasCondition::ok);
    EXPECT_FALSE(drive(3).rebuilding);

    // A drive that has not been seen yet.
    set("/drives/D6", {{"address", "6"}, {"vendor", "JQ"}, {"megabytes", 1}, {"attached", false}});
    set("/volumes/1", {{"members", {"D6"}}});
    pass();
    EXPECT_EQ(drive(5).locationText, "Unknown (5)");
    EXPECT_EQ(drive(5).driveStatus, SasDriveStatus::other);
    set("/drives/D6/attached", true);
    pass();
    EXPECT_EQ(drive(5).serialNumber, "D6");
    EXPECT_EQ(drive(5).driveStatus, SasDriveStatus::ok);
}

TEST_F(SasAdapters, LoseNothingWhenARequestFails)
{
    pass();
    for (auto const* operation : {"readSasController", "readSasDevices", "readSasRaidSet"}) {
        SCOPED_TRACE(operation);
        fail(operation, "0b:00.0");
        for (int i = 0; i < 3; ++i)
            EXPECT_EQ(pass().hasUnreadableParts(), i > 0);
        EXPECT_EQ(control.hbaList[0].serialNumber, "SH1");
        EXPECT_TRUE(volume().listed);
        EXPECT_TRUE(box().listed);
        EXPECT_TRUE(drive(4).listed);
        EXPECT_EQ(drive(4).driveStatus, SasDriveStatus::ok);
        EXPECT_EQ(drive(1).driveUsage, SasDriveUsage::member);
        failNothing();
        EXPECT_FALSE(pass().hasUnreadableParts());
    }
    // A silent drive has failed, but it is still the same.
    fail("sendScsi", "0000000000000001 12");
    pass();
    pass();
    EXPECT_EQ(drive(1).driveStatus, SasDriveStatus::unidentified);
    EXPECT_EQ(drive(1).serialNumber, "D1");
}

TEST_F(SasAdapters, HaveAVolumeAgainThatComesBack)
{
    pass();
    auto const facts = Machine::current().getField("/sas/0b:00.0/volumes/0");
    set("/volumes/0", nullptr);
    set("/volumes/3", {{"type", 8}});
    pass();
    EXPECT_FALSE(volume().listed);
    EXPECT_EQ(volume().logDrvStatus, SasLogDrvStatus::missing);
    EXPECT_EQ(drive(1).driveUsage, SasDriveUsage::unassigned);
    EXPECT_EQ(control.hbaList[0].logDrvList.at(1).logDrvNumber, 4);
    EXPECT_EQ(control.hbaList[0].logDrvList.at(1).raidLevel, SasRaidLevel::plainVolume);
    set("/volumes/0", facts);
    pass();
    EXPECT_TRUE(volume().listed);
    EXPECT_EQ(volume().logDrvStatus, SasLogDrvStatus::ok);
}

TEST_F(SasAdapters, JudgeTheFansSuppliesAndSensorsOfAnEnclosure)
{
    enum : int { good = 1, critical, notCritical, unrecoverable, absent, unknown };
    struct {
        char const* elements;
        std::vector<int> states;
        int status;
        SasCondition condition;
    } const cases[] = {
        {"fans", {good, good}, 2, SasCondition::ok},
        {"fans", {good, critical}, 5, SasCondition::degraded},
        {"fans", {good, absent}, 5, SasCondition::degraded},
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
    for (auto const& [elements, states, status, condition] : cases) {
        SCOPED_TRACE(elements + testing::PrintToString(states));
        Machine::current().start(Json::parse(server));
        set(std::string("/enclosures/BX1/") + elements, states);
        EXPECT_EQ(pass().overallCondition, condition);
        EXPECT_EQ(box().boxCondition, condition);
        auto const found = elements[0] == 'f'   ? static_cast<int>(box().fanStatus)
                           : elements[0] == 'p' ? static_cast<int>(box().powerStatus)
                                                : static_cast<int>(box().tempSensorStatus);
        EXPECT_EQ(found, status);
    }
}

TEST_F(SasAdapters, HaveAnEnclosureAgainThatComesBack)
{
    fail("sendScsi", "0000000000000100");
    pass();
    EXPECT_EQ(box().productId, "SHELF25") << "its expander tells it";
    EXPECT_EQ(box().boxCondition, SasCondition::other);
    failNothing();
    pass();
    EXPECT_EQ(box().boxCondition, SasCondition::ok);

    set("/enclosures/BX1/attached", false);
    EXPECT_EQ(pass().overallCondition, SasCondition::ok);
    EXPECT_FALSE(box().listed);
    EXPECT_EQ(box().boxCondition, SasCondition::failed);
    EXPECT_EQ(box().fanStatus, SasFanStatus::unknown);
    set("/enclosures/BX1/attached", true);
    EXPECT_EQ(pass().boxList.size(), 1);
    EXPECT_EQ(box().fanStatus, SasFanStatus::ok);
}

TEST_F(SasAdapters, AreTriedAgainUntilTheyOpen)
{
    fail("countSasControllers", "*");
    CreateSasLists(control);
    EXPECT_THAT(control.hbaList, IsEmpty());
    fail("readSasController", "0b:00.0", ENODEV);
    CreateSasLists(control);
    ASSERT_EQ(control.hbaList.size(), 1);
    EXPECT_EQ(control.hbaList[0].controllerIndex, 1);
    failNothing();
    CreateSasLists(control);
    ASSERT_EQ(control.hbaList.size(), 2);
    EXPECT_EQ(control.hbaList[1].controllerIndex, 0);
}

TEST_F(SasAdapters, CountTheirTapeDrives)
{
    set("/tapes", {{"T1", {{"address", "10"}}}, {"T2", {{"address", "11"}, {"failurePredicted", true}}}});
    EXPECT_EQ(pass().overallCondition, SasCondition::degraded);
    set("/tapes/T1/failed", true);
    EXPECT_EQ(pass().overallCondition, SasCondition::failed);
    set("/tapes", nullptr);
    EXPECT_EQ(pass().overallCondition, SasCondition::ok);
    EXPECT_EQ(control.hbaList[0].phyDrvList.size(), 4);
}

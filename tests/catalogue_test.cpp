// Tests of the event catalogue and the profile catalogue. The event catalogue for x86 differs from that for ia64.
#include "IndicationDB.h"
#include "Machine.h"
#include "ObjectManager.h"
#include "ProfileDB.h"
#include "ZMVUtil.h"
#include "broker.h"

#include <gmock/gmock.h>

using namespace ZMV;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

Logger const logger("test");

// Returns all fields of an event's record. Encloses strings in brackets to make blanks at their ends visible.
std::string describeRecord(IndDBRec const& record)
{
    // The first line holds the provider name, the text of the event ID and five numbers: severity,
    // category, subcategory, alert type and probable cause. "JQ Cooling 3 5 23 0 5 94" thus means
    // event ID 3, severity 5, category 23, subcategory 0, alert type 5 and probable cause 94. The
    // expected strings in the tests depend on this order.
    auto text = record.providerName() + " " + record.eventIdText();
    // The loop only compiles if the elements of the braced list have one common type, hence the
    // casts to uint32_t.
    for (auto number : {uint32_t(record.perceivedSeverity()), record.eventCategory(), record.eventSubCategory(),
                        uint32_t(record.alertType()), uint32_t(record.probableCause())})
        text += " " + std::to_string(number);
    // Each string gets a line of its own even if it is empty, so five bracketed lines follow the
    // numbers, and an empty text shows up as "[]".
    for (auto const& part : {record.otherEventCategory(), record.description(), record.summary(),
                             record.probableCauseDescription(), record.recommendedActions()})
        text += "\n[" + part + "]";
    return text;
}

// Returns the fields of an event, or "none" if the catalogue of this architecture doesn't contain the event.
std::string describeEvent(char const* architecture, char const* indicationClass, int event)
{
    IndDBRec record;
    // getRecord() returns 0 on success and has filled the record by the time describeRecord()
    // reads it. After any other result the record is not read.
    return IndicationDB(logger, indicationClass, architecture).getRecord(event, record) == 0 ? describeRecord(record)
                                                                                             : "none";
}

// If the catalogue contains no events for a class, it returns this record for event 0.
constexpr auto placeholder = "NONE NONE 2 0 0 5 0\n[]\n[]\n[]\n[]\n[]";

} // namespace

// Pins the number of events per class, so that an event that gets lost or turns up under the wrong
// architecture is noticed. ReturnsCompleteRecord compares the contents of a few events.
TEST(IndicationDBTest, ContainsEventsOfEachClassForBothArchitectures)
{
    // A count of 0 means that the class has no events for that architecture, which also changes
    // the expected answer for event 0.
    struct {
        char const* indicationClass;
        int eventsOnX86;
        int eventsOnIa64;
    } const cases[] = {
        {"ZMV_FanIndication", 10, 1},
        {"ZMV_PowerSupplyIndication", 12, 2},
        {"ZMV_BaseServerIndication", 10, 5},
        {"ZMV_CPUIndication", 4, 1},
        {"ZMV_MemoryIndication", 5, 1},
        {"ZMV_RilexIndication", 7, 7},
        {"ZMV_RilexCntlrIndication", 2, 2},
        {"ZMV_RilexStorageVolumeIndication", 3, 3},
        {"ZMV_RilexDiskDriveIndication", 7, 11},
        {"ZMV_RilexStorageEnclosureIndication", 6, 6},
        {"ZMV_RilexStorageEnclosureTempIndication", 3, 3},
        {"ZMV_MCARecordLogIndication", 0, 1},
        {"ZMV_SELRecordLogIndication", 0, 1},
        {"ZMV_SensorIndication", 3, 1},
        {"ZMV_ConfigRecordLogIndication", 2, 2},
        {"ZMV_EthernetIndication", 17, 17},
        {"ZMV_SASIndication", 20, 0},
        {"ZMV_MPIndication", 8, 8},
        {"ZMV_QKInstallerIndication", 1, 0},
    };
    auto const countEvents = [](char const* architecture, char const* indicationClass) {
        IndicationDB const catalogue(logger, indicationClass, architecture);
        IndDBRec record;
        int events = 0;
        // Starts at 1 because event 0 succeeds for a class without events, which would turn its
        // count of 0 into 1. Numbers from 1000 on are not tried, so an event added there would go
        // unnoticed.
        for (int event = 1; event < 1000; ++event)
            events += catalogue.getRecord(event, record) == 0;
        return events;
    };
    for (auto const& [indicationClass, eventsOnX86, eventsOnIa64] : cases) {
        EXPECT_EQ(countEvents("x86_64", indicationClass), eventsOnX86) << indicationClass;
        EXPECT_EQ(countEvents("ia64", indicationClass), eventsOnIa64) << indicationClass;
        // ZMV_SASIndication has 20 events on x86 and 0 on ia64, so event 0 must be "none" on x86
        // and the placeholder on ia64.
        EXPECT_EQ(describeEvent("x86_64", indicationClass, 0), eventsOnX86 ? "none" : placeholder) << indicationClass;
        EXPECT_EQ(describeEvent("ia64", indicationClass, 0), eventsOnIa64 ? "none" : placeholder) << indicationClass;
    }
}

TEST(IndicationDBTest, ComparesNamesExactly)
{
    // The catalogue returns the events for x86 unless the name of the architecture is exactly "ia64". Event 3 of this
    // class only exists for x86.
    EXPECT_NE(describeEvent("ia64x", "ZMV_FanIndication", 3), "none");
    // A different case or a blank at the end makes the class unknown. The placeholder for event 0
    // proves this, because the correctly spelled class has events and would give "none".
    EXPECT_EQ(describeEvent("x86_64", "ZMV_fanIndication", 0), placeholder);
    EXPECT_EQ(describeEvent("x86_64", "ZMV_FanIndication ", 0), placeholder);
}

// Uses the constructor without an architecture, which makes the catalogue ask the simulated
// server. The expectations build on each other: each failing uname call must fall back on the
// architecture read before it, so their order matters.
TEST(IndicationDBTest, ReadsArchitectureOfServer)
{
    auto const hasEvent = [](char const* description, int event) {
        // The server must be replaced before the catalogue is constructed. As each call constructs
        // a new catalogue, the last known architecture has to be remembered outside of it.
        machine::Machine::current().start(machine::Json::parse(description));
        IndDBRec record;
        return IndicationDB(logger, "ZMV_RilexDiskDriveIndication").getRecord(event, record) == 0;
    };
    // Event 9 of this class exists for ia64 but not for x86, so it reveals which architecture is
    // in use.
    EXPECT_TRUE(hasEvent(R"({"host": {"system": {"machine": "ia64"}}})", 9));
    EXPECT_TRUE(hasEvent(R"({"failures": {"uname": {"*": 1}}})", 9))
        << "if the architecture can't be read, the last known one is used";
    EXPECT_FALSE(hasEvent(R"({"host": {"system": {"machine": "x86_64"}}})", 9));
    EXPECT_FALSE(hasEvent(R"({"failures": {"uname": {"*": 1}}})", 9));
    EXPECT_TRUE(hasEvent(R"({"failures": {"uname": {"*": 1}}})", 2))
        << "alerts are sent even if the architecture can't be read";
}

// Compares whole records, including blanks at the ends of strings and double blanks within them. A
// change to a catalogue text must therefore be repeated here character by character.
TEST(IndicationDBTest, ReturnsCompleteRecord)
{
    // Some events appear for both architectures because their texts differ. The descriptions of
    // event 102, for example, differ only in the full stop and blank at the end. Event 6 of the
    // disk drives shows that the ID in the text, 206, need not equal the number used for the
    // lookup.
    struct {
        char const* architecture;
        char const* indicationClass;
        int event;
        char const* record;
    } const cases[] = {
        {"x86_64", "ZMV_FanIndication", 3,
         "JQ Cooling 3 5 23 0 5 94\n[]\n[A fan has failed. Fan ]\n[Fan failed]\n[Fan Failed]\n"
         "[Please check the failed fan and replace if necessary.]"},
        {"x86_64", "ZMV_BaseServerIndication", 102,
         "JQ Test 2 3 1 0 5 1\n[]\n[This is a Warning Test Event. ]\n[Test Event Id: ]\n[Test Indication]\n"
         "[No action is recommended]"},
        {"ia64", "ZMV_BaseServerIndication", 102,
         "JQ Test 2 3 1 0 5 1\n[]\n[This is a Warning Test Event]\n[Test Event Id: ]\n[Test Indication]\n"
         "[No action is recommended]"},
        {"x86_64", "ZMV_RilexDiskDriveIndication", 6,
         "JQ Rilex 206 5 6 0 5 86\n[]\n"
         "[The Physical drive status has changed to Predictive Failure due to Solid State drive wear out]\n"
         "[Physical drive in Predictive Failure  state]\n[Physical drive status has changed to Predictive Failure ]\n"
         "[Replace drive immediately to avoid loss of data..]"},
        {"x86_64", "ZMV_EthernetIndication", 3,
         "JQ Ethernet 3 2 9 0 2 1\n[]\n"
         "[If the Network Interface is an Ethernet Port, the Ethernet Port has transitioned from Error to OK.]\n"
         "[The interface network connectivity has been restored.]\n[Network Interface Connectivity Restored]\n"
         "[No action is recommended]"},
        {"ia64", "ZMV_EthernetIndication", 3,
         "JQ Ethernet 3 2 9 0 2 1\n[]\n"
         "[A failed network interface was restored. An Ethernet port's status changed from an Error state to a "
         "non-Error state.]\n"
         "[Network connectivity restored]\n[Network Connectivity now Restored]\n[No action is recommended.]"},
        {"x86_64", "ZMV_EthernetIndication", 1,
         "JQ Ethernet 1 5 9 1 2 47\n[]\n[An Ethernet provider encountered an unrecoverable error.]\n"
         "[Event provider fatal error]\n[Event Provider Fatal Error]\n[Contact JQ Support.]"},
        {"x86_64", "ZMV_MPIndication", 4,
         "JQ Consolidated Status 4 5 1 0 7 1\n[Consolidated Status Changed]\n"
         "[Consolidated Status Collection operational status has transitioned to error.]\n"
         "[Consolidated Status Collection operational status has transitioned to Error]\n"
         "[Operational Status of participating members in this collection have transitioned to Error state and caused "
         "operational status for the for the collection to transition to Error]\n"
         "[Inspect the members of the collection to indict failing collection member]"},
    };
    for (auto const& [architecture, indicationClass, event, record] : cases)
        EXPECT_EQ(describeEvent(architecture, indicationClass, event), record);
}

TEST(IndicationDBTest, KeepsRecordIfEventDoesNotExist)
{
    IndicationDB const catalogue(logger, "ZMV_FanIndication", "x86_64");
    IndDBRec record;
    // Event 8 is read first so that the record has recognizable contents. The failed lookup of
    // event 7 must return 4 and leave them untouched.
    ASSERT_EQ(catalogue.getRecord(8, record), 0);
    EXPECT_EQ(catalogue.getRecord(7, record), 4);
    EXPECT_EQ(record.eventId(), 8);
}

TEST(ProfileDBTest, FindsProfilesById)
{
    ProfileDB catalogue(logger);
    PRPDBRec record;
    // Before initialize() has run, a lookup fails with 4, the same result that a number past the
    // end gives later.
    EXPECT_EQ(catalogue.getRecord(0, record), 4);
    EXPECT_EQ(catalogue.initialize(), 0);
    ASSERT_EQ(catalogue.getNumRecords(), 45u);

    // The numbers passed to getRecord() count from 0, whereas the id in a record is one higher:
    // number 42 delivers the profile with the id 43. With 45 records, 44 is the last valid number.
    ASSERT_EQ(catalogue.getRecord(21, record), 0);
    EXPECT_THAT(record.referencedProfileIds, ElementsAre(2, 15, 16, 1, 17, 18, 19, 20, 21));
    EXPECT_THAT(record.classNames, IsEmpty());

    ASSERT_EQ(catalogue.getRecord(42, record), 0);
    EXPECT_EQ(record.otherRegisteredOrganization, "JQ WBEM TC");
    // Both lists have one entry per class, so the namespace is repeated even if it is the same for
    // both classes.
    EXPECT_THAT(record.classNames, ElementsAre("ZMV_VZStorageEnclosure", "ZMV_SASStorageEnclosure"));
    EXPECT_THAT(record.nameSpaces, ElementsAre("root/vrt", "root/vrt"));

    EXPECT_EQ(catalogue.getRecord(45, record), 4);
    // The failed lookup has kept the record that number 42 delivered.
    EXPECT_EQ(record.id, 43);
}

TEST(ProfileDBTest, MakesPathsOfProfilesAndCentralInstances)
{
    // The name and the UUID are given because the expected paths at the end of the test contain
    // them.
    machine::Machine::current().start(machine::Json::parse(
        R"({"host": {"name": "h1"}, "smbios": {"system": {"uuid": "30373237-3132-4D32-3235-303330304D30"}}})"));
    // The broker refers to the manager, and ZMVUtil gets a pointer to the broker. Both are
    // therefore declared before the catalogue and outlive it.
    cimom::ObjectManager manager("");
    cimom::Broker const broker(manager);
    ZMVUtil::setBroker(CmpiCpp::CmpiBroker(&broker));
    ProfileDB catalogue(logger);
    catalogue.initialize();

    auto const findProfilePath = [&](int organization, char const* otherOrganization, char const* name,
                                     char const* version) {
        auto const path = catalogue.getECTPpath(organization, otherOrganization, name, version);
        return path.empty() ? "none" : path.str();
    };
    EXPECT_EQ(findProfilePath(2, "", "Base Server", ""), "//h1/interop:ZMV_RegisteredProfile.InstanceID=\"VRT:14\"");
    EXPECT_EQ(findProfilePath(1, "JQ WBEM TC", "JQ Fan", "1.3.0"),
              "//h1/interop:ZMV_RegisteredProfile.InstanceID=\"VRT:27\"");
    // Version 1.3.0 of the same profile has just been found, so a version that is given must
    // match. The next line shows that the case of the name matters, too.
    EXPECT_EQ(findProfilePath(1, "JQ WBEM TC", "JQ Fan", "1.0.0"), "none");
    EXPECT_EQ(findProfilePath(1, "JQ WBEM TC", "jq fan", ""), "none");
    EXPECT_EQ(findProfilePath(2, "JQ WBEM TC", "Fan", ""), "none");

    // The two systems are named differently: this one by the host name, the FC HBA system by the
    // UUID from the SMBIOS data.
    EXPECT_EQ(catalogue.getScopedPathToComputerSystem().str(),
              "//h1/root/vrt:ZMV_ComputerSystem.CreationClassName=\"ZMV_ComputerSystem\",Name=\"h1\"");
    EXPECT_EQ(catalogue.getScopedPathToFCHBAComputerSystem().str(),
              "//h1/root/vrt:ZMV_FCHBAComputerSystem.CreationClassName=\"ZMV_FCHBAComputerSystem\","
              "Name=\"30373237-3132-4D32-3235-303330304D30\"");
}

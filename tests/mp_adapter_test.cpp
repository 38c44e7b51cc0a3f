// Tests of the adapter MPMRA, which reads the management processor through its driver. If there is no driver, the
// adapter reads the data from the BMC.
#include "MPMRA.h"
#include "Machine.h"
#include "Records.h"
#include "ZMVSettings.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <memory>

using machine::Json;
using machine::Machine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Data = MPMRADataObject;

Logger const logger("test");

// Starts a server that has a driver for its management processor. `changes` is a JSON object with fields of the section
// "mp" that are to be changed.
void startServerWithManagementProcessor(char const* changes = "{}")
{
    auto description = Json::parse(R"({
        "host": {"files": {"/dev/jqmirel-d0ccb0": ""}},
        "mp": {
            "enabled": true, "hardwareVersion": 3, "interfaceVersion": 4, "generation": 4, "uniqueId": "ABC\u0001-\u007F1",
            "firmware": "1.05", "firmwareDate": "2012-05-17 13:45:30",
            "selfTest": "0x0805", "selfTestMask": "0x0004", "loginThreshold": 300, "loginThresholdPassed": true,
            "nic": {"enabled": true, "link": 2, "mac": "02:00:5E:10:0A:0B", "address": "192.0.2.10",
                    "mask": "255.255.255.0", "gateway": "192.0.2.1", "hostName": "mp1"},
            "licence": {"kinds": 5, "key": "ABCDEFGHIJ"}
        }
    })");
    description["mp"].merge_patch(Json::parse(changes));
    Machine::current().start(description);
}

std::vector<Data> readManagementProcessors(MPMRA& adapter)
{
    auto records = readAllRecords(adapter, logger);
    Data data(logger);
    EXPECT_EQ(adapter.getNextData(&data), 2);
    return records;
}

Data readManagementProcessor(MPMRA& adapter)
{
    auto const records = readManagementProcessors(adapter);
    EXPECT_EQ(records.size(), 1U);
    return records.at(0);
}

std::unique_ptr<MPMRA> makeAdapter()
{
    return std::unique_ptr<MPMRA>(mpMRAFactory(logger));
}

// Expects that a record describes a management processor about which nothing is known.
void expectDefaultValues(Data const& data)
{
    EXPECT_EQ(getValue(data, &Data::getMPEnabled), mpEnabledEnum::disabled);
    EXPECT_EQ(getValue(data, &Data::getMPNICCondition), mpNICCondEnum::disabled);
    EXPECT_EQ(getValue(data, &Data::getMPFWVer), "0.0");
    EXPECT_EQ(getValue(data, &Data::getMPURL), "https://0.0.0.0");
    std::string name;
    EXPECT_EQ(data.getMPProductName(name), 1);
    EXPECT_EQ(name, "Unknown");
}

} // namespace

TEST(MPMRATest, ReadsPropertiesThroughDriver)
{
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    startServerWithManagementProcessor();
    auto const data = readManagementProcessor(*makeAdapter());

    EXPECT_EQ(getValue(data, &Data::getMPProductName), "Integrated Farwatch 4 (Mirel4)");
    EXPECT_EQ(getValue(data, &Data::getMPFirmwareFamily), "KV10");
    EXPECT_EQ(getValue(data, &Data::getMPEnabled), mpEnabledEnum::enabled);
    EXPECT_EQ(getValue(data, &Data::getMPHWVer), 3U);
    EXPECT_EQ(getValue(data, &Data::getMPUID), "ABC-1");
    EXPECT_EQ(getValue(data, &Data::getMPFWVer), "1.05");
    EXPECT_EQ(getValue(data, &Data::getMPDate), 1337255130) << "local time";
    EXPECT_EQ(getValue(data, &Data::getMPSelfTestError), 4U);
    EXPECT_EQ(getValue(data, &Data::getMPHackerAttemptThresholdExceeded), true);
    EXPECT_EQ(getValue(data, &Data::getMPHackerAttemptThreshold), 300);
    EXPECT_EQ(getValue(data, &Data::getMPInterfaceError), false);
    EXPECT_EQ(getValue(data, &Data::getMPNICCondition), mpNICCondEnum::ok);
    EXPECT_EQ(getValue(data, &Data::getMPIPv4Addr), "192.0.2.10");
    EXPECT_EQ(getValue(data, &Data::getMPIPv4SubnetMask), "255.255.255.0");
    EXPECT_EQ(getValue(data, &Data::getMPIPv4GatewayAddr), "192.0.2.1");
    EXPECT_EQ(getValue(data, &Data::getMPPermanentAddr), "02005E100A0B");
    EXPECT_EQ(getValue(data, &Data::getMPHostName), "mp1");
    EXPECT_EQ(getValue(data, &Data::getMPURL), "https://192.0.2.10");
    EXPECT_THAT(getValue(data, &Data::getMPProtocols).value(), ElementsAre(mpProtoEnum{0}));
    EXPECT_EQ(getValue(data, &Data::getMPLicense), mpActivLicenseEnum{2});
    EXPECT_EQ(getValue(data, &Data::getMPLicenseKey), "ABCDE-FGHIJ");
    std::string text = "kept";
    EXPECT_EQ(data.getMPIPv6Addr(text), 1);
    EXPECT_EQ(text, "kept");
}

TEST(MPMRATest, DerivesModelFromVersions)
{
    std::pair<char const*, int> const cases[] = {
        {R"({"hardwareVersion": 2, "generation": 4})", 4},
        {R"({"hardwareVersion": 3, "generation": 3})", 9},
        {R"({"hardwareVersion": 4, "generation": 4})", 11},
        {R"({"hardwareVersion": 3, "generation": 5})", 0},
    };
    for (auto const& [fields, type] : cases) {
        startServerWithManagementProcessor(fields);
        EXPECT_EQ(getValue(readManagementProcessor(*makeAdapter()), &Data::getMPType), mpTypeEnum{type}) << fields;
    }
}

TEST(MPMRATest, ReadsConditionOfNetworkPort)
{
    using enum mpNICCondEnum;
    struct {
        char const* fields;
        mpNICCondEnum condition;
        // What getUpdatedNicStatus returns. This function ignores the state of the management processor itself.
        mpNICCondEnum conditionAfterUpdate;
        char const* address;
    } const cases[] = {
        {R"({"nic": {"link": 2}})", ok, ok, "192.0.2.10"},
        {R"({"nic": {"link": 3}})", failed, failed, "0.0.0.0"},
        {R"({"nic": {"link": 4}})", disconnected, disconnected, "0.0.0.0"},
        {R"({"nic": {"link": 9}})", unknown, unknown, "0.0.0.0"},
        {R"({"nic": {"shared": true, "link": 4}})", notInUse, notInUse, "192.0.2.10"},
        {R"({"nic": {"enabled": false, "shared": true}})", disabled, disabled, "0.0.0.0"},
        {R"({"enabled": false})", disabled, ok, "0.0.0.0"},
        {R"({"selfTestMask": "0x0800"})", failed, ok, "0.0.0.0"},
    };
    for (auto const& [fields, condition, conditionAfterUpdate, address] : cases) {
        SCOPED_TRACE(fields);
        startServerWithManagementProcessor(fields);
        auto const adapter = makeAdapter();
        auto data = readManagementProcessor(*adapter);
        EXPECT_EQ(getValue(data, &Data::getMPNICCondition), condition);
        EXPECT_EQ(getValue(data, &Data::getMPIPv4Addr), address);
        EXPECT_EQ(adapter->getUpdatedNicStatus(&data), conditionAfterUpdate);
        EXPECT_EQ(getValue(data, &Data::getMPNICCondition), conditionAfterUpdate);
    }
}

TEST(MPMRATest, ReadsLicence)
{
    struct {
        char const* fields;
        int kind;
        char const* key; // null if there is no licence key
    } const cases[] = {
        {R"({"licence": null})", 1, nullptr},
        {R"({"licence": {"kinds": 0, "key": "ABCDE"}})", 0, "ABCDE"},
        {R"({"licence": {"kinds": 8, "key": "ABCDEF"}})", 5, "ABCDE-F"},
        {R"({"licence": {"kinds": 16, "key": ""}})", 0, nullptr},
    };
    for (auto const& [fields, kind, key] : cases) {
        SCOPED_TRACE(fields);
        startServerWithManagementProcessor(fields);
        auto const data = readManagementProcessor(*makeAdapter());
        EXPECT_EQ(getValue(data, &Data::getMPLicense), mpActivLicenseEnum{kind});
        std::string text;
        EXPECT_EQ(data.getMPLicenseKey(text), key ? 0 : 1);
        EXPECT_EQ(text, key ? key : "");
    }
}

TEST(MPMRATest, ReturnsOnlyPciFunctionsOfUnreadableManagementProcessor)
{
    auto const getVendorId = [](int i) { return static_cast<int>(ZMV::settings::pciVendors[i]); };
    struct {
        char const* pointer;
        Json value;
        bool mayBeMissing;
    } const cases[] = {
        {"/mp/hardwareVersion", 1, false},
        {"/mp/interfaceVersion", 3, false},
        {"/failures", {{"openMP", {{"*", -1}}}}, true},
        {"/failures", {{"getResponse", {{"*", -1}}}}, true},
    };
    for (auto const& [pointer, value, mayBeMissing] : cases) {
        SCOPED_TRACE(pointer + value.dump());
        startServerWithManagementProcessor();
        Machine::current().setField(pointer, value);
        auto const dataWithoutPci = readManagementProcessor(*makeAdapter());
        expectDefaultValues(dataWithoutPci);
        EXPECT_EQ(dataWithoutPci.isPresenceUnknown(), mayBeMissing);
        Machine::current().setField("/pci", {{"01:00.0", {{"subVendorId", getVendorId(0)}, {"subDeviceId", 0x3305}}},
                                             {"01:00.2", {{"subVendorId", getVendorId(1)}, {"subDeviceId", 0x3381}}},
                                             {"02:03.4", {{"subVendorId", getVendorId(0)}, {"subDeviceId", 0xB206}}}});
        auto const data = readManagementProcessor(*makeAdapter());
        EXPECT_FALSE(data.isPresenceUnknown()) << "the PCI functions show that there is a management processor";
        EXPECT_THAT(getValue(data, &Data::getPCIInfo).value(),
                    ElementsAre(MP_PCIData{0, 1, 0, 2}, MP_PCIData{0, 2, 3, 4}));
    }
}

TEST(MPMRATest, AcceptsFirmwareWithoutDate)
{
    startServerWithManagementProcessor(R"({"firmwareDate": null})");
    long date = 77;
    EXPECT_EQ(readManagementProcessor(*makeAdapter()).getMPDate(date), 1);
    EXPECT_EQ(date, 77);
}

TEST(MPMRATest, KeepsPreviousValuesIfUpdateFails)
{
    startServerWithManagementProcessor();
    auto const adapter = makeAdapter();
    auto data = readManagementProcessor(*adapter);
    Machine::current().setField("/mp/firmware", "2.10");
    Machine::current().setField("/mp/selfTest", 0);
    Machine::current().setField("/mp/loginThresholdPassed", false);
    Machine::current().setField("/mp/nic/link", 4);

    for (auto const& failure : {Json{{"openMP", {{"*", -1}}}}, Json{{"getResponse", {{"*", -1}}}}}) {
        Machine::current().setField("/failures", failure);
        EXPECT_EQ(adapter->getUpdatedMPFW(&data), 3);
        EXPECT_EQ(getValue(data, &Data::getMPFWVer), "1.05");
        EXPECT_NE(getValue(data, &Data::getMPDate).value(), 0);
        EXPECT_EQ(adapter->getUpdatedNicStatus(&data), mpNICCondEnum::ok);
        EXPECT_EQ(adapter->getUpdatedMPStatus(&data), 0);
        EXPECT_EQ(getValue(data, &Data::getMPInterfaceError), true);
        EXPECT_EQ(getValue(data, &Data::getMPSelfTestError), 4U);
        EXPECT_EQ(getValue(data, &Data::getMPHackerAttemptThresholdExceeded), true);
    }
    Machine::current().setField("/failures", Json::object());
    EXPECT_EQ(adapter->getUpdatedMPFW(&data), 0);
    EXPECT_EQ(getValue(data, &Data::getMPFWVer), "2.10");
    EXPECT_EQ(adapter->getUpdatedNicStatus(&data), mpNICCondEnum::disconnected);
    EXPECT_EQ(adapter->getUpdatedMPStatus(&data), 0);
    EXPECT_EQ(getValue(data, &Data::getMPInterfaceError), false);
    EXPECT_EQ(getValue(data, &Data::getMPSelfTestError), 0U);
    EXPECT_EQ(getValue(data, &Data::getMPHackerAttemptThresholdExceeded), false);
}

TEST(MPMRATest, WritesHostNameAndReportsFailure)
{
    // The management processor stores the host name in a record with other data. The adapter reads this record with
    // command 4, replaces the host name, and writes the record with command 5.
    std::pair<char const*, Json> const failures[] = {
        {"/failures/openMP", {{"*", -1}}},       {"/failures/getResponse", {{"4", -1}}},
        {"/failures/getResponse", {{"5", -1}}},  {"/mp/disturbed", {{"4", {{"8", 1}}}}},
        {"/mp/disturbed", {{"5", {{"11", 1}}}}},
    };
    for (auto const& [pointer, value] : failures) {
        startServerWithManagementProcessor(R"({"hostName": "a name that is longer than the next"})");
        Machine::current().setField(pointer, value);
        EXPECT_EQ(makeAdapter()->setOSHostNameInMP("rack1"), 3) << pointer << value;
    }
    startServerWithManagementProcessor(R"({"hostName": "a name that is longer than the next"})");
    EXPECT_EQ(makeAdapter()->setOSHostNameInMP("rack1"), 0);
    EXPECT_EQ(Machine::current().getField("/mp/hostName"), "rack1");
    EXPECT_EQ(makeAdapter()->setOSHostNameInMP(std::string(60, 'x')), 0);
    EXPECT_EQ(Machine::current().getField("/mp/hostName"), std::string(49, 'x'));
}

TEST(MPMRATest, ReadsPropertiesFromBmcIfThereIsNoDriver)
{
    Machine::current().start(Json::parse(R"({"bmc": {
        "firmware": [{"name": "FPGA", "version": "9"}, {"name": "MP A", "version": "8", "flag2": 1},
                     {"name": "Mirel", "version": "1.20", "flag1": 1, "flag2": 1}, {"name": "BMC", "version": "7"}],
        "nics": [{"address": "192.0.2.10", "mask": "255.255.255.0", "gateway": "192.0.2.1", "mac": "02:00:5E:10:0A:0B",
                  "hostName": "mp1", "url": "https://mp1.example"},
                 {"address": "192.0.2.11", "enabled": false, "hostName": "-", "url": "-"}]
    }})"));
    auto const adapter = makeAdapter();
    auto records = readManagementProcessors(*adapter);
    ASSERT_EQ(records.size(), 2U);

    EXPECT_EQ(getValue(records[0], &Data::getMPEnabled), mpEnabledEnum::enabled);
    EXPECT_EQ(getValue(records[0], &Data::getMPUID), "02005E100A0B");
    EXPECT_EQ(getValue(records[0], &Data::getMPPermanentAddr), "02005E100A0B");
    EXPECT_EQ(getValue(records[0], &Data::getMPIPv4Addr), "192.0.2.10");
    EXPECT_EQ(getValue(records[0], &Data::getMPIPv4SubnetMask), "255.255.255.0");
    EXPECT_EQ(getValue(records[0], &Data::getMPIPv4GatewayAddr), "192.0.2.1");
    EXPECT_EQ(getValue(records[0], &Data::getMPURL), "https://mp1.example");
    EXPECT_EQ(getValue(records[0], &Data::getMPFWVer), "1.20");
    EXPECT_EQ(getValue(records[1], &Data::getMPEnabled), mpEnabledEnum::disabled);
    EXPECT_EQ(getValue(records[1], &Data::getMPHostName), "mp1");
    EXPECT_EQ(getValue(records[1], &Data::getMPURL), "https://192.0.2.11");

    Machine::current().setField("/bmc/firmware/2/version", "1.21");
    EXPECT_EQ(adapter->getUpdatedMPFW(&records[0]), 0);
    EXPECT_EQ(getValue(records[0], &Data::getMPFWVer), "1.21");
    Machine::current().setField("/failures/BMC_open", {{"2", -1}});
    EXPECT_EQ(adapter->getUpdatedMPFW(&records[0]), 3);
    EXPECT_EQ(getValue(records[0], &Data::getMPFWVer), "1.21");
    EXPECT_EQ(adapter->getUpdatedMPStatus(&records[0]), 0);
    EXPECT_EQ(adapter->getUpdatedNicStatus(&records[0]), mpNICCondEnum::ok);
    EXPECT_EQ(adapter->setOSHostNameInMP("rack1"), 0);
    expectDefaultValues(readManagementProcessor(*adapter));
    EXPECT_EQ(adapter->getFirstData(nullptr), 3);
}

TEST(MPMRATest, DerivesModelFromIdentityOfBmc)
{
    struct {
        char const* identity;
        int type;
        size_t protocols;
        std::vector<std::string> labels;
        char const* url;
    } const cases[] = {
        {R"({"product": "0x1201"})", 7, 3, {"Private", "Customer"}, "https://mp"},
        {R"({"product": "0x1201", "manufacturer": 1})", 6, 2, {"Private", "Customer"}, "https://mp"},
        {R"({"product": "0x1001"})", 5, 2, {"Private", "Customer"}, "https://mp"},
        {R"({"device": "0x12"})", 8, 2, {"Private", "Customer"}, "https://192.0.2.1"},
        {R"({"product": "0x8110"})", 6, 2, {"", "VM Host"}, "https://mp"},
        {R"({"nics": [{"address": "192.0.2.1", "url": "https://mp"}]})", 6, 2, {""}, "https://mp"},
    };
    for (auto const& [identity, type, protocols, labels, url] : cases) {
        SCOPED_TRACE(identity);
        auto bmc = Json::parse(R"({"nics": [{"address": "192.0.2.1", "url": "https://mp"}, {}]})");
        bmc.merge_patch(Json::parse(identity));
        Machine::current().start(Json{{"bmc", bmc}});
        auto const records = readManagementProcessors(*makeAdapter());
        ASSERT_EQ(records.size(), labels.size());
        EXPECT_EQ(getValue(records[0], &Data::getMPType), mpTypeEnum{type});
        EXPECT_EQ(getValue(records[0], &Data::getMPProtocols).value().size(), protocols);
        EXPECT_EQ(getValue(records[0], &Data::getMPURL), url);
        for (size_t i = 0; i < labels.size(); ++i)
            EXPECT_EQ(records[i].getMPData().mpNICLabel, labels[i]);
    }
}

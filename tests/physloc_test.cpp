// Tests of three libraries: for the locations of parts, for PCI devices, and for the filter flags that the BMC stores.
#include "Machine.h"
#include "PCIDeviceMRA.h"
#include "ZMVEVFilters.h"
#include "ZMVPhysloc.h"
#include "ZMVSettings.h"
#include "failAfterTimeout.h"
#include "host.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <fcntl.h>
#include <memory>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

using machine::Json;
using machine::Machine;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using ZMV::ZMVEVFilters;
using ZMV::ZMVPhysloc;

namespace {

// Sets whether all attempts to open the BMC fail.
void setBmcFailure(bool fails)
{
    Machine::current().setField("/failures", fails ? Json{{"BMC_open", {{"*", -1}}}} : Json::object());
}

physloc_t parseLocation(char const* text)
{
    physloc_t location;
    EXPECT_EQ(BMC_str_to_physloc(text, &location), 0) << text;
    return location;
}

using Values = std::vector<std::string>;
using Codes = std::vector<unsigned short>;

// The expected strings and numbers that describe a location.
struct Description {
    char const* location;
    std::string text;
    // In these locations, the byte FF stands for a part that isn't specified.
    // "85-FF-03-FF-04-05-06-07" gives the numbers 3 of the slot, 4 of the blade, 5 of the chassis,
    // 6 of the bay and 7 of the cabinet. The values run from the innermost part to the outermost,
    // and the codes have the same length and order: 3, 14, 9, 2, 7. The ID lists the numbers the
    // other way round, as 7-6-5-4-3.
    Values values; // the numbers of the slot, the board and so on
    Codes codes;   // the kind of each value
    std::string id;
};

void expectDescriptions(std::initializer_list<Description> descriptions)
{
    for (auto const& expected : descriptions) {
        auto const location = parseLocation(expected.location);
        EXPECT_EQ(ZMVPhysloc::physlocToHWLocation(location), expected.text) << expected.location;
        // The 7 is the number that the ID falls back to if the location yields none:
        // "20-FF-FF-FF-FF-FF-FF-FF" becomes "VRT:N:7".
        EXPECT_EQ(ZMVPhysloc::physlocToUniqueID("N", location, 7), expected.id) << expected.location;
        Values values;
        Codes codes;
        EXPECT_EQ(ZMVPhysloc::createLocationInfoVectors(expected.location, &values, &codes), 0) << expected.location;
        EXPECT_EQ(values, expected.values) << expected.location;
        EXPECT_EQ(codes, expected.codes) << expected.location;
    }
}

} // namespace

TEST(ZMVPhyslocTest, DescribesEachTypeOfLocation)
{
    Machine::current().start(Json{{"bmc", Json::object()}});
    // The same byte is written differently depending on the type: 1F stays "1F" for a cabinet fan,
    // but is 31 for a fan of a card cage. For the parts called Socket, the last digit of the
    // second byte is appended to the third byte, so 0B and 0A give "0AB". The IDs of fans of card
    // cages and cells have a suffix, which keeps them apart from other parts with the same number.
    // For the types in the last three rows, numbers are ignored, so even 30-FF-01 gets the
    // fallback 7.
    expectDescriptions({
        {"11-FF-01-FF-FF-FF-FF-FF", "CPUSocket=1 on System Mainboard", {"1"}, {4}, "VRT:N:1"},
        {"11-FF-01-02-FF-FF-FF-FF", "CPUSocket=1 on ProcessorBoard=2", {"1", "2"}, {4, 0}, "VRT:N:2-1"},
        {"20-FF-FF-FF-FF-FF-FF-FF", "System Mainboard", {}, {}, "VRT:N:7"},
        {"12-FF-03-00-FF-FF-FF-FF", "Fan for CPUSocket=3 on ProcessorBoard=0", {"3", "0"}, {4, 0}, "VRT:N:0-3"},
        {"40-FF-02-FF-FF-FF-FF-FF", "PowerSupplySlot=2", {"2"}, {8}, "VRT:N:2"},
        {"63-00-1F-FF-FF-FF-FF-01", "CabinetFan=1F in Cabinet=1", {"1F", "1"}, {11, 7}, "VRT:N:1-1F"},
        {"64-FF-1F-FF-FF-FF-FF-FF", "CardCageFan=31", {"31"}, {11}, "VRT:N:31-IOC"},
        {"79-FF-0A-FF-FF-FF-FF-FF", "Socket=0A on System Mainboard", {"0A"}, {5}, "VRT:N:0A"},
        {"74-0B-0A-02-FF-FF-FF-FF", "Socket=0AB on MemoryBoard=2", {"0AB", "2"}, {5, 1}, "VRT:N:2-0AB"},
        {"7A-FF-FF-02-FF-FF-FF-FF", "MemoryBoard=2", {"2"}, {1}, "VRT:N:2"},
        {"72-FF-FF-00-FF-FF-FF-FF", "System Mainboard", {"0"}, {1}, "VRT:N:0"},
        {"85-FF-03-FF-04-05-06-07",
         "Slot=3 in Cabinet=7 Bay=6 Chassis=5 Blade=4",
         {"3", "4", "5", "6", "7"},
         {3, 14, 9, 2, 7},
         "VRT:N:7-6-5-4-3"},
        {"88-FF-01-FF-FF-FF-FF-FF", "Embedded Controller=1", {"1"}, {12}, "VRT:N:1"},
        {"80-FF-FF-FF-FF-FF-FF-FF", "Embedded Controller", {}, {}, "VRT:N:7"},
        {"95-FF-04-FF-FF-FF-FF-FF", "CellFan=4", {"4"}, {11}, "VRT:N:4-CELL"},
        {"00-FF-FF-FF-FF-FF-FF-FF", "Unknown Physical Location", {}, {}, "VRT:N:7"},
        {"30-FF-01-FF-FF-FF-FF-FF", "Unknown Physical Location", {}, {}, "VRT:N:7"},
        {"A5-FF-01-FF-FF-FF-FF-FF", "Unknown Physical Location", {}, {}, "VRT:N:7"},
    });

    Values values;
    Codes codes;
    EXPECT_EQ(ZMVPhysloc::createLocationInfoVectors("Slot 3", &values, &codes), 1);
    EXPECT_THAT(values, IsEmpty());
}

TEST(ZMVPhyslocTest, DescribesCellsOfCellularServers)
{
    // Only the manufacturer and the product of the BMC tell that this is a cellular server. On it,
    // the fifth byte is the number of a cell, whereas the next test expects the same byte to be a
    // blade on another server.
    Machine::current().start(Json{{"bmc", {{"manufacturer", ZMV::settings::ipmiManufacturer}, {"product", 0x1000}}}});
    expectDescriptions({{"95-FF-04-FF-02-FF-FF-FF", "CellFan=4 in Cell=2", {"4", "2"}, {11, 10}, "VRT:N:2-4-CELL"}});
}

TEST(ZMVPhyslocTest, ReadsBmcUntilItHasRespondedOnce)
{
    Machine::current().start(Json{{"bmc", Json::object()}});
    auto const slot = parseLocation("85-FF-03-FF-04-FF-FF-FF");
    Values values;
    Codes codes;

    setBmcFailure(true);
    EXPECT_EQ(ZMVPhysloc::init(2), 1);
    // The fifth byte can't be named before the BMC has told the kind of server, so the whole
    // location is unknown. The result 2 below differs from the 1 for a text that can't be parsed,
    // and both lists stay empty.
    EXPECT_EQ(ZMVPhysloc::physlocToHWLocation(slot), "Unknown Physical Location");
    EXPECT_EQ(ZMVPhysloc::createLocationInfoVectors(slot, &values, &codes), 2);
    EXPECT_THAT(values, IsEmpty());
    EXPECT_THAT(codes, IsEmpty());
    EXPECT_EQ(ZMVPhysloc::physlocToUniqueID("N", slot, 7), "VRT:N:4-3") << "the ID doesn't depend on the BMC";
    EXPECT_EQ(ZMVPhysloc::physlocToHWLocation(parseLocation("85-FF-03-FF-FF-FF-FF-07")), "Slot=3 in Cabinet=7");

    setBmcFailure(false);
    // No new call of init is needed: the next request asks the BMC again. Once it has answered,
    // the answer is kept, so the later failure affects neither the text nor init, which now
    // returns 0.
    EXPECT_EQ(ZMVPhysloc::physlocToHWLocation(slot), "Slot=3 in Blade=4");
    setBmcFailure(true);
    EXPECT_EQ(ZMVPhysloc::physlocToHWLocation(slot), "Slot=3 in Blade=4");
    EXPECT_EQ(ZMVPhysloc::init(255), 0);
    ZMVPhysloc::close(255);
}

TEST(ZMVPhyslocTest, CanBeUsedBySeveralThreads)
{
    Machine::current().start(Json{{"bmc", Json::object()}});
    std::atomic<int> correctResults = 0;
    {
        // The destructors of the threads wait for their end, so this block must be left before the
        // counter is checked.
        std::vector<std::jthread> threads;
        for (int i = 0; i < 4; ++i) {
            threads.emplace_back([&] {
                for (int attempt = 0; attempt < 50; ++attempt) {
                    ZMVPhysloc::init(1);
                    physloc_t location;
                    // The server has no such PCI function, so getPCIPhysloc must return 1.
                    correctResults += ZMVPhysloc::getPCIPhysloc({0, 1, 0, 0}, location);
                    ZMVPhysloc::close(1);
                    // This thread has already closed the library here, while others may be opening
                    // or closing it. Each attempt adds 1 for the result above and 1 for the right
                    // text, so four threads with 50 attempts give 400.
                    correctResults +=
                        ZMVPhysloc::physlocToHWLocation({{0x85, 0xFF, 3, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF}}) == "Slot=3";
                }
            });
        }
    }
    EXPECT_EQ(correctResults, 400);
}

TEST(ZMVPhyslocTest, FindsLocationOfPciFunction)
{
    // A record of 13 bytes ends before the fields for the PCI address, so slot 4 has none. The
    // last case checks that the missing address isn't taken for 00:00.0.
    Machine::current().start(Json::parse(R"({"smbios": {
        "systemSlots": [{"slotId": 3, "pci": "0b:00.0"}, {"slotId": 4, "length": 13}],
        "onboardDevices": [{"instance": 1, "pci": "02:00.0"}, {"instance": 2, "pci": "02:00.1"}]
    }})"));
    // A slot is found by bus and device, so function 1 of 0b:00 is also in slot 3. Onboard devices
    // are compared with the function as well: 02:00.1 is instance 2, and 02:00.2 isn't found. The
    // segment counts too, so 0b:00.0 in segment 1 has no location. A search without success still
    // fills in the location, with type 00 and FF in all other bytes.
    struct {
        pcidev_t address;
        int result;
        char const* location;
    } const cases[] = {
        {{0, 0x0B, 0, 0}, 0, "85-FF-03-FF-FF-FF-FF-FF"}, {{0, 0x0B, 0, 1}, 0, "85-FF-03-FF-FF-FF-FF-FF"},
        {{0, 0x02, 0, 1}, 0, "88-FF-02-FF-FF-FF-FF-FF"}, {{0, 0x02, 0, 2}, 1, "00-FF-FF-FF-FF-FF-FF-FF"},
        {{1, 0x0B, 0, 0}, 1, "00-FF-FF-FF-FF-FF-FF-FF"}, {{0, 0x00, 0, 0}, 1, "00-FF-FF-FF-FF-FF-FF-FF"},
    };
    for (auto const& testCase : cases) {
        physloc_t location;
        EXPECT_EQ(ZMVPhysloc::getPCIPhysloc(testCase.address, location), testCase.result);
        char text[24];
        BMC_physloc_to_str(&location, text);
        EXPECT_STREQ(text, testCase.location);
    }
}

TEST(PCIDeviceMRATest, ReturnsPciFunctionsOneByOne)
{
    Machine::current().start(Json::parse(R"({"pci": {
        "00:1f.2": {"vendorId": "0x8086", "deviceId": "0x1D02", "subVendorId": "0x5A4D", "subDeviceId": "0xB206"},
        "82:04.1": {"vendorId": "0x5A4D", "deviceId": "0x3306", "subVendorId": "0x5A56", "subDeviceId": "0x3381"}
    }})"));
    Logger logger;
    std::unique_ptr<PCIDeviceMRA> const adapter(pciDeviceMRAFactory(logger));
    PCIDeviceMRADataObject* device = nullptr;
    unsigned short vendor = 0;
    unsigned short id = 0;
    pcidev_t address = {};

    ASSERT_EQ(adapter->getFirstData(false, &device), 0);
    ASSERT_EQ(adapter->getNextData(false, &device), 0);
    EXPECT_EQ(device->getSubVendorID(vendor) + device->getSubDeviceID(id) + device->getPCITuple(address), 0);
    EXPECT_EQ(vendor, 0x5A56);
    EXPECT_EQ(id, 0x3381);
    EXPECT_EQ(address, (pcidev_t{0, 0x82, 4, 1}));
    EXPECT_EQ(adapter->getNextData(false, &device), 2);
    EXPECT_EQ(adapter->getNextData(false, &device), 2);

    Machine::current().start(Json::object());
    std::unique_ptr<PCIDeviceMRA> const empty(pciDeviceMRAFactory(logger));
    EXPECT_EQ(empty->getFirstData(false, &device), 2);
}

// Some devices crash when more than the first 64 bytes of their configuration are read.
TEST(PCIDeviceMRATest, ReadsOnlyBeginningOfConfiguration)
{
    Machine::current().start(Json::parse(R"({"pci": {"0b:00.0": {"vendorId": 1}}})"));
    // Replace the file by a pipe, which shows how many bytes have been read.
    auto const path = host::resolvePath("/proc/bus/pci/0b/00.0");
    unlink(path.c_str());
    ASSERT_EQ(mkfifo(path.c_str(), 0600), 0);
    // Opening for reading and writing doesn't wait for another process, and it keeps the pipe and
    // its data alive when the adapter closes its own end.
    int const pipe = open(path.c_str(), O_RDWR);
    std::array<char, 4096> const configuration = {};
    ASSERT_EQ(write(pipe, configuration.data(), configuration.size()), configuration.size());
    Logger logger;
    std::unique_ptr<PCIDeviceMRA> const adapter(pciDeviceMRAFactory(logger));
    PCIDeviceMRADataObject* device = nullptr;
    EXPECT_EQ(adapter->getFirstData(false, &device), 0);
    int unreadBytes = 0;
    ioctl(pipe, FIONREAD, &unreadBytes);
    // Of the 4096 bytes, 4032 must be left. A reader that fills a larger buffer would take more
    // out of the pipe, even if it used only 64 of them.
    EXPECT_EQ(unreadBytes, configuration.size() - 64);
    close(pipe);
}

namespace {

// A list of flags that the BMC stores in one variable, with the functions that read and write this list.
struct FilterFlags {
    char const* variable;
    size_t count;
    // The tests expect 0 for success, 2 without a usable BMC and 3 if the variable can't be read.
    // With 2 and 3, the list is emptied. The function set returns 4 if the number of flags is
    // wrong or the BMC refuses to write.
    int (*get)(std::vector<bool>*);
    int (*set)(std::vector<bool> const&);
};
constexpr FilterFlags allFlags[] = {
    {"XRHVM2", 16, ZMVEVFilters::getPSEVFilter, ZMVEVFilters::setPSEVFilter},
    {"XRHVM3", 8, ZMVEVFilters::getMPEVFilter, ZMVEVFilters::setMPEVFilter},
    {"XRHVM4", 256, ZMVEVFilters::getEthEVFilter, ZMVEVFilters::setEthEVFilter},
};

} // namespace

TEST(ZMVEVFiltersTest, StoresFlagsInBmc)
{
    auto& machine = Machine::current();
    machine.start(Json{{"bmc", {{"variables", Json::object()}}}});
    EXPECT_EQ(ZMVEVFilters::init(), 0);
    for (auto const& filter : allFlags) {
        SCOPED_TRACE(filter.variable);
        auto const variable = std::string("/bmc/variables/") + filter.variable;
        std::vector<bool> flags = {true, false};
        EXPECT_EQ(filter.get(&flags), 0);
        EXPECT_THAT(flags, SizeIs(filter.count)) << "the variable doesn't exist yet";
        EXPECT_THAT(flags, Each(true));

        flags[1] = flags[filter.count - 1] = false;
        EXPECT_EQ(filter.set(flags), 0);
        // Flag 0 is the lowest bit of the first byte. Clearing flag 1 turns FF into FD. With only
        // eight flags, the last one is bit 7 of the same byte, which gives 7D; in the longer lists
        // it is in a later byte.
        EXPECT_EQ(machine.getField(variable).get<std::string>().substr(0, 2), filter.count == 8 ? "7D" : "FD");
        std::vector<bool> read;
        EXPECT_EQ(filter.get(&read), 0);
        EXPECT_EQ(read, flags);

        EXPECT_EQ(filter.set(std::vector<bool>(filter.count - 1)), 4);
        EXPECT_EQ(filter.get(&read), 0);
        EXPECT_EQ(read, flags) << "a wrong number of flags is not written";

        machine.setField(variable, "00");
        EXPECT_EQ(filter.get(&read), 0);
        EXPECT_EQ(std::ranges::count(read, false), 8) << "flags that are missing from the variable are true";

        machine.setField("/failures",
                         {{"BMC_EV_get", {{filter.variable, -5}}}, {"BMC_EV_set", {{filter.variable, -5}}}});
        EXPECT_EQ(filter.get(&read), 3);
        EXPECT_THAT(read, IsEmpty());
        EXPECT_EQ(filter.set(flags), 4);
    }
    EXPECT_EQ(ZMVEVFilters::close(), 0);
}

TEST(ZMVEVFiltersTest, ReadsMemoryModes)
{
    auto& machine = Machine::current();
    machine.start(Json{{"bmc", {{"variables", Json::object()}}}});
    std::array<unsigned char, 256> modes = {};
    EXPECT_EQ(ZMVEVFilters::get_iVMT_EV(modes.data()), 0);
    // Four modes are filled with FF if the variable doesn't exist, and the fifth byte of the
    // buffer remains 0. Three stored bytes therefore leave the fourth mode at FF.
    EXPECT_THAT(std::vector(modes.begin(), modes.begin() + 5), ElementsAre(0xFF, 0xFF, 0xFF, 0xFF, 0));

    machine.setField("/bmc/variables/XRHIVMT", "01 02 08");
    EXPECT_EQ(ZMVEVFilters::get_iVMT_EV(modes.data()), 0);
    EXPECT_THAT(std::vector(modes.begin(), modes.begin() + 5), ElementsAre(1, 2, 8, 0xFF, 0));

    machine.setField("/failures/BMC_EV_get", {{"XRHIVMT", -5}});
    EXPECT_EQ(ZMVEVFilters::get_iVMT_EV(modes.data()), 3);
}

TEST(ZMVEVFiltersTest, ReadsMemoryModesAgainIfBmcFailsAfterTimeout)
{
    Machine::current().start(Json{{"bmc", {{"variables", {{"XRHIVMT", "01 02 08"}}}}}});
    std::array<unsigned char, 256> modes = {};
    failAfterTimeout([&] { EXPECT_EQ(ZMVEVFilters::get_iVMT_EV(modes.data()), 3); });
    EXPECT_EQ(ZMVEVFilters::get_iVMT_EV(modes.data()), 0);
}

TEST(ZMVEVFiltersTest, RequiresBmcOfServersManufacturer)
{
    for (auto const fails : {false, true}) {
        // Each round has just one reason for refusal: first a BMC of another manufacturer that can
        // be opened, then one of the right manufacturer that can't.
        Machine::current().start(Json{{"bmc", {{"manufacturer", ZMV::settings::ipmiManufacturer + (fails ? 0 : 1)}}}});
        setBmcFailure(fails);
        EXPECT_EQ(ZMVEVFilters::init(), 1);
        for (auto const& filter : allFlags) {
            std::vector<bool> flags = {true};
            EXPECT_EQ(filter.get(&flags), 2);
            EXPECT_THAT(flags, IsEmpty());
            EXPECT_EQ(filter.set(std::vector<bool>(filter.count)), 2);
        }
        std::array<unsigned char, 256> modes = {};
        EXPECT_EQ(ZMVEVFilters::get_iVMT_EV(modes.data()), 2);
        ZMVEVFilters::close();
    }
}

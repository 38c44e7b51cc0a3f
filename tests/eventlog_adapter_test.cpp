#include "Machine.h"
#include "Records.h"
#include "ZELMRA.h"

#include <gmock/gmock.h>

#include <ctime>
#include <memory>

using machine::Json;
using machine::Machine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Entry = ZELMRADataObject;

Logger const logger("test");

void startWithLog(char const* log)
{
    Machine::current().start({{"bmc", {{"log", Json::parse(log)}}}});
}

Json entry(int number, char const* fact)
{
    return Machine::current().getField("/bmc/log/" + std::to_string(number) + "/" + fact);
}

void failAt(std::string const& operation, std::string const& what)
{
    Machine::current().setField("/failures", {{operation, {{what, -1}}}});
}

void makeUnreadable(std::vector<std::string> const& entries)
{
    auto failures = Json::object();
    for (auto const& entry : entries)
        failures[entry] = -1;
    Machine::current().setField("/failures", {{"BMC_ZEL_get_entry", failures}});
}

struct Walk {
    std::vector<int> numbers;
    int result;
};

Walk walk(ZELMRA& adapter)
{
    Walk seen = {};
    Entry* next = nullptr;
    for (seen.result = adapter.getFirstData(&next); seen.result == 0; seen.result = adapter.getNextData(&next)) {
        std::unique_ptr<Entry const> const owner(next);
        seen.numbers.push_back(getValue(*next, &Entry::getEventNumber).value());
    }
    return seen;
}

} // namespace

TEST(EventLog, HandsOutEachEntry)
{
    startWithLog(R"({
        "12": {"count": 2, "created": 1000, "updated": 2000, "severity": 9, "class": 5, "code": 7, "data": "01 00 02"}
    })");
    std::unique_ptr<ZELMRA> const adapter(ZELMRAFactory(logger));
    Entry* found = nullptr;
    ASSERT_EQ(adapter->getFirstData(&found), 0);
    std::unique_ptr<Entry const> const owner(found);

    EXPECT_EQ(getValue(*found, &Entry::getRecordID), "12");
    EXPECT_EQ(getValue(*found, &Entry::getTimestamp), 1000);
    EXPECT_EQ(getValue(*found, &Entry::getUpdateTimestamp), 2000);
    EXPECT_EQ(getValue(*found, &Entry::getOccurrenceCount), 2);
    EXPECT_EQ(getValue(*found, &Entry::getSeverity), logEntrySeverity::caution);
    EXPECT_EQ(getValue(*found, &Entry::getEventClass), 5);
    EXPECT_EQ(getValue(*found, &Entry::getEventCode), 7);
    EXPECT_EQ(getValue(*found, &Entry::getData), std::string("\1\0\2", 3) + std::string(317, '\0'));
    EXPECT_NE(getValue(*found, &Entry::getDescription).value(), "");
    EXPECT_EQ(getValue(*found, &Entry::getZELData).value().number, 12);
}

TEST(EventLog, TellsTimesAfter2038)
{
    startWithLog(R"({"0": {"created": "2038-01-19 03:14:08", "updated": "2040-01-01 00:00:00"}})");
    std::unique_ptr<ZELMRA> const adapter(ZELMRAFactory(logger));
    Entry* found = nullptr;
    ASSERT_EQ(adapter->getFirstData(&found), 0);
    std::unique_ptr<Entry const> const owner(found);
    EXPECT_EQ(getValue(*found, &Entry::getTimestamp), 0x8000'0000);
    EXPECT_EQ(getValue(*found, &Entry::getUpdateTimestamp), 2'208'988'800);
}

TEST(EventLog, SaysWhenAnEntryHasNoTime)
{
    startWithLog(R"({"0": {"created": 0, "updated": 4294967295}})");
    std::unique_ptr<ZELMRA> const adapter(ZELMRALogEntryFactory(logger));
    Entry* found = nullptr;
    ASSERT_EQ(adapter->getFirstData(&found), 0);
    std::unique_ptr<Entry const> const owner(found);
    long time = 77;
    EXPECT_EQ(found->getTimestamp(time), 1);
    EXPECT_EQ(found->getUpdateTimestamp(time), 1);
    EXPECT_EQ(time, 77);
}

TEST(EventLog, IsWalkedAsItIsAtEachCall)
{
    startWithLog(R"({"2": {}, "5": {}, "6": {}})");
    std::unique_ptr<ZELMRA> const adapter(ZELMRAFactory(logger));
    auto seen = walk(*adapter);
    EXPECT_THAT(seen.numbers, ElementsAre(2, 5, 6));
    EXPECT_EQ(seen.result, 2);

    Entry* again = nullptr;
    ASSERT_EQ(adapter->getNextData(&again), 0) << "begins anew after the end";
    EXPECT_EQ(getValue(*again, &Entry::getEventNumber), 2);
    delete again;

    Machine::current().setField("/bmc/log/2147483647", Json::object());
    seen = walk(*adapter);
    EXPECT_THAT(seen.numbers, ElementsAre(2, 5, 6, 2147483647));
    EXPECT_EQ(seen.result, 2);

    Machine::current().setField("/bmc/log", Json::object());
    EXPECT_EQ(walk(*adapter).result, 2);
}

TEST(EventLog, StepsOverAnEntryThatCantBeRead)
{
    startWithLog(R"({"0": {}, "1": {}, "2": {}, "3": {}, "40": {}, "41": {}})");
    std::unique_ptr<ZELMRA> const fromTheStart(ZELMRAFactory(logger));
    walk(*fromTheStart);
    struct {
        std::vector<std::string> unreadable;
        std::vector<int> known; // to an adapter that has never read them
    } const cases[] = {
        {{"0"}, {1, 2, 3, 40, 41}},
        {{"1", "3"}, {0, 2, 40, 41}},
        {{"41"}, {0, 1, 2, 3, 40}},
        {{"1", "2"}, {0, 3, 40, 41}},
        {{"0", "1", "40"}, {2, 3, 41}},
        {{"40"}, {0, 1, 2, 3, 41}}, // neither are the numbers before it that have no entry
        {{"*"}, {}},
    };
    for (auto const& [unreadable, known] : cases) {
        SCOPED_TRACE(testing::PrintToString(unreadable));
        makeUnreadable(unreadable);
        EXPECT_THAT(walk(*fromTheStart).numbers, ElementsAre(0, 1, 2, 3, 40, 41)) << "as they were read last";
        std::unique_ptr<ZELMRA> const late(ZELMRAFactory(logger));
        auto const seen = walk(*late);
        EXPECT_EQ(seen.numbers, known);
        EXPECT_EQ(seen.result, 3);
        EXPECT_FALSE(late->canReadMissingEntries());
        makeUnreadable({});
        EXPECT_TRUE(late->canReadMissingEntries());
        EXPECT_EQ(walk(*late).result, 2);
        EXPECT_FALSE(late->canReadMissingEntries()) << "there is nothing left";
    }

    makeUnreadable({"0"});
    Machine::current().setField("/bmc/log", {{"0", Json::object()}, {"5", Json::object()}});
    EXPECT_THAT(walk(*fromTheStart).numbers, ElementsAre(0, 5)) << "the others have gone";
}

TEST(EventLog, MayBeLong)
{
    constexpr int length = 10000;
    auto entries = Json::object();
    for (int i = 0; i < length; ++i)
        entries[std::to_string(i)] = {{"severity", 9}, {"data", "01 00 02"}};
    Machine::current().start({{"bmc", {{"log", entries}}}});
    auto const start = std::clock(); // of this process, however busy the machine is
    std::unique_ptr<ZELMRA> const adapter(ZELMRAFactory(logger));
    EXPECT_EQ(walk(*adapter).numbers.size(), length);
    EXPECT_LT(std::clock() - start, 2 * CLOCKS_PER_SEC);
}

TEST(EventLog, RepairsTheNamedEntryOrNone)
{
    struct {
        int number;
        int result;
        int severity; // of entry 4, afterwards
    } const cases[] = {{3, 3, 15}, {-1, 3, 15}, {5, 3, 15}, {4, 0, 6}};
    startWithLog(R"({"2": {"severity": 2, "updated": 1}, "4": {"severity": 15, "updated": 1}})");
    ZELMRALog log(logger);
    for (auto const& [number, result, severity] : cases) {
        EXPECT_EQ(log.performRepairEntry(number), result) << number;
        EXPECT_EQ(entry(4, "severity"), severity) << number;
    }
    EXPECT_NEAR(entry(4, "updated").get<double>(), std::time(nullptr), 5);

    EXPECT_EQ(log.performRepairEntry(2), 0);
    EXPECT_EQ(entry(2, "severity"), 2);
    EXPECT_EQ(entry(2, "updated"), 1);
}

TEST(EventLog, RepairsAllAndSaysWhenOneIsLeft)
{
    auto const* const entries = R"({"0": {"severity": 9}, "1": {"severity": 15}, "2": {"severity": 3},
                                    "3": {"severity": 9}})";
    struct {
        char const* failure;
        char const* entry;
        int result;
        std::vector<int> severities;
    } const cases[] = {
        {"none", "", 0, {6, 6, 3, 6}},
        {"BMC_ZEL_modify_entry", "1", 3, {6, 15, 3, 6}},
        {"BMC_ZEL_get_entry", "3", 3, {6, 6, 3, 9}},
        {"BMC_ZEL_get_entry", "0", 3, {9, 6, 3, 6}},
        {"BMC_ZEL_get_entry", "*", 3, {9, 15, 3, 9}},
    };
    for (auto const& [failure, number, result, severities] : cases) {
        SCOPED_TRACE(failure + std::string(" ") + number);
        startWithLog(entries);
        failAt(failure, number);
        std::unique_ptr<ZELMRA> const adapter(ZELMRAFactory(logger));
        EXPECT_EQ(ZELMRALog(logger).performRepairLog(adapter.get()), result);
        for (int i = 0; i < 4; ++i)
            EXPECT_EQ(entry(i, "severity"), severities[i]) << i;
    }
}

TEST(EventLog, ChangesTheSeverityOfTheNamedEntryOrNone)
{
    int const codes[][2] = {{1, 15}, {2, 9}, {3, 2}, {7, 2}};
    startWithLog(R"({"4": {"severity": 6}})");
    ZELMRALog log(logger);
    EXPECT_EQ(log.performModifySev(3, 1), 3);
    EXPECT_EQ(entry(4, "severity"), 6);
    for (auto const& [severity, code] : codes) {
        EXPECT_EQ(log.performModifySev(4, severity), 0);
        EXPECT_EQ(entry(4, "severity"), code);
    }
}

TEST(EventLog, IsClearedAndTakesATestEntry)
{
    startWithLog(R"({"4": {}})");
    ZELMRALog log(logger);
    failAt("BMC_ZEL_clear_entire_log", "*");
    EXPECT_EQ(log.performClearLog(), 3);
    EXPECT_FALSE(Machine::current().getField("/bmc/log").empty());

    failAt("BMC_ZEL_append_entry", "*");
    EXPECT_EQ(log.performClearLog(), 0);
    EXPECT_TRUE(Machine::current().getField("/bmc/log").empty());
    EXPECT_EQ(log.addEntry(), 3);

    failAt("none", "");
    EXPECT_EQ(log.addEntry(), 0);
    std::unique_ptr<ZELMRA> const adapter(ZELMRAFactory(logger));
    Entry* added = nullptr;
    ASSERT_EQ(adapter->getFirstData(&added), 0);
    std::unique_ptr<Entry const> const owner(added);
    EXPECT_EQ(getValue(*added, &Entry::getData).value().substr(0, 11), std::string("Test Entry\0", 11));
    EXPECT_EQ(getValue(*added, &Entry::getSeverity), logEntrySeverity::critical);
    EXPECT_EQ(getValue(*added, &Entry::getEventClass), 9);
}

TEST(EventLog, FailsWithoutTheController)
{
    startWithLog(R"({"4": {"severity": 15}})");
    failAt("BMC_open", "97");
    std::unique_ptr<ZELMRA> const adapter(ZELMRAFactory(logger));
    EXPECT_EQ(walk(*adapter).result, 3);

    ZELMRALog log(logger);
    EXPECT_EQ(log.performClearLog(), 3);
    EXPECT_EQ(log.performRepairEntry(4), 3);
    EXPECT_EQ(log.performRepairLog(adapter.get()), 3);
    EXPECT_EQ(log.performModifySev(4, 1), 3);
    EXPECT_EQ(log.addEntry(), 3);
    EXPECT_EQ(log.repairLogEntry(ZEL_entry_t{}), 3);
    EXPECT_EQ(entry(4, "severity"), 15);
}

// Tests of the adapter ZELMRA, which reads the event log of the BMC, and marks entries of this log as repaired.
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

void startServerWithLog(char const* log)
{
    Machine::current().start({{"bmc", {{"log", Json::parse(log)}}}});
}

Json getEntryField(int number, char const* field)
{
    return Machine::current().getField("/bmc/log/" + std::to_string(number) + "/" + field);
}

void makeOperationFail(std::string const& operation, std::string const& target)
{
    Machine::current().setField("/failures", {{operation, {{target, -1}}}});
}

// Makes the BMC fail to return the entries with these numbers. It can return all other entries.
void makeEntriesUnreadable(std::vector<std::string> const& entries)
{
    auto failures = Json::object();
    for (auto const& entry : entries)
        failures[entry] = -1;
    Machine::current().setField("/failures", {{"BMC_ZEL_get_entry", failures}});
}

struct LogContent {
    std::vector<int> numbers; // the numbers of all entries that could be read
    int result;               // what the adapter returned after the last entry
};

LogContent readLog(ZELMRA& adapter)
{
    LogContent log = {};
    Entry* next = nullptr;
    for (log.result = adapter.getFirstData(&next); log.result == 0; log.result = adapter.getNextData(&next)) {
        std::unique_ptr<Entry const> const owner(next);
        log.numbers.push_back(getValue(*next, &Entry::getEventNumber).value());
    }
    return log;
}

} // namespace

TEST(ZELMRATest, ReturnsFieldsOfEntry)
{
    startServerWithLog(R"({
        "12": {"count": 2, "created": 1000, "updated": 2000, "severity": 9, "class": 5, "code": 7, "data": "01 00 02"}
    })");
    std::unique_ptr<ZELMRA> const adapter(ZELMRAFactory(logger));
    Entry* entry = nullptr;
    ASSERT_EQ(adapter->getFirstData(&entry), 0);
    std::unique_ptr<Entry const> const owner(entry);

    EXPECT_EQ(getValue(*entry, &Entry::getRecordID), "12");
    EXPECT_EQ(getValue(*entry, &Entry::getTimestamp), 1000);
    EXPECT_EQ(getValue(*entry, &Entry::getUpdateTimestamp), 2000);
    EXPECT_EQ(getValue(*entry, &Entry::getOccurrenceCount), 2);
    EXPECT_EQ(getValue(*entry, &Entry::getSeverity), logEntrySeverity::caution);
    EXPECT_EQ(getValue(*entry, &Entry::getEventClass), 5);
    EXPECT_EQ(getValue(*entry, &Entry::getEventCode), 7);
    EXPECT_EQ(getValue(*entry, &Entry::getData), std::string("\1\0\2", 3) + std::string(317, '\0'));
    EXPECT_NE(getValue(*entry, &Entry::getDescription).value(), "");
    EXPECT_EQ(getValue(*entry, &Entry::getZELData).value().number, 12);
}

TEST(ZELMRATest, ReadsTimesAfter2038)
{
    startServerWithLog(R"({"0": {"created": "2038-01-19 03:14:08", "updated": "2040-01-01 00:00:00"}})");
    std::unique_ptr<ZELMRA> const adapter(ZELMRAFactory(logger));
    Entry* entry = nullptr;
    ASSERT_EQ(adapter->getFirstData(&entry), 0);
    std::unique_ptr<Entry const> const owner(entry);
    EXPECT_EQ(getValue(*entry, &Entry::getTimestamp), 0x8000'0000);
    EXPECT_EQ(getValue(*entry, &Entry::getUpdateTimestamp), 2'208'988'800);
}

TEST(ZELMRATest, ReturnsNoTimeIfEntryHasNone)
{
    startServerWithLog(R"({"0": {"created": 0, "updated": 4294967295}})");
    std::unique_ptr<ZELMRA> const adapter(ZELMRALogEntryFactory(logger));
    Entry* entry = nullptr;
    ASSERT_EQ(adapter->getFirstData(&entry), 0);
    std::unique_ptr<Entry const> const owner(entry);
    long time = 77;
    EXPECT_EQ(entry->getTimestamp(time), 1);
    EXPECT_EQ(entry->getUpdateTimestamp(time), 1);
    EXPECT_EQ(time, 77);
}

TEST(ZELMRATest, ReadsCurrentLogEachTime)
{
    startServerWithLog(R"({"2": {}, "5": {}, "6": {}})");
    std::unique_ptr<ZELMRA> const adapter(ZELMRAFactory(logger));
    auto log = readLog(*adapter);
    EXPECT_THAT(log.numbers, ElementsAre(2, 5, 6));
    EXPECT_EQ(log.result, 2);

    Entry* entry = nullptr;
    ASSERT_EQ(adapter->getNextData(&entry), 0) << "after the last entry, the adapter begins again";
    EXPECT_EQ(getValue(*entry, &Entry::getEventNumber), 2);
    delete entry;

    Machine::current().setField("/bmc/log/2147483647", Json::object());
    log = readLog(*adapter);
    EXPECT_THAT(log.numbers, ElementsAre(2, 5, 6, 2147483647));
    EXPECT_EQ(log.result, 2);

    Machine::current().setField("/bmc/log", Json::object());
    EXPECT_EQ(readLog(*adapter).result, 2);
}

TEST(ZELMRATest, SkipsUnreadableEntriesAndReadsThemLater)
{
    startServerWithLog(R"({"0": {}, "1": {}, "2": {}, "3": {}, "40": {}, "41": {}})");
    std::unique_ptr<ZELMRA> const earlyAdapter(ZELMRAFactory(logger));
    readLog(*earlyAdapter);
    struct {
        std::vector<std::string> unreadableEntries;
        std::vector<int> readableEntries;
    } const cases[] = {
        {{"0"}, {1, 2, 3, 40, 41}},
        {{"1", "3"}, {0, 2, 40, 41}},
        {{"41"}, {0, 1, 2, 3, 40}},
        {{"1", "2"}, {0, 3, 40, 41}},
        {{"0", "1", "40"}, {2, 3, 41}},
        // If entry 40 is unreadable, the BMC also reports a failure for the unused numbers before it.
        {{"40"}, {0, 1, 2, 3, 41}},
        {{"*"}, {}},
    };
    for (auto const& [unreadableEntries, readableEntries] : cases) {
        SCOPED_TRACE(testing::PrintToString(unreadableEntries));
        makeEntriesUnreadable(unreadableEntries);
        EXPECT_THAT(readLog(*earlyAdapter).numbers, ElementsAre(0, 1, 2, 3, 40, 41))
            << "if an entry has become unreadable, the adapter returns the data that it has read before";
        std::unique_ptr<ZELMRA> const newAdapter(ZELMRAFactory(logger));
        auto const log = readLog(*newAdapter);
        EXPECT_EQ(log.numbers, readableEntries);
        EXPECT_EQ(log.result, 3);
        EXPECT_FALSE(newAdapter->canReadMissingEntries());
        makeEntriesUnreadable({});
        EXPECT_TRUE(newAdapter->canReadMissingEntries());
        EXPECT_EQ(readLog(*newAdapter).result, 2);
        EXPECT_FALSE(newAdapter->canReadMissingEntries()) << "there are no unread entries left";
    }

    makeEntriesUnreadable({"0"});
    Machine::current().setField("/bmc/log", {{"0", Json::object()}, {"5", Json::object()}});
    EXPECT_THAT(readLog(*earlyAdapter).numbers, ElementsAre(0, 5))
        << "the log was changed, so the adapter must not return old entries";
}

TEST(ZELMRATest, ReadsLongLogQuickly)
{
    constexpr int length = 10000;
    auto entries = Json::object();
    for (int i = 0; i < length; ++i)
        entries[std::to_string(i)] = {{"severity", 9}, {"data", "01 00 02"}};
    Machine::current().start({{"bmc", {{"log", entries}}}});
    // Measure processor time instead of real time, so that other processes on this machine don't affect the result.
    auto const startTime = std::clock();
    std::unique_ptr<ZELMRA> const adapter(ZELMRAFactory(logger));
    EXPECT_EQ(readLog(*adapter).numbers.size(), length);
    EXPECT_LT(std::clock() - startTime, 2 * CLOCKS_PER_SEC);
}

TEST(ZELMRALogTest, RepairsOnlyGivenEntry)
{
    struct {
        int number;
        int result;
        int severityOfEntry4; // the severity of entry 4 after this call
    } const cases[] = {{3, 3, 15}, {-1, 3, 15}, {5, 3, 15}, {4, 0, 6}};
    startServerWithLog(R"({"2": {"severity": 2, "updated": 1}, "4": {"severity": 15, "updated": 1}})");
    ZELMRALog log(logger);
    for (auto const& [number, result, severityOfEntry4] : cases) {
        EXPECT_EQ(log.performRepairEntry(number), result) << number;
        EXPECT_EQ(getEntryField(4, "severity"), severityOfEntry4) << number;
    }
    EXPECT_NEAR(getEntryField(4, "updated").get<double>(), std::time(nullptr), 5);

    EXPECT_EQ(log.performRepairEntry(2), 0);
    EXPECT_EQ(getEntryField(2, "severity"), 2);
    EXPECT_EQ(getEntryField(2, "updated"), 1);
}

TEST(ZELMRALogTest, RepairsAllEntriesAndReportsFailures)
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
        startServerWithLog(entries);
        makeOperationFail(failure, number);
        std::unique_ptr<ZELMRA> const adapter(ZELMRAFactory(logger));
        EXPECT_EQ(ZELMRALog(logger).performRepairLog(adapter.get()), result);
        for (int i = 0; i < 4; ++i)
            EXPECT_EQ(getEntryField(i, "severity"), severities[i]) << i;
    }
}

TEST(ZELMRALogTest, ChangesSeverityOnlyOfGivenEntry)
{
    int const codes[][2] = {{1, 15}, {2, 9}, {3, 2}, {7, 2}};
    startServerWithLog(R"({"4": {"severity": 6}})");
    ZELMRALog log(logger);
    EXPECT_EQ(log.performModifySev(3, 1), 3);
    EXPECT_EQ(getEntryField(4, "severity"), 6);
    for (auto const& [severity, code] : codes) {
        EXPECT_EQ(log.performModifySev(4, severity), 0);
        EXPECT_EQ(getEntryField(4, "severity"), code);
    }
}

TEST(ZELMRALogTest, ClearsLogAndAddsTestEntry)
{
    startServerWithLog(R"({"4": {}})");
    ZELMRALog log(logger);
    makeOperationFail("BMC_ZEL_clear_entire_log", "*");
    EXPECT_EQ(log.performClearLog(), 3);
    EXPECT_FALSE(Machine::current().getField("/bmc/log").empty());

    makeOperationFail("BMC_ZEL_append_entry", "*");
    EXPECT_EQ(log.performClearLog(), 0);
    EXPECT_TRUE(Machine::current().getField("/bmc/log").empty());
    EXPECT_EQ(log.addEntry(), 3);

    makeOperationFail("none", "");
    EXPECT_EQ(log.addEntry(), 0);
    std::unique_ptr<ZELMRA> const adapter(ZELMRAFactory(logger));
    Entry* added = nullptr;
    ASSERT_EQ(adapter->getFirstData(&added), 0);
    std::unique_ptr<Entry const> const owner(added);
    EXPECT_EQ(getValue(*added, &Entry::getData).value().substr(0, 11), std::string("Test Entry\0", 11));
    EXPECT_EQ(getValue(*added, &Entry::getSeverity), logEntrySeverity::critical);
    EXPECT_EQ(getValue(*added, &Entry::getEventClass), 9);
}

TEST(ZELMRALogTest, FailsIfBmcCannotBeOpened)
{
    startServerWithLog(R"({"4": {"severity": 15}})");
    makeOperationFail("BMC_open", "97");
    std::unique_ptr<ZELMRA> const adapter(ZELMRAFactory(logger));
    EXPECT_EQ(readLog(*adapter).result, 3);

    ZELMRALog log(logger);
    EXPECT_EQ(log.performClearLog(), 3);
    EXPECT_EQ(log.performRepairEntry(4), 3);
    EXPECT_EQ(log.performRepairLog(adapter.get()), 3);
    EXPECT_EQ(log.performModifySev(4, 1), 3);
    EXPECT_EQ(log.addEntry(), 3);
    EXPECT_EQ(log.repairLogEntry(ZEL_entry_t{}), 3);
    EXPECT_EQ(getEntryField(4, "severity"), 15);
}

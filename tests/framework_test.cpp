// The framework, asked through a plug-in that is built on it.
#include "LogCapture.h"
#include "Properties.h"
#include "Server.h"
#include "broker.h"
#include "text.h"

#include <gmock/gmock.h>

#include <functional>
#include <future>
#include <thread>
#include <vector>

#include <dlfcn.h>
#include <unistd.h>

using machine::Json;
using testing::ContainsRegex;
using testing::HasSubstr;
using testing::Not;

namespace {

Json const library = Json::parse(R"({
    "host": {"name": "rack1"},
    "cim": {"instances": [{"class": "CIM_Location", "namespace": "root/vrt", "keys": {"Name": "room"}}]}
})");

std::string const shelf = R"(root/vrt:TEST_Shelf.Name="A")";
std::string const one = R"(root/vrt:TEST_Book.Title="one")";
std::string const two = R"(root/vrt:TEST_Book.Title="two")";
std::string const three = R"(root/vrt:TEST_Book.Title="three")";

std::string mofOf(std::string const& title)
{
    return "instance of TEST_Book {\n    Title = \"" + title + "\";\n    Pages = 100;\n};\n";
}
std::string const shelfMof = "instance of TEST_Shelf {\n    Name = \"A\";\n};\n";
std::string const roomMof = "instance of CIM_Location {\n    Name = \"room\";\n};\n";

constexpr char const* start = " the library opens\n";

std::string const series = R"(//rack1/root/vrt:TEST_Series.First="//rack1/root/vrt:TEST_Book.Title=\"one\"",)"
                           R"(Second="//rack1/root/vrt:TEST_Book.Title=\"two\"",)"
                           R"(Third="//rack1/root/vrt:TEST_Book.Title=\"three\"")";

int countInstances(std::string const& part, std::string const& text)
{
    int count = 0;
    for (auto at = text.find(part); at != text.npos; at = text.find(part, at + 1))
        ++count;
    return count;
}

class Framework : public testing::Test {
protected:
    Server server{library};
    LogCapture log{"Books"};
};

using FrameworkThreads = Framework;

} // namespace

TEST_F(Framework, LogsEachStepOfARequest)
{
    server("names TEST_Shelf");
    log.takeLines();
    struct {
        std::string command;
        std::string answer;
        std::string log;
    } const cases[] = {
        {"get " + one, mofOf("one"),
         R"( getInstance(root/vrt:TEST_Book.Title="one")
 deliver(//rack1/root/vrt:TEST_Book.Title="one")
 returned 1 object from getInstance()
)"},
        {"get TEST_Book.Title=\"four\"", "error 6 ERR_NOT_FOUND\n",
         R"( getInstance(root/vrt:TEST_Book.Title="four")
:CmpiManagedInstanceCollection warning: instance not found
 error: getInstance() exception: 6 ERR_NOT_FOUND
)"},
        {"enumerate TEST_Shelf", shelfMof,
         R"( enumInstances(root/vrt:TEST_Shelf)
 deliver(//rack1/root/vrt:TEST_Shelf.Name="A")
 returned 1 object from enumInstances()
)"},
        {"names TEST_Magazine", "",
         R"( enumInstanceNames(root/vrt:TEST_Magazine)
 returned 0 objects from enumInstanceNames()
)"},
        {"associators " + one, shelfMof + roomMof + mofOf("two") + mofOf("three"),
         R"( associators(path=root/vrt:TEST_Book.Title="one", assocClass=, resultClass=, role=, resultRole=)
 deliver(//rack1/root/vrt:TEST_Shelf.Name="A")
 deliver(//rack1/root/vrt:CIM_Location.Name="room")
 deliver(//rack1/root/vrt:TEST_Book.Title="two")
 deliver(//rack1/root/vrt:TEST_Book.Title="three")
 returned 4 objects from associators()
)"},
        {"associatornames " + shelf + " TEST_Loan", "",
         R"( associatorNames(path=root/vrt:TEST_Shelf.Name="A", assocClass=TEST_Loan, resultClass=, role=, resultRole=)
 returned 0 objects from associatorNames()
 getInstance(root/vrt:TEST_Shelf.Name="A")
 deliver(//rack1/root/vrt:TEST_Shelf.Name="A")
 returned 1 object from getInstance()
)"}, // cimom makes sure that there is a shelf
        // An association of three leads to two others, but refers to each once.
        {"referencenames " + two + " TEST_Series", series + "\n",
         " referenceNames(path=" + two + ", resultClass=TEST_Series, role=)\n deliver(" + series +
             ")\n returned 1 object from referenceNames()\n"},
        {"invoke " + two +
             " Hide From=string:http://me:secret@host/100%s?to=you@home Password=string:secret Number=uint16:3",
         "return = true;\n",
         R"( invokeMethod(path=root/vrt:TEST_Book.Title="two", methodName="Hide", From=http://***@host/100%s?to=you@home, Password=***, Number=3)
 deliver([bool]1)
 returned from invokeMethod()
)"},
        // What is no CmpiStatus passes the log by.
        {"invoke " + two + " Read", "error 100 ERROR_SYSTEM: the page is torn\n",
         R"( invokeMethod(path=root/vrt:TEST_Book.Title="two", methodName="Read")
)"},
    };
    for (auto const& [command, answer, lines] : cases) {
        EXPECT_EQ(server(command), answer) << command;
        EXPECT_EQ(log.takeLines(), lines) << command;
    }
}

TEST_F(Framework, StartsTheProviderWhenItIsNeeded)
{
    std::string const path = "//rack1/root/vrt:TEST_AutoStartBooks.ProviderName=\"Books\"\n";
    std::string const instance = "instance of TEST_AutoStartBooks {\n"
                                 "    ProviderName = \"Books\";\n"
                                 "    WorkerMethodNameSpace = \"root/vrt\";\n"
                                 "    WorkerPollInterval = 30;\n"
                                 "    WorkerPollIntervalStagger = 7;\n"
                                 "    ProviderStartedHostname = \"rack1\";\n"
                                 "};\n";
    EXPECT_EQ(server("names TEST_AutoStartBooks"), path);
    EXPECT_EQ(server("enumerate TEST_AutoStartBooks"), instance);
    EXPECT_EQ(server("get //elsewhere/root/vrt:TEST_AutoStartBooks.ProviderName=\"Books\""), instance);
    EXPECT_THAT(log.takeLines(), Not(HasSubstr(start)));

    EXPECT_EQ(server("pass Books"), "Books: return = 0;\n");
    EXPECT_EQ(server("pass Books"), "Books: return = 0;\n");
    EXPECT_EQ(countInstances(start, log.takeLines()), 1);
}

TEST_F(Framework, TriesAFailedStartAgain)
{
    server("set /closed true");
    EXPECT_EQ(server("names ZMV_ComputerSystem"), "error 100 ERROR_SYSTEM: no room\n");
    server("set /closed false");
    EXPECT_EQ(server("names ZMV_ComputerSystem"), "");
    EXPECT_EQ(server("invoke ZMV_ComputerSystem Open"), "error 100 ERROR_SYSTEM: Not a method provider\n");
}

TEST_F(Framework, MakesANewProviderWhenTheLastWasUnloaded)
{
    auto const& library = server.manager().registry().getPublishedClasses().front().library;
    auto* const plugin = dlopen(library.c_str(), RTLD_NOW | RTLD_LOCAL);
    using Create = CMPIInstanceMI* (*)(CMPIBroker const*, CMPIContext const*, char const*);
    auto const create = reinterpret_cast<Create>(dlsym(plugin, "_Generic_Create_InstanceMI"));
    auto const broker = cimom::makeBroker(server.manager());
    cimom::Context const context;
    cimom::ObjectPath const shelves("root/vrt", "TEST_Shelf");
    for (int time = 1; time <= 2; ++time) {
        auto* const provider = create(&broker, &context, "Books");
        std::vector<cimom::Value> answers;
        cimom::Result const result(answers);
        EXPECT_EQ(provider->ft->enumerateInstanceNames(provider, &context, &result, &shelves).rc, CMPI_RC_OK);
        EXPECT_EQ(answers.size(), 1);
        EXPECT_EQ(provider->ft->cleanup(provider, &context, false).rc, CMPI_RC_OK);
    }
    dlclose(plugin);
}

TEST_F(Framework, HidesAnInstanceWithItsAssociations)
{
    server("invoke " + two + " Hide");
    EXPECT_EQ(server("get " + two), "error 6 ERR_NOT_FOUND\n");
    EXPECT_EQ(server("enumerate TEST_Book"), mofOf("one") + mofOf("three"));
    EXPECT_EQ(server("associators " + shelf), mofOf("one") + mofOf("three"));
    EXPECT_EQ(server("references " + one + " TEST_Series"), "");
}

TEST_F(Framework, DeletesAnInstanceWithItsAssociations)
{
    EXPECT_EQ(server("invoke " + two + " Count"), "return = 9;\n");
    server("invoke " + two + " Burn");
    EXPECT_EQ(server("invoke " + two + " Count"), "return = 6;\n"); // its place on the shelf and the series are gone
    EXPECT_EQ(server("associators " + shelf), mofOf("one") + mofOf("three"));
}

TEST_F(Framework, LeavesOutEndsThatAreNotToBeHad)
{
    server(R"(set /failures '{"getInstance": {"CIM_Location": 1}}')");
    EXPECT_EQ(server("associators " + one), shelfMof + mofOf("two") + mofOf("three"));
    EXPECT_THAT(log.takeLines(), HasSubstr("error: upcall failed! root/vrt:CIM_Location.Name=\"room\": 1 ERR_FAILED"));
}

TEST_F(Framework, AnswersThoseThatItAsksForEnds)
{
    server("set /atDesk true");
    EXPECT_THAT(server("associators " + one), HasSubstr("instance of ZMV_ComputerSystem"));
}

TEST_F(Framework, PublishesInALaterPassWhatCouldNotBeRead)
{
    server("set /lost true");
    EXPECT_EQ(server("enumerate TEST_Shelf"), "");
    server("pass Books");
    server("pass Books");
    EXPECT_EQ(countInstances("error: not all of the hardware could be read", log.takeLines()), 1);
    server("set /lost false");
    EXPECT_EQ(server("enumerate TEST_Shelf"), "");
    server("pass Books");
    EXPECT_EQ(server("enumerate TEST_Shelf"), shelfMof);
}

TEST_F(Framework, RefusesFilters)
{
    char const* none[] = {nullptr};
    struct {
        char const* role;
        char const* resultRole;
        char const** properties;
        char const* refusal;
        char const* warning;
    } const cases[] = {
        {"Book", "Shelf", none, "role filters not supported", "role filter not supported"},
        {"", "Shelf", none, "resultRole filters not supported", "resultRole filter not supported"},
        {"", "", none, "property filters not supported", "property filters not supported!"},
    };
    cimom::Context const context;
    for (auto const& [role, resultRole, properties, refusal, warning] : cases) {
        auto const answers = server.manager().getAssociated(&CMPIAssociationMIFT::associators, context,
                                                            cimom::toPath(one), "", "", role, resultRole, properties);
        ASSERT_EQ(answers.failures.size(), 1);
        EXPECT_EQ(cimom::toText(answers.failures[0]), std::string("error 7 ERR_NOT_SUPPORTED: ") + refusal);
        EXPECT_THAT(log.takeLines(),
                    HasSubstr(std::string(":CmpiManagedInstanceCollection warning: ") + warning + "\n"));
    }
    // Where they are no more than a wish, they are ignored.
    EXPECT_EQ(cimom::toMof(server.manager().getInstance(context, cimom::toPath(one), none)), mofOf("one"));
    EXPECT_THAT(log.takeLines(), HasSubstr("warning: property filters not supported! No exception.\n"));
}

TEST_F(Framework, PostsTheFirstStatusOfACollection)
{
    char const* const property = "GroupOperationalStatus";
    auto const posted = [](char const* status) {
        std::string const refusal = "100 ERROR_SYSTEM: Not a method provider\n";
        return R"( invokeMethod(path=root/vrt:ZMV_ComputerSystem, methodName="PostStatus", ClassName=CIM_Collection, )"
               "Status=" +
               std::string(status) + ")\n error: invokeMethod() exception: " + refusal +
               " ignoring exception thrown in invokeMethod() upcall in ZMVUtil::postStatus(): " + refusal;
    };
    struct {
        std::function<void(CmpiCpp::CmpiInstance&)> publish;
        std::string log;
    } const cases[] = {
        {[&](auto& collection) {
             collection.addProperty(property, ZMV::makeUint16Array({3, 7}));
         },
         posted("3")},
        {[&](auto& collection) { collection.addProperty(property, ZMV::makeUint16Array({20})); }, posted("0")},
        {[&](auto& collection) { collection.addProperty(property, ZMV::makeUint16Array({})); },
         " error: No elements in GroupOperationalStatus in ZMVUtil::postStatus()\n"},
        {[&](auto& collection) { collection.addProperty(property, uint16_t{3}); },
         " error: Bad type for GroupOperationalStatus in ZMVUtil::postStatus()\n"},
        {[](auto&) {}, " error: GroupOperationalStatus not found in collection in ZMVUtil::postStatus()\n"},
    };
    server("names ZMV_ComputerSystem"); // its provider is no method provider, but logs the request
    LogCapture desk("Desk");
    Logger logger("Desk");
    cimom::Context const context;
    for (auto const& [publish, lines] : cases) {
        auto collection = CmpiCpp::makeCmpiInstance(
            ZMV::ZMVUtil::broker(), CmpiCpp::makeCmpiObjectPath(ZMV::ZMVUtil::broker(), "root/vrt", "CIM_Collection"));
        publish(collection);
        ZMV::ZMVUtil::postStatus(logger, CmpiCpp::CmpiContext(&context), collection);
        EXPECT_EQ(desk.takeLines(), lines);
    }
}

TEST_F(Framework, SendsTheAlertsOfAPass)
{
    server("subscribe");
    server(R"(set /failures '{"BladeMRAFactory": {"*": 1}}')");
    server("pass Books");
    EXPECT_EQ(countInstances("failed to _BladeMRA::getFirstData()", log.takeLines()), 1)
        << "the server is read once for all";
    auto const alerts = server("alerts");
    EXPECT_EQ(countInstances("SystemModel", alerts), 2);
    EXPECT_THAT(alerts,
                HasSubstr("IndicationOIDs = {\"1.3.6.1.4.1.32473.0.7\", \"\", \"\", \"1.3.6.1.4.1.32473.1\"};"));
}

TEST_F(Framework, TimesRequestsWhenRootWantsIt)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "only root can make the flag file";
    server("set /host/files {\"/tmp/ZMVPerfmon\":\"\"}");
    server("get " + one);
    server("get TEST_Book.Title=\"four\"");
    auto const lines = log.takeLines();
    EXPECT_THAT(lines, ContainsRegex(":perfmon constructor completed in [0-9]+\\.[0-9][0-9]s\n"));
    EXPECT_EQ(countInstances(":perfmon getInstance completed in ", lines), 2);
}

TEST_F(FrameworkThreads, StartTheProviderOnce)
{
    std::vector<std::string> answers(20);
    {
        std::vector<std::jthread> requests;
        for (auto& answer : answers)
            requests.emplace_back([&] { answer = server("enumerate TEST_Shelf"); });
    }
    EXPECT_THAT(answers, testing::Each(shelfMof));
    EXPECT_EQ(countInstances(start, log.takeLines()), 1);
}

TEST_F(FrameworkThreads, WaitForAPassUnlessItWaitsForThem)
{
    std::string const done = "Books: return = 0;\n";
    EXPECT_EQ(server("pass Books"), done);
    server.manager().enableIndications({}, "Books");

    // The object manager hands alerts to a consumer.
    static std::function<void()> consume;
    auto broker = cimom::makeBroker(server.manager());
    auto functions = *broker.bft;
    functions.deliverIndication = [](auto...) {
        consume();
        return CMPIStatus{CMPI_RC_OK, nullptr};
    };
    broker.bft = &functions;
    ZMV::ZMVUtil::setBroker(CmpiCpp::CmpiBroker(&broker));

    std::future<std::string> other;
    consume = [&] {
        EXPECT_EQ(server("pass Books"), "error 1 ERR_FAILED: Books: a pass of this provider waits for the caller\n");
        if (other.valid())
            return;
        other = std::async(std::launch::async, [this] { return server("pass Books"); });
        EXPECT_EQ(other.wait_for(std::chrono::milliseconds(20)), std::future_status::timeout);
    };
    EXPECT_EQ(server("pass Books"), done);
    EXPECT_EQ(other.get(), done);
}

TEST_F(FrameworkThreads, AskForTheServersIdTogether)
{
    Logger logger("Books");
    EXPECT_EQ(ZMV::ZMVUtil::getServerSystemId(logger), "");
    server(R"(set /smbios '{"serverSystemId": {"serverSystemIdStr": "ID1"}}')");
    std::vector<std::string> answers(8);
    {
        std::vector<std::jthread> requests;
        for (auto& answer : answers)
            requests.emplace_back([&answer, logger]() mutable { answer = ZMV::ZMVUtil::getServerSystemId(logger); });
    }
    EXPECT_THAT(answers, testing::Each("ID1"));
    EXPECT_EQ(countInstances("Scanning from SmBios", log.takeLines()), 2);
}

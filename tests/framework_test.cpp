// Tests the framework by sending requests to the providers in tests/providers/books, which publish three books on a
// shelf.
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

Json const serverDescription = Json::parse(R"({
    "host": {"name": "rack1"},
    "cim": {"instances": [{"class": "CIM_Location", "namespace": "root/vrt", "keys": {"Name": "room"}}]}
})");

std::string const shelf = R"(root/vrt:TEST_Shelf.Name="A")";
std::string const bookOne = R"(root/vrt:TEST_Book.Title="one")";
std::string const bookTwo = R"(root/vrt:TEST_Book.Title="two")";
std::string const bookThree = R"(root/vrt:TEST_Book.Title="three")";

std::string formatBook(std::string const& title)
{
    return "instance of TEST_Book {\n    Title = \"" + title + "\";\n    Pages = 100;\n};\n";
}
std::string const formattedShelf = "instance of TEST_Shelf {\n    Name = \"A\";\n};\n";
std::string const formattedRoom = "instance of CIM_Location {\n    Name = \"room\";\n};\n";

// The provider "Books" logs this line when it is created.
constexpr char const* openingLine = " the library opens\n";

// The path of the association that connects the three books.
std::string const series = R"(//rack1/root/vrt:TEST_Series.First="//rack1/root/vrt:TEST_Book.Title=\"one\"",)"
                           R"(Second="//rack1/root/vrt:TEST_Book.Title=\"two\"",)"
                           R"(Third="//rack1/root/vrt:TEST_Book.Title=\"three\"")";

int countOccurrences(std::string const& part, std::string const& text)
{
    int count = 0;
    for (auto at = text.find(part); at != text.npos; at = text.find(part, at + 1))
        ++count;
    return count;
}

class FrameworkTest : public testing::Test {
protected:
    // Creates a provider of the plug-in "Books" with a broker of the test. If the provider already exists, returns the
    // existing provider, which keeps its own broker.
    CMPIInstanceMI* createProvider(CMPIBroker const& broker, char const* name)
    {
        auto const& libraryPath = server.manager().registry().getPublishedClasses().front().library;
        auto* const plugin = dlopen(libraryPath.c_str(), RTLD_NOW | RTLD_LOCAL);
        using Create = CMPIInstanceMI* (*)(CMPIBroker const*, CMPIContext const*, char const*);
        return reinterpret_cast<Create>(dlsym(plugin, "_Generic_Create_InstanceMI"))(&broker, &context, name);
    }
    // Returns the number of instances of a class for which the provider returns a path.
    size_t countNames(CMPIInstanceMI* provider, char const* className) const
    {
        std::vector<cimom::Value> names;
        cimom::Result const result(names);
        cimom::ObjectPath const path("root/vrt", className);
        EXPECT_EQ(provider->ft->enumerateInstanceNames(provider, &context, &result, &path).rc, CMPI_RC_OK);
        return names.size();
    }

    cimom::Context const context;
    Server server{serverDescription};
    LogCapture log{"Books"};
};

} // namespace

TEST_F(FrameworkTest, LogsEachStepOfRequest)
{
    server("names TEST_Shelf");
    log.takeLines();
    struct {
        std::string command;
        std::string output;
        std::string log;
    } const cases[] = {
        {"get " + bookOne, formatBook("one"),
         R"( getInstance(root/vrt:TEST_Book.Title="one")
 deliver(//rack1/root/vrt:TEST_Book.Title="one")
 returned 1 object from getInstance()
)"},
        {"get TEST_Book.Title=\"four\"", "error 6 ERR_NOT_FOUND\n",
         R"( getInstance(root/vrt:TEST_Book.Title="four")
:CmpiManagedInstanceCollection warning: instance not found
 error: getInstance() exception: 6 ERR_NOT_FOUND
)"},
        {"enumerate TEST_Shelf", formattedShelf,
         R"( enumInstances(root/vrt:TEST_Shelf)
 deliver(//rack1/root/vrt:TEST_Shelf.Name="A")
 returned 1 object from enumInstances()
)"},
        {"names TEST_Magazine", "",
         R"( enumInstanceNames(root/vrt:TEST_Magazine)
 returned 0 objects from enumInstanceNames()
)"},
        {"associators " + bookOne, formattedShelf + formattedRoom + formatBook("two") + formatBook("three"),
         R"( associators(path=root/vrt:TEST_Book.Title="one", assocClass=, resultClass=, role=, resultRole=)
 deliver(//rack1/root/vrt:TEST_Shelf.Name="A")
 deliver(//rack1/root/vrt:CIM_Location.Name="room")
 deliver(//rack1/root/vrt:TEST_Book.Title="two")
 deliver(//rack1/root/vrt:TEST_Book.Title="three")
 returned 4 objects from associators()
)"},
        // If nothing is found, the command also calls getInstance to check that the shelf exists.
        {"associatornames " + shelf + " TEST_Loan", "",
         R"( associatorNames(path=root/vrt:TEST_Shelf.Name="A", assocClass=TEST_Loan, resultClass=, role=, resultRole=)
 returned 0 objects from associatorNames()
 getInstance(root/vrt:TEST_Shelf.Name="A")
 deliver(//rack1/root/vrt:TEST_Shelf.Name="A")
 returned 1 object from getInstance()
)"},
        // The association connects the book with two other books, but its path is returned only once.
        {"referencenames " + bookTwo + " TEST_Series", series + "\n",
         " referenceNames(path=" + bookTwo + ", resultClass=TEST_Series, role=)\n deliver(" + series +
             ")\n returned 1 object from referenceNames()\n"},
        {"invoke " + bookTwo +
             " Hide From=string:http://me:secret@host/100%s?to=you@home Password=string:secret Number=uint16:3",
         "return = true;\n",
         R"( invokeMethod(path=root/vrt:TEST_Book.Title="two", methodName="Hide", From=http://***@host/100%s?to=you@home, Password=***, Number=3)
 deliver([bool]1)
 returned from invokeMethod()
)"},
        // The method throws a std::runtime_error. Only exceptions of the type CmpiStatus are logged.
        {"invoke " + bookTwo + " Read", "error 100 ERROR_SYSTEM: the page is torn\n",
         R"( invokeMethod(path=root/vrt:TEST_Book.Title="two", methodName="Read")
)"},
    };
    for (auto const& [command, output, lines] : cases) {
        EXPECT_EQ(server(command), output) << command;
        EXPECT_EQ(log.takeLines(), lines) << command;
    }
}

TEST_F(FrameworkTest, CreatesProviderOnlyWhenItIsNeeded)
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
    EXPECT_THAT(log.takeLines(), Not(HasSubstr(openingLine)));

    EXPECT_EQ(server("pass Books"), "Books: return = 0;\n");
    EXPECT_EQ(server("pass Books"), "Books: return = 0;\n");
    EXPECT_EQ(countOccurrences(openingLine, log.takeLines()), 1);
}

// The process of the provider that starts the regular checks may crash. Clients that only subscribe to alerts send no
// requests, so each provider has to notice the crash itself.
TEST_F(FrameworkTest, StartsRegularChecksAgainWithoutRequestsOfClients)
{
    server("set /failures '{\"enumerateInstances\": {\"ZMV_AutoStartExecutive\": 1}}'");
    auto const error = HasSubstr("error: the regular checks of the hardware don't start: 1 ERR_FAILED");
    for (int i = 0; i < 2; ++i) {
        server("pass Books");
        server("wait 400");
        EXPECT_THAT(log.takeLines(), Not(error)) << "the executive may not have found the provider yet";
        server("wait 100");
        EXPECT_THAT(log.takeLines(), error);
    }
}

TEST_F(FrameworkTest, TriesAgainToCreateProviderAfterFailure)
{
    server("set /deskCannotBeCreated true");
    EXPECT_EQ(server("names ZMV_ComputerSystem"), "error 100 ERROR_SYSTEM: no room\n");
    server("set /deskCannotBeCreated false");
    EXPECT_EQ(server("names ZMV_ComputerSystem"), "");
    EXPECT_EQ(server("invoke ZMV_ComputerSystem Open"), "error 100 ERROR_SYSTEM: Not a method provider\n");
}

TEST_F(FrameworkTest, CreatesNewProviderAfterPreviousOneWasUnloaded)
{
    cimom::Broker const broker(server.manager());
    for (int i = 1; i <= 2; ++i) {
        auto* const provider = createProvider(broker, "Books");
        EXPECT_EQ(countNames(provider, "TEST_Shelf"), 1);
        EXPECT_EQ(provider->ft->cleanup(provider, &context, false).rc, CMPI_RC_OK);
    }
}

// When an administrator disables a provider, some object managers delete the provider and its broker. All other
// providers must still work.
TEST_F(FrameworkTest, UsesNoBrokerOfDeletedProvider)
{
    EXPECT_EQ(server("enumerate TEST_Shelf"), formattedShelf);
    cimom::Broker broker(server.manager());
    auto* const provider = createProvider(broker, "Desk");
    EXPECT_EQ(countNames(provider, "ZMV_ComputerSystem"), 0);
    EXPECT_EQ(provider->ft->cleanup(provider, &context, true).rc, CMPI_RC_OK);
    constexpr CMPIBrokerEncFT noFunctions = {};
    broker.eft = &noFunctions;
    EXPECT_EQ(server("enumerate TEST_Shelf"), formattedShelf);
}

TEST_F(FrameworkTest, HidesInstanceWithItsAssociations)
{
    server("invoke " + bookTwo + " Hide");
    EXPECT_EQ(server("get " + bookTwo), "error 6 ERR_NOT_FOUND\n");
    EXPECT_EQ(server("enumerate TEST_Book"), formatBook("one") + formatBook("three"));
    EXPECT_EQ(server("associators " + shelf), formatBook("one") + formatBook("three"));
    EXPECT_EQ(server("references " + bookOne + " TEST_Series"), "");
}

TEST_F(FrameworkTest, DeletesInstanceWithItsAssociations)
{
    EXPECT_EQ(server("invoke " + bookTwo + " CountInstances"), "return = 9;\n");
    server("invoke " + bookTwo + " Delete");
    EXPECT_EQ(server("invoke " + bookTwo + " CountInstances"), "return = 6;\n")
        << "the book, its association with the shelf, and its association with the other books must be deleted";
    EXPECT_EQ(server("associators " + shelf), formatBook("one") + formatBook("three"));
}

TEST_F(FrameworkTest, SkipsAssociatedInstancesThatCannotBeRead)
{
    server(R"(set /failures '{"getInstance": {"CIM_Location": 1}}')");
    EXPECT_EQ(server("associators " + bookOne), formattedShelf + formatBook("two") + formatBook("three"));
    EXPECT_THAT(log.takeLines(), HasSubstr("error: upcall failed! root/vrt:CIM_Location.Name=\"room\": 1 ERR_FAILED"));
}

// In this test, the book is associated with a computer system, which the provider "Desk" publishes. To return this
// computer system, the provider "Books" calls "Desk". During this call, "Desk" sends a request to "Books".
TEST_F(FrameworkTest, HandlesRequestFromProviderThatItIsWaitingFor)
{
    server("set /readerIsComputerSystem true");
    EXPECT_THAT(server("associators " + bookOne), HasSubstr("instance of ZMV_ComputerSystem"));
}

TEST_F(FrameworkTest, PublishesHardwareInFirstPassThatCanReadIt)
{
    server("set /booksCannotBeRead true");
    EXPECT_EQ(server("enumerate TEST_Shelf"), "");
    server("pass Books");
    server("pass Books");
    EXPECT_EQ(countOccurrences("error: not all of the hardware could be read", log.takeLines()), 1);
    server("set /booksCannotBeRead false");
    EXPECT_EQ(server("enumerate TEST_Shelf"), "");
    server("pass Books");
    EXPECT_EQ(server("enumerate TEST_Shelf"), formattedShelf);
}

TEST_F(FrameworkTest, RejectsFiltersForRolesAndProperties)
{
    char const* noProperties[] = {nullptr};
    struct {
        char const* role;
        char const* resultRole;
        char const** properties;
        char const* error;
        char const* warning;
    } const cases[] = {
        {"Book", "Shelf", noProperties, "role filters not supported", "role filter not supported"},
        {"", "Shelf", noProperties, "resultRole filters not supported", "resultRole filter not supported"},
        {"", "", noProperties, "property filters not supported", "property filters not supported!"},
    };
    for (auto const& [role, resultRole, properties, error, warning] : cases) {
        auto const response = server.manager().getAssociated(
            &CMPIAssociationMIFT::associators, context, cimom::toPath(bookOne), "", "", role, resultRole, properties);
        ASSERT_EQ(response.failures.size(), 1);
        EXPECT_EQ(cimom::toText(response.failures[0]), std::string("error 7 ERR_NOT_SUPPORTED: ") + error);
        EXPECT_THAT(log.takeLines(),
                    HasSubstr(std::string(":CmpiManagedInstanceCollection warning: ") + warning + "\n"));
    }
    // getInstance ignores the list of properties and returns the complete instance.
    EXPECT_EQ(cimom::toMof(server.manager().getInstance(context, cimom::toPath(bookOne), noProperties)),
              formatBook("one"));
    EXPECT_THAT(log.takeLines(), HasSubstr("warning: property filters not supported! No exception.\n"));
}

TEST_F(FrameworkTest, SendsFirstStatusOfCollectionToBaseServer)
{
    char const* const property = "GroupOperationalStatus";
    auto const makeLogOfPostStatus = [](char const* status) {
        std::string const error = "100 ERROR_SYSTEM: Not a method provider\n";
        return R"( invokeMethod(path=root/vrt:ZMV_ComputerSystem, methodName="PostStatus", ClassName=CIM_Collection, )"
               "Status=" +
               std::string(status) + ")\n error: invokeMethod() exception: " + error +
               " ignoring exception thrown in invokeMethod() upcall in ZMVUtil::postStatus(): " + error;
    };
    struct {
        std::function<void(CmpiCpp::CmpiInstance&)> addStatus;
        std::string log;
    } const cases[] = {
        {[&](auto& collection) {
             collection.addProperty(property, ZMV::makeUint16Array({3, 7}));
         },
         makeLogOfPostStatus("3")},
        {[&](auto& collection) { collection.addProperty(property, ZMV::makeUint16Array({20})); },
         makeLogOfPostStatus("0")},
        {[&](auto& collection) { collection.addProperty(property, ZMV::makeUint16Array({})); },
         " error: No elements in GroupOperationalStatus in ZMVUtil::postStatus()\n"},
        {[&](auto& collection) { collection.addProperty(property, uint16_t{3}); },
         " error: Bad type for GroupOperationalStatus in ZMVUtil::postStatus()\n"},
        {[](auto&) {}, " error: GroupOperationalStatus not found in collection in ZMVUtil::postStatus()\n"},
    };
    // This request creates the provider "Desk", to which the class ZMV_ComputerSystem belongs. "Desk" supports
    // no methods, but logs each call of PostStatus.
    server("names ZMV_ComputerSystem");
    LogCapture deskLog("Desk");
    Logger logger("Desk");
    cimom::Broker const broker(server.manager());
    ZMV::ZMVUtil::setBroker(CmpiCpp::CmpiBroker(&broker));
    for (auto const& [addStatus, lines] : cases) {
        auto collection = CmpiCpp::makeCmpiInstance(
            ZMV::ZMVUtil::broker(), CmpiCpp::makeCmpiObjectPath(ZMV::ZMVUtil::broker(), "root/vrt", "CIM_Collection"));
        addStatus(collection);
        ZMV::ZMVUtil::postStatus(logger, CmpiCpp::CmpiContext(&context), collection);
        EXPECT_EQ(deskLog.takeLines(), lines);
    }
}

// The object manager may have refused the status, because the MOF files declare another type for it.
TEST_F(FrameworkTest, LetsPassFailIfStatusOfCollectionIsMissing)
{
    server("set /collectionLacksStatus true");
    EXPECT_EQ(server("pass Books"), "error 6 ERR_NOT_FOUND: Books: GroupOperationalStatus\n");
}

TEST_F(FrameworkTest, SendsAlertsOfPass)
{
    server("subscribe");
    server(R"(set /failures '{"BladeMRAFactory": {"*": 1}}')");
    server("pass Books");
    EXPECT_EQ(countOccurrences("failed to _BladeMRA::getFirstData()", log.takeLines()), 1)
        << "both alerts describe the server, but its properties must be read only once";
    auto const alerts = server("alerts");
    EXPECT_EQ(countOccurrences("SystemModel", alerts), 2);
    EXPECT_THAT(alerts,
                HasSubstr("IndicationOIDs = {\"1.3.6.1.4.1.32473.0.7\", \"\", \"\", \"1.3.6.1.4.1.32473.1\"};"));
}

TEST_F(FrameworkTest, SendsLastKnownAddressesIfQueryFails)
{
    server("subscribe");
    server(R"(set /cim '{"instances": [{"class": "JQ_IPProtocolEndpoint", "namespace": "root/vrt",
        "keys": {"Name": "4"}, "properties": {"ProtocolIFType": {"uint16": 4096}, "IPv4Address": "10.0.0.5"}}]}')");
    for (auto const* failures : {"null", R"({"enumerateInstances": {"JQ_IPProtocolEndpoint": 1}})"}) {
        server(std::string("set /failures '") + failures + "'");
        server("pass Books");
        EXPECT_EQ(countOccurrences("NetworkAddresses = {\"10.0.0.5\"};", server("alerts")), 2) << failures;
    }
}

TEST_F(FrameworkTest, LogsDurationOfRequestsIfFlagFileExists)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "only root can create the flag file";
    server("set /host/files {\"/tmp/ZMVPerfmon\":\"\"}");
    server("get " + bookOne);
    server("get TEST_Book.Title=\"four\"");
    auto const lines = log.takeLines();
    EXPECT_THAT(lines, ContainsRegex(":perfmon constructor completed in [0-9]+\\.[0-9][0-9]s\n"));
    EXPECT_EQ(countOccurrences(":perfmon getInstance completed in ", lines), 2);
}

TEST_F(FrameworkTest, CreatesOnlyOneProviderForParallelRequests)
{
    std::vector<std::string> outputs(20);
    {
        std::vector<std::jthread> requests;
        for (auto& output : outputs)
            requests.emplace_back([&] { output = server("enumerate TEST_Shelf"); });
    }
    EXPECT_THAT(outputs, testing::Each(formattedShelf));
    EXPECT_EQ(countOccurrences(openingLine, log.takeLines()), 1);
}

// A thread that requests a pass has to wait until the current pass has ended.
TEST_F(FrameworkTest, RunsOnlyOnePassAtATime)
{
    // This function is called for each alert, by the thread that runs the pass.
    static std::function<void()> handleAlert;
    static cimom::Broker broker(server.manager());
    static auto functions = *broker.bft;
    functions.deliverIndication = [](auto...) {
        handleAlert();
        return CMPIStatus{CMPI_RC_OK, nullptr};
    };
    broker.bft = &functions;
    auto* const provider = createProvider(broker, "Books");
    server.manager().enableIndications({}, "Books");

    std::future<std::string> otherPass;
    handleAlert = [&] {
        if (otherPass.valid())
            return;
        otherPass = std::async(std::launch::async, [this] { return server("pass Books"); });
        EXPECT_EQ(otherPass.wait_for(std::chrono::milliseconds(20)), std::future_status::timeout);
    };
    EXPECT_EQ(server("pass Books"), "Books: return = 0;\n");
    EXPECT_EQ(otherPass.get(), "Books: return = 0;\n");
    EXPECT_EQ(provider->ft->cleanup(provider, &context, true).rc, CMPI_RC_OK);
}

TEST_F(FrameworkTest, ReadsServerIdOnlyOnceForAllThreads)
{
    Logger logger("Books");
    EXPECT_EQ(ZMV::ZMVUtil::getServerSystemId(logger), "");
    server(R"(set /smbios '{"serverSystemId": {"serverSystemIdStr": "ID1"}}')");
    std::vector<std::string> ids(8);
    {
        std::vector<std::jthread> requests;
        for (auto& id : ids)
            requests.emplace_back([&id, logger]() mutable { id = ZMV::ZMVUtil::getServerSystemId(logger); });
    }
    EXPECT_THAT(ids, testing::Each("ID1"));
    EXPECT_EQ(countOccurrences("Scanning from SmBios", log.takeLines()), 2);
}

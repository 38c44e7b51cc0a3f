// Tests of the simulated object manager and of the program cimom. Most tests use the plug-in in
// tests/providers/lamps, which publishes two lamps in a room.
#include "Server.h"
#include "broker.h"
#include "shell.h"
#include "text.h"

#include <gmock/gmock.h>

#include <fstream>
#include <thread>

using machine::Json;
using testing::AllOf;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

// These paths serve both as arguments of commands and as expected output. They must therefore be
// written exactly as the object manager prints them, without a host.
std::string const deskLamp = "root/vrt:TEST_Lamp.Name=\"desk\"";
std::string const partyLamp = "root/vrt:TEST_ColourLamp.Name=\"party\"";
std::string const office = "root/vrt:TEST_Room.Name=\"office\"";

// Lists of instances have no separator between their elements, so tests can describe the output of
// "enumerate" by joining several results of this function.
std::string formatLamp(std::string const& className, std::string const& name, int level)
{
    return "instance of " + className + " {\n    Name = \"" + name + "\";\n    Level = " + std::to_string(level) +
           ";\n};\n";
}

struct CommandOutput {
    std::string command;
    std::string output;
};

// GoogleTest constructs a new fixture for each test, so each one starts with a fresh server on
// which the desk lamp has level 40 and the party lamp level 100. Within a test, the commands share
// the server, and later outputs depend on earlier changes.
class ObjectManagerTest : public testing::Test {
protected:
    // Executes the commands one after another, and compares what they print.
    void expectOutputs(std::vector<CommandOutput> const& cases)
    {
        for (auto const& [command, output] : cases)
            EXPECT_EQ(server(command), output) << command;
    }

    Server server{Json::parse(R"({"host": {"name": "rack1"}})"), TEST_PLUGINS};
    // Needed by the tests that call the functions of the broker directly, as a provider does,
    // instead of sending a command.
    cimom::Context const context;
};

// Returns the path of the association between a lamp and the room.
std::string makeLinkPath(std::string const& lamp)
{
    // The values of both keys are paths themselves, whose quotes must be escaped within the outer
    // path. toText() does this. The keys are set in the order in which they are printed, first
    // Room, then Lamp.
    cimom::ObjectPath link("root/vrt", "TEST_LampInRoom");
    link.keys.set("Room", cimom::toPath(office));
    link.keys.set("Lamp", cimom::toPath(lamp));
    return cimom::toText(link);
}

} // namespace

// Reads the lamps, changes one and reads them again. The last command proves that the new level 7
// was stored and that the other lamp kept its level.
TEST_F(ObjectManagerTest, ReadsAndChangesInstances)
{
    // The second path lacks the namespace and writes the key in lower case, but must lead to the
    // same lamp. Enumerating TEST_Lamp includes the party lamp because TEST_ColourLamp is a
    // subclass. A valid namespace without lamps gives empty output, not an error.
    expectOutputs({
        {"get " + deskLamp, formatLamp("TEST_Lamp", "desk", 40)},
        {"get TEST_Lamp.name=\"desk\"", formatLamp("TEST_Lamp", "desk", 40)},
        {"enumerate TEST_Lamp", formatLamp("TEST_Lamp", "desk", 40) + formatLamp("TEST_ColourLamp", "party", 100)},
        {"names CIM_LogicalDevice", deskLamp + "\n" + partyLamp + "\n"},
        {"names TEST_ColourLamp", partyLamp + "\n"},
        {"names TEST_Lamp --namespace root/cimv2", ""},
        {"modify " + deskLamp + " Level=uint16:7", ""},
        {"enumerate TEST_Lamp", formatLamp("TEST_Lamp", "desk", 7) + formatLamp("TEST_ColourLamp", "party", 100)},
    });
}

TEST_F(ObjectManagerTest, FollowsAssociations)
{
    // The class after the path restricts the associations that are followed. The link counts as a
    // CIM_Component but not as a CIM_Dependency, which gives an empty result. In the output of
    // "references", the paths are strings, so their quotes are escaped.
    expectOutputs({
        {"associators " + deskLamp, "instance of TEST_Room {\n    Name = \"office\";\n};\n"},
        {"associators " + office, formatLamp("TEST_Lamp", "desk", 40) + formatLamp("TEST_ColourLamp", "party", 100)},
        {"associatornames " + office + " CIM_Component", deskLamp + "\n" + partyLamp + "\n"},
        {"associatornames " + office + " CIM_Dependency", ""},
        {"referencenames " + office, makeLinkPath(deskLamp) + "\n" + makeLinkPath(partyLamp) + "\n"},
        {"references " + deskLamp + " TEST_LampInRoom",
         "instance of TEST_LampInRoom {\n"
         "    Room = \"root/vrt:TEST_Room.Name=\\\"office\\\"\";\n    Lamp "
         "= \"root/vrt:TEST_Lamp.Name=\\\"desk\\\"\";\n};\n"},
    });
}

// Covers output parameters, the errors for an argument of the wrong type and for a missing one,
// and an error raised by the provider itself. CountDevices is invoked on the class, without keys.
// As requests to a provider run one after another, such a nested call must not wait for the
// request that caused it, or it would never end.
TEST_F(ObjectManagerTest, InvokesMethods)
{
    expectOutputs({
        {"invoke " + deskLamp + " Dim Level=uint16:5", "return = 0;\nBefore = 40;\n"},
        {"invoke " + deskLamp + " Dim Level=uint32:5", "error 13 ERR_TYPE_MISMATCH: uint32 value\n"},
        {"invoke " + deskLamp + " Dim", "error 12 ERR_NO_SUCH_PROPERTY: Level\n"},
        {"invoke " + deskLamp + " Explode", "error 100 ERROR_SYSTEM: the fuse blew\n"},
        // The provider counts the devices by sending a request to the object manager, which then calls the provider
        // again.
        {"invoke TEST_Lamp CountDevices", "return = 2;\n"},
    });
}

TEST_F(ObjectManagerTest, AcceptsCallsOfThreadThatOutlivesItsRequest)
{
    // StartJob returns while its thread goes on. The level 99, read after FinishJob, is the trace
    // of the call that this thread makes to the object manager.
    expectOutputs({
        {"invoke " + deskLamp + " StartJob", "return = 0;\n"},
        {"invoke " + deskLamp + " FinishJob", "return = 0;\n"},
        {"get " + deskLamp, formatLamp("TEST_Lamp", "desk", 99)},
    });
}

TEST_F(ObjectManagerTest, KeepsAlertsWhileThereIsSubscription)
{
    // The expected text of one alert. Each pass of the provider Lamps produces one, so the number
    // of copies tells how many passes were recorded.
    std::string const alert = "instance of TEST_LampIndication {\n    Summary = \"A lamp burns\";\n};\n";
    std::string const noSubscription =
        "no alerts: there is no subscription (use \"subscribe\" before you change the hardware)\n";
    // The alert of the first pass is lost because nobody has subscribed yet. Subscribing twice
    // must not double the alerts: two passes give two copies, not four. "alerts" also empties the
    // list, so asking again prints "no alerts". After EndSubscriptions, a pass leaves nothing
    // behind, even though "subscribe" was called twice.
    expectOutputs({
        {"pass Lamps", "Lamps: return = 0;\n"},
        {"alerts", noSubscription},
        {"subscribe", ""},
        {"subscribe", ""},
        {"pass", "Lamps: return = 0;\n"},
        {"pass", "Lamps: return = 0;\n"},
        {"alerts", alert + alert},
        {"alerts", "no alerts\n"},
        {"invoke TEST_Lamp EndSubscriptions", "return = 0;\n"},
        {"pass", "Lamps: return = 0;\n"},
        {"alerts", noSubscription},
    });
}

// The field "cim" of the simulated server can contain instances. Clients must be able to delete these instances, and
// must get an error if they try to create one of them again.
TEST_F(ObjectManagerTest, TreatsInstancesOfServerDescriptionLikeCreatedInstances)
{
    // The filter has the same class, namespace and name as the one that "subscribe" creates, which
    // provokes the conflict below.
    std::string const filter =
        R"({"class": "CIM_IndicationFilter", "namespace": "root/interop", "keys": {"Name": "cimom"}})";
    std::string const subscription = R"({"class": "CIM_IndicationSubscription", "namespace": "root/interop"})";
    // EndSubscriptions deletes the subscription but leaves the filter, so "subscribe" fails with
    // error 11 until the field is set to null. The final "run 1" prints the alert after an error
    // about ZMVExecutive, a provider that the folder of test plug-ins doesn't register.
    expectOutputs({
        {"set /cim '{\"instances\": [" + subscription + ", " + filter + "]}'", ""},
        {"invoke TEST_Lamp EndSubscriptions", "return = 0;\n"},
        {"names CIM_IndicationSubscription --namespace root/interop", ""},
        {"subscribe", "error 11 ERR_ALREADY_EXISTS: //rack1/root/interop:CIM_IndicationFilter.Name=\"cimom\"\n"},
        {"set /cim null", ""},
        {"subscribe", ""},
        {"pass", "Lamps: return = 0;\n"},
        {"run 1", "error 6 ERR_NOT_FOUND: unknown provider ZMVExecutive\n"
                  "TEST_LampIndication\n    Summary = \"A lamp burns\"\n"},
    });
}

TEST_F(ObjectManagerTest, InjectedFailuresAffectOnlyRequestsFromPlugins)
{
    // The number in "/failures" is the error code to return, here 1 for ERR_FAILED. The client
    // still gets the party lamp. "associators" fails because the plug-in itself requests this lamp
    // from the object manager while it answers.
    expectOutputs({
        {"set /failures '{\"getInstance\": {\"TEST_ColourLamp\": 1}}'", ""},
        {"get " + partyLamp, formatLamp("TEST_ColourLamp", "party", 100)},
        {"associators " + office, "error 1 ERR_FAILED: getInstance fails because it is listed in \"/failures\"\n"},
    });
}

// Each of the three broken plug-ins fails in its own way: one throws an exception, one can't be
// loaded, and one lacks the function that creates its provider. The server must name the culprit
// when a request needs it and must keep serving requests to the others.
TEST_F(ObjectManagerTest, WorksEvenIfSomePluginsAreBroken)
{
    EXPECT_EQ(server("enumerate TEST_Thrown"),
              "error 1 ERR_FAILED: provider Thrower can't be used: Thrower threw an exception: no power\n");
    EXPECT_THAT(server("enumerate TEST_Missing"), HasSubstr("provider Missing can't be used: "));
    EXPECT_THAT(server("enumerate TEST_Empty"), HasSubstr("undefined symbol: _Generic_Create_InstanceMI"));
    // All other plug-ins still work.
    EXPECT_THAT(server("enumerate CIM_ManagedElement"), HasSubstr(formatLamp("TEST_Lamp", "desk", 40)));
    // The class TEST_Lamp doesn't involve a broken plug-in, so the nested request of the provider
    // succeeds.
    EXPECT_EQ(server("invoke TEST_Lamp CountDevices"), "return = 2;\n");
    // In contrast to clients, providers get no instances if one of the plug-ins is broken.
    cimom::Broker const broker(server.manager());
    // CIM_ManagedElement is so general that the request reaches the broken plug-ins as well. The
    // result must be null rather than an incomplete list, which a provider could mistake for the
    // whole truth.
    cimom::ObjectPath const path("root/vrt", "CIM_ManagedElement");
    EXPECT_EQ(broker.bft->enumerateInstances(&broker, &context, &path, nullptr, nullptr), nullptr);
    EXPECT_EQ(broker.bft->enumerateInstanceNames(&broker, &context, &path, nullptr), nullptr);
}

// The method "Rest" takes 100 milliseconds.
TEST_F(ObjectManagerTest, ProcessesRequestsOfProviderOneAfterAnother)
{
    // The three threads call the broker directly, so the measured time is that of the method
    // calls, without the parsing of commands.
    cimom::Broker const broker(server.manager());
    cimom::ObjectPath const lamps("root/vrt", "TEST_Lamp");
    auto const start = std::chrono::steady_clock::now();
    {
        // The destructor of std::jthread waits for its thread. The inner block therefore ends only
        // after the three requests have been answered, and the time is taken after that. Without
        // the block, the measurement would come too early.
        std::vector<std::jthread> threads;
        for (int i = 0; i < 3; ++i)
            threads.emplace_back([&] {
                // Each thread has its own argument list, which serves for both input and output.
                cimom::Args arguments;
                broker.bft->invokeMethod(&broker, &context, &lamps, "Rest", &arguments, &arguments, nullptr);
            });
    }
    // Three calls of 100 milliseconds each take at least 300 if they don't overlap, but could
    // finish after about 100 if they did. There is no upper limit, so a slow computer can't make
    // the test fail.
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(300));
}

// Mixes nested provider calls, associations, changes of the server description and changes of
// instances, so that a deadlock or a race between them has a chance to show up.
TEST_F(ObjectManagerTest, HandlesManyRequestsAtOnce)
{
    std::vector<std::thread> clients(20);
    for (size_t i = 0; i < clients.size(); ++i) {
        // The index is captured by value because the loop changes it while the threads run. Each
        // client sets a field of its own, and they all give the lamp the same level, so the
        // expected outputs don't depend on the order of the threads.
        clients[i] = std::thread([this, i] {
            EXPECT_EQ(server("invoke TEST_Lamp CountDevices"), "return = 2;\n");
            EXPECT_EQ(server("associatornames " + deskLamp), office + "\n");
            EXPECT_EQ(server("set /host/Client" + std::to_string(i) + " 1"), "");
            EXPECT_EQ(server("modify " + partyLamp + " Level=uint16:1"), "");
        });
    }
    // Destroying a std::thread that hasn't been joined would terminate the program.
    for (auto& client : clients)
        client.join();
}

TEST_F(ObjectManagerTest, ReportsInvalidInputInOneLine)
{
    // Each error must fit on one line and say what to do, where that is possible. An unknown
    // namespace is an error, unlike a known one without instances. 70000 is rejected because a
    // uint16 ends at 65535. The number 5 is valid JSON, so "set" accepts it as the host name, and
    // the error appears only when "subscribe" reads the name as a string. This change comes last
    // because it spoils the server.
    expectOutputs({
        {"", ""},
        {"# get", ""},
        {"show /host/name # its name", "\"rack1\"\n"},
        {"dance", "error: unknown command \"dance\"\n"},
        {"get", "error: usage: get PATH\n"},
        {"get 'x", "error: the closing quote is missing\n"},
        {"enumerate ZMV_Nothing",
         "error 5 ERR_INVALID_CLASS: unknown class ZMV_Nothing (\"names CIM_ManagedElement\" lists all instances)\n"},
        {"associators " + deskLamp + " ZMV_Nothing",
         "error 5 ERR_INVALID_CLASS: unknown class ZMV_Nothing (\"names CIM_ManagedElement\" lists all instances)\n"},
        {"get TEST_Lamp.Name=\"door\"", "error 6 ERR_NOT_FOUND: no such lamp\n"},
        {"associators TEST_Lamp.Name=\"door\"", "error 6 ERR_NOT_FOUND: no such lamp\n"},
        {"get TEST_Lamp", "error: TEST_Lamp is a class, not an instance (\"names TEST_Lamp\" lists its instances)\n"},
        {"associators TEST_Lamp",
         "error: TEST_Lamp is a class, not an instance (\"names TEST_Lamp\" lists its instances)\n"},
        {"names TEST_Lamp --namespace root/vtr", "error 3 ERR_INVALID_NAMESPACE: root/vtr\n"},
        {"get 'TEST_Lamp.Name=\"desk'", "error: malformed path TEST_Lamp.Name=\"desk: '\"' expected at the end\n"},
        {"get TEST_Lamp.Name=desk:1",
         "error: malformed path TEST_Lamp.Name=desk:1: the value of Name is not quoted (on "
         "a command line, put the path in single quotes)\n"},
        {"modify " + deskLamp + " Level", "error: Level is not of the form NAME=TYPE:VALUE\n"},
        {"modify " + deskLamp + " Level=uint16:70000", "error: 70000 is not a valid uint16\n"},
        {"modify " + deskLamp + " Level=word:7", "error: unknown type word\n"},
        {"modify " + office + " Level=uint16:7", "error 7 ERR_NOT_SUPPORTED\n"},
        {"pass Nobody", "error: unknown provider, or one without regular checks: Nobody\n"},
        {"set /host/name rack2", "error: rack2 is not valid JSON (write a text as '\"...\"')\n"},
        {"show /nothing", "error: there is no field /nothing\n"},
        {"set /host/name 5", ""},
        {"subscribe", "error: gethostname: /host/name: type must be string, but is number\n"},
    });
}

// Nests a path within a path and fills it with characters that need escaping, since reading and
// writing must be exact inverses for references to survive a round trip.
TEST(ObjectPathTest, IsConvertedToTextAndBack)
{
    cimom::ObjectPath inner("root/vrt", "ZMV_Fan");
    inner.host.text = "rack 1/a";
    inner.keys.set("Tag", "50% \"slow\" \\ \t1,2");
    cimom::ObjectPath path("root/vrt", "ZMV_Member");
    path.keys.set("Member", inner);
    path.keys.set("Number", cimom::toValue("sint64", -3));
    path.keys.set("Visible", cimom::toValue("boolean", true));

    // Within the text, a blank becomes %20, a slash in the host %2F, a percent sign %25 and a tab
    // %09. Quotes and backslashes get a backslash in front, whereas the comma stays as it is.
    EXPECT_EQ(cimom::toText(inner), R"(//rack%201%2Fa/root/vrt:ZMV_Fan.Tag="50%25%20\"slow\"%20\\%20%091,2")");
    auto const text = cimom::toText(path);
    // Without blanks and tabs, a printed path remains one word when it is used in a command.
    EXPECT_EQ(text.find_first_of(" \t"), text.npos);
    EXPECT_EQ(cimom::toPath(text), path);
    EXPECT_EQ(cimom::toText(cimom::toPath(text)), text);
    // Printing the path as a string value adds quotes around it and another level of escaping.
    // toPath() must undo this, so that users can copy a reference from the output of one command
    // into the next.
    auto const printed = cimom::toMof(cimom::toValue("string", text));
    EXPECT_EQ(cimom::toPath(printed), path);
    EXPECT_EQ(cimom::toPath(printed.substr(1, printed.size() - 2)), path) << "the quotes around the path are optional";
    // Reading is more lenient than writing: a plain blank is accepted where toText() would write
    // %20.
    EXPECT_EQ(cimom::toPath(R"(ZMV_Fan.Tag="two words")").keys.getText("Tag"), "two words");
}

// Times with an offset are converted to UTC, whereas intervals, which end in ":000", remain
// unchanged.
TEST(DateTimeTest, ConvertsTimesToUtcAndRejectsInvalidTimes)
{
    // The offset is in minutes. Half past midnight at +060 is 23:30 UTC on the day before, here
    // even in the previous year, and at -060 it is 01:30. February 29 is valid in 2024 but not in
    // 2023. The text with hyphens has the right length of 25 characters, so checking the length
    // alone would not reject it.
    struct {
        char const* text;
        char const* normalizedText; // null: the text is invalid
    } const cases[] = {
        {"20240229235959.000001+000", "20240229235959.000001+000"},
        {"20240101003000.000000+060", "20231231233000.000000+000"},
        {"20240101003000.000000-060", "20240101013000.000000+000"},
        {"00000012030405.000006:000", "00000012030405.000006:000"},
        {"99999999235959.999999:000", "99999999235959.999999:000"},
        {"20230229000000.000000+000", nullptr},
        {"19691231000000.000000+000", nullptr},
        {"2024-01-01T00:00:00.00000", nullptr},
        {"", nullptr},
    };
    for (auto const& [text, normalizedText] : cases) {
        if (normalizedText)
            EXPECT_EQ(cimom::DateTime(std::string(text)).text.text, normalizedText);
        else
            EXPECT_THROW(cimom::DateTime{std::string(text)}, cimom::CimError) << text;
    }
}

TEST(HostInstancesTest, AreDefinedByServerDescription)
{
    // A property is either a plain JSON value or an object that names its CIM type, such as
    // {"uint64": 1500}. The list of a method holds possible answers, of which the first whose "in"
    // fits the arguments is used. An entry without "in" fits any call, so it has to come last.
    Server server(Json::parse(R"({"host": {"name": "rack1"}, "cim": {
        "instances": [{"class": "CIM_EthernetPort", "namespace": "root/cimv2", "keys": {"DeviceID": "nic 0"}, "properties": {
            "ElementName": "first \"port\"", "Enabled": true, "Speed": 10, "Mtu": {"uint64": 1500}, "Load": {"real32": 0.5},
            "Offset": {"sint8": -3}, "Started": {"datetime": "20260101060000.000000+060"},
            "Modes": {"uint16[]": [1, null, 3]}, "Names": {"string[]": []}, "Owner": {"string": null},
            "System": {"reference": "root/cimv2:CIM_ComputerSystem.Name=\"rack1\""}}}],
        "methods": {"CIM_EthernetPort.Reset": [{"in": {"Hard": true}, "return": {"uint16": 6}},
                                               {"return": {"uint16": 5}, "out": {"Job": "j1"}}]}}})"));
    std::string const port = "//rack1/root/cimv2:CIM_EthernetPort.DeviceID=\"nic%200\"";

    EXPECT_EQ(server("names CIM_LogicalDevice --namespace root/cimv2"), port + "\n");
    // The start time was given as 06:00 at +060 and is printed as 05:00 UTC. A null within an
    // array, an empty array and a null string must remain distinguishable.
    EXPECT_EQ(server("get " + port), R"(instance of CIM_EthernetPort {
    DeviceID = "nic 0";
    ElementName = "first \"port\"";
    Enabled = true;
    Speed = 10;
    Mtu = 1500;
    Load = 0.5;
    Offset = -3;
    Started = "20260101050000.000000+000";
    Modes = {1, NULL, 3};
    Names = {};
    Owner = NULL;
    System = "root/cimv2:CIM_ComputerSystem.Name=\"rack1\"";
};
)");
    // The method is found although the case of its name differs. Without an argument, or with
    // Hard=false, the first answer doesn't fit and the second one applies.
    EXPECT_EQ(server("invoke " + port + " reset"), "return = 5;\nJob = \"j1\";\n");
    EXPECT_EQ(server("invoke " + port + " reset Hard=boolean:true"), "return = 6;\n");
    EXPECT_EQ(server("invoke " + port + " reset Hard=boolean:false"), "return = 5;\nJob = \"j1\";\n");
    EXPECT_EQ(server("invoke " + port + " Start"), "error 17 ERR_METHOD_NOT_FOUND: CIM_EthernetPort.Start\n");
    // A uint8 ends at 255. The change itself is accepted, and the error appears when the instances
    // are read. It names the place in the description, so that the user can find the mistake.
    server("set /cim/instances/0/keys/DeviceID '{\"uint8\": 256}'");
    EXPECT_EQ(server("get " + port), "error: /cim/instances/0: 256 is not a valid uint8\n");
    // A plain 5 is a valid number, but the schema defines DeviceID as a string.
    server("set /cim/instances/0/keys/DeviceID 5");
    EXPECT_EQ(server("get " + port), "error: /cim/instances/0: the CIM schema defines another type for DeviceID\n");
}

// The error must give the file and the line, counted from 1 and including comments.
TEST(RegistryTest, ReportsLineOfInvalidRegistration)
{
    struct {
        char const* text;
        char const* error;
    } const cases[] = {
        {"# nothing\nprovider X x.so", ":2: expected a class with its superclass, a provider, or \"host\""},
        {"A B\nB A", ":2: B would be its own superclass"},
        {"A B\nA C", ":2: A has the superclass B already"},
        {"provider X x.so root/vrt\nA B\nprovider Y y.so root/cimv2\nA B\nprovider Z z.so root/vrt\na b",
         ":6: a is published by X already"},
        {"provider Other x.so root/vrt\nA B", ":1: Other is the name of another provider"},
    };
    auto const folder = machine::Machine::current().getRootFolder();
    // A second file with a provider named Other. The last case uses this name again, which must be
    // noticed across files and reported for x.classes.
    std::ofstream(folder / "a.classes") << "provider Other a.so root/vrt\nC D";
    for (auto const& [text, error] : cases) {
        // The temporary stream replaces the contents of the previous case and is closed at the end
        // of this statement, before the registry reads the file.
        std::ofstream(folder / "x.classes") << text;
        try {
            cimom::Registry const registry(folder);
            // Reached only if the constructor accepts the invalid text.
            ADD_FAILURE() << text;
        } catch (std::runtime_error const& exception) {
            EXPECT_EQ(exception.what(), (folder / "x.classes").string() + error);
        }
    }
}

// In this test, the .classes file of the test plug-in lacks some of the classes that the plug-in publishes.
TEST(RegistryTest, ReportsUnregisteredClassesOfPlugin)
{
    auto const folder = machine::Machine::current().getRootFolder();
    // TEST_LampInRoom and TEST_LampIndication are the classes left out. The file registers
    // TEST_Lamps and TEST_Alert instead, so the plug-in has an association and an alert class, but
    // under other names.
    std::ofstream(folder / "x.classes")
        << "provider Lamps libtestLamps.so root/vrt\nTEST_Lamp CIM_LogicalDevice\n"
           "TEST_Lamps association\nTEST_Alert CIM_AlertIndication\nprovider Rooms libtestLamps.so root/vrt\n"
           "TEST_Room CIM_Location\n";
    // The link lets the real library be loaded from a folder with a different .classes file,
    // without copying it.
    std::filesystem::create_symlink(std::filesystem::path(TEST_PLUGINS) / "libtestLamps.so",
                                    folder / "libtestLamps.so");
    Server server(Json::object(), folder);
    EXPECT_THAT(server("references " + deskLamp),
                testing::EndsWith("error: TEST_LampInRoom is missing in the .classes file of its provider\n"));
    // Alerts are only kept while there is a subscription, so this must precede the call that makes
    // the plug-in send one.
    server("subscribe");
    EXPECT_THAT(server("invoke TEST_Lamp PerformWork"),
                testing::EndsWith("error: TEST_LampIndication is missing in the .classes file of its provider\n"));
}

TEST(RegistryTest, KnowsSuperclassesOfAllPublishedClasses)
{
    // Unlike the other tests, this one reads the registrations of the real plug-ins. isA() follows
    // the chain of superclasses, which must end at one of three roots. If a link is missing, none
    // of them is reached, and requests for a general class would overlook the provider.
    cimom::Registry const registry(PLUGINS);
    for (auto const& [className, nameSpace, provider, library] : registry.getPublishedClasses()) {
        EXPECT_TRUE(registry.isA(className, "CIM_ManagedElement") || registry.isA(className, "CIM_Indication") ||
                    registry.isA(className, "association"))
            << className << " of " << provider << " has a superclass that is missing in cim.classes";
    }
}

// Copies the sources of the suite and configures a build. Creates an empty file in place of the fan plug-in. Then
// removes the sources of this plug-in and configures the build again, which must remove the file.
TEST(PluginFolderTest, LosesPluginWhenItsSourcesAreRemoved)
{
    // The redirections of configure() must stay in this order: error messages go to the captured
    // output, and normal messages are dropped. Thus a failed configuration shows its reason in the
    // comparison below. The "&&" ensures that the sources are removed only after a first
    // successful configuration.
    auto const output = runShell("cd '" + machine::Machine::current().getRootFolder().string() + R"(/tmp'
        tar -C ')" MACHINES R"(/..' --exclude ./build --exclude ./.git -c . | tar -x
        configure() { cmake -G Ninja -B build -DBUILD_TESTING=OFF . 2>&1 >/dev/null; }
        configure && touch build/plugins/libZMVFanProvider.so && rm -r providers/fan && configure
        ls build/plugins | grep -iE 'fan|power')")
                            .first;
    // The file of the power supplies proves that the folder was filled. Empty output would not
    // distinguish a removed fan plug-in from a build that did nothing.
    EXPECT_EQ(output, "powersupply.classes\n");
}

TEST(StatusScreenTest, ShowsHardwareAndItsStatus)
{
    // The columns are 40 and 12 characters wide. resize() pads shorter texts with blanks and would
    // cut longer ones, so the strings are taken by value.
    auto const makeLine = [](std::string name, std::string status, std::string const& details) {
        name.resize(40, ' ');
        status.resize(12, ' ');
        return name + status + details + "\n";
    };
    Server server("rack-server.json");
    EXPECT_THAT(server("run 1"), AllOf(StartsWith(makeLine("rack1", "OK", "Kestrel R24")),
                                       HasSubstr(makeLine("    Cooling Collection", "OK", "fans: 6")),
                                       HasSubstr(makeLine("    Power Collection", "OK", "power supplies: 2")),
                                       HasSubstr(makeLine("    Storage Array Consolidated Status", "OK",
                                                          "controllers: 2, enclosures: 3, drives: 15, volumes: 5")),
                                       Not(HasSubstr("\n        "))))
        << "lines about broken parts begin with eight spaces, but this server is healthy";
    // Breaks several parts at once. Paths with blanks are quoted because a command is split into
    // words like in a shell.
    for (auto const* change :
         {"'/bmc/sensors/Fan 1/states' 16", "'/bmc/sensors/Power Supply 1/states' 5", "/host/interfaces/2/link false",
          "/host/interfaces/3/up false", // a port that is switched off is no error
          "/raid/0b:00.0/drives/0/status 3", "/raid/0b:00.0/enclosures/1/fanStatus 32771",
          "/raid/0b:00.0/drives/1/status 4", "/raid/0b:00.0/drives/1/paths []", "/memory/modules/1/2/fault 1",
          "'/bmc/sensors/Memory Errors/value' 1"})
        server(std::string("set ") + change);
    server("wait 120"); // lets the suite check the memory modules, which it does every two minutes
    auto const makeDeviceLine = [&](std::string const& kind, char const* status, char const* name) {
        return makeLine("        " + kind, status, name);
    };
    // A status isn't simply passed on: a failed port makes its collection "Error", a failed fan
    // only makes its collection "Degraded", and a degraded power supply leaves its collection
    // "OK". The joined lines must follow each other directly, which proves that the port that was
    // switched off isn't listed. The drive without paths can't be described by port, box and bay,
    // so its line shows a different name.
    EXPECT_THAT(server("run 0"),
                AllOf(StartsWith(makeLine("rack1", "Error", "Kestrel R24") +
                                 makeLine("    Ethernet Adapter Collection", "Error", "ports: 3") +
                                 makeDeviceLine("port", "Error", "NX20 Gigabit (02005E100001)") +
                                 makeLine("    Cooling Collection", "Degraded", "fans: 6") +
                                 makeDeviceLine("fan", "Error", "Fan 1 at CabinetFan=01") +
                                 makeLine("    FC HBA Consolidated Status", "OK", "ports: 2")),
                      HasSubstr(makeLine("    Power Collection", "OK", "power supplies: 2") +
                                makeDeviceLine("power supply", "Degraded", "Power Supply 1 at PowerSupplySlot=1")),
                      HasSubstr(makeDeviceLine("memory module", "Degraded", "PROC 1 DIMM 2")),
                      HasSubstr(makeDeviceLine("enclosure", "Error", "Port: 1I Box: 1 (Rilex in Slot=3)") +
                                makeDeviceLine("drive", "Error", "Port: 1I Box: 1 Bay: 1 (Rilex in Slot=3)") +
                                makeDeviceLine("drive", "Error", "MD600-D1A02 (Rilex in Slot=3)"))));
}

// Runs the real program in a shell, since exit codes, signals, pipes and the order of options
// can't be tested through the class Server.
TEST(CimomProgramTest, ExecutesCommandsAndReportsErrors)
{
    std::string const cimom = "'" CIMOM "' ";
    std::string const rackServer = "--machine '" MACHINES "/rack-server.json' ";
    // The folder serves as TMPDIR or as the root folder of some commands, which detect by its
    // contents whether a program has started or cleaned up.
    std::string const folder = machine::Machine::current().getRootFolder() / "var";
    // An error goes to the standard error stream, so it appears even if the normal output is
    // discarded. With "-", the program reads commands from its input and goes on after an error,
    // but still ends with status 1. The loops with "sleep" wait until a background process has
    // created its two folders or written its first output. Otherwise the signal or the second
    // process could come too early.
    struct {
        std::string command;
        std::string output;
        int status;
    } const cases[] = {
        {cimom + "show /x", "error: there is no field /x\n", 1},
        {cimom + "show /x >/dev/null", "error: there is no field /x\n", 1},
        {"echo '{\"hots\": {}}' | " + cimom + "--machine /dev/stdin run 0 >/dev/null",
         "error: /hots: there is no such field in machines/README.md\n", 1},
        {cimom + "--machine /nowhere.json subscribe", "error: /nowhere.json: can't be read, or is empty\n", 1},
        {cimom + "--machine", "error: --machine needs a value\n", 1},
        {cimom + rackServer + "--help | grep -c PATH", "7\n", 0},
        {cimom + rackServer + "help | grep -c PATH", "7\n", 0},
        {cimom + rackServer + "show /host/name", "\"rack1\"\n", 0},
        {cimom + "show /host/name " + rackServer, "\"rack1\"\n", 0},
        {cimom + rackServer + "show '' >/dev/full", "error: the output can't be written\n", 1},
        {"printf 'dance\nset /X 5\nshow /X' | " + cimom + "-", "error: unknown command \"dance\"\n5\n", 1},
        {"printf 'names X\nnames X --namespace root/interop' | " + cimom + "--namespace root/vtr -",
         "error 3 ERR_INVALID_NAMESPACE: root/vtr\nerror 5 ERR_INVALID_CLASS: unknown class X (\"names "
         "CIM_ManagedElement\" lists all instances)\n",
         1},
        // When a signal ends the program, it removes its temporary folders.
        {"TMPDIR=$folder env --default-signal=HUP " + cimom +
             "run >/dev/null & until [ $(ls $folder | wc -l) = 2 ]; do sleep 0.1; done; " +
             "kill -HUP $!; wait $! && ls \"$folder\"",
         "", 0},
        // A new process removes the temporary folders of a killed process, but not those of a running process.
        {"export TMPDIR=$folder; " + cimom +
             "run >/dev/null & until [ $(ls $folder | wc -l) = 2 ]; do sleep 0.1; done; " + cimom +
             "show /failures; ls $folder | wc -l; " + "{ kill -KILL $!; wait $!; } 2>/dev/null; " + cimom +
             "show /failures; ls $folder",
         "{}\n2\n{}\n", 0},
        // The program ends when nobody reads its output any more.
        {"{ timeout 100 " + cimom + "run; echo ended $? >&2; } | head -n 1",
         "localhost                               OK          \nended 0\n", 0},
        {cimom + "--root \"$folder\" run >\"$folder/out\" & until [ -s \"$folder/out\" ]; do sleep 0.1; done; " +
             cimom + "--root \"$folder\" alerts; kill $!; wait $!",
         "error: " + folder + ": another server runs there\n", 0},
    };
    // The braces apply the redirection to the whole command, so messages of background processes
    // are captured, too. The status is that of the last command, which is why the cases with
    // "grep" expect 0.
    for (auto const& [command, output, status] : cases)
        EXPECT_EQ(runShell("folder='" + folder + "'; { " + command + "; } 2>&1"), std::pair(output, status)) << command;
}

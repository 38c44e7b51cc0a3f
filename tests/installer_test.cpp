// The installer's plug-in, with packages made as the README tells it and a web server on this host.
#include "LogCapture.h"
#include "ProviderTest.h"
#include "shell.h"

#include <curl/curl.h>
#include <httplib.h>

#include <dlfcn.h>
#include <filesystem>
#include <fstream>
#include <future>
#include <regex>
#include <thread>

#include <csignal>
#include <sched.h>
#include <sys/mount.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

using machine::Json;
using testing::AllOf;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

namespace fs = std::filesystem;
using namespace std::chrono_literals;

namespace {

// Serves the files of a folder; those below "/private" to one who knows the word. "/endless" and "/slow" never end, the
// one goes on and the other doesn't, and "/moved?to=" leads to another address.
class WebServer {
public:
    explicit WebServer(std::string const& folder,
                       std::unique_ptr<httplib::Server> server = std::make_unique<httplib::Server>())
        : _server(std::move(server))
    {
        _server->set_keep_alive_max_count(1);
        _server->set_mount_point("/", folder);
        _server->set_pre_routing_handler([](httplib::Request const& request, httplib::Response& response) {
            constexpr char const* meAndWord = "Basic bWU6d29yZA==";
            if (!request.path.starts_with("/private/") || request.get_header_value("Authorization") == meAndWord)
                return httplib::Server::HandlerResponse::Unhandled;
            response.status = 401;
            return httplib::Server::HandlerResponse::Handled;
        });
        _server->Get("/moved", [](httplib::Request const& request, auto& response) {
            response.set_redirect(request.get_param_value("to"));
        });
        _server->Get("/slow", [this](auto const&, auto& response) {
            response.set_content_provider("text/plain", [this](size_t offset, httplib::DataSink& sink) {
                // Its thread serves others once the client has gone.
                while (offset > 0 && sink.is_writable() && _ended.wait_for(10ms) != std::future_status::ready) {
                }
                return sink.write("x", 1);
            });
        });
        _server->Get("/endless", [this](auto const&, auto& response) {
            response.set_content_provider("text/plain", [this](size_t, httplib::DataSink& sink) {
                std::string const block(10'000, 'x');
                return _ended.wait_for(1ms) != std::future_status::ready && sink.write(block.data(), block.size());
            });
        });
        _port = _server->bind_to_any_port("127.0.0.1");
        _thread = std::thread([this] { _server->listen_after_bind(); });
        while (!_server->is_running())
            std::this_thread::yield();
    }
    ~WebServer()
    {
        _end.set_value();
        _server->stop();
        _thread.join();
    }

    std::string address(std::string const& user = "") const { return "http://" + user + "127.0.0.1:" + port(); }
    std::string port() const { return std::to_string(_port); }

private:
    std::unique_ptr<httplib::Server> const _server;
    std::promise<void> _end;
    std::shared_future<void> const _ended = _end.get_future().share();
    int _port = 0;
    std::thread _thread;
};

std::string trustedCertificate()
{
    return machine::Machine::current().getRootFolder() / "tls.pem";
}

Json const rack = Json::parse(R"json({
    "host": {"name": "srv1", "files": {"/tmp/ZMV.heartbeats": ""}},
    "cim": {"methods": {"VMware_UserAuthorizationService.CheckPermissions": [
        {"in": {"User": "root"}, "return": {"uint16": 5}}, {"return": {"uint16": 1}}]}}})json");

std::string const service = "ZMV_QKInstallationService.SystemCreationClassName=\"ZMV_ComputerSystem\","
                            "CreationClassName=\"ZMV_QKInstallationService\",SystemName=\"srv1\","
                            "Name=\"JQ%20Flash%20Parcel%20Installer\"";

// Before a job loads its own: the thread sanitizer doesn't see the lock under which libraries come and go.
std::string const loadPlugins = "names ZMV_AutoStart";

class Installer : public ProviderTest {
protected:
    Installer() : ProviderTest("ZMVQKInstaller", rack) {}
    void SetUp() override
    {
        if (geteuid() != 0)
            GTEST_SKIP() << "only root can own the keys";
        shell("openssl genpkey -algorithm EC -pkeyopt ec_paramgen_curve:P-256 -out updates.key && "
              "openssl pkey -in updates.key -pubout -out '" +
              root + "/etc/cim/InstallerKeys.pem'");
        makePackage("p.tgz");
        server(loadPlugins);
    }

    void shell(std::string const& commands) const
    {
        EXPECT_EQ(runShell("cd '" + folder + "' && { " + commands + "; } 2>&1"), std::pair(std::string(), 0))
            << commands;
    }
    // A package in the web server's folder, of the flash plug-in or of what the commands make in a folder of its own.
    void makePackage(std::string const& name, std::string const& commands = "cp '" PACKAGE "'/* .") const
    {
        shell("rm -rf content && mkdir content && (cd content && " + commands + ") && tar -czhf " + name +
              " --hard-dereference -C content . && openssl dgst -sha256 -sign updates.key -out " + name + ".sig " +
              name);
    }

    static std::string installing(std::string const& address, std::string const& options, std::string const& values)
    {
        return "invoke '" + service + "' InstallFromURI 'URI=string:" + address +
               "' 'InstallOptions=uint16[]:" + options + "' 'InstallOptionValues=string[]:" + values +
               "' Target=string:";
    }
    std::string request(std::string const& address, std::string const& options = "[4]",
                        std::string const& values = R"([""])")
    {
        return server(installing(address, options, values));
    }
    std::string invokeJob(std::string const& methodAndArguments, int number = 0)
    {
        return server("invoke ZMV_QKInstallerConcreteJob.InstanceID=\"VRT:" + std::to_string(number) + "\" " +
                      methodAndArguments);
    }
    std::string jobs() { return enumerate("ZMV_QKInstallerConcreteJob"); }

    // What the flash plug-in shall do.
    void order(std::string const& order)
    {
        EXPECT_EQ(server("set /host/files/~1etc~1flasher '\"" + order + "\"'"), "");
    }

    // Lets the active job end, and tells how.
    std::string finish()
    {
        while (jobs().find("JobState = 4;") != std::string::npos)
            runPassAndGetAlerts();
        auto const all = jobs();
        return selectProperties({"JobState", "ErrorCode", "ErrorDescription"}, all.substr(all.rfind("instance of")));
    }
    std::string install(std::string const& name, std::string const& options = "[4]",
                        std::string const& values = R"([""])")
    {
        EXPECT_THAT(request(web.address() + name, options, values), StartsWith("return = 4096;\n")) << name;
        return finish();
    }

    std::string const root = machine::Machine::current().getRootFolder();
    std::string const folder = (fs::create_directories(root + "/www/private"), root + "/www");
    WebServer web{folder};
};

std::string ended(int state, int code, std::string const& text)
{
    return "JobState = " + std::to_string(state) + ";\nErrorCode = " + std::to_string(code) +
           ";\nErrorDescription = \"" + text + "\";\n";
}
std::string const succeeded = ended(7, 0, "OK");

} // namespace

// In the place of libcurl's own, for a test can't have its certificate trusted by the whole machine.
extern "C" CURL* curl_easy_init()
{
    static auto* const original = reinterpret_cast<CURL* (*)()>(dlsym(RTLD_NEXT, "curl_easy_init"));
    auto* const handle = original();
    curl_easy_setopt(handle, CURLOPT_CAINFO, trustedCertificate().c_str());
    return handle;
}

std::function<void()> afterRemoval = [] {};

// In the place of the C library's own: others may do something at any moment.
extern "C" int remove(char const* path) noexcept
{
    static auto* const original = reinterpret_cast<int (*)(char const*)>(dlsym(RTLD_NEXT, "remove"));
    int const result = original(path);
    int const error = errno;
    afterRemoval();
    errno = error;
    return result;
}

TEST_F(Installer, IsPublished)
{
    EXPECT_EQ(enumerate("ZMV_AutoStartQKInstaller"), R"(instance of ZMV_AutoStartQKInstaller {
    ProviderName = "ZMVQKInstaller";
    WorkerMethodNameSpace = "root/vrt";
    WorkerPollInterval = 10;
    WorkerPollIntervalStagger = 34;
    ProviderStartedHostname = "srv1";
};
)");
    EXPECT_EQ(enumerate("ZMV_QKInstallationService"), R"(instance of ZMV_QKInstallationService {
    SystemCreationClassName = "ZMV_ComputerSystem";
    CreationClassName = "ZMV_QKInstallationService";
    SystemName = "srv1";
    Name = "JQ Flash Parcel Installer";
    ElementName = "JQ Flash Parcel Installer";
    Description = "JQ Flash Parcel Installer";
    Caption = "JQ Flash Parcel Installer";
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    HealthState = 5;
    Status = "OK";
    OperationalStatus = {2};
    StatusDescriptions = {"Service is operating properly"};
};
)");
    EXPECT_EQ(enumerate("ZMV_QKInstallationServiceCapabilities"),
              R"(instance of ZMV_QKInstallationServiceCapabilities {
    InstanceID = "VRT:1";
    Caption = "Capabilities for Flash Parcel Software Installation Service";
    ElementName = "Capabilities for Flash Parcel Software Installation Service";
    Description = "Capabilities for Flash Parcel Software Installation Service";
    SupportedAsynchronousActions = {5};
    SupportedSynchronousActions = {2};
    SupportedExtendedResourceTypes = {12};
    CanAddToCollection = false;
    SupportedInstallOptions = {2, 3, 4, 7, 6, 32768, 32769, 32770, 32771, 32772, 32773};
    SupportedURISchemes = {5};
};
)");
    EXPECT_THAT(enumerate("ZMV_QKInstallerElementCapabilities"), HasSubstr("    Characteristics = {2, 3};\n"));
    EXPECT_EQ(server("invoke '" + service + "' Foo"), "error 17 ERR_METHOD_NOT_FOUND\n");
}

TEST_F(Installer, InstallsWhatIsSigned)
{
    EXPECT_EQ(request(web.address() + "/p.tgz", "[4,32772,32771,32769,6,7,11,3]", R"(["","","","abc","","","",""])"),
              "return = 4096;\nJob = \"//srv1/root/vrt:ZMV_QKInstallerConcreteJob.InstanceID=\\\"VRT:0\\\"\";\n");
    EXPECT_EQ(finish(), succeeded);
    auto const title = "\"Job for execution of Flash Parcel " + web.address() + "/p.tgz\";\n";
    EXPECT_EQ(std::regex_replace(jobs(), std::regex("\"\\d{14}\\.0{6}\\+000\""), "now"),
              "instance of ZMV_QKInstallerConcreteJob {\n    InstanceID = \"VRT:0\";\n    Name = " + title +
                  "    ElementName = " + title + "    Description = " + title + "    Caption = " + title +
                  R"(    DeleteOnCompletion = true;
    TimeBeforeRemoval = "00000000001500.000000:000";
    StartTime = now;
    PercentComplete = 100;
    JobState = 7;
    Status = "OK";
    ErrorCode = 0;
    ErrorDescription = "OK";
    OperationalStatus = {2, 17};
    StatusDescriptions = {"Job has completed normally", "Job has completed"};
};
)");
    auto const work = root + "/tmp/tlv/ZMVQKInstaller/";
    EXPECT_EQ(invokeJob("GetDetailedStatus"),
              "return = 0;\nDetailedStatus = {\"" + work + R"(p.tgz\n", "-y\n", ")" + work +
                  R"(UnpackDir_0\n", "-f\n", "-s\n", "-r\n", "-e\n", "-u\n", ")" + work +
                  R"(VRTDiscoveryUse_0\n", "abc\n", "-g\n", "-m\n", "11 arguments\n"};)" + "\n");
    EXPECT_EQ(invokeJob("GetDiscoveryData"), "return = 0;\nDiscoveryData = {\"\"};\n");
    std::string const jobPath = "//srv1/root/vrt:ZMV_QKInstallerConcreteJob.InstanceID=\"VRT:0\"\n";
    EXPECT_EQ(server("associatornames '" + service + "'"),
              "//srv1/root/vrt:ZMV_ComputerSystem.CreationClassName=\"ZMV_ComputerSystem\",Name=\"srv1\"\n"
              "//srv1/root/vrt:ZMV_QKInstallationServiceCapabilities.InstanceID=\"VRT:1\"\n" +
                  jobPath + jobPath);

    server("wait 890");
    runPassAndGetAlerts();
    EXPECT_EQ(countOccurrences("instance of", jobs()), 1);
    server("wait 11");
    runPassAndGetAlerts();
    EXPECT_EQ(jobs(), "");
    EXPECT_EQ(countOccurrences("\n", server("referencenames '" + service + "'")), 2);
    EXPECT_TRUE(fs::is_empty(root + "/var/tlv/ZMVQKInstaller"));
}

TEST_F(Installer, LooksWhatIsInstalled)
{
    makePackage("p.tgz", "cp '" PACKAGE "'/* . && mkdir lib && mv *tools* lib");
    shell("echo text >libflashertools.so.1"); // of the host: the package's own library counts
    setenv("LD_LIBRARY_PATH", folder.c_str(), 1);
    EXPECT_EQ(install("/p.tgz", "[32770, 11]", R"(["", ""])"), succeeded);
    EXPECT_EQ(invokeJob("GetDiscoveryData"), "return = 0;\nDiscoveryData = {\"" + std::string(127, 'd') + "\", \"" +
                                                 std::string(73, 'd') + "\\n\", \"end\"};\n");
    EXPECT_THAT(invokeJob("GetDetailedStatus"),
                HasSubstr("\"-s\\n\", \"-d\\n\", \"" + root +
                          "/var/tlv/ZMVQKInstaller/VRTDiscovery_0\\n\", \"6 arguments\\n\"}"));
}

TEST_F(Installer, TellsWhyItFailsAndTriesAgain)
{
    makePackage("empty.tgz", "true");
    makePackage("text.tgz", "mkdir lib && echo text >lib/flash.so");
    makePackage("other.tgz", "cp '" PACKAGE "'/*tools.so.1 flash.so");
    std::string const longName(104, 'n');
    makePackage(longName);
    shell("cp p.tgz unsigned.tgz; cp p.tgz changed.tgz; cp p.tgz.sig changed.tgz.sig; printf x >>changed.tgz; "
          "echo text >text; openssl dgst -sha256 -sign updates.key -out text.sig text; "
          "cp p.tgz endless.tgz; head -c 9999 /dev/zero >endless.tgz.sig");
    struct {
        std::string name;
        char const* order;
        int code;
        std::string text;
    } const cases[] = {
        {"/empty.tgz", "", 7, "Failed to find flasher in FlashParcel"},
        {"/none.tgz", "", 500, "Failed to download file. HTTP response code said error(404)"},
        {"/moved?to=file:///etc/passwd", "", 500, "Failed to download file. Unsupported protocol(302)"},
        {"/", "", 500, "Failed to save downloaded file."},
        {"/..", "", 500, "Failed to save downloaded file."},
        {"/unsigned.tgz", "", 7, "Failed to verify package"},
        {"/changed.tgz", "", 7, "Failed to verify package"},
        {"/endless.tgz", "", 7, "Failed to verify package"},
        {"/text", "", 7, "Failed to unpack"},
        {"/text.tgz", "", 7, "Failed to load FlashParcel: " + root},
        {"/other.tgz", "", 7, "Failed to find flasher in FlashParcel: " + root},
        {"/" + longName, "", 7, "Package name too long"},
        {"/p.tgz", "return 1", 1, "Flasher returned error code: 1"},
        {"/p.tgz", "return 12", 7, "Flasher returned error code: 7"},
        {"/p.tgz", "throw", 7, "Flasher returned error code: 7"},
        {"/p.tgz", "exit", 7, "Flasher ended without an answer"},
    };
    LogCapture log("ZMVQKInstaller");
    auto const leftByACrash = root + "/tmp/tlv/ZMVQKInstaller/UnpackDir_0";
    fs::create_directories(leftByACrash);
    fs::copy(PACKAGE, leftByACrash);
    for (auto const& [name, wanted, code, text] : cases) {
        order(wanted);
        auto const outcome = ended(10, code, text);
        EXPECT_THAT(install(name), StartsWith(outcome.substr(0, outcome.size() - 3))) << name;
        EXPECT_FALSE(fs::exists(root + "/tmp/tlv/ZMVQKInstaller"));
        EXPECT_TRUE(fs::is_empty(root + "/var/tlv/lib"));
    }
    EXPECT_THAT(log.takeLines(), HasSubstr("no device")) << "why a plug-in has failed";
    order("return -1");
    EXPECT_EQ(install("/p.tgz"), succeeded);
}

TEST_F(Installer, RunsEachUpdateByItself)
{
    // It answers more than 2 when an earlier one has left something.
    std::string const plugin = "#include <unistd.h>\ninline int calls() { static int count = 0; return ++count; } "
                               "extern \"C\" int esxi_flash(int, char**) { return optind++ + calls(); }";
    makePackage("p.tgz", "echo '" + plugin + "' | g++ -shared -fPIC -o flash.so -x c++ -");
    for (int const time : {1, 2})
        EXPECT_EQ(install("/p.tgz"), ended(10, 2, "Flasher returned error code: 2")) << "time " << time;
}

TEST_F(Installer, GivesAPluginWhatTheObjectManagerHas)
{
    shell("echo 'int host() { return 0; }' | gcc -shared -fPIC -Wl,-soname,libhost.so -o libhost.so -x c -");
    std::ofstream(folder + "/flash.c") << R"(
        #include <fcntl.h>
        #include <stdlib.h>
        #include <unistd.h>
        int host();
        int esxi_flash(int count, char** arguments)
        {
            char command;
            if (read(STDIN_FILENO, &command, 1) != 0)
                return 1; // it takes what is for the object manager
            if (open("/dev/null", O_RDONLY) != 3)
                return 2; // it would print to that, or keeps what isn't its own
            if (system("test -e \"$LD_LIBRARY_PATH/libhost.so\"") != 0)
                return 3; // its programs don't find the host's libraries
            if (system("kill -HUP $$") != 0 || system("kill $$") == 0)
                return 4; // they end with the terminal, or can't be ended
            if (system("(sleep 0.1; kill $PPID) &") != 0 || usleep(300000) != 0)
                return 5; // signals interrupt it
            for (int i = count; i < 11; ++i)
                if (arguments[i])
                    return 6; // what follows the arguments looks like more of them
            return host();
        })";
    // The C library of another host would not do.
    makePackage("p.tgz", "gcc -shared -fPIC -o flash.so ../flash.c ../libhost.so && echo text >libc.so.6");
    setenv("LD_LIBRARY_PATH", folder.c_str(), 1);
    std::signal(SIGHUP, SIG_IGN);
    std::signal(SIGCHLD, SIG_IGN);
    ASSERT_NE(std::freopen("/dev/zero", "r", stdin), nullptr);
    int const output = dup(STDOUT_FILENO);
    close(STDOUT_FILENO);
    auto const outcome = install("/p.tgz");
    dup2(output, STDOUT_FILENO);
    EXPECT_EQ(outcome, succeeded);
}

TEST_F(Installer, SurvivesWhatAPluginsScriptLeaves)
{
    setpgid(0, 0); // or the other tests would end, too, when it doesn't
    setenv("folder", folder.c_str(), 1);
    std::ofstream(folder + "/flash.sh") << R"(
        trap 'kill 0' EXIT
        umount "$folder/boot"
        mkdir "$unpacked/a disk" && mount --rbind "$folder" "$unpacked/a disk"
    )";
    std::ofstream(folder + "/flash.c") << R"(
        #include <signal.h>
        #include <stdlib.h>
        int esxi_flash(int count, char** arguments)
        {
            signal(SIGALRM, SIG_IGN);
            kill(0, SIGALRM);
            setenv("unpacked", arguments[2], 1);
            return system("sh $folder/flash.sh") == 0 ? 0 : 3;
        })";
    makePackage("p.tgz", "gcc -shared -fPIC -o flash.so ../flash.c");
    auto const work = root + "/tmp/tlv/ZMVQKInstaller";
    bool const isApart = unshare(CLONE_NEWNS) == 0;
    // Hosts differ in whether what is mounted in one namespace is so in the others.
    for (auto const propagation : {MS_PRIVATE, MS_SHARED}) {
        bool const canMount = isApart && mount(nullptr, "/", nullptr, MS_REC | propagation, nullptr) == 0;
        if (canMount) {
            shell("mkdir -p boot data '" + work + "/late'");
            shell("mount -t tmpfs boot boot && touch boot/old && mount -t tmpfs data data && touch data/file");
            shell("mount --bind . '" + work + "/late'"); // by a program that has outlived an earlier plug-in
        }
        EXPECT_EQ(install("/p.tgz"), ended(10, 3, "Flasher returned error code: 3"));
        EXPECT_FALSE(fs::exists(work));
        EXPECT_TRUE(fs::exists(folder + "/p.tgz")) << "on the disk that it hasn't unmounted";
        if (!canMount)
            GTEST_SKIP() << "nobody can mount anything here";
        EXPECT_FALSE(fs::exists(folder + "/boot/old")) << "it may rewrite a disk that it has unmounted";
        EXPECT_TRUE(fs::exists(folder + "/data/file")) << "below the folder that it has mounted";
        shell("umount data");
    }
}

TEST_F(Installer, LeavesADiskOfTheAdministratorMounted)
{
    auto const work = root + "/tmp/tlv/ZMVQKInstaller";
    if (unshare(CLONE_NEWNS) != 0 || mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0)
        GTEST_SKIP() << "nobody can mount anything here";
    shell("mkdir -p '" + work + "' && mount -t tmpfs -o mode=700 disk '" + work + "' && mkdir '" + work + "/old'");
    EXPECT_EQ(install("/p.tgz"), succeeded);
    EXPECT_TRUE(fs::is_empty(work));
    shell("umount '" + work + "'");
}

// On such a disk others may own folders, and lead them elsewhere at any moment.
TEST_F(Installer, RemovesNothingBesideADiskOfTheAdministrator)
{
    auto const work = root + "/tmp/tlv/ZMVQKInstaller", theirs = work + "/theirs";
    if (unshare(CLONE_NEWNS) != 0 || mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0)
        GTEST_SKIP() << "nobody can mount anything here";
    shell("mkdir -p precious '" + work + "' && touch precious/a precious/b");
    shell("mount -t tmpfs -o mode=700 disk '" + work + "'");
    // After the disk and their folder couldn't be removed, and after the first file in it has been.
    for (int const moment : {2, 3}) {
        shell("cp -r precious '" + theirs + "'");
        int removals = 0;
        afterRemoval = [&] {
            if (++removals == moment)
                shell("mv '" + theirs + "' '" + work + "/away' && ln -s '" + folder + "/precious' '" + theirs + "'");
        };
        install("/none.tgz");
        afterRemoval = [] {};
        EXPECT_GE(removals, moment);
        shell("test -e precious/a -a -e precious/b");
    }
    shell("umount '" + work + "'");
}

TEST_F(Installer, GivesLibrariesAMinuteToEnd)
{
    std::ofstream(folder + "/quick.c") << R"(
        #include <sys/time.h>
        unsigned alarm(unsigned seconds) // a minute takes a second
        {
            struct itimerval const time = {{0, 0}, {seconds / 60, 0}};
            return setitimer(ITIMER_REAL, &time, 0);
        })";
    std::ofstream(folder + "/flash.c") << R"(
        #include <stdlib.h>
        #include <unistd.h>
        int esxi_flash() { return 0; }
        __attribute__((destructor)) void end()
        {
            usleep(200000);
            for (system("touch $folder/ended");;)
                pause();
        })";
    makePackage("p.tgz", "gcc -shared -fPIC -o flash.so ../flash.c && gcc -shared -fPIC -o ../quick.so ../quick.c");
    setenv("folder", folder.c_str(), 1);
    setenv("ASAN_OPTIONS", "verify_asan_link_order=0", 1);
    setenv("LD_PRELOAD", (folder + "/quick.so").c_str(), 1);
    EXPECT_EQ(install("/p.tgz"), succeeded);
    EXPECT_TRUE(fs::exists(folder + "/ended"));
}

TEST_F(Installer, FollowsARedirectOverTls)
{
    shell("openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -subj /CN=localhost "
          "-keyout tls.key -out '" +
          trustedCertificate() + "' 2>/dev/null");
    fs::create_directory(folder + "/secure");
    makePackage("secure/p.tgz");
    WebServer const secure(folder + "/secure", std::make_unique<httplib::SSLServer>(trustedCertificate().c_str(),
                                                                                    (folder + "/tls.key").c_str()));
    auto const moved = [&](std::string const& host) {
        return install("/moved?to=https://" + host + ":" + secure.port() + "/p.tgz");
    };
    EXPECT_EQ(moved("localhost"), succeeded);
    EXPECT_EQ(moved("127.0.0.1"),
              ended(10, 500, "Failed to download file. SSL peer certificate or SSH remote key was not OK(302)"))
        << "another host than the certificate's";
}

TEST_F(Installer, TellsInValidTextWhatThePluginWrites)
{
    std::string const many(248, 'x'); // the next character would begin as the line's 255th byte
    EXPECT_EQ(install("/p.tgz", "[4,32769]", R"(["","a\tb\u0001)" + many + R"(\u00fc"])"), succeeded);
    EXPECT_THAT(invokeJob("GetDetailedStatus"), HasSubstr(R"("a b\\x1)" + many + R"(", "ü\n", )"));
}

TEST_F(Installer, RefusesWhatMakesNoSense)
{
    struct {
        char const* address;
        char const* options;
        char const* values;
        std::string reason;
    } const cases[] = {
        {"http://h/p", "[4,2,7]", R"(["","",""])",
         "mutually exclusive install option reboot and defer reset found InstallFromURI(): "},
        {"http://h/p", "[32770,4]", R"(["",""])", "install option found in discovery request InstallFromURI(): "},
        {"http://h/p", "[3]", R"([""])", "Missing install discovery option in InstallFromURI(): "},
        {"https://h/p", "[5]", R"([""])",
         "Invalid or unsupported value for InstallOptions parameter in InstallFromURI(): "},
        {"http://h/p", "[4,null]", R"(["",""])",
         "Invalid or unsupported value for InstallOptions parameter in InstallFromURI(): "},
        {"https://h/p", "[4]", R"([""])", "Invalid URI scheme in URI parameter in InstallFromURI(): "},
        {"http://h/p", "[4,32769]", R"(["",""])", "Missing InstallOptionValues value in InstallFromURI(): "},
        {"http://h/p", "[4,32773]", R"(["",null])",
         "Missing InstallOptionValues value for ExecTime in InstallFromURI(): "},
        {"http://h/p", "[4,32773]", R"(["","0"])",
         "Invalid InstallOptionValues value for ExecTime in InstallFromURI(): "},
        {"http://h/p", "[4]", R"(["",""])",
         "Mismatched InstallOptions and InstallOptionValues parameters in InstallFromURI(): "},
    };
    for (auto const& [address, options, values, reason] : cases)
        EXPECT_EQ(request(address, options, values), "error 4 ERR_INVALID_PARAMETER: " + reason + "\n");

    std::pair<char const*, char const*> const forms[] = {
        {"URI=string:http://h/p", ""},
        {"URI=string:x InstallOptions=uint32[]:[4] InstallOptionValues=string[]:[] T=string:", ""},
        {"URI=string:x InstallOptions=uint16[]:[] InstallOptionValues=string: T=string:", ""},
        {"URI=uint16:1 B=string: C=string: D=string:", ": Invalid type for URI parameter in InstallFromURI(): "},
        {"URI=string:x B=string: C=string: D=string:", ": InstallOptions parameter not found in InstallFromURI()"},
    };
    for (auto const& [arguments, reason] : forms)
        EXPECT_EQ(server("invoke '" + service + "' InstallFromURI " + arguments),
                  "error 4 ERR_INVALID_PARAMETER" + std::string(reason) + "\n");
    EXPECT_EQ(jobs(), "");
}

TEST_F(Installer, ServesOnlyThoseWhoMay)
{
    install("/p.tgz");
    std::string const denied = "error 2 ERR_ACCESS_DENIED\n";
    for (std::string const method : {"GetDetailedStatus", "GetDiscoveryData", "RequestStateChange", "InstallFromURI"})
        EXPECT_EQ(invokeJob(method + " --user guest"), denied);

    std::pair<char const*, char const*> const targets[] = {
        {"ZMV_QKInstallerConcreteJob InstallFromURI", "Installation Service classname not used for installFromURI()"},
        {"ZMV_QKInstallationService InstallFromURI", "Not Installation Service instance for installFromURI()"},
        {"ZMV_QKInstallationService GetDiscoveryData", "Installation Job classname not used for GetDiscoveryData"},
        {"ZMV_QKInstallerConcreteJob GetDetailedStatus", "Not Installation Job instance for GetDetailedStatus"},
    };
    for (auto const& [request, reason] : targets)
        EXPECT_EQ(server("invoke " + std::string(request)), "error 6 ERR_NOT_FOUND: " + std::string(reason) + "\n");

    server("set /cim/methods {}"); // nobody to ask
    EXPECT_EQ(invokeJob("GetDetailedStatus"), denied);
}

TEST_F(Installer, StopsADownload)
{
    for (int const number : {0, 1}) {
        auto const change = "RequestStateChange RequestedState=uint16:" + std::to_string(4 + number);
        EXPECT_THAT(request(web.address() + "/slow"), StartsWith("return = 4096;\n"));
        runPassAndGetAlerts();
        EXPECT_EQ(request(web.address() + "/slow"), "return = 6;\n");
        EXPECT_EQ(invokeJob(change, number), "return = 4096;\n");
        EXPECT_EQ(finish(), ended(8 + number, 5, "Canceled by user"));
        EXPECT_EQ(invokeJob(change, number), "return = 4097;\n");
        EXPECT_EQ(invokeJob("GetDetailedStatus", number), "return = 0;\nDetailedStatus = {\"\"};\n");
    }
    EXPECT_EQ(invokeJob("RequestStateChange RequestedState=uint16:3"),
              "error 4 ERR_INVALID_PARAMETER: Invalid value for RequestedState parameter in RequestStaetChange()\n");
    EXPECT_EQ(invokeJob("RequestStateChange RequestedState=uint32:4"),
              "error 4 ERR_INVALID_PARAMETER: Invalid type for RequestedState parameter in RequestStateChange()\n");
}

TEST_F(Installer, InstallsThoughAProcessIsLeftOfAnEarlierUpdate)
{
    EXPECT_THAT(request(web.address() + "/slow"), StartsWith("return = 4096;\n"));
    auto const copy = fork(); // as other plug-ins' libraries may do; it has all that is open now
    if (copy == 0)
        for (;;)
            pause();
    EXPECT_EQ(invokeJob("RequestStateChange RequestedState=uint16:4"), "return = 4096;\n");
    EXPECT_EQ(finish(), ended(8, 5, "Canceled by user"));
    EXPECT_EQ(install("/p.tgz"), succeeded);
    kill(copy, SIGKILL);
    waitpid(copy, nullptr, 0);
}

TEST_F(Installer, StopsNoPluginAtWork)
{
    auto const progress = [this] { return selectProperties({"PercentComplete", "JobState"}, jobs()); };
    std::string const stop = "RequestStateChange RequestedState=uint16:4";
    order("work");
    EXPECT_THAT(request(web.address() + "/p.tgz", "[4,32773]", R"(["","1000"])"), StartsWith("return = 4096;\n"));
    while (!fs::exists(root + "/var/tlv/Component.log"))
        std::this_thread::yield();
    EXPECT_TRUE(fs::exists(root + "/tmp/downloadDone"));
    EXPECT_EQ(invokeJob(stop), "return = 4096;\n") << "in vain";
    runPassAndGetAlerts();
    EXPECT_EQ(invokeJob(stop), "return = 2;\n");
    server("wait 505");
    EXPECT_EQ(progress(), "PercentComplete = 50;\nJobState = 4;\n");
    server("wait 505");
    EXPECT_EQ(progress(), "PercentComplete = 99;\nJobState = 4;\n");
    order("return 0");
    EXPECT_EQ(finish(), succeeded);
}

TEST_F(Installer, GivesUpOnlyAStalledDownload)
{
    EXPECT_THAT(request(web.address() + "/slow"), StartsWith("return = 4096;\n"));
    while (selectProperties({"JobState"}, jobs()) == "JobState = 4;\n") {
        server("wait 601");
        runPassAndGetAlerts();
    }
    EXPECT_THAT(finish(), HasSubstr("Failed to download file. Timeout was reached("));

    EXPECT_THAT(request(web.address() + "/endless"), StartsWith("return = 4096;\n"));
    auto const file = root + "/tmp/tlv/ZMVQKInstaller/endless";
    while (!fs::exists(file))
        std::this_thread::yield();
    for (int i = 0; i < 4; ++i) {
        server("wait 300");
        for (auto const before = fs::file_size(file); fs::file_size(file) == before;) // throws when there is none
            std::this_thread::yield();
    }
    EXPECT_EQ(invokeJob("RequestStateChange RequestedState=uint16:4", 1), "return = 4096;\n");
    EXPECT_EQ(finish(), ended(8, 5, "Canceled by user"));
}

TEST_F(Installer, SurvivesAFullDisk)
{
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before = {};
    getrlimit(RLIMIT_FSIZE, &before);
    rlimit const little = {5000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &little);
    auto const outcome = install("/p.tgz");
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_EQ(outcome,
              ended(10, 500, "Failed to download file. Failed writing received data to disk/application(200)"));
    EXPECT_EQ(install("/p.tgz"), succeeded);
}

TEST_F(Installer, TellsNobodyTheWordOfAnAddress)
{
    makePackage("private/p.tgz");
    LogCapture log("");
    auto const notFound = ended(10, 500, "Failed to download file. HTTP response code said error(404)");
    auto const malformed = ended(10, 500, "Failed to download file. URL using bad/illegal format or missing URL(0)");
    std::pair<std::string, std::string> const cases[] = {
        {web.address("me:word@") + "/private/p.tgz", succeeded},
        {web.address("/me:word@") + "/private/p.tgz", succeeded},
        {web.address("me:word@"), notFound},
        {web.address("me:a#word@") + "/p.tgz", malformed},
        {web.address("me:a word@") + "/p.tgz", malformed},
    };
    for (auto const& [address, outcome] : cases) {
        EXPECT_THAT(request(address), StartsWith("return = 4096;\n"));
        EXPECT_EQ(finish(), outcome) << address;
    }
    EXPECT_THAT(jobs(), Not(HasSubstr("word")));
    EXPECT_THAT(invokeJob("GetDetailedStatus"), Not(HasSubstr("word")));
    EXPECT_THAT(log.takeLines(), AllOf(HasSubstr("InstallFromURI"), Not(HasSubstr("word"))));
}

TEST_F(Installer, SendsItsHeartbeat)
{
    EXPECT_THAT(runPassAndGetAlerts(), StartsWith("no alerts"));
    server("subscribe");
    runPassAndGetAlerts();
    auto const alert = runPassAndGetAlerts();
    EXPECT_EQ(selectProperties({"EventID", "PerceivedSeverity", "AlertType", "ProviderName", "AlertingManagedElement",
                                "AlertingElementFormat", "Summary", "IndicationOIDs"},
                               alert),
              R"(PerceivedSeverity = 2;
EventID = "100";
AlertType = 5;
ProviderName = "JQ QK Installer";
AlertingManagedElement = "";
AlertingElementFormat = 2;
Summary = "QK Installer Heart Beat indication Id:2";
)");
}

TEST_F(Installer, TrustsNoFolderOfOthers)
{
    LogCapture log("ZMVQKInstaller");
    struct {
        std::string name;
        uid_t owner;
        gid_t group;
        mode_t mode;
        std::string reason; // empty: it may be used
    } const cases[] = {
        {"/tmp/tlv", 1000, 0, 0700, "it belongs to another user"},
        {"/tmp/tlv", 0, 0, 0777, "others may write there"},
        {"/tmp/tlv", 0, 0, 01777, "others may write there"},
        {"/tmp/tlv", 0, 1000, 0770, "others may write there"},
        {"/tmp/tlv", 0, 0, 0770, ""},
        {"/var/tlv/lib", 0, 1000, 0770, "others may write there"},
        {"/tmp", 0, 0, 0777, "others may write there"},
        {"/tmp", 0, 0, 01777, ""},
        {"/var", 0, 1000, 0775, "others may write there"},
    };
    std::string const refused = "error 100 ERROR_SYSTEM: _invokeMethod InstallFromURI() failed to create directory!\n";
    for (auto const& [name, owner, group, mode, reason] : cases) {
        auto const place = root + name;
        fs::create_directories(place);
        ASSERT_EQ(chown(place.c_str(), owner, group) | chmod(place.c_str(), mode), 0);
        log.takeLines();
        if (reason.empty()) {
            EXPECT_EQ(install("/p.tgz"), succeeded) << name;
        } else {
            EXPECT_EQ(request("http://h/p"), refused) << name;
            EXPECT_THAT(log.takeLines(), HasSubstr(": " + place + ": " + reason + "\n"));
        }
        ASSERT_EQ(chown(place.c_str(), 0, 0) | chmod(place.c_str(), 0755), 0);
    }
}

TEST_F(Installer, TrustsOnlyRootsLinks)
{
    LogCapture log("ZMVQKInstaller");
    auto const reason = [&] {
        log.takeLines();
        EXPECT_THAT(request("http://h/p"), StartsWith("error 100 "));
        return log.takeLines();
    };
    auto const place = root + "/tmp/tlv";
    fs::create_directory_symlink(root + "/var", place);
    EXPECT_THAT(reason(), HasSubstr(": " + place + ": it is no folder\n"));
    fs::remove(place);

    auto const disk = root + "/disk", link = root + "/links/disk";
    fs::remove_all(root + "/var/tlv");
    fs::create_directories(disk + "/roomy");
    fs::create_directory(root + "/links");
    fs::create_directory_symlink("../disk", link);
    fs::create_directory_symlink("../links/disk/roomy", root + "/var/tlv");
    EXPECT_EQ(install("/p.tgz"), succeeded);
    for (auto const& each : {disk, root + "/links", link}) {
        ASSERT_EQ(lchown(each.c_str(), 1000, 0), 0);
        EXPECT_THAT(reason(), HasSubstr(each.substr(root.size()) + ": it belongs to another user\n"));
        ASSERT_EQ(lchown(each.c_str(), 0, 0), 0);
    }
    fs::remove_all(disk);
    EXPECT_THAT(reason(), HasSubstr(": " + root + "/var/tlv: it is no folder\n"));
}

// Object managers of their own, on the files of another server.
class OtherInstaller : public Installer {
protected:
    void SetUp() override
    {
        Installer::SetUp();
        fs::create_directories(otherRoot + "/etc/cim");
        fs::copy(root + "/etc/cim/InstallerKeys.pem", otherRoot + "/etc/cim/InstallerKeys.pem");
    }

    // Asks for an update, goes on with what the shell's commands print, and returns the exit status.
    int run(std::string const& path, std::string const& commands, char const* order = "")
    {
        auto facts = rack;
        facts["host"]["files"]["/etc/flasher"] = order;
        std::ofstream(folder + "/machine.json") << facts;
        std::ofstream(folder + "/request") << loadPlugins << '\n'
                                           << installing(web.address() + path, "[4]", R"([""])") << '\n';
        return runShell("cd '" + folder + "' && exec 2>errors && { cat request; " + commands +
                        "; } | '" CIMOM "' --machine machine.json --root '" + otherRoot + "' - >out")
            .second;
    }

    std::string const otherRoot = root + "/r";
    std::string const pass = "printf 'pass ZMVQKInstaller\nenumerate ZMV_QKInstallerConcreteJob\n'";
};

TEST_F(OtherInstaller, GivesUpADownloadWhenItEnds)
{
    EXPECT_EQ(run("/slow", "true"), 0);
    EXPECT_FALSE(fs::exists(otherRoot + "/tmp/tlv/ZMVQKInstaller"));
}

TEST_F(OtherInstaller, GoesOnAfterACrash)
{
    EXPECT_EQ(run("/p.tgz", "while " + pass + "; do :; done", "kill"), 128 + SIGKILL);
    auto const libraries = otherRoot + "/var/tlv/lib";
    EXPECT_FALSE(fs::is_empty(libraries));
    // At first the plug-in is still at work.
    EXPECT_EQ(run("/p.tgz", "until grep -q 'JobState = [^4]' out; do tail -n 1 request; " + pass + "; done"), 0)
        << runShell("cat '" + folder + "/errors'; grep -m3 -B2 ^error '" + folder + "/out'").first;
    EXPECT_EQ(
        runShell("grep -m1 -B20 'JobState = [^4]' '" + folder + "/out' | grep -E 'VRT:|JobState' | tail -2").first,
        "    InstanceID = \"VRT:0\";\n    JobState = 7;\n");
    EXPECT_TRUE(fs::is_empty(libraries));
    EXPECT_TRUE(fs::exists(otherRoot + "/etc/restarted"));
}

TEST_F(OtherInstaller, LetsOneAtATimeInstall)
{
    // Two simulated servers can't share all of their files.
    auto const folders = otherRoot + "/var/tlv";
    fs::create_directories(folders);
    fs::remove_all(root + "/var/tlv");
    fs::create_directory_symlink(folders, root + "/var/tlv");

    auto stopped = std::async(std::launch::async, [&] {
        return run("/p.tgz", "until test -e '" + folders + "/Component.log'; do sleep 0.01; done; touch stopped",
                   "work");
    });
    while (!fs::exists(folder + "/stopped"))
        std::this_thread::yield();
    LogCapture reasons("ZMVQKInstaller");
    EXPECT_EQ(request(web.address() + "/p.tgz"), "return = 6;\n");
    EXPECT_THAT(reasons.takeLines(), HasSubstr("an earlier update is still at work"));
    EXPECT_FALSE(fs::is_empty(folders + "/lib")) << "that one needs its files";
    std::ofstream(otherRoot + "/etc/flasher") << "return 0";
    EXPECT_EQ(stopped.get(), 0);
    EXPECT_EQ(install("/p.tgz"), succeeded);
    EXPECT_EQ(run("/p.tgz", "true"), 0);
    EXPECT_THAT(runShell("cat '" + folder + "/out'").first, HasSubstr("return = 4096;")) << "one that isn't at work";
}

// For the thread sanitizer.
TEST_F(Installer, ServesManyAtOnce)
{
    std::vector<std::thread> clients(4);
    for (auto& client : clients)
        client = std::thread([this] {
            for (int i = 0; i < 20; ++i) {
                request(web.address() + (i % 2 ? "/slow" : "/p.tgz"));
                runPassAndGetAlerts();
                jobs();
                invokeJob("GetDetailedStatus", i);
                invokeJob("RequestStateChange RequestedState=uint16:4", i);
            }
        });
    for (auto& client : clients)
        client.join();
    for (int i = 0; i < 80; ++i)
        invokeJob("RequestStateChange RequestedState=uint16:4", i);
    finish();
    EXPECT_EQ(install("/p.tgz"), succeeded);
}

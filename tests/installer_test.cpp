// Tests of the installer provider. The tests create update packages in the way that docs/updates.md describes. A web
// server in the test program provides the packages. The plug-in of the base server provider is loaded, too, because it
// publishes the computer system with which the installer is associated.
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

// A web server that provides the files of a folder. Files below "/private/" require the user name "me" and the password
// "word". These paths have special responses:
// - "/moved?to=URL" redirects the client to another URL.
// - "/endless" sends data without end.
// - "/slow" sends a single byte, and then keeps the connection open.
class WebServer {
public:
    explicit WebServer(std::string const& folder,
                       std::unique_ptr<httplib::Server> server = std::make_unique<httplib::Server>())
        : _server(std::move(server))
    {
        _server->set_keep_alive_max_count(1);
        _server->set_mount_point("/", folder);
        _server->set_pre_routing_handler([](httplib::Request const& request, httplib::Response& response) {
            constexpr char const* expectedAuthorization = "Basic bWU6d29yZA=="; // "me:word"
            if (!request.path.starts_with("/private/") ||
                request.get_header_value("Authorization") == expectedAuthorization)
                return httplib::Server::HandlerResponse::Unhandled;
            response.status = 401;
            return httplib::Server::HandlerResponse::Handled;
        });
        _server->Get("/moved", [](httplib::Request const& request, auto& response) {
            response.set_redirect(request.get_param_value("to"));
        });
        _server->Get("/slow", [this](auto const&, auto& response) {
            response.set_content_provider("text/plain", [this](size_t offset, httplib::DataSink& sink) {
                // When the client disconnects, the loop ends, so that the thread can serve other clients.
                while (offset > 0 && sink.is_writable() && _stopped.wait_for(10ms) != std::future_status::ready) {
                }
                return sink.write("x", 1);
            });
        });
        _server->Get("/endless", [this](auto const&, auto& response) {
            response.set_content_provider("text/plain", [this](size_t, httplib::DataSink& sink) {
                std::string const block(10'000, 'x');
                return _stopped.wait_for(1ms) != std::future_status::ready && sink.write(block.data(), block.size());
            });
        });
        _port = _server->bind_to_any_port("127.0.0.1");
        _thread = std::thread([this] { _server->listen_after_bind(); });
        while (!_server->is_running())
            std::this_thread::yield();
    }
    ~WebServer()
    {
        _stopPromise.set_value();
        _server->stop();
        _thread.join();
    }

    // Returns the URL of the web server. `credentials` is empty or has the form "user:password@".
    std::string getUrl(std::string const& credentials = "") const
    {
        return "http://" + credentials + "127.0.0.1:" + getPort();
    }
    std::string getPort() const { return std::to_string(_port); }

private:
    std::unique_ptr<httplib::Server> const _server;
    std::promise<void> _stopPromise;
    std::shared_future<void> const _stopped = _stopPromise.get_future().share();
    int _port = 0;
    std::thread _thread;
};

// Returns the path of the certificate that the HTTPS server of the test uses.
std::string getCertificatePath()
{
    return machine::Machine::current().getRootFolder() / "tls.pem";
}

Json const serverDescription = Json::parse(R"json({
    "host": {"name": "srv1", "files": {"/tmp/ZMV.heartbeats": ""}},
    "cim": {"methods": {"VMware_UserAuthorizationService.CheckPermissions": [
        {"in": {"User": "root"}, "return": {"uint16": 5}}, {"return": {"uint16": 1}}]}}})json");

std::string const servicePath = "ZMV_QKInstallationService.SystemCreationClassName=\"ZMV_ComputerSystem\","
                                "CreationClassName=\"ZMV_QKInstallationService\",SystemName=\"srv1\","
                                "Name=\"JQ%20Flash%20Parcel%20Installer\"";

// This command makes the object manager load all providers. Execute it before the first installation. Otherwise, two
// threads might load libraries at the same time. A lock makes this safe, but the thread sanitizer doesn't know this
// lock, and would report a data race.
std::string const loadProviders = "names ZMV_AutoStart";

class InstallerTest : public ProviderTest {
protected:
    InstallerTest() : ProviderTest("ZMVQKInstaller", serverDescription) {}
    void SetUp() override
    {
        if (geteuid() != 0)
            GTEST_SKIP() << "only root can own the keys";
        runCommands("openssl genpkey -algorithm EC -pkeyopt ec_paramgen_curve:P-256 -out updates.key && "
                    "openssl pkey -in updates.key -pubout -out '" +
                    serverRoot + "/etc/cim/InstallerKeys.pem'");
        makeSignedPackage("p.tgz");
        server(loadProviders);
    }

    // Runs shell commands in the folder of the web server. Expects that the commands succeed and print nothing.
    void runCommands(std::string const& commands) const
    {
        EXPECT_EQ(runShell("cd '" + webFolder + "' && { " + commands + "; } 2>&1"), std::pair(std::string(), 0))
            << commands;
    }
    // Creates a signed package in the folder of the web server. The shell commands run in an empty folder and create
    // the content of the package. By default, the package contains the flash plug-in of tests/flasher.
    void makeSignedPackage(std::string const& name, std::string const& commands = "cp '" PACKAGE "'/* .") const
    {
        runCommands("rm -rf content && mkdir content && (cd content && " + commands + ") && tar -czhf " + name +
                    " --hard-dereference -C content . && openssl dgst -sha256 -sign updates.key -out " + name +
                    ".sig " + name);
    }

    static std::string makeInstallCommand(std::string const& url, std::string const& options, std::string const& values)
    {
        return "invoke '" + servicePath + "' InstallFromURI 'URI=string:" + url +
               "' 'InstallOptions=uint16[]:" + options + "' 'InstallOptionValues=string[]:" + values +
               "' Target=string:";
    }
    std::string requestInstallation(std::string const& url, std::string const& options = "[4]",
                                    std::string const& values = R"([""])")
    {
        return server(makeInstallCommand(url, options, values));
    }
    std::string invokeJobMethod(std::string const& methodAndArguments, int jobNumber = 0)
    {
        return server("invoke ZMV_QKInstallerConcreteJob.InstanceID=\"VRT:" + std::to_string(jobNumber) + "\" " +
                      methodAndArguments);
    }
    std::string enumerateJobs() { return enumerate("ZMV_QKInstallerConcreteJob"); }

    // Sets what the flash plug-in does when it is called, for example "return 3". tests/flasher/flash.cpp lists all
    // instructions.
    void setPluginInstruction(std::string const& instruction)
    {
        EXPECT_EQ(server("set /host/files/~1etc~1flasher '\"" + instruction + "\"'"), "");
    }

    // Runs passes until no job is running. Returns the state, the error code and the error description of the last job.
    std::string waitForJobResult()
    {
        while (enumerateJobs().find("JobState = 4;") != std::string::npos)
            runPassAndGetAlerts();
        auto const allJobs = enumerateJobs();
        return selectProperties({"JobState", "ErrorCode", "ErrorDescription"},
                                allJobs.substr(allJobs.rfind("instance of")));
    }
    // Installs a package from the web server, and returns the result of the job.
    std::string install(std::string const& path, std::string const& options = "[4]",
                        std::string const& values = R"([""])")
    {
        EXPECT_THAT(requestInstallation(web.getUrl() + path, options, values), StartsWith("return = 4096;\n")) << path;
        return waitForJobResult();
    }

    std::string const serverRoot = machine::Machine::current().getRootFolder();
    std::string const webFolder = (fs::create_directories(serverRoot + "/www/private"), serverRoot + "/www");
    WebServer web{webFolder};
};

// Returns the string that waitForJobResult() returns for a job with these properties.
std::string formatJobResult(int jobState, int errorCode, std::string const& errorDescription)
{
    return "JobState = " + std::to_string(jobState) + ";\nErrorCode = " + std::to_string(errorCode) +
           ";\nErrorDescription = \"" + errorDescription + "\";\n";
}
std::string const success = formatJobResult(7, 0, "OK");

} // namespace

// Replaces the function of libcurl, so that downloads trust the certificate of the test. The test can't add this
// certificate to the trusted certificates of the real machine.
extern "C" CURL* curl_easy_init()
{
    static auto* const original = reinterpret_cast<CURL* (*)()>(dlsym(RTLD_NEXT, "curl_easy_init"));
    auto* const handle = original();
    curl_easy_setopt(handle, CURLOPT_CAINFO, getCertificatePath().c_str());
    return handle;
}

std::function<void()> removalHook = [] {};

// Replaces the function of the C library. Removes the file, and then calls removalHook. This allows a test to change
// files while the installer removes them, as another user could do.
extern "C" int remove(char const* path) noexcept
{
    static auto* const original = reinterpret_cast<int (*)(char const*)>(dlsym(RTLD_NEXT, "remove"));
    int const result = original(path);
    int const error = errno;
    removalHook();
    errno = error;
    return result;
}

TEST_F(InstallerTest, PublishesServiceAndCapabilities)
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
    EXPECT_EQ(server("invoke '" + servicePath + "' Foo"), "error 17 ERR_METHOD_NOT_FOUND\n");
}

TEST_F(InstallerTest, InstallsSignedPackage)
{
    EXPECT_EQ(requestInstallation(web.getUrl() + "/p.tgz", "[4,32772,32771,32769,6,7,11,3]",
                                  R"(["","","","abc","","","",""])"),
              "return = 4096;\nJob = \"//srv1/root/vrt:ZMV_QKInstallerConcreteJob.InstanceID=\\\"VRT:0\\\"\";\n");
    EXPECT_EQ(waitForJobResult(), success);
    auto const title = "\"Job for execution of Flash Parcel " + web.getUrl() + "/p.tgz\";\n";
    EXPECT_EQ(std::regex_replace(enumerateJobs(), std::regex("\"\\d{14}\\.0{6}\\+000\""), "now"),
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
    auto const workFolder = serverRoot + "/tmp/tlv/ZMVQKInstaller/";
    EXPECT_EQ(invokeJobMethod("GetDetailedStatus"),
              "return = 0;\nDetailedStatus = {\"" + workFolder + R"(p.tgz\n", "-y\n", ")" + workFolder +
                  R"(UnpackDir_0\n", "-f\n", "-s\n", "-r\n", "-e\n", "-u\n", ")" + workFolder +
                  R"(VRTDiscoveryUse_0\n", "abc\n", "-g\n", "-m\n", "11 arguments\n"};)" + "\n");
    EXPECT_EQ(invokeJobMethod("GetDiscoveryData"), "return = 0;\nDiscoveryData = {\"\"};\n");
    std::string const jobPath = "//srv1/root/vrt:ZMV_QKInstallerConcreteJob.InstanceID=\"VRT:0\"\n";
    EXPECT_EQ(server("associatornames '" + servicePath + "'"),
              "//srv1/root/vrt:ZMV_ComputerSystem.CreationClassName=\"ZMV_ComputerSystem\",Name=\"srv1\"\n"
              "//srv1/root/vrt:ZMV_QKInstallationServiceCapabilities.InstanceID=\"VRT:1\"\n" +
                  jobPath + jobPath);

    server("wait 890");
    runPassAndGetAlerts();
    EXPECT_EQ(countOccurrences("instance of", enumerateJobs()), 1);
    server("wait 11");
    runPassAndGetAlerts();
    EXPECT_EQ(enumerateJobs(), "");
    EXPECT_EQ(countOccurrences("\n", server("referencenames '" + servicePath + "'")), 2);
    EXPECT_TRUE(fs::is_empty(serverRoot + "/var/tlv/ZMVQKInstaller"));
}

TEST_F(InstallerTest, ReportsWhatPackageWouldInstall)
{
    makeSignedPackage("p.tgz", "cp '" PACKAGE "'/* . && mkdir lib && mv *tools* lib");
    // The host has an invalid library with the same name as a library of the package. The plug-in must use the library
    // of the package.
    runCommands("echo text >libflashertools.so.1");
    setenv("LD_LIBRARY_PATH", webFolder.c_str(), 1);
    EXPECT_EQ(install("/p.tgz", "[32770, 11]", R"(["", ""])"), success);
    EXPECT_EQ(invokeJobMethod("GetDiscoveryData"), "return = 0;\nDiscoveryData = {\"" + std::string(127, 'd') +
                                                       "\", \"" + std::string(73, 'd') + "\\n\", \"end\"};\n");
    EXPECT_THAT(invokeJobMethod("GetDetailedStatus"),
                HasSubstr("\"-s\\n\", \"-d\\n\", \"" + serverRoot +
                          "/var/tlv/ZMVQKInstaller/VRTDiscovery_0\\n\", \"6 arguments\\n\"}"));
}

TEST_F(InstallerTest, ReportsReasonOfFailure)
{
    makeSignedPackage("empty.tgz", "true");
    makeSignedPackage("text.tgz", "mkdir lib && echo text >lib/flash.so");
    makeSignedPackage("other.tgz", "cp '" PACKAGE "'/*tools.so.1 flash.so");
    std::string const longName(104, 'n');
    makeSignedPackage(longName);
    runCommands("cp p.tgz unsigned.tgz; cp p.tgz changed.tgz; cp p.tgz.sig changed.tgz.sig; printf x >>changed.tgz; "
                "echo text >text; openssl dgst -sha256 -sign updates.key -out text.sig text; "
                "cp p.tgz endless.tgz; head -c 9999 /dev/zero >endless.tgz.sig");
    struct {
        std::string path;
        char const* instruction;
        int errorCode;
        std::string errorDescription;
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
        {"/text.tgz", "", 7, "Failed to load FlashParcel: " + serverRoot},
        {"/other.tgz", "", 7, "Failed to find flasher in FlashParcel: " + serverRoot},
        {"/" + longName, "", 7, "Package name too long"},
        {"/p.tgz", "return 1", 1, "Flasher returned error code: 1"},
        {"/p.tgz", "return 12", 7, "Flasher returned error code: 7"},
        {"/p.tgz", "throw", 7, "Flasher returned error code: 7"},
        {"/p.tgz", "exit", 7, "Flasher ended without an answer"},
    };
    LogCapture log("ZMVQKInstaller");
    auto const folderOfInterruptedJob = serverRoot + "/tmp/tlv/ZMVQKInstaller/UnpackDir_0";
    fs::create_directories(folderOfInterruptedJob);
    fs::copy(PACKAGE, folderOfInterruptedJob);
    for (auto const& [path, instruction, errorCode, errorDescription] : cases) {
        setPluginInstruction(instruction);
        auto const result = formatJobResult(10, errorCode, errorDescription);
        EXPECT_THAT(install(path), StartsWith(result.substr(0, result.size() - 3))) << path;
        EXPECT_FALSE(fs::exists(serverRoot + "/tmp/tlv/ZMVQKInstaller"));
        EXPECT_TRUE(fs::is_empty(serverRoot + "/var/tlv/lib"));
    }
    EXPECT_THAT(log.takeLines(), HasSubstr("no device")) << "the log must contain the exception of the plug-in";
    setPluginInstruction("return -1");
    EXPECT_EQ(install("/p.tgz"), success);
}

TEST_F(InstallerTest, RunsEachPluginInNewProcess)
{
    // The plug-in returns 2 in a new process. It returns a larger number if an earlier call has changed its variables.
    std::string const plugin = "#include <unistd.h>\ninline int calls() { static int count = 0; return ++count; } "
                               "extern \"C\" int esxi_flash(int, char**) { return optind++ + calls(); }";
    makeSignedPackage("p.tgz", "echo '" + plugin + "' | g++ -shared -fPIC -o flash.so -x c++ -");
    for (int const update : {1, 2})
        EXPECT_EQ(install("/p.tgz"), formatJobResult(10, 2, "Flasher returned error code: 2")) << "update " << update;
}

TEST_F(InstallerTest, RunsPluginInEnvironmentOfObjectManager)
{
    runCommands("echo 'int host() { return 0; }' | gcc -shared -fPIC -Wl,-soname,libhost.so -o libhost.so -x c -");
    // The plug-in returns 0 if the installer has prepared its environment correctly. Each other number stands for a
    // fault.
    std::ofstream(webFolder + "/flash.c") << R"(
        #include <fcntl.h>
        #include <stdlib.h>
        #include <sys/stat.h>
        #include <unistd.h>
        int host();
        int esxi_flash(int count, char** arguments)
        {
            char command;
            if (read(STDIN_FILENO, &command, 1) != 0)
                return 1; // The plug-in can read the input of the object manager.
            if (open("/dev/null", O_RDONLY) != 3)
                return 2; // A standard stream is closed, or the plug-in has inherited other open files.
            if (system("test -e \"$LD_LIBRARY_PATH/libhost.so\"") != 0)
                return 3; // The programs of the plug-in can't find the libraries of the host.
            if (system("kill -HUP $$") != 0 || system("kill $$") == 0)
                return 4; // The programs of the plug-in don't ignore SIGHUP, or they ignore SIGTERM.
            if (system("(sleep 0.1; kill $PPID) &") != 0 || usleep(300000) != 0)
                return 5; // A signal has interrupted the plug-in.
            for (int i = count; i < 11; ++i)
                if (arguments[i])
                    return 6; // The array contains something after the last argument.
            if (umask(022) != 022)
                return 7; // Only root can use the files that the plug-in creates.
            return host();
        })";
    // The package contains a C library that doesn't work. The plug-in must use the C library of the host instead.
    makeSignedPackage("p.tgz", "gcc -shared -fPIC -o flash.so ../flash.c ../libhost.so && echo text >libc.so.6");
    setenv("LD_LIBRARY_PATH", webFolder.c_str(), 1);
    std::signal(SIGHUP, SIG_IGN);
    std::signal(SIGCHLD, SIG_IGN);
    umask(077);
    ASSERT_NE(std::freopen("/dev/zero", "r", stdin), nullptr);
    int const output = dup(STDOUT_FILENO);
    close(STDOUT_FILENO);
    auto const result = install("/p.tgz");
    dup2(output, STDOUT_FILENO);
    EXPECT_EQ(result, success);
}

TEST_F(InstallerTest, HandlesSignalsAndMountsOfPluginScript)
{
    // The script of the plug-in runs "kill 0", which ends all processes of its process group. The installer must not
    // belong to this group. Give the test a process group of its own, so that a faulty installer ends only this test.
    setpgid(0, 0);
    setenv("folder", webFolder.c_str(), 1);
    std::ofstream(webFolder + "/flash.sh") << R"(
        trap 'kill 0' EXIT
        umount "$folder/boot"
        mkdir "$unpacked/a disk" && mount --rbind "$folder" "$unpacked/a disk"
    )";
    std::ofstream(webFolder + "/flash.c") << R"(
        #include <signal.h>
        #include <stdlib.h>
        int esxi_flash(int count, char** arguments)
        {
            signal(SIGALRM, SIG_IGN);
            kill(0, SIGALRM);
            setenv("unpacked", arguments[2], 1);
            return system("sh $folder/flash.sh") == 0 ? 0 : 3;
        })";
    makeSignedPackage("p.tgz", "gcc -shared -fPIC -o flash.so ../flash.c");
    auto const workFolder = serverRoot + "/tmp/tlv/ZMVQKInstaller";
    bool const hasOwnNamespace = unshare(CLONE_NEWNS) == 0;
    // Test two kinds of hosts. With MS_SHARED, a disk that is mounted in one mount namespace also appears in the other
    // namespaces. With MS_PRIVATE, it doesn't.
    for (auto const propagation : {MS_PRIVATE, MS_SHARED}) {
        bool const canMount = hasOwnNamespace && mount(nullptr, "/", nullptr, MS_REC | propagation, nullptr) == 0;
        if (canMount) {
            runCommands("mkdir -p boot data '" + workFolder + "/late'");
            runCommands("mount -t tmpfs boot boot && touch boot/old && mount -t tmpfs data data && touch data/file");
            // The installer must also unmount folders that were mounted before the installation. A program that an
            // earlier plug-in has started may mount such a folder after the plug-in has ended.
            runCommands("mount --bind . '" + workFolder + "/late'");
        }
        EXPECT_EQ(install("/p.tgz"), formatJobResult(10, 3, "Flasher returned error code: 3"));
        EXPECT_FALSE(fs::exists(workFolder));
        EXPECT_TRUE(fs::exists(webFolder + "/p.tgz"))
            << "the plug-in has left this folder mounted, but its files must be kept";
        if (!canMount)
            GTEST_SKIP() << "this test needs the permission to mount file systems";
        EXPECT_FALSE(fs::exists(webFolder + "/boot/old")) << "the plug-in must be able to unmount a disk of the host";
        EXPECT_TRUE(fs::exists(webFolder + "/data/file"))
            << "the files of a disk below the mounted folder must be kept, too";
        runCommands("umount data");
    }
}

TEST_F(InstallerTest, LeavesDiskOfAdministratorMountedAtWorkFolder)
{
    auto const workFolder = serverRoot + "/tmp/tlv/ZMVQKInstaller";
    if (unshare(CLONE_NEWNS) != 0 || mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0)
        GTEST_SKIP() << "this test needs the permission to mount file systems";
    runCommands("mkdir -p '" + workFolder + "' && mount -t tmpfs -o mode=700 disk '" + workFolder + "' && mkdir '" +
                workFolder + "/old'");
    EXPECT_EQ(install("/p.tgz"), success);
    EXPECT_TRUE(fs::is_empty(workFolder));
    runCommands("umount '" + workFolder + "'");
}

// An administrator has mounted a disk at the work folder. A folder on this disk belongs to another user. While the
// installer empties the disk, the user replaces the folder by a symbolic link.
TEST_F(InstallerTest, DoesntFollowLinkThatReplacesFolderDuringDeletion)
{
    auto const workFolder = serverRoot + "/tmp/tlv/ZMVQKInstaller", foreignFolder = workFolder + "/foreign";
    if (unshare(CLONE_NEWNS) != 0 || mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0)
        GTEST_SKIP() << "this test needs the permission to mount file systems";
    runCommands("mkdir -p precious '" + workFolder + "' && touch precious/a precious/b");
    runCommands("mount -t tmpfs -o mode=700 disk '" + workFolder + "'");
    // The user replaces the folder after this number of calls of remove(). In the first two calls, the installer tries
    // in vain to remove the disk and the folder. In the third call, it removes the first file in the folder.
    for (int const removalsBeforeReplacement : {2, 3}) {
        runCommands("cp -r precious '" + foreignFolder + "'");
        int removals = 0;
        removalHook = [&] {
            if (++removals == removalsBeforeReplacement)
                runCommands("mv '" + foreignFolder + "' '" + workFolder + "/away' && ln -s '" + webFolder +
                            "/precious' '" + foreignFolder + "'");
        };
        install("/none.tgz");
        removalHook = [] {};
        EXPECT_GE(removals, removalsBeforeReplacement);
        runCommands("test -e precious/a -a -e precious/b");
    }
    runCommands("umount '" + workFolder + "'");
}

// In this test, the function esxi_flash() of the flash plug-in returns. But when the process of the plug-in is about to
// exit, a destructor runs forever.
TEST_F(InstallerTest, KillsPluginProcessThatDoesntEndWithinMinute)
{
    // The installer uses alarm() to wait for one minute before it kills the process. To save time, this library
    // replaces alarm() with a function that waits for only one second.
    std::ofstream(webFolder + "/quick.c") << R"(
        #include <sys/time.h>
        // Sends the signal after as many seconds as the caller has requested minutes.
        unsigned alarm(unsigned seconds)
        {
            struct itimerval const time = {{0, 0}, {seconds / 60, 0}};
            return setitimer(ITIMER_REAL, &time, 0);
        })";
    std::ofstream(webFolder + "/flash.c") << R"(
        #include <stdlib.h>
        #include <unistd.h>
        int esxi_flash() { return 0; }
        __attribute__((destructor)) void end()
        {
            usleep(200000);
            for (system("touch $folder/ended");;)
                pause();
        })";
    makeSignedPackage("p.tgz",
                      "gcc -shared -fPIC -o flash.so ../flash.c && gcc -shared -fPIC -o ../quick.so ../quick.c");
    setenv("folder", webFolder.c_str(), 1);
    setenv("ASAN_OPTIONS", "verify_asan_link_order=0", 1);
    setenv("LD_PRELOAD", (webFolder + "/quick.so").c_str(), 1);
    EXPECT_EQ(install("/p.tgz"), success);
    EXPECT_TRUE(fs::exists(webFolder + "/ended"));
}

TEST_F(InstallerTest, FollowsRedirectToHttps)
{
    runCommands("openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -subj /CN=localhost "
                "-keyout tls.key -out '" +
                getCertificatePath() + "' 2>/dev/null");
    fs::create_directory(webFolder + "/secure");
    makeSignedPackage("secure/p.tgz");
    WebServer const secure(webFolder + "/secure", std::make_unique<httplib::SSLServer>(
                                                      getCertificatePath().c_str(), (webFolder + "/tls.key").c_str()));
    auto const installThroughRedirect = [&](std::string const& host) {
        return install("/moved?to=https://" + host + ":" + secure.getPort() + "/p.tgz");
    };
    EXPECT_EQ(installThroughRedirect("localhost"), success);
    EXPECT_EQ(
        installThroughRedirect("127.0.0.1"),
        formatJobResult(10, 500, "Failed to download file. SSL peer certificate or SSH remote key was not OK(302)"))
        << "the certificate belongs to a different host name";
}

TEST_F(InstallerTest, ConvertsLogOfPluginToValidText)
{
    // The installer splits lines after 255 bytes, but must not split a character. This filler is so long that the
    // character after it, which has two bytes, begins at the last byte before the split.
    std::string const filler(248, 'x');
    EXPECT_EQ(install("/p.tgz", "[4,32769]", R"(["","a\tb\u0001)" + filler + R"(\u00fc"])"), success);
    EXPECT_THAT(invokeJobMethod("GetDetailedStatus"), HasSubstr(R"("a b\\x1)" + filler + R"(", "ü\n", )"));
}

TEST_F(InstallerTest, RejectsInvalidRequests)
{
    struct {
        char const* url;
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
    for (auto const& [url, options, values, reason] : cases)
        EXPECT_EQ(requestInstallation(url, options, values), "error 4 ERR_INVALID_PARAMETER: " + reason + "\n");

    std::pair<char const*, char const*> const invalidArguments[] = {
        {"URI=string:http://h/p", ""},
        {"URI=string:x InstallOptions=uint32[]:[4] InstallOptionValues=string[]:[] T=string:", ""},
        {"URI=string:x InstallOptions=uint16[]:[] InstallOptionValues=string: T=string:", ""},
        {"URI=uint16:1 B=string: C=string: D=string:", ": Invalid type for URI parameter in InstallFromURI(): "},
        {"URI=string:x B=string: C=string: D=string:", ": InstallOptions parameter not found in InstallFromURI()"},
    };
    for (auto const& [arguments, reason] : invalidArguments)
        EXPECT_EQ(server("invoke '" + servicePath + "' InstallFromURI " + arguments),
                  "error 4 ERR_INVALID_PARAMETER" + std::string(reason) + "\n");
    EXPECT_EQ(enumerateJobs(), "");
}

TEST_F(InstallerTest, RejectsUsersWithoutPermissionAndWrongObjects)
{
    install("/p.tgz");
    std::string const denied = "error 2 ERR_ACCESS_DENIED\n";
    for (std::string const method : {"GetDetailedStatus", "GetDiscoveryData", "RequestStateChange", "InstallFromURI"})
        EXPECT_EQ(invokeJobMethod(method + " --user guest"), denied);

    std::pair<char const*, char const*> const wrongObjects[] = {
        {"ZMV_QKInstallerConcreteJob InstallFromURI", "Installation Service classname not used for installFromURI()"},
        {"ZMV_QKInstallationService InstallFromURI", "Not Installation Service instance for installFromURI()"},
        {"ZMV_QKInstallationService GetDiscoveryData", "Installation Job classname not used for GetDiscoveryData"},
        {"ZMV_QKInstallerConcreteJob GetDetailedStatus", "Not Installation Job instance for GetDetailedStatus"},
    };
    for (auto const& [classAndMethod, reason] : wrongObjects)
        EXPECT_EQ(server("invoke " + std::string(classAndMethod)),
                  "error 6 ERR_NOT_FOUND: " + std::string(reason) + "\n");

    // Remove the service that decides which users may install updates. Without this service, the installer must reject
    // the call.
    server("set /cim/methods {}");
    EXPECT_EQ(invokeJobMethod("GetDetailedStatus"), denied);
}

TEST_F(InstallerTest, CancelsDownload)
{
    for (int const jobNumber : {0, 1}) {
        auto const cancelRequest = "RequestStateChange RequestedState=uint16:" + std::to_string(4 + jobNumber);
        EXPECT_THAT(requestInstallation(web.getUrl() + "/slow"), StartsWith("return = 4096;\n"));
        runPassAndGetAlerts();
        EXPECT_EQ(requestInstallation(web.getUrl() + "/slow"), "return = 6;\n");
        EXPECT_EQ(invokeJobMethod(cancelRequest, jobNumber), "return = 4096;\n");
        EXPECT_EQ(waitForJobResult(), formatJobResult(8 + jobNumber, 5, "Canceled by user"));
        EXPECT_EQ(invokeJobMethod(cancelRequest, jobNumber), "return = 4097;\n");
        EXPECT_EQ(invokeJobMethod("GetDetailedStatus", jobNumber), "return = 0;\nDetailedStatus = {\"\"};\n");
    }
    EXPECT_EQ(invokeJobMethod("RequestStateChange RequestedState=uint16:3"),
              "error 4 ERR_INVALID_PARAMETER: Invalid value for RequestedState parameter in RequestStaetChange()\n");
    EXPECT_EQ(invokeJobMethod("RequestStateChange RequestedState=uint32:4"),
              "error 4 ERR_INVALID_PARAMETER: Invalid type for RequestedState parameter in RequestStateChange()\n");
}

TEST_F(InstallerTest, InstallsPackageWhileForkedProcessIsRunning)
{
    EXPECT_THAT(requestInstallation(web.getUrl() + "/slow"), StartsWith("return = 4096;\n"));
    // The libraries of other providers may start processes. These processes inherit the lock of the work folders, which
    // must not prevent later installations.
    auto const forkedProcess = fork();
    if (forkedProcess == 0)
        for (;;)
            pause();
    EXPECT_EQ(invokeJobMethod("RequestStateChange RequestedState=uint16:4"), "return = 4096;\n");
    EXPECT_EQ(waitForJobResult(), formatJobResult(8, 5, "Canceled by user"));
    EXPECT_EQ(install("/p.tgz"), success);
    kill(forkedProcess, SIGKILL);
    waitpid(forkedProcess, nullptr, 0);
}

TEST_F(InstallerTest, DoesntCancelRunningPlugin)
{
    auto const getProgress = [this] { return selectProperties({"PercentComplete", "JobState"}, enumerateJobs()); };
    std::string const cancelRequest = "RequestStateChange RequestedState=uint16:4";
    setPluginInstruction("work");
    EXPECT_THAT(requestInstallation(web.getUrl() + "/p.tgz", "[4,32773]", R"(["","1000"])"),
                StartsWith("return = 4096;\n"));
    while (!fs::exists(serverRoot + "/var/tlv/Component.log"))
        std::this_thread::yield();
    EXPECT_TRUE(fs::exists(serverRoot + "/tmp/downloadDone"));
    EXPECT_EQ(invokeJobMethod(cancelRequest), "return = 4096;\n") << "the request is accepted, but has no effect";
    runPassAndGetAlerts();
    EXPECT_EQ(invokeJobMethod(cancelRequest), "return = 2;\n");
    server("wait 505");
    EXPECT_EQ(getProgress(), "PercentComplete = 50;\nJobState = 4;\n");
    server("wait 505");
    EXPECT_EQ(getProgress(), "PercentComplete = 99;\nJobState = 4;\n");
    setPluginInstruction("return 0");
    EXPECT_EQ(waitForJobResult(), success);
}

TEST_F(InstallerTest, AbortsOnlyStalledDownloads)
{
    EXPECT_THAT(requestInstallation(web.getUrl() + "/slow"), StartsWith("return = 4096;\n"));
    while (selectProperties({"JobState"}, enumerateJobs()) == "JobState = 4;\n") {
        server("wait 601");
        runPassAndGetAlerts();
    }
    EXPECT_THAT(waitForJobResult(), HasSubstr("Failed to download file. Timeout was reached("));

    EXPECT_THAT(requestInstallation(web.getUrl() + "/endless"), StartsWith("return = 4096;\n"));
    auto const file = serverRoot + "/tmp/tlv/ZMVQKInstaller/endless";
    while (!fs::exists(file))
        std::this_thread::yield();
    for (int i = 0; i < 4; ++i) {
        server("wait 300");
        for (auto const previousSize = fs::file_size(file); fs::file_size(file) == previousSize;)
            std::this_thread::yield();
    }
    EXPECT_EQ(invokeJobMethod("RequestStateChange RequestedState=uint16:4", 1), "return = 4096;\n");
    EXPECT_EQ(waitForJobResult(), formatJobResult(8, 5, "Canceled by user"));
}

TEST_F(InstallerTest, ReportsFullDisk)
{
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit previousLimit = {};
    getrlimit(RLIMIT_FSIZE, &previousLimit);
    rlimit const smallLimit = {5000, previousLimit.rlim_max};
    setrlimit(RLIMIT_FSIZE, &smallLimit);
    auto const result = install("/p.tgz");
    setrlimit(RLIMIT_FSIZE, &previousLimit);
    EXPECT_EQ(result, formatJobResult(
                          10, 500, "Failed to download file. Failed writing received data to disk/application(200)"));
    EXPECT_EQ(install("/p.tgz"), success);
}

TEST_F(InstallerTest, HidesPasswordInUrl)
{
    makeSignedPackage("private/p.tgz");
    LogCapture log("");
    auto const notFound = formatJobResult(10, 500, "Failed to download file. HTTP response code said error(404)");
    auto const malformed =
        formatJobResult(10, 500, "Failed to download file. URL using bad/illegal format or missing URL(0)");
    std::pair<std::string, std::string> const cases[] = {
        {web.getUrl("me:word@") + "/private/p.tgz", success},
        {web.getUrl("/me:word@") + "/private/p.tgz", success},
        {web.getUrl("me:word@"), notFound},
        {web.getUrl("me:a#word@") + "/p.tgz", malformed},
        {web.getUrl("me:a word@") + "/p.tgz", malformed},
    };
    for (auto const& [url, result] : cases) {
        EXPECT_THAT(requestInstallation(url), StartsWith("return = 4096;\n"));
        EXPECT_EQ(waitForJobResult(), result) << url;
    }
    EXPECT_THAT(enumerateJobs(), Not(HasSubstr("word")));
    EXPECT_THAT(invokeJobMethod("GetDetailedStatus"), Not(HasSubstr("word")));
    EXPECT_THAT(log.takeLines(), AllOf(HasSubstr("InstallFromURI"), Not(HasSubstr("word"))));
}

TEST_F(InstallerTest, SendsHeartbeats)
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

TEST_F(InstallerTest, RejectsWorkFoldersThatOtherUsersCanChange)
{
    LogCapture log("ZMVQKInstaller");
    struct {
        std::string path;
        uid_t owner;
        gid_t group;
        mode_t mode;
        std::string reason; // the reason why the installer rejects the folder; empty if it accepts the folder
    } const cases[] = {
        {"/tmp/tlv", 1000, 0, 0700, "it belongs to another user"},
        {"/tmp/tlv", 0, 0, 0777, "other users can write to it"},
        {"/tmp/tlv", 0, 0, 01777, "other users can write to it"},
        {"/tmp/tlv", 0, 1000, 0770, "other users can write to it"},
        {"/tmp/tlv", 0, 0, 0770, ""},
        {"/var/tlv/lib", 0, 1000, 0770, "other users can write to it"},
        {"/tmp", 0, 0, 0777, "other users can write to it"},
        {"/tmp", 0, 0, 01777, ""},
        {"/var", 0, 1000, 0775, "other users can write to it"},
    };
    std::string const rejection =
        "error 100 ERROR_SYSTEM: _invokeMethod InstallFromURI() failed to create directory!\n";
    for (auto const& [path, owner, group, mode, reason] : cases) {
        auto const workFolder = serverRoot + path;
        fs::create_directories(workFolder);
        ASSERT_EQ(chown(workFolder.c_str(), owner, group) | chmod(workFolder.c_str(), mode), 0);
        log.takeLines();
        if (reason.empty()) {
            EXPECT_EQ(install("/p.tgz"), success) << path;
        } else {
            EXPECT_EQ(requestInstallation("http://h/p"), rejection) << path;
            EXPECT_THAT(log.takeLines(), HasSubstr(": " + workFolder + ": " + reason + "\n"));
        }
        ASSERT_EQ(chown(workFolder.c_str(), 0, 0) | chmod(workFolder.c_str(), 0755), 0);
    }
}

TEST_F(InstallerTest, FollowsOnlyLinksThatBelongToRoot)
{
    LogCapture log("ZMVQKInstaller");
    auto const requestAndGetReasonOfRejection = [&] {
        log.takeLines();
        EXPECT_THAT(requestInstallation("http://h/p"), StartsWith("error 100 "));
        return log.takeLines();
    };
    auto const workFolder = serverRoot + "/tmp/tlv";
    fs::create_directory_symlink(serverRoot + "/var", workFolder);
    EXPECT_THAT(requestAndGetReasonOfRejection(), HasSubstr(": " + workFolder + ": it isn't a folder\n"));
    fs::remove(workFolder);

    auto const disk = serverRoot + "/disk", link = serverRoot + "/links/disk";
    fs::remove_all(serverRoot + "/var/tlv");
    fs::create_directories(disk + "/roomy");
    fs::create_directory(serverRoot + "/links");
    fs::create_directory_symlink("../disk", link);
    fs::create_directory_symlink("../links/disk/roomy", serverRoot + "/var/tlv");
    EXPECT_EQ(install("/p.tgz"), success);
    for (auto const& path : {disk, serverRoot + "/links", link}) {
        ASSERT_EQ(lchown(path.c_str(), 1000, 0), 0);
        EXPECT_THAT(requestAndGetReasonOfRejection(),
                    HasSubstr(path.substr(serverRoot.size()) + ": it belongs to another user\n"));
        ASSERT_EQ(lchown(path.c_str(), 0, 0), 0);
    }
    fs::remove_all(disk);
    EXPECT_THAT(requestAndGetReasonOfRejection(), HasSubstr(": " + serverRoot + "/var/tlv: it isn't a folder\n"));
}

// Tests that run a second object manager in a separate process. This object manager uses a simulated server of its own,
// whose files are in the folder otherRoot.
class InstallerProcessTest : public InstallerTest {
protected:
    void SetUp() override
    {
        InstallerTest::SetUp();
        fs::create_directories(otherRoot + "/etc/cim");
        fs::copy(serverRoot + "/etc/cim/InstallerKeys.pem", otherRoot + "/etc/cim/InstallerKeys.pem");
    }

    // Runs an object manager that installs a package from the web server, and returns its exit status. After the
    // request for the installation, the object manager executes the commands that `shellCommands` print. It exits when
    // `shellCommands` end. `instruction` sets what the flash plug-in does. For its values, see tests/flasher/flash.cpp.
    int runObjectManager(std::string const& path, std::string const& shellCommands, char const* instruction = "")
    {
        auto description = serverDescription;
        description["host"]["files"]["/etc/flasher"] = instruction;
        std::ofstream(webFolder + "/machine.json") << description;
        std::ofstream(webFolder + "/request") << loadProviders << '\n'
                                              << makeInstallCommand(web.getUrl() + path, "[4]", R"([""])") << '\n';
        return runShell("cd '" + webFolder + "' && exec 2>errors && { cat request; " + shellCommands +
                        "; } | '" CIMOM "' --machine machine.json --root '" + otherRoot + "' - >out")
            .second;
    }

    std::string const otherRoot = serverRoot + "/r";
    // A shell command that prints two commands for the object manager: one runs a pass, and one prints all jobs.
    std::string const printPassCommands = "printf 'pass ZMVQKInstaller\nenumerate ZMV_QKInstallerConcreteJob\n'";
};

TEST_F(InstallerProcessTest, CancelsDownloadWhenObjectManagerExits)
{
    EXPECT_EQ(runObjectManager("/slow", "true"), 0);
    EXPECT_FALSE(fs::exists(otherRoot + "/tmp/tlv/ZMVQKInstaller"));
}

TEST_F(InstallerProcessTest, CanInstallAgainAfterPluginHasKilledObjectManager)
{
    EXPECT_EQ(runObjectManager("/p.tgz", "while " + printPassCommands + "; do :; done", "kill"), 128 + SIGKILL);
    auto const libraries = otherRoot + "/var/tlv/lib";
    EXPECT_FALSE(fs::is_empty(libraries));
    // The plug-in that has killed the first object manager is still running for a moment. Until it ends, the second
    // object manager rejects the installation. Therefore, repeat the request until the package has been installed.
    EXPECT_EQ(runObjectManager("/p.tgz", "until grep -q 'JobState = [^4]' out; do tail -n 1 request; " +
                                             printPassCommands + "; done"),
              0)
        << runShell("cat '" + webFolder + "/errors'; grep -m3 -B2 ^error '" + webFolder + "/out'").first;
    EXPECT_EQ(
        runShell("grep -m1 -B20 'JobState = [^4]' '" + webFolder + "/out' | grep -E 'VRT:|JobState' | tail -2").first,
        "    InstanceID = \"VRT:0\";\n    JobState = 7;\n");
    EXPECT_TRUE(fs::is_empty(libraries));
    EXPECT_TRUE(fs::exists(otherRoot + "/etc/restarted"));
}

TEST_F(InstallerProcessTest, InstallsOnlyOnePackageAtATime)
{
    // The two simulated servers have different files, but must share this folder, which is locked during an
    // installation.
    auto const sharedFolder = otherRoot + "/var/tlv";
    fs::create_directories(sharedFolder);
    fs::remove_all(serverRoot + "/var/tlv");
    fs::create_directory_symlink(sharedFolder, serverRoot + "/var/tlv");

    // Run an object manager whose input ends as soon as the flash plug-in is running. The object manager then waits for
    // the plug-in, and exits when the plug-in has ended.
    auto exitStatus = std::async(std::launch::async, [&] {
        return runObjectManager(
            "/p.tgz", "until test -e '" + sharedFolder + "/Component.log'; do sleep 0.01; done; touch installing",
            "work");
    });
    while (!fs::exists(webFolder + "/installing"))
        std::this_thread::yield();
    LogCapture log("ZMVQKInstaller");
    EXPECT_EQ(requestInstallation(web.getUrl() + "/p.tgz"), "return = 6;\n");
    EXPECT_THAT(log.takeLines(), HasSubstr("an earlier update is still running"));
    EXPECT_FALSE(fs::is_empty(sharedFolder + "/lib")) << "the running plug-in still needs its libraries";
    std::ofstream(otherRoot + "/etc/flasher") << "return 0";
    EXPECT_EQ(exitStatus.get(), 0);
    EXPECT_EQ(install("/p.tgz"), success);
    EXPECT_EQ(runObjectManager("/p.tgz", "true"), 0);
    EXPECT_THAT(runShell("cat '" + webFolder + "/out'").first, HasSubstr("return = 4096;"))
        << "an object manager that isn't installing anything must not block others";
}

// With the thread sanitizer, this test finds data races.
TEST_F(InstallerTest, HandlesParallelRequests)
{
    std::vector<std::thread> clients(4);
    for (auto& client : clients)
        client = std::thread([this] {
            for (int i = 0; i < 20; ++i) {
                requestInstallation(web.getUrl() + (i % 2 ? "/slow" : "/p.tgz"));
                runPassAndGetAlerts();
                enumerateJobs();
                invokeJobMethod("GetDetailedStatus", i);
                invokeJobMethod("RequestStateChange RequestedState=uint16:4", i);
            }
        });
    for (auto& client : clients)
        client.join();
    for (int i = 0; i < 80; ++i)
        invokeJobMethod("RequestStateChange RequestedState=uint16:4", i);
    waitForJobResult();
    EXPECT_EQ(install("/p.tgz"), success);
}

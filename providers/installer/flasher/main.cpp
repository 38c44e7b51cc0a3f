// ZMVFlasher MEMORY PLUGIN ARGUMENT...: calls the flash plug-in of an update in a process of its own. So no update
// meets what an earlier one has left behind, and one that crashes takes nobody along. The descriptor MEMORY leads to a
// page for the answer: the plug-in's result, followed by what it has thrown, or why it wasn't called. Standard input is
// the lock on the work folders, held while the plug-in works.
//
// It uses only what the oldest C++ library has, since an update may bring its own.
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <exception>
#include <initializer_list>

#include <dlfcn.h>
#include <fcntl.h>
#include <pthread.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr size_t size = 4096;
char* answer;
int const answered = SIGRTMAX; // which nobody else sends

void* call(void* pluginAndArguments)
{
    auto* const* const words = static_cast<char**>(pluginAndArguments);
    auto* const library = dlopen(words[0], RTLD_LAZY);
    auto* const flash = library ? reinterpret_cast<int (*)(int, char**)>(dlsym(library, "esxi_flash")) : nullptr;
    if (!flash) {
        std::snprintf(answer, size, "%s FlashParcel: %s", library ? "Failed to find flasher in" : "Failed to load",
                      dlerror());
        return nullptr;
    }
    constexpr size_t longest = 127;
    int count = 0;
    while (words[count + 1])
        ++count;
    // Plug-ins may look for eleven, as so many were always there, if only null.
    static auto** const table = static_cast<char**>(std::calloc(count + 11, sizeof(char*)));
    for (int i = 0; i < count; ++i) // they may write there
        table[i] = std::strncpy(static_cast<char*>(std::calloc(1, longest + 1)), words[i + 1], longest);
    try {
        std::snprintf(answer, size, "%d", flash(count, table));
    } catch (std::exception const& exception) {
        std::snprintf(answer, size, "7 Flasher exception %s", exception.what());
    } catch (...) {
        std::snprintf(answer, size, "7 Flasher unknown exception");
    }
    return nullptr;
}

// What the plug-in's own process does. The first one watches it, and is out of reach of what it does to signals.
void run(char** pluginAndArguments)
{
    prctl(PR_SET_PDEATHSIG, SIGKILL); // nothing would hold the lock any more
    close(STDIN_FILENO);              // a daemon that it leaves must not keep it
    open("/dev/null", O_RDWR);

    // The programs that the plug-in calls have the object manager's environment, without the way to the update's
    // libraries, which stands last.
    char** last = environ;
    while (last[1])
        ++last;
    *last = nullptr;

    // A signal that ends the object manager often reaches this process, too. The plug-in works on, as the object
    // manager waits for it, and has a thread of its own, as signals interrupt the first one.
    for (int const signal : {SIGHUP, SIGINT, SIGTERM})
        if (std::signal(signal, [](int) {}) == SIG_IGN)
            std::signal(signal, SIG_IGN); // by its programs, too
    pthread_t thread;
    if (pthread_create(&thread, nullptr, call, pluginAndArguments) == 0)
        pthread_join(thread, nullptr);
    kill(getppid(), answered);
}

// Waits until the plug-in's process ends, also when the object manager is killed: a device that is half written may be
// lost, and the last step of an update may be to restart the object manager. What hangs at the end of its libraries has
// a minute from the answer on, so that it doesn't hold up the next update.
void watch(pid_t plugin, sigset_t const& signals)
{
    for (siginfo_t signal = {}; waitpid(plugin, nullptr, WNOHANG) == 0; sigwaitinfo(&signals, &signal)) {
        if (signal.si_signo == answered)
            alarm(60);
        // Programs send signals to their group or parent, too.
        if (signal.si_signo == SIGALRM && signal.si_code == SI_KERNEL)
            kill(plugin, SIGKILL);
    }
}

} // namespace

int main(int, char** arguments)
{
    int const memory = std::atoi(arguments[1]);
    answer = static_cast<char*>(mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, memory, 0));
    close(memory);
    // What is printed to a closed stream would go to the first file that the plug-in opens.
    for (int stream = 0; stream < 3; ++stream)
        open("/dev/null", O_RDWR);
    closefrom(3); // a daemon that the plug-in leaves must not keep what the object manager has opened

    setsid(); // scripts end their process group, and whoever kills the object manager may kill its group
    std::signal(SIGCHLD, SIG_DFL); // or nobody could wait for programs
    sigset_t all, before;
    sigfillset(&all);
    sigprocmask(SIG_BLOCK, &all, &before);
    pid_t const plugin = fork();
    if (plugin < 0) {
        std::snprintf(answer, size, "Failed to start flasher: %s", std::strerror(errno));
    } else if (plugin > 0) {
        watch(plugin, all);
    } else {
        sigprocmask(SIG_SETMASK, &before, nullptr);
        run(arguments + 2);
    }
}

// usage: ZMVFlasher MEMORY PLUGIN ARGUMENT...
//
// Calls the flash plug-in of an update package in a separate process. A plug-in that crashes therefore doesn't crash
// the object manager. What a plug-in leaves behind in its process, such as loaded libraries or changed variables,
// doesn't affect the next update.
//
// MEMORY is the descriptor of 4096 bytes of shared memory, to which the answer is written. The answer is the number
// that the plug-in has returned. If the plug-in has thrown an exception, the answer is an error code, a space and a
// message. If the plug-in could not be called, the answer is only an error message.
//
// Standard input is the descriptor that locks the work folders. The plug-in runs in a child process. Only the parent
// process keeps the descriptor open until the child has ended.
//
// This program uses only functions that even old C++ libraries have, since a package may contain its own C++ library.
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
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr size_t answerSize = 4096;
char* answer;
int const answerSignal = SIGRTMAX; // sent by the child when the answer is complete

// Loads the plug-in, calls it and writes the answer.
void* callPlugin(void* pathAndArguments)
{
    auto* const* const pluginCommand = static_cast<char**>(pathAndArguments);
    auto* const library = dlopen(pluginCommand[0], RTLD_LAZY);
    auto* const flash = library ? reinterpret_cast<int (*)(int, char**)>(dlsym(library, "esxi_flash")) : nullptr;
    if (!flash) {
        std::snprintf(answer, answerSize, "%s FlashParcel: %s",
                      library ? "Failed to find flasher in" : "Failed to load", dlerror());
        return nullptr;
    }
    constexpr size_t maxLength = 127;
    int count = 0;
    while (pluginCommand[count + 1])
        ++count;
    // The array has at least eleven entries, because plug-ins may read that many even if there are fewer arguments.
    // Unused entries are null.
    static auto** const arguments = static_cast<char**>(std::calloc(count + 11, sizeof(char*)));
    // Each argument is copied to a buffer of the maximum length, since plug-ins may write to it.
    for (int i = 0; i < count; ++i)
        arguments[i] = std::strncpy(static_cast<char*>(std::calloc(1, maxLength + 1)), pluginCommand[i + 1], maxLength);
    try {
        std::snprintf(answer, answerSize, "%d", flash(count, arguments));
    } catch (std::exception const& exception) {
        std::snprintf(answer, answerSize, "7 Flasher exception %s", exception.what());
    } catch (...) {
        std::snprintf(answer, answerSize, "7 Flasher unknown exception");
    }
    return nullptr;
}

// Runs in the child process and calls the plug-in there. The plug-in may change signal handlers; this doesn't affect
// the parent process, which waits for the child.
void runPluginInChild(char** pathAndArguments)
{
    // If the parent process is killed, the child is killed, too. Only the parent keeps the work folders locked. Without
    // the lock, another update could start while the plug-in is still running.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    // Standard input is the descriptor that locks the work folders. Close this descriptor in the child. Otherwise, a
    // daemon that the plug-in starts would inherit it, and could keep the work folders locked after the update.
    close(STDIN_FILENO);
    open("/dev/null", O_RDWR);

    // Remove the last environment variable, the LD_LIBRARY_PATH with the package's libraries. Programs that the
    // plug-in starts must get the same environment as the object manager.
    char** last = environ;
    while (last[1])
        ++last;
    *last = nullptr;

    // Signals that end the object manager are often sent to this process, too. They must not end the plug-in, since the
    // object manager waits for the plug-in before it exits. Therefore, an empty handler is installed for these signals.
    // Signals that the object manager ignores stay ignored, also in programs that the plug-in starts.
    for (int const signal : {SIGHUP, SIGINT, SIGTERM})
        if (std::signal(signal, [](int) {}) == SIG_IGN)
            std::signal(signal, SIG_IGN);
    // Signals are delivered to the main thread and interrupt its system calls, so the plug-in runs on another thread.
    pthread_t thread;
    if (pthread_create(&thread, nullptr, callPlugin, pathAndArguments) == 0)
        pthread_join(thread, nullptr);
    kill(getppid(), answerSignal);
}

// Waits until the child process has ended, even if the object manager ends in the meantime. For example, the last step
// of an update may be to restart the object manager. The plug-in must not be interrupted, because a device may become
// unusable if only a part of its firmware has been written.
//
// Kills the child if it is still running one minute after the plug-in has returned. Otherwise, a library of the package
// that hangs in a destructor could block the next update.
void waitForOrKillChild(pid_t child, sigset_t const& signals)
{
    for (siginfo_t signal = {}; waitpid(child, nullptr, WNOHANG) == 0; sigwaitinfo(&signals, &signal)) {
        if (signal.si_signo == answerSignal)
            alarm(60);
        // The kernel sends SIGALRM when the minute is over. A SIGALRM from any other sender is ignored: programs
        // started by the plug-in may send one to their process group or parent.
        if (signal.si_signo == SIGALRM && signal.si_code == SI_KERNEL)
            kill(child, SIGKILL);
    }
}

} // namespace

int main(int, char** arguments)
{
    int const sharedMemory = std::atoi(arguments[1]);
    answer = static_cast<char*>(mmap(nullptr, answerSize, PROT_READ | PROT_WRITE, MAP_SHARED, sharedMemory, 0));
    close(sharedMemory);
    // Open "/dev/null" for each standard stream that is closed. Otherwise, the first file that the plug-in opens could
    // become standard output, and everything that is printed would be written to it.
    for (int stream = 0; stream < 3; ++stream)
        open("/dev/null", O_RDWR);
    // Close the files of the object manager and any extra descriptors from the loop above. Otherwise, a daemon that the
    // plug-in starts would keep them open.
    closefrom(3);

    // Create a new session with a new process group. Scripts of the plug-in may kill their process group, which
    // therefore must not contain the object manager. In turn, the plug-in continues if the object manager's process
    // group is killed.
    setsid();
    // OpenPegasus lets only root read the files that its processes create. An update must create normal files.
    umask(022);
    // If the object manager ignores SIGCHLD, this process has inherited that setting. Restore the default. Otherwise,
    // neither this process nor the plug-in could wait for child processes.
    std::signal(SIGCHLD, SIG_DFL);
    sigset_t allSignals, oldMask;
    sigfillset(&allSignals);
    sigprocmask(SIG_BLOCK, &allSignals, &oldMask);
    pid_t const child = fork();
    if (child < 0) {
        std::snprintf(answer, answerSize, "Failed to start flasher: %s", std::strerror(errno));
    } else if (child > 0) {
        waitForOrKillChild(child, allSignals);
    } else {
        sigprocmask(SIG_SETMASK, &oldMask, nullptr);
        runPluginInChild(arguments + 2);
    }
}

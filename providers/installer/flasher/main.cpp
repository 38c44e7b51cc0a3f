// ZMVFlasher PARENT MEMORY PLUGIN ARGUMENT...: calls the flash plug-in of an update in a process of its own. So no
// update meets what an earlier one has left behind, and one that crashes takes nobody along. PARENT is the process that
// waits for it. The descriptor MEMORY leads to a page for the answer: the plug-in's result, followed by what it has
// thrown, or why it wasn't called.
//
// It uses only what the oldest C++ library has, since an update may bring its own.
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
#include <unistd.h>

namespace {

constexpr size_t size = 4096;
char* answer;

void* call(void* pluginAndArguments)
{
    auto const* const* word = static_cast<char**>(pluginAndArguments);
    auto* const library = dlopen(*word, RTLD_LAZY);
    auto* const flash = library ? reinterpret_cast<int (*)(int, char**)>(dlsym(library, "esxi_flash")) : nullptr;
    if (!flash) {
        std::snprintf(answer, size, "%s FlashParcel: %s", library ? "Failed to find flasher in" : "Failed to load",
                      dlerror());
        return nullptr;
    }
    static char texts[11][128]; // there are never more; the plug-in may write there
    char* table[12] = {};
    int count = 0;
    for (; *++word; ++count)
        table[count] = std::strncpy(texts[count], *word, sizeof texts[0] - 1);
    try {
        std::snprintf(answer, size, "%d", flash(count, table));
    } catch (std::exception const& exception) {
        std::snprintf(answer, size, "7 Flasher exception %s", exception.what());
    } catch (...) {
        std::snprintf(answer, size, "7 Flasher unknown exception");
    }
    return nullptr;
}

} // namespace

int main(int, char** arguments)
{
    prctl(PR_SET_PDEATHSIG, SIGKILL);         // the next update must not run beside it
    if (getppid() != std::atoi(arguments[1])) // killed before that
        return 1;
    int const memory = std::atoi(arguments[2]);
    answer = static_cast<char*>(mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, memory, 0));
    close(memory);

    close(STDIN_FILENO); // what stands there is for the object manager
    // What is printed to a closed stream would go to the first file that the plug-in opens.
    for (int stream = 0; stream < 3; ++stream)
        open("/dev/null", O_RDWR);
    closefrom(3); // a daemon that the plug-in leaves must not keep what the object manager has opened

    // The programs that the plug-in calls have the object manager's environment, without the way to the update's
    // libraries, which stands last.
    char** last = environ;
    while (last[1])
        ++last;
    *last = nullptr;
    std::signal(SIGCHLD, SIG_DFL); // or it couldn't wait for them

    // A signal that ends the object manager often reaches this process, too. The plug-in works on, as the object
    // manager waits for it, and has a thread of its own, as signals interrupt the first one.
    for (int const signal : {SIGHUP, SIGINT, SIGTERM})
        if (std::signal(signal, [](int) {}) == SIG_IGN)
            std::signal(signal, SIG_IGN); // by its programs, too
    pthread_t thread;
    if (pthread_create(&thread, nullptr, call, arguments + 3) == 0)
        pthread_join(thread, nullptr);
}

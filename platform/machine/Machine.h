// The simulated server that feeds the stand-ins: one JSON document of facts, read live, and a folder that stands for
// the server's root. machines/README.md explains every field.
#pragma once

#include <nlohmann/json.hpp>

#include <filesystem>
#include <functional>
#include <list>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <shared_mutex>
#include <stdexcept>
#include <string>

namespace machine {

using Json = nlohmann::ordered_json;

// A description that can't be used, or a pointer that leads nowhere; the text says where, in one line.
class MachineError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
    MachineError(std::string const& place, std::exception const& cause);
};

// Throws MachineError, also for a text of more than 100 levels: who works on it may need as many calls within each
// other.
Json parse(std::string const& text);

class RootFolder;

// One server a process; until the first start one without any facts. Every operation may be called from any thread, and
// one that fails throws and leaves the server as it was.
class Machine {
public:
    static Machine& current();

    // Starts the server that the file describes. What it kept in the root folder at an earlier run (its files, the
    // BMC's memory) is there again; without a root it gets a fresh folder that goes with the process.
    void start(std::filesystem::path const& file, std::filesystem::path const& root = {});
    void start(Json facts, std::filesystem::path const& root = {});

    // Takes over what has changed in the description's file since it was read last; a changed fact is a change of
    // hardware. What was set meanwhile and did not change in the file stays. Whether the file had changed; one that
    // can't be used is a fault.
    bool followFile();

    std::filesystem::path root() const;

    // All facts as they are now. The next change makes others, so whoever derives something from them can see whether
    // it still holds.
    std::shared_ptr<Json const> facts() const;

    // The fact at a JSON pointer, null when there is none.
    Json get(std::string const& pointer) const;
    template <class T>
    T get(std::string const& pointer, T const& otherwise) const
    {
        auto const fact = get(pointer);
        try {
            return fact.is_null() ? otherwise : fact.template get<T>();
        } catch (Json::exception const& error) {
            throw MachineError(pointer, error);
        }
    }

    // Changes a fact; null removes it, a pointer that ends in "/-" appends to a list. The parent must exist.
    void set(std::string const& pointer, Json const& value);

    // While it lives, it is called after each change of a fact, by the thread that makes it.
    class Listener {
    public:
        explicit Listener(std::function<void()> onChange);
        ~Listener();
        Listener(Listener const&) = delete;
        Listener& operator=(Listener const&) = delete;

    private:
        friend class Machine;
        std::function<void()> const _onChange;
    };

    // The code with which a read shall fail, from "failures": by operation and what is read ("*": any).
    std::optional<int> failure(std::string const& operation, std::string const& what) const;

    // What made no sense to those who read it, one line each; those told since the last call.
    void tellFault(std::string const& text);
    std::set<std::string> takeFaults();

private:
    Machine();
    ~Machine();

    void begin(Json described, std::filesystem::path const& root);
    void apply(RootFolder& folder, Json const& described, Json facts);
    void tellMisspelt(Json const& facts);
    void tellListeners();

    mutable std::shared_mutex _mutex;
    std::shared_ptr<Json const> _facts;
    std::filesystem::path _file;
    std::string _text;            // of the file, when it was read last
    Json _described;              // the facts as the file had them then
    std::list<RootFolder> _roots; // the last one counts
    std::set<std::string> _faults;
    std::mutex _listening;
    std::list<Listener*> _listeners;
};

} // namespace machine

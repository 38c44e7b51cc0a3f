// The simulated server. It consists of a description, a JSON document from which the simulated hardware libraries
// return their data, and a folder that contains the server's files. machines/README.md explains every field of the
// description.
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

// Thrown for an invalid description, an invalid value or an invalid JSON pointer. The message is a single line.
class MachineError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
    // Makes a message that consists of the place of an error, such as a file or a field, and the cause.
    MachineError(std::string const& place, std::exception const& cause);
};

// Parses a JSON text. Throws MachineError if it is invalid, or if it has more than 100 levels of nesting, because
// functions that process it recursively could run out of stack.
Json parse(std::string const& text);

class RootFolder;

// There is one simulated server in each process. Until start() is called, its description is empty. All functions can
// be called from any thread. If a function throws, the server stays as it was.
class Machine {
public:
    static Machine& current();

    // Starts the server that a file describes. If `root` is given, the server stores its files and the data in its
    // management controllers in this folder, and uses the data that an earlier run has stored there. Otherwise, the
    // server uses a temporary folder, which is removed when the process ends.
    void start(std::filesystem::path const& file, std::filesystem::path const& root = {});
    void start(Json description, std::filesystem::path const& root = {});

    // If the file that describes the server has been edited since it was last read, applies the changes to the running
    // server. All other fields keep their values, even if setField() has changed them. Returns whether the file has
    // been edited. If the new content is invalid, takeErrors() returns the reason.
    bool reloadChangedFile();

    std::filesystem::path getRootFolder() const;

    // Returns the complete current description. A change doesn't modify this object, but creates a new one, so callers
    // can compare the pointers to find out whether anything has changed.
    std::shared_ptr<Json const> getDescription() const;

    // Returns the field at a JSON pointer. If the field doesn't exist, returns null or the default value.
    Json getField(std::string const& pointer) const;
    template <class T>
    T getField(std::string const& pointer, T const& defaultValue) const
    {
        auto const field = getField(pointer);
        try {
            return field.is_null() ? defaultValue : field.template get<T>();
        } catch (Json::exception const& error) {
            throw MachineError(pointer, error);
        }
    }

    // Changes a field. The value null removes the field. If the pointer ends in "/-", the value is appended to a list.
    // Throws MachineError if the object or list that contains the field doesn't exist.
    void setField(std::string const& pointer, Json const& value);

    // Calls a function after each change of the description, in the thread that makes the change.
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

    // Returns the error code with which an operation has to fail, or std::nullopt if no failure is simulated. The
    // section "failures" contains an error code for a single target, such as the name of a sensor, or for all targets
    // ("*").
    std::optional<int> getFailureCode(std::string const& operation, std::string const& target) const;

    // Records an error in the description, such as an invalid value. The text must be a single line.
    void reportError(std::string const& text);
    // Returns the errors that have been recorded since the last call.
    std::set<std::string> takeErrors();

private:
    Machine();
    ~Machine();

    void initialise(Json fileDescription, std::filesystem::path const& root);
    // Makes `newDescription` the current one, and updates the files in the folder.
    void applyDescription(RootFolder& folder, Json const& fileDescription, Json newDescription);
    void reportMisspeltFields(Json const& fields);
    void notifyListeners();

    mutable std::shared_mutex _mutex; // protects all members except _listeners, which has its own mutex
    std::shared_ptr<Json const> _description;
    std::filesystem::path _file;
    std::string _fileText;        // the content of _file when it was last read
    Json _fileDescription;        // the last valid description that was read, without changes by setField()
    std::list<RootFolder> _roots; // the last folder belongs to the current server, the others to earlier ones
    std::set<std::string> _errors;
    std::mutex _listenersMutex;
    std::list<Listener*> _listeners;
};

} // namespace machine

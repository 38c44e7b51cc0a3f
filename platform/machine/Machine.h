// The simulated server. It consists of a description and a folder. The description is a JSON document, from which the
// simulated hardware libraries take their data. The folder contains the server's files. machines/README.md explains
// every field of the description.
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

// Thrown if a description, a value or a JSON pointer is invalid, or if a file or folder can't be used. The message is a
// single line.
class MachineError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
    // Creates an error whose message consists of a place, such as the name of a file or a field, and the message of the
    // cause.
    MachineError(std::string const& place, std::exception const& cause);
};

// Parses a JSON text. Throws MachineError if the text is invalid. Also throws MachineError if the text has more than
// 100 levels of nesting, because recursive functions could run out of stack.
Json parse(std::string const& text);

class RootFolder;

// The simulated server of this process. Its description is empty until start() is called. All functions can be called
// from any thread. If a function throws an exception, the description stays as it was.
class Machine {
public:
    static Machine& current();

    // Starts the server that a file describes. `root` is the folder for the server's files and for the persistent data
    // of its management controllers. The server continues with the files and data that an earlier run has left in the
    // folder, except for files that the description contains. If `root` is empty, the server uses a temporary folder,
    // which is removed when the process ends.
    void start(std::filesystem::path const& file, std::filesystem::path const& root = {});
    void start(Json description, std::filesystem::path const& root = {});

    // Reads the file that describes the server again. If the file has changed, applies the changes to the running
    // server and returns true. Fields that haven't been changed in the file keep their current values, even if
    // setField() has changed them. If the new content is invalid, the server stays as it was, but this function still
    // returns true, and takeErrors() returns the reason. An empty file counts as unchanged.
    bool reloadChangedFile();

    std::filesystem::path getRootFolder() const;

    // Returns the complete current description. Each change of the description creates a new object. So callers can
    // compare the pointers to find out whether the description has changed.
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

    // Changes a field. The value null removes the field. If the pointer ends in "/-", appends the value to a list.
    // Throws MachineError if the object or list that should contain the field doesn't exist.
    void setField(std::string const& pointer, Json const& value);

    // Calls a function after each change by setField() or reloadChangedFile(), as long as the listener exists. The
    // function is called in the thread that makes the change.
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

    // Returns the error code that a simulated operation must return, or std::nullopt if the operation must not fail.
    // The code is in the section "failures" of the description, either for a certain target, such as the name of a
    // sensor, or for all targets ("*").
    std::optional<int> getFailureCode(std::string const& operation, std::string const& target) const;

    // Stores an error for takeErrors(), for example that a field of the description has an invalid value. The text must
    // be a single line.
    void reportError(std::string const& text);
    // Returns the errors that have been stored since the last call of this function.
    std::set<std::string> takeErrors();

private:
    Machine();
    ~Machine();

    void initialise(Json fileDescription, std::filesystem::path const& root);
    // Replaces the current description by `newDescription`, and updates the files in the folder. `fileDescription` is
    // the description without the changes by setField(). Unless the folder is temporary, also saves the persistent data
    // of both descriptions. With the data of `fileDescription`, the next run finds the fields that a user has edited in
    // the meantime.
    void applyDescription(RootFolder& folder, Json const& fileDescription, Json newDescription);
    void reportMisspeltFields(Json const& fields);
    void notifyListeners();

    mutable std::shared_mutex _mutex; // protects all members except _listeners, which has its own mutex
    std::shared_ptr<Json const> _description;
    std::filesystem::path _file;
    std::string _fileText; // the content of _file when it was last read
    Json _fileDescription; // the last valid description that was read, without changes by setField()
    // Each call of start() adds the folder of a new server. The last folder belongs to the current server. The other
    // folders are kept until the process ends.
    std::list<RootFolder> _roots;
    std::set<std::string> _errors;
    std::mutex _listenersMutex;
    std::list<Listener*> _listeners;
};

} // namespace machine

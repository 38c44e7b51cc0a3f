#include "Machine.h"

#include "DmiTables.h"
#include "NetworkFiles.h"
#include "PciFiles.h"
#include "RootFolder.h"
#include "Spelling.h"

#include <fstream>
#include <mutex>
#include <sstream>

namespace fs = std::filesystem;

namespace machine {

namespace {

using Pointer = Json::json_pointer;

// The fields whose values the management controllers keep when the server restarts. These values are stored in the file
// persistentDataFile.
char const* const persistentFields[] = {"/bmc/variables", "/bmc/log", "/bmc/leds", "/mp/hostName"};
std::string const persistentDataFile = ".bmc-memory.json";

// Returns the message of an error. Removes the name of the exception from messages of the JSON library.
std::string getErrorText(std::exception const& error)
{
    std::string const text = error.what();
    return text.starts_with("[json.exception") ? text.substr(text.find("] ") + 2) : text;
}

// Returns an empty text if the file can't be read.
std::string readText(fs::path const& file)
{
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    return std::move(text).str();
}

Json parse(std::string const& text, fs::path const& file)
{
    try {
        return machine::parse(text);
    } catch (MachineError const& error) {
        throw MachineError(file.string(), error);
    }
}

Pointer toPointer(std::string const& text)
{
    try {
        return Pointer(text);
    } catch (Json::exception const& error) {
        throw MachineError(text, error);
    }
}

// Returns the field at a JSON pointer, or null if there is no such field.
Json findField(Json const& description, Pointer const& pointer)
{
    return description.contains(pointer) ? description.at(pointer) : Json();
}

// Changes or adds a field, or removes it if the value is null.
void changeField(Json& description, Pointer const& pointer, Json const& value)
{
    auto const path = pointer.to_string();
    auto const parent = pointer.parent_pointer();
    if (!findField(description, parent).is_structured())
        throw MachineError(path + ": there is no object or list at " + parent.to_string());
    auto const* const operation = value.is_null() ? "remove" : description.contains(pointer) ? "replace" : "add";
    try {
        description.patch_inplace(Json::array({{{"op", operation}, {"path", path}, {"value", value}}}));
    } catch (Json::exception const& error) {
        throw MachineError(path, error);
    }
}

void applyChanges(Json& target, Json const& oldVersion, Json const& newVersion);

void applyObjectChanges(Json& target, Json const& oldVersion, Json const& newVersion)
{
    for (auto const& [name, value] : oldVersion.items())
        if (!newVersion.contains(name))
            target.erase(name);
    for (auto const& [name, value] : newVersion.items())
        if (auto const oldValue = oldVersion.value(name, Json()); oldValue != value)
            applyChanges(target[name], oldValue, value);
}

void applyListChanges(Json& target, Json const& oldVersion, Json const& newVersion)
{
    for (size_t i = newVersion.size(); i < oldVersion.size() && newVersion.size() < target.size(); ++i)
        target.erase(newVersion.size());
    for (size_t i = 0; i < newVersion.size(); ++i)
        if (i >= oldVersion.size() || (oldVersion[i] != newVersion[i] && i >= target.size()))
            target.push_back(newVersion[i]);
        else if (oldVersion[i] != newVersion[i])
            applyChanges(target[i], oldVersion[i], newVersion[i]);
}

// Applies the differences between two versions of a server's description to `target`. Values that are equal in both
// versions stay unchanged in `target`.
void applyChanges(Json& target, Json const& oldVersion, Json const& newVersion)
{
    if (target.is_object() && oldVersion.is_object() && newVersion.is_object())
        applyObjectChanges(target, oldVersion, newVersion);
    else if (target.is_array() && oldVersion.is_array() && newVersion.is_array())
        applyListChanges(target, oldVersion, newVersion);
    else
        target = newVersion;
}

// Returns a copy of the description that contains only the persistentFields.
Json getPersistentData(Json const& description)
{
    auto data = Json::object();
    for (auto const* field : persistentFields)
        if (Pointer const pointer(field); description.contains(pointer))
            data[pointer] = description.at(pointer);
    return data;
}

// Returns the description with the values that the persistentFields had at the end of an earlier run. These values are
// read from the file. If the file doesn't exist, returns the description unchanged. If a user has edited one of the
// fields in the description since the earlier run, the edited value is used.
Json restorePersistentData(Json description, fs::path const& file)
{
    if (!fs::exists(file))
        return description;
    auto const savedData = parse(readText(file), file);
    auto data = savedData.value("now", Json::object());
    applyChanges(data, savedData.value("described", Json::object()), getPersistentData(description));
    for (auto const* field : persistentFields)
        if (Pointer const pointer(field); data.contains(pointer))
            description[pointer] = data.at(pointer);
    return description;
}

// Returns the contents of all files that depend on the description of the server.
Files makeFiles(Json const& description)
{
    Files files;
    if (auto const smbios = findField(description, Pointer("/smbios")); !smbios.is_null()) {
        auto const tables = makeDmiTables(smbios);
        files["/sys/firmware/dmi/tables/smbios_entry_point"] = tables.entryPoint;
        files["/sys/firmware/dmi/tables/DMI"] = tables.structures;
    }
    if (auto const pci = findField(description, Pointer("/pci")); !pci.is_null())
        files.merge(makePciFiles(pci));
    if (auto const interfaces = findField(description, Pointer("/host/interfaces")); !interfaces.is_null())
        files.merge(makeNetworkFiles(interfaces));
    auto const plainFiles = findField(description, Pointer("/host/files"));
    for (auto const& [name, content] : plainFiles.items())
        files[name] = content.get<std::string>();
    return files;
}

} // namespace

MachineError::MachineError(std::string const& place, std::exception const& cause)
    : std::runtime_error(place + ": " + getErrorText(cause))
{
}

Json parse(std::string const& text)
{
    try {
        return Json::parse(text, [](int depth, auto, auto&) {
            if (depth > 100)
                throw MachineError("more than 100 levels");
            return true;
        });
    } catch (Json::exception const& error) {
        throw MachineError(getErrorText(error));
    }
}

Machine& Machine::current()
{
    static Machine machine;
    return machine;
}

Machine::Machine()
{
    start(Json::object());
}

Machine::~Machine() = default;

void Machine::start(fs::path const& file, fs::path const& root)
{
    std::unique_lock const lock(_mutex);
    auto text = readText(file);
    if (text.empty())
        throw MachineError(file.string() + ": can't be read, or is empty");
    initialise(parse(text, file), root);
    _file = fs::absolute(file);
    _fileText = std::move(text);
    reportMisspeltFields(_fileDescription);
}

void Machine::start(Json description, fs::path const& root)
{
    std::unique_lock const lock(_mutex);
    initialise(std::move(description), root);
    _file.clear();
}

void Machine::initialise(Json fileDescription, fs::path const& root)
{
    std::list<RootFolder> newRoot;
    auto& folder = newRoot.emplace_back(root);
    auto description = restorePersistentData(fileDescription, folder.path() / persistentDataFile);
    applyDescription(folder, fileDescription, std::move(description));
    _fileDescription = std::move(fileDescription);
    _roots.splice(_roots.end(), newRoot);
    _errors.clear();
}

void Machine::applyDescription(RootFolder& folder, Json const& fileDescription, Json newDescription)
{
    if (!fileDescription.is_object())
        throw MachineError("a server's description is one JSON object");
    newDescription.emplace("failures", Json::object());
    auto files = makeFiles(newDescription);
    if (!folder.isTemporary())
        files["/" + persistentDataFile] =
            Json{{"described", getPersistentData(fileDescription)}, {"now", getPersistentData(newDescription)}}.dump(4);
    folder.updateFiles(std::move(files));
    _description = std::make_shared<Json const>(std::move(newDescription));
}

bool Machine::reloadChangedFile()
{
    std::unique_lock lock(_mutex);
    auto text = readText(_file);
    // Ignore an empty file, because some editors empty the file before they write its new content.
    if (text.empty() || text == _fileText)
        return false;
    _fileText = std::move(text);
    try {
        auto fileDescription = parse(_fileText, _file);
        auto newDescription = *_description;
        applyChanges(newDescription, _fileDescription, fileDescription);
        applyDescription(_roots.back(), fileDescription, std::move(newDescription));
        _fileDescription = std::move(fileDescription);
        reportMisspeltFields(_fileDescription);
    } catch (std::exception const& error) {
        _errors.insert(error.what());
    }
    lock.unlock();
    notifyListeners();
    return true;
}

void Machine::reportMisspeltFields(Json const& fields)
{
    for (auto const& pointer : findMisspeltFields(fields))
        _errors.insert(pointer + ": there is no such field in machines/README.md");
}

fs::path Machine::getRootFolder() const
{
    std::shared_lock const lock(_mutex);
    return _roots.back().path();
}

std::shared_ptr<Json const> Machine::getDescription() const
{
    std::shared_lock const lock(_mutex);
    return _description;
}

Json Machine::getField(std::string const& pointer) const
{
    return findField(*getDescription(), toPointer(pointer));
}

void Machine::setField(std::string const& pointer, Json const& value)
{
    auto const parsedPointer = toPointer(pointer);
    std::unique_lock lock(_mutex);
    auto newDescription = *_description;
    changeField(newDescription, parsedPointer, value);
    applyDescription(_roots.back(), _fileDescription, std::move(newDescription));
    // Check the spelling of all names in the pointer and in the new value. For this check, make a description that
    // contains only the new value.
    auto changedFields = value;
    for (auto parent = parsedPointer; !parent.empty(); parent.pop_back())
        changedFields = Json::object({{parent.back(), changedFields}});
    reportMisspeltFields(changedFields);
    lock.unlock();
    notifyListeners();
}

void Machine::notifyListeners()
{
    std::lock_guard const lock(_listenersMutex);
    for (auto const* listener : _listeners)
        listener->_onChange();
}

Machine::Listener::Listener(std::function<void()> onChange) : _onChange(std::move(onChange))
{
    auto& machine = current();
    std::lock_guard const lock(machine._listenersMutex);
    machine._listeners.push_back(this);
}

Machine::Listener::~Listener()
{
    auto& machine = current();
    std::lock_guard const lock(machine._listenersMutex);
    machine._listeners.remove(this);
}

std::optional<int> Machine::getFailureCode(std::string const& operation, std::string const& target) const
{
    auto const failures = Pointer("/failures") / operation;
    auto const description = getDescription();
    for (auto const& name : {target, std::string("*")})
        if (auto const code = findField(*description, failures / name); !code.is_null())
            return code.get<int>();
    return std::nullopt;
}

void Machine::reportError(std::string const& text)
{
    std::unique_lock const lock(_mutex);
    _errors.insert(text);
}

std::set<std::string> Machine::takeErrors()
{
    std::unique_lock const lock(_mutex);
    return std::exchange(_errors, {});
}

} // namespace machine

#include "Machine.h"

#include "DmiTables.h"
#include "NetworkFiles.h"
#include "PciFiles.h"
#include "RootFolder.h"
#include "Spelling.h"

#include <fstream>
#include <mutex>

namespace fs = std::filesystem;

namespace machine {

namespace {

using Pointer = Json::json_pointer;

// The fields that the management controllers keep when the server restarts.
char const* const persistentFields[] = {"/bmc/variables", "/bmc/log", "/bmc/leds", "/mp/hostName"};
std::string const memoryFile = ".bmc-memory.json";

std::string getReason(std::exception const& error)
{
    std::string const text = error.what();
    return text.starts_with("[json.exception") ? text.substr(text.find("] ") + 2) : text;
}

// Returns an empty text if the file can't be read.
std::string readText(fs::path const& file)
{
    std::error_code ignored;
    if (std::ifstream stream(file); stream && !fs::is_directory(file, ignored))
        return {std::istreambuf_iterator<char>(stream), {}};
    return {};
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

// Returns null if there is no such field.
Json find(Json const& fields, Pointer const& position)
{
    return fields.contains(position) ? fields.at(position) : Json();
}

void assign(Json& fields, Pointer const& place, Json const& value)
{
    auto const name = place.to_string();
    if (!find(fields, place.parent_pointer()).is_structured())
        throw MachineError(name + ": there is nothing to hold it");
    auto const* const operation = value.is_null() ? "remove" : fields.contains(place) ? "replace" : "add";
    try {
        fields.patch_inplace(Json::array({{{"op", operation}, {"path", name}, {"value", value}}}));
    } catch (Json::exception const& error) {
        throw MachineError(name, error);
    }
}

void applyChanges(Json& target, Json const& before, Json const& after);

void applyObjectChanges(Json& target, Json const& before, Json const& after)
{
    for (auto const& [name, value] : before.items())
        if (!after.contains(name))
            target.erase(name);
    for (auto const& [name, value] : after.items())
        if (auto const oldValue = before.value(name, Json()); oldValue != value)
            applyChanges(target[name], oldValue, value);
}

void applyListChanges(Json& target, Json const& before, Json const& after)
{
    for (size_t i = after.size(); i < before.size() && after.size() < target.size(); ++i)
        target.erase(after.size());
    for (size_t i = 0; i < after.size(); ++i)
        if (i >= before.size() || (before[i] != after[i] && i >= target.size()))
            target.push_back(after[i]);
        else if (before[i] != after[i])
            applyChanges(target[i], before[i], after[i]);
}

// Applies the differences between two versions of a description to a third one. Everything that is equal in both
// versions stays unchanged in the target.
void applyChanges(Json& target, Json const& before, Json const& after)
{
    if (target.is_object() && before.is_object() && after.is_object())
        applyObjectChanges(target, before, after);
    else if (target.is_array() && before.is_array() && after.is_array())
        applyListChanges(target, before, after);
    else
        target = after;
}

// Returns the part of a description that the management controllers keep when the server restarts.
Json getMemory(Json const& description)
{
    auto memory = Json::object();
    for (auto const* pointer : persistentFields)
        if (Pointer const position(pointer); description.contains(position))
            memory[position] = description.at(position);
    return memory;
}

// Returns the description with the data that the management controllers have kept from an earlier run.
Json restoreMemory(Json description, fs::path const& file)
{
    if (!fs::exists(file))
        return description;
    auto const savedMemory = parse(readText(file), file);
    auto memory = savedMemory.value("now", Json::object());
    applyChanges(memory, savedMemory.value("described", Json::object()), getMemory(description));
    for (auto const* pointer : persistentFields)
        if (Pointer const position(pointer); memory.contains(position))
            description[position] = memory.at(position);
    return description;
}

Files makeFiles(Json const& fields)
{
    Files files;
    if (auto const smbios = find(fields, Pointer("/smbios")); !smbios.is_null()) {
        auto const tables = makeDmiTables(smbios);
        files["/sys/firmware/dmi/tables/smbios_entry_point"] = tables.entryPoint;
        files["/sys/firmware/dmi/tables/DMI"] = tables.structures;
    }
    if (auto const pci = find(fields, Pointer("/pci")); !pci.is_null())
        files.merge(makePciFiles(pci));
    if (auto const interfaces = find(fields, Pointer("/host/interfaces")); !interfaces.is_null())
        files.merge(makeNetworkFiles(interfaces));
    auto const plainFiles = find(fields, Pointer("/host/files"));
    for (auto const& [name, content] : plainFiles.items())
        files[name] = content.get<std::string>();
    return files;
}

} // namespace

MachineError::MachineError(std::string const& place, std::exception const& cause)
    : std::runtime_error(place + ": " + getReason(cause))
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
        throw MachineError(getReason(error));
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

void Machine::initialise(Json newDescription, fs::path const& root)
{
    std::list<RootFolder> newRoots;
    auto& folder = newRoots.emplace_back(root);
    auto description = restoreMemory(newDescription, folder.path() / memoryFile);
    apply(folder, newDescription, std::move(description));
    _fileDescription = std::move(newDescription);
    _roots.splice(_roots.end(), newRoots);
    _errors.clear();
}

void Machine::apply(RootFolder& folder, Json const& fileDescription, Json newDescription)
{
    if (!fileDescription.is_object())
        throw MachineError("a server's description is one JSON object");
    newDescription.emplace("failures", Json::object());
    auto files = makeFiles(newDescription);
    if (!folder.isTemporary())
        files["/" + memoryFile] =
            Json{{"described", getMemory(fileDescription)}, {"now", getMemory(newDescription)}}.dump(4);
    folder.update(std::move(files));
    _description = std::make_shared<Json const>(std::move(newDescription));
}

bool Machine::reloadChangedFile()
{
    std::unique_lock lock(_mutex);
    auto text = readText(_file);
    // Some editors empty the file before they write its new content.
    if (text.empty() || text == _fileText)
        return false;
    _fileText = std::move(text);
    try {
        auto fileDescription = parse(_fileText, _file);
        auto newDescription = *_description;
        applyChanges(newDescription, _fileDescription, fileDescription);
        apply(_roots.back(), fileDescription, std::move(newDescription));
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
    return find(*getDescription(), toPointer(pointer));
}

void Machine::setField(std::string const& pointer, Json const& value)
{
    auto const position = toPointer(pointer);
    std::unique_lock lock(_mutex);
    auto newDescription = *_description;
    assign(newDescription, position, value);
    apply(_roots.back(), _fileDescription, std::move(newDescription));
    // Check the spelling of the new value together with the names of the objects that contain it.
    auto changedFields = value;
    for (auto parent = position; !parent.empty(); parent.pop_back())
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
    auto const place = Pointer("/failures") / operation;
    auto const now = getDescription();
    for (auto const& name : {target, std::string("*")})
        if (auto const code = find(*now, place / name); !code.is_null())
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

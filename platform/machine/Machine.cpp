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

// What the system keeps in the management controllers.
char const* const remembered[] = {"/bmc/variables", "/bmc/log", "/bmc/leds", "/mp/hostName"};
std::string const memoryFile = ".bmc-memory.json";

std::string reason(std::exception const& error)
{
    std::string const text = error.what();
    return text.starts_with("[json.exception") ? text.substr(text.find("] ") + 2) : text;
}

// Empty for a file that can't be read.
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

Json find(Json const& facts, Pointer const& place)
{
    return facts.contains(place) ? facts.at(place) : Json();
}

void assign(Json& facts, Pointer const& place, Json const& value)
{
    auto const name = place.to_string();
    if (!find(facts, place.parent_pointer()).is_structured())
        throw MachineError(name + ": there is nothing to hold it");
    auto const* const operation = value.is_null() ? "remove" : facts.contains(place) ? "replace" : "add";
    try {
        facts.patch_inplace(Json::array({{{"op", operation}, {"path", name}, {"value", value}}}));
    } catch (Json::exception const& error) {
        throw MachineError(name, error);
    }
}

void follow(Json& facts, Json const& before, Json const& after);

void followObject(Json& facts, Json const& before, Json const& after)
{
    for (auto const& [name, fact] : before.items())
        if (!after.contains(name))
            facts.erase(name);
    for (auto const& [name, fact] : after.items())
        if (auto const old = before.value(name, Json()); old != fact)
            follow(facts[name], old, fact);
}

void followList(Json& facts, Json const& before, Json const& after)
{
    for (size_t i = after.size(); i < before.size() && after.size() < facts.size(); ++i)
        facts.erase(after.size());
    for (size_t i = 0; i < after.size(); ++i)
        if (i >= before.size() || (before[i] != after[i] && i >= facts.size()))
            facts.push_back(after[i]);
        else if (before[i] != after[i])
            follow(facts[i], before[i], after[i]);
}

// Takes over what changed from one description to the next; the rest of the running facts stays.
void follow(Json& facts, Json const& before, Json const& after)
{
    if (facts.is_object() && before.is_object() && after.is_object())
        followObject(facts, before, after);
    else if (facts.is_array() && before.is_array() && after.is_array())
        followList(facts, before, after);
    else
        facts = after;
}

Json kept(Json const& facts)
{
    auto part = Json::object();
    for (auto const* name : remembered)
        if (Pointer const place(name); facts.contains(place))
            part[place] = facts.at(place);
    return part;
}

// The description with what the controllers kept from an earlier run.
Json recall(Json described, fs::path const& file)
{
    if (!fs::exists(file))
        return described;
    auto const memory = parse(readText(file), file);
    auto now = memory.value("now", Json::object());
    follow(now, memory.value("described", Json::object()), kept(described));
    for (auto const* name : remembered)
        if (Pointer const place(name); now.contains(place))
            described[place] = now.at(place);
    return described;
}

Files makeFiles(Json const& facts)
{
    Files files;
    if (auto const smbios = find(facts, Pointer("/smbios")); !smbios.is_null()) {
        auto const tables = makeDmiTables(smbios);
        files["/sys/firmware/dmi/tables/smbios_entry_point"] = tables.entryPoint;
        files["/sys/firmware/dmi/tables/DMI"] = tables.structures;
    }
    if (auto const pci = find(facts, Pointer("/pci")); !pci.is_null())
        files.merge(makePciFiles(pci));
    if (auto const interfaces = find(facts, Pointer("/host/interfaces")); !interfaces.is_null())
        files.merge(makeNetworkFiles(interfaces));
    auto const plainFiles = find(facts, Pointer("/host/files"));
    for (auto const& [name, content] : plainFiles.items())
        files[name] = content.get<std::string>();
    return files;
}

} // namespace

MachineError::MachineError(std::string const& place, std::exception const& cause)
    : std::runtime_error(place + ": " + reason(cause))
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
        throw MachineError(reason(error));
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
    begin(parse(text, file), root);
    _file = fs::absolute(file);
    _text = std::move(text);
    tellMisspelt(_described);
}

void Machine::start(Json facts, fs::path const& root)
{
    std::unique_lock const lock(_mutex);
    begin(std::move(facts), root);
    _file.clear();
}

void Machine::begin(Json described, fs::path const& root)
{
    std::list<RootFolder> next;
    auto& folder = next.emplace_back(root);
    auto facts = recall(described, folder.path() / memoryFile);
    apply(folder, described, std::move(facts));
    _described = std::move(described);
    _roots.splice(_roots.end(), next);
    _faults.clear();
}

void Machine::apply(RootFolder& folder, Json const& described, Json facts)
{
    if (!described.is_object())
        throw MachineError("a server's description is one JSON object");
    facts.emplace("failures", Json::object());
    auto files = makeFiles(facts);
    if (!folder.isTemporary()) // there is a next run
        files["/" + memoryFile] = Json{{"described", kept(described)}, {"now", kept(facts)}}.dump(4);
    folder.update(std::move(files));
    _facts = std::make_shared<Json const>(std::move(facts));
}

bool Machine::followFile()
{
    std::unique_lock lock(_mutex);
    auto text = readText(_file);
    // It is empty while an editor is at it.
    if (text.empty() || text == _text)
        return false;
    _text = std::move(text);
    try {
        auto described = parse(_text, _file);
        auto facts = *_facts;
        follow(facts, _described, described);
        apply(_roots.back(), described, std::move(facts));
        _described = std::move(described);
        tellMisspelt(_described);
    } catch (std::exception const& error) {
        _faults.insert(error.what());
    }
    lock.unlock();
    tellListeners();
    return true;
}

void Machine::tellMisspelt(Json const& facts)
{
    for (auto const& place : misspeltFacts(facts))
        _faults.insert(place + ": machines/README.md knows no such fact");
}

fs::path Machine::root() const
{
    std::shared_lock const lock(_mutex);
    return _roots.back().path();
}

std::shared_ptr<Json const> Machine::facts() const
{
    std::shared_lock const lock(_mutex);
    return _facts;
}

Json Machine::get(std::string const& pointer) const
{
    return find(*facts(), toPointer(pointer));
}

void Machine::set(std::string const& pointer, Json const& value)
{
    auto const place = toPointer(pointer);
    std::unique_lock lock(_mutex);
    auto facts = *_facts;
    assign(facts, place, value);
    apply(_roots.back(), _described, std::move(facts));
    auto news = value;
    for (auto rest = place; !rest.empty(); rest.pop_back())
        news = Json::object({{rest.back(), news}});
    tellMisspelt(news);
    lock.unlock();
    tellListeners();
}

void Machine::tellListeners()
{
    std::lock_guard const lock(_listening);
    for (auto const* listener : _listeners)
        listener->_onChange();
}

Machine::Listener::Listener(std::function<void()> onChange) : _onChange(std::move(onChange))
{
    auto& machine = current();
    std::lock_guard const lock(machine._listening);
    machine._listeners.push_back(this);
}

Machine::Listener::~Listener()
{
    auto& machine = current();
    std::lock_guard const lock(machine._listening);
    machine._listeners.remove(this);
}

std::optional<int> Machine::failure(std::string const& operation, std::string const& what) const
{
    auto const place = Pointer("/failures") / operation;
    auto const now = facts();
    for (auto const& name : {what, std::string("*")})
        if (auto const code = find(*now, place / name); !code.is_null())
            return code.get<int>();
    return std::nullopt;
}

void Machine::tellFault(std::string const& text)
{
    std::unique_lock const lock(_mutex);
    _faults.insert(text);
}

std::set<std::string> Machine::takeFaults()
{
    std::unique_lock const lock(_mutex);
    return std::exchange(_faults, {});
}

} // namespace machine

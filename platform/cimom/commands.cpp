#include "commands.h"

#include "overview.h"
#include "text.h"

#include <Clock.h>
#include <Machine.h>

#include <algorithm>
#include <chrono>
#include <iomanip>
#include <set>
#include <sstream>
#include <thread>

namespace cimom {

using machine::Json;
using machine::Machine;

namespace {

// What stands between quotes; within double ones a backslash takes the meaning from the next quote or backslash. What
// is kept stays as it is, quotes included.
std::string quotedPart(std::istream& line, char quote, bool kept)
{
    std::string part(kept, quote);
    for (char character = 0; line.get(character); part += character) {
        if (character == quote)
            return kept ? part + quote : part;
        bool const escapes = quote == '"' && character == '\\' && (line.peek() == '"' || line.peek() == '\\');
        if (escapes && kept)
            part += character;
        if (escapes)
            line.get(character);
    }
    throw std::invalid_argument("a quote is not closed");
}

// A word from its first character to the blank behind it.
std::string takeWord(std::istream& line)
{
    std::string word;
    for (char character = 0; line.get(character) && !std::isspace(character);) {
        if (character == '\\') {
            line.get(character);
        } else if (character == '"' || character == '\'') {
            bool const kept = character == '"' && !word.empty();
            word += quotedPart(line, character, kept);
            continue;
        }
        word += character;
    }
    return word;
}

std::vector<std::string> wordsOf(std::string const& line)
{
    std::vector<std::string> words;
    std::istringstream rest(line);
    while (!(rest >> std::ws).eof() && rest.peek() != '#')
        words.push_back(takeWord(rest));
    return words;
}

std::optional<Json> readJson(std::string const& text)
{
    try {
        return machine::parse(text);
    } catch (machine::MachineError const&) {
        return std::nullopt;
    }
}

// A value is JSON, or a text as it stands.
Value readValue(std::string const& type, std::string const& text)
{
    auto const value = readJson(text);
    bool const isText = type == "string" || type == "datetime" || type == "reference";
    return toValue(type, value && (!isText || value->is_string()) ? *value : Json(text));
}

void addNamedValue(Members& members, std::string const& word)
{
    auto const equals = word.find('=');
    auto const colon = word.find(':', equals);
    if (colon == word.npos)
        throw std::invalid_argument(word + " is not of the form NAME=TYPE:VALUE");
    members.set(word.substr(0, equals), readValue(word.substr(equals + 1, colon - equals - 1), word.substr(colon + 1)));
}

// A few properties of an instance, for a reader who wants no more.
std::string facts(Instance const& instance, std::initializer_list<char const*> properties)
{
    auto text = instance.path.className.text + "\n";
    for (auto const* name : properties)
        if (auto const* value = instance.properties.find(name))
            text += "    " + std::string(name) + " = " + toMof(*value) + "\n";
    return text;
}

ObjectPath const subscriptionPath("root/interop", "CIM_IndicationSubscription");

// One command with what it works on.
class Command {
public:
    Command(ObjectManager& manager, std::vector<std::string> words, std::ostream& out, std::ostream& errors)
        : _manager(manager), _words(std::move(words)), _out(out), _errors(errors)
    {
    }

    bool run();

    void enumerate() { print(_manager.enumerateInstances(_context, {_nameSpace, _words[1]})); }
    void names() { print(_manager.enumerateInstanceNames(_context, {_nameSpace, _words[1]})); }
    void get() { _out << toMof(_manager.getInstance(_context, instancePath())); }
    void associators() { associated(&CMPIAssociationMIFT::associators, nullptr, nullptr, nullptr, nullptr); }
    void associatorNames() { associated(&CMPIAssociationMIFT::associatorNames, nullptr, nullptr, nullptr); }
    void references() { associated(&CMPIAssociationMIFT::references, nullptr, nullptr); }
    void referenceNames() { associated(&CMPIAssociationMIFT::referenceNames, nullptr); }
    void invoke();
    void modify();
    void subscribe();
    void pass();
    void set();
    void wait();
    void show();
    void alerts();
    void runExecutive();

private:
    void takeOption(char const* name, std::string& value);
    ObjectPath path() const;
    ObjectPath instancePath() const;
    void print(Answers const& answers);
    void fail(CimError const& error);
    void fail(std::string const& reason);

    template <class Request, class... Arguments>
    void associated(Request request, Arguments... arguments)
    {
        auto const of = instancePath();
        auto const* associationClass = _words.size() > 2 ? _words[2].c_str() : nullptr;
        auto const answers = _manager.associated(request, _context, of, associationClass, arguments...);
        print(answers);
        if (answers.objects.empty() && answers.failures.empty())
            _manager.getInstance(_context, of); // which tells when there is none
    }

    ObjectManager& _manager;
    std::vector<std::string> _words;
    std::ostream& _out;
    std::ostream& _errors;
    Context _context;
    std::string _nameSpace = "root/vrt";
    bool _failed = false;
};

struct Syntax {
    std::string_view name;
    char const* arguments;
    size_t least;
    size_t most;
    void (Command::*run)();
    char const* help;
};

constexpr size_t any = SIZE_MAX;

constexpr Syntax commands[] = {
    {"enumerate", "CLASS", 1, 1, &Command::enumerate, "the instances of a class and its subclasses"},
    {"names", "CLASS", 1, 1, &Command::names, "their object paths"},
    {"get", "PATH", 1, 1, &Command::get, "one instance"},
    {"associators", "PATH [ASSOCIATION-CLASS]", 1, 2, &Command::associators, "the instances associated with one"},
    {"associatornames", "PATH [ASSOCIATION-CLASS]", 1, 2, &Command::associatorNames, "their object paths"},
    {"references", "PATH [ASSOCIATION-CLASS]", 1, 2, &Command::references,
     "the associations that refer to an instance"},
    {"referencenames", "PATH [ASSOCIATION-CLASS]", 1, 2, &Command::referenceNames, "their object paths"},
    {"invoke", "PATH METHOD [NAME=TYPE:VALUE ...]", 2, any, &Command::invoke,
     "a method; TYPE as in MOF: string, uint16, string[] ..."},
    {"modify", "PATH NAME=TYPE:VALUE ...", 2, any, &Command::modify, "properties of an instance"},
    {"subscribe", "", 0, 0, &Command::subscribe, "has all alerts sent and kept"},
    {"pass", "[PROVIDER-NAME]", 0, 1, &Command::pass, "one \"PerformWork\" of one worker, or of each in turn"},
    {"set", "POINTER JSON", 2, 2, &Command::set, "a fact of the running machine, by JSON pointer"},
    {"wait", "SECONDS", 1, 1, &Command::wait, "moves the server's time on, and lets happen what falls due meanwhile"},
    {"show", "POINTER", 1, 1, &Command::show, "the fact"},
    {"alerts", "", 0, 0, &Command::alerts, "indications delivered since the last look"},
    {"run", "[SECONDS]", 0, 1, &Command::runExecutive,
     "the executive at work: overview first, then each alert as it comes"},
};

bool Command::run()
{
    try {
        Machine::current().reloadChangedFile();
        takeOption("--namespace", _nameSpace);
        if (!_manager.hasNameSpace(_nameSpace))
            throw CimError(CMPI_RC_ERR_INVALID_NAMESPACE, _nameSpace);
        auto user = _context.entries.text("CMPIPrincipal");
        takeOption("--user", user);
        _context.entries.set("CMPIPrincipal", user);
        auto const name = _words.empty() ? "" : _words[0];
        auto const* const command = std::ranges::find(commands, name, &Syntax::name);
        if (command == std::end(commands))
            throw std::invalid_argument("no command \"" + name + '"');
        if (_words.size() - 1 < command->least || _words.size() - 1 > command->most)
            throw std::invalid_argument("usage: " + name + " " + command->arguments);
        (this->*command->run)();
    } catch (CimError const& error) {
        fail(error);
    } catch (std::exception const& error) {
        fail(std::string("error: ") + error.what());
    }
    for (auto const& fault : Machine::current().takeErrors())
        fail("error: " + fault);
    return !_failed;
}

// An option stands anywhere among the words; the last one counts.
void Command::takeOption(char const* name, std::string& value)
{
    for (auto option = _words.begin(); (option = std::find(option, _words.end(), name)) != _words.end();) {
        if (option + 1 == _words.end())
            throw std::invalid_argument(std::string(name) + " needs a value");
        value = option[1];
        option = _words.erase(option, option + 2);
    }
}

ObjectPath Command::path() const
{
    auto path = toPath(_words[1]);
    if (path.nameSpace.text.empty())
        path.nameSpace.text = _nameSpace;
    return path;
}

ObjectPath Command::instancePath() const
{
    auto found = path();
    if (found.keys.size() == 0)
        throw std::invalid_argument(_words[1] + " is a class (\"names " + _words[1] + "\" lists its instances)");
    return found;
}

void Command::print(Answers const& answers)
{
    for (auto const& object : answers.objects)
        if (auto const* instance = object.as<Instance>()) {
            _out << toMof(*instance);
            _manager.checkRegistration(instance->path.className.text);
        } else if (auto const* path = object.as<ObjectPath>())
            _out << toText(*path) << '\n';
    for (auto const& failure : answers.failures)
        fail(failure);
}

void Command::fail(CimError const& error)
{
    bool const isUnknown = error.code() == CMPI_RC_ERR_INVALID_CLASS;
    fail(toText(error) + (isUnknown ? " (\"names CIM_ManagedElement\" lists what there is)" : ""));
}

void Command::fail(std::string const& reason)
{
    _errors << reason << '\n';
    _failed = true;
}

void Command::invoke()
{
    Args in;
    Args out;
    std::for_each(_words.begin() + 3, _words.end(), [&](auto const& word) { addNamedValue(in.values, word); });
    auto const result = _manager.invokeMethod(_context, path(), _words[2].c_str(), in, out);
    _out << "return = " << toMof(result) << ";\n";
    for (auto const& [name, value] : out.values)
        _out << name.text << " = " << toMof(value) << ";\n";
}

void Command::modify()
{
    Instance instance(instancePath());
    std::for_each(_words.begin() + 2, _words.end(),
                  [&](auto const& word) { addNamedValue(instance.properties, word); });
    _manager.modifyInstance(_context, instance.path, instance);
}

void Command::subscribe()
{
    Instance filter({"root/interop", "CIM_IndicationFilter"});
    filter.path.keys.set("Name", "cimom");
    filter.properties.set("Query", "SELECT * FROM CIM_ProcessIndication");
    filter.properties.set("SourceNamespace", "root/vrt");
    Instance subscription(subscriptionPath);
    subscription.path.keys.set("Filter", filter.path);
    auto const existing = _manager.enumerateInstanceNames(_context, subscription.path).all<ObjectPath>();
    if (std::ranges::find(existing, subscription.path) != existing.end())
        return;
    for (auto const& instance : {filter, subscription})
        _manager.createInstance(_context, instance.path, instance);
}

void Command::pass()
{
    auto const wanted = _words.size() > 1 ? _words[1] : "";
    // Asked by anybody but the system itself, the executive would start and call the workers too.
    Context ownRequestEntry;
    ownRequestEntry.entries.set("zmvexecutive", toValue("boolean", true));
    auto const answers = _manager.enumerateInstances(ownRequestEntry, {"root/vrt", "ZMV_AutoStart"});
    auto workers = answers.all<Instance>();
    if (!wanted.empty())
        std::erase_if(workers, [&](auto const& worker) { return worker.properties.text("ProviderName") != wanted; });
    for (auto const& worker : workers) {
        auto const name = worker.properties.text("ProviderName") + ": ";
        try {
            Args none;
            auto const result = toMof(_manager.invokeMethod(_context, worker.path, "PerformWork", none, none));
            _out << name << "return = " << result << ";\n";
            _failed |= result != "0";
        } catch (CimError const& error) {
            fail(CimError(error.code(), name + error.what()));
        }
    }
    if (workers.empty() && !wanted.empty())
        throw std::invalid_argument("no worker of a provider " + wanted);
    print({{}, answers.failures});
}

void Command::set()
{
    auto const value = readJson(_words[2]);
    if (!value)
        throw std::invalid_argument(_words[2] + " is not JSON (texts are written '\"...\"')");
    Machine::current().setField(_words[1], *value);
    machine::Clock::current().waitUntilAllSleep(); // hardware that reports its changes wakes those who follow it
}

void Command::wait()
{
    machine::Clock::current().advance(std::chrono::seconds(readValue("uint32", _words[1]).data().value.uint32));
}

void Command::show()
{
    auto const fact = Machine::current().getField(_words[1]);
    if (fact.is_null())
        throw std::invalid_argument("nothing stands at " + _words[1]);
    _out << fact.dump(4) << '\n';
}

void Command::alerts()
{
    auto const indications = _manager.takeIndications();
    for (auto const& indication : indications)
        _out << toMof(indication);
    if (!indications.empty())
        return;
    auto const subscriptions = _manager.enumerateInstanceNames(_context, subscriptionPath);
    _out << (subscriptions.objects.empty() ? "no alerts: nobody has subscribed (give \"subscribe\" before the change)\n"
                                           : "no alerts\n");
}

void Command::runExecutive()
{
    using Clock = std::chrono::steady_clock;
    auto const end = _words.size() == 1
                         ? Clock::time_point::max()
                         : Clock::now() + std::chrono::seconds(readValue("uint32", _words[1]).data().value.uint32);
    try {
        _manager.enableIndications(_context, "ZMVExecutive");
    } catch (CimError const& error) {
        fail(error);
    }
    std::string shown;
    std::set<std::string> told;
    for (int round = 0; !interrupted() && _out && (round == 0 || Clock::now() < end); ++round) {
        if (Machine::current().reloadChangedFile() || round == 0) {
            told.clear();
            // By then the executive has called every worker; nobody who looks on wants to wait for it.
            machine::Clock::current().advance(std::chrono::seconds(31));
        }
        // The overview again whenever it has changed.
        if (auto const now = round % 10 == 0 ? overviewOf(_manager, _context) : shown; now != shown)
            _out << (shown = now);
        for (auto const& indication : _manager.takeIndications())
            _out << facts(indication, {"Summary", "Description", "VariableValues", "HWLogicalLocation",
                                       "DeviceControllerLogicalLocation", "HWSerialNumber", "PerceivedSeverity",
                                       "EventTime", "AlertingManagedElement", "RecommendedActions"});
        for (auto const& fault : Machine::current().takeErrors())
            if (told.insert(fault).second)
                fail("error: " + fault);
        _out.flush();
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
    }
}

} // namespace

bool run(ObjectManager& manager, std::vector<std::string> const& words, std::ostream& out, std::ostream& errors)
{
    return Command(manager, words, out, errors).run();
}

bool run(ObjectManager& manager, std::string const& line, std::ostream& out, std::vector<std::string> const& options)
{
    try {
        auto words = wordsOf(line);
        if (words.empty())
            return true;
        words.insert(words.begin(), options.begin(), options.end());
        return run(manager, words, out, out);
    } catch (std::invalid_argument const& error) {
        out << "error: " << error.what() << '\n';
        return false;
    }
}

std::string usage()
{
    std::ostringstream text;
    auto const explain = [&](std::string const& form, char const* help) {
        text << "  " << std::left << std::setw(46) << form << help << '\n';
    };
    explain("-", "commands from standard input, one a line, quoted as in a shell");
    for (auto const& command : commands)
        explain(std::string(command.name) + " " + command.arguments, command.help);
    explain("... --namespace NS", "where it is not root/vrt");
    explain("... --user NAME", "asks in the name of another user than root");
    return text.str();
}

} // namespace cimom

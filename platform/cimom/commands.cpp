/*
 * Executes text commands that query the object manager or change the simulated server. A line is
 * split into words much as a shell does it. A Command object then removes the options, looks up
 * the name in a table, checks the number of arguments and calls the member function listed there.
 * Errors are printed rather than passed on to the caller, and they set a flag that becomes the
 * result of run(). Since run() consumes the options and the flag is never reset, each command
 * needs a new Command object.
 */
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

// Reads the rest of a quoted text, after its opening quote. In double quotes, a backslash escapes a double quote or
// another backslash. Removes the quotes and these backslashes, unless keepsQuotes is true.
std::string readQuotedText(std::istream& line, char quote, bool keepsQuotes)
{
    // The bool serves as the number of characters: the text starts with one quote if quotes are
    // kept, and is empty otherwise.
    std::string text(keepsQuotes, quote);
    for (char character = 0; line.get(character); text += character) {
        if (character == quote)
            return keepsQuotes ? text + quote : text;
        // In single quotes, a backslash is an ordinary character. In double quotes, the input
        // a\"b" yields a"b, or "a\"b" with its quotes and backslash if keepsQuotes is true.
        bool const isEscape = quote == '"' && character == '\\' && (line.peek() == '"' || line.peek() == '\\');
        if (isEscape && keepsQuotes)
            text += character;
        // Fetches the escaped character, which the loop then appends without testing it. Otherwise
        // an escaped quote would end the text.
        if (isEscape)
            line.get(character);
    }
    throw std::invalid_argument("the closing quote is missing");
}

// Reads a word and the space after it.
std::string readWord(std::istream& line)
{
    std::string word;
    // The space that ends the word is consumed, too. Outside quotes, a backslash makes the next
    // character literal, even a space or a quote.
    for (char character = 0; line.get(character) && !std::isspace(character);) {
        if (character == '\\') {
            line.get(character);
        } else if (character == '"' || character == '\'') {
            // Keep double quotes inside a word, because they belong to an object path.
            bool const keepsQuotes = character == '"' && !word.empty();
            // For example, "a b"c becomes the word a bc, while X.Name="a b" stays as it is,
            // including quotes and space.
            word += readQuotedText(line, character, keepsQuotes);
            continue;
        }
        word += character;
    }
    return word;
}

std::vector<std::string> splitIntoWords(std::string const& line)
{
    std::vector<std::string> words;
    std::istringstream rest(line);
    // A "#" starts a comment only at the beginning of a word, so a#b is a normal word. An empty
    // pair of quotes yields an empty word, which is kept.
    while (!(rest >> std::ws).eof() && rest.peek() != '#')
        words.push_back(readWord(rest));
    return words;
}

// Returns no value for invalid JSON instead of throwing, because the callers differ: parseValue()
// falls back to the plain text, and setField() rejects the argument.
std::optional<Json> parseJson(std::string const& text)
{
    try {
        return machine::parse(text);
    } catch (machine::MachineError const&) {
        return std::nullopt;
    }
}

// Converts an argument of a command to a CIM value of the given type. The argument is written as JSON, but a string
// needs no quotes.
Value parseValue(std::string const& type, std::string const& text)
{
    auto const value = parseJson(text);
    bool const isText = type == "string" || type == "datetime" || type == "reference";
    // Uses the parsed JSON unless a text type got something other than a JSON string. With the
    // type string, both 123 and "123" become the text 123. With uint16, 123 stays a number. With
    // string[], the JSON array is used.
    return toValue(type, value && (!isText || value->is_string()) ? *value : Json(text));
}

// Parses an argument of the form NAME=TYPE:VALUE and adds the value.
void addArgument(NamedValues& values, std::string const& word)
{
    auto const equals = word.find('=');
    // If there is no "=", the search starts at npos and finds nothing, so the check below covers
    // both separators. In Speed=uint16:50, the positions are 5 and 12, which gives the type uint16
    // and the value 50. Further colons belong to the value.
    auto const colon = word.find(':', equals);
    if (colon == word.npos)
        throw std::invalid_argument(word + " is not of the form NAME=TYPE:VALUE");
    values.set(word.substr(0, equals), parseValue(word.substr(equals + 1, colon - equals - 1), word.substr(colon + 1)));
}

// Returns the class name of an instance and the values of the listed properties. Leaves out properties that the
// instance lacks.
std::string formatProperties(Instance const& instance, std::initializer_list<char const*> properties)
{
    auto text = instance.path.className.text + "\n";
    for (auto const* name : properties)
        if (auto const* value = instance.properties.find(name))
            text += "    " + std::string(name) + " = " + toMof(*value) + "\n";
    return text;
}

// Has no keys, so it denotes the class when existing subscriptions are listed. subscribe() adds
// the key to a copy.
ObjectPath const subscriptionPath("root/interop", "CIM_IndicationSubscription");

// Executes one command. There is a function for each command name.
class Command {
public:
    Command(ObjectManager& manager, std::vector<std::string> words, std::ostream& out, std::ostream& errors)
        : _manager(manager), _words(std::move(words)), _out(out), _errors(errors)
    {
    }

    bool run();

    // This and the following functions read _words without checking its size. They rely on run(),
    // which has compared the number of arguments with the limits in the table.
    void printInstances() { print(_manager.enumerateInstances(_context, {_nameSpace, _words[1]})); }
    void printInstanceNames() { print(_manager.enumerateInstanceNames(_context, {_nameSpace, _words[1]})); }
    void printInstance() { _out << toMof(_manager.getInstance(_context, parseInstancePath())); }
    // The null arguments fill the parameters that follow the association class in the respective
    // CMPI function, and mean that the result isn't restricted further. Their number differs
    // because the four functions have different parameter lists.
    void printAssociators() { printAssociated(&CMPIAssociationMIFT::associators, nullptr, nullptr, nullptr, nullptr); }
    void printAssociatorNames() { printAssociated(&CMPIAssociationMIFT::associatorNames, nullptr, nullptr, nullptr); }
    void printReferences() { printAssociated(&CMPIAssociationMIFT::references, nullptr, nullptr); }
    void printReferenceNames() { printAssociated(&CMPIAssociationMIFT::referenceNames, nullptr); }
    void invokeMethod();
    void modifyInstance();
    void subscribe();
    void runPass();
    void setField();
    void advanceClock();
    void showField();
    void printAlerts();
    void monitorServer();

private:
    // Removes an option from the words and sets `value` to the value of the option. If the option is missing, `value`
    // stays the same. If the option occurs several times, its last value is used.
    void takeOption(char const* name, std::string& value);
    ObjectPath parsePath() const;         // Returns the path in the first argument.
    ObjectPath parseInstancePath() const; // Like parsePath(), but throws an exception if the path has no keys.
    void print(Response const& response);
    void reportError(CimError const& error);
    void reportError(std::string const& line);

    template <class Function, class... Arguments>
    void printAssociated(Function function, Arguments... arguments)
    {
        auto const path = parseInstancePath();
        auto const* associationClass = _words.size() > 2 ? _words[2].c_str() : nullptr;
        auto const response = _manager.getAssociated(function, _context, path, associationClass, arguments...);
        print(response);
        // If there are no associated objects, call getInstance(), which throws an exception if the instance doesn't
        // exist.
        if (response.objects.empty() && response.failures.empty())
            _manager.getInstance(_context, path);
    }

    ObjectManager& _manager;
    // Once run() has removed the options, the first word is the name of the command and its
    // arguments start at index 1.
    std::vector<std::string> _words;
    std::ostream& _out;
    // May be the same stream as _out, as in runCommandLine().
    std::ostream& _errors;
    Context _context;
    std::string _nameSpace = "root/vrt";
    // Becomes true with the first error, even if the command continues and prints further results.
    bool _hasFailed = false;
};

// Describes a command for both run() and getUsage(). The limits don't count the name of the
// command.
struct CommandSyntax {
    std::string_view name;
    char const* arguments;
    size_t minArguments;
    size_t maxArguments;
    void (Command::*function)();
    char const* help;
};

constexpr size_t unlimited = SIZE_MAX;

// The minimum must cover every word that the function reads unconditionally. For example,
// invokeMethod() starts its loop at the fourth word, so "invoke" needs at least two arguments
// after its name.
constexpr CommandSyntax commands[] = {
    {"enumerate", "CLASS", 1, 1, &Command::printInstances, "prints the instances of a class and its subclasses"},
    {"names", "CLASS", 1, 1, &Command::printInstanceNames,
     "prints the paths of the instances of a class and its subclasses"},
    {"get", "PATH", 1, 1, &Command::printInstance, "prints one instance"},
    {"associators", "PATH [ASSOCIATION-CLASS]", 1, 2, &Command::printAssociators,
     "prints the instances that are associated with an instance"},
    {"associatornames", "PATH [ASSOCIATION-CLASS]", 1, 2, &Command::printAssociatorNames,
     "prints the paths of the associated instances"},
    {"references", "PATH [ASSOCIATION-CLASS]", 1, 2, &Command::printReferences,
     "prints the associations that refer to an instance"},
    {"referencenames", "PATH [ASSOCIATION-CLASS]", 1, 2, &Command::printReferenceNames,
     "prints the paths of the associations that refer to an instance"},
    {"invoke", "PATH METHOD [NAME=TYPE:VALUE ...]", 2, unlimited, &Command::invokeMethod,
     "calls a method; the types are those of MOF: string, uint16, string[] ..."},
    {"modify", "PATH NAME=TYPE:VALUE ...", 2, unlimited, &Command::modifyInstance, "changes properties of an instance"},
    {"subscribe", "", 0, 0, &Command::subscribe, "subscribes to all alerts"},
    {"pass", "[PROVIDER-NAME]", 0, 1, &Command::runPass, "lets one provider, or each in turn, check its hardware once"},
    {"set", "POINTER JSON", 2, 2, &Command::setField,
     "changes a field of the simulated server, which is given by its JSON pointer"},
    {"wait", "SECONDS", 1, 1, &Command::advanceClock, "moves the clock of the server forward"},
    {"show", "POINTER", 1, 1, &Command::showField, "prints a field of the simulated server"},
    {"alerts", "", 0, 0, &Command::printAlerts,
     "prints the alerts that were sent since the last \"alerts\" or \"run\""},
    {"run", "[SECONDS]", 0, 1, &Command::monitorServer,
     "prints the status of the server, then each alert as it is sent"},
};

bool Command::run()
{
    try {
        Machine::current().reloadChangedFile();
        // The options are removed before the name and the number of arguments are examined. So
        // they can stand anywhere in the command, even before its name.
        takeOption("--namespace", _nameSpace);
        if (!_manager.hasNameSpace(_nameSpace))
            throw CimError(CMPI_RC_ERR_INVALID_NAMESPACE, _nameSpace);
        // Starts with the user that a new context contains, which stays in effect if there is no
        // "--user".
        auto user = _context.entries.getText("CMPIPrincipal");
        takeOption("--user", user);
        _context.entries.set("CMPIPrincipal", user);
        auto const name = _words.empty() ? "" : _words[0];
        auto const* const command = std::ranges::find(commands, name, &CommandSyntax::name);
        if (command == std::end(commands))
            throw std::invalid_argument("unknown command \"" + name + '"');
        // The subtraction can't wrap around: without words, the name is empty, matches no command,
        // and the exception above has been thrown.
        if (_words.size() - 1 < command->minArguments || _words.size() - 1 > command->maxArguments)
            throw std::invalid_argument("usage: " + name + " " + command->arguments);
        (this->*command->function)();
    } catch (CimError const& error) {
        reportError(error);
    } catch (std::exception const& error) {
        reportError(std::string("error: ") + error.what());
    }
    // The simulated server collects errors of its own. They are fetched even after an exception,
    // and make the command fail although it may have printed a result.
    for (auto const& error : Machine::current().takeErrors())
        reportError("error: " + error);
    return !_hasFailed;
}

void Command::takeOption(char const* name, std::string& value)
{
    // erase() returns the position after the removed pair, where the search goes on. From get
    // --user a P --user b, the words get and P remain, and the value is b.
    for (auto option = _words.begin(); (option = std::find(option, _words.end(), name)) != _words.end();) {
        if (option + 1 == _words.end())
            throw std::invalid_argument(std::string(name) + " needs a value");
        value = option[1];
        option = _words.erase(option, option + 2);
    }
}

ObjectPath Command::parsePath() const
{
    auto path = toPath(_words[1]);
    // A namespace that is written in the path takes precedence over "--namespace".
    if (path.nameSpace.text.empty())
        path.nameSpace.text = _nameSpace;
    return path;
}

ObjectPath Command::parseInstancePath() const
{
    auto path = parsePath();
    if (path.keys.size() == 0)
        throw std::invalid_argument(_words[1] + " is a class, not an instance (\"names " + _words[1] +
                                    "\" lists its instances)");
    return path;
}

// Prints the objects before the failures, so the results of working providers are shown even if
// another provider has failed. Each failure is reported, and makes the command fail.
void Command::print(Response const& response)
{
    for (auto const& object : response.objects)
        if (auto const* instance = object.as<Instance>()) {
            _out << toMof(*instance);
            _manager.reportIfNotRegistered(instance->path.className.text);
        } else if (auto const* path = object.as<ObjectPath>())
            _out << toText(*path) << '\n';
    for (auto const& failure : response.failures)
        reportError(failure);
}

void Command::reportError(CimError const& error)
{
    bool const isUnknownClass = error.code() == CMPI_RC_ERR_INVALID_CLASS;
    reportError(toText(error) + (isUnknownClass ? " (\"names CIM_ManagedElement\" lists all instances)" : ""));
}

void Command::reportError(std::string const& line)
{
    _errors << line << '\n';
    _hasFailed = true;
}

void Command::invokeMethod()
{
    Args in;
    Args out;
    // The words before these are the command, the path and the method. The path may lack keys
    // here, unlike in modifyInstance(), so a method can also be called on a class.
    std::for_each(_words.begin() + 3, _words.end(), [&](auto const& word) { addArgument(in.values, word); });
    auto const result = _manager.invokeMethod(_context, parsePath(), _words[2].c_str(), in, out);
    _out << "return = " << toMof(result) << ";\n";
    for (auto const& [name, value] : out.values)
        _out << name.text << " = " << toMof(value) << ";\n";
}

void Command::modifyInstance()
{
    // The instance contains only the properties that are given in the command, besides the keys in
    // its path.
    Instance instance(parseInstancePath());
    std::for_each(_words.begin() + 2, _words.end(), [&](auto const& word) { addArgument(instance.properties, word); });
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
    // Makes a repeated "subscribe" harmless: if the same subscription exists, nothing is created.
    auto const existing = _manager.enumerateInstanceNames(_context, subscription.path).getAll<ObjectPath>();
    if (std::ranges::find(existing, subscription.path) != existing.end())
        return;
    // The filter comes first, because the subscription refers to it by its path.
    for (auto const& instance : {filter, subscription})
        _manager.createInstance(_context, instance.path, instance);
}

// Finds the instances of all published classes that are derived from ZMV_AutoStart, then calls
// PerformWork on each. The namespace is fixed, so "--namespace" has no influence on which
// providers are found.
void Command::runPass()
{
    auto const providerName = _words.size() > 1 ? _words[1] : "";
    Response response; // contains an instance for each provider
    for (auto const* autostartClass : _manager.registry().findPublishedSubclasses("root/vrt", "ZMV_AutoStart")) {
        // A request to the executive would start its regular calls of all other providers.
        if (autostartClass->provider == "ZMVExecutive")
            continue;
        auto const [objects, failures] =
            _manager.enumerateInstances(Context(), {"root/vrt", autostartClass->className});
        response.objects.insert(response.objects.end(), objects.begin(), objects.end());
        // Failures are set aside until the end, so that a provider that can't list its instance
        // doesn't keep the others from running.
        response.failures.insert(response.failures.end(), failures.begin(), failures.end());
    }
    auto instances = response.getAll<Instance>();
    if (!providerName.empty())
        std::erase_if(instances, [&](auto const& instance) {
            return instance.properties.getText("ProviderName") != providerName;
        });
    for (auto const& instance : instances) {
        auto const prefix = instance.properties.getText("ProviderName") + ": ";
        try {
            Args noArguments;
            auto const result =
                toMof(_manager.invokeMethod(_context, instance.path, "PerformWork", noArguments, noArguments));
            _out << prefix << "return = " << result << ";\n";
            // The result is compared as MOF text. Any return value other than 0 makes the command
            // fail, but the remaining providers still run.
            _hasFailed |= result != "0";
        } catch (CimError const& error) {
            // Catching the error inside the loop lets the next provider have its turn. The prefix
            // tells which provider has failed.
            reportError(CimError(error.code(), prefix + error.what()));
        }
    }
    if (instances.empty() && !providerName.empty())
        throw std::invalid_argument("unknown provider, or one without regular checks: " + providerName);
    print({{}, response.failures});
}

void Command::setField()
{
    // Unlike parseValue(), this doesn't fall back to plain text, so a text needs its JSON quotes.
    auto const value = parseJson(_words[2]);
    if (!value)
        throw std::invalid_argument(_words[2] + " is not valid JSON (write a text as '\"...\"')");
    Machine::current().setField(_words[1], *value);
    // Some simulated hardware notifies the providers of changes. Wait until the threads of the providers have processed
    // the change.
    machine::Clock::current().waitUntilAllSleep();
}

void Command::advanceClock()
{
    machine::Clock::current().advance(std::chrono::seconds(parseValue("uint32", _words[1]).data().value.uint32));
}

void Command::showField()
{
    auto const field = Machine::current().getField(_words[1]);
    if (field.is_null())
        throw std::invalid_argument("there is no field " + _words[1]);
    _out << field.dump(4) << '\n';
}

void Command::printAlerts()
{
    auto const indications = _manager.takeIndications();
    for (auto const& indication : indications)
        _out << toMof(indication);
    if (!indications.empty())
        return;
    // Looks for a subscription only to choose the message, as missing alerts may simply mean that
    // nobody has subscribed.
    auto const subscriptions = _manager.enumerateInstanceNames(_context, subscriptionPath);
    _out << (subscriptions.objects.empty()
                 ? "no alerts: there is no subscription (use \"subscribe\" before you change the hardware)\n"
                 : "no alerts\n");
}

void Command::monitorServer()
{
    using Clock = std::chrono::steady_clock;
    // Without an argument, the end is never reached, and the loop runs until it is interrupted or
    // the output fails.
    auto const end = _words.size() == 1
                         ? Clock::time_point::max()
                         : Clock::now() + std::chrono::seconds(parseValue("uint32", _words[1]).data().value.uint32);
    // If the alerts can't be enabled, this is reported, but the status of the server is still
    // monitored.
    try {
        _manager.enableIndications(_context, "ZMVExecutive");
    } catch (CimError const& error) {
        reportError(error);
    }
    std::string lastOverview;
    std::set<std::string> reportedErrors; // errors that were printed since the last change of the server's description
    // The first round runs even if the time is 0 seconds, so the status is printed at least once.
    for (int round = 0; !isInterrupted() && _out && (round == 0 || Clock::now() < end); ++round) {
        // The call comes first in the condition, so that it is also made in round 0.
        if (Machine::current().reloadChangedFile() || round == 0) {
            reportedErrors.clear();
            // Move the server's clock forward, so that the user needn't wait until the executive provider calls the
            // other providers. It calls all of them within 30 seconds.
            machine::Clock::current().advance(std::chrono::seconds(31));
        }
        // Read the status every two seconds, and print it if it has changed.
        if (auto const overview = round % 10 == 0 ? makeOverview(_manager, _context) : lastOverview;
            overview != lastOverview)
            _out << (lastOverview = overview);
        for (auto const& indication : _manager.takeIndications())
            _out << formatProperties(indication,
                                     {"Summary", "Description", "VariableValues", "HWLogicalLocation",
                                      "DeviceControllerLogicalLocation", "HWSerialNumber", "PerceivedSeverity",
                                      "EventTime", "AlertingManagedElement", "RecommendedActions"});
        // The loop may get the same error in round after round. The set lets each text through
        // once, until a change of the description clears it.
        for (auto const& error : Machine::current().takeErrors())
            if (reportedErrors.insert(error).second)
                reportError("error: " + error);
        // Without this, alerts could stay in the buffer for a long time if the output is a pipe or
        // a file.
        _out.flush();
        // Ten rounds of 200 milliseconds make up the two seconds between status checks, while
        // alerts and file changes are noticed in every round.
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
    }
}

} // namespace

bool runCommand(ObjectManager& manager, std::vector<std::string> const& words, std::ostream& out, std::ostream& errors)
{
    return Command(manager, words, out, errors).run();
}

bool runCommandLine(ObjectManager& manager, std::string const& line, std::ostream& out,
                    std::vector<std::string> const& options)
{
    try {
        auto words = splitIntoWords(line);
        // Empty lines and lines with just a comment count as successful.
        if (words.empty())
            return true;
        // The last value of an option wins, so options in the line override these defaults. With
        // the default --user a, the line get P --user b is executed as user b.
        words.insert(words.begin(), options.begin(), options.end());
        return runCommand(manager, words, out, out);
    } catch (std::invalid_argument const& error) {
        out << "error: " << error.what() << '\n';
        return false;
    }
}

std::string getUsage()
{
    std::ostringstream text;
    auto const explain = [&](std::string const& syntax, char const* help) {
        // Pads the syntax to 46 characters so that the help texts line up. A longer syntax isn't
        // cut off, but shifts its help text to the right.
        text << "  " << std::left << std::setw(46) << syntax << help << '\n';
    };
    explain("-", "reads commands from standard input, one per line, quoted as in a shell");
    for (auto const& command : commands)
        explain(std::string(command.name) + " " + command.arguments, command.help);
    explain("... --namespace NS", "uses this namespace instead of root/vrt");
    explain("... --user NAME", "sends the request as this user instead of root");
    return text.str();
}

} // namespace cimom

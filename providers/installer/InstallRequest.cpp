#include "InstallRequest.h"

#include "requestErrors.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <set>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// Values of the parameter "InstallOptions".
constexpr uint16_t deferReset = 2;
constexpr uint16_t force = 3;
constexpr uint16_t install = 4;
constexpr uint16_t repair = 6;
constexpr uint16_t reboot = 7;
constexpr uint16_t silent = 11;
constexpr uint16_t pluginInput = 32769; // passes its value to the plug-in in a file; error messages say "Use File"
constexpr uint16_t discovery = 32770;
constexpr uint16_t expectedTime = 32773;

// The install options that are passed on to the flash plug-in, in the order in which it receives them. The option
// "discovery" is missing here: makePluginArguments() adds it at the end. The installer passes on the options 32771
// and 32772 without knowing their meaning.
struct PluginFlag {
    uint16_t option;
    char const* argument;
};
constexpr PluginFlag pluginFlags[] = {{force, "-f"},       {silent, "-s"}, {reboot, "-r"}, {repair, "-e"},
                                      {pluginInput, "-u"}, {32771, "-g"},  {32772, "-m"}};

using Options = std::set<uint16_t>;

// Logs the reason and throws a CmpiStatus that contains the reason as its message.
[[noreturn]] void throwInvalidParameter(Logger const& logger, char const* reason)
{
    logAndThrow(logger, CMPI_RC_ERR_INVALID_PARAMETER, reason);
}

// Logs the reason and throws a CmpiStatus without a message. The client only gets the error code.
[[noreturn]] void throwInvalidParameterWithoutMessage(Logger const& logger, std::string const& reason)
{
    logger.error("%s", reason.c_str());
    throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER);
}

CmpiArray readArrayArgument(Logger const& logger, CmpiArgs const& in, std::string const& name, CMPIType elementType)
{
    auto const argument = readArgument<CmpiData>(logger, in, name, "InstallFromURI");
    if (argument.isNull() || argument.getType() != (CMPI_ARRAY | elementType))
        throwInvalidParameterWithoutMessage(logger, "Invalid " + name + " parameter in InstallFromURI(): ");
    return argument.as<CmpiArray>();
}

uint16_t readOption(Logger const& logger, CmpiData const& element)
{
    constexpr uint16_t installerOptions[] = {deferReset, install, discovery, expectedTime};
    auto const option = element.isNull() ? uint16_t{0} : element.as<uint16_t>();
    if (std::ranges::find(installerOptions, option) == std::end(installerOptions) &&
        std::ranges::find(pluginFlags, option, &PluginFlag::option) == std::end(pluginFlags))
        throwInvalidParameter(logger,
                              "Invalid or unsupported value for InstallOptions parameter in InstallFromURI(): ");
    return option;
}

std::string getTextOrEmpty(CmpiData const& element)
{
    return element.isNull() ? "" : element.as<std::string>();
}

// Writes the value of the option "pluginInput" to a file for the flash plug-in. Throws CmpiStatus if the value is
// empty, or if writing to the file fails. However, if the file can't even be created, only logs an error.
void writePluginInputFile(Logger const& logger, std::string const& path, std::string const& text)
{
    if (text.empty())
        throwInvalidParameter(logger, "Missing InstallOptionValues value in InstallFromURI(): ");
    auto file = createFile(path, 0600);
    if (!file) {
        logger.error("Cannot create file for Use File option value in  InstallFromURI(): ");
        return;
    }
    std::fprintf(file.get(), "%s\n", text.c_str());
    if (!close(std::move(file)))
        throwInvalidParameter(logger, "Cannot write use file data for Use File option value in  InstallFromURI(): ");
}

int32_t parseExpectedSeconds(Logger const& logger, std::string const& text)
{
    using Limits = std::numeric_limits<int32_t>;
    if (text.empty())
        throwInvalidParameter(logger, "Missing InstallOptionValues value for ExecTime in InstallFromURI(): ");
    auto const seconds = std::clamp<long>(std::strtol(text.c_str(), nullptr, 10), Limits::min(), Limits::max());
    if (seconds == 0)
        throwInvalidParameter(logger, "Invalid InstallOptionValues value for ExecTime in InstallFromURI(): ");
    return static_cast<int32_t>(seconds);
}

void checkOptionCombination(Logger const& logger, Options const& options)
{
    auto const isAllowedWithDiscovery = [](uint16_t option) {
        return option == discovery || option == silent || option == expectedTime;
    };
    if (!options.contains(install) && !options.contains(discovery))
        throwInvalidParameter(logger, "Missing install discovery option in InstallFromURI(): ");
    if (options.contains(discovery) && !std::ranges::all_of(options, isAllowedWithDiscovery))
        throwInvalidParameter(logger, "install option found in discovery request InstallFromURI(): ");
    if (options.contains(deferReset) && options.contains(reboot))
        throwInvalidParameter(logger,
                              "mutually exclusive install option reboot and defer reset found InstallFromURI(): ");
}

std::vector<std::string> makePluginArguments(Options const& options, JobFiles const& files)
{
    std::vector<std::string> arguments;
    for (auto const& [option, argument] : pluginFlags) {
        if (options.contains(option))
            arguments.emplace_back(argument);
        if (options.contains(option) && option == pluginInput)
            arguments.push_back(files.pluginInputFile);
    }
    if (options.contains(discovery))
        arguments.insert(arguments.end(), {"-d", files.discoveryFile});
    return arguments;
}

} // namespace

std::optional<InstallRequest> prepareInstallRequest(Logger const& logger, CmpiArgs const& in, uint32_t jobNumber)
{
    if (in.getArgCount() != 4)
        throwInvalidParameterWithoutMessage(logger, "Incorrect number of arguments in installFromURI()");
    auto const url = readArgument<std::string>(logger, in, "URI", "InstallFromURI", ": ");
    auto const optionArray = readArrayArgument(logger, in, "InstallOptions", CMPI_uint16);
    auto const valueArray = readArrayArgument(logger, in, "InstallOptionValues", CMPI_string);
    if (optionArray.getSize() != valueArray.getSize())
        throwInvalidParameter(logger,
                              "Mismatched InstallOptions and InstallOptionValues parameters in InstallFromURI(): ");
    auto lock = acquireWorkFolders(logger);
    if (!lock)
        return std::nullopt;

    InstallRequest request = {url, JobFiles(url, jobNumber), std::move(lock)};
    Options options;
    for (unsigned int i = 0; i < optionArray.getSize(); ++i) {
        auto const option = readOption(logger, optionArray.getElementAt(i));
        if (option == pluginInput)
            writePluginInputFile(logger, request.files.pluginInputFile, getTextOrEmpty(valueArray.getElementAt(i)));
        if (option == expectedTime)
            request.expectedSeconds = parseExpectedSeconds(logger, getTextOrEmpty(valueArray.getElementAt(i)));
        options.insert(option);
    }
    if (!url.starts_with("http://"))
        throwInvalidParameter(logger, "Invalid URI scheme in URI parameter in InstallFromURI(): ");
    checkOptionCombination(logger, options);
    request.pluginArguments = makePluginArguments(options, request.files);
    return request;
}

} // namespace ZMV

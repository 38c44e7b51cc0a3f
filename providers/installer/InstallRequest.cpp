#include "InstallRequest.h"

#include "refuse.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <set>

using namespace CmpiCpp;

namespace ZMV {

namespace {

constexpr uint16_t deferReset = 2;
constexpr uint16_t install = 4;
constexpr uint16_t reboot = 7;
constexpr uint16_t silent = 11;
constexpr uint16_t useFile = 32769;
constexpr uint16_t discovery = 32770;
constexpr uint16_t expectedTime = 32773;

// What the plug-in is told of an installation, in this order.
struct Flag {
    uint16_t option;
    char const* text;
};
constexpr Flag flags[] = {{3, "-f"},       {silent, "-s"}, {reboot, "-r"}, {6, "-e"},
                          {useFile, "-u"}, {32771, "-g"},  {32772, "-m"}};

using Options = std::set<uint16_t>;

[[noreturn]] void refuseArguments(Logger const& logger, char const* reason)
{
    refuse(logger, CMPI_RC_ERR_INVALID_PARAMETER, reason);
}

// The client gets no reason for these.
[[noreturn]] void refuseForm(Logger const& logger, std::string const& reason)
{
    logger.error("%s", reason.c_str());
    throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER);
}

CmpiArray readArray(Logger const& logger, CmpiArgs const& in, std::string const& name, CMPIType elements)
{
    auto const argument = readArgument<CmpiData>(logger, in, name, "InstallFromURI");
    if (argument.isNull() || argument.getType() != (CMPI_ARRAY | elements))
        refuseForm(logger, "Invalid " + name + " parameter in InstallFromURI(): ");
    return argument.as<CmpiArray>();
}

uint16_t readOption(Logger const& logger, CmpiData const& element)
{
    constexpr uint16_t others[] = {deferReset, install, discovery, expectedTime};
    auto const option = element.isNull() ? uint16_t{0} : element.as<uint16_t>();
    if (std::ranges::find(others, option) == std::end(others) &&
        std::ranges::find(flags, option, &Flag::option) == std::end(flags))
        refuseArguments(logger, "Invalid or unsupported value for InstallOptions parameter in InstallFromURI(): ");
    return option;
}

std::string textOf(CmpiData const& element)
{
    return element.isNull() ? "" : element.as<std::string>();
}

void writeUseFile(Logger const& logger, std::string const& path, std::string const& text)
{
    if (text.empty())
        refuseArguments(logger, "Missing InstallOptionValues value in InstallFromURI(): ");
    auto file = createFile(path, 0600);
    if (!file) {
        logger.error("Cannot create file for Use File option value in  InstallFromURI(): ");
        return;
    }
    std::fprintf(file.get(), "%s\n", text.c_str());
    if (!close(std::move(file)))
        refuseArguments(logger, "Cannot write use file data for Use File option value in  InstallFromURI(): ");
}

int32_t readSeconds(Logger const& logger, std::string const& text)
{
    using Limits = std::numeric_limits<int32_t>;
    if (text.empty())
        refuseArguments(logger, "Missing InstallOptionValues value for ExecTime in InstallFromURI(): ");
    auto const seconds = std::clamp<long>(std::strtol(text.c_str(), nullptr, 10), Limits::min(), Limits::max());
    if (seconds == 0)
        refuseArguments(logger, "Invalid InstallOptionValues value for ExecTime in InstallFromURI(): ");
    return static_cast<int32_t>(seconds);
}

void checkCombination(Logger const& logger, Options const& options)
{
    auto const goesWithDiscovery = [](uint16_t option) {
        return option == discovery || option == silent || option == expectedTime;
    };
    if (!options.contains(install) && !options.contains(discovery))
        refuseArguments(logger, "Missing install discovery option in InstallFromURI(): ");
    if (options.contains(discovery) && !std::ranges::all_of(options, goesWithDiscovery))
        refuseArguments(logger, "install option found in discovery request InstallFromURI(): ");
    if (options.contains(deferReset) && options.contains(reboot))
        refuseArguments(logger, "mutually exclusive install option reboot and defer reset found InstallFromURI(): ");
}

std::vector<std::string> argumentsFor(Options const& options, JobFiles const& files)
{
    std::vector<std::string> arguments;
    for (auto const& [option, text] : flags) {
        if (options.contains(option))
            arguments.emplace_back(text);
        if (options.contains(option) && option == useFile)
            arguments.push_back(files.use);
    }
    if (options.contains(discovery))
        arguments.insert(arguments.end(), {"-d", files.discovery});
    return arguments;
}

} // namespace

std::optional<InstallRequest> readInstallRequest(Logger const& logger, CmpiArgs const& in, uint32_t number)
{
    if (in.getArgCount() != 4)
        refuseForm(logger, "Incorrect number of arguments in installFromURI()");
    auto const address = readArgument<std::string>(logger, in, "URI", "InstallFromURI", ": ");
    auto const options = readArray(logger, in, "InstallOptions", CMPI_uint16);
    auto const values = readArray(logger, in, "InstallOptionValues", CMPI_string);
    if (options.getSize() != values.getSize())
        refuseArguments(logger, "Mismatched InstallOptions and InstallOptionValues parameters in InstallFromURI(): ");
    auto lock = takeWorkFolders(logger);
    if (!lock)
        return {};

    InstallRequest request = {address, JobFiles(address, number), std::move(lock)};
    Options chosen;
    for (unsigned int i = 0; i < options.getSize(); ++i) {
        auto const option = readOption(logger, options.getElementAt(i));
        if (option == useFile)
            writeUseFile(logger, request.files.use, textOf(values.getElementAt(i)));
        if (option == expectedTime)
            request.expectedSeconds = readSeconds(logger, textOf(values.getElementAt(i)));
        chosen.insert(option);
    }
    if (!address.starts_with("http://"))
        refuseArguments(logger, "Invalid URI scheme in URI parameter in InstallFromURI(): ");
    checkCombination(logger, chosen);
    request.options = argumentsFor(chosen, request.files);
    return request;
}

} // namespace ZMV

#include "ZMV_QKInstallerConcreteJob.h"

#include "hostTime.h"
#include "requestErrors.h"
#include "toValidText.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <string_view>
#include <system_error>

using namespace CmpiCpp;
using namespace std::chrono_literals;

namespace ZMV {

namespace {

constexpr std::chrono::seconds timeBeforeRemoval = 15min;

// Returns at most maxLength bytes of a UTF-8 text. Never ends in the middle of a character.
std::string truncateText(std::string_view text, size_t maxLength)
{
    auto end = std::min(maxLength, text.size());
    while (end < text.size() && (text[end] & 0xC0) == 0x80)
        --end;
    return std::string(text.substr(0, end));
}

// Returns the lines of a file, each with its line feed. Lines of more than maxLineLength bytes are split. Tabs,
// carriage returns, form feeds and vertical tabs are replaced with spaces. Other control characters and invalid UTF-8
// are escaped.
std::vector<std::string> readAndWrapLines(std::istream& file, size_t maxLineLength)
{
    std::vector<std::string> lines;
    for (std::string line; std::getline(file, line);) {
        auto const isControlSpace = [](char character) { return character >= '\t' && character <= '\r'; };
        std::ranges::replace_if(line, isControlSpace, ' ');
        auto const text = toValidText(line) + (file.eof() ? "" : "\n");
        for (size_t position = 0; position < text.size(); position += lines.back().size())
            lines.push_back(truncateText(std::string_view(text).substr(position), maxLineLength));
    }
    return lines;
}

} // namespace

ZMV_QKInstallerConcreteJob::ZMV_QKInstallerConcreteJob(Publisher const& publisher, uint32_t jobNumber,
                                                       InstallRequest request)
    : IdentifiedElement(publisher, "ZMV_QKInstallerConcreteJob", "VRT:" + std::to_string(jobNumber)),
      _request(std::move(request)),
      _startedAt(host::getMonotonicSeconds())
{
    try {
        _installation = std::make_unique<Installation>(_logger, _request);
    } catch (std::system_error const&) {
        finish(State::exception, {downloadFailed, "Failed to create thread"});
    }
}

ZMV_QKInstallerConcreteJob::~ZMV_QKInstallerConcreteJob()
{
    _installation.reset();
    _request.files.removeResults();
}

void ZMV_QKInstallerConcreteJob::addProperties(CmpiInstance& instance) const
{
    auto const broker = ZMVUtil::broker();
    addSameValue(instance, {"Name", "ElementName", "Description", "Caption"},
                 "Job for execution of Flash Parcel " + maskCredentials(_request.url));
    instance.addProperty("DeleteOnCompletion", true);
    instance.addProperty("TimeBeforeRemoval", makeCmpiDateTime(broker, timeBeforeRemoval / 1us, true));
    instance.addProperty("StartTime", makeCmpiDateTime(broker, _startTime));
    instance.addProperty("PercentComplete", getPercentComplete());
    instance.addProperty("JobState", static_cast<uint16_t>(_state));

    std::vector<ElementStatus> statuses = {getStatus()};
    instance.addProperty("Status", opstatusToString(statuses[0].status));
    if (!isActive()) {
        instance.addProperty("ErrorCode", static_cast<uint16_t>(_outcome.code));
        instance.addProperty("ErrorDescription", _outcome.text);
        statuses.push_back({operationalStatus::complete, "Job has completed"});
    }
    addOperationalStatus(instance, statuses);
}

ElementStatus ZMV_QKInstallerConcreteJob::getStatus() const
{
    switch (_state) {
    case State::running: return {operationalStatus::ok, "Job is running"};
    case State::completed: return {operationalStatus::ok, "Job has completed normally"};
    case State::terminated:
    case State::killed: return {operationalStatus::error, "The job did not complete normally and job was canceled"};
    case State::exception: break;
    }
    return {operationalStatus::error, "The job did not complete normally and an error has occurred"};
}

uint16_t ZMV_QKInstallerConcreteJob::getPercentComplete() const
{
    if (!isActive())
        return 100;
    auto const elapsed = (host::getMonotonicSeconds() - _startedAt).count();
    auto const expected = _request.expectedSeconds;
    return expected <= 0 ? 0 : elapsed < expected ? elapsed * 100 / expected : 99;
}

bool ZMV_QKInstallerConcreteJob::isExpired() const
{
    return !isActive() && host::getMonotonicSeconds() - _finishedAt > timeBeforeRemoval;
}

void ZMV_QKInstallerConcreteJob::manageDynamic(Pass&)
{
    using Phase = Installation::Phase;
    if (!isActive())
        return;
    auto const phase = _installation->getPhase();
    if (phase == Phase::downloading)
        return;
    _isDownloaded = true;
    marker::remove(marker::downloadDone);
    if (phase == Phase::installing)
        return;
    marker::remove(marker::executionDone);
    if (phase == Phase::cancelled)
        finish(_stateAfterCancel, {cancelledByUser, "Canceled by user"});
    else
        finish(_installation->getOutcome().code == 0 ? State::completed : State::exception,
               _installation->getOutcome());
    _installation.reset();
}

void ZMV_QKInstallerConcreteJob::finish(State state, Outcome const& outcome)
{
    if (outcome.code == 0)
        _logger.info("%s has succeeded", instanceId().c_str());
    else
        _logger.error("%s has failed: %d %s", instanceId().c_str(), outcome.code, outcome.text.c_str());
    _state = state;
    _outcome = {outcome.code, truncateText(toValidText(outcome.text), 127)};
    _finishedAt = host::getMonotonicSeconds();
    _request.lock.reset();
}

void ZMV_QKInstallerConcreteJob::invokeMethod(CmpiName const& method, CmpiArgs const& in, CmpiMethodResult& result)
{
    bool const changesState = method == "RequestStateChange";
    if (in.getArgCount() != (changesState ? 1 : 0)) {
        _logger.error("Incorrect number of arguments in %s()", method.c_str());
        throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER);
    }
    if (changesState)
        result.deliver(requestStateChange(readArgument<uint16_t>(_logger, in, "RequestedState", "RequestStateChange")));
    else if (method == "GetDetailedStatus")
        deliverFile(result, "DetailedStatus", _request.files.savedPluginLog, 255);
    else
        deliverFile(result, "DiscoveryData", _request.files.discoveryFile, 127);
}

uint32_t ZMV_QKInstallerConcreteJob::requestStateChange(uint16_t requestedState)
{
    constexpr uint16_t terminate = 4, kill = 5;
    constexpr uint32_t started = 4096, invalidTransition = 4097, failed = 2;
    if (requestedState != terminate && requestedState != kill)
        logAndThrow(_logger, CMPI_RC_ERR_INVALID_PARAMETER,
                    "Invalid value for RequestedState parameter in RequestStaetChange()");
    if (!isActive())
        return invalidTransition;
    if (_isDownloaded)
        return failed;
    if (requestedState == kill)
        _stateAfterCancel = State::killed;
    _installation->cancelDownload();
    return started;
}

void ZMV_QKInstallerConcreteJob::deliverFile(CmpiMethodResult& result, char const* parameterName,
                                             std::string const& path, size_t maxLineLength) const
{
    bool const mayHaveResults = _state == State::completed || _state == State::exception;
    std::ifstream file(mayHaveResults ? path : "");
    std::error_code ignored;
    bool const isUnreadable = mayHaveResults && !file &&
                              std::filesystem::status(path, ignored).type() != std::filesystem::file_type::not_found;
    result.deliver(parameterName,
                   makeStringArray(file ? readAndWrapLines(file, maxLineLength) : std::vector<std::string>{""}));
    result.deliver(uint32_t{isUnreadable ? 4u : 0u});
}

} // namespace ZMV

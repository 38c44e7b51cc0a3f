#include "download.h"

#include "hostTime.h"

#include <curl/curl.h>

#include <memory>

using namespace std::chrono_literals;

namespace ZMV {

namespace {

class Transfer {
public:
    Transfer(std::string const& address, std::FILE* file, std::stop_token const& stop);

    explicit operator bool() const { return _handle != nullptr; }
    CURLcode perform();
    long response() const;

private:
    struct Library {
        Library() { curl_global_init(CURL_GLOBAL_ALL); }
        ~Library() { curl_global_cleanup(); }
    };

    static int watch(void* transfer, curl_off_t, curl_off_t received, curl_off_t, curl_off_t);
    CURLcode verdict(curl_off_t received);

    Library const _library;
    std::unique_ptr<CURL, void (*)(CURL*)> const _handle;
    std::stop_token const& _stop;
    CURLcode _verdict = CURLE_OK;
    curl_off_t _received = 0;
    std::chrono::seconds _lastData = host::now();
};

Transfer::Transfer(std::string const& address, std::FILE* file, std::stop_token const& stop)
    : _handle(curl_easy_init(), curl_easy_cleanup), _stop(stop)
{
    auto const set = [this](CURLoption option, auto value) { curl_easy_setopt(_handle.get(), option, value); };
    set(CURLOPT_URL, address.c_str());
    set(CURLOPT_WRITEDATA, file);
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_MAXREDIRS, 30L);
    set(CURLOPT_PROTOCOLS_STR, "http,https"); // for redirects too
    set(CURLOPT_USERAGENT, "Mozilla/4.0 (compatible; MSIE 6.0; Windows NT 5.1; SV1)");
    set(CURLOPT_CONNECTTIMEOUT, 20L);
    set(CURLOPT_FAILONERROR, 1L);
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_XFERINFOFUNCTION, &Transfer::watch);
    set(CURLOPT_XFERINFODATA, this);
}

CURLcode Transfer::perform()
{
    auto const result = curl_easy_perform(_handle.get());
    return result == CURLE_ABORTED_BY_CALLBACK ? _verdict : result;
}

long Transfer::response() const
{
    long code = 0;
    curl_easy_getinfo(_handle.get(), CURLINFO_RESPONSE_CODE, &code);
    return code;
}

int Transfer::watch(void* transfer, curl_off_t, curl_off_t received, curl_off_t, curl_off_t)
{
    auto& self = *static_cast<Transfer*>(transfer);
    self._verdict = self.verdict(received);
    return self._verdict != CURLE_OK;
}

CURLcode Transfer::verdict(curl_off_t received)
{
    constexpr curl_off_t most = 2'000'000'000;
    if (received != _received) {
        _received = received;
        _lastData = host::now();
    }
    if (_stop.stop_requested())
        return CURLE_ABORTED_BY_CALLBACK;
    if (received > most)
        return CURLE_FILESIZE_EXCEEDED;
    return host::now() - _lastData > 10min ? CURLE_OPERATION_TIMEDOUT : CURLE_OK;
}

} // namespace

Outcome download(Logger const& logger, std::string const& address, std::FILE* file, std::stop_token const& stop)
{
    Transfer transfer(address, file, stop);
    if (!transfer)
        return {downloadFailed, "Failed to setup for download"};
    auto const result = transfer.perform();
    if (result != CURLE_OK) {
        auto const* const text = curl_easy_strerror(result);
        auto const response = transfer.response();
        logger.error("Error (GetFile): Comunication finished with error. Error Code: %d Error string: %s "
                     "ExtendedError: %ld",
                     result, text, response);
        return {downloadFailed, "Failed to download file. " + std::string(text) + "(" + std::to_string(response) + ")"};
    }
    if (std::fflush(file) != 0)
        return {downloadFailed, "Failed to save downloaded file."};
    return {};
}

} // namespace ZMV

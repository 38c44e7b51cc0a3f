#include "download.h"

#include "hostTime.h"

#include <curl/curl.h>

#include <memory>

using namespace std::chrono_literals;

namespace ZMV {

namespace {

class Transfer {
public:
    Transfer(std::string const& url, std::FILE* file, std::stop_token const& stop);

    explicit operator bool() const { return _handle != nullptr; }
    CURLcode perform();
    long getResponseCode() const;

private:
    struct Library {
        Library() { curl_global_init(CURL_GLOBAL_ALL); }
        ~Library() { curl_global_cleanup(); }
    };

    // Called by libcurl during the transfer. A result other than 0 aborts the transfer.
    static int onProgress(void* transfer, curl_off_t, curl_off_t receivedBytes, curl_off_t, curl_off_t);
    // Returns CURLE_OK, or the reason to abort the transfer.
    CURLcode checkProgress(curl_off_t receivedBytes);

    Library const _library;
    std::unique_ptr<CURL, void (*)(CURL*)> const _handle;
    std::stop_token const& _stop;
    CURLcode _abortReason = CURLE_OK;
    curl_off_t _receivedBytes = 0;
    std::chrono::seconds _lastDataTime = host::getMonotonicSeconds();
};

Transfer::Transfer(std::string const& url, std::FILE* file, std::stop_token const& stop)
    : _handle(curl_easy_init(), curl_easy_cleanup), _stop(stop)
{
    auto const set = [this](CURLoption option, auto value) { curl_easy_setopt(_handle.get(), option, value); };
    set(CURLOPT_URL, url.c_str());
    set(CURLOPT_WRITEDATA, file);
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_MAXREDIRS, 30L);
    set(CURLOPT_PROTOCOLS_STR, "http,https"); // applies to redirects, too
    set(CURLOPT_USERAGENT, "Mozilla/4.0 (compatible; MSIE 6.0; Windows NT 5.1; SV1)");
    set(CURLOPT_CONNECTTIMEOUT, 20L);
    set(CURLOPT_FAILONERROR, 1L);
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_XFERINFOFUNCTION, &Transfer::onProgress);
    set(CURLOPT_XFERINFODATA, this);
}

CURLcode Transfer::perform()
{
    auto const result = curl_easy_perform(_handle.get());
    return result == CURLE_ABORTED_BY_CALLBACK ? _abortReason : result;
}

long Transfer::getResponseCode() const
{
    long code = 0;
    curl_easy_getinfo(_handle.get(), CURLINFO_RESPONSE_CODE, &code);
    return code;
}

int Transfer::onProgress(void* transfer, curl_off_t, curl_off_t receivedBytes, curl_off_t, curl_off_t)
{
    auto& self = *static_cast<Transfer*>(transfer);
    self._abortReason = self.checkProgress(receivedBytes);
    return self._abortReason != CURLE_OK;
}

CURLcode Transfer::checkProgress(curl_off_t receivedBytes)
{
    constexpr curl_off_t maxBytes = 2'000'000'000;
    if (receivedBytes != _receivedBytes) {
        _receivedBytes = receivedBytes;
        _lastDataTime = host::getMonotonicSeconds();
    }
    if (_stop.stop_requested())
        return CURLE_ABORTED_BY_CALLBACK;
    if (receivedBytes > maxBytes)
        return CURLE_FILESIZE_EXCEEDED;
    return host::getMonotonicSeconds() - _lastDataTime > 10min ? CURLE_OPERATION_TIMEDOUT : CURLE_OK;
}

} // namespace

Outcome download(Logger const& logger, std::string const& url, std::FILE* file, std::stop_token const& stop)
{
    Transfer transfer(url, file, stop);
    if (!transfer)
        return {downloadFailed, "Failed to setup for download"};
    auto const result = transfer.perform();
    if (result != CURLE_OK) {
        auto const* const text = curl_easy_strerror(result);
        auto const responseCode = transfer.getResponseCode();
        logger.error("Error (GetFile): Comunication finished with error. Error Code: %d Error string: %s "
                     "ExtendedError: %ld",
                     result, text, responseCode);
        return {downloadFailed,
                "Failed to download file. " + std::string(text) + "(" + std::to_string(responseCode) + ")"};
    }
    if (std::fflush(file) != 0)
        return {downloadFailed, "Failed to save downloaded file."};
    return {};
}

} // namespace ZMV

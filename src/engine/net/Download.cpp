#include "engine/net/Download.h"

#include "engine/data/PacketSize.h"

#include <curl/curl.h>

struct Download::Transfer {
    CURLM* runner = curl_multi_init();
    CURL* request = curl_easy_init();
    std::string bytes, error;
    char reason[CURL_ERROR_SIZE]{}; // libcurl's description of its last error; may be empty
    bool isRunning = true, hasTimedOut = false;

    // Far larger than any of our files. Without a limit, a faulty server could fill up the memory.
    static constexpr size_t LargestFile = 512u << 20;

    static size_t Keep(char* data, size_t size, size_t count, void* into)
    {
        Transfer& transfer = *static_cast<Transfer*>(into);
        if (transfer.bytes.size() + size * count > LargestFile) {
            transfer.error = "the file is too large";
            return 0;
        }
        transfer.bytes.append(data, size * count);
        return size * count;
    }

    static int Prepare(void*, curl_socket_t socket, curlsocktype)
    {
        LimitPackets(socket);
        return CURL_SOCKOPT_OK;
    }

    ~Transfer()
    {
        curl_multi_remove_handle(runner, request);
        curl_easy_cleanup(request);
        curl_multi_cleanup(runner);
    }
};

Download::Download(const std::string& address) : transfer(std::make_unique<Transfer>())
{
    constexpr long LongestConnecting = 10, LongestSilence = 30; // seconds
    CURL* request = transfer->request;
    curl_easy_setopt(request, CURLOPT_URL, address.c_str());
    // Ignores the system's proxy. It usually can't reach this machine or the home network, and a player who
    // needs it for the internet can't play there: the connections to the login and gate servers don't use a
    // proxy either.
    curl_easy_setopt(request, CURLOPT_PROXY, "");
    // Uses IPv4, as the connections to the login and gate servers do, so that Host is valid for them, too.
    // Also, some networks never answer when they are asked for a name's IPv6 address.
    curl_easy_setopt(request, CURLOPT_IPRESOLVE, CURL_IPRESOLVE_V4);
    curl_easy_setopt(request, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(request, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(request, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(request, CURLOPT_MAXREDIRS, 5L);
    curl_easy_setopt(request, CURLOPT_FAILONERROR, 1L);
    curl_easy_setopt(request, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(request, CURLOPT_CONNECTTIMEOUT, LongestConnecting);
    // After the timeout, doesn't wait for the thread that still looks up the name: it can take a minute.
    curl_easy_setopt(request, CURLOPT_QUICK_EXIT, 1L);
    curl_easy_setopt(request, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(request, CURLOPT_LOW_SPEED_TIME, LongestSilence);
    curl_easy_setopt(request, CURLOPT_SOCKOPTFUNCTION, &Transfer::Prepare);
    curl_easy_setopt(request, CURLOPT_ERRORBUFFER, transfer->reason);
    curl_easy_setopt(request, CURLOPT_WRITEFUNCTION, &Transfer::Keep);
    curl_easy_setopt(request, CURLOPT_WRITEDATA, transfer.get());
    curl_multi_add_handle(transfer->runner, request);
}

Download::Download(Download&&) noexcept = default;
Download::~Download() = default;

bool Download::IsRunning()
{
    if (!transfer->isRunning)
        return false;
    int running = 0;
    CURLMcode code = curl_multi_perform(transfer->runner, &running);
    if (code != CURLM_OK) {
        transfer->error = curl_multi_strerror(code);
        return transfer->isRunning = false;
    }
    int left = 0;
    while (const CURLMsg* message = curl_multi_info_read(transfer->runner, &left)) {
        if (message->msg != CURLMSG_DONE)
            continue;
        transfer->isRunning = false;
        transfer->hasTimedOut = message->data.result == CURLE_OPERATION_TIMEDOUT;
        if (message->data.result != CURLE_OK && transfer->error.empty())
            transfer->error = *transfer->reason ? transfer->reason : curl_easy_strerror(message->data.result);
    }
    return transfer->isRunning;
}

float Download::Progress() const
{
    if (!transfer->isRunning && transfer->error.empty())
        return 1.0f;
    curl_off_t size = 0;
    curl_easy_getinfo(transfer->request, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &size);
    return size > 0 ? std::min(float(transfer->bytes.size()) / float(size), 1.0f) : 0.0f;
}

const std::string& Download::Error() const
{
    return transfer->error;
}
bool Download::HasTimedOut() const
{
    return transfer->hasTimedOut;
}
std::string Download::Host() const
{
    const char* host = nullptr;
    curl_easy_getinfo(transfer->request, CURLINFO_PRIMARY_IP, &host);
    return host ? host : "";
}
const std::string& Download::Bytes() const
{
    return transfer->bytes;
}

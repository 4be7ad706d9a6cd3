/*
 * Turns curl's callbacks into blocking reads. The constructor of `HttpStream` borrows a connection
 * for the server, configures it and drives it until a successful header has arrived; `Read` then
 * drives it further only when the buffer is used up. `Run` lets curl work until its condition
 * holds, and curl calls `ReceiveHeader` and `ReceiveBody` on the reader's own thread, so the
 * buffer needs no lock. Destroying the transfer returns the connection.
 */
#include "engine/network/HttpStream.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/network/HttpConnection.h"
#include "engine/text/Encoding.h"

namespace engine {
namespace {

using Steady = std::chrono::steady_clock;
using std::chrono::milliseconds;

// The most bytes that may wait for the reader; then the server has to wait, too.
constexpr size_t BufferSize = 256 * 1024;

struct Address {
    std::string url;
    std::string server;
};

Address ParseAddress(const std::string& text) {
    std::unique_ptr<CURLU, void (*)(CURLU*)> parsed(curl_url(), curl_url_cleanup);
    // Addresses are put together from names that may hold blanks and Chinese characters.
    CURLUcode failure = curl_url_set(parsed.get(), CURLUPART_URL, text.c_str(), CURLU_URLENCODE);
    if (failure != CURLUE_OK) throw HttpError(std::string("no web address: ") + curl_url_strerror(failure));
    auto part = [&](CURLUPart which, unsigned flags = 0) {
        char* value = nullptr;
        if (curl_url_get(parsed.get(), which, &value, flags) != CURLUE_OK) return std::string();
        std::string copy = value;
        curl_free(value);
        return copy;
    };
    std::string scheme = part(CURLUPART_SCHEME);
    if (scheme != "http" && scheme != "https") throw HttpError("no web address: it begins with " + scheme);
    return {part(CURLUPART_URL),
            scheme + "://" + part(CURLUPART_HOST) + ":" + part(CURLUPART_PORT, CURLU_DEFAULT_PORT)};
}

}  // namespace

// The state of one transfer. curl holds its address for the callbacks, so it cannot be copied and
// lives on the heap, where it stays put when the `HttpStream` is moved.
struct HttpStream::Transfer {
    Transfer(HttpConnections& connections, const HttpOptions& options)
        : connections(connections),
          options(options),
          totalDeadline(options.totalTimeout > milliseconds(0) ? Steady::now() + options.totalTimeout
                                                               : Steady::time_point::max()) {
        // `ReceiveBody` never goes beyond this size, so its insert does not allocate and cannot
        // throw through curl's C code.
        buffer.reserve(BufferSize);
    }
    Transfer(const Transfer&) = delete;
    Transfer& operator=(const Transfer&) = delete;
    ~Transfer();

    void Open(const std::string& url);
    void Configure(const std::string& url);
    size_t Read(std::span<uint8_t> target);

    // Goes on with the transfer until `ready` returns true or the transfer ends.
    template <class Ready>
    void Run(Steady::time_point deadline, Ready&& ready);
    void CheckResult() const;
    int Status() const;
    HttpError StatusError() const { return HttpError("HTTP status " + std::to_string(Status()), Status()); }

    size_t ReceiveHeader(std::string_view text);
    size_t ReceiveBody(std::string_view bytes);

    HttpConnections& connections;
    const HttpOptions options;
    const Steady::time_point totalDeadline;
    std::string server;
    std::unique_ptr<HttpConnections::Connection> httpConnection;
    std::unique_ptr<curl_slist, void (*)(curl_slist*)> headers{nullptr, curl_slist_free_all};
    std::optional<std::stop_callback<std::function<void()>>> wake;

    curl_off_t length = -1;
    std::vector<uint8_t> buffer;
    size_t readOffset = 0;
    bool isPaused = false;   // the server waits until the buffer is read
    bool hasAnswer = false;  // with a status that means success
    bool ended = false;
    CURLcode result = CURLE_OK;
    std::string refusal;  // why this side has broken the transfer off
    char curlError[CURL_ERROR_SIZE] = "";
};

// The order matters. Ending `wake` first waits for a callback that is running, so none can touch
// the connection after its return. The handle is then taken out, which breaks off an unfinished
// transfer, and reset, which drops its pointers into this object but keeps the open connection. If
// `Open` never got a connection, there is nothing to undo.
HttpStream::Transfer::~Transfer() {
    if (!httpConnection) return;
    wake.reset();
    curl_multi_remove_handle(httpConnection->multiHandle, httpConnection->easyHandle);
    curl_easy_reset(httpConnection->easyHandle);
    connections.ReleaseConnection(server, std::move(httpConnection));
}

void HttpStream::Transfer::Open(const std::string& url) {
    Address address = ParseAddress(url);
    // Waiting for a free connection and for the answer share this one time limit.
    const auto deadline = std::min(totalDeadline, Steady::now() + options.responseTimeout);
    httpConnection = connections.TryAcquireConnection(address.server, deadline, options.stop);
    if (!httpConnection)
        throw HttpError(options.stop.stop_requested() ? "aborted" : "too many connections to the server");
    server = std::move(address.server);
    // curl_multi_wakeup may be called from any thread. It ends the wait in `Run`, which then sees
    // the stop.
    wake.emplace(options.stop, [transfers = httpConnection->multiHandle] { curl_multi_wakeup(transfers); });

    Configure(address.url);
    curl_multi_add_handle(httpConnection->multiHandle, httpConnection->easyHandle);
    Run(deadline, [&] { return hasAnswer; });
    if (!hasAnswer) {
        // curl counts only statuses from 400 on as errors, so a 304, for example, passes this
        // check and is thrown below.
        CheckResult();
        if (Status() / 100 == 2) throw HttpError("the answer ends in its header");
        throw StatusError();
    }
    curl_easy_getinfo(httpConnection->easyHandle, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
}

void HttpStream::Transfer::Configure(const std::string& url) {
    auto set = [this](CURLoption option, auto value) {
        CURLcode failure = curl_easy_setopt(httpConnection->easyHandle, option, value);
        if (failure != CURLE_OK) throw HttpError(curl_easy_strerror(failure));
    };
    set(CURLOPT_URL, url.c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    set(CURLOPT_SSL_VERIFYPEER, 1L);
    set(CURLOPT_SSL_VERIFYHOST, 2L);
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_MAXREDIRS, 10L);
    set(CURLOPT_FAILONERROR, 1L);
    set(CURLOPT_SUPPRESS_CONNECT_HEADERS, 1L);  // a proxy's own answer is not the server's
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_QUICK_EXIT, 1L);  // an aborted transfer does not wait for the look-up of its host
    set(CURLOPT_ERRORBUFFER, curlError);
    if (options.offset > 0) set(CURLOPT_RESUME_FROM_LARGE, static_cast<curl_off_t>(options.offset));
    if (!options.userAgent.empty()) set(CURLOPT_USERAGENT, options.userAgent.c_str());
    if (!options.contentType.empty()) {
        // curl does not copy the list, so `headers` keeps it until the transfer is over.
        headers.reset(curl_slist_append(nullptr, ("Content-Type: " + options.contentType).c_str()));
        set(CURLOPT_HTTPHEADER, headers.get());
    }

    using Write = size_t (*)(char*, size_t, size_t, void*);
    set(CURLOPT_HEADERDATA, this);
    set(CURLOPT_HEADERFUNCTION, static_cast<Write>([](char* data, size_t, size_t size, void* self) {
            return static_cast<Transfer*>(self)->ReceiveHeader({data, size});
        }));
    set(CURLOPT_WRITEDATA, this);
    set(CURLOPT_WRITEFUNCTION, static_cast<Write>([](char* data, size_t, size_t size, void* self) {
            return static_cast<Transfer*>(self)->ReceiveBody({data, size});
        }));
}

// curl calls this once for each header line. After a redirection, the blank line behind the 301 is
// passed over and the one behind the 200 sets `hasAnswer`. Returning 0 for a line makes curl break
// off with a write error.
size_t HttpStream::Transfer::ReceiveHeader(std::string_view text) {
    // The header ends with a blank line. The header of a redirection or of an error does not count.
    if (text != "\r\n" && text != "\n") return text.size();
    int status = Status();
    if (status / 100 != 2) return text.size();
    // A 200 would bring the body from its first byte instead of from `offset`.
    if (options.offset > 0 && status != 206) {
        refusal = "the server does not continue a transfer";
        return 0;
    }
    hasAnswer = true;
    return text.size();
}

// Takes a piece whole or not at all. With 250'000 bytes waiting and 16'384 arriving, the sum of
// 266'384 is over 262'144, so the transfer pauses; curl keeps the piece and delivers it again
// after `Read` has lifted the pause.
size_t HttpStream::Transfer::ReceiveBody(std::string_view bytes) {
    if (buffer.size() + bytes.size() > BufferSize) {
        isPaused = true;
        return CURL_WRITEFUNC_PAUSE;
    }
    buffer.insert(buffer.end(), bytes.begin(), bytes.end());
    return bytes.size();
}

size_t HttpStream::Transfer::Read(std::span<uint8_t> target) {
    if (readOffset == buffer.size()) {
        buffer.clear();
        readOffset = 0;
        // The pause is lifted only after the buffer is empty, and `isPaused` is cleared before the
        // call, because curl may deliver the kept piece from within curl_easy_pause and pause
        // again.
        if (std::exchange(isPaused, false)) curl_easy_pause(httpConnection->easyHandle, CURLPAUSE_CONT);
        Run(Steady::now() + options.readTimeout, [&] { return !buffer.empty(); });
        // Bytes that came before a failure are handed out first; the next call then throws.
        if (buffer.empty()) CheckResult();
    }
    size_t count = std::min(target.size(), buffer.size() - readOffset);
    std::copy_n(buffer.begin() + static_cast<ptrdiff_t>(readOffset), count, target.begin());
    readOffset += count;
    return count;
}

template <class Ready>
void HttpStream::Transfer::Run(Steady::time_point deadline, Ready&& ready) {
    deadline = std::min(deadline, totalDeadline);
    while (!ready() && !ended) {
        if (options.stop.stop_requested()) throw HttpError("aborted");
        int running = 0, more = 0;
        curl_multi_perform(httpConnection->multiHandle, &running);
        while (CURLMsg* message = curl_multi_info_read(httpConnection->multiHandle, &more)) {
            if (message->msg != CURLMSG_DONE) continue;
            ended = true;
            result = message->data.result;
        }
        // Checked again before the poll, which would otherwise wait although the bytes are there.
        if (ready() || ended) return;
        // Rounded up, so that a remainder of 0.4 ms still waits 1 ms instead of counting as a
        // time-out.
        auto rest = std::chrono::ceil<milliseconds>(deadline - Steady::now());
        if (rest <= milliseconds(0)) throw HttpError("time-out");
        // A long `rest` might not fit into an int; after at most 60 s the loop goes round again.
        curl_multi_poll(httpConnection->multiHandle, nullptr, 0,
                        static_cast<int>(std::min(rest, milliseconds(60'000)).count()), nullptr);
    }
}

void HttpStream::Transfer::CheckResult() const {
    if (result == CURLE_OK) return;
    // The refusal goes first, since curl knows it only as a write error.
    if (!refusal.empty()) throw HttpError(refusal);
    if (result == CURLE_HTTP_RETURNED_ERROR) throw StatusError();
    throw HttpError(*curlError ? curlError : curl_easy_strerror(result));
}

int HttpStream::Transfer::Status() const {
    long status = 0;
    curl_easy_getinfo(httpConnection->easyHandle, CURLINFO_RESPONSE_CODE, &status);
    return static_cast<int>(status);
}

HttpStream::HttpStream(HttpConnections& connections, const std::string& url, const HttpOptions& options)
    : transfer_(std::make_unique<Transfer>(connections, options)) {
    // If this throws, `transfer_` is already complete and is destroyed, which gives back the
    // connection.
    transfer_->Open(url);
}

HttpStream::HttpStream(HttpStream&&) noexcept = default;
HttpStream& HttpStream::operator=(HttpStream&&) noexcept = default;
HttpStream::~HttpStream() = default;

int64_t HttpStream::AnnouncedLength() const { return transfer_->length; }

size_t HttpStream::Read(std::span<uint8_t> buffer) { return transfer_->Read(buffer); }

std::string HttpStream::ReadAllText(size_t maxBytes) {
    std::vector<uint8_t> piece(16 * 1024);
    std::string text;
    while (size_t count = Read(piece)) {
        // Checked before appending, so the text never grows beyond the limit.
        if (text.size() + count > maxBytes) throw HttpError("the answer is too long");
        text += CharsOf(std::span(piece).first(count));
    }
    return std::string(WithoutByteOrderMark(text));
}

}  // namespace engine

/*
 * Runs GET requests on pool threads and hands their results to the thread that polls. `Start`
 * reads local files at once; otherwise it posts a `Transfer`, which the request and the worker own
 * together. The worker fills it and sets `finished`, and `Poll` then moves the results into the
 * request. `FetchThreads` limits the transfers for each server and queues the rest.
 */
#include "engine/network/HttpFetch.h"

#include <atomic>
#include <chrono>
#include <deque>
#include <limits>
#include <map>
#include <mutex>
#include <utility>

#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/network/HttpStream.h"
#include "engine/object/Runtime.h"
#include "engine/text/Encoding.h"
#include "engine/thread/ThreadPool.h"

namespace engine {
namespace {

constexpr std::chrono::seconds MaxSilence{60};
constexpr size_t MaxAnswerBytes = 256 << 20;

constexpr int maxTransfersPerServer = 6;
constexpr size_t maxThreads = 64;

// Returns the part of an address that names the server: "http://example.org:80/a/b" → "http://example.org:80".
std::string ServerOf(const std::string& address) {
    size_t start = address.find("://");
    // The search starts behind "://", whose slashes would otherwise end the server's name too
    // early.
    return address.substr(0, address.find_first_of("/?#", start == std::string::npos ? 0 : start + 3));
}

// The threads of one game that fetch. A server that does not answer blocks only a few of them.
class FetchThreads {
public:
    HttpConnections& connections = Shared<HttpConnections>();

    // Returns false only if the pool refuses the work; work that has to wait for its server takes
    // no thread and counts as accepted.
    bool Post(const std::string& server, ThreadPool::Work work) {
        std::lock_guard lock(mutex_);
        Server& entry = servers_[server];
        if (entry.busy == maxTransfersPerServer) {
            entry.waiting.push_back(std::move(work));
            return true;
        }
        ++entry.busy;
        if (pool_.Post([this, server, work](std::stop_token quit) { Serve(server, work, quit); })) return true;
        --entry.busy;
        return false;
    }

private:
    struct Server {
        int busy = 0;
        std::deque<ThreadPool::Work> waiting;
    };

    // Runs the work and then whatever waits for the same server, on the same thread. `busy` stays
    // as it is when the thread takes over waiting work: with 6 busy and one waiting, the first to
    // finish starts the seventh, and 6 are still busy.
    void Serve(const std::string& server, ThreadPool::Work work, const std::stop_token& quit) {
        while (work) {
            // Runs without the lock, or no other thread could post or finish meanwhile.
            work(quit);
            std::lock_guard lock(mutex_);
            auto entry = servers_.find(server);
            work = nullptr;
            if (!entry->second.waiting.empty()) {
                work = std::move(entry->second.waiting.front());
                entry->second.waiting.pop_front();
            } else if (--entry->second.busy == 0) {
                servers_.erase(entry);
            }
        }
    }

    std::mutex mutex_;
    std::map<std::string, Server> servers_;
    // Declared last, so it is destroyed first, while the mutex and the map that its threads use
    // still exist.
    ThreadPool pool_{"http fetch", maxThreads, std::numeric_limits<size_t>::max()};
};

}  // namespace

// The data that the request shares with its worker thread, which writes the results before it sets `finished`.
struct HttpFetch::Transfer {
    void Run(HttpConnections& connections, const std::string& address);

    std::stop_source stop;
    std::atomic<int64_t> received = 0, length = -1;
    std::vector<uint8_t> bytes;
    std::string error;
    int status = 0;
    std::atomic<bool> finished = false;
};

void HttpFetch::Transfer::Run(HttpConnections& connections, const std::string& address) {
    try {
        HttpStream stream(connections, address,
                          {.responseTimeout = MaxSilence, .readTimeout = MaxSilence, .stop = stop.get_token()});
        length = stream.AnnouncedLength();
        std::vector<uint8_t> piece(64 * 1024);
        while (size_t count = stream.Read(piece)) {
            if (bytes.size() + count > MaxAnswerBytes) throw HttpError("the answer is too long");
            bytes.insert(bytes.end(), piece.begin(), piece.begin() + static_cast<ptrdiff_t>(count));
            received += static_cast<int64_t>(count);
        }
    } catch (const HttpError& failure) {
        error = failure.what();
        status = failure.FailureStatus();
    } catch (const std::exception& failure) {
        error = failure.what();
    }
    // Comes last: once `Poll` sees true, it reads the other fields without a lock.
    finished = true;
}

HttpFetch::HttpFetch() = default;
HttpFetch::~HttpFetch() = default;

Ptr<HttpFetch> HttpFetch::Start(const std::string& address) {
    auto fetch = New<HttpFetch>();
    try {
        if (auto path = Shared<Folders>().LocalPath(address)) {
            fetch->bytes_ = files::ReadBytes(*path);
            fetch->Finish();
            return fetch;
        }
    } catch (const FileError& failure) {
        fetch->error_ = failure.what();
        fetch->Finish();
        return fetch;
    }

    auto transfer = std::make_shared<Transfer>();
    FetchThreads& threads = Shared<FetchThreads>();
    bool isPosted = threads.Post(ServerOf(address), [transfer, address, &threads](std::stop_token quit) {
        // The transfer's stop source serves two causes: the pool's end, passed on here, and
        // `AbortAndRelease`.
        std::stop_callback whenQuitting(quit, [&] { transfer->stop.request_stop(); });
        transfer->Run(threads.connections, address);
    });
    if (!isPosted) {
        transfer->error = "no thread is left for the transfer";
        transfer->finished = true;
    }
    // `Poll` takes a missing transfer for a released request, so it is set before tracking begins.
    fetch->transfer_ = std::move(transfer);
    Track(fetch);
    return fetch;
}

float HttpFetch::Progress() const {
    if (Done() || !transfer_) return 1;
    auto received = static_cast<float>(transfer_->received);
    // A length of -1 or 0 takes the second formula: 1'000'000 bytes give 0.5, and 3'000'000 give
    // 0.75.
    auto length = static_cast<float>(transfer_->length);
    // Without a known length, the progress nears 1 but never gets there.
    return length > 0 ? received / length : received / (received + 1'000'000);
}

std::string HttpFetch::Text() const { return std::string(WithoutByteOrderMark(CharsOf(bytes_))); }

// Does not wait for the worker, whose own share keeps the transfer alive until it has noticed the
// stop.
void HttpFetch::AbortAndRelease() {
    bytes_ = {};
    if (!transfer_) return;
    transfer_->stop.request_stop();
    transfer_ = nullptr;
}

bool HttpFetch::Poll() {
    if (!transfer_) {
        error_ = "released";
        return true;
    }
    if (!transfer_->finished) return false;
    error_ = std::move(transfer_->error);
    status_ = transfer_->status;
    // After a failure, the bytes received so far are dropped with the transfer.
    if (error_.empty()) bytes_ = std::move(transfer_->bytes);
    transfer_ = nullptr;
    return true;
}

}  // namespace engine

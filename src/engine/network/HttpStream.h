// Reads the answer to one GET request piece by piece, on a thread that may block. Certificates are always checked.
//
//   HttpStream answer(connections, address, {.offset = file.Length(), .stop = stop});
//   while (size_t count = answer.Read(buffer)) file.Write(std::span(buffer).first(count));
#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <span>
#include <stop_token>
#include <string>

#include "engine/network/HttpConnections.h"
#include "engine/network/HttpError.h"

namespace engine {

struct HttpOptions {
    std::string contentType{};
    std::string userAgent{};
    // The first byte that is wanted. It is a failure if the server begins elsewhere.
    int64_t offset = 0;
    std::chrono::milliseconds responseTimeout{10'000};  // until the answer begins
    std::chrono::milliseconds readTimeout{10'000};      // for each `Read`
    std::chrono::milliseconds totalTimeout{0};          // until the end of the answer; 0 is no limit
    // Aborts the calls that block, from any thread.
    std::stop_token stop{};
};

class HttpStream {
public:
    // Sends the request and blocks until the answer begins. Throws HttpError, also for a status that means failure.
    HttpStream(HttpConnections& connections, const std::string& url, const HttpOptions& options = {});
    HttpStream(HttpStream&&) noexcept;
    HttpStream& operator=(HttpStream&&) noexcept;
    // Breaks off a transfer that has not ended.
    ~HttpStream();

    // The number of bytes that the server has announced, from the offset on; -1 if it has not.
    int64_t AnnouncedLength() const;
    // Blocks until bytes arrive, and returns how many are in `buffer` now; 0 at the end. A body that is cut short
    // throws HttpError.
    size_t Read(std::span<uint8_t> buffer);
    // Returns the rest of the answer, as UTF-8 without a byte-order mark. Throws HttpError if there is more than
    // `maxBytes`.
    std::string ReadAllText(size_t maxBytes);

private:
    struct Transfer;
    std::unique_ptr<Transfer> transfer_;
};

}  // namespace engine

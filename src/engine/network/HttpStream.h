// The answer to one GET request, read piece by piece on a thread that may block. Certificates are always checked.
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
    // The first byte wanted. A server that would begin elsewhere is a failure.
    int64_t offset = 0;
    std::chrono::milliseconds responseTimeout{10'000};  // until the answer begins
    std::chrono::milliseconds readTimeout{10'000};      // for each `Read`
    std::chrono::milliseconds totalTimeout{0};          // until the end of the answer; 0 is no limit
    // Aborts whatever blocks, from any thread.
    std::stop_token stop{};
};

class HttpStream {
public:
    // Blocks until the answer begins. Throws HttpError, also for a status that does not mean success.
    HttpStream(HttpConnections& connections, const std::string& url, const HttpOptions& options = {});
    HttpStream(HttpStream&&) noexcept;
    HttpStream& operator=(HttpStream&&) noexcept;
    // Ends the transfer, whole or not.
    ~HttpStream();

    // The announced number of bytes, from the offset on, or -1.
    int64_t Length() const;
    // Blocks until something came. 0 at the end; a body that is cut short throws HttpError.
    size_t Read(std::span<uint8_t> buffer);
    // All that is left, as UTF-8 without a byte-order mark. A longer answer throws HttpError.
    std::string ReadText(size_t maxBytes);

private:
    struct Transfer;
    std::unique_ptr<Transfer> transfer_;
};

}  // namespace engine

// One connection: the objects that curl needs for one transfer at a time, with the connection that the last transfer
// has left open. Only for this folder.
#pragma once

#include <curl/curl.h>

#include <new>

#include "engine/network/HttpConnections.h"

namespace engine {

struct HttpConnections::Line {
    Line() : transfers(curl_multi_init()), transfer(curl_easy_init()) {
        if (!transfers || !transfer) throw std::bad_alloc();
    }
    Line(const Line&) = delete;
    Line& operator=(const Line&) = delete;
    ~Line() {
        curl_easy_cleanup(transfer);
        curl_multi_cleanup(transfers);
    }

    CURLM* const transfers;
    CURL* const transfer;
};

}  // namespace engine

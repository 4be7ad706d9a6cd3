// One connection: the objects that curl needs for one transfer at a time, with the connection that the last transfer
// has left open. Only for this folder.
#pragma once

#include <curl/curl.h>

#include <new>

#include "engine/network/HttpConnections.h"

namespace engine {

struct HttpConnections::Connection {
    Connection() : multiHandle(curl_multi_init()), easyHandle(curl_easy_init()) {
        if (!multiHandle || !easyHandle) throw std::bad_alloc();
    }
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;
    ~Connection() {
        curl_easy_cleanup(easyHandle);
        curl_multi_cleanup(multiHandle);
    }

    CURLM* const multiHandle;
    CURL* const easyHandle;
};

}  // namespace engine

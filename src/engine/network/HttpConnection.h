// Holds the objects that curl needs for one transfer at a time, and the connection that the last transfer has left
// open. Only this folder uses it.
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

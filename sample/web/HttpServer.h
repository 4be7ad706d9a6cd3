// A small web server inside an event loop: one function answers every GET request. Parts of files can be asked for.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

struct event_base;
struct evhttp;
struct evhttp_request;

namespace sample {

struct HttpRequest {
    std::string path;
    std::map<std::string, std::string> query;
};

struct HttpReply {
    std::string body{};
    int status = 200;
    // The length that is announced in place of the body's own, so that the transfer breaks off. For tests.
    std::optional<size_t> announcedLength{};
};

class HttpServer {
public:
    using HttpHandler = std::function<HttpReply(const HttpRequest& request)>;

    // Listens on this port, or on any free one for 0. Throws std::system_error when it can't.
    HttpServer(event_base* loop, const std::string& host, int port, HttpHandler handler);

    int Port() const { return port_; }

    size_t bytesPerSecond = 0;  // bytes a second that each answer gets; 0 = no limit

private:
    struct Free {
        void operator()(evhttp* server) const;
    };
    void Serve(evhttp_request* request) const;

    const HttpHandler handler_;
    std::unique_ptr<evhttp, Free> server_;
    int port_ = 0;
};

}  // namespace sample

/*
 * Runs libevent's HTTP server on a given event loop and turns each request into a call of one
 * handler. The constructor binds the socket and finds out the real port; from then on the loop
 * calls `Serve` for each request. `Serve` parses the request, asks the handler, cuts the body to
 * the requested range and sends it. An answer longer than a tenth of a second's share goes to a
 * `SlowReply` when the speed is limited, which lives on the loop by itself. The idle timeout is
 * lifted during an answer and set again after it.
 */
#include "web/HttpServer.h"

#include <event2/buffer.h>
#include <event2/bufferevent.h>
#include <event2/event.h>
#include <event2/http.h>
#include <event2/keyvalq_struct.h>
#include <netinet/in.h>
#include <sys/socket.h>

#include <cerrno>
#include <memory>
#include <system_error>

#include "engine/text/Numbers.h"

namespace sample {
namespace {

constexpr int requestTimeout = 10;  // seconds until the client sends a request
// Seconds in which a client takes nothing of its answer: a slow line takes megabytes at a time.
constexpr int sendTimeout = 120;
// 16384 bytes, applied to the headers and to the body separately.
constexpr ptrdiff_t longestRequest = 16 << 10;

// Returns the first byte that "bytes=100-" asks for, the only form of range that is served; 0 for anything else.
size_t FirstRequestedByte(const char* range) {
    std::string_view text = range ? range : "";
    if (!text.starts_with("bytes=") || !text.ends_with("-")) return 0;
    // "bytes=100-" has 10 characters, so 3 are taken from place 6: "100". The length can't fall
    // below zero, since a text that passed both tests has at least 7 characters.
    return engine::ParseOr<size_t>(text.substr(6, text.size() - 7), 0);
}

HttpRequest ParseRequest(evhttp_request* request) {
    HttpRequest parsed;
    const evhttp_uri* address = evhttp_request_get_evhttp_uri(request);
    // libevent allocates the decoded path with `malloc`, hence the `free`. The 0 leaves a plus
    // sign as it is. If decoding fails, the path stays empty.
    if (char* path = evhttp_uridecode(evhttp_uri_get_path(address), 0, nullptr)) {
        parsed.path = path;
        free(path);
    }
    evkeyvalq values{};
    const char* query = evhttp_uri_get_query(address);
    if (query && evhttp_parse_query_str(query, &values) == 0) {
        // Copies keys and values, as the list is freed below. Of repeated keys the last one wins:
        // "a=1&a=2" leaves "2".
        for (const evkeyval* value = values.tqh_first; value; value = value->next.tqe_next)
            parsed.query[value->key] = value->value;
    }
    // Also runs without a query: `values` was zeroed, which is an empty list.
    evhttp_clear_headers(&values);
    return parsed;
}

// Closes the connection when the client takes nothing of its answer for `sendTimeout` seconds, or sends nothing for
// `idleTimeout`, which is null while the client is being answered.
void SetTimeouts(evhttp_request* request, const timeval* idleTimeout) {
    constexpr timeval writeTimeout{sendTimeout, 0};
    bufferevent_set_timeouts(evhttp_connection_get_bufferevent(evhttp_request_get_connection(request)), idleTimeout,
                             &writeTimeout);
}
void SetIdleTimeout(evhttp_request* request, void*) {
    constexpr timeval next{requestTimeout, 0};
    SetTimeouts(request, &next);
}

// Sends a long answer on a slow line, a piece each tenth of a second. It deletes itself once all is sent or the client
// has gone.
class SlowReply {
public:
    using Body = std::unique_ptr<evbuffer, void (*)(evbuffer*)>;

    // The new object belongs to nobody else: either `Send` deletes it after the last piece, or
    // `stop` does when the connection closes earlier. Its timer and the rest of the body go with
    // it.
    static void Start(evhttp_request* request, int status, Body body, size_t piece) {
        evhttp_send_reply_start(request, status, nullptr);
        auto* reply = new SlowReply{request, std::move(body), piece};
        evhttp_connection* connection = evhttp_request_get_connection(request);
        auto stop = [](evhttp_connection*, void* self) {
            const std::unique_ptr<SlowReply> reply(static_cast<SlowReply*>(self));
            // A client that hung up in the middle leaves a request without a connection, which only this call frees.
            if (!evhttp_request_get_connection(reply->request_)) evhttp_send_reply_end(reply->request_);
        };
        evhttp_connection_set_closecb(connection, stop, reply);
        // Bound to no file, and persistent, so it fires again and again without being added anew.
        reply->timer_.reset(event_new(evhttp_connection_get_base(connection), -1, EV_PERSIST, &SlowReply::Send, reply));
        const timeval pause{0, 100'000};
        event_add(reply->timer_.get(), &pause);
    }

private:
    // Private, so that only `Start` creates replies, and on the heap, which `delete` in `Send` and
    // `stop` needs.
    SlowReply(evhttp_request* request, Body body, size_t piece)
        : request_(request), body_(std::move(body)), piece_(piece) {}

    static void Send(int, short, void* self) {
        auto* reply = static_cast<SlowReply*>(self);
        const Body piece(evbuffer_new(), evbuffer_free);
        // Moves at most `piece_` bytes out of the body, and less at the end: 25 bytes in pieces of
        // 10 go out as 10, 10 and 5.
        evbuffer_remove_buffer(reply->body_.get(), piece.get(), reply->piece_);
        evhttp_send_reply_chunk(reply->request_, piece.get());
        if (evbuffer_get_length(reply->body_.get()) > 0) return;
        // The request is kept aside because `delete` takes the member away. The close callback has
        // to be removed first: ending the reply may close the connection, and `stop` would then
        // delete the same object again.
        evhttp_request* request = reply->request_;
        evhttp_connection_set_closecb(evhttp_request_get_connection(request), nullptr, nullptr);
        delete reply;
        evhttp_send_reply_end(request);
    }

    evhttp_request* request_;
    Body body_;
    const size_t piece_;
    std::unique_ptr<event, void (*)(event*)> timer_{nullptr, event_free};
};

}  // namespace

// Defined here because the header only declares `evhttp` and does not include libevent.
void HttpServer::Free::operator()(evhttp* server) const { evhttp_free(server); }

HttpServer::HttpServer(event_base* loop, const std::string& host, int port, HttpHandler handler)
    : handler_(std::move(handler)), server_(evhttp_new(loop)) {
    evhttp_set_allowed_methods(server_.get(), EVHTTP_REQ_GET);
    evhttp_set_timeout(server_.get(), requestTimeout);
    evhttp_set_max_headers_size(server_.get(), longestRequest);
    evhttp_set_max_body_size(server_.get(), longestRequest);
    auto serve = [](evhttp_request* request, void* self) { static_cast<HttpServer*>(self)->Serve(request); };
    // libevent keeps `this`, so the server must stay at its address for as long as it exists.
    evhttp_set_gencb(server_.get(), serve, this);
    auto* socket = evhttp_bind_socket_with_handle(server_.get(), host.c_str(), static_cast<uint16_t>(port));
    if (!socket)
        throw std::system_error(errno, std::generic_category(),
                                "the web site cannot listen on " + host + ':' + std::to_string(port));
    // Port 0 lets the system choose, so the real port is read back from the socket. The storage is
    // large enough for IPv4 and IPv6, and the port lies in it in network byte order.
    sockaddr_storage socketAddress{};
    socklen_t size = sizeof socketAddress;
    getsockname(evhttp_bound_socket_get_fd(socket), reinterpret_cast<sockaddr*>(&socketAddress), &size);
    port_ = ntohs(socketAddress.ss_family == AF_INET6 ? reinterpret_cast<sockaddr_in6&>(socketAddress).sin6_port
                                                      : reinterpret_cast<sockaddr_in&>(socketAddress).sin_port);
}

void HttpServer::Serve(evhttp_request* request) const {
    // While an answer is under way the client has nothing to send, so an idle timeout would cut
    // off long transfers.
    SetTimeouts(request, nullptr);
    evhttp_request_set_on_complete_cb(request, SetIdleTimeout, nullptr);
    HttpReply reply = handler_(ParseRequest(request));
    evkeyvalq* headers = evhttp_request_get_output_headers(request);
    // A range applies only to a full, successful answer whose length is its own.
    size_t first = reply.status == 200 && !reply.announcedLength
                       ? FirstRequestedByte(evhttp_find_header(evhttp_request_get_input_headers(request), "Range"))
                       : 0;
    // For a body of 500 bytes and "bytes=100-", the header says "bytes 100-499/500", 400 bytes
    // remain and the status is 206. A start beyond the end gets the whole body with 200. The
    // header is made before `erase`, which changes the size.
    if (first > 0 && first < reply.body.size()) {
        std::string whole = std::to_string(reply.body.size());
        std::string range =
            "bytes " + std::to_string(first) + '-' + std::to_string(reply.body.size() - 1) + '/' + whole;
        evhttp_add_header(headers, "Content-Range", range.c_str());
        reply.body.erase(0, first);
        reply.status = 206;
    }
    if (reply.announcedLength) {
        evhttp_add_header(headers, "Content-Length", std::to_string(*reply.announcedLength).c_str());
        evhttp_add_header(headers, "Connection", "close");
    }
    std::unique_ptr<evbuffer, void (*)(evbuffer*)> body(evbuffer_new(), evbuffer_free);
    // Copies the body, so it may still be on its way after `reply` is gone.
    evbuffer_add(body.get(), reply.body.data(), reply.body.size());
    // With 10240 bytes a second a piece has 1024 bytes: a body of 1023 goes out at once, one of
    // 1024 through `SlowReply`.
    if (bytesPerSecond == 0 || reply.body.size() < bytesPerSecond / 10)
        return evhttp_send_reply(request, reply.status, nullptr, body.get());
    // An answer sent in pieces would otherwise go out with chunked encoding, without telling its
    // length.
    if (!reply.announcedLength) evhttp_add_header(headers, "Content-Length", std::to_string(reply.body.size()).c_str());
    SlowReply::Start(request, reply.status, std::move(body), bytesPerSecond / 10);
}

}  // namespace sample

/*
 * Runs HttpStream over real loopback connections and checks what it sends, what it reads and how
 * it fails. FixedServer gives the same answer to each request, while tests that need pauses or
 * several behaviours script a LoopbackServer by path. Get and FailureOf open a stream for one
 * transfer and end it before they return, so its connection can go back to the fixture's
 * HttpConnections. The last test needs the openssl program for an HTTPS server and is skipped
 * without it.
 */
#include "engine/network/HttpStream.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <functional>
#include <future>
#include <string>
#include <vector>

#include "Listener.h"
#include "Threads.h"
#include "engine/io/TempFolder.h"
#include "engine/network/LoopbackServer.h"
#include "engine/text/Encoding.h"

namespace engine {
namespace {

using namespace std::chrono_literals;
using testing::HasSubstr;

using Connection = LoopbackServer::Connection;

// Answers every request on a connection with the same bytes, and notes the last request.
class FixedServer {
public:
    explicit FixedServer(std::string answer)
        : answer_(std::move(answer)), server_([this](Connection& connection) {
              while (true) {
                  std::string request = connection.ReadUntil("\r\n\r\n");
                  // An empty request means that the client has closed a kept connection, which
                  // ends this thread's loop.
                  if (request.empty()) return;
                  {
                      // The request is stored before the answer goes out, so a test that has seen
                      // the answer finds its own request. The lock is needed because Request is
                      // called on the test's thread.
                      std::lock_guard lock(mutex_);
                      request_ = std::move(request);
                  }
                  connection.Send(answer_);
                  // Without a length, only the end of the connection ends the answer.
                  if (answer_.find("Length:") == answer_.npos || answer_.find("cut") != answer_.npos) return;
              }
          }) {}

    std::string Url(std::string_view path = "/") const {
        return "http://127.0.0.1:" + std::to_string(server_.Port()) + std::string(path);
    }
    std::string Request() {
        std::lock_guard lock(mutex_);
        return request_;
    }
    int Connections() { return server_.ConnectionCount(); }

private:
    const std::string answer_;
    std::mutex mutex_;
    std::string request_;
    // Declared last, so its threads start after the other members exist and are joined before
    // those are destroyed.
    LoopbackServer server_;
};

// The head may carry further header lines after the status, separated by line ends; the length
// follows them and is counted from the body.
std::string Answer(std::string_view head, std::string_view body) {
    return "HTTP/1.1 " + std::string(head) + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" +
           std::string(body);
}

class HttpStreamTest : public testing::Test {
protected:
    std::string Get(const std::string& url, const HttpOptions& options = {}) {
        return HttpStream(connections, url, options).ReadAllText(100'000'000);
    }

    // Returns the error of a request that fails. If it doesn't, returns "no failure: " and the answer.
    std::string FailureOf(const std::string& url, const HttpOptions& options = {}) {
        // Only an HttpError is turned into text and sets `status`. After a success `status` keeps
        // its former value.
        try {
            return "no failure: " + Get(url, options);
        } catch (const HttpError& error) {
            status = error.FailureStatus();
            return error.what();
        }
    }

    HttpConnections connections;
    int status = -1;
};

TEST_F(HttpStreamTest, SendsRequestAndReadsAnswer) {
    FixedServer server(Answer("200 OK", "\xEF\xBB\xBFhello"));
    HttpStream stream(connections, server.Url("/ui/a b/包.zip?t=1"),
                      {.contentType = "application/x-www-form-urlencoded", .userAgent = "Mozilla/5.0"});
    // The mark's 3 bytes count: 3 + 5 = 8. The raw Read below takes the mark and "h", which leaves
    // exactly the 4 bytes that ReadAllText allows.
    EXPECT_EQ(stream.AnnouncedLength(), 8);
    std::vector<uint8_t> buffer(4);
    EXPECT_EQ(stream.Read(buffer), 4u);
    EXPECT_EQ(stream.ReadAllText(4), "ello");
    EXPECT_EQ(stream.Read(buffer), 0u);
    // The space becomes %20 and the Chinese character its three UTF-8 bytes, while the slashes and
    // the query stay as they are.
    EXPECT_THAT(server.Request(), testing::StartsWith("GET /ui/a%20b/%e5%8c%85.zip?t=1 HTTP/1.1\r\n"));
    EXPECT_THAT(server.Request(), HasSubstr("\r\nContent-Type: application/x-www-form-urlencoded\r\n"));
    EXPECT_THAT(server.Request(), HasSubstr("\r\nUser-Agent: Mozilla/5.0\r\n"));
    EXPECT_THAT(server.Request(), testing::Not(HasSubstr("Range")));

    EXPECT_EQ(Get(server.Url()), "hello") << "without the mark at the front";
    // The limit applies to the bytes received, with the mark: 8 are more than 7, though the text
    // alone would fit.
    EXPECT_THROW(HttpStream(connections, server.Url()).ReadAllText(7), HttpError);
}

TEST_F(HttpStreamTest, ConsecutiveTransfersShareConnection) {
    FixedServer server(Answer("200 OK", "x"));
    // Each stream has ended before the next begins, so one connection can serve all five.
    for (int i = 0; i < 5; ++i) EXPECT_EQ(Get(server.Url()), "x");
    EXPECT_EQ(server.Connections(), 1);
}

TEST_F(HttpStreamTest, ContinuesAtAnOffsetOrFails) {
    // Bytes 6 to 10 of 11 are the 5 bytes of "world", so the announced length is that of the part,
    // not of the whole file.
    FixedServer good(Answer("206 Partial Content\r\nContent-Range: bytes 6-10/11", "world"));
    HttpStream stream(connections, good.Url(), {.offset = 6});
    EXPECT_EQ(stream.AnnouncedLength(), 5);
    EXPECT_EQ(stream.ReadAllText(5), "world");
    EXPECT_THAT(good.Request(), HasSubstr("\r\nRange: bytes=6-\r\n"));

    // Appending any of these to the first part would spoil the file.
    for (const char* head : {"200 OK", "206 Partial Content\r\nContent-Range: bytes 0-4/11",
                             "416 Range Not Satisfiable", "200 OK\r\nContent-Range: bytes 6-10/11"}) {
        // The four heads stand for a server that ignores the range, one that sends another range,
        // one that refuses it, and one whose status contradicts its range.
        FixedServer server(Answer(head, "hello"));
        EXPECT_THAT(FailureOf(server.Url(), {.offset = 6}), testing::Not(HasSubstr("no failure"))) << head;
    }
}

TEST_F(HttpStreamTest, AnswerWithoutLengthIsReadToItsEnd) {
    FixedServer server("HTTP/1.1 200 OK\r\n\r\nup to the end");
    HttpStream stream(connections, server.Url());
    // Without a Content-Length the length is unknown, reported as -1, and the server's closing of
    // the connection marks the end.
    EXPECT_EQ(stream.AnnouncedLength(), -1);
    EXPECT_EQ(stream.ReadAllText(100), "up to the end");
}

TEST_F(HttpStreamTest, IncompleteOrErrorAnswersFail) {
    struct Case {
        std::string answer;
        // Expected FailureStatus: the HTTP status if that is the failure, and 0 if the transfer
        // fails in another way, even after a 200.
        int status;
        std::string text;
    };
    // Texts such as "rotocol" leave out the first letter, so either case matches. "/again" gets
    // the same redirect each time until the limit on redirects ends it. Of 100 announced bytes 3
    // arrive, which leaves 97; the chunk size 10 is hexadecimal, so 16 bytes are due and again 3
    // come.
    const Case cases[] = {
        {Answer("404 Not Found", "page"), 404, "HTTP status 404"},
        {Answer("500 Oh", ""), 500, "HTTP status 500"},
        {Answer("304 Not Modified", ""), 304, "HTTP status 304"},
        {Answer("302 Found", "no target"), 302, "HTTP status 302"},
        {Answer("302 Found\r\nLocation: file:///etc/hostname", ""), 0, "rotocol"},
        {Answer("302 Found\r\nLocation: ftp://127.0.0.1/", ""), 0, "rotocol"},
        {Answer("302 Found\r\nLocation: /again", ""), 0, "redirects"},
        {"HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\ncut", 0, "97 bytes remaining"},
        {"HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n10\r\ncut", 0, "closed"},
        {"HTTP/1.1 200 OK\r\n", 0, "header"},
        {"no HTTP at all", 0, "HTTP/0.9"},
    };
    for (const Case& entry : cases) {
        FixedServer server(entry.answer);
        EXPECT_THAT(FailureOf(server.Url()), HasSubstr(entry.text)) << entry.answer;
        EXPECT_EQ(status, entry.status) << entry.answer;
    }
    // This listener's port refuses connections, so the attempt fails at once instead of timing
    // out.
    const Listener closed(-1);
    EXPECT_THAT(FailureOf("http://127.0.0.1:" + std::to_string(closed.port)), HasSubstr("onnect"));
    for (const char* url : {"", "example", "file:///etc/hostname", "ftp://127.0.0.1/x", "http://"})
        EXPECT_THAT(FailureOf(url), HasSubstr("no web address")) << url;
}

TEST_F(HttpStreamTest, SilentServersCauseTimeouts) {
    LoopbackServer server([](Connection& connection) {
        std::string request = connection.ReadUntil("\r\n\r\n");
        // Sends 4 of the 9 announced bytes and then stays silent, so the header is complete and
        // only the read time-out can apply.
        if (request.starts_with("GET /head")) connection.Send("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf");
        if (request.starts_with("GET /drip")) {
            connection.Send("HTTP/1.1 200 OK\r\n\r\n");
            // Each piece comes in time, the whole never does.
            while (connection.Send("x")) std::this_thread::sleep_for(1ms);
        }
        connection.WaitForPeer();
    });
    std::string url = "http://127.0.0.1:" + std::to_string(server.Port());
    // Each path stalls at another stage and sets just the time-out for that stage: before the
    // header, within the body, and over the whole transfer.
    EXPECT_EQ(FailureOf(url + "/nothing", {.responseTimeout = 20ms}), "time-out");
    EXPECT_EQ(FailureOf(url + "/head", {.readTimeout = 20ms}), "time-out");
    EXPECT_EQ(FailureOf(url + "/drip", {.totalTimeout = 100ms}), "time-out");
}

TEST_F(HttpStreamTest, StopRequestAbortsBlockedTransfer) {
    std::promise<void> asked, reading;
    LoopbackServer server([&](Connection& connection) {
        if (connection.ReadUntil("\r\n\r\n").starts_with("GET /head")) {
            connection.Send("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\n");
            reading.set_value();
        } else {
            asked.set_value();
        }
        connection.WaitForPeer();
    });
    std::string url = "http://127.0.0.1:" + std::to_string(server.Port());
    // A transfer can block while it waits for the header or while it waits for the body; each path
    // brings it to one of these places, and its promise tells when the server has got there.
    for (auto [path, blocked] : {std::pair("/nothing", &asked), std::pair("/head", &reading)}) {
        // A stop can't be taken back, so each round needs a source of its own.
        std::stop_source source;
        auto failure = std::async(std::launch::async, [&, path = path] {
            // Both time-outs are longer than the 20 s the test waits, so only the stop request can
            // end the transfer in time.
            return FailureOf(url + path, {.responseTimeout = 60s, .readTimeout = 60s, .stop = source.get_token()});
        });
        blocked->get_future().wait();
        std::this_thread::sleep_for(300ms);  // until the library's own timers are over, which would wake it, too
        source.request_stop();
        ASSERT_EQ(failure.wait_for(20s), std::future_status::ready);
        EXPECT_EQ(failure.get(), "aborted");
        // With a token that is already stopped, the stream must fail before it connects. Even an
        // empty connection would set `asked` a second time, which throws on the server's thread.
        EXPECT_EQ(FailureOf(url + path, {.stop = source.get_token()}), "aborted");
    }
}

TEST_F(HttpStreamTest, FastServerWaitsForASlowReader) {
    std::string body;
    // Rising numbers written one after another make a text in which a lost, repeated or swapped
    // piece shows.
    for (int i = 0; body.size() < 3'000'000; ++i) body += std::to_string(i);
    FixedServer server(Answer("200 OK", body));
    EXPECT_EQ(Get(server.Url()), body);

    HttpStream stream(connections, server.Url());
    std::string text;
    // Small pieces take the 3 MB in about 2930 reads, far slower than the server can send, so the
    // stream has to hold the server back without losing bytes.
    std::vector<uint8_t> piece(1024);
    while (size_t count = stream.Read(piece)) text += CharsOf(std::span(piece).first(count));
    EXPECT_EQ(text, body);
}

TEST_F(HttpStreamTest, ConnectionLimitAppliesPerServer) {
    FixedServer first(Answer("200 OK", "x")), second(Answer("200 OK", "y"));
    connections.SetTransferLimit(1);
    // The pointer lets the test end this stream at a chosen moment. Until then it holds the only
    // place that the limit allows for the first server.
    auto open = std::make_unique<HttpStream>(connections, first.Url());
    EXPECT_EQ(FailureOf(first.Url(), {.responseTimeout = 10ms}), "too many connections to the server");
    EXPECT_EQ(Get(second.Url()), "y");
    // Unlike the request with 10 ms, this one has no short time-out and gets its turn once `open`
    // is gone.
    auto waiting = std::async(std::launch::async, [&] { return Get(first.Url()); });
    LetOthersRun();
    open.reset();
    EXPECT_EQ(waiting.get(), "x");
}

// An HTTPS server with a certificate that nobody has signed.
class SelfSignedServer {
public:
    // Makes a key and a certificate, starts the server on a port the system picks, and reads that
    // port from its output. If a step fails, the port stays 0, and the test takes that as a sign
    // to skip.
    SelfSignedServer() {
        std::string make = "openssl req -x509 -newkey rsa:2048 -nodes -days 2 -subj /CN=localhost -keyout " +
                           folder_ / "key" + " -out " + folder_ / "certificate" + " 2>/dev/null";
        if (std::system(make.c_str()) != 0) return;
        int output[2];
        if (pipe(output) != 0) return;
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        // The child's output goes into the pipe, and its copy of the reading end is closed.
        posix_spawn_file_actions_adddup2(&actions, output[1], STDOUT_FILENO);
        posix_spawn_file_actions_addclose(&actions, output[0]);
        posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
        std::vector<std::string> words = {"openssl", "s_server",      "-accept", "127.0.0.1:0",          "-www",
                                          "-key",    folder_ / "key", "-cert",   folder_ / "certificate"};
        // posix_spawnp wants a null-terminated array of pointers. They point into `words`, which
        // must stay unchanged until the call is over.
        std::vector<char*> arguments;
        for (std::string& word : words) arguments.push_back(word.data());
        arguments.push_back(nullptr);
        // After a failure the process number is unspecified. The destructor relies on 0 for "no
        // process", since kill with 0 would hit the test's own process group.
        if (posix_spawnp(&process_, words[0].c_str(), &actions, nullptr, arguments.data(), environ) != 0) process_ = 0;
        posix_spawn_file_actions_destroy(&actions);
        // Without this, the pipe would keep a writer here and the loop below would wait forever if
        // the child ended without printing its address.
        close(output[1]);
        // The server prints its address in a line "ACCEPT 127.0.0.1:12345".
        std::FILE* lines = fdopen(output[0], "r");
        char line[256];
        while (port_ == 0 && std::fgets(line, sizeof line, lines)) std::sscanf(line, "ACCEPT 127.0.0.1:%d", &port_);
        std::fclose(lines);
    }
    ~SelfSignedServer() {
        if (process_ == 0) return;
        kill(process_, SIGKILL);
        // Collects the killed process, so no zombie stays behind and the folder is deleted only
        // after the server has gone.
        waitpid(process_, nullptr, 0);
    }

    int Port() const { return port_; }

private:
    TempFolder folder_;
    pid_t process_ = 0;
    int port_ = 0;
};

TEST_F(HttpStreamTest, UnknownCertificateIsRefused) {
    SelfSignedServer server;
    if (server.Port() == 0) GTEST_SKIP() << "no openssl program here";
    // The certificate names localhost, the host in this address, and is valid for two days; what
    // it lacks is a signer that the client knows.
    EXPECT_THAT(FailureOf("https://localhost:" + std::to_string(server.Port()) + "/"), HasSubstr("certificate"));
}

}  // namespace
}  // namespace engine

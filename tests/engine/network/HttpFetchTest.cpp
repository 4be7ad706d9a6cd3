/*
 * Drives HttpFetch through the frames of a Runtime, against servers that run in the same process
 * and against files in a temporary folder. Each server function runs on a thread of its own, so
 * promises put its steps and those of the test thread in order. The result of a web transfer shows
 * only after a call of Step, which is why the tests run frames until a condition holds. A local
 * file needs no frame and is read when Start returns.
 */
#include "engine/network/HttpFetch.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <future>
#include <string>
#include <thread>

#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/io/TempFolder.h"
#include "engine/network/LoopbackServer.h"
#include "engine/object/Runtime.h"

namespace engine {
namespace {

using namespace std::chrono_literals;
using testing::HasSubstr;

using Connection = LoopbackServer::Connection;

class HttpFetchTest : public testing::Test {
protected:
    // Runs frames until the condition holds, for at most 20 s.
    template <class Condition>
    bool FramesUntil(Condition&& condition) {
        // The condition is checked before the first frame, so one that already holds runs no frame
        // at all. Yielding between frames lets the server and transfer threads get on.
        for (auto end = std::chrono::steady_clock::now() + 20s; !condition(); std::this_thread::yield()) {
            if (std::chrono::steady_clock::now() > end) return false;
            runtime->Step(0.01);
        }
        return true;
    }
    bool FramesUntilDone(const HttpFetch& fetch) {
        return FramesUntil([&] { return fetch.Done(); });
    }

    static std::string Url(const LoopbackServer& server) { return "http://127.0.0.1:" + std::to_string(server.Port()); }

    std::unique_ptr<Runtime> runtime = std::make_unique<Runtime>();
};

TEST_F(HttpFetchTest, WebRequestFinishesInLaterFrame) {
    std::promise<void> rest;
    LoopbackServer server([&](Connection& connection) {
        connection.ReadUntil("\r\n\r\n");
        // The three bytes of the mark and "he" are 5 of the 10 announced bytes, so progress stands
        // at exactly 0.5 until the promise lets the rest go.
        connection.Send("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n\xEF\xBB\xBFhe");
        rest.get_future().wait();
        connection.Send("llo x");
    });
    auto fetch = HttpFetch::Start(Url(server));
    int calls = 0;
    fetch->WhenDone([&] { ++calls; });
    EXPECT_TRUE(FramesUntil([&] { return fetch->Progress() == 0.5f; }));
    EXPECT_FALSE(fetch->Done());
    EXPECT_TRUE(fetch->Bytes().empty());
    rest.set_value();
    ASSERT_TRUE(FramesUntilDone(*fetch));
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(fetch->Error(), "");
    EXPECT_EQ(fetch->Text(), "hello x");
    // Bytes keeps the mark that Text leaves out: 3 + 7 = 10.
    EXPECT_EQ(fetch->Bytes().size(), 10u);
    EXPECT_EQ(fetch->Progress(), 1);
    fetch->AbortAndRelease();
    EXPECT_TRUE(fetch->Bytes().empty());
}

TEST_F(HttpFetchTest, ErrorStatusIsAFailureWithoutAResult) {
    LoopbackServer server([](Connection& connection) {
        connection.ReadUntil("\r\n\r\n");
        connection.Send("HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\npage");
    });
    auto missing = HttpFetch::Start(Url(server)), wrong = HttpFetch::Start("no address");
    // Even an address that can't be used fails in a later frame, not within Start, so callers can
    // still set their callbacks.
    EXPECT_FALSE(wrong->Done());
    ASSERT_TRUE(FramesUntilDone(*missing) && FramesUntilDone(*wrong));
    EXPECT_EQ(missing->Error(), "HTTP status 404");
    EXPECT_EQ(missing->FailureStatus(), 404);
    EXPECT_EQ(missing->Text(), "");
    EXPECT_THAT(wrong->Error(), HasSubstr("no web address"));
}

TEST_F(HttpFetchTest, LocalFileIsReadImmediately) {
    TempFolder folder;
    files::CreateFolder(folder / "packaged");
    files::Write(folder / "packaged/a.txt", "inside");
    files::Write(folder / "b.txt", "outside");
    // Addresses inside "/game!/assets/" are looked up in the packaged folder, so the first one
    // below reads packaged/a.txt.
    Shared<Folders>() = {.applicationData = "/game", .packaged = folder / "packaged", .persistent = {}, .cache = {}};

    EXPECT_EQ(HttpFetch::Start("jar:file:///game!/assets/a.txt")->Text(), "inside");
    EXPECT_EQ(HttpFetch::Start("file://" + folder / "b.txt")->Text(), "outside");
    // The second address climbs from the packaged folder to b.txt, which does exist one level up,
    // and still has to fail.
    for (const char* address : {"file:///no/such/file", "/game!assets/../b.txt"}) {
        auto fetch = HttpFetch::Start(address);
        EXPECT_TRUE(fetch->Done());
        EXPECT_NE(fetch->Error(), "");
        EXPECT_EQ(fetch->Text(), "");
    }
}

TEST_F(HttpFetchTest, ReleaseAndGameEndAbortTransfer) {
    std::promise<void> asked[2], gone[2];
    std::atomic<int> next = 0;
    LoopbackServer server([&](Connection& connection) {
        // The second fetch starts only after the first has been asked for, so the numbers 0 and 1
        // follow the order of the fetches.
        int number = next++;
        connection.ReadUntil("\r\n\r\n");
        asked[number].set_value();
        // This returns when the client closes its end, so `gone` proves that the transfer was
        // really aborted.
        connection.WaitForPeer();
        gone[number].set_value();
    });
    auto fetch = HttpFetch::Start(Url(server));
    asked[0].get_future().wait();
    fetch->AbortAndRelease();
    EXPECT_EQ(gone[0].get_future().wait_for(20s), std::future_status::ready);
    // The connection has ended, but the fetch changes its state only within a frame.
    EXPECT_FALSE(fetch->Done());
    runtime->Step(0.01);
    EXPECT_TRUE(fetch->Done());
    EXPECT_NE(fetch->Error(), "");

    auto unfinished = HttpFetch::Start(Url(server));
    asked[1].get_future().wait();
    runtime.reset();
    EXPECT_EQ(gone[1].get_future().wait_for(20s), std::future_status::ready);
    // No frame can run without the runtime, so the fetch stays undone.
    EXPECT_FALSE(unfinished->Done());
}

TEST_F(HttpFetchTest, SilentServerDoesNotBlockOthers) {
    LoopbackServer silent([](Connection& connection) { connection.WaitForPeer(); });
    LoopbackServer other([](Connection& connection) {
        connection.ReadUntil("\r\n\r\n");
        connection.Send("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nhi");
    });
    std::vector<Ptr<HttpFetch>> waiting;
    // The vector keeps all 80 transfers open while the last fetch has to get through beside them.
    for (int i = 0; i < 80; ++i) waiting.push_back(HttpFetch::Start(Url(silent) + "/" + std::to_string(i)));
    auto fetch = HttpFetch::Start(Url(other));
    ASSERT_TRUE(FramesUntilDone(*fetch));
    EXPECT_EQ(fetch->Text(), "hi");
}

}  // namespace
}  // namespace engine

/*
 * Sends a line first to the sink or standard output, under a lock that all threads share, and then
 * to the subscribers of the writing thread, without the lock. Subscribers live in thread-local
 * storage and need no lock, so Subscribe and Unsubscribe must be called on the same thread.
 * Exceptions come in through WriteCurrentException, which turns them into text, adds the call
 * stack where needed and passes them to Write.
 */
#include "engine/base/Log.h"

#include <cxxabi.h>
#include <execinfo.h>

#include <cstdio>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "engine/base/Errors.h"
#include "engine/base/Find.h"

namespace engine::log {
namespace {

struct Subscription {
    int id;
    Subscriber call;
};

// Each game runs on one thread, so each thread has its own subscribers.
struct Listeners {
    std::vector<Subscription> subscriptions;
    int nextId = 1;
    // While this is set, lines go to the output only; otherwise a subscriber that logs would call
    // itself without end.
    bool isCalling = false;
};
thread_local Listeners listeners;

// Guards `sink` and keeps lines of different threads apart. It is held while the sink runs, so a
// sink must not write to the log or call SetSink.
std::mutex outputMutex;
Sink sink;

const char* Label(Severity severity) {
    switch (severity) {
        case Severity::Error:
            return "error: ";
        case Severity::Assert:
            return "assert: ";
        case Severity::Warning:
            return "warning: ";
        case Severity::Exception:
            return "exception: ";
        case Severity::Log:
            break;
    }
    return "";
}

// Returns the name of the function in a line of the call stack. Empty if only its address is known, which is of no use.
std::string FunctionIn(std::string_view line) {
    // A line looks like "game(symbol+0x1f) [address]"; with "game(+0x1f)" there is nothing between
    // the marks, and the result is empty.
    size_t from = line.find('('), to = line.find('+', from);
    if (from == line.npos || to == line.npos || to == from + 1) return {};
    std::string symbol(line.substr(from + 1, to - from - 1));
    int status = 0;
    std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(symbol.c_str(), nullptr, nullptr, &status),
                                                std::free);
    // Names that are not mangled, such as those of C functions, fail to demangle and are returned
    // as they are.
    return status == 0 ? std::string(name.get()) : symbol;
}

}  // namespace

void Write(Severity severity, std::string_view message, std::string_view stack) {
    {
        std::lock_guard lock(outputMutex);
        if (sink) {
            sink(severity, message);
        } else {
            std::string line = Label(severity);
            line.append(message).push_back('\n');
            // Standard output shows the stack for exceptions only; subscribers get it with any
            // severity, and the sink never does.
            if (severity == Severity::Exception && !stack.empty()) line.append(stack).push_back('\n');
            std::fwrite(line.data(), 1, line.size(), stdout);
            std::fflush(stdout);
        }
    }
    if (listeners.isCalling || listeners.subscriptions.empty()) return;
    listeners.isCalling = true;
    // Goes through a copy, since a subscriber may subscribe or unsubscribe during its call. Those
    // added now get their first line with the next Write.
    for (const Subscription& subscription : std::vector(listeners.subscriptions)) {
        if (!Contains(listeners.subscriptions, subscription.id, &Subscription::id))
            continue;  // has unsubscribed meanwhile
        try {
            subscription.call(message, stack, severity);
        } catch (...) {
            // isCalling is still set, so this reaches the output but no subscriber, and the loop
            // goes on with the next one.
            WriteCurrentException("log subscriber");
        }
    }
    listeners.isCalling = false;
}

void WriteCurrentException(std::string_view context) {
    std::string text(context);
    try {
        // Throws the handled exception again to learn its type; with none being handled, this
        // would end the program.
        throw;
    } catch (const ScriptError& failure) {  // its text has the calls already
        return Write(Severity::Exception, text + ": " + failure.what());
    } catch (const std::exception& failure) {
        text.append(": ").append(failure.what());
    } catch (...) {
        text.append(": unknown failure");
    }
    Write(Severity::Exception, text, CallStack());
}

std::string CallStack() {
    void* frames[48];
    int count = backtrace(frames, 48);
    std::unique_ptr<char*, void (*)(void*)> symbols(backtrace_symbols(frames, count), std::free);
    std::string text;
    // Starts at 1 to leave out CallStack itself. If no memory was left for the symbols, the text
    // stays empty.
    for (int i = 1; symbols && i < count; ++i) {
        std::string function = FunctionIn(symbols.get()[i]);
        if (!function.empty()) text.append("  ").append(function).push_back('\n');
    }
    // Write adds the last line break itself.
    if (!text.empty()) text.pop_back();
    return text;
}

int Subscribe(Subscriber subscriber) {
    listeners.subscriptions.push_back({listeners.nextId, std::move(subscriber)});
    // Numbers are not used again, so a late Unsubscribe cannot remove somebody else's
    // subscription.
    return listeners.nextId++;
}

void Unsubscribe(int subscription) {
    std::erase_if(listeners.subscriptions, [&](const Subscription& entry) { return entry.id == subscription; });
}

void SetSink(Sink replacement) {
    std::lock_guard lock(outputMutex);
    sink = std::move(replacement);
}

}  // namespace engine::log

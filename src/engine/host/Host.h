// The application that the game lives in: a phone's activity with the store, the login and the push service of its
// maker. The game calls it through objects, it answers by messages to scene objects.
#pragma once

#include <functional>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "engine/host/HostObject.h"

namespace engine {

class Host {
public:
    Host();

    // The activity that shows the game; none without a host.
    Ptr<HostObject> Activity() const;
    // Throws HostError when the host has no such class.
    Ptr<HostObject> Class(const std::string& name) const;

    // From the host, on any thread: in the next frame the first active object of this name gets the call.
    void Send(std::string object, std::string method, std::string text);
    // The same, but so many seconds later. For the main thread only.
    void SendLater(double seconds, std::string object, std::string method, std::string text);

    // Whoever brings a host along sets both.
    std::function<Ptr<HostObject>()> activity;
    std::function<Ptr<HostObject>(const std::string& name)> findClass;

private:
    struct Message {
        double due;  // in unscaled time of the game, which stands still while it is away
        std::string object, method, text;
    };
    void Deliver();

    std::mutex mutex_;
    std::vector<Message> messages_;
};

}  // namespace engine

// The application in which the game runs: on a phone, the activity with the store, the login and the push service of
// the phone's maker. The game calls it through HostObjects, and it answers with messages to scene objects.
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

    // Returns the activity that shows the game; none without a host.
    Ptr<HostObject> Activity() const;
    // Throws HostError when the host has no such class.
    Ptr<HostObject> RequireClass(const std::string& name) const;

    // For the host, on any thread: in the next frame, this method of the first active object with this name is called.
    void SendToGame(std::string objectName, std::string method, std::string text);
    // Like SendToGame, but so many seconds later. Only for the main thread.
    void SendToGameLater(double seconds, std::string objectName, std::string method, std::string text);

    // Both are set by the code that brings a host along.
    std::function<Ptr<HostObject>()> findActivity;
    std::function<Ptr<HostObject>(const std::string& name)> findClass;

private:
    struct Message {
        double due;  // in game time without the time scale, which stands still while the game is paused
        std::string object, method, text;
    };
    void DeliverMessages();

    std::mutex mutex_;
    std::vector<Message> messages_;
};

}  // namespace engine

#include "engine/host/Host.h"

#include <algorithm>

#include "engine/host/HostError.h"
#include "engine/object/Runtime.h"

namespace engine {

Host::Host() {
    Runtime::Current().OnPhase(Phase::Events, 0, [this] { DeliverMessages(); });
}

Ptr<HostObject> Host::Activity() const { return findActivity ? findActivity() : nullptr; }

Ptr<HostObject> Host::RequireClass(const std::string& name) const {
    auto found = findClass ? findClass(name) : nullptr;
    if (!found) throw HostError("the host application has no class " + name);
    return found;
}

void Host::SendToGame(std::string objectName, std::string method, std::string text) {
    std::lock_guard lock(mutex_);
    messages_.push_back({0, std::move(objectName), std::move(method), std::move(text)});
}

void Host::SendToGameLater(double seconds, std::string objectName, std::string method, std::string text) {
    const double due = Runtime::Current().Time().unscaledTime + seconds;
    std::lock_guard lock(mutex_);
    messages_.push_back({due, std::move(objectName), std::move(method), std::move(text)});
}

void Host::DeliverMessages() {
    std::vector<Message> messages;
    {
        const double now = Runtime::Current().Time().unscaledTime;
        std::lock_guard lock(mutex_);
        auto waiting =
            std::ranges::stable_partition(messages_, [now](const Message& message) { return message.due <= now; });
        messages.assign(std::make_move_iterator(messages_.begin()), std::make_move_iterator(waiting.begin()));
        messages_.erase(messages_.begin(), waiting.begin());
    }
    for (const Message& message : messages) {
        if (SceneObject* object = Runtime::Current().Find(message.object))
            object->Call(message.method, message.text);
        else
            log::Warning("the host sends " + message.method + " to " + message.object + ", which is not there");
    }
}

}  // namespace engine

// Where the service that collects crash reports would hook in. Here it keeps to the log: each of its lines goes to the
// callback, and that there is a user's id stands in the log, but not the id.
#pragma once

#include "engine/base/Log.h"
#include "engine/object/Component.h"
#include "engine/type/Callback.h"

namespace engine {

class CrashReport : public Component {
public:
    using LogCallback = Callback<void(const std::string& condition, const std::string& stack, Severity severity)>;

    static void Describe(Type<CrashReport>& type);

    // Hears every line that the main thread logs.
    void SetLogCallback(LogCallback callback) { callback_ = std::move(callback); }
    void SetUserId(const std::string& id);

    void OnCreated() override;
    void OnDestroyed() override;

private:
    LogCallback callback_;
    int subscription_ = 0;
};

}  // namespace engine

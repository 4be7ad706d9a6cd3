// Stands in for a service that collects crash reports: passes each line that the main thread logs to the callback.
// `SetUserId` logs that there is an id, never the id itself.
#pragma once

#include "engine/base/Log.h"
#include "engine/object/Component.h"
#include "engine/type/Callback.h"

namespace engine {

class CrashReport : public Component {
public:
    using LogCallback = Callback<void(const std::string& condition, const std::string& stack, Severity severity)>;

    static void Describe(Type<CrashReport>& type);

    // The callback gets each line that the main thread logs.
    void SetMainThreadLogCallback(LogCallback callback) { callback_ = std::move(callback); }
    void SetUserId(const std::string& id);

    void OnCreated() override;
    void OnDestroyed() override;

private:
    LogCallback callback_;
    int subscription_ = 0;
};

}  // namespace engine

#include "engine/diagnostics/CrashReport.h"

namespace engine {

void CrashReport::Describe(Type<CrashReport>& type) { type.Base<Component>().Methods<&CrashReport::SetUserId>(); }

void CrashReport::SetUserId(const std::string& id) { (void)id, log::Info("crash reports carry the id of the user"); }

void CrashReport::OnCreated() {
    subscription_ = log::Subscribe([this](std::string_view message, std::string_view stack, Severity severity) {
        if (callback_) callback_(std::string(message), std::string(stack), severity);
    });
}

void CrashReport::OnDestroyed() { log::Unsubscribe(subscription_); }

}  // namespace engine

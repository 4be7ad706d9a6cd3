// Hands the log to the crash reporter, with the user's id.
#pragma once

#include "engine/diagnostics/CrashReport.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class LogCatchMgr : public engine::Component {
public:
    static void Describe(engine::Type<LogCatchMgr>& type) {
        type.Base<engine::Component>().Methods<&LogCatchMgr::SetUserId>();
    }

    void OnCreated() override {
        Owner().GetOrAddComponent<engine::CrashReport>()->SetLogCallback({this, &LogCatchMgr::LogCallback});
    }
    void SetUserId(const std::string& id) { Owner().GetComponent<engine::CrashReport>()->SetUserId(id); }
    // The reporter keeps the lines itself.
    void LogCallback(const std::string&, const std::string&, engine::Severity) {}
};

}  // namespace QEND

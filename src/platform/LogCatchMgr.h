// Connects the log with the crash reporter, which also gets the user's id.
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
        Owner().GetOrAddComponent<engine::CrashReport>()->SetMainThreadLogCallback({this, &LogCatchMgr::LogCallback});
    }
    void SetUserId(const std::string& id) { Owner().GetComponent<engine::CrashReport>()->SetUserId(id); }
    // Does nothing: the reporter collects the lines itself.
    void LogCallback(const std::string&, const std::string&, engine::Severity) {}
};

}  // namespace QEND

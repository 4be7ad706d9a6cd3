// For a start-up scene of its own: updates the library with the game's code, which the host application loads at its
// start. A library of another version is fetched and checked, then the host starts the game again; in every other case
// the scene "Init" follows.
#pragma once

#include <string>

#include "engine/host/HostObject.h"
#include "engine/ui/ProgressBar.h"
#include "engine/ui/Text.h"
#include "update/BackgroundJob.h"

namespace QEND {

class CheckUpdateDll : public engine::Component {
public:
    static void Describe(engine::Type<CheckUpdateDll>& type);

    // The version of the library that is in use.
    static std::string& _version();

    engine::Ref<engine::ProgressBar> _slider;  // may be null, like the next one
    engine::Ref<engine::Text> _text;

    engine::Task CheckDllVersion();
    engine::Task DownLoadDll(std::string netVer);
    // Returns the application's own folder, which ends in "/".
    std::string GetPath() const;

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    // Starts the work and waits for it, while the text of `textKey` is shown. `error` is empty after a success.
    engine::Task RunJobWithProgress(BackgroundJob::Work work, const char* textKey, std::string& error);
    void CallHostHelper(const char* method, const std::vector<engine::Value>& arguments);

    bool isUpdate = false;
    float progress = 0;
};

// These two components only mark scenes.
struct DllUpdateScene : engine::Component {
    static void Describe(engine::Type<DllUpdateScene>& type) { type.Base<engine::Component>(); }
};
struct ResUpdateScene : engine::Component {
    static void Describe(engine::Type<ResUpdateScene>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND

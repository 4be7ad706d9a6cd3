// On the screen of the roles: players who have come far wait here for the packages that are still being fetched. New
// players start at once, and all others as soon as nothing comes any more.
#pragma once

#include "engine/ui/ProgressBar.h"
#include "engine/ui/Text.h"
#include "update/VersionProgressEvent.h"

namespace QEND {

class BackUpdate : public engine::Component {
public:
    static void Describe(engine::Type<BackUpdate>& type);

    // Whether this component is shown: then the packages take the whole network.
    static bool& ShowBackUpdate();

    void OnUpdateResEvent(VersionProgressEvent* data);

    void OnCreated() override;
    void OnEnabled() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    bool MustPlayerWait() const;
    void SetStartButtonVisible(bool shown);

    bool m_mustWait = false;  // the player has to wait
    engine::Ref<engine::ProgressBar> _proBar;
    engine::Ref<engine::Text> _updatePro, _txtTip;
    engine::Ref<engine::Transform> _selectBtn;  // the button that starts the game
    double m_lastProgressTime = 0;              // when the updater last reported progress
};

}  // namespace QEND

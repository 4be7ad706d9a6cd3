// Asks the player before he is moved to another place. When he answers "OK", it calls the receivers in Alarm or in
// TeleportRequest.
#pragma once

#include <vector>

#include "engine/object/SceneObject.h"
#include "engine/type/Callback.h"

namespace QEND {

class UISwitchScene : public engine::Record {
public:
    using AlarmEventHandler = engine::Callback<void(int64_t serverID)>;
    using TeleportRequestEventHandler = engine::Callback<void(int32_t type, int32_t map, int32_t x, int32_t y)>;

    static UISwitchScene& Instance();

    std::vector<AlarmEventHandler> Alarm;
    std::vector<TeleportRequestEventHandler> TeleportRequest;

    // Asks the player. With type 1 the question is about the scene object `serverID`, else about a teleport. It
    // replaces a question that is still open.
    void InitUITip(int32_t questionType, int64_t serverID, int32_t teleportType, int32_t map, int32_t x, int32_t y);
    void OnClickOK();
    void OnClickCancel();

private:
    engine::Ref<engine::SceneObject> _tip;
    engine::Callback<void()> m_onConfirm;  // set while the question is open
};

}  // namespace QEND

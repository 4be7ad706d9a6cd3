#include "hud/WalkKeys.h"

#include "actor/ActorMgr.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "fx/CameraMgr.h"
#include "hud/JoyStickMgr.h"

namespace QEND {
namespace {

// Returns false while the player types a text, and where a finger could not steer either.
bool CanSteer() {
    return !engine::Shared<engine::Input>().TextFieldTakesKeys() && CoreEntry::gJoystickMgr()->IsTouchable();
}

}  // namespace

void WalkKeys::Update() {
    using engine::Key;
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (engine::Shared<engine::Device>().IsMobile()) return;
    const auto& input = engine::Shared<engine::Input>();
    auto keyAxis = [&](Key positive, Key negative) {
        return static_cast<float>(input.Held(positive)) - static_cast<float>(input.Held(negative));
    };
    engine::Vec2 push;
    if (player) push = {keyAxis(Key::D, Key::A), keyAxis(Key::W, Key::S)};
    if (push != engine::Vec2() && !CanSteer()) push = {};
    bool wasWalking = std::exchange(m_isWalking, push != engine::Vec2());
    CoreEntry::gJoystickMgr()->SetKeyDirection(m_isWalking ? push / engine::Length(push) : push);
    // As with the stick: a player who steers himself is led no longer, and the automatic fight is paused.
    if (m_isWalking != wasWalking)
        CoreEntry::gEventMgr()->TriggerEvent(m_isWalking ? GE_JOYSTICK_DOWN : GE_JOYSTICK_UP);
    if (m_isWalking)
        player->PlayerMoveToDir(CoreEntry::gCameraMgr()->ScreenToGroundDirection(push));
    else if (wasWalking && player)
        player->PlayerStopMove();
}

}  // namespace QEND

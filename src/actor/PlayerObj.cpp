#include "actor/PlayerObj.h"

#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "engine/physics/CharacterController.h"
#include "hud/JoyStickMgr.h"
#include "motion/MoveController.h"
#include "scene/MapMgr.h"

namespace QEND {

void PlayerObj::Describe(engine::Type<PlayerObj>& type) {
    type.Base<ActorObj>()
        .Method("setMainPlayer", &PlayerObj::setMainPlayer)
        .Method("PlayerMoveToDir", &PlayerObj::PlayerMoveToDir)
        .Method("PlayerStopMove", &PlayerObj::PlayerStopMove);
}

void PlayerObj::Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction, bool isNpc) {
    ActorObj::Init(resID, configID, serverID, strEnterAction, isNpc);
    mActorType = AT_LOCAL_PLAYER;
    mBaseAttr->InitFromPlayerData();
    m_move = Owner().GetOrAddComponent<MoveController>();
    m_move->DoInit(this);
}

void PlayerObj::setMainPlayer(bool isMainPlayer) {
    if (!isMainPlayer) return;
    auto stick = CoreEntry::gJoystickMgr();
    stick->SetMoveCallbackFunc({this, &PlayerObj::PlayerMoveToDir});
    stick->SetStopCallbackFunc({this, &PlayerObj::PlayerStopMove});
}

void PlayerObj::OnFrame() {
    ActorObj::OnFrame();
    CheckMovePosition();
}

void PlayerObj::ShowEquipChange() {
    CommonTools::AddSubChild(&Owner(), "Effect/skill/remain/fx_zhuangzhuangbei");
}

void PlayerObj::CheckMovePosition() {
    engine::Vec3 position = GetPosition();
    if (std::abs(position.x - m_LastMovePosition.x) + std::abs(position.z - m_LastMovePosition.z) <= 1) return;
    m_LastMovePosition = position;
    auto parameter = EventParameter::Get();
    parameter->objParameter = engine::ToValue(position);
    CoreEntry::gEventMgr()->TriggerEvent(GE_PLAYER_MOVE_POSITION, parameter);
    MapMgr::Instance().SetPlayerLastPos({position.x, position.z});
}

float PlayerObj::GetColliderRadius() const {
    auto* body = GetComponent<engine::CharacterController>();
    return body ? body->Radius() * GetTransform().LocalScale().x : 0.5f;
}

bool PlayerObj::PlayerMoveToDir(const engine::Vec3& dir) {
    MoveToDir(dir);
    return true;
}

}  // namespace QEND

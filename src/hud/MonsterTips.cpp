/*
 * Turns an arrow on the screen towards the middle of the zone where the next monsters are. The
 * event goes through SetMonsterTips to the object made last, where SetArrowOn stores the target in
 * `monsterPos`. While `m_active` is set, OnFrame works out on which side of the player the target
 * lies as the camera sees it, moves `tempPos` to that side of the arrow, and TurnArrow turns the
 * arrow to it. Leaving the dungeon, being disabled or having no player switches the arrow off.
 */
#include "hud/MonsterTips.h"

#include <cmath>

#include "actor/ActorMgr.h"
#include "config/GameDBMgr.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "engine/object/Runtime.h"
#include "fx/CameraMgr.h"
#include "scene/GameLogicMgr.h"
#include "scene/SceneMgr.h"

namespace QEND {
namespace {

using engine::Vec3;

struct LatestTips {
    engine::Ref<MonsterTips> pointer;
};

}  // namespace

void MonsterTips::Describe(engine::Type<MonsterTips>& type) {
    using Self = MonsterTips;
    type.Base<engine::Component>()
        .StaticProperties<&Self::myself>()
        .Fields<&Self::GoSprite, &Self::RotObj, &Self::GoObj, &Self::tempPos, &Self::lookAtDis>()
        .ScriptOnlyFields<&Self::monsterPos, &Self::m_active, &Self::lastangle>()
        .Statics<&Self::SetMonsterTips>()
        .Methods<&Self::OnExitFuBen>();
}

MonsterTips* MonsterTips::myself() { return engine::Shared<LatestTips>().pointer.Get(); }

void MonsterTips::OnCreated() {
    engine::Shared<LatestTips>().pointer = this;
    SetArrowVisible(false);
}

void MonsterTips::OnEnabled() {
    auto events = CoreEntry::gEventMgr();
    events->AddListener(GE_EVENT_MONSTER_TIPS, {this, &MonsterTips::OnArrowSwitch});
    events->AddListener(GE_FuBen_exit, {this, &MonsterTips::OnExitFuBen});
}

// Called when its panel is hidden, as when the player leaves the map.
void MonsterTips::OnDisabled() {
    m_active = false;
    SetArrowVisible(false);
    auto events = CoreEntry::gEventMgr();
    if (!events) return;
    events->RemoveListener(GE_EVENT_MONSTER_TIPS, {this, &MonsterTips::OnArrowSwitch});
    events->RemoveListener(GE_FuBen_exit, {this, &MonsterTips::OnExitFuBen});
}

void MonsterTips::SetMonsterTips(GameEvent, EventParameter* parameter) {
    // The event goes to the object made last, whichever object's listener was called.
    if (MonsterTips* tips = myself(); tips && parameter) tips->SetArrowOn(parameter->intParameter != 0);
}

void MonsterTips::SetArrowOn(bool on) {
    Owner().SetActive(true);
    m_active = on;
    auto stage = CoreEntry::gGameMgr();
    auto scene = CoreEntry::gSceneMgr();
    auto zone = stage && scene
                    ? CoreEntry::gGameDBMgr()->GetAimPosZoneData(stage->CurMonsterGroupId(), scene->curOpenZoneID())
                    : nullptr;
    if (!zone) return;
    // A zone from (0, 0, 0) to (10, 0, 20) gives the target (5, 0, 10). Switching off leaves the
    // target as it was.
    if (on) monsterPos = (zone->startPos + zone->endPos) * 0.5f;
    SetArrowVisible(on);
}

// The component stays enabled: the next dungeon may switch the arrow on again.
void MonsterTips::OnExitFuBen(GameEvent, EventParameter*) {
    m_active = false;
    SetArrowVisible(false);
}

void MonsterTips::SetArrowVisible(bool shown) {
    for (const auto& part : {GoSprite, RotObj}) {
        if (part) part->SetActive(shown);
    }
}

void MonsterTips::OnFrame() {
    if (!m_active) return;
    auto player = CoreEntry::gActorMgr()->MainPlayer;
    if (!player) {
        m_active = false;
        return SetArrowVisible(false);
    }
    const Vec3 offset = monsterPos - player->GetPosition();
    if (Length(offset) < 0.00001f) {
        m_active = false;
        return;
    }
    auto camera = CoreEntry::gCameraMgr()->MainCamera();
    if (!camera || !RotObj || !tempPos) return;
    // The offset as it looks from above, with the camera's forward direction up.
    const engine::Transform& view = camera->GetTransform();
    const Vec3 right = view.RightAxis();
    // The camera's right axis, turned by a quarter in the ground plane: (1, 0, 0) gives (0, 0, 1).
    // For that camera an offset of (3, 5, 4) becomes (3, 4, 0), so the height drops out.
    const Vec3 ahead{-right.z, 0, right.x};
    const Vec3 offsetInView = Vec3{Dot(offset, right), Dot(offset, ahead), 0};
    const Vec3 middle = RotObj->GetTransform().Position();
    // A target straight above or below the player has no side; `tempPos` then stays put, and
    // nothing is divided by zero. Otherwise it lands `lookAtDis` from the arrow: (3, 4) with a
    // distance of 3 becomes (1.8, 2.4).
    if (Length(offsetInView) > 0)
        tempPos->GetTransform().SetPosition(middle + offsetInView * (lookAtDis / Length(offsetInView)));
    TurnArrow();
    // Follows the turn, so that it takes the tip's place of this frame.
    if (GoSprite && GoObj) GoSprite->GetTransform().SetPosition(GoObj->GetTransform().Position());
}

// Turns the arrow to the monsters: smoothly, unless the turn is large.
void MonsterTips::TurnArrow() {
    engine::Transform& arrow = RotObj->GetTransform();
    const Vec3 toTip = tempPos->GetTransform().Position() - arrow.Position();
    // The angle counts from the right, counterclockwise, so the arrow has to point right in its
    // unturned state.
    const float angle = engine::ToDegrees(std::atan2(toTip.y, toTip.x));
    const engine::Quat target = engine::FromEuler({0, 0, angle});
    // At 60 frames a second this is about 0.083 of the remaining turn; a frame of 0.2 seconds or
    // more does the whole turn.
    const float share = std::clamp(FrameTime() * 5, 0.0f, 1.0f);
    // The angle is compared with that of the last frame, not with the arrow's own rotation. A step
    // from 10 to 30 degrees sets the arrow at once, and so does one from 179 to -179, which counts
    // as 358.
    arrow.SetRotation(std::abs(angle - lastangle) > 15 ? target : engine::Slerp(arrow.Rotation(), target, share));
    lastangle = angle;
}

}  // namespace QEND

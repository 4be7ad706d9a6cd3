#include "scene/FogDoor.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "actor/ActorMgr.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Collider.h"
#include "engine/render/Mesh.h"
#include "engine/render/MeshRenderer.h"
#include "fx/RenderManager.h"

namespace QEND {

void FogDoor::Describe(engine::Type<FogDoor>& type) {
    using Self = FogDoor;
    type.Base<engine::Component>()
        .Fields<&Self::heightFogColor, &Self::distanceFogColor, &Self::top, &Self::bottom, &Self::near, &Self::far,
                &Self::m_needTime>()
        .Methods<&Self::StartChange>();
}

void FogDoor::OnCreated() {
    if (auto* look = GetComponent<engine::MeshRenderer>()) look->SetEnabled(false);
}

void FogDoor::OnFirstFrame() {
    auto& runtime = engine::Runtime::Current();
    const engine::SceneObject* air = runtime.FindWithTag("fogManager");
    m_renderManager = air ? air->GetComponent<RenderManager>() : nullptr;
    if (!m_renderManager) return runtime.Destroy(&Owner());
    engine::Mesh form;
    for (const auto* collider : Owner().FindAllBelow<engine::Collider>()) collider->AddTo(form);
    m_volume = engine::FootprintOf(form.positions);
    m_throughDirection = m_volume.box.extent.x < m_volume.box.extent.z ? engine::Vec3{1, 0, 0} : engine::Vec3{0, 0, 1};
}

void FogDoor::TrackPlayer(const engine::Vec3& place) {
    constexpr float leap = 5;
    const engine::Vec3 last = m_lastPlace.value_or(place);
    m_lastPlace = place;
    const float before = engine::Dot(last - m_volume.box.center, m_throughDirection),
                after = engine::Dot(place - m_volume.box.center, m_throughDirection);
    if ((before > 0) == (after > 0)) return;
    if (engine::Distance(last, place) < leap) {
        const engine::Vec3 passage = engine::Lerp(last, place, before / (before - after));
        if (!m_volume.box.Touches({passage, {0.5f, 2, 0.5f}})) return;  // he has walked past the door
    } else if (!m_isEnter) {
        return;  // a player who was moved from far away, as after a fall, has not gone in; he can only have got out
    }
    if (!m_isFrontAhead) m_isFrontAhead = before > 0;
    m_isEnter = (after > 0) != *m_isFrontAhead;
    if (!m_startChange) StartChange(m_isEnter);
}

FogDoor::FogState FogDoor::TargetFog() const {
    return m_curEnter ? FogState{true, heightFogColor, distanceFogColor, top, bottom, near, far} : m_frontFog;
}

void FogDoor::StartChange(bool entering) {
    if (!m_renderManager) return;
    m_startChange = true;
    m_curEnter = entering;
    m_startTime = GameTime();
    const RenderManager& air = *m_renderManager;
    m_startFog = {air.bFog, air.heightFogColor, air.distanceFogColor, air.top, air.bottom, air.near, air.far};
    if (entering) m_frontFog = m_startFog;
    // Ends the change of another door: the fog goes on from its present state.
    for (engine::Component* component : engine::Runtime::Current().FindComponents(engine::TypeOf<FogDoor>())) {
        auto& other = static_cast<FogDoor&>(*component);
        if (&other == this || !std::exchange(other.m_startChange, false)) continue;
        other.m_curEnter = other.m_isEnter;
        if (entering) m_frontFog = other.TargetFog();
    }
}

void FogDoor::OnFrame() {
    if (const auto& player = CoreEntry::gActorMgr()->MainPlayer) TrackPlayer(m_volume.ToBoxAxes(player->GetPosition()));
    if (!m_startChange || !m_renderManager) return;
    const auto passed = static_cast<float>(GameTime() - m_startTime);
    const float part = m_needTime > 0 ? std::min(passed / m_needTime, 1.0f) : 1;
    m_startChange = part < 1;
    const FogState goal = TargetFog();
    RenderManager& air = *m_renderManager;
    air.bFog = goal.fog;
    air.heightFogColor = engine::Lerp(m_startFog.height, goal.height, part);
    air.distanceFogColor = engine::Lerp(m_startFog.distance, goal.distance, part);
    air.top = std::lerp(m_startFog.top, goal.top, part);
    air.bottom = std::lerp(m_startFog.bottom, goal.bottom, part);
    air.near = std::lerp(m_startFog.near, goal.near, part);
    air.far = std::lerp(m_startFog.far, goal.far, part);
    // The player has turned round during the change.
    if (!m_startChange && m_isEnter != m_curEnter) StartChange(m_isEnter);
}

}  // namespace QEND

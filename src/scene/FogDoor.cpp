/*
 * Blends the scene's fog between the state in front of a door and the state behind it when the
 * main player walks through. OnFirstFrame measures the door from its colliders. Then OnFrame
 * passes the player's place to StartChangeOnCrossing, which may call StartChange, and writes the
 * blended values into the RenderManager. A door that starts a change stops the changes of other
 * doors, since they write to the same fog.
 */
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
    if (auto* renderer = GetComponent<engine::MeshRenderer>()) renderer->SetEnabled(false);
}

void FogDoor::OnFirstFrame() {
    auto& runtime = engine::Runtime::Current();
    const engine::SceneObject* fogObject = runtime.FindWithTag("fogManager");
    m_renderManager = fogObject ? fogObject->GetComponent<RenderManager>() : nullptr;
    if (!m_renderManager) return runtime.Destroy(&Owner());
    engine::Mesh shape;
    for (const auto* collider : Owner().FindAllBelow<engine::Collider>()) collider->AddShapeToMesh(shape);
    m_volume = engine::FootprintOf(shape.positions);
    // The way through is along the thinner horizontal side: extents of 0.5 in x and 3 in z give
    // the x axis.
    m_throughDirection = m_volume.box.extent.x < m_volume.box.extent.z ? engine::Vec3{1, 0, 0} : engine::Vec3{0, 0, 1};
}

void FogDoor::StartChangeOnCrossing(const engine::Vec3& localPlace) {
    constexpr float maxStep = 5;
    // In the first call both places are the same, so it can't count as a crossing.
    const engine::Vec3 lastPlace = m_lastPlayerPosition.value_or(localPlace);
    m_lastPlayerPosition = localPlace;
    const float before = engine::Dot(lastPlace - m_volume.box.center, m_throughDirection),
                after = engine::Dot(localPlace - m_volume.box.center, m_throughDirection);
    if ((before > 0) == (after > 0)) return;
    if (engine::Distance(lastPlace, localPlace) < maxStep) {
        // The two places lie on different sides, so the divisor isn't 0. From -0.2 to 0.3 the
        // crossing is at -0.2 / -0.5 = 0.4 of the step.
        const engine::Vec3 crossing = engine::Lerp(lastPlace, localPlace, before / (before - after));
        if (!m_volume.box.Touches({crossing, {0.5f, 2, 0.5f}})) return;  // he has walked past the door
    } else if (!m_isEnter) {
        return;  // a player who was moved from far away, as after a fall, has not gone in; he can only have got out
    }
    // The side from which he first comes is the front. From 0.3 to -0.2 the front is ahead and he
    // has entered; a later step back to 0.1 makes m_isEnter false again.
    if (!m_isFrontAhead) m_isFrontAhead = before > 0;
    m_isEnter = (after > 0) != *m_isFrontAhead;
    // During a change only m_isEnter is noted; OnFrame compares it with m_curEnter when the change
    // is done.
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
    const RenderManager& manager = *m_renderManager;
    m_startFog = {manager.bFog, manager.heightFogColor, manager.distanceFogColor,
                  manager.top,  manager.bottom,         manager.near,
                  manager.far};
    if (entering) m_frontFog = m_startFog;
    // Ends the change of another door: the fog goes on from its present state.
    for (engine::Component* component : engine::Runtime::Current().FindComponents(engine::TypeOf<FogDoor>())) {
        // If another door was still changing, the present fog is a mixture. The fog to remember as
        // the front is then the one that belongs to the player's side of that other door.
        auto& other = static_cast<FogDoor&>(*component);
        if (&other == this || !std::exchange(other.m_startChange, false)) continue;
        other.m_curEnter = other.m_isEnter;
        if (entering) m_frontFog = other.TargetFog();
    }
}

void FogDoor::OnFrame() {
    if (const auto& player = CoreEntry::gActorMgr()->MainPlayer)
        StartChangeOnCrossing(m_volume.RotateToBoxAxes(player->GetPosition()));
    if (!m_startChange || !m_renderManager) return;
    const auto elapsed = static_cast<float>(GameTime() - m_startTime);
    const float progress = m_needTime > 0 ? std::min(elapsed / m_needTime, 1.0f) : 1;
    // The step with progress 1 still runs below, so the fog ends on its target. bFog can't be
    // blended and switches at the first step.
    m_startChange = progress < 1;
    const FogState targetFog = TargetFog();
    RenderManager& manager = *m_renderManager;
    manager.bFog = targetFog.isEnabled;
    manager.heightFogColor = engine::Lerp(m_startFog.height, targetFog.height, progress);
    manager.distanceFogColor = engine::Lerp(m_startFog.distance, targetFog.distance, progress);
    manager.top = std::lerp(m_startFog.top, targetFog.top, progress);
    manager.bottom = std::lerp(m_startFog.bottom, targetFog.bottom, progress);
    manager.near = std::lerp(m_startFog.near, targetFog.near, progress);
    manager.far = std::lerp(m_startFog.far, targetFog.far, progress);
    // The player has turned round during the change.
    if (!m_startChange && m_isEnter != m_curEnter) StartChange(m_isEnter);
}

}  // namespace QEND

#include "scene/FogDoor.h"

#include <algorithm>
#include <cmath>

#include "core/Clock.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Layers.h"
#include "engine/render/Mesh.h"
#include "engine/render/MeshRenderer.h"
#include "fx/RenderManager.h"

namespace QEND {

void FogDoor::Describe(engine::Type<FogDoor>& type) {
    type.Base<engine::Component>()
        .Field("heightFogColor", &FogDoor::heightFogColor)
        .Field("distanceFogColor", &FogDoor::distanceFogColor)
        .Field("top", &FogDoor::top)
        .Field("bottom", &FogDoor::bottom)
        .Field("near", &FogDoor::near)
        .Field("far", &FogDoor::far)
        .Field("m_needTime", &FogDoor::m_needTime)
        .Method("StartChange", &FogDoor::StartChange);
}

void FogDoor::OnCreated() {
    if (auto* look = GetComponent<engine::MeshRenderer>()) look->SetEnabled(false);
}

void FogDoor::OnFirstFrame() {
    auto& runtime = engine::Runtime::Current();
    const engine::SceneObject* air = runtime.FindWithTag("fogManager");
    m_renderManager = air ? air->GetComponent<RenderManager>() : nullptr;
    if (!m_renderManager) runtime.Destroy(&Owner());
}

void FogDoor::OnTriggerEnter(engine::Collider& other) {
    if (other.Owner().Layer() != engine::LayerNumber("mainplayer")) return;
    m_isEnter = !m_isEnter;
    if (!m_startChange) StartChange(m_isEnter);
    if (!m_isEnter) return;
    m_visitor = &other.GetTransform();
    m_lastPlace = m_visitor->Position();
    engine::Mesh form;
    for (const auto* collider : Owner().FindAllBelow<engine::Collider>()) collider->AddTo(form);
    const engine::Vec3 reach = engine::BoundsOf(form.positions).extent;
    m_outwards = reach.x < reach.z ? engine::Vec3{1, 0, 0} : engine::Vec3{0, 0, 1};
    if (OutsideBy(m_lastPlace) < 0) m_outwards = m_outwards * -1.0f;
}

float FogDoor::OutsideBy(const engine::Vec3& place) const {
    return engine::Dot(place - GetTransform().Position(), m_outwards);
}

void FogDoor::NoticeLeap() {
    constexpr float leap = 5;
    if (!m_isEnter || !m_visitor) return;
    const engine::Vec3 place = m_visitor->Position();
    if (engine::Length(place - std::exchange(m_lastPlace, place)) < leap || OutsideBy(place) < 0) return;
    m_isEnter = false;
    if (!m_startChange) StartChange(false);
}

void FogDoor::StartChange(bool entering) {
    if (!m_renderManager) return;
    m_startChange = true;
    m_curEnter = entering;
    m_startTime = GameTime();
    const RenderManager& air = *m_renderManager;
    if (entering) m_old = {air.bFog, air.heightFogColor, air.distanceFogColor, air.top, air.bottom, air.near, air.far};
}

void FogDoor::OnFrame() {
    NoticeLeap();
    if (!m_startChange || !m_renderManager) return;
    const auto passed = static_cast<float>(GameTime() - m_startTime);
    const float part = m_needTime > 0 ? std::min(passed / m_needTime, 1.0f) : 1;
    m_startChange = part < 1;
    const float inside = m_curEnter ? part : 1 - part;
    RenderManager& air = *m_renderManager;
    air.bFog = m_curEnter || m_old.fog;
    air.heightFogColor = engine::Lerp(m_old.height, heightFogColor, inside);
    air.distanceFogColor = engine::Lerp(m_old.distance, distanceFogColor, inside);
    air.top = std::lerp(m_old.top, top, inside);
    air.bottom = std::lerp(m_old.bottom, bottom, inside);
    air.near = std::lerp(m_old.near, near, inside);
    air.far = std::lerp(m_old.far, far, inside);
    // He has turned round meanwhile.
    if (!m_startChange && m_isEnter != m_curEnter) StartChange(m_isEnter);
}

}  // namespace QEND

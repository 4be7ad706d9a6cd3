/*
 * Opens and closes a passage by switching the door's own object off and on. While it is on, its
 * area is blocked in the walk grid; Open switches it off, and OnDisabled then frees the area.
 * Optional effects for closing, staying closed and opening are copied once in OnFirstFrame and
 * shown one at a time, with a scheduled call leading from the first to the second.
 */
#include "scene/Door.h"

#include "core/Log.h"
#include "core/LogMgr.h"
#include "engine/animation/CurveAnimation.h"
#include "engine/input/Input.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Collider.h"
#include "engine/render/Mesh.h"
#include "fx/EffectParts.h"
#include "motion/SceneDataMgr.h"

namespace QEND {

void Door::Describe(engine::Type<Door>& type) {
    type.Base<engine::Component>()
        .Fields<&Door::m_InDoor, &Door::m_id, &Door::isUsed, &Door::m_beginEfxPrefab, &Door::m_holdEfxPrefab,
                &Door::m_overEfxPrefab>()
        .Methods<&Door::Open, &Door::Close, &Door::PlayHoldEfxObj, &Door::IsOpen>();
}

bool Door::IsOpen() const { return !Owner().ActiveSelf(); }

void Door::OnFirstFrame() {
    auto& runtime = engine::Runtime::Current();
    auto* obstacle = runtime.Create("obstacle");
    obstacle->GetTransform().SetParent(&GetTransform(), false);
    m_navObs = obstacle->AddComponent<engine::NavigationObstacle>();
    m_navObs->radius = 1;
    // Needs m_navObs, whose radius BlockWalkGrid reads, so it cannot run earlier.
    if (isUsed) BlockWalkGrid();
    // The effects come as a set: if one is missing, none is copied.
    if (!m_beginEfxPrefab || !m_holdEfxPrefab || !m_overEfxPrefab) return;
    auto copy = [&](const Effect& effect, const char* name) -> engine::SceneObject* {
        if (const engine::SceneObject* root = effect->Root())
            return runtime.Copy(root, GetTransform().Position(), GetTransform().LocalRotation());
        log::Error("{0} create failed!", name);
        return nullptr;
    };
    m_beginEfxObj = copy(m_beginEfxPrefab, "beginEfxObj");
    m_holdEfxObj = copy(m_holdEfxPrefab, "holdEfxObj");
    m_overEfxObj = copy(m_overEfxPrefab, "overEfxObj");
    if (m_holdEfxObj) m_holdEfxObj->GetOrAddComponent<DetailObject>();
    Close();
}

void Door::OnEnabled() {
    // A door that is not in use switches itself off again as soon as it is enabled.
    if (!isUsed) return Open();
    if (m_navObs) BlockWalkGrid();  // before the first frame, OnFirstFrame does this
}

void Door::OnDisabled() { SceneDataMgr::Instance().UnblockArea(Owner()); }

void Door::BlockWalkGrid() {
    const engine::Vec3 middle = GetTransform().Position();
    const float radius = m_navObs->radius;
    engine::Mesh shape;
    // Starts with the corners of a square around the door, so there is an area even without
    // colliders. With radius 1 at x 10 and z 20, they lie at x 9 and 11, z 19 and 21.
    for (float x : {-radius, radius}) {
        for (float z : {-radius, radius}) shape.positions.push_back(middle + engine::Vec3{x, 0, z});
    }
    for (const auto* collider : Owner().FindAllBelow<engine::Collider>()) {
        // Triggers do not bar the way, so only solid colliders widen the area.
        if (!collider->IsTrigger()) collider->AddShapeToMesh(shape);
    }
    SceneDataMgr::Instance().BlockArea(Owner(), engine::FootprintOf(shape.positions));
}

void Door::OnFrame() {
    // For testers: the key N opens the door, unless a text is being typed.
    const auto& input = engine::Shared<engine::Input>();
    if (LogMgr::GMSwitch() && !input.TextFieldTakesKeys() && input.WentDown(engine::Key::N)) Open();
}

void Door::ShowOnlyEffect(const engine::SceneObject* effect) {
    // Otherwise a door opened during its closing effect would later show the holding effect over
    // the opening one.
    CancelScheduled<&Door::PlayHoldEfxObj>();
    for (const auto& each : {m_beginEfxObj, m_holdEfxObj, m_overEfxObj}) {
        if (each) each->SetActive(&*each == effect);
    }
}

void Door::Close() {
    if (!isUsed) return;
    Owner().SetActive(true);
    if (m_beginEfxObj && m_holdEfxObj && m_overEfxObj) {
        // Must come before Schedule, because ShowOnlyEffect cancels a scheduled PlayHoldEfxObj.
        ShowOnlyEffect(&*m_beginEfxObj);
        Schedule<&Door::PlayHoldEfxObj>(engine::CurveAnimation::LengthOf(*m_beginEfxObj));
    }
    if (m_navObs) m_navObs->carving = true;
}

void Door::PlayHoldEfxObj() {
    if (m_holdEfxObj) ShowOnlyEffect(&*m_holdEfxObj);
}

void Door::Open() {
    if (m_overEfxObj) ShowOnlyEffect(&*m_overEfxObj);
    if (m_navObs) m_navObs->carving = false;
    Owner().SetActive(false);
}

}  // namespace QEND

/*
 * Small timed and distance-driven switches for objects. AutoDestroy adds up frame times and
 * destroys its object, and DetailObject compares its children's distance with a limit a few times
 * a second. Delay works by hiding its own object and scheduling the call that shows it again.
 * ResetOnEnable does the same clean-up on both switches.
 */
#include "fx/EffectParts.h"

#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "engine/object/Runtime.h"
#include "fx/CameraMgr.h"

namespace QEND {
void AutoDestroy::Describe(engine::Type<AutoDestroy>& type) {
    type.Base<engine::Component>()
        .Fields<&AutoDestroy::Delay>()
        .ScriptOnlyFields<&AutoDestroy::_count>()
        .Methods<&AutoDestroy::OnReturned>();
}

void AutoDestroy::OnFrame() {
    // Stops the count once it has run out, so Destroy is requested once; OnReturned starts it
    // again from 0.
    if (_count >= Delay) return;
    _count += FrameTime();
    if (_count >= Delay) engine::Runtime::Current().Destroy(&Owner());
}

void Delay::Describe(engine::Type<Delay>& type) {
    type.Base<engine::Component>().Fields<&Delay::delayTime>().Methods<&Delay::DelayFunc, &Delay::OnReturned>();
}

void Delay::OnEnabled() {
    if (m_isDelayOver) return;
    Owner().SetActive(false);
    CancelScheduled<&Delay::DelayFunc>();  // the last use may have left one
    Schedule<&Delay::DelayFunc>(delayTime);
}

void Delay::DelayFunc() {
    // The flag is true just during this SetActive, so that the OnEnabled it sets off returns at
    // once instead of hiding the object again. The next switching on is delayed as usual.
    m_isDelayOver = true;
    Owner().SetActive(true);
    m_isDelayOver = false;
}

void ResetOnEnable::Describe(engine::Type<ResetOnEnable>& type) {
    type.Base<engine::Component>().Fields<&ResetOnEnable::m_anim, &ResetOnEnable::m_resetObj>();
}

void ResetOnEnable::Reset() {
    if (m_resetObj) m_resetObj->SetActive(false);
    if (m_anim) m_anim->StopAll();
}

void DetailObject::Describe(engine::Type<DetailObject>& type) {
    type.Base<engine::Component>()
        .Fields<&DetailObject::cullDistance>()
        .ScriptOnlyFields<&DetailObject::camTransform, &DetailObject::childrenTransform>();
}

void DetailObject::OnCreated() {
    for (engine::Transform* child : GetTransform().Children()) childrenTransform.emplace_back(child);
    // Runs parallel to childrenTransform, index by index. The list is taken once, so children
    // added later are not switched.
    childrenActive.assign(childrenTransform.size(), true);
}

void DetailObject::OnFrame() {
    constexpr float checkInterval = 0.3f;  // seconds
    updateTimer += FrameTime();
    if (updateTimer < checkInterval) return;
    updateTimer = 0;
    // The scene's camera may have come after this object.
    if (!camTransform) {
        if (auto camera = CoreEntry::gCameraMgr()->MainCamera()) camTransform = &camera->GetTransform();
    }
    if (!camTransform) return;
    engine::Vec3 eye = camTransform->Position();
    for (size_t i = 0; i < childrenTransform.size(); ++i) {
        if (!childrenTransform[i]) continue;
        bool near = engine::Distance(childrenTransform[i]->Position(), eye) <= cullDistance;
        // SetActive is called only on a change of side. With a cullDistance of 40, a child at 40
        // is shown and one at 40.5 hidden.
        if (near == childrenActive[i]) continue;
        childrenActive[i] = near;
        childrenTransform[i]->Owner().SetActive(near);
    }
}

}  // namespace QEND

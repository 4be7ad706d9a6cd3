#include "fx/AttachedEffect.h"

#include "actor/Entity.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

// Returns whether the object is still there. A body that has gone back to its pool counts as gone, since the next user
// gets it as somebody else. A part that is only hidden, on a body that is there, doesn't count as gone.
bool IsStillPresent(const engine::Transform& transform) {
    if (transform.Owner().ActiveInHierarchy()) return true;
    const auto* body = transform.Owner().FindAbove<Entity>();
    return body && body->Owner().ActiveInHierarchy();
}

}  // namespace

void AttachedEffect::Describe(engine::Type<AttachedEffect>& type) {
    using Self = AttachedEffect;
    type.Base<engine::Component>()
        .ScriptOnlyFields<&Self::m_attachObject, &Self::m_isSyncTransform, &Self::m_offset>()
        .ScriptOnlyField("Offset", &Self::m_offset)
        .ScriptOnlyFields<&Self::m_turn, &Self::m_followRotation>()
        .ScriptOnlyField("FollowRotation", &Self::m_followRotation)
        .Methods<&Self::Init, &Self::InitRemain, &Self::DetachObject, &Self::DestoryObject, &Self::AutoDestoryObject>();
}

void AttachedEffect::Init(engine::Transform* attachObj, float destoryTime, bool isSyncTransform) {
    PlaceAndScheduleEnd(attachObj, destoryTime, isSyncTransform, isSyncTransform);
}

void AttachedEffect::InitRemain(engine::Transform* attachObj, float destoryTime, bool isSyncTransform) {
    PlaceAndScheduleEnd(attachObj, destoryTime, isSyncTransform, true);
}

void AttachedEffect::PlaceAndScheduleEnd(engine::Transform* attachObj, float lifeSeconds, bool follows,
                                         bool copiesRotation) {
    if (attachObj) {
        m_attachObject = attachObj;
        m_isSyncTransform = follows;
        m_turn = {};
        GetTransform().SetPosition(attachObj->Position());
        GetTransform().SetRotation(copiesRotation ? attachObj->Rotation() : engine::Quat());
    }
    CancelScheduled<&AttachedEffect::AutoDestoryObject>();
    if (lifeSeconds != Forever) Schedule<&AttachedEffect::AutoDestoryObject>(lifeSeconds);
}

void AttachedEffect::OnLateFrame() {
    if (m_attachObject && IsStillPresent(*m_attachObject)) {
        if (!m_isSyncTransform) return;
        GetTransform().SetPosition(m_attachObject->Position() + m_offset);
        if (m_followRotation) GetTransform().SetRotation(m_attachObject->Rotation() * m_turn);
    } else if (m_attachObject.Identity() != 0) {
        m_attachObject = nullptr;
        // No time was set, so nothing else would end the effect.
        if (!IsScheduled<&AttachedEffect::AutoDestoryObject>()) DestoryObject();
    }
}

void AttachedEffect::ResetForReuse() {
    CancelScheduled<&AttachedEffect::AutoDestoryObject>();
    m_attachObject = nullptr;
    m_isSyncTransform = false;
    m_offset = {};
    m_turn = {};
    m_followRotation = true;
}

void EfxAttachAction::DestoryObject() {
    ResetForReuse();
    engine::Runtime::Current().Destroy(&Owner());
}

}  // namespace QEND

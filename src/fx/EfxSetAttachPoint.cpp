/*
 * Makes its transform follow a named part of the body. The first late frame after enabling
 * searches from the root of the hierarchy, unless a point is already set; later ones copy the
 * point's position and rotation.
 */
#include "fx/EfxSetAttachPoint.h"

namespace QEND {
namespace {

// Searches depth first. A hidden object ends the search of its whole branch.
engine::Transform* FindActive(engine::Transform& transform, std::string_view name) {
    if (!transform.Owner().ActiveSelf()) return nullptr;
    if (transform.Owner().Name() == name) return &transform;
    for (engine::Transform* child : transform.Children()) {
        if (engine::Transform* found = FindActive(*child, name)) return found;
    }
    return nullptr;
}

}  // namespace

void EfxSetAttachPoint::Describe(engine::Type<EfxSetAttachPoint>& type) {
    type.Base<engine::Component>()
        .Fields<&EfxSetAttachPoint::m_attachPointEnum, &EfxSetAttachPoint::m_isSelfAttach>()
        .ScriptOnlyField("m_isFxMakerEditor", &EfxSetAttachPoint::m_isSelfAttach)
        .ScriptOnlyFields<&EfxSetAttachPoint::m_rootObj, &EfxSetAttachPoint::m_aimPoint>()
        .Methods<&EfxSetAttachPoint::Init, &EfxSetAttachPoint::OnReturned>();
}

void EfxSetAttachPoint::Init(bool isSelfAttach) {
    // Only the first Init saves the template's value; a second would otherwise save the first
    // one's.
    if (!m_templateSelfAttach) m_templateSelfAttach = m_isSelfAttach;
    m_isSelfAttach = isSelfAttach;
}

void EfxSetAttachPoint::OnReturned() {
    m_aimPoint = nullptr;
    m_isSelfAttach = std::exchange(m_templateSelfAttach, std::nullopt).value_or(m_isSelfAttach);
}

void EfxSetAttachPoint::FindPointOnBody() {
    // Set even if nothing is found, so a failed search isn't repeated every frame.
    m_hasSearched = true;
    m_rootObj = &Owner().Root();
    std::string_view name = engine::TypeOf<AttachPoint>().NameOf(m_attachPointEnum);
    if (m_attachPointEnum != E_None && !name.empty()) m_aimPoint = FindActive(m_rootObj->GetTransform(), name);
}

void EfxSetAttachPoint::OnLateFrame() {
    if (!m_isSelfAttach) return;
    if (!m_aimPoint && !m_hasSearched) FindPointOnBody();
    // The name may match this very object, which then has nothing to follow.
    if (!m_aimPoint || m_aimPoint == &GetTransform()) return;
    GetTransform().SetPosition(m_aimPoint->Position());
    GetTransform().SetRotation(m_aimPoint->Rotation());
}

}  // namespace QEND

#include "fx/EfxSetAttachPoint.h"

#include "engine/object/SceneObject.h"

namespace QEND {

void EfxSetAttachPoint::Describe(engine::Type<EfxSetAttachPoint>& type) {
    type.Base<engine::Component>()
        .Field("m_attachPointEnum", &EfxSetAttachPoint::m_attachPointEnum)
        .State("m_aimPoint", &EfxSetAttachPoint::m_aimPoint);
}

void EfxSetAttachPoint::OnLateFrame() {
    if (!m_aimPoint) return;
    GetTransform().SetPosition(m_aimPoint->Position());
    GetTransform().SetRotation(m_aimPoint->Rotation());
}

}  // namespace QEND

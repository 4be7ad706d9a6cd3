#include "fx/EfxAttachActionPool.h"

#include "core/CoreEntry.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {

void EfxAttachActionPool::Describe(engine::Type<EfxAttachActionPool>& type) {
    type.Base<engine::Component>()
        .Method("Init", &EfxAttachActionPool::Init)
        .Method("DetachObject", &EfxAttachActionPool::DetachObject)
        .Method("DestoryObject", &EfxAttachActionPool::DestoryObject);
}

void EfxAttachActionPool::Init(engine::Transform* attachObj, float destoryTime, bool isSyncTransform) {
    GetTransform().SetLocalPosition({});
    GetTransform().SetLocalRotation({});
    m_attachObj = attachObj;
    m_isSyncTransform = isSyncTransform;
    Follow();
    CancelScheduled("DestoryObject");
    if (destoryTime != Forever) Schedule("DestoryObject", destoryTime);
}

void EfxAttachActionPool::Follow() {
    if (!m_attachObj) return;
    GetTransform().SetPosition(m_attachObj->Position());
    GetTransform().SetRotation(m_isSyncTransform ? m_attachObj->Rotation() : engine::Quat());
}

void EfxAttachActionPool::OnLateFrame() { Follow(); }

void EfxAttachActionPool::DestoryObject() {
    CancelScheduled("DestoryObject");
    m_attachObj = nullptr;
    CoreEntry::gGameObjPoolMgr()->Destroy(&Owner());
}

}  // namespace QEND

#include "fx/EfxAttachActionPool.h"

#include "core/CoreEntry.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {

void EfxAttachActionPool::Describe(engine::Type<EfxAttachActionPool>& type) {
    type.Base<engine::Component>()
        .State("Offset", &EfxAttachActionPool::m_offset)
        .State("FollowRotation", &EfxAttachActionPool::m_followRotation)
        .Method("Init", &EfxAttachActionPool::Init)
        .Method("InitRemain", &EfxAttachActionPool::InitRemain)
        .Method("DetachObject", &EfxAttachActionPool::DetachObject)
        .Method("DestoryObject", &EfxAttachActionPool::DestoryObject)
        .Method("AutoDestoryObject", &EfxAttachActionPool::AutoDestoryObject);
}

void EfxAttachActionPool::Init(engine::Transform* attachObj, float destoryTime, bool isSyncTransform) {
    Place(attachObj, destoryTime, isSyncTransform, isSyncTransform);
}

void EfxAttachActionPool::InitRemain(engine::Transform* attachObj, float destoryTime, bool isSyncTransform) {
    Place(attachObj, destoryTime, isSyncTransform, true);
}

void EfxAttachActionPool::Place(engine::Transform* attachObj, float destoryTime, bool isSyncTransform, bool turned) {
    if (attachObj) {
        m_attachObject = attachObj;
        m_isSyncTransform = isSyncTransform;
        GetTransform().SetPosition(attachObj->Position());
        GetTransform().SetRotation(turned ? attachObj->Rotation() : engine::Quat());
    }
    CancelScheduled("AutoDestoryObject");
    if (destoryTime != Forever) Schedule("AutoDestoryObject", destoryTime);
}

void EfxAttachActionPool::OnLateFrame() {
    if (!m_attachObject || !m_isSyncTransform) return;
    GetTransform().SetPosition(m_attachObject->Position() + m_offset);
    if (m_followRotation) GetTransform().SetRotation(m_attachObject->Rotation());
}

void EfxAttachActionPool::DestoryObject() {
    CancelScheduled("AutoDestoryObject");
    m_attachObject = nullptr;
    CoreEntry::gGameObjPoolMgr()->Destroy(&Owner());
}

}  // namespace QEND

// Puts an effect out of the pool where something else is, lets it follow if need be, and gives it back in time.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class EfxAttachActionPool : public engine::Component {
public:
    static constexpr float Forever = 100000;

    static void Describe(engine::Type<EfxAttachActionPool>& type);

    engine::Vec3 m_offset;  // while it follows
    bool m_followRotation = true;

    // Follows `attachObj` with `isSyncTransform`, turned as that is; else it stays there, unturned. `destoryTime` is in
    // seconds of game time.
    void Init(engine::Transform* attachObj, float destoryTime, bool isSyncTransform);
    // The same, but turned as `attachObj` is in any case: for what stays behind.
    void InitRemain(engine::Transform* attachObj, float destoryTime, bool isSyncTransform);
    // Stays where it is from now on.
    void DetachObject() { m_attachObject = nullptr; }
    // Back to the pool, now.
    void DestoryObject();
    void AutoDestoryObject() { DestoryObject(); }

    void OnLateFrame() override;

private:
    void Place(engine::Transform* attachObj, float destoryTime, bool isSyncTransform, bool turned);

    engine::Ref<engine::Transform> m_attachObject;
    bool m_isSyncTransform = false;
};

}  // namespace QEND

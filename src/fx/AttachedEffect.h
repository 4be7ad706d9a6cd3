// What effects on a body have in common: they are put where something else is, follow it if need be, and end in time.
#pragma once

#include "engine/object/SceneObject.h"

namespace QEND {

class AttachedEffect : public engine::Component {
public:
    // In place of a time: until its owner ends it, or what it hangs on is gone.
    static constexpr float Forever = 100000;

    static void Describe(engine::Type<AttachedEffect>& type);

    // All only while it follows.
    engine::Vec3 m_offset;
    engine::Quat m_turn;  // beside that of what it follows
    bool m_followRotation = true;

    // With `isSyncTransform` it follows, turned as that is; else it stays there, unturned. `destoryTime` is in seconds
    // of game time. Without `attachObj` only that changes.
    void Init(engine::Transform* attachObj, float destoryTime, bool isSyncTransform);
    // The same, but turned like `attachObj` in any case: for what a blow leaves behind.
    void InitRemain(engine::Transform* attachObj, float destoryTime, bool isSyncTransform);
    // Stays where it is from now on, for as long as it has.
    void DetachObject() { m_attachObject = nullptr; }
    // Ends it now.
    virtual void DestoryObject() = 0;
    void AutoDestoryObject() { DestoryObject(); }

    void OnLateFrame() override;

protected:
    // The next user of the object finds nothing of this one.
    void Forget();

private:
    void Place(engine::Transform* attachObj, float destoryTime, bool isSyncTransform, bool turned);

    engine::Ref<engine::Transform> m_attachObject;
    bool m_isSyncTransform = false;
};

// One that is out of no pool, for scripts.
class EfxAttachAction : public AttachedEffect {
public:
    static void Describe(engine::Type<EfxAttachAction>& type) { type.Base<AttachedEffect>(); }
    void DestoryObject() override;
};

}  // namespace QEND

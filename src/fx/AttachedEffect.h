// What effects on a body have in common: they are put where something else is, follow it if need be, and end in time.
#pragma once

#include "engine/object/SceneObject.h"

namespace QEND {

class AttachedEffect : public engine::Component {
public:
    // In place of a time: until its owner ends it, or what it hangs on is gone.
    static constexpr float Forever = 100000;

    static void Describe(engine::Type<AttachedEffect>& type);

    // Counts only while it follows, as do the next two.
    engine::Vec3 m_offset;
    engine::Quat m_turn;  // on top of the rotation of what it follows
    bool m_followRotation = true;

    // Puts the effect where `attachObj` is. With `isSyncTransform` it follows from then on and turns with it; else it
    // stays there, unturned. It ends after `destoryTime` seconds of game time. Without `attachObj` only this time is
    // set.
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

// For an effect that comes from no pool; scripts add it.
class EfxAttachAction : public AttachedEffect {
public:
    static void Describe(engine::Type<EfxAttachAction>& type) { type.Base<AttachedEffect>(); }
    void DestoryObject() override;
};

}  // namespace QEND

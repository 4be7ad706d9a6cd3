// The base of effects on a body: they are put where another object is, follow it if need be, and end in time.
#pragma once

#include "engine/object/SceneObject.h"

namespace QEND {

class AttachedEffect : public engine::Component {
public:
    // A `destoryTime` for an effect that ends only when somebody ends it, or when the object where it was put is gone.
    static constexpr float Forever = 100000;

    static void Describe(engine::Type<AttachedEffect>& type);

    // Added to the position of the object that the effect follows. Like the next two, it is used only while it follows.
    engine::Vec3 m_offset;
    engine::Quat m_turn;  // the effect's own rotation, on top of that of the object
    bool m_followRotation = true;

    // Puts the effect where `attachObj` is. With `isSyncTransform` it follows from then on and turns with it; else it
    // stays there, unturned. It ends after `destoryTime` seconds of game time. Without `attachObj` only this time is
    // set.
    void Init(engine::Transform* attachObj, float destoryTime, bool isSyncTransform);
    // Like Init, but the effect is turned like `attachObj` in any case. For traces that a blow leaves behind.
    void InitRemain(engine::Transform* attachObj, float destoryTime, bool isSyncTransform);
    // Stops following: the effect stays where it is until its time is over.
    void DetachObject() { m_attachObject = nullptr; }
    // Ends the effect now.
    virtual void DestoryObject() = 0;
    void AutoDestoryObject() { DestoryObject(); }

    void OnLateFrame() override;

protected:
    // Resets all settings, for the next user of the object.
    void ResetForReuse();

private:
    void PlaceAndScheduleEnd(engine::Transform* attachObj, float lifeSeconds, bool follows, bool copiesRotation);

    engine::Ref<engine::Transform> m_attachObject;
    bool m_isSyncTransform = false;
};

// For an effect that doesn't come from a pool. Scripts add this component.
class EfxAttachAction : public AttachedEffect {
public:
    static void Describe(engine::Type<EfxAttachAction>& type) { type.Base<AttachedEffect>(); }
    void DestoryObject() override;
};

}  // namespace QEND

// Puts an effect out of the pool where something else is, lets it follow if need be, and gives it back in time.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class EfxAttachActionPool : public engine::Component {
public:
    static constexpr float Forever = 100000;

    static void Describe(engine::Type<EfxAttachActionPool>& type);

    // Takes the rotation of `attachObj` too with `isSyncTransform`. `destoryTime` is in seconds of game time.
    void Init(engine::Transform* attachObj, float destoryTime, bool isSyncTransform);
    // Stays where it is from now on.
    void DetachObject() { m_attachObj = nullptr; }
    // Back to the pool, now.
    void DestoryObject();

    void OnLateFrame() override;

private:
    void Follow();

    engine::Ref<engine::Transform> m_attachObj;
    bool m_isSyncTransform = false;
};

}  // namespace QEND

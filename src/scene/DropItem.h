// The object of one drop: it falls, then lies there facing the camera, and may be picked up after a moment. DropMgr
// keeps these objects in pools.
#pragma once

#include "engine/ui/Image.h"

namespace engine {
class AudioSource;
}

namespace QEND {

enum class DROP_TYPE : int32_t { DROPTYPE_GOLD = 0, DROPTYPE_COMMON = 1 };

class DropItem : public engine::Component {
public:
    static void Describe(engine::Type<DropItem>& type);

    bool CanPick = false;

    // `icon` names the sprite of an item: "atlas:sprite".
    void Init(DROP_TYPE type, const std::string& name, int32_t number, const std::string& icon, int32_t itemQuality);
    void PlayStayEfxObj();
    void SetCanPick() { CanPick = true; }

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnLateFrame() override;

private:
    void ShowFallingOrLying(bool isFalling);

    engine::Ref<engine::AudioSource> m_AudioSource;
    engine::Ref<engine::Transform> mFallTran, mStayTran;
    engine::Ref<engine::Image> mItemImage;
    DROP_TYPE itemType = DROP_TYPE::DROPTYPE_GOLD;
    int32_t count = 0;
    std::string itemName;
    int32_t quality = -1;
};

// An object that disappears when the main player walks into it. `BuffID` is for scripts.
class DropBuffItem : public engine::Component {
public:
    static void Describe(engine::Type<DropBuffItem>& type);

    int32_t BuffID = 0;

    void OnTriggerEnter(engine::Collider& other) override;
    void AutoEnd();
};

}  // namespace QEND

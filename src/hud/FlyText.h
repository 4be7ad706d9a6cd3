// A text that rises over somebody, of one of the ten kinds that FlyTextManager shows. It stays over the spot where he
// was when it began, wherever the camera goes.
#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "hud/FlyTextCurve.h"
#include "hud/WorldOverlay.h"

namespace QEND {

enum class FlyTextType : int32_t {
    MonsterNormal = 0,
    PlayerNormal = 1,
    Crit = 2,
    AddHP = 3,
    Buff = 4,
    Special = 5,
    Huanling = 6,
    Mochong = 7,
    VipEquip = 8,
    VipEquipNum = 9,
    Max = 10
};

class FlyText : public WorldOverlay {
public:
    static void Describe(engine::Type<FlyText>& type);

    // Set by the template.
    engine::Ref<FlyTextCurve> AniCurve;
    engine::Ref<engine::Text> ShowText;
    engine::Ref<engine::Image> ShowImg;  // shown beside the effects of a pet's skill

    double AniStart = 0;
    FlyTextType FlyType = FlyTextType::MonsterNormal;
    engine::Vec2 StartPosition;  // a random offset, so that several texts do not hide each other
    engine::Vec3 BindPosition;   // the spot in the world over which it rises
    bool Inverse = false;        // it drifts to the other side
    bool isOthersHit = false;    // it is smaller and fainter, so that the player finds the texts of his own hits
    engine::Ref<engine::SceneObject> mOwner;
    engine::Ref<engine::Transform> mBindTran;

    void Init(engine::SceneObject* owner, const std::string& text, FlyTextType kind, int32_t isGood);
    void InitBindPosition();
    void GetRandomPosition();
    void SetShowImgActive(bool shown);
    void UpdateBindPosition() { PlaceOnScreen(GetTransform(), BindPosition); }
    void UpdatePosition() override;
    // Moves the text on. Returns false once it has come to its end.
    bool Move(double now);

    engine::Vec2 GetAnimationPos(float time) const;
    float GetAnimationScale(float time) const { return AniCurve ? AniCurve->ScaleAt(time) : 1; }
    float GetAnimationAlpha(float time) const { return AniCurve ? AniCurve->AlphaAt(time) : 1; }
    float GetAnimationTime() const { return AniCurve ? AniCurve->GetAnimationTime() : 0; }

private:
    bool isFlying = false;
};

}  // namespace QEND

// What DropUIMgr shows of things won: their names where they lie, and what flies when they are picked up.
#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Outline.h"
#include "engine/ui/Text.h"
#include "hud/FlyTextCurve.h"
#include "hud/OverWorld.h"

namespace QEND {

struct DropColors {
    engine::Color text, outline;
};

// The name of something that lies in the world. Its template has "Bg" and "Text".
class DropText : public OverWorld {
public:
    static void Describe(engine::Type<DropText>& type);

    engine::Ref<engine::SceneObject> dropItemObj;  // what it follows
    float holdTime = -1;                           // seconds without a drop
    int32_t quality = 0;

    void Init(engine::SceneObject* drop, const std::string& text, const DropColors& colors);
    void UpdatePosition() override;
};

// Flies from a drop to somewhere else on the screen.
class DropFlight : public engine::Component {
public:
    static void Describe(engine::Type<DropFlight>& type);

    // For the template.
    float mAniTime = 1;  // seconds
    engine::Ref<FlyTextCurve> mAniCurve;

    double mAniStart = 0;
    engine::Vec3 mStartPos, mEndPos;  // of the UI

    double GetStayTime() const { return mAniStart + static_cast<double>(mAniTime); }
    // False when it has arrived.
    bool UpdateItem(double now);

protected:
    void Begin(double startTime, const engine::Vec3& start, const engine::Vec3& end);
    float Share(double now) const;
};

// The picture of an item, on its way to the bag.
class DropFlyItem : public DropFlight {
public:
    static void Describe(engine::Type<DropFlyItem>& type);

    engine::Ref<engine::Image> mItemIcon;  // for the template
    std::string mItemName;
    int32_t mItemQuality = 0;

    void Init(double startTime, const std::string& icon, const engine::Vec3& start, const engine::Vec3& end,
              const std::string& itemName, int32_t quality);
    bool UpdateItem(double now);
};

class DropEffectFlyItem : public DropFlight {
public:
    static void Describe(engine::Type<DropEffectFlyItem>& type);

    engine::Ref<engine::SceneObject> mItemEffect;  // for the template: where the effect hangs

    void Init(double startTime, const std::string& effect, const engine::Vec3& start, const engine::Vec3& end);

private:
    engine::Ref<engine::SceneObject> _ItemEffect;
    std::string _effectStr;
};

// Tells what has come into the bag.
class DropFlyTipItem : public engine::Component {
public:
    static void Describe(engine::Type<DropFlyTipItem>& type);

    // For the template.
    engine::Ref<engine::Text> mItemText;
    engine::Ref<engine::Outline> mTextOutline;
    engine::Ref<engine::Image> mItemBg, mItemBg2;
    engine::Ref<FlyTextCurve> mAniCurve;

    double mAniStart = 0;

    void Init(const std::string& text, double now, const engine::Color& color, const engine::Color& outline);
    bool UpdateItem(double now);
    float GetAnimationTime() const { return mAniCurve ? mAniCurve->GetAnimationTime() : 0; }
};

// Money, over where it lay.
class DropGoldFlyItem : public engine::Component {
public:
    static void Describe(engine::Type<DropGoldFlyItem>& type);

    // For the template.
    engine::Ref<FlyTextCurve> mAniCurve;
    engine::Ref<engine::Text> mItemText;

    double mAniStart = 0;
    engine::Vec3 mItemPos;  // in the world

    void Init(double now, int32_t count, const engine::Vec3& position);
    bool UpdateItem(double now);
    float GetAnimationTime() const { return mAniCurve ? mAniCurve->GetAnimationTime() : 0; }
};

}  // namespace QEND

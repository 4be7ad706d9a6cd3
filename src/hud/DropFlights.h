// The objects that DropUIMgr shows for drops: their names where they lie, and pictures and texts that fly when they are
// picked up.
#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Outline.h"
#include "engine/ui/Text.h"
#include "hud/FlyTextCurve.h"
#include "hud/WorldOverlay.h"

namespace QEND {

struct DropColors {
    engine::Color text, outline;
};

// The name of something that lies in the world. Its template has the children "Bg" and "Text".
class DropText : public WorldOverlay {
public:
    static void Describe(engine::Type<DropText>& type);

    engine::Ref<engine::SceneObject> dropItemObj;  // the drop that it follows
    float holdTime = -1;                           // seconds that it has been without a drop
    int32_t quality = 0;

    void Init(engine::SceneObject* drop, const std::string& text, const DropColors& colors);
    void Destory();
    void UpdatePosition() override;
};

// The base of things that fly from a drop to another place on the screen.
class DropFlight : public engine::Component {
public:
    static void Describe(engine::Type<DropFlight>& type);

    // Set by the template.
    float mAniTime = 1;  // seconds
    engine::Ref<FlyTextCurve> mAniCurve;

    double mAniStart = 0;
    engine::Vec3 mStartPos, mEndPos;  // places on the UI

    double GetStayTime() const { return mAniStart + static_cast<double>(mAniTime); }
    // Moves it on. Returns false once it has arrived.
    bool UpdateItem(double now);

protected:
    void Begin(double startTime, const engine::Vec3& start, const engine::Vec3& end);
    float ProgressAt(double now) const;
};

// The picture of an item that flies to the bag.
class DropFlyItem : public DropFlight {
public:
    static void Describe(engine::Type<DropFlyItem>& type);

    engine::Ref<engine::Image> mItemIcon;  // set by the template
    std::string mItemName;
    int32_t mItemQuality = 0;

    // `start` is a place in the world, `end` one on the UI.
    void Init(double startTime, const std::string& icon, const engine::Vec3& start, const engine::Vec3& end,
              const std::string& itemName, int32_t quality);
    bool UpdateItem(double now);
};

class DropEffectFlyItem : public DropFlight {
public:
    static void Describe(engine::Type<DropEffectFlyItem>& type);

    engine::Ref<engine::SceneObject> mItemEffect;  // set by the template: the parent of the effect

    // `start` and `end` are places in the world.
    void Init(double startTime, const std::string& effect, const engine::Vec3& start, const engine::Vec3& end);

private:
    engine::Ref<engine::SceneObject> _ItemEffect;
    std::string _effectStr;
};

// The name of an item that has come into the bag.
class DropFlyTipItem : public engine::Component {
public:
    static void Describe(engine::Type<DropFlyTipItem>& type);

    // Set by the template.
    engine::Ref<engine::Text> mItemText;
    engine::Ref<engine::Outline> mTextOutline;
    engine::Ref<engine::Image> mItemBg, mItemBg2;
    engine::Ref<FlyTextCurve> mAniCurve;

    double mAniStart = 0;

    void Init(const std::string& text, double now, const engine::Color& color, const engine::Color& outline);
    bool UpdateItem(double now);
    float GetAnimationTime() const { return mAniCurve ? mAniCurve->GetAnimationTime() : 0; }
};

// An amount of money that was picked up, over the place where it lay.
class DropGoldFlyItem : public engine::Component {
public:
    static void Describe(engine::Type<DropGoldFlyItem>& type);

    // Set by the template.
    engine::Ref<FlyTextCurve> mAniCurve;
    engine::Ref<engine::Text> mItemText;

    double mAniStart = 0;
    engine::Vec3 mItemPos;  // where the money lay in the world

    void Init(double now, int32_t count, const engine::Vec3& position);
    bool UpdateItem(double now);
    float GetAnimationTime() const { return mAniCurve ? mAniCurve->GetAnimationTime() : 0; }
};

}  // namespace QEND

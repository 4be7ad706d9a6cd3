// Small components for the templates of panels; each works on its own.
#pragma once

#include "engine/device/Device.h"
#include "engine/time/DateTime.h"
#include "engine/ui/HitFilter.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/MeshEffect.h"
#include "engine/ui/Text.h"

namespace QEND {

// Opens the rules of a feature when the button on its object is clicked.
class ButtonRule : public engine::Component {
public:
    static void Describe(engine::Type<ButtonRule>& type);
    int32_t m_RuleId = 0;

    void OnFirstFrame() override;
    void OnRuleClick();
};

// A page that opens and closes like a book.
class ChapterMono : public engine::Component {
public:
    static void Describe(engine::Type<ChapterMono>& type);

    void ShowOpenAnimation() { Play("zhangjiekaiqi"); }
    void ShowCloseAnimation() { Play("zhangjiekaiqi_1"); }
    void CloseClick();

private:
    void Play(const char* state);
};

// A bar that fills up in real time. When it is full, it raises GE_CC_SliderTimeOver.
class CommonProgress : public engine::Component {
public:
    static void Describe(engine::Type<CommonProgress>& type);
    // Returns the bar that was made last. Without one it makes a new one, which shows nothing.
    static CommonProgress& Instance();

    engine::Ref<engine::Image> sliderImage;

    void SetInfo(int32_t milliseconds);

    void OnCreated() override;
    void OnFrame() override;

private:
    double delTime = 0;  // seconds until the bar is full; 0: it doesn't run
    double dt = 0;       // when the bar was started, by a clock that never jumps
};

// A bar that rises to a value within `interal` seconds, and falls to a lower one at once.
class CommonProgressSlider : public engine::Component {
public:
    static void Describe(engine::Type<CommonProgressSlider>& type);

    engine::Ref<engine::Image> Image;
    float interal = 2;  // seconds

    void SetValue(float start, float end);

    void OnFrame() override;
    void OnDisabled() override { bMove = false; }

private:
    bool bMove = false;
    float startValue = 0, endValue = 0, Speed = 0;
};

// A button whose callback gets a value that the caller has given.
class CommonUIButton : public engine::Component {
public:
    using ButtonClickDelegate = engine::Callback<void(const engine::Value& value)>;

    static void Describe(engine::Type<CommonUIButton>& type);

    engine::Ref<engine::Text> mLabel;
    engine::Ref<engine::Image> mUiSprite;
    engine::Ref<engine::Transform> mUiSprite_2;  // for scripts, as is mIndex
    int32_t mIndex = 0;

    void SetClickCallBack(const ButtonClickDelegate& clickCallBack, const engine::Value& value);
    void SetClickCallBack(const engine::Callback<void()>& clickCallBack) {
        ButtonClickCallBackWithoutValue = clickCallBack;
    }
    void SetLabel(const std::string& text);
    void SetSprite(const std::string& spritePath);
    void BtnClick(engine::SceneObject*) { OnClick_(); }
    void OnClick_();

    void OnCreated() override;

private:
    ButtonClickDelegate ButtonClickCallBack;
    engine::Value CallBackValue;
    engine::Callback<void()> ButtonClickCallBackWithoutValue;
};

enum AdjustCutoutSide : int32_t { Left = 0, Right = 1 };

// Keeps one side of its rectangle clear of the display's cutout, whichever way the phone is held.
class AdjustCutout : public engine::Component {
public:
    static void Describe(engine::Type<AdjustCutout>& type);

    AdjustCutoutSide anchorSide = AdjustCutoutSide::Left;

    void OnCreated() override;
    void OnFrame() override;

private:
    void SetView();

    float anchorValue = 0;  // the offset of this side in the template
    // how the phone was held when the rectangle was last adjusted
    std::optional<engine::Orientation> screenOrientationKind;
    float cutoutDepth = 0;  // how far the cutout reached into the screen then
};

// Refreshes the canvas above it every half second, `SetCount` times: a phone may still be turning.
class UIAnchorUpdate : public engine::Component {
public:
    static void Describe(engine::Type<UIAnchorUpdate>& type);
    int32_t SetCount = 10;
    void OnFirstFrame() override;

private:
    engine::Task RefreshSeveralTimes();
};

// Marks an object that is beside a phone's notch.
class isPhoneXSet : public engine::Component {
public:
    static void Describe(engine::Type<isPhoneXSet>& type) { type.Base<engine::Component>(); }
};

// Slants the picture or text on its object to the side.
class Slant : public engine::MeshEffect {
public:
    static void Describe(engine::Type<Slant>& type);
    float Ratio = 1;

    void ModifyMesh(engine::UiMesh& mesh) override;
};

// Makes a hole in an object that covers the screen: touches within the target go through.
class EventPenetrate : public engine::Component, public engine::HitFilter {
public:
    static void Describe(engine::Type<EventPenetrate>& type);

    engine::Ref<engine::SceneObject> target;
    bool active = true;

    bool IsRaycastLocationValid(engine::Vec2 screenPoint, engine::Camera* eventCamera) override;
};

// A text field that only a finger or the left mouse button selects.
class KeyBoardIOS : public engine::InputField {
public:
    static void Describe(engine::Type<KeyBoardIOS>& type);
    void OnPointerClick(engine::PointerEvent& eventData) override;
    void onClickInput() {}  // does nothing; scripts may call it
};

// Destroys its object at the next touch that is not on something with the tag "levelupGuild".
class LevelUpGuildTouch : public engine::Component {
public:
    static void Describe(engine::Type<LevelUpGuildTouch>& type);
    void OnFrame() override;
};

// Takes touches and draws nothing.
class UIEventReceiver : public engine::Graphic {
public:
    static void Describe(engine::Type<UIEventReceiver>& type);
    void BuildMesh(engine::UiMesh& mesh) override { mesh.clear(); }
};

// Rows of stars. Sprites are given as "Atlas:Sprite".

// A row of stars, the first of which are lit. An effect may play on one of them.
class UIStar : public engine::Component {
public:
    static void Describe(engine::Type<UIStar>& type);

    std::string strStarEffect = "Effect/ui/uf_xingji", strDefaultImg, strStarImg;
    engine::Ref<engine::SceneObject> starEffect;
    std::vector<engine::Ref<engine::Image>> mStartArr;

    int32_t CurValue() const { return m_curValue; }
    void SetCurValue(int32_t litCount);
    void SetEffectCurValue(int32_t starNumber);

private:
    int32_t m_curValue = 0;
};

// A row of stars with several tiers: when all stars are lit, the next points replace them one by one by those of the
// next tier. IconList has an icon for each tier.
class UIEquipStar : public engine::Component {
public:
    static void Describe(engine::Type<UIEquipStar>& type);

    std::vector<std::string> IconList;
    std::vector<engine::Ref<engine::Image>> mStartArr;

    int32_t CurValue() const { return m_curValue; }
    void SetCurValue(int32_t points);

private:
    int32_t m_curValue = 0;
};

}  // namespace QEND

/*
 * Places and animates the names, pictures and texts of drops. Init gives an object its content and
 * start time, also when it is used again; UpdateItem then derives its whole state from the time
 * passed in and returns false when it is over. Start time and current time therefore have to come
 * from the same clock. Flights read their curve by progress from 0 to 1 and scale its offset by
 * the distance, while the tip and gold texts read it by seconds and take the offset as it is.
 */
#include "hud/DropFlights.h"

#include <algorithm>

#include "core/CommonTools.h"
#include "engine/object/Runtime.h"
#include "ui/AtlasSpriteManager.h"

namespace QEND {

// --- Names

void DropText::Describe(engine::Type<DropText>& type) {
    type.Base<WorldOverlay>().ScriptOnlyFields<&DropText::dropItemObj, &DropText::holdTime>();
    type.Methods<&DropText::Destory>();
}

void DropText::Destory() {
    holdTime = -1;
    engine::Runtime::Current().Destroy(&Owner());
}

void DropText::Init(engine::SceneObject* drop, const std::string& text, const DropColors& colors) {
    constexpr float byteWidth = 9, height = 25;
    dropItemObj = drop;
    // The width follows the bytes of the text, not its characters: five ASCII letters make 45 by
    // 25, and a character stored in three bytes takes 27 alone.
    if (engine::Transform* background = GetTransform().FindChild("Bg"))
        engine::RectTransform::GetOrConvert(background->Owner())
            .SetSizeDelta({byteWidth * static_cast<float>(text.size()), height});
    engine::Transform* label = GetTransform().FindChild("Text");
    if (auto* textElement = label ? label->Owner().GetComponent<engine::Text>() : nullptr) {
        textElement->SetText(text);
        textElement->SetColor(colors.text);
    }
    if (auto* outline = label ? label->Owner().GetComponent<engine::Outline>() : nullptr)
        outline->SetColor(colors.outline);
    UpdatePosition();
}

void DropText::UpdatePosition() {
    constexpr engine::Vec3 DropTextOffset{0, 0.1f, 0};
    // Without a drop, the name stays where it was.
    if (!dropItemObj) return;
    // The offset is added after the conversion, so it is the same however far away the drop lies.
    if (auto position = WorldToUiEvenBehindCamera(dropItemObj->GetTransform().Position()))
        GetTransform().SetPosition(*position + DropTextOffset);
}

// --- Flights

void DropFlight::Describe(engine::Type<DropFlight>& type) {
    using Self = DropFlight;
    type.Base<engine::Component>()
        .Fields<&Self::mAniTime, &Self::mAniCurve>()
        .ScriptOnlyFields<&Self::mAniStart, &Self::mStartPos, &Self::mEndPos>()
        .Methods<&Self::GetStayTime, &Self::UpdateItem>();
}

// Sets the place only; the scale follows with the first UpdateItem.
void DropFlight::Begin(double startTime, const engine::Vec3& start, const engine::Vec3& end) {
    mAniStart = startTime;
    mStartPos = start;
    mEndPos = end;
    GetTransform().SetPosition(start);
}

float DropFlight::ProgressAt(double now) const {
    // For a start at 10 and a flight of 2 seconds, 10.5 gives 0.25 and 13 gives 1. A start in the
    // future gives 0, so the object waits at the beginning of its curve. Without a duration, it
    // has arrived at once.
    return mAniTime > 0 ? std::clamp(static_cast<float>(now - mAniStart) / mAniTime, 0.0f, 1.0f) : 1;
}

bool DropFlight::UpdateItem(double now) {
    // Nothing to fly along: it reports its end, so that the caller doesn't keep it forever.
    if (!mAniCurve) return false;
    const float progress = ProgressAt(now), scale = mAniCurve->ScaleAt(progress);
    const engine::Vec2 offset = mAniCurve->RawOffsetAt(progress);
    // The offset is a share of the way, for x and y separately. From x 100 to 300, an offset of
    // 0.5 gives 200. The depth stays that of the start.
    GetTransform().SetPosition({mStartPos.x + offset.x * (mEndPos.x - mStartPos.x),
                                mStartPos.y + offset.y * (mEndPos.y - mStartPos.y), mStartPos.z});
    GetTransform().SetLocalScale({scale, scale, scale});
    return now <= GetStayTime();
}

void DropFlyItem::Describe(engine::Type<DropFlyItem>& type) {
    using Self = DropFlyItem;
    type.Base<DropFlight>()
        .Fields<&Self::mItemIcon>()
        .ScriptOnlyFields<&Self::mItemName, &Self::mItemQuality>()
        .Methods<&Self::Init, &Self::UpdateItem>();
}

void DropFlyItem::Init(double startTime, const std::string& icon, const engine::Vec3& start, const engine::Vec3& end,
                       const std::string& itemName, int32_t quality) {
    if (mItemIcon) {
        mItemIcon->SetSprite(AtlasSpriteManager::Instance().GetSprite(icon));
        // A reused picture would otherwise keep the size of its last icon.
        mItemIcon->SetNativeSize();
    }
    mItemName = itemName;
    mItemQuality = quality;
    // The start is converted once, so the flight doesn't follow later camera moves. If there is no
    // place for it, the flight starts at the origin.
    Begin(startTime, WorldOverlay::WorldToUiEvenBehindCamera(start).value_or(engine::Vec3()), end);
}

// Hides the method of the base, which isn't virtual. It has to be called on a DropFlyItem, or the
// picture won't fade.
bool DropFlyItem::UpdateItem(double now) {
    if (mItemIcon && mAniCurve) mItemIcon->SetAlpha(mAniCurve->AlphaAt(ProgressAt(now)));
    return DropFlight::UpdateItem(now);
}

void DropEffectFlyItem::Describe(engine::Type<DropEffectFlyItem>& type) {
    type.Base<DropFlight>().Fields<&DropEffectFlyItem::mItemEffect>().Methods<&DropEffectFlyItem::Init>();
}

void DropEffectFlyItem::Init(double startTime, const std::string& effect, const engine::Vec3& start,
                             const engine::Vec3& end) {
    // The same effect is kept from one flight to the next; another name replaces it.
    if (effect != _effectStr || !_ItemEffect) {  // the effect may have ended by itself
        engine::Runtime::Current().Destroy(_ItemEffect);
        _effectStr = effect;
        _ItemEffect = CommonTools::AddSubChild(mItemEffect.Get(), effect);
        if (_ItemEffect) CommonTools::SetlayerUI(_ItemEffect->GetTransform(), true);
    }
    const auto from = WorldOverlay::WorldToUiEvenBehindCamera(start), to = WorldOverlay::WorldToUiEvenBehindCamera(end);
    Begin(startTime, from.value_or(engine::Vec3()), to.value_or(engine::Vec3()));
}

// --- Texts

void DropFlyTipItem::Describe(engine::Type<DropFlyTipItem>& type) {
    using Self = DropFlyTipItem;
    type.Base<engine::Component>()
        .Fields<&Self::mItemText, &Self::mTextOutline, &Self::mItemBg, &Self::mItemBg2, &Self::mAniCurve>()
        .ScriptOnlyFields<&Self::mAniStart>()
        .Methods<&Self::Init, &Self::UpdateItem, &Self::GetAnimationTime>();
}

void DropFlyTipItem::Init(const std::string& text, double now, const engine::Color& color,
                          const engine::Color& outline) {
    mAniStart = now;
    if (!mItemText) return;
    mItemText->SetText(text);
    mItemText->SetColor(color);
    // Looked up once if the template didn't set it, then kept.
    if (!mTextOutline) mTextOutline = mItemText->GetComponent<engine::Outline>();
    if (mTextOutline) mTextOutline->SetColor(outline);
    // Applies the beginning of the curve now, so that a reused text doesn't show the end of its
    // last run.
    UpdateItem(now);
}

bool DropFlyTipItem::UpdateItem(double now) {
    if (!mAniCurve) return false;
    const auto time = static_cast<float>(now - mAniStart);
    const engine::Vec2 offset = mAniCurve->RawOffsetAt(time);
    const float scale = mAniCurve->ScaleAt(time), alpha = mAniCurve->AlphaAt(time);
    // Relative to the parent, which thus decides where on the screen the tips appear.
    GetTransform().SetLocalPosition({offset.x, offset.y, 0});
    GetTransform().SetLocalScale({scale, scale, scale});
    if (mItemText) mItemText->SetAlpha(alpha);
    if (mItemBg) mItemBg->SetAlpha(alpha);
    // Copies the whole colour with its alpha, so it has to come after the first background has
    // faded.
    if (mItemBg && mItemBg2) mItemBg2->SetColor(mItemBg->GetColor());
    return time <= GetAnimationTime();
}

void DropGoldFlyItem::Describe(engine::Type<DropGoldFlyItem>& type) {
    using Self = DropGoldFlyItem;
    type.Base<engine::Component>()
        .Fields<&Self::mAniCurve, &Self::mItemText>()
        .ScriptOnlyFields<&Self::mAniStart, &Self::mItemPos>()
        .Methods<&Self::Init, &Self::UpdateItem, &Self::GetAnimationTime>();
}

void DropGoldFlyItem::Init(double now, int32_t count, const engine::Vec3& position) {
    mAniStart = now;
    mItemPos = position;
    if (mItemText) mItemText->SetText("+ " + std::to_string(count));
    UpdateItem(now);
}

bool DropGoldFlyItem::UpdateItem(double now) {
    if (!mAniCurve) return false;
    const auto time = static_cast<float>(now - mAniStart);
    // Converted anew in each update, unlike the flights, so the amount stays over its place in the
    // world while the camera moves.
    const engine::Vec3 start = WorldOverlay::WorldToUiEvenBehindCamera(mItemPos).value_or(engine::Vec3());
    const engine::Vec2 offset = mAniCurve->RawOffsetAt(time);
    const float scale = mAniCurve->ScaleAt(time);
    // Added as it is: with the start at y 200, an offset of 30 gives 230.
    GetTransform().SetPosition({start.x + offset.x, start.y + offset.y, start.z});
    GetTransform().SetLocalScale({scale, scale, scale});
    if (mItemText) mItemText->SetAlpha(mAniCurve->AlphaAt(time));
    return time <= GetAnimationTime();
}

}  // namespace QEND

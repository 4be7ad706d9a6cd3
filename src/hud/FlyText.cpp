/*
 * Runs one text from Init to its end. Init picks the spot in the world, the side to which the text
 * drifts and a random offset. Move then derives place, size and transparency from the time since
 * AniStart, which the caller must set first. While isFlying holds, UpdatePosition places the
 * object on the screen again.
 */
#include "hud/FlyText.h"

#include "actor/ActorMgr.h"
#include "actor/PlayerObj.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "engine/math/Random.h"
#include "fx/CameraMgr.h"

namespace QEND {

void FlyText::Describe(engine::Type<FlyText>& type) {
    using Self = FlyText;
    type.Base<WorldOverlay>()
        .Fields<&Self::AniCurve, &Self::ShowText, &Self::ShowImg>()
        .ScriptOnlyFields<&Self::AniStart, &Self::FlyType, &Self::StartPosition, &Self::BindPosition, &Self::Inverse,
                          &Self::mOwner, &Self::mBindTran>()
        .Methods<&Self::Init, &Self::InitBindPosition, &Self::GetRandomPosition, &Self::SetShowImgActive,
                 &Self::UpdateBindPosition, &Self::GetAnimationPos, &Self::GetAnimationScale, &Self::GetAnimationAlpha,
                 &Self::GetAnimationTime>();
}

// Texts are reused, so the state of the last flight is reset here. mOwner and Inverse must be set
// before InitBindPosition, which reads the first and may return without touching the second.
void FlyText::Init(engine::SceneObject* owner, const std::string& text, FlyTextType kind, int32_t) {
    FlyType = kind;
    if (ShowText) ShowText->SetText(text);
    mOwner = owner;
    Inverse = isOthersHit = false;
    isFlying = true;
    InitBindPosition();
    GetRandomPosition();
    SetShowImgActive(false);
}

void FlyText::InitBindPosition() {
    mBindTran = nullptr;
    auto* actor = mOwner ? mOwner->GetComponent<ActorObj>() : nullptr;
    if (!actor) return;
    const engine::Transform& body = mOwner->GetTransform();
    auto nodeName = Column<std::string>(ConfigManager::Instance().Common().GetModelConfig(actor->resid), "beHitPoint");
    // The node named in the model's config comes first, then "E_top", and last the position of the
    // body itself.
    if (!nodeName.empty()) mBindTran = CommonTools::DeepFindChild(body, nodeName);
    if (!mBindTran) mBindTran = CommonTools::DeepFindChild(body, "E_top");
    BindPosition = mBindTran ? mBindTran->Position() : body.Position();
    UpdateBindPosition();

    auto camera = CoreEntry::gCameraMgr()->MainCamera();
    ActorObj* player = CoreEntry::gActorMgr()->MainPlayer.Get();
    if (!camera || !player || actor == player) return;
    // True if the owner stands left of the player on the screen: at x 300 against 500, Move turns
    // a curve offset of 40 into -40.
    Inverse = camera->WorldToScreen(body.Position()).x < camera->WorldToScreen(player->GetTransform().Position()).x;
}

void FlyText::GetRandomPosition() {
    auto& random = engine::Random::OfThread();
    // A draw of 3 for x gives -7, and one of 15 for y gives 5.
    StartPosition = {static_cast<float>(random.Range(0, 10) - 10), static_cast<float>(random.Range(0, 20) - 10)};
}

void FlyText::SetShowImgActive(bool shown) {
    if (ShowImg) ShowImg->Owner().SetActive(shown);
}

void FlyText::UpdatePosition() {
    if (isFlying) UpdateBindPosition();
}

engine::Vec2 FlyText::GetAnimationPos(float time) const {
    constexpr float unit = 100;
    return AniCurve ? AniCurve->RawOffsetAt(time) * unit : engine::Vec2();
}

bool FlyText::Move(double now) {
    const auto time = static_cast<float>(now - AniStart);
    const engine::Vec2 offset = GetAnimationPos(time);
    if (ShowText) {
        ShowText->GetTransform().SetLocalPosition(
            {StartPosition.x + (Inverse ? -offset.x : offset.x), StartPosition.y + offset.y, 0});
        const float scale = GetAnimationScale(time) * (isOthersHit ? 0.65f : 1);
        ShowText->GetTransform().SetLocalScale({scale, scale, scale});
        ShowText->SetAlpha(GetAnimationAlpha(time) * (isOthersHit ? 0.6f : 1));
    }
    // The last moment still counts. Without a curve the length is 0, so the text survives the Move
    // at its start and ends with the next later one.
    isFlying = time <= GetAnimationTime();
    return isFlying;
}

}  // namespace QEND

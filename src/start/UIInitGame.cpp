/*
 * Fills the loading window with either a progress bar or changing tips, depending on IS_REVIEW.
 * OnCreated reads that flag before anything else uses it: SetHideProgress, SetProgress and SetTip
 * each choose by it what to do. When the window goes, the background picture is let go both here
 * and in InitGame.
 */
#include "start/UIInitGame.h"

#include <algorithm>

#include "engine/ui/RawImage.h"
#include "start/InitGame.h"
#include "update/CVersionManager.h"

namespace QEND {

void UIInitGame::Describe(engine::Type<UIInitGame>& type) {
    using Self = UIInitGame;
    type.Base<LoadingScreen>()
        .Fields<&Self::ProgresXStart, &Self::ProgresXEnd, &Self::Progress>()
        .ScriptOnlyFields<&Self::IS_REVIEW>()
        .Methods<&Self::SetProgress, &Self::SetLoadTip, &Self::SetHideProgress, &Self::SetTip>();
}

engine::RawImage* UIInitGame::FindBackdrop() const {
    engine::Transform* transform = GetTransform().FindChild("Back");
    return transform ? transform->GetComponent<engine::RawImage>() : nullptr;
}

void UIInitGame::SetProgress(float progress) {
    if (IS_REVIEW) return;
    // The width runs between the two ends, by default 23 and 843, so a progress of 0.5 gives 433.
    // Values beyond 1, which the steps of a transition can reach, leave the bar full.
    if (Progress) Progress->SetSize({std::lerp(ProgresXStart, ProgresXEnd, std::clamp(progress, 0.0f, 1.0f)), 13});
    MoveGlow(progress);
}

void UIInitGame::SetLoadTip(const std::string& text) {
    if (_tip) _tip->SetText(text);
}

void UIInitGame::SetHideProgress() {
    engine::Transform* bar = Progress ? Progress->Parent() : nullptr;
    // Switches the parent of the filled part, so that the whole bar disappears and not just its
    // filling.
    if (bar) bar->Owner().SetActive(!IS_REVIEW);
}

engine::Task UIInitGame::SetTip() {
    if (!IS_REVIEW) co_return;
    co_await engine::Seconds(0.5);
    engine::Task tips = CycleTips();
    co_await tips;
}

void UIInitGame::OnCreated() {
    LoadTips();
    IS_REVIEW = CVersionManager::IsReview();
    SetHideProgress();
    SetProgress(0);
    StartTask(SetTip());
}

void UIInitGame::OnDestroyed() {
    if (auto* backdrop = FindBackdrop()) backdrop->SetTexture(nullptr);
    InitGame::Set_textureBg(nullptr);
}

}  // namespace QEND

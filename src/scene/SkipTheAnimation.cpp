#include "scene/SkipTheAnimation.h"

#include "core/CoreEntry.h"
#include "engine/animation/Animator.h"
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "res/ResourceLoader.h"

namespace QEND {

void SkipTheAnimation::Describe(engine::Type<SkipTheAnimation>& type) {
    using Self = SkipTheAnimation;
    type.Base<engine::Component>()
        .ScriptOnlyFields<&Self::IsSkiped, &Self::obj, &Self::IsShowText, &Self::IsOverridedOffset, &Self::PosOffset,
                          &Self::CurCount>()
        .Methods<&Self::SetPos, &Self::ShowTextIfHas, &Self::Skip>();
}

void SkipTheAnimation::SetPos(bool overridden, const engine::Vec3& offset) {
    IsOverridedOffset = overridden;
    PosOffset = offset;
}

void SkipTheAnimation::ShowTextIfHas(bool shows) {
    IsShowText = shows;
    if (obj) obj->SetActive(shows);
}

void SkipTheAnimation::OnEnabled() {
    IsSkiped = false;
    CurCount = 0;
    if (obj) obj->SetActive(false);
}

void SkipTheAnimation::OnFrame() {
    const auto& input = engine::Shared<engine::Input>();
    if (!IsShowText || (!input.WentDown(engine::MouseButton::Left) && input.Touches().empty())) return;
    if (++CurCount > 1) return;
    if (!obj) CreateSkipButton();
    if (obj) obj->SetActive(true);
}

void SkipTheAnimation::CreateSkipButton() {
    auto source = CoreEntry::gResLoader()->LoadResource("Animation/movie/skipText");
    if (!source) return;
    obj = engine::Runtime::Current().Copy(source->Root());
    if (auto* button = obj->FindBelow<engine::Button>(true)) button->onClick->Add({this, &SkipTheAnimation::Skip});
    obj->GetTransform().SetParent(&GetTransform(), false);
    obj->GetTransform().SetLocalPosition(IsOverridedOffset ? PosOffset : -GetTransform().LocalPosition());
    obj->SetActive(IsShowText);
}

void SkipTheAnimation::Skip() {
    IsSkiped = true;
    constexpr double margin = 1e-3;  // so that events at the very end are raised, too
    if (auto* animator = GetComponent<engine::Animator>()) animator->Advance(animator->Duration() + margin);
}

}  // namespace QEND

/*
 * Looks up an animation by its number and plays it on an object. PlayAni() asks the client setting
 * and hands over to ForcePlayAni(), which gets the template's component from GetAnimation() and
 * lends its curves to a UIAnimationPopup on the target. If nothing can be played, the callback
 * runs at once, so a caller that waits for it goes on.
 */
#include "ui/UIAnimationMgr.h"

#include "config/ClientSetting.h"
#include "core/CoreEntry.h"
#include "core/LuaMgr.h"
#include "res/ResourceLoader.h"
#include "ui/UIAnimationPopup.h"

namespace QEND {

void UIAnimationMgr::Describe(engine::Type<UIAnimationMgr>& type) {
    type.StaticProperties<&UIAnimationMgr::Instance>()
        .Methods<&UIAnimationMgr::PlayAni, &UIAnimationMgr::PlayAnimation, &UIAnimationMgr::ForcePlayAni>();
}

void UIAnimationMgr::PlayAni(engine::SceneObject* target, FinishedCallback onFinished, int32_t type, float x, float y) {
    if (ClientSetting::Instance().GetBoolValue("PlayUIAnima"))
        return ForcePlayAni(target, std::move(onFinished), type, x, y);
    if (onFinished) onFinished();
}

void UIAnimationMgr::ForcePlayAni(engine::SceneObject* target, FinishedCallback onFinished, int32_t type, float x,
                                  float y) {
    auto curves = GetAnimation(type);
    if (!target || !curves) {
        if (onFinished) onFinished();
        return;
    }
    // Reuses the target's component, so a play that is still running is replaced together with its
    // callback.
    auto* player = target->GetOrAddComponent<UIAnimationPopup>();
    player->ShareCurvesOf(*curves);
    player->CallBack = std::move(onFinished);
    player->originalPos = {x, y};
    // Comes last, since Play() takes the duration from the curves and shows the first state around
    // originalPos.
    player->Play();
}

engine::Ref<UIAnimationPopup> UIAnimationMgr::GetAnimation(int32_t type) const {
    using PathOf = engine::Callback<std::string(int32_t)>;
    auto pathOf = LuaMgr::Instance()->Globals()->Get<PathOf>("GetAnimationCfg");
    std::string path;
    // A script function that is absent or fails leaves the path empty, which leads to null, as for
    // an unknown number.
    if (pathOf) engine::RunAndLogFailure("GetAnimationCfg", [&] { path = pathOf(type); });
    auto prefab = path.empty() ? nullptr : CoreEntry::gResLoader()->LoadResource(path);
    return prefab ? prefab->Root()->GetComponent<UIAnimationPopup>() : nullptr;
}

}  // namespace QEND

/*
 * Builds a role from its body, weapon and wings, and leads it from its entrance to its standby.
 * SetModel() does the whole build; PlayEnterAnimation() then sets m_enterFinishTime, which the
 * skill sequence receives and which holds back drags. OnCreated() connects the touches: a drag
 * turns the body, a click asks the sequence for its next clip. Parts hang on the body, so the body
 * comes first.
 */
#include "ui/UIModelLoader.h"

#include "combat/ActorAgent.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/audio/AudioSource.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "fx/AudioMgr.h"
#include "fx/CameraLock.h"
#include "fx/SettingManager.h"
#include "ui/UIEventListener.h"

namespace QEND {
namespace {

constexpr const char* enter = "enter001";

std::string PathOfModel(int32_t model) {
    return ShownModel::GetTemplatePath(ConfigManager::Instance().Common().GetModelConfig(model));
}

// Returns the clips of these skills; an empty text for each skill that the tables lack.
std::vector<std::string> ClipsOf(const std::string& showSkills) {
    // Without a list of skills, these three clips are shown, in this order.
    if (showSkills.empty()) return {"skill003", "skill002", "skill001"};
    const SkillConfig& tables = ConfigManager::Instance().Skill();
    std::vector<std::string> clips;
    for (std::string_view skill : engine::Split(showSkills, '#')) {
        // Goes from the skill's number to its "skill_action", and from there to the "animation".
        // "1011#1012" gives two clips in the same order. A part that is no number is looked up as
        // 0, so the list keeps one entry for each part.
        const auto row = tables.GetSkillConfig(engine::TryParse<int32_t>(skill).value_or(0));
        const auto action = engine::TryParse<int32_t>(Column<std::string>(row, "skill_action")).value_or(0);
        clips.push_back(Column<std::string>(tables.GetSkillActionConfig(action), "animation"));
    }
    return clips;
}

// Roles of these kinds are women.
bool IsWoman(const ConfigRow& row) {
    // The kind is what is left of the id without its last four digits: 40001 / 10000 = 4, which
    // counts as a woman if the type is 1.
    const int32_t kind = row->Get<int32_t>("id") / 10000;
    return row->Get<int32_t>("type") == 1 && (kind == 4 || kind == 8);
}

}  // namespace

void UIModelLoader::Describe(engine::Type<UIModelLoader>& type) {
    using Self = UIModelLoader;
    type.Base<engine::Component>()
        .Fields<&Self::Path, &Self::mModelDragUI, &Self::standy>()
        .Property("mRoleModel", &Self::Body)
        .Methods<&Self::SetModel, &Self::Do3DModleStandbyAni, &Self::OnDragEvent, &Self::OnClickEvent>();
}

void UIModelLoader::OnCreated() {
    // The touch area is optional: without it the role is shown, but this component gets no drags
    // or clicks from the UI.
    if (!mModelDragUI) return;
    UIEventListener* listener = UIEventListener::Get(&*mModelDragUI);
    listener->onDrag = {this, &UIModelLoader::OnDragEvent};
    listener->onPointerClick = {this, &UIModelLoader::OnClickEvent};
}

engine::Transform* UIModelLoader::FindAnchor() const {
    engine::SceneObject* anchor = engine::Runtime::Current().Find(Path);
    return anchor ? &anchor->GetTransform() : nullptr;
}

void UIModelLoader::SetModel(const std::string& showSkills, int32_t mainModelID, int32_t weaponModelId,
                             int32_t wingModelID, bool doubleBlade, int32_t audioID, int32_t enterAudioID, bool bIsDL) {
    // Played before the checks below, so the choice is heard even if the role can't be shown.
    CoreEntry::gAudioMgr()->PlayUISound(audioID, nullptr, true);
    const ConfigRow row = ShownModel::FindModelRowOrLog(mainModelID);
    engine::Transform* anchor = FindAnchor();
    // Up to here the role on the stage is untouched; without a row or an anchor it stays as it is.
    if (!row || !anchor) return;
    LoggedModel body{nullptr, mainModelID, ShownModel::GetTemplatePath(row)};
    body.object = ShownModel::MakeFromTemplate(body.path);
    if (!body.object) {
        // A body that can't be loaded is replaced by a default one that suits the weapon. The path
        // is changed as well, so that AttachWeapon() logs the prefab that is really shown.
        body.path = doubleBlade ? "Animation/player/cike/cike_W_1_pre" : "Animation/player/zhanshi/zhanshi_M_1_pre";
        body.object = ShownModel::MakeFromTemplateOrLog(body.path);
    }
    if (!body.object) return;
    if (auto* agent = body.object->GetComponent<PlayerAgent>()) agent->SetEnabled(false);
    // A standby still scheduled by the last role's entrance would cut the new entrance short. This
    // must come before PlayEnterAnimation(), which schedules the new one.
    CancelScheduled<&UIModelLoader::Do3DModleStandbyAni>();
    mRoleModel.standAction = standy;
    mRoleModel.ReplaceModel(body.object, *anchor);
    CommonTools::SetMainLayer(body.object, mainModelID);
    // The weapon, and likewise the wings below, may be missing; the role is then shown without
    // them.
    if (engine::SceneObject* weapon = ShownModel::MakeModel(weaponModelId)) {
        CommonTools::SetMainLayer(weapon, weaponModelId);
        AttachWeapon(body, {weapon, weaponModelId, PathOfModel(weaponModelId)}, doubleBlade);
    }
    if (engine::SceneObject* wings = ShownModel::MakeModel(wingModelID)) {
        CommonTools::SetMainLayer(wings, wingModelID);
        mRoleModel.ReplaceWings(wings);
    }
    PlayEnterAnimation();
    // Needs the finish time that PlayEnterAnimation() has just set.
    m_actions.Restart(ClipsOf(showSkills), m_enterFinishTime);
    if (bIsDL) AttachGlow(IsWoman(row) ? "Effect/selecteffect/woman_fx01" : "Effect/selecteffect/man_fx01");
    ShowShadow();
    PlayEnterSound(enterAudioID);
}

// If a hand, or the weapon's piece for it, isn't found, only this hand stays empty. Destroys the pieces that no hand
// holds.
void UIModelLoader::AttachWeapon(const LoggedModel& body, const LoggedModel& weapon, bool hasTwoHalves) {
    // Hands the pointer on unchanged, so that a search and its log entry fit into one expression.
    auto logIfMissing = [](const LoggedModel& piece, const char* pointName, engine::Transform* found) {
        if (!found) log::Error("modelID:{0} prefab:{1} has no point:{2}", piece.model, piece.path, pointName);
        return found;
    };
    auto findHand = [&](const char* pointName) {
        return logIfMissing(body, pointName, CommonTools::DeepFindChild(body.object->GetTransform(), pointName));
    };
    auto attachPiece = [&](const char* handName, const char* pointName) {
        engine::Transform* point = findHand(handName);
        // Both searches run before the test, so a missing hand and a missing piece are both
        // logged.
        engine::Transform* piece = logIfMissing(weapon, pointName, weapon.object->GetTransform().FindChild(pointName));
        if (point && piece) ShownModel::AttachPart(piece->Owner(), *point, true);
    };
    // Two halves are taken out of the weapon and go to one hand each; a single weapon goes to the
    // right hand as a whole.
    if (hasTwoHalves) {
        attachPiece("DM_R_Hand", "DM_R_wuqi01");
        attachPiece("DM_L_Hand", "DM_L_wuqi01");
    } else if (engine::Transform* point = findHand("DM_R_Hand")) {
        // Returns at once, because the hand now holds the object that would be destroyed below.
        return ShownModel::AttachPart(*weapon.object, *point, true);
    }
    // Reached with two halves, when only the emptied weapon and pieces without a hand are left, or
    // when a single weapon found no hand.
    engine::Runtime::Current().Destroy(weapon.object);
}

void UIModelLoader::PlayEnterAnimation() {
    // If the entrance can't be played, the standby starts at once and nothing is scheduled.
    if (!mRoleModel.Play(enter)) return Do3DModleStandbyAni();
    const double length = static_cast<double>(mRoleModel.FindClipPlayer()->LengthOf(enter));
    Schedule<&UIModelLoader::Do3DModleStandbyAni>(length);
    // With a clip of 2.5 seconds started at 10, the standby is due at 12.5, and OnDragEvent()
    // turns the role from 12.5 on.
    m_enterFinishTime = GameTime() + length;
}

void UIModelLoader::AttachGlow(const std::string& path) {
    if (engine::SceneObject* effect = ShownModel::MakeFromTemplate(path))
        ShownModel::AttachPart(*effect, mRoleModel.body->GetTransform());
    else
        log::Info("模型光效路径错误: {0}", path);
}

void UIModelLoader::ShowShadow() {
    constexpr int32_t highQuality = 3;
    // The quality counts only when the shadow is first made. Once made, it is kept for later
    // roles, even if the setting has changed since.
    if (!shadowPro && engine::Shared<SettingManager>().PicSetting() == highQuality) {
        shadowPro = ShownModel::MakeFromTemplate("Effect/common/fx_shadow_pro");
        if (!shadowPro) log::Error("找不到 prefab: Effect/common/fx_shadow_pro");
    }
    if (!shadowPro) return;
    shadowPro->GetTransform().SetPosition({});
    shadowPro->GetTransform().SetRotation({});
    shadowPro->GetTransform().SetLocalScale({1, 1, 1});
    // Each SetModel() brings a new body, so the kept shadow must be given its new target.
    if (auto* cameraLock = shadowPro->GetComponent<CameraLock>()) cameraLock->m_TargetObj = mRoleModel.body;
}

void UIModelLoader::PlayEnterSound(int32_t audioID) {
    const auto clip = AudioMgr::LoadClip(audioID);
    if (!clip) return;
    auto* source = mRoleModel.body->GetOrAddComponent<engine::AudioSource>();
    source->clip = clip;
    source->spatialBlend = 0;
    source->leastDistance = 1;
    source->greatestDistance = 5000;
    source->linear = true;
    source->Play();
}

void UIModelLoader::Do3DModleStandbyAni() { mRoleModel.Play(standy); }

void UIModelLoader::OnDragEvent(engine::SceneObject*, engine::PointerEvent* event) {
    // Drags before the end of the entrance are dropped, not saved up.
    if (mRoleModel.body && GameTime() >= m_enterFinishTime)
        ShownModel::RotateByDrag(mRoleModel.body->GetTransform(), event, 4);
}

}  // namespace QEND

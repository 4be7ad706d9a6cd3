#include "ui/UIModelLoader.h"

#include "combat/ActorAgent.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/GameSwitches.h"
#include "core/Log.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/audio/AudioSource.h"
#include "fx/AudioMgr.h"
#include "fx/CameraLock.h"
#include "fx/SettingManager.h"
#include "res/ResourceLoader.h"
#include "ui/UIEventListener.h"

namespace QEND {
namespace {

constexpr const char* enter = "enter001";

// Roles of these kinds are women.
bool IsWoman(const ConfigRow& row) {
    const int32_t kind = row->Get<int32_t>("id") / 10000;
    return row->Get<int32_t>("type") == 1 && (kind == 4 || kind == 8);
}

}  // namespace

void UIModelLoader::Describe(engine::Type<UIModelLoader>& type) {
    type.Base<engine::Component>()
        .Field("Path", &UIModelLoader::Path)
        .Field("mModelDragUI", &UIModelLoader::mModelDragUI)
        .Field("standy", &UIModelLoader::standy)
        .Method("SetModel", &UIModelLoader::SetModel)
        .Method("Do3DModleStandbyAni", &UIModelLoader::Do3DModleStandbyAni)
        .Method("OnDragEvent", &UIModelLoader::OnDragEvent)
        .Method("OnClickEvent", &UIModelLoader::OnClickEvent);
}

void UIModelLoader::OnCreated() {
    if (!mModelDragUI) return;
    UIEventListener* listener = UIEventListener::Get(&*mModelDragUI);
    listener->onDrag = {this, &UIModelLoader::OnDragEvent};
    listener->onPointerClick = {this, &UIModelLoader::OnClickEvent};
}

engine::Transform* UIModelLoader::Anchor() const {
    engine::SceneObject* anchor = engine::Runtime::Current().Find(Path);
    return anchor ? &anchor->GetTransform() : nullptr;
}

void UIModelLoader::SetModel(const std::string&, int32_t mainModelID, int32_t weaponModelId, int32_t wingModelID,
                             bool doubleBlade, int32_t audioID, int32_t enterAudioID, bool bIsDL) {
    CancelScheduled("Do3DModleStandbyAni");
    CoreEntry::gAudioMgr()->PlayUISound(audioID, nullptr, true);
    const ConfigRow row = ShownModel::RowOf(mainModelID);
    engine::Transform* anchor = Anchor();
    if (!row || !anchor) return;
    const std::string otherwise =
        doubleBlade ? "Animation/player/cike/cike_W_1_pre" : "Animation/player/zhanshi/zhanshi_M_1_pre";
    engine::SceneObject* body = ShownModel::MakeFrom(row->Get<std::string>("skl"));
    if (!body) body = ShownModel::MakeFrom(otherwise);
    if (!body) return log::Info("模型路径错误: {0}", otherwise);
    if (auto* agent = body->GetComponent<PlayerAgent>()) agent->SetEnabled(false);
    m_model.standAction = standy;
    m_model.Put(body, *anchor);
    CommonTools::SetMainLayer(body, mainModelID);
    if (engine::SceneObject* weapon = ShownModel::Make(weaponModelId)) {
        CommonTools::SetMainLayer(weapon, weaponModelId);
        m_model.HangWeapon(weapon, doubleBlade);
    }
    if (engine::SceneObject* wings = ShownModel::Make(wingModelID)) {
        CommonTools::SetMainLayer(wings, wingModelID);
        m_model.HangWing(wings);
    }
    if (m_model.Play(enter)) {
        const double length = static_cast<double>(m_model.Player()->LengthOf(enter));
        Schedule("Do3DModleStandbyAni", length);
        m_enterFinishTime = GameTime() + length;
    } else {
        Do3DModleStandbyAni();
    }
    if (bIsDL) {
        const std::string light = IsWoman(row) ? "Effect/selecteffect/woman_fx01" : "Effect/selecteffect/man_fx01";
        if (engine::SceneObject* effect = ShownModel::MakeFrom(light)) {
            effect->GetTransform().SetParent(&body->GetTransform(), false);
            effect->GetTransform().SetLocalPosition({});
        } else {
            log::Info("模型光效路径错误: {0}", light);
        }
    }
    ShowShadow();
    PlayEnterSound(enterAudioID);
}

void UIModelLoader::ShowShadow() {
    constexpr int32_t high = 3;
    if (!shadowPro && engine::Shared<SettingManager>().PicSetting() == high) {
        shadowPro = ShownModel::MakeFrom("Effect/common/fx_shadow_pro");
        if (!shadowPro) log::Error("找不到 prefab: Effect/common/fx_shadow_pro");
    }
    if (!shadowPro) return;
    if (auto* follows = shadowPro->GetComponent<CameraLock>()) follows->m_TargetObj = m_model.body;
}

void UIModelLoader::PlayEnterSound(int32_t id) {
    if (!CoreEntry::Switches().cfg_bEaxToggle || id == 0) return;
    const auto path = AudioMgr::GetAudioPath(id);
    if (!path) return log::Error("无效音效ID:{0}", id);
    auto clip = CoreEntry::gResLoader()->LoadAudioClip(*path);
    if (!clip) return log::Error("音效配置错误 路径:{0}  id{1}", *path, id);
    auto* source = m_model.body->GetOrAddComponent<engine::AudioSource>();
    source->clip = clip;
    source->Play();
}

void UIModelLoader::Do3DModleStandbyAni() { m_model.Play(standy); }

void UIModelLoader::OnDragEvent(engine::SceneObject*, engine::PointerEvent* event) {
    if (m_model.body && GameTime() >= m_enterFinishTime) ShownModel::Turn(m_model.body->GetTransform(), event, 4);
}

}  // namespace QEND

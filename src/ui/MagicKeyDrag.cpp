#include "ui/MagicKeyDrag.h"

#include <map>

#include "actor/ActorMgr.h"
#include "actor/SceneLoader.h"
#include "config/ActorConfig.h"
#include "config/BagItemConfig.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/WornModels.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/animation/CurveAnimation.h"
#include "engine/render/Camera.h"
#include "res/ResourceLoader.h"
#include "ui/MainPanelMgr.h"
#include "ui/UIEventListener.h"

namespace QEND {
namespace {

// The models that AddCache has loaded. A null entry still loads.
std::map<int32_t, engine::Ref<engine::SceneObject>>& CacheModel() {
    struct Cache {
        std::map<int32_t, engine::Ref<engine::SceneObject>> models;
    };
    return engine::Shared<Cache>().models;
}

engine::SceneObject* TakeCachedModel(int32_t mid) {
    auto found = CacheModel().find(mid);
    if (found == CacheModel().end() || !found->second) return nullptr;
    engine::SceneObject* model = found->second.Get();
    CacheModel().erase(found);
    return model;
}

ConfigRow RowOfModel(int32_t model) { return ConfigManager::Instance().Common().GetModelConfig(model); }

}  // namespace

void MagicKeyDrag::Describe(engine::Type<MagicKeyDrag>& type) {
    using Drag = MagicKeyDrag;
    type.Base<engine::Component>()
        .Fields<&Drag::modelParentPath>()
        .ScriptOnlyFields<&Drag::CameraObj, &Drag::modelParent, &Drag::mObjPfx, &Drag::preCreatureDisplayId,
                          &Drag::mCarmera>()
        .Property<&Drag::mStandActionName, &Drag::SetmStandActionName>()
        .Statics<&Drag::AddCache, &Drag::RemoveCache, &Drag::LoadWeapon>()
        .Methods<&Drag::LoadParent>()
        .Method("SetModel", static_cast<void (Drag::*)(int32_t, float, const DoneCallback&)>(&Drag::SetModel))
        .Method("SetModel",
                static_cast<void (Drag::*)(int32_t, const std::string&, float, const DoneCallback&)>(&Drag::SetModel))
        .Method("SetModel", static_cast<void (Drag::*)(int32_t, bool, float, const DoneCallback&)>(&Drag::SetModel))
        .Methods<&Drag::SetModelEx, &Drag::RemoveModel, &Drag::SetCfgPosition, &Drag::SetFixedCfgPosition,
                 &Drag::SetMagicKeyModelY, &Drag::PlayAni, &Drag::ShowSkillActionAnimation, &Drag::SetWeapon,
                 &Drag::ShowWeapon, &Drag::SetWing, &Drag::SetWingModleId, &Drag::HideModelTran, &Drag::AddPfx,
                 &Drag::AddPfxAsync, &Drag::DestroyPfx, &Drag::SetNCAni, &Drag::OnDragEvent, &Drag::DelayHide>();
}

// --- Models that are loaded ahead

void MagicKeyDrag::AddCache(int32_t mid) {
    if (CacheModel().contains(mid)) return;
    const ConfigRow row = RowOfModel(mid);
    if (!row) return log::Error("The model config is null. id:{0}", mid);
    CacheModel()[mid] = nullptr;
    const std::string path = ShownModel::PathOf(row);
    const auto weapon = row->Get<int32_t>("showpower");
    CoreEntry::gResLoader()->LoadPrefabFromPoolAsync(path, [mid, path, weapon](const engine::Value& data) {
        auto slot = CacheModel().find(mid);
        if (slot == CacheModel().end() || slot->second) return;  // removed from the cache meanwhile, or loaded already
        engine::SceneObject* model = ShownModel::MakeFrom(engine::FromValue<engine::Ptr<engine::Template>>(data));
        if (!model) {
            CacheModel().erase(slot);
            return log::Error("模型路径错误: {0}", path);
        }
        slot->second = model;
        model->SurviveSceneLoads();
        if (weapon != 0) LoadWeapon(&model->GetTransform(), weapon, false);
        model->SetActive(false);
    });
}

void MagicKeyDrag::RemoveCache(int32_t mid) {
    auto found = CacheModel().find(mid);
    if (found == CacheModel().end()) return;
    engine::Runtime::Current().Destroy(found->second);
    CacheModel().erase(found);
}

void MagicKeyDrag::LoadWeapon(engine::Transform* mainBody, int32_t id, bool bDoubleWeapon) {
    if (!mainBody || !RowOfModel(id)) return;
    CoreEntry::gSceneLoader()->LoadWeaponAsync(mainBody, id, bDoubleWeapon);
}

// --- The rig

void MagicKeyDrag::OnCreated() { UIEventListener::Get(&Owner())->onDrag = {this, &MagicKeyDrag::OnDragEvent}; }

void MagicKeyDrag::OnEnabled() {
    if (CameraObj) CameraObj->SetActive(true);
}
void MagicKeyDrag::OnDisabled() {
    if (CameraObj) CameraObj->SetActive(false);
}

void MagicKeyDrag::OnDestroyed() {
    ShownModel::DestroyRig(CameraObj);
    if (auto panels = MainPanelMgr::Instance(); panels && depth != 0) panels->CameraDepthList()[depth] = false;
}

void MagicKeyDrag::LoadParent(const LoadedCallback& onLoaded) {
    auto loaded = [self = engine::Ref(this), onLoaded](const engine::Value& data) {
        if (!self) return;
        if (data.IsNone())
            log::Error("查找资源失败 {0}", self->modelParentPath);
        else if (!self->CameraObj)
            self->MakeRig();
        if (self->CameraObj && onLoaded) onLoaded(data);
    };
    CoreEntry::gResLoader()->LoadPrefabFromPoolAsync(modelParentPath, loaded);
}

// Makes the rig at the first height below the 3D root that no other rig takes up.
void MagicKeyDrag::MakeRig() {
    constexpr int32_t step = 50;
    auto panels = MainPanelMgr::Instance();
    if (!panels) return;
    auto& heights = panels->CameraDepthList();
    if (depth != 0) heights[depth] = false;  // the old rig was destroyed with the 3D root
    int32_t height = step;
    while (heights[height]) height += step;
    const engine::Vec3 place{0, static_cast<float>(height), 0};
    CameraObj = ShownModel::MakeRig(modelParentPath, &place);
    if (!CameraObj) return;
    heights[depth = height] = true;
    mCarmera = ShownModel::CameraOf(*CameraObj);
    modelParent = ShownModel::FindObjectBelow(*CameraObj, "modelParent");
    ShownModel::GiveOwnTexture(*CameraObj);
    CameraObj->SetActive(Running());
}

// --- What it shows

void MagicKeyDrag::SetModel(int32_t CreatureDisplayId, const std::string& path, float scale, const DoneCallback& call) {
    SetModelEx(CreatureDisplayId, scale, {}, {}, path, call);
    m_path = path;
}

void MagicKeyDrag::SetModel(int32_t id, bool isShowWeapon, float, const DoneCallback& call) {
    if (isShowWeapon) Show({id, {}, {}, "", call, true});
}

void MagicKeyDrag::SetModelEx(int32_t CreatureDisplayId, float, const engine::Vec3& offset, const engine::Vec3& dir,
                              const std::string& path, const DoneCallback& call) {
    Show({CreatureDisplayId, offset, dir, path, call, false});
}

void MagicKeyDrag::Show(const Request& request) {
    mShow = true;
    const uint32_t number = ++m_request;
    if (CameraObj) CameraObj->SetActive(Running());
    if (modelParent) return createModel(request);
    LoadParent([self = engine::Ref(this), request, number](const engine::Value&) {
        if (!self) return;
        if (self->m_request == number && self->modelParent) self->createModel(request);
        self->DelayHide();  // RemoveModel() may have been called meanwhile
    });
}

void MagicKeyDrag::createModel(const Request& request) {
    m_load.Cancel();
    mModelCfg = ShownModel::RowOf(request.id);
    if (!mModelCfg) return;
    if (request.id == preCreatureDisplayId && mRoleModel.body) return FinishRequest(request);
    if (engine::SceneObject* ready = TakeCachedModel(request.id)) return initModel(request, *ready);
    m_path = request.path.empty() ? ShownModel::PathOf(mModelCfg) : request.path;
    m_load.Start(*this, m_path, [this, request, path = m_path](const engine::Ptr<engine::Template>& loaded) {
        engine::SceneObject* model = modelParent ? ShownModel::MakeFrom(loaded) : nullptr;
        if (!model) return log::Info("模型路径错误: {0}", path);
        const auto weapon = mModelCfg->Get<int32_t>("showpower");
        if (weapon != 0) LoadWeapon(&model->GetTransform(), weapon, path.find("cike") != path.npos);
        initModel(request, *model);
    });
}

void MagicKeyDrag::initModel(const Request& request, engine::SceneObject& model) {
    mRoleModel.ReplaceModel(&model, modelParent->GetTransform());
    mObjPfx = nullptr;
    preCreatureDisplayId = request.id;
    model.GetTransform().SetLocalPosition(request.offset);
    model.GetTransform().SetLocalAngles(request.dir);
    ShownModel::ShowCameraTexture(Owner(), mCarmera.Get());
    SetCfgPosition();
    FinishRequest(request);
}

void MagicKeyDrag::FinishRequest(const Request& request) {
    mRoleModel.standAction = mModelCfg->Get<std::string>("san_idle");
    if (mRoleModel.Play(mRoleModel.standAction))
        log::Info("CreatureDisplayId {0} mStandActionName {1}", request.id, mRoleModel.standAction);
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (request.withPlayersWeapon && player) {
        const BaseAttr& look = *player->mBaseAttr;
        SetWeapon(look.FashionWeapon, look.HonourWeapon, look.ShenBing, look.Weapon, look.Prof());
    }
    if (request.call) request.call();
}

void MagicKeyDrag::RemoveModel() {
    ++m_request;
    ++m_effectRemovals;
    m_load.Cancel();
    mRoleModel.Clear();
    mObjPfx = nullptr;
    mShow = false;
    preCreatureDisplayId = 0;
    Schedule<&MagicKeyDrag::DelayHide>(0.05);  // another model may follow at once
}

void MagicKeyDrag::DelayHide() {
    if (CameraObj && !mShow) CameraObj->SetActive(false);
}

void MagicKeyDrag::SetCfgPosition() {
    if (modelParent) ShownModel::ApplyPose(modelParent->GetTransform(), mModelCfg);
}

void MagicKeyDrag::SetFixedCfgPosition(float x, float y, float z, float rotateX, float rotateY, float rotateZ) {
    if (!mModelCfg || !modelParent) return;
    engine::Transform& anchor = modelParent->GetTransform();
    anchor.SetLocalPosition({x, y, z});
    anchor.SetLocalAngles({rotateX, rotateY, rotateZ});
    anchor.SetLocalScale({1, 1, 1});
}

void MagicKeyDrag::SetMagicKeyModelY(float y) {
    if (mRoleModel.body) mRoleModel.body->GetTransform().SetLocalPosition({0, y, 0});
}

void MagicKeyDrag::SetWeapon(int32_t fashionWeapon, int32_t honourWeapon, int32_t shenbing, int32_t weapon,
                             int32_t job) {
    ShowWeapon(WornModels::GetWeaponModelID(fashionWeapon, honourWeapon, shenbing, weapon, job),
               job == dualBladeProfession);
}

void MagicKeyDrag::ShowWeapon(int32_t id, bool bDoubleWeapon) {
    if (mRoleModel.body) mRoleModel.AttachWeapon(id, bDoubleWeapon);
}

void MagicKeyDrag::SetWing(int32_t id) { SetWingModleId(ConfigManager::Instance().BagItem().GetWingModelID(id)); }
void MagicKeyDrag::SetWingModleId(int32_t mid) {
    if (mRoleModel.body) mRoleModel.AttachWings(ShownModel::Make(mid));
}

void MagicKeyDrag::HideModelTran(const std::string& objName) {
    engine::Transform* part =
        mRoleModel.body && !objName.empty() ? mRoleModel.body->GetTransform().FindChild(objName) : nullptr;
    if (part) part->Owner().SetActive(false);
}

// --- Effects

bool MagicKeyDrag::CanAttachEffect(const std::string& effect) const {
    return mRoleModel.body && !effect.empty() && !(mObjPfx && mObjPfx->Name() == effect);
}

engine::SceneObject* MagicKeyDrag::AttachEffect(const std::string& effect, engine::SceneObject* made) {
    if (!made) return mObjPfx.Get();
    made->GetTransform().SetParent(&mRoleModel.body->GetTransform(), false);
    CommonTools::ResetTransform(made->GetTransform());
    made->SetName(effect);
    mObjPfx = made;
    return made;
}

engine::SceneObject* MagicKeyDrag::AddPfx(const std::string& strPfxName) {
    return CanAttachEffect(strPfxName) ? AttachEffect(strPfxName, ShownModel::MakeFrom(strPfxName)) : nullptr;
}

void MagicKeyDrag::AddPfxAsync(const std::string& strPfxName) {
    if (!CanAttachEffect(strPfxName)) return;
    auto loaded = [self = engine::Ref(this), strPfxName, wish = m_effectRemovals](const engine::Value& data) {
        if (self && self->m_effectRemovals == wish && self->CanAttachEffect(strPfxName))
            self->AttachEffect(strPfxName,
                               ShownModel::MakeFrom(engine::FromValue<engine::Ptr<engine::Template>>(data)));
    };
    CoreEntry::gResLoader()->LoadPrefabFromPoolAsync(strPfxName, loaded);
}

void MagicKeyDrag::DestroyPfx() {
    ++m_effectRemovals;
    ShownModel::DestroyAndClear(mObjPfx);
}

void MagicKeyDrag::SetNCAni(bool bAni) {
    auto* animation = modelParent ? modelParent->GetComponent<engine::CurveAnimation>() : nullptr;
    if (animation) animation->SetEnabled(bAni);
}

void MagicKeyDrag::OnDragEvent(engine::SceneObject*, engine::PointerEvent* event) {
    if (!mRoleModel.body) return;
    const bool isLyingWeapon = m_path.find("zhanshi_M_wuqi") != m_path.npos;
    ShownModel::RotateByDrag(mRoleModel.body->GetTransform(), event, 6,
                             isLyingWeapon ? engine::axis::Forward : engine::axis::Up);
}

}  // namespace QEND

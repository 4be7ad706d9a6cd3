/*
 * Shows a model on a UI object through a preview rig with its own camera, and turns the model when
 * the object is dragged. A request passes through LoadAndShow(), which loads the rig if there is
 * none, and createModel(), which keeps the model on show, takes one from the cache or loads a
 * template. HandleModelShown() then starts the idle action and calls back. Loads end later, so
 * they compare counters or are cancelled when a newer call has overtaken them. The model cache and
 * the list of rig heights are shared between instances.
 */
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

// Hands the model over to the caller: its entry goes, so AddCache() can load the same id again. An
// entry that still loads is left alone and gives null; the caller then loads a model of its own.
engine::SceneObject* TakeCachedModel(int32_t modelId) {
    auto found = CacheModel().find(modelId);
    if (found == CacheModel().end() || !found->second) return nullptr;
    engine::SceneObject* model = found->second.Get();
    CacheModel().erase(found);
    return model;
}

ConfigRow RowOfModel(int32_t modelId) { return ConfigManager::Instance().Common().GetModelConfig(modelId); }

}  // namespace

void MagicKeyDrag::Describe(engine::Type<MagicKeyDrag>& type) {
    using Drag = MagicKeyDrag;
    // SetModel() is registered three times under one name; each cast picks the overload that is
    // meant.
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

void MagicKeyDrag::AddCache(int32_t modelId) {
    if (CacheModel().contains(modelId)) return;
    const ConfigRow row = RowOfModel(modelId);
    if (!row) return log::Error("The model config is null. id:{0}", modelId);
    // The null entry marks the load as under way, so a second AddCache() for this id returns at
    // the check above. If the load fails, the entry is erased and the id can be tried again.
    CacheModel()[modelId] = nullptr;
    const std::string path = ShownModel::GetTemplatePath(row);
    const auto weapon = row->Get<int32_t>("showpower");
    CoreEntry::gResLoader()->LoadPrefabFromPoolAsync(path, [modelId, path, weapon](const engine::Value& data) {
        auto entry = CacheModel().find(modelId);
        // RemoveCache() followed by AddCache() can leave two loads for one id. The first to end
        // fills the entry, and the other stops here before it makes a second model.
        if (entry == CacheModel().end() || entry->second)
            return;  // removed from the cache meanwhile, or loaded already
        engine::SceneObject* model =
            ShownModel::MakeFromTemplate(engine::FromValue<engine::Ptr<engine::Template>>(data));
        if (!model) {
            CacheModel().erase(entry);
            return log::Error("模型路径错误: {0}", path);
        }
        entry->second = model;
        // The model waits in the cache for a panel that may open in a later scene.
        model->SurviveSceneLoads();
        if (weapon != 0) LoadWeapon(&model->GetTransform(), weapon, false);
        model->SetActive(false);
    });
}

// Also ends a load that is under way: its callback finds no entry and makes no model.
void MagicKeyDrag::RemoveCache(int32_t modelId) {
    auto found = CacheModel().find(modelId);
    if (found == CacheModel().end()) return;
    engine::Runtime::Current().Destroy(found->second);
    CacheModel().erase(found);
}

void MagicKeyDrag::LoadWeapon(engine::Transform* body, int32_t modelId, bool isPaired) {
    if (!body || !RowOfModel(modelId)) return;
    CoreEntry::gSceneLoader()->LoadWeaponAsync(body, modelId, isPaired);
}

// --- The rig

void MagicKeyDrag::OnCreated() { UIEventListener::Get(&Owner())->onDrag = {this, &MagicKeyDrag::OnDragEvent}; }

// The rig hangs below the 3D root and not below this object, so it must be switched on and off
// along with it.
void MagicKeyDrag::OnEnabled() {
    if (CameraObj) CameraObj->SetActive(true);
}
void MagicKeyDrag::OnDisabled() {
    if (CameraObj) CameraObj->SetActive(false);
}

void MagicKeyDrag::OnDestroyed() {
    ShownModel::DestroyPreviewRig(CameraObj);
    // A `depth` of 0 means that no height was taken, as the first one is 50. Giving the height
    // back lets another rig use it.
    if (auto panels = MainPanelMgr::Instance(); panels && depth != 0) panels->CameraDepthList()[depth] = false;
}

// Calls may overlap while the prefab loads: the first to end makes the rig, and the later ones
// find it and just call back. Without a rig `onLoaded` isn't called at all.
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
    // Gaps are filled first: with 50 and 150 taken, the search passes 50 and stops at 100.
    int32_t height = step;
    while (heights[height]) height += step;
    const engine::Vec3 position{0, static_cast<float>(height), 0};
    CameraObj = ShownModel::MakePreviewRig(modelParentPath, &position);
    if (!CameraObj) return;
    // The height is marked as taken only now that the rig exists, so a failure above takes up
    // none.
    heights[depth = height] = true;
    mCarmera = ShownModel::FindCameraBelow(*CameraObj);
    modelParent = ShownModel::FindObjectBelow(*CameraObj, "modelParent");
    ShownModel::GiveCameraOwnTexture(*CameraObj);
    // The prefab may arrive while this component is switched off; the rig then stays hidden until
    // OnEnabled().
    CameraObj->SetActive(Running());
}

// --- The model

void MagicKeyDrag::SetModel(int32_t modelId, const std::string& templatePath, float scale,
                            const DoneCallback& onShown) {
    SetModelEx(modelId, scale, {}, {}, templatePath, onShown);
    // OnDragEvent() chooses its axis by this path, and createModel() doesn't set it for a model
    // that is on show already or comes from the cache.
    m_path = templatePath;
}

void MagicKeyDrag::SetModel(int32_t modelId, bool showsWeapon, float, const DoneCallback& onShown) {
    if (showsWeapon) LoadAndShow({modelId, {}, {}, "", onShown, true});
}

void MagicKeyDrag::SetModelEx(int32_t modelId, float, const engine::Vec3& offset, const engine::Vec3& angles,
                              const std::string& templatePath, const DoneCallback& onShown) {
    LoadAndShow({modelId, offset, angles, templatePath, onShown, false});
}

void MagicKeyDrag::LoadAndShow(const Request& request) {
    mShow = true;
    // Numbers the request, so that only the newest survives the wait for the rig. If requests 1
    // and 2 both wait, the callback of 1 finds `m_request` at 2 and makes no model. RemoveModel()
    // counts up too, which drops a waiting request in the same way.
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
    // Must come before the early returns: if model 7 is on show and 8 is loading, a new request
    // for 7 has to stop the load, or 8 would replace 7 later.
    m_load.Cancel();
    mModelCfg = ShownModel::FindModelRowOrLog(request.modelId);
    if (!mModelCfg) return;
    // The model is kept as it stands, so the offset and angles of this request aren't applied; the
    // action, the weapon and the callback still follow.
    if (request.modelId == preCreatureDisplayId && mRoleModel.body) return HandleModelShown(request);
    if (engine::SceneObject* cachedModel = TakeCachedModel(request.modelId)) return initModel(request, *cachedModel);
    m_path = request.path.empty() ? ShownModel::GetTemplatePath(mModelCfg) : request.path;
    // The load keeps its own copy of the path, because SetModel() may write `m_path` again as soon
    // as this returns.
    m_load.Start(*this, m_path, [this, request, path = m_path](const engine::Ptr<engine::Template>& loaded) {
        // The rig can be destroyed with the 3D root during the load, and then there is nothing to
        // hang the model on.
        engine::SceneObject* model = modelParent ? ShownModel::MakeFromTemplate(loaded) : nullptr;
        if (!model) return log::Info("模型路径错误: {0}", path);
        const auto weapon = mModelCfg->Get<int32_t>("showpower");
        if (weapon != 0) LoadWeapon(&model->GetTransform(), weapon, path.find("cike") != path.npos);
        initModel(request, *model);
    });
}

void MagicKeyDrag::initModel(const Request& request, engine::SceneObject& model) {
    mRoleModel.ReplaceModel(&model, modelParent->GetTransform());
    // The effect hung on the old body. A reference kept here could make ShouldAttachEffect()
    // refuse the same effect for the new one.
    mObjPfx = nullptr;
    preCreatureDisplayId = request.modelId;
    // Offset and angles go on the model itself, while SetCfgPosition() poses its parent, so the
    // two combine.
    model.GetTransform().SetLocalPosition(request.offset);
    model.GetTransform().SetLocalAngles(request.dir);
    ShownModel::ShowCameraTexture(Owner(), mCarmera.Get());
    SetCfgPosition();
    HandleModelShown(request);
}

// Runs for a new model and for one that was kept, and needs `mModelCfg` and a body, which both
// paths have ensured.
void MagicKeyDrag::HandleModelShown(const Request& request) {
    mRoleModel.standAction = mModelCfg->Get<std::string>("san_idle");
    if (mRoleModel.Play(mRoleModel.standAction))
        log::Info("CreatureDisplayId {0} mStandActionName {1}", request.modelId, mRoleModel.standAction);
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (request.withPlayersWeapon && player) {
        const BaseAttr& attributes = *player->mBaseAttr;
        SetWeapon(attributes.FashionWeapon, attributes.HonourWeapon, attributes.ShenBing, attributes.Weapon,
                  attributes.Prof());
    }
    // Comes last, so the callback can replace what was set up here, such as the weapon, or ask for
    // another model.
    if (request.call) request.call();
}

void MagicKeyDrag::RemoveModel() {
    // Each kind of pending load is stopped in its own way: this counter drops requests that wait
    // for the rig, the next one drops effects, and Cancel() ends the load of the model's template.
    ++m_request;
    ++m_effectRemovals;
    m_load.Cancel();
    mRoleModel.DestroyModel();
    mObjPfx = nullptr;
    mShow = false;
    preCreatureDisplayId = 0;
    Schedule<&MagicKeyDrag::DelayHide>(0.05);  // another model may follow at once
}

void MagicKeyDrag::DelayHide() {
    // `mShow` is read when the delay ends, not when it starts. If LoadAndShow() runs in between,
    // it has set the flag again and the camera stays on. LoadAndShow() also calls this directly,
    // for a rig that arrives after RemoveModel().
    if (CameraObj && !mShow) CameraObj->SetActive(false);
}

void MagicKeyDrag::SetCfgPosition() {
    if (modelParent) ShownModel::ApplyPose(modelParent->GetTransform(), mModelCfg);
}

// Replaces the configured pose, and does nothing before a model's config and the rig are there.
// initModel() applies the configured pose again for each new model, so a fixed pose has to be set
// after that, for example in the request's callback.
void MagicKeyDrag::SetFixedCfgPosition(float x, float y, float z, float rotateX, float rotateY, float rotateZ) {
    if (!mModelCfg || !modelParent) return;
    engine::Transform& anchor = modelParent->GetTransform();
    anchor.SetLocalPosition({x, y, z});
    anchor.SetLocalAngles({rotateX, rotateY, rotateZ});
    anchor.SetLocalScale({1, 1, 1});
}

void MagicKeyDrag::SetMagicKeyModelY(float y) {
    // Replaces the whole offset of the request: x and z become 0.
    if (mRoleModel.body) mRoleModel.body->GetTransform().SetLocalPosition({0, y, 0});
}

void MagicKeyDrag::SetWeapon(int32_t fashionWeapon, int32_t honourWeapon, int32_t shenbing, int32_t weapon,
                             int32_t job) {
    ShowWeapon(WornModels::GetWeaponModelID(fashionWeapon, honourWeapon, shenbing, weapon, job),
               job == dualBladeProfession);
}

void MagicKeyDrag::ShowWeapon(int32_t modelId, bool isPaired) {
    // Without a body the call is dropped, not remembered. While a first model is still loading it
    // has no effect, so use the request's callback.
    if (mRoleModel.body) mRoleModel.ReplaceWeapon(modelId, isPaired);
}

void MagicKeyDrag::SetWing(int32_t itemId) {
    SetWingModleId(ConfigManager::Instance().BagItem().GetWingModelID(itemId));
}
void MagicKeyDrag::SetWingModleId(int32_t modelId) {
    // The body is checked before the wings are made, so none are left over without an owner.
    if (mRoleModel.body) mRoleModel.ReplaceWings(ShownModel::MakeModel(modelId));
}

void MagicKeyDrag::HideModelTran(const std::string& partPath) {
    engine::Transform* part =
        mRoleModel.body && !partPath.empty() ? mRoleModel.body->GetTransform().FindChild(partPath) : nullptr;
    // The part stays hidden as long as this body is kept, even if the same model is requested
    // again.
    if (part) part->Owner().SetActive(false);
}

// --- Effects

bool MagicKeyDrag::ShouldAttachEffect(const std::string& effectPath) const {
    // AttachEffect() names an effect after its path, so the name tells whether this one is on
    // already. Asking for it again then doesn't restart it.
    return mRoleModel.body && !effectPath.empty() && !(mObjPfx && mObjPfx->Name() == effectPath);
}

// Callers must have checked ShouldAttachEffect() immediately before, since the body is used here
// without a test.
void MagicKeyDrag::AttachEffect(const std::string& effectPath, engine::SceneObject& effect) {
    effect.GetTransform().SetParent(&mRoleModel.body->GetTransform(), false);
    CommonTools::ResetTransform(effect.GetTransform());
    effect.SetName(effectPath);
    mObjPfx = &effect;
}

engine::SceneObject* MagicKeyDrag::AddPfx(const std::string& effectPath) {
    // Null therefore doesn't always mean a failure: it is also the answer when this very effect is
    // attached already.
    if (!ShouldAttachEffect(effectPath)) return nullptr;
    if (auto* effect = ShownModel::MakeFromTemplate(effectPath)) AttachEffect(effectPath, *effect);
    return mObjPfx.Get();  // the last effect if there is no such template
}

void MagicKeyDrag::AddPfxAsync(const std::string& effectPath) {
    if (!ShouldAttachEffect(effectPath)) return;
    // The count is copied at the start and compared at the end: if it was 3 and DestroyPfx() or
    // RemoveModel() made it 4, the effect is dropped. A mere change of model doesn't count, so the
    // effect then goes on the new body. ShouldAttachEffect() is asked again because another load
    // of the same path may have ended first.
    auto loaded = [self = engine::Ref(this), effectPath, removalsBefore = m_effectRemovals](const engine::Value& data) {
        if (!self || self->m_effectRemovals != removalsBefore || !self->ShouldAttachEffect(effectPath)) return;
        if (auto* effect = ShownModel::MakeFromTemplate(engine::FromValue<engine::Ptr<engine::Template>>(data)))
            self->AttachEffect(effectPath, *effect);
    };
    CoreEntry::gResLoader()->LoadPrefabFromPoolAsync(effectPath, loaded);
}

void MagicKeyDrag::DestroyPfx() {
    // Counts up even when no effect is attached, because one may still be loading.
    ++m_effectRemovals;
    ShownModel::DestroyAndClear(mObjPfx);
}

void MagicKeyDrag::SetNCAni(bool isOn) {
    // This animation belongs to the model's parent, so switching it leaves the model's own action
    // alone.
    auto* animation = modelParent ? modelParent->GetComponent<engine::CurveAnimation>() : nullptr;
    if (animation) animation->SetEnabled(isOn);
}

void MagicKeyDrag::OnDragEvent(engine::SceneObject*, engine::PointerEvent* event) {
    if (!mRoleModel.body) return;
    // A model from such a path turns about the forward axis, all others about the upright one. The
    // body is turned and not its parent, so the configured pose stays as it is.
    const bool isLyingWeapon = m_path.find("zhanshi_M_wuqi") != m_path.npos;
    ShownModel::RotateByDrag(mRoleModel.body->GetTransform(), event, 6,
                             isLyingWeapon ? engine::axis::Forward : engine::axis::Up);
}

}  // namespace QEND

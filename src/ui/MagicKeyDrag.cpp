#include "ui/MagicKeyDrag.h"

#include <algorithm>

#include "actor/ActorMgr.h"
#include "actor/PlayerObj.h"
#include "actor/SceneLoader.h"
#include "config/BagItemConfig.h"
#include "config/ConfigManager.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/animation/CurveAnimation.h"
#include "engine/render/Camera.h"
#include "engine/render/RenderTexture.h"
#include "ui/MainPanelMgr.h"
#include "ui/UIEventListener.h"

namespace QEND {
namespace {

// Below the 3D root, at a height of its own.
engine::SceneObject* MakeRig(const std::string& path, int32_t height = 0) {
    engine::SceneObject* rig = ShownModel::MakeFrom(path);
    auto panels = MainPanelMgr::Instance();
    if (!rig) {
        log::Error("查找资源失败 {0}", path);
        return nullptr;
    }
    if (auto root = panels->UIRoot3d()) rig->GetTransform().SetParent(&root->GetTransform(), false);
    rig->GetTransform().SetLocalPosition({0, static_cast<float>(height), 0});
    rig->GetTransform().SetLocalRotation({});
    rig->GetTransform().SetLocalScale({1, 1, 1});
    rig->SetActive(true);
    return rig;
}

engine::SceneObject* Below(const engine::SceneObject& rig, const std::string& name) {
    engine::Transform* found = CommonTools::DeepFindChild(rig.GetTransform(), name);
    return found ? &found->Owner() : nullptr;
}

std::string PathOf(const ConfigRow& row) { return Column<std::string>(row, "skl"); }

engine::SceneObject* MakeOrLog(const std::string& path) {
    engine::SceneObject* model = ShownModel::MakeFrom(path);
    if (!model) log::Info("模型路径错误: {0}", path);
    return model;
}

void HangWeapon(ShownModel& model, int32_t id, bool paired) {
    engine::SceneObject* weapon = model.body ? ShownModel::Make(id) : nullptr;
    if (!weapon && id != 0) log::Error("no weapon:id {0}", id);
    model.HangWeapon(weapon, paired);
}

void End(engine::Ref<engine::SceneObject>& object) {
    engine::Runtime::Current().DestroyNow(object);
    object = nullptr;
}

std::map<int32_t, engine::Ref<engine::SceneObject>>& CacheModel() {
    struct Cache {
        std::map<int32_t, engine::Ref<engine::SceneObject>> models;
    };
    return engine::Shared<Cache>().models;
}

}  // namespace

// --- One model

void MagicKeyDrag::Describe(engine::Type<MagicKeyDrag>& type) {
    using Drag = MagicKeyDrag;
    type.Base<engine::Component>()
        .Field("modelParentPath", &Drag::modelParentPath)
        .State("CameraObj", &Drag::CameraObj)
        .State("modelParent", &Drag::modelParent)
        .State("mObjPfx", &Drag::mObjPfx)
        .State("preCreatureDisplayId", &Drag::preCreatureDisplayId)
        .Property("mCarmera", &Drag::mCarmera)
        .Property("mStandActionName", &Drag::mStandActionName, &Drag::SetmStandActionName)
        .Static("AddCache", &Drag::AddCache)
        .Static("RemoveCache", &Drag::RemoveCache)
        .Static("LoadWeapon", &Drag::LoadWeapon)
        .Method("LoadParent", &Drag::LoadParent)
        .Method("SetModel", static_cast<void (Drag::*)(int32_t, float, const Done&)>(&Drag::SetModel))
        .Method("SetModel",
                static_cast<void (Drag::*)(int32_t, const std::string&, float, const Done&)>(&Drag::SetModel))
        .Method("SetModel", static_cast<void (Drag::*)(int32_t, bool, float, const Done&)>(&Drag::SetModel))
        .Method("SetModelEx", &Drag::SetModelEx)
        .Method("RemoveModel", &Drag::RemoveModel)
        .Method("SetCfgPosition", &Drag::SetCfgPosition)
        .Method("SetFixedCfgPosition", &Drag::SetFixedCfgPosition)
        .Method("SetMagicKeyModelY", &Drag::SetMagicKeyModelY)
        .Method("PlayAni", &Drag::PlayAni)
        .Method("ShowSkillActionAnimation", &Drag::ShowSkillActionAnimation)
        .Method("SetWeapon", &Drag::SetWeapon)
        .Method("ShowWeapon", &Drag::ShowWeapon)
        .Method("SetWing", &Drag::SetWing)
        .Method("SetWingModleId", &Drag::SetWingModleId)
        .Method("HideModelTran", &Drag::HideModelTran)
        .Method("AddPfx", &Drag::AddPfx)
        .Method("AddPfxAsync", &Drag::AddPfxAsync)
        .Method("DestroyPfx", &Drag::DestroyPfx)
        .Method("SetNCAni", &Drag::SetNCAni)
        .Method("OnDragEvent", &Drag::OnDragEvent)
        .Method("DelayHide", &Drag::DelayHide);
}

void MagicKeyDrag::AddCache(int32_t mid) {
    auto& slot = CacheModel()[mid];
    if (slot) return;
    const ConfigRow row = ShownModel::RowOf(mid);
    engine::SceneObject* model = row ? MakeOrLog(PathOf(row)) : nullptr;
    if (!model) {
        CacheModel().erase(mid);
        return;
    }
    model->SurviveSceneLoads();
    if (const auto weapon = Column<int32_t>(row, "showpower")) LoadWeapon(&model->GetTransform(), weapon, false);
    model->SetActive(false);
    slot = model;
}

void MagicKeyDrag::RemoveCache(int32_t mid) {
    auto found = CacheModel().find(mid);
    if (found == CacheModel().end()) return;
    engine::Runtime::Current().Destroy(found->second);
    CacheModel().erase(found);
}

void MagicKeyDrag::LoadWeapon(engine::Transform* mainBody, int32_t id, bool bDoubleWeapon) {
    if (!mainBody || id == 0) return;
    ShownModel model;
    model.body = &mainBody->Owner();
    HangWeapon(model, id, bDoubleWeapon);
}

void MagicKeyDrag::OnCreated() { UIEventListener::Get(&Owner())->onDrag = {this, &MagicKeyDrag::OnDragEvent}; }

void MagicKeyDrag::OnEnabled() {
    if (CameraObj) CameraObj->SetActive(true);
}
void MagicKeyDrag::OnDisabled() {
    if (CameraObj) CameraObj->SetActive(false);
}

void MagicKeyDrag::OnDestroyed() {
    End(CameraObj);
    if (auto panels = MainPanelMgr::Instance(); panels && depth != 0) panels->CameraDepthList()[depth] = false;
}

void MagicKeyDrag::LoadParent(const LoadedCallback& onLoaded) {
    if (!CameraObj) {
        constexpr int32_t step = 50;
        auto& heights = MainPanelMgr::Instance()->CameraDepthList();
        int32_t height = step;
        while (heights[height]) height += step;
        CameraObj = MakeRig(modelParentPath, height);
        if (!CameraObj) return;
        heights[depth = height] = true;
        modelParent = Below(*CameraObj, "modelParent");
    }
    if (onLoaded) onLoaded(engine::ToValue(CameraObj));
}

void MagicKeyDrag::SetModel(int32_t CreatureDisplayId, const std::string& path, float scale, const Done& call) {
    SetModelEx(CreatureDisplayId, scale, {}, {}, path, call);
    m_path = path;
}

void MagicKeyDrag::SetModel(int32_t id, bool isShowWeapon, float scale, const Done& call) {
    if (!isShowWeapon) return;
    SetModelEx(id, scale, {}, {}, "", call);
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (!player || preCreatureDisplayId != id) return;
    const BaseAttr& look = *player->mBaseAttr;
    SetWeapon(look.FashionWeapon, look.HonourWeapon, look.ShenBing, look.Weapon, look.Prof());
}

void MagicKeyDrag::SetModelEx(int32_t CreatureDisplayId, float, const engine::Vec3& offset, const engine::Vec3& dir,
                              const std::string& path, const Done& call) {
    CancelScheduled("DelayHide");
    LoadParent(nullptr);
    if (!CameraObj || !modelParent) return;
    CameraObj->SetActive(true);
    const ConfigRow row = ShownModel::RowOf(CreatureDisplayId);
    if (!row) return;
    mModelCfg = row;
    m_model.standAction = Column<std::string>(row, "san_idle");
    if (!m_model.body || preCreatureDisplayId != CreatureDisplayId) {
        auto cached = CacheModel().find(CreatureDisplayId);
        engine::SceneObject* model = nullptr;
        if (cached != CacheModel().end() && cached->second) {
            model = cached->second.Get();
        } else {
            m_path = path.empty() ? PathOf(row) : path;
            model = MakeOrLog(m_path);
        }
        if (cached != CacheModel().end()) CacheModel().erase(cached);
        if (!model) return;
        m_model.Put(model, modelParent->GetTransform());
        mObjPfx = nullptr;
        preCreatureDisplayId = CreatureDisplayId;
        model->GetTransform().SetLocalPosition(offset);
        model->GetTransform().SetLocalAngles(dir);
        if (const auto weapon = Column<int32_t>(row, "showpower"))
            HangWeapon(m_model, weapon, m_path.find("cike") != m_path.npos);
        ShownModel::ShowPicture(Owner(), mCarmera());
        SetCfgPosition();
    }
    if (m_model.Play(m_model.standAction))
        log::Info("CreatureDisplayId {0} mStandActionName {1}", CreatureDisplayId, m_model.standAction);
    if (call) call();
}

void MagicKeyDrag::RemoveModel() {
    m_model.Clear();
    mObjPfx = nullptr;
    preCreatureDisplayId = 0;
    Schedule("DelayHide", 0.05);  // the next one may come at once
}

void MagicKeyDrag::DelayHide() {
    if (CameraObj && !m_model.body) CameraObj->SetActive(false);
}

void MagicKeyDrag::SetCfgPosition() {
    if (modelParent) ShownModel::Pose(modelParent->GetTransform(), mModelCfg);
}

void MagicKeyDrag::SetFixedCfgPosition(float x, float y, float z, float rotateX, float rotateY, float rotateZ) {
    if (!mModelCfg || !modelParent) return;
    engine::Transform& anchor = modelParent->GetTransform();
    anchor.SetLocalPosition({x, y, z});
    anchor.SetLocalAngles({rotateX, rotateY, rotateZ});
    anchor.SetLocalScale({1, 1, 1});
}

void MagicKeyDrag::SetMagicKeyModelY(float y) {
    if (m_model.body) m_model.body->GetTransform().SetLocalPosition({0, y, 0});
}

void MagicKeyDrag::SetWeapon(int32_t fashionWeapon, int32_t honourWeapon, int32_t shenbing, int32_t weapon,
                             int32_t job) {
    ShowWeapon(SceneLoader::GetWeaponModelID(fashionWeapon, honourWeapon, shenbing, weapon, job), job == twoBlades);
}

void MagicKeyDrag::ShowWeapon(int32_t id, bool bDoubleWeapon) {
    if (m_model.body) HangWeapon(m_model, id, bDoubleWeapon);
}

void MagicKeyDrag::SetWing(int32_t id) { SetWingModleId(ConfigManager::Instance().BagItem().GetWingModelID(id)); }
void MagicKeyDrag::SetWingModleId(int32_t mid) {
    if (m_model.body) m_model.HangWing(ShownModel::Make(mid));
}

void MagicKeyDrag::HideModelTran(const std::string& objName) {
    engine::Transform* part =
        m_model.body && !objName.empty() ? m_model.body->GetTransform().FindChild(objName) : nullptr;
    if (part) part->Owner().SetActive(false);
}

engine::SceneObject* MagicKeyDrag::AddPfx(const std::string& strPfxName) {
    if (!m_model.body || strPfxName.empty() || (mObjPfx && mObjPfx->Name() == strPfxName)) return nullptr;
    engine::SceneObject* effect = ShownModel::MakeFrom(strPfxName);
    if (!effect) return mObjPfx.Get();
    effect->GetTransform().SetParent(&m_model.body->GetTransform(), false);
    effect->GetTransform().SetLocalPosition({});
    effect->GetTransform().SetLocalRotation({});
    effect->GetTransform().SetLocalScale({1, 1, 1});
    effect->SetName(strPfxName);
    mObjPfx = effect;
    return effect;
}

void MagicKeyDrag::DestroyPfx() { End(mObjPfx); }

void MagicKeyDrag::SetNCAni(bool bAni) {
    auto* animation = modelParent ? modelParent->GetComponent<engine::CurveAnimation>() : nullptr;
    if (animation) animation->SetEnabled(bAni);
}

void MagicKeyDrag::OnDragEvent(engine::SceneObject*, engine::PointerEvent* event) {
    if (!m_model.body) return;
    const bool lies = m_path.find("zhanshi_M_wuqi") != m_path.npos;
    ShownModel::Turn(m_model.body->GetTransform(), event, 6, lies ? engine::axis::Right : engine::axis::Up);
}

// --- Roles

void RoleDrag::Describe(engine::Type<RoleDrag>& type) {
    type.Base<engine::Component>()
        .Field("modelParentPath", &RoleDrag::modelParentPath)
        .State("CameraObj", &RoleDrag::CameraObj)
        .State("modelParent", &RoleDrag::modelParent)
        .Method("SetModel", &RoleDrag::SetModel)
        .Method("LoadParent", &RoleDrag::LoadParent)
        .Method("findAction", &RoleDrag::findAction)
        .Method("OnDragEvent", &RoleDrag::OnDragEvent)
        .Method("OnClickEvent", &RoleDrag::OnClickEvent);
}

void RoleDrag::OnCreated() {
    UIEventListener* listener = UIEventListener::Get(&Owner());
    listener->onDrag = {this, &RoleDrag::OnDragEvent};
    listener->onPointerClick = {this, &RoleDrag::OnClickEvent};
}
void RoleDrag::OnEnabled() {
    if (CameraObj) CameraObj->SetActive(true);
}
void RoleDrag::OnDisabled() {
    if (CameraObj) CameraObj->SetActive(false);
}
void RoleDrag::OnDestroyed() { End(CameraObj); }

void RoleDrag::LoadParent() {
    CameraObj = MakeRig(modelParentPath);
    engine::Transform* anchor = CameraObj ? CameraObj->GetTransform().FindChild("modelParent") : nullptr;
    modelParent = anchor ? &anchor->Owner() : nullptr;
}

void RoleDrag::SetModel(int32_t CreatureDisplayId) {
    if (!modelParent) LoadParent();
    if (CreatureDisplayId == preCreatureDisplayId || !modelParent) return;
    const ConfigRow row = ShownModel::RowOf(CreatureDisplayId);
    if (!row) return;
    engine::SceneObject* model = ShownModel::MakeFrom(PathOf(row) + "_DL");
    if (!model) model = MakeOrLog(PathOf(row));
    if (!model) return;
    m_model.standAction = "standby";
    m_model.Put(model, modelParent->GetTransform());
    preCreatureDisplayId = CreatureDisplayId;
    actionNameIndex = 0;
    m_lastActionOverTime = 0;
    m_model.Play(m_model.standAction);
    ShownModel::ShowPicture(Owner(), ShownModel::CameraOf(*CameraObj));
}

bool RoleDrag::findAction(const std::string& actionName) const {
    const engine::ClipPlayer* player = m_model.Player();
    return player && std::ranges::any_of(player->States(), [&](const auto& state) {
               return state->Name().find(actionName) != std::string::npos;
           });
}

void RoleDrag::OnDragEvent(engine::SceneObject*, engine::PointerEvent* event) {
    if (m_model.body) ShownModel::Turn(m_model.body->GetTransform(), event, 6);
}

void RoleDrag::OnClickEvent(engine::SceneObject*) {
    constexpr const char* actionNames[] = {"skill003", "skill001", "skill002"};
    const engine::ClipPlayer* player = m_model.Player();
    if (!player || GameTime() < m_lastActionOverTime) return;
    const std::string action = actionNames[actionNameIndex++ % std::size(actionNames)];
    if (!m_model.Has(action)) return log::Error("没有找到 clip : {0}", action);
    m_lastActionOverTime = GameTime() + static_cast<double>(player->LengthOf(action));
    m_model.PlayOnce(action, 0.2f);
}

void RoleSelectDrag::Describe(engine::Type<RoleSelectDrag>& type) {
    type.Base<engine::Component>().Method("SetModel", &RoleSelectDrag::SetModel);
}

void RoleSelectDrag::OnFirstFrame() {
    mPlatformObj = engine::Runtime::Current().Find("UIRoot3D/RoleUI/cs_juese_pingtai001/Object/cs_fb_taizi03");
}

void RoleSelectDrag::SetModel(engine::SceneObject* modelObj) {
    m_model = {};
    m_model.body = modelObj;
    m_model.standAction = "standby";
}

void RoleSelectDrag::OnDrag(engine::PointerEvent& event) {
    if (!m_model.body) return;
    ShownModel::Turn(m_model.body->GetTransform(), &event, 6);
    if (mPlatformObj) ShownModel::Turn(mPlatformObj->GetTransform(), &event, 6);
}

void RoleSelectDrag::OnPointerClick(engine::PointerEvent&) {
    constexpr const char* animationNames[] = {"skill001", "skill002", "skill003", "skill004"};
    constexpr double between = 1.5;
    if (!m_model.Player() || GameTime() - mLastClickTime < between) return;
    mLastClickTime = GameTime();
    m_model.PlayOnce(animationNames[animationIndex++ % std::size(animationNames)], 0.3f);
}

// --- Several

struct CrownModelShow::Rig {
    struct Slot {
        engine::Ref<engine::Transform> anchor;
        engine::Ptr<engine::RenderTexture> picture;
        ShownModel model;
    };
    engine::Ref<engine::SceneObject> root;
    std::vector<Slot> slots;
    int32_t users = 0;

    void End() {
        for (Slot& slot : slots) slot.picture->Release();
        slots.clear();
        QEND::End(root);
    }
};

CrownModelShow::Rig& CrownModelShow::Shared() { return engine::Shared<Rig>(); }

void CrownModelShow::Describe(engine::Type<CrownModelShow>& type) {
    type.Base<engine::Component>()
        .Field("mModelParentPath", &CrownModelShow::mModelParentPath)
        .Method("LoadParents", &CrownModelShow::LoadParents)
        .Method("SetModel", &CrownModelShow::SetModel)
        .Method("RemoveModel", &CrownModelShow::RemoveModel);
}

void CrownModelShow::OnCreated() { ++Shared().users; }
void CrownModelShow::OnEnabled() {
    if (Shared().root) Shared().root->SetActive(true);
}
void CrownModelShow::OnDisabled() {
    if (Shared().root) Shared().root->SetActive(false);
}
void CrownModelShow::OnDestroyed() {
    if (--Shared().users == 0) Shared().End();
}

void CrownModelShow::LoadParents(int32_t max) {
    constexpr int32_t edge = 512, most = 32;
    constexpr float apart = 100;
    Rig& rig = Shared();
    rig.End();
    rig.root = MakeRig(mModelParentPath);
    engine::Transform* first = rig.root ? rig.root->GetTransform().FindChild("Camera") : nullptr;
    if (!first) return QEND::End(rig.root);
    for (int32_t i = 0; i < std::clamp(max, 0, most); ++i) {
        engine::SceneObject* object =
            i == 0 ? &first->Owner() : engine::Runtime::Current().Copy(&first->Owner(), &rig.root->GetTransform());
        if (i > 0) object->GetTransform().SetLocalPosition({0, static_cast<float>(i) * apart, 0});
        object->SetActive(true);
        Rig::Slot slot;
        slot.anchor = object->GetTransform().FindChild("modelParent");
        slot.picture = engine::New<engine::RenderTexture>(edge, edge);
        if (auto* camera = object->GetComponent<engine::Camera>()) camera->target = slot.picture;
        rig.slots.push_back(std::move(slot));
    }
}

engine::Ptr<engine::Texture> CrownModelShow::SetModel(int32_t id, int32_t index, int32_t max) {
    Rig& rig = Shared();
    if (!rig.root || static_cast<size_t>(std::max(max, 0)) > rig.slots.size()) LoadParents(max);
    if (rig.root) rig.root->SetActive(true);
    if (index < 0 || static_cast<size_t>(index) >= rig.slots.size()) return nullptr;
    Rig::Slot& slot = rig.slots[static_cast<size_t>(index)];
    const ConfigRow row = ShownModel::RowOf(id);
    engine::SceneObject* model = row && slot.anchor ? MakeOrLog(PathOf(row)) : nullptr;
    if (!model) return nullptr;
    slot.model.Put(model, *slot.anchor);
    slot.model.Play(Column<std::string>(row, "san_idle"));
    return slot.picture;
}

void CrownModelShow::RemoveModel() {
    for (Rig::Slot& slot : Shared().slots) slot.model.Clear();
    OnDisabled();
}

struct SecrectTreasure::Rig {
    engine::Ref<engine::SceneObject> root;
    struct Slot {
        engine::Ref<engine::SceneObject> anchor;
        ShownModel model;
        int32_t id = 0;
    };
    std::vector<Slot> slots;
};

SecrectTreasure::Rig& SecrectTreasure::Shared() { return engine::Shared<Rig>(); }
engine::Ref<engine::SceneObject>& SecrectTreasure::CameraObj() { return Shared().root; }

void SecrectTreasure::Describe(engine::Type<SecrectTreasure>& type) {
    using Treasure = SecrectTreasure;
    type.Base<engine::Component>()
        .Field("modelParentPath", &Treasure::modelParentPath)
        .Field("mStandActionName", &Treasure::mStandActionName)
        .StaticProperty("CameraObj", &Treasure::CameraObj)
        .Static("LoadParent", &Treasure::LoadParent)
        .Method("SetModel", &Treasure::SetModel)
        .Method("RemoveModel", &Treasure::RemoveModel)
        .Method("SetMagicKeyModelY", &Treasure::SetMagicKeyModelY)
        .Method("ShowSkillActionAnimation", &Treasure::ShowSkillActionAnimation)
        .Method("SetWeapon", &Treasure::SetWeapon)
        .Method("ShowWeapon", &Treasure::ShowWeapon)
        .Method("SetWing", &Treasure::SetWing)
        .Method("OnDragEvent", &Treasure::OnDragEvent);
}

void SecrectTreasure::LoadParent(const std::string& modelpath) {
    Rig& rig = Shared();
    if (rig.root) return;
    rig.slots.clear();
    rig.root = MakeRig(modelpath);
    for (int32_t i = 1; rig.root && i <= 4; ++i)
        rig.slots.push_back({Below(*rig.root, "modelParent" + std::to_string(i)), {}});
}

ShownModel* SecrectTreasure::Model() const {
    auto& slots = Shared().slots;
    if (m_slot < 0 || static_cast<size_t>(m_slot) >= slots.size()) return nullptr;
    ShownModel& model = slots[static_cast<size_t>(m_slot)].model;
    return model.body ? &model : nullptr;
}

void SecrectTreasure::SetModel(int32_t CreatureDisplayId, int32_t index) {
    LoadParent(modelParentPath);
    if (index < 0 || static_cast<size_t>(index) >= Shared().slots.size()) return;
    m_slot = index;
    Rig::Slot& slot = Shared().slots[static_cast<size_t>(index)];
    if ((slot.id == CreatureDisplayId && slot.model.body) || !slot.anchor) return;
    const ConfigRow row = ShownModel::RowOf(CreatureDisplayId);
    engine::SceneObject* model = row ? MakeOrLog(PathOf(row)) : nullptr;
    if (!model) return;
    slot.model.Put(model, slot.anchor->GetTransform());
    slot.anchor->GetTransform().SetLocalScale({1, 1, 1});
    slot.id = CreatureDisplayId;
    if (mStandActionName.empty()) mStandActionName = Column<std::string>(row, "san_idle");
    slot.model.standAction = mStandActionName;
    slot.model.Play(mStandActionName);
}

void SecrectTreasure::RemoveModel(int32_t index) {
    auto& slots = Shared().slots;
    if (index < 0 || static_cast<size_t>(index) >= slots.size()) return;
    slots[static_cast<size_t>(index)].model.Clear();
    m_slot = -1;
}

void SecrectTreasure::SetMagicKeyModelY(float y) {
    if (ShownModel* model = Model()) model->body->GetTransform().SetLocalPosition({0, y, 0});
}

void SecrectTreasure::ShowSkillActionAnimation(const std::string& actionName) {
    if (const ShownModel* model = Model()) model->PlayOnce(actionName);
}

void SecrectTreasure::SetWeapon(int32_t fashionWeapon, int32_t honourWeapon, int32_t shenbing, int32_t weapon,
                                int32_t job) {
    ShowWeapon(SceneLoader::GetWeaponModelID(fashionWeapon, honourWeapon, shenbing, weapon, job), job == twoBlades);
}

void SecrectTreasure::ShowWeapon(int32_t id, bool bDoubleWeapon) {
    if (ShownModel* model = Model()) HangWeapon(*model, id, bDoubleWeapon);
}

void SecrectTreasure::SetWing(int32_t id) {
    if (ShownModel* model = Model())
        model->HangWing(ShownModel::Make(ConfigManager::Instance().BagItem().GetWingModelID(id)));
}

void SecrectTreasure::OnDragEvent(engine::SceneObject*, engine::PointerEvent* event) {
    if (ShownModel* model = Model()) ShownModel::Turn(model->body->GetTransform(), event, 6);
}

void SecrectTreasure::OnDestroyed() {
    Shared().slots.clear();
    End(Shared().root);
}

}  // namespace QEND

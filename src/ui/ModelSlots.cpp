#include "ui/ModelSlots.h"

#include <algorithm>
#include <map>

#include "config/ActorConfig.h"
#include "config/BagItemConfig.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/WornModels.h"
#include "core/Log.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"

namespace QEND {
namespace {

bool Has(const auto& slots, int32_t index) { return index >= 0 && static_cast<size_t>(index) < slots.size(); }

}  // namespace

// --- Each model in a picture of its own

struct CrownModelShow::Rig {
    struct Slot {
        engine::Ref<engine::Transform> anchor;
        engine::Ptr<engine::Screen> picture;
        ShownModel model;
    };
    // `pattern` is a copy of the first camera without a model, for further slots
    engine::Ref<engine::SceneObject> root, pattern;
    std::vector<Slot> slots;
    int32_t users = 0, enabled = 0;

    void End() {
        for (Slot& slot : slots) slot.picture->Release();
        slots.clear();
        ShownModel::End(root);
    }
};

CrownModelShow::Rig& CrownModelShow::Shared() { return engine::Shared<Rig>(); }

void CrownModelShow::Describe(engine::Type<CrownModelShow>& type) {
    type.Base<engine::Component>()
        .Fields<&CrownModelShow::mModelParentPath>()
        .Methods<&CrownModelShow::LoadParents, &CrownModelShow::SetModel, &CrownModelShow::RemoveModel>();
}

void CrownModelShow::OnCreated() { ++Shared().users; }
void CrownModelShow::OnEnabled() {
    ++Shared().enabled;
    if (Shared().root) Shared().root->SetActive(true);
}
void CrownModelShow::OnDisabled() {
    if (--Shared().enabled == 0 && Shared().root) Shared().root->SetActive(false);
}
void CrownModelShow::OnDestroyed() {
    if (--Shared().users == 0) Shared().End();
}

void CrownModelShow::LoadParents(int32_t max) {
    constexpr int32_t edge = 512, most = 32;
    constexpr float apart = 100;
    Rig& rig = Shared();
    if (!rig.root) {
        rig.End();
        rig.root = ShownModel::MakeRig(mModelParentPath);
    }
    engine::Transform* first = rig.root ? rig.root->GetTransform().FindChild("Camera") : nullptr;
    if (!first) return rig.End();
    auto copy = [&](engine::SceneObject* object) {
        return engine::Runtime::Current().Copy(object, &rig.root->GetTransform());
    };
    if (!rig.pattern) {
        first->Owner().SetActive(false);
        rig.pattern = copy(&first->Owner());
    }
    for (auto i = static_cast<int32_t>(rig.slots.size()); i < std::min(max, most); ++i) {
        engine::SceneObject* object = &first->Owner();
        if (i > 0) {
            object = copy(rig.pattern.Get());
            object->GetTransform().SetLocalPosition({0, static_cast<float>(i) * apart, 0});
            object->GetTransform().SetLocalRotation({});
            object->GetTransform().SetLocalScale({1, 1, 1});
        }
        object->SetActive(true);
        Rig::Slot slot;
        slot.anchor = object->GetTransform().FindChild("modelParent");
        slot.picture = engine::New<engine::Screen>(edge, edge);
        slot.picture->SetWrap(engine::Texture::Wrap::Clamp);
        if (auto* camera = object->GetComponent<engine::Camera>()) camera->target = slot.picture;
        rig.slots.push_back(std::move(slot));
    }
}

engine::Ptr<engine::Texture> CrownModelShow::SetModel(int32_t id, int32_t index, int32_t max) {
    Rig& rig = Shared();
    LoadParents(max);
    if (rig.root) rig.root->SetActive(true);
    if (!Has(rig.slots, index)) return nullptr;
    Rig::Slot& slot = rig.slots[static_cast<size_t>(index)];
    const ConfigRow row = ConfigManager::Instance().Common().GetModelConfig(id);
    if (!row) log::Info("no model : {0}", id);
    engine::SceneObject* model = row && slot.anchor ? ShownModel::MakeOrLog(ShownModel::PathOf(row)) : nullptr;
    if (!model) return nullptr;
    slot.model.Put(model, *slot.anchor);
    slot.model.Play(row->Get<std::string>("san_idle"));
    return slot.picture;
}

void CrownModelShow::RemoveModel() {
    for (Rig::Slot& slot : Shared().slots) slot.model.Clear();
    if (Shared().root) Shared().root->SetActive(false);
}

// --- All models in one picture

struct SecrectTreasure::Rig {
    engine::Ref<engine::SceneObject> root;
    Objects anchors, models;
    std::map<int32_t, int32_t> ids;  // the model in each slot
    int32_t users = 0;
};

SecrectTreasure::Rig& SecrectTreasure::Shared() { return engine::Shared<Rig>(); }
engine::Ref<engine::SceneObject>& SecrectTreasure::CameraObj() { return Shared().root; }
SecrectTreasure::Objects& SecrectTreasure::modelParentList() { return Shared().anchors; }
SecrectTreasure::Objects& SecrectTreasure::RoleModelList() { return Shared().models; }

void SecrectTreasure::Describe(engine::Type<SecrectTreasure>& type) {
    using Treasure = SecrectTreasure;
    type.Base<engine::Component>()
        .Fields<&Treasure::modelParentPath, &Treasure::mStandActionName>()
        .States<&Treasure::modelParent>()
        .StaticState<&Treasure::CameraObj>("CameraObj")
        .StaticState<&Treasure::modelParentList>("modelParentList")
        .StaticState<&Treasure::RoleModelList>("RoleModelList")
        .Statics<&Treasure::LoadParent>()
        .Methods<&Treasure::SetModel, &Treasure::RemoveModel, &Treasure::SetMagicKeyModelY,
                 &Treasure::ShowSkillActionAnimation, &Treasure::SetWeapon, &Treasure::ShowWeapon, &Treasure::SetWing,
                 &Treasure::OnDragEvent>();
}

void SecrectTreasure::LoadParent(const std::string& modelpath) {
    constexpr int32_t slots = 4;
    Rig& rig = Shared();
    if (rig.root) return;
    rig.root = ShownModel::MakeRig(modelpath);
    rig.anchors.clear();
    rig.models.clear();
    rig.ids.clear();
    for (int32_t i = 1; rig.root && i <= slots; ++i) {
        rig.anchors.push_back(ShownModel::Below(*rig.root, "modelParent" + std::to_string(i)));
        rig.models.push_back(nullptr);
    }
}

void SecrectTreasure::SetModel(int32_t CreatureDisplayId, int32_t index) {
    LoadParent(modelParentPath);
    Rig& rig = Shared();
    if (!Has(rig.anchors, index) || !Has(rig.models, index)) return;  // scripts can change both lists
    const auto slot = static_cast<size_t>(index);
    mRoleModel = {};
    mRoleModel.body = rig.models[slot];
    modelParent = rig.anchors[slot];
    if (!modelParent || (rig.ids[index] == CreatureDisplayId && mRoleModel.body)) return;
    const ConfigRow row = ShownModel::RowOf(CreatureDisplayId);
    engine::SceneObject* model = row ? ShownModel::MakeOrLog(ShownModel::PathOf(row)) : nullptr;
    if (!model) return;
    mRoleModel.Put(model, modelParent->GetTransform());
    modelParent->GetTransform().SetLocalScale({1, 1, 1});
    rig.models[slot] = model;
    rig.ids[index] = CreatureDisplayId;
    if (mStandActionName.empty()) mStandActionName = row->Get<std::string>("san_idle");
    mRoleModel.Play(mStandActionName);
}

void SecrectTreasure::RemoveModel(int32_t index) {
    auto& models = Shared().models;
    if (!Has(models, index)) return;
    ShownModel::End(models[static_cast<size_t>(index)]);
    mRoleModel = {};
}

void SecrectTreasure::SetMagicKeyModelY(float y) {
    if (mRoleModel.body) mRoleModel.body->GetTransform().SetLocalPosition({0, y, 0});
}

void SecrectTreasure::ShowSkillActionAnimation(const std::string& actionName) { mRoleModel.PlayAndReturn(actionName); }

void SecrectTreasure::OnFrame() {
    mRoleModel.standAction = mStandActionName;
    mRoleModel.OnFrame();
}

void SecrectTreasure::SetWeapon(int32_t fashionWeapon, int32_t honourWeapon, int32_t shenbing, int32_t weapon,
                                int32_t job) {
    ShowWeapon(WornModels::GetWeaponModelID(fashionWeapon, honourWeapon, shenbing, weapon, job), job == twoBlades);
}

void SecrectTreasure::ShowWeapon(int32_t id, bool bDoubleWeapon) {
    mRoleModel.leftWeapon = mRoleModel.rightWeapon = nullptr;
    if (mRoleModel.body) mRoleModel.HangWeapon(id, bDoubleWeapon);
}

void SecrectTreasure::SetWing(int32_t id) {
    mRoleModel.wing = nullptr;
    if (mRoleModel.body) mRoleModel.HangWing(ShownModel::Make(ConfigManager::Instance().BagItem().GetWingModelID(id)));
}

void SecrectTreasure::OnDragEvent(engine::SceneObject*, engine::PointerEvent* event) {
    if (mRoleModel.body) ShownModel::Turn(mRoleModel.body->GetTransform(), event, 6);
}

void SecrectTreasure::OnCreated() { ++Shared().users; }

void SecrectTreasure::OnDestroyed() {
    Rig& rig = Shared();
    if (--rig.users > 0) return;
    ShownModel::End(rig.root);
    rig.anchors.clear();
    rig.models.clear();
}

}  // namespace QEND

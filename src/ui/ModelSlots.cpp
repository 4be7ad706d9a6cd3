/*
 * Stands models on far-off rigs for panels, in two ways. One rig gives each slot a camera and a
 * texture of its own and hands that texture back to the caller; the other stands up to four models
 * in front of one shared view. Both rigs are shared by all instances of their component, are built
 * by the first call that needs them and are destroyed with the last instance. Setting a model
 * therefore needs no loading call before it, but weapons, wings, turning and height work on the
 * model an instance chose last.
 */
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

// With four slots, 0 to 3 pass; a negative index and an empty list fail.
bool IsValidSlot(const auto& slots, int32_t index) { return index >= 0 && static_cast<size_t>(index) < slots.size(); }

}  // namespace

// --- Each model in a picture of its own

struct CrownModelShow::RigState {
    struct Slot {
        engine::Ref<engine::Transform> anchor;
        engine::Ptr<engine::Screen> picture;
        ShownModel model;
    };
    // `pattern` is a copy of the first camera without a model, for further slots
    engine::Ref<engine::SceneObject> root, pattern;
    std::vector<Slot> slots;
    // Instances that exist decide when the rig is destroyed, enabled ones when it is hidden.
    int32_t userCount = 0, enabledCount = 0;

    void DestroyObjects() {
        // Needs no null test, because LoadParents gives every slot its picture before storing it.
        for (Slot& slot : slots) slot.picture->Release();
        slots.clear();
        ShownModel::DestroyAndClear(root);
    }
};

CrownModelShow::RigState& CrownModelShow::SharedRigState() { return engine::Shared<RigState>(); }

void CrownModelShow::Describe(engine::Type<CrownModelShow>& type) {
    type.Base<engine::Component>()
        .Fields<&CrownModelShow::mModelParentPath>()
        .Methods<&CrownModelShow::LoadParents, &CrownModelShow::SetModel, &CrownModelShow::RemoveModel>();
}

void CrownModelShow::OnCreated() { ++SharedRigState().userCount; }
void CrownModelShow::OnEnabled() {
    ++SharedRigState().enabledCount;
    if (SharedRigState().root) SharedRigState().root->SetActive(true);
}
void CrownModelShow::OnDisabled() {
    // Other enabled instances still need the rig, so only the last one to be disabled hides it.
    if (--SharedRigState().enabledCount == 0 && SharedRigState().root) SharedRigState().root->SetActive(false);
}
void CrownModelShow::OnDestroyed() {
    if (--SharedRigState().userCount == 0) SharedRigState().DestroyObjects();
}

// Slots are only ever added: with one slot there and three asked for, it makes slots 1 and 2 at
// heights 100 and 200. A smaller count later changes nothing, and more than 32 are never made.
void CrownModelShow::LoadParents(int32_t slotCount) {
    constexpr int32_t textureSize = 512, maxSlots = 32;
    constexpr float slotDistance = 100;
    RigState& rig = SharedRigState();
    if (!rig.root) {
        // Without a root, slots left from an earlier rig would point to anchors that are gone, so
        // they are cleared before the new one is built.
        rig.DestroyObjects();
        rig.root = ShownModel::MakePreviewRig(mModelParentPath);
    }
    engine::Transform* first = rig.root ? rig.root->GetTransform().FindChild("Camera") : nullptr;
    // With no slots left, SetModel finds no valid index and returns null.
    if (!first) return rig.DestroyObjects();
    auto copy = [&](engine::SceneObject* object) {
        return engine::Runtime::Current().Copy(object, &rig.root->GetTransform());
    };
    if (!rig.pattern) {
        // Switched off before copying, so that the pattern is inactive too and draws nothing. The
        // copy is taken before slot 0 gets a model, or every further slot would start with that
        // model in it.
        first->Owner().SetActive(false);
        rig.pattern = copy(&first->Owner());
    }
    for (auto i = static_cast<int32_t>(rig.slots.size()); i < std::min(slotCount, maxSlots); ++i) {
        engine::SceneObject* object = &first->Owner();
        if (i > 0) {
            object = copy(rig.pattern.Get());
            object->GetTransform().SetLocalPosition({0, static_cast<float>(i) * slotDistance, 0});
            object->GetTransform().SetLocalRotation({});
            object->GetTransform().SetLocalScale({1, 1, 1});
        }
        object->SetActive(true);
        RigState::Slot slot;
        slot.anchor = object->GetTransform().FindChild("modelParent");
        slot.picture = engine::New<engine::Screen>(textureSize, textureSize);
        // Keeps one edge of the picture from bleeding into the opposite one when it is filtered.
        slot.picture->SetWrap(engine::Texture::Wrap::Clamp);
        if (auto* camera = object->GetComponent<engine::Camera>()) camera->target = slot.picture;
        rig.slots.push_back(std::move(slot));
    }
}

// Returns the slot's picture, or null if the index, row, anchor or template is missing; whatever
// stood in the slot then stays.
engine::Ptr<engine::Texture> CrownModelShow::SetModel(int32_t modelId, int32_t slotIndex, int32_t slotCount) {
    RigState& rig = SharedRigState();
    LoadParents(slotCount);
    // RemoveModel switches the root off, so it has to come back on here.
    if (rig.root) rig.root->SetActive(true);
    if (!IsValidSlot(rig.slots, slotIndex)) return nullptr;
    RigState::Slot& slot = rig.slots[static_cast<size_t>(slotIndex)];
    const ConfigRow row = ConfigManager::Instance().Common().GetModelConfig(modelId);
    if (!row) log::Info("no model : {0}", modelId);
    engine::SceneObject* model =
        row && slot.anchor ? ShownModel::MakeFromTemplateOrLog(ShownModel::GetTemplatePath(row)) : nullptr;
    if (!model) return nullptr;
    slot.model.ReplaceModel(model, *slot.anchor);
    slot.model.Play(row->Get<std::string>("san_idle"));
    return slot.picture;
}

// Slots and pictures stay, so the next SetModel can use them again.
void CrownModelShow::RemoveModel() {
    for (RigState::Slot& slot : SharedRigState().slots) slot.model.DestroyModel();
    if (SharedRigState().root) SharedRigState().root->SetActive(false);
}

// --- All models in one picture

struct SecrectTreasure::RigState {
    engine::Ref<engine::SceneObject> root;
    // Both lists run by slot index and are filled together.
    Objects anchors, models;
    std::map<int32_t, int32_t> ids;  // the model in each slot
    int32_t userCount = 0;
};

SecrectTreasure::RigState& SecrectTreasure::SharedRigState() { return engine::Shared<RigState>(); }
engine::Ref<engine::SceneObject>& SecrectTreasure::CameraObj() { return SharedRigState().root; }
SecrectTreasure::Objects& SecrectTreasure::modelParentList() { return SharedRigState().anchors; }
SecrectTreasure::Objects& SecrectTreasure::RoleModelList() { return SharedRigState().models; }

void SecrectTreasure::Describe(engine::Type<SecrectTreasure>& type) {
    using Treasure = SecrectTreasure;
    type.Base<engine::Component>()
        .Fields<&Treasure::modelParentPath, &Treasure::mStandActionName>()
        .ScriptOnlyFields<&Treasure::modelParent>()
        .StaticField<&Treasure::CameraObj>("CameraObj")
        .StaticField<&Treasure::modelParentList>("modelParentList")
        .StaticField<&Treasure::RoleModelList>("RoleModelList")
        .Statics<&Treasure::LoadParent>()
        .Methods<&Treasure::SetModel, &Treasure::RemoveModel, &Treasure::SetMagicKeyModelY,
                 &Treasure::ShowSkillActionAnimation, &Treasure::SetWeapon, &Treasure::ShowWeapon, &Treasure::SetWing,
                 &Treasure::OnDragEvent>();
}

// While a rig exists, another template path has no effect.
void SecrectTreasure::LoadParent(const std::string& templatePath) {
    constexpr int32_t slotCount = 4;
    RigState& rig = SharedRigState();
    if (rig.root) return;
    rig.root = ShownModel::MakePreviewRig(templatePath);
    rig.anchors.clear();
    rig.models.clear();
    rig.ids.clear();
    for (int32_t i = 1; rig.root && i <= slotCount; ++i) {
        // Index 0 is modelParent1 and index 3 is modelParent4. An anchor that isn't found still
        // takes its place in the list, so the later indices don't shift.
        rig.anchors.push_back(ShownModel::FindObjectBelow(*rig.root, "modelParent" + std::to_string(i)));
        rig.models.push_back(nullptr);
    }
}

void SecrectTreasure::SetModel(int32_t modelId, int32_t slotIndex) {
    LoadParent(modelParentPath);
    RigState& rig = SharedRigState();
    if (!IsValidSlot(rig.anchors, slotIndex) || !IsValidSlot(rig.models, slotIndex))
        return;  // scripts can change both lists
    const auto slot = static_cast<size_t>(slotIndex);
    // Starts afresh from what stands in the chosen slot, so that weapons and wings of the slot
    // chosen before aren't carried over.
    mRoleModel = {};
    mRoleModel.body = rig.models[slot];
    modelParent = rig.anchors[slot];
    // The id alone isn't enough: after RemoveModel it is still in the map, but the body is gone,
    // so the same model is loaded again.
    if (!modelParent || (rig.ids[slotIndex] == modelId && mRoleModel.body)) return;
    const ConfigRow row = ShownModel::FindModelRowOrLog(modelId);
    engine::SceneObject* model = row ? ShownModel::MakeFromTemplateOrLog(ShownModel::GetTemplatePath(row)) : nullptr;
    if (!model) return;
    mRoleModel.ReplaceModel(model, modelParent->GetTransform());
    modelParent->GetTransform().SetLocalScale({1, 1, 1});
    // Written back to the shared list, where scripts find it and the next SetModel recognises it.
    rig.models[slot] = model;
    rig.ids[slotIndex] = modelId;
    // A name given beforehand wins over the one in the row.
    if (mStandActionName.empty()) mStandActionName = row->Get<std::string>("san_idle");
    mRoleModel.Play(mStandActionName);
}

void SecrectTreasure::RemoveModel(int32_t slotIndex) {
    auto& models = SharedRigState().models;
    if (!IsValidSlot(models, slotIndex)) return;
    ShownModel::DestroyAndClear(models[static_cast<size_t>(slotIndex)]);
    // From here on weapon, wing, height and drag calls do nothing until SetModel chooses a slot
    // again.
    mRoleModel = {};
}

void SecrectTreasure::SetMagicKeyModelY(float y) {
    // Sets the height rather than adding to it: 0.5 given twice leaves the model at 0.5, with x
    // and z at 0.
    if (mRoleModel.body) mRoleModel.body->GetTransform().SetLocalPosition({0, y, 0});
}

void SecrectTreasure::ShowSkillActionAnimation(const std::string& clip) { mRoleModel.PlayThenStand(clip); }

void SecrectTreasure::OnFrame() {
    // Passed on every frame, because SetModel resets mRoleModel and scripts can change the name at
    // any time.
    mRoleModel.standAction = mStandActionName;
    mRoleModel.OnFrame();
}

void SecrectTreasure::SetWeapon(int32_t fashionWeapon, int32_t honourWeapon, int32_t shenbing, int32_t weapon,
                                int32_t job) {
    // The profession also decides whether one weapon or a pair is shown.
    ShowWeapon(WornModels::GetWeaponModelID(fashionWeapon, honourWeapon, shenbing, weapon, job),
               job == dualBladeProfession);
}

void SecrectTreasure::ShowWeapon(int32_t modelId, bool isPaired) {
    mRoleModel.leftWeapon = mRoleModel.rightWeapon = nullptr;
    if (mRoleModel.body) mRoleModel.ReplaceWeapon(modelId, isPaired);
}

void SecrectTreasure::SetWing(int32_t itemId) {
    mRoleModel.wing = nullptr;
    if (mRoleModel.body)
        mRoleModel.ReplaceWings(ShownModel::MakeModel(ConfigManager::Instance().BagItem().GetWingModelID(itemId)));
}

void SecrectTreasure::OnDragEvent(engine::SceneObject*, engine::PointerEvent* event) {
    if (mRoleModel.body) ShownModel::RotateByDrag(mRoleModel.body->GetTransform(), event, 6);
}

void SecrectTreasure::OnCreated() { ++SharedRigState().userCount; }

void SecrectTreasure::OnDestroyed() {
    RigState& rig = SharedRigState();
    // The ids may stay, since LoadParent clears them before it fills a new rig.
    if (--rig.userCount > 0) return;
    ShownModel::DestroyAndClear(rig.root);
    rig.anchors.clear();
    rig.models.clear();
}

}  // namespace QEND

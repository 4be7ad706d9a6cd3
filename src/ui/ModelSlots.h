// Components that show several models in a panel, each in a slot of its own, for scripts. All components of one class
// share a rig of cameras and models; the last of them destroys it.
#pragma once

#include "ui/ShownModel.h"

namespace QEND {

// Shows each model with a camera and a picture of its own.
class CrownModelShow : public engine::Component {
public:
    static void Describe(engine::Type<CrownModelShow>& type);

    std::string mModelParentPath;  // the rig's template

    // Makes `slotCount` slots ready, 32 at most. Slots that exist already stay as they are.
    void LoadParents(int32_t slotCount);
    // Shows the model `modelId` in a slot and returns the slot's picture; null if there is nothing to show.
    engine::Ptr<engine::Texture> SetModel(int32_t modelId, int32_t slotIndex, int32_t slotCount);
    void RemoveModel();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    struct RigState;
    static RigState& SharedRigState();
};

// Shows up to four models in one picture.
class SecrectTreasure : public engine::Component {
public:
    using Objects = std::vector<engine::Ref<engine::SceneObject>>;

    static void Describe(engine::Type<SecrectTreasure>& type);

    static void LoadParent(const std::string& templatePath);
    static engine::Ref<engine::SceneObject>& CameraObj();
    static Objects& modelParentList();
    static Objects& RoleModelList();

    std::string modelParentPath;
    engine::Ref<engine::SceneObject> modelParent;  // the anchor of the slot that SetModel() set last
    std::string mStandActionName;                  // of all models; empty: SetModel() takes that of the first one

    // Shows a model in a slot. The other functions then work on this model.
    void SetModel(int32_t modelId, int32_t slotIndex);
    void RemoveModel(int32_t slotIndex);
    void SetMagicKeyModelY(float y);
    void ShowSkillActionAnimation(const std::string& clip);
    void SetWeapon(int32_t fashionWeapon, int32_t honourWeapon, int32_t shenbing, int32_t weapon, int32_t job);
    // Adds a weapon to those that the model has already.
    void ShowWeapon(int32_t modelId, bool isPaired);
    // Adds wings to those that the model has already.
    void SetWing(int32_t itemId);
    void OnDragEvent(engine::SceneObject* go, engine::PointerEvent* event);

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    struct RigState;
    static RigState& SharedRigState();

    ShownModel mRoleModel;
};

}  // namespace QEND

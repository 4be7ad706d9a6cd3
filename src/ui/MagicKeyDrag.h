// Models on an image of a panel, turned by the finger: one of any row of the model table (a magic key, a mount, a
// role), a role for choosing, several in slots. Each has a rig below the panel manager's 3D root: its template holds a
// camera that draws into a texture, and the anchor "modelParent".
#pragma once

#include <map>

#include "engine/ui/PointerHandlers.h"
#include "res/LoadedCallback.h"
#include "ui/ShownModel.h"

namespace QEND {

class MagicKeyDrag : public engine::Component {
public:
    using Done = engine::Callback<void()>;

    static void Describe(engine::Type<MagicKeyDrag>& type);

    // Models made ahead: the first who shows one takes it.
    static void AddCache(int32_t mid);
    static void RemoveCache(int32_t mid);
    static void LoadWeapon(engine::Transform* mainBody, int32_t id, bool bDoubleWeapon);

    std::string modelParentPath;  // the rig's template
    engine::Ref<engine::SceneObject> CameraObj, modelParent, mObjPfx;
    engine::Camera* mCarmera() const { return CameraObj ? ShownModel::CameraOf(*CameraObj) : nullptr; }
    std::string mStandActionName() const { return m_model.standAction; }
    void SetmStandActionName(const std::string& name) { m_model.standAction = name; }
    int32_t preCreatureDisplayId = 0;  // what stands there

    void LoadParent(const LoadedCallback& onLoaded);
    void SetModel(int32_t CreatureDisplayId, float scale, const Done& call) {
        SetModelEx(CreatureDisplayId, scale, {}, {}, "", call);
    }
    void SetModel(int32_t CreatureDisplayId, const std::string& path, float scale, const Done& call);
    // With the main player's weapon in its hands.
    void SetModel(int32_t id, bool isShowWeapon, float scale, const Done& call);
    void SetModelEx(int32_t CreatureDisplayId, float scale, const engine::Vec3& offset, const engine::Vec3& dir,
                    const std::string& path, const Done& call);
    void RemoveModel();

    // The anchor's pose: as the model's row has it, or another.
    void SetCfgPosition();
    void SetFixedCfgPosition(float x, float y, float z, float rotateX, float rotateY, float rotateZ);
    void SetMagicKeyModelY(float y);

    void PlayAni(const std::string& name) { m_model.PlayOnce(name); }
    void ShowSkillActionAnimation(const std::string& actionName) { m_model.PlayOnce(actionName); }
    void SetWeapon(int32_t fashionWeapon, int32_t honourWeapon, int32_t shenbing, int32_t weapon, int32_t job);
    void ShowWeapon(int32_t id, bool bDoubleWeapon);
    void SetWing(int32_t id);
    void SetWingModleId(int32_t mid);
    void HideModelTran(const std::string& objName);
    // An effect on the model, by its template. It stays until DestroyPfx.
    engine::SceneObject* AddPfx(const std::string& strPfxName);
    void AddPfxAsync(const std::string& strPfxName) { AddPfx(strPfxName); }
    void DestroyPfx();
    // Whether the anchor's own animation runs.
    void SetNCAni(bool bAni);
    void OnDragEvent(engine::SceneObject* go, engine::PointerEvent* event);
    void DelayHide();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    ShownModel m_model;
    ConfigRow mModelCfg;
    std::string m_path;  // lying weapons turn about another axis
    int32_t depth = 0;   // its place among the rigs
};

// A role, which shows its skills one after another when it is touched.
class RoleDrag : public engine::Component {
public:
    static void Describe(engine::Type<RoleDrag>& type);

    std::string modelParentPath;
    engine::Ref<engine::SceneObject> CameraObj, modelParent;

    void SetModel(int32_t CreatureDisplayId);
    void LoadParent();
    bool findAction(const std::string& actionName) const;
    void OnDragEvent(engine::SceneObject* go, engine::PointerEvent* event);
    void OnClickEvent(engine::SceneObject* go);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    ShownModel m_model;
    int32_t preCreatureDisplayId = 0;
    size_t actionNameIndex = 0;
    double m_lastActionOverTime = 0;
};

// The same for a model that stands on the stage of the roles already; its platform turns along.
class RoleSelectDrag : public engine::Component, public engine::ClickHandler, public engine::DragHandler {
public:
    static void Describe(engine::Type<RoleSelectDrag>& type);

    void SetModel(engine::SceneObject* modelObj);
    void OnDrag(engine::PointerEvent& event) override;
    void OnPointerClick(engine::PointerEvent& event) override;
    void OnFirstFrame() override;

private:
    ShownModel m_model;
    engine::Ref<engine::SceneObject> mPlatformObj;
    double mLastClickTime = -100;
    size_t animationIndex = 0;
};

// Several at once, each with a camera and a texture of its own. The rig is one for all who use it.
class CrownModelShow : public engine::Component {
public:
    static void Describe(engine::Type<CrownModelShow>& type);

    std::string mModelParentPath;

    void LoadParents(int32_t max);
    // The slot's picture; none when there is nothing to show.
    engine::Ptr<engine::Texture> SetModel(int32_t id, int32_t index, int32_t max);
    void RemoveModel();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    struct Rig;
    static Rig& Shared();
};

// Four in one picture.
class SecrectTreasure : public engine::Component {
public:
    static void Describe(engine::Type<SecrectTreasure>& type);

    static void LoadParent(const std::string& modelpath);
    static engine::Ref<engine::SceneObject>& CameraObj();
    std::string modelParentPath;
    std::string mStandActionName;

    // It becomes the one that the others work on.
    void SetModel(int32_t CreatureDisplayId, int32_t index);
    void RemoveModel(int32_t index);
    void SetMagicKeyModelY(float y);
    void ShowSkillActionAnimation(const std::string& actionName);
    void SetWeapon(int32_t fashionWeapon, int32_t honourWeapon, int32_t shenbing, int32_t weapon, int32_t job);
    void ShowWeapon(int32_t id, bool bDoubleWeapon);
    void SetWing(int32_t id);
    void OnDragEvent(engine::SceneObject* go, engine::PointerEvent* event);
    void OnDestroyed() override;

private:
    struct Rig;
    static Rig& Shared();
    ShownModel* Model() const;

    int32_t m_slot = -1;
};

}  // namespace QEND

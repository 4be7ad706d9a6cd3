// A model on an image of a panel, turned by the finger: that of any row of the model table, such as a magic key, a
// mount, a role. Its rig hangs below the panel manager's 3D root: the template holds a camera that draws into a
// texture, and the anchor "modelParent". Models load in the background; the one asked for last is shown.
#pragma once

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
    // Into the hands of any body, beside what they hold.
    static void LoadWeapon(engine::Transform* mainBody, int32_t id, bool bDoubleWeapon);

    std::string modelParentPath;  // the rig's template
    engine::Ref<engine::SceneObject> CameraObj, modelParent, mObjPfx;
    engine::Ref<engine::Camera> mCarmera;
    std::string mStandActionName() const { return mRoleModel.standAction; }
    void SetmStandActionName(const std::string& name) { mRoleModel.standAction = name; }
    int32_t preCreatureDisplayId = 0;  // what stands there

    void LoadParent(const LoadedCallback& onLoaded);
    // `call` comes when the model stands there: not when it cannot be had, or another one was asked for meanwhile.
    void SetModel(int32_t CreatureDisplayId, float scale, const Done& call) {
        SetModelEx(CreatureDisplayId, scale, {}, {}, "", call);
    }
    void SetModel(int32_t CreatureDisplayId, const std::string& path, float scale, const Done& call);
    // With the main player's weapon in its hands. Nothing happens when `isShowWeapon` is false.
    void SetModel(int32_t id, bool isShowWeapon, float scale, const Done& call);
    // The anchor's pose is that of the model's row, whatever the scale.
    void SetModelEx(int32_t CreatureDisplayId, float scale, const engine::Vec3& offset, const engine::Vec3& dir,
                    const std::string& path, const Done& call);
    void RemoveModel();

    // The anchor's pose: as the model's row has it, or another.
    void SetCfgPosition();
    void SetFixedCfgPosition(float x, float y, float z, float rotateX, float rotateY, float rotateZ);
    void SetMagicKeyModelY(float y);

    void PlayAni(const std::string& name) { mRoleModel.PlayOnce(name); }
    void ShowSkillActionAnimation(const std::string& actionName) { mRoleModel.PlayAndReturn(actionName); }
    void SetWeapon(int32_t fashionWeapon, int32_t honourWeapon, int32_t shenbing, int32_t weapon, int32_t job);
    void ShowWeapon(int32_t id, bool bDoubleWeapon);
    void SetWing(int32_t id);
    void SetWingModleId(int32_t mid);
    void HideModelTran(const std::string& objName);
    // An effect on the model, by its template. It stays until DestroyPfx, which also ends those that still load.
    engine::SceneObject* AddPfx(const std::string& strPfxName);
    void AddPfxAsync(const std::string& strPfxName);
    void DestroyPfx();
    // Whether the anchor's own animation runs.
    void SetNCAni(bool bAni);
    void OnDragEvent(engine::SceneObject* go, engine::PointerEvent* event);
    void DelayHide();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override { mRoleModel.OnFrame(); }
    void OnDestroyed() override;

private:
    struct Request {
        int32_t id;
        engine::Vec3 offset, dir;
        std::string path;
        Done call;
        bool withOwnWeapon;
    };
    void MakeRig();
    void Show(const Request& request);
    void createModel(const Request& request);
    void initModel(const Request& request, engine::SceneObject& model);
    void Stand(const Request& request);
    bool CanTake(const std::string& effect) const;
    engine::SceneObject* Attach(const std::string& effect, engine::SceneObject* made);

    ShownModel mRoleModel;
    ConfigRow mModelCfg;     // of the last request
    std::string m_path;      // lying weapons turn about another axis
    int32_t depth = 0;       // its place among the rigs
    bool mShow = false;      // something is to be seen, now or soon
    uint32_t m_request = 0;  // the last one's number
    uint32_t m_effects = 0;  // how often they have been taken away
    LatestLoad m_load;
};

}  // namespace QEND

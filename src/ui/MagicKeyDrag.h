// Shows a model on an image of a panel, and turns it under the finger: any row of the model table, such as a magic key,
// a mount or a role. Its rig hangs below the panel manager's 3D root; the rig's template has a camera that draws into a
// texture, and the anchor "modelParent". Models load in the background; the one that was asked for last is shown.
#pragma once

#include "res/LoadedCallback.h"
#include "ui/ShownModel.h"

namespace QEND {

class MagicKeyDrag : public engine::Component {
public:
    using DoneCallback = engine::Callback<void()>;

    static void Describe(engine::Type<MagicKeyDrag>& type);

    // Loads the model `modelId` ahead, hidden. The first MagicKeyDrag that shows this model takes it.
    static void AddCache(int32_t modelId);
    static void RemoveCache(int32_t modelId);
    // Puts a weapon into the hands of any body, beside what they hold.
    static void LoadWeapon(engine::Transform* body, int32_t modelId, bool isPaired);

    std::string modelParentPath;  // the rig's template
    engine::Ref<engine::SceneObject> CameraObj, modelParent, mObjPfx;
    engine::Ref<engine::Camera> mCarmera;
    std::string mStandActionName() const { return mRoleModel.standAction; }
    void SetmStandActionName(const std::string& name) { mRoleModel.standAction = name; }
    int32_t preCreatureDisplayId = 0;  // the model that is shown; 0: none

    void LoadParent(const LoadedCallback& onLoaded);
    // `onShown` comes when the model is shown. It doesn't come if the model can't be loaded, or another one was asked
    // for meanwhile. `scale` has no effect.
    void SetModel(int32_t modelId, float scale, const DoneCallback& onShown) {
        SetModelEx(modelId, scale, {}, {}, "", onShown);
    }
    void SetModel(int32_t modelId, const std::string& templatePath, float scale, const DoneCallback& onShown);
    // Shows a model with the main player's weapon in its hands. Does nothing when `showsWeapon` is false.
    void SetModel(int32_t modelId, bool showsWeapon, float scale, const DoneCallback& onShown);
    // `offset` and `angles` are the model's place and angles below the anchor, whose own pose comes from the model's
    // row.
    void SetModelEx(int32_t modelId, float scale, const engine::Vec3& offset, const engine::Vec3& angles,
                    const std::string& templatePath, const DoneCallback& onShown);
    void RemoveModel();

    // SetCfgPosition gives the anchor the pose that the model's row has, SetFixedCfgPosition another one.
    void SetCfgPosition();
    void SetFixedCfgPosition(float x, float y, float z, float rotateX, float rotateY, float rotateZ);
    void SetMagicKeyModelY(float y);

    void PlayAni(const std::string& clip) { mRoleModel.CrossFadeThenStand(clip); }
    void ShowSkillActionAnimation(const std::string& clip) { mRoleModel.PlayThenStand(clip); }
    void SetWeapon(int32_t fashionWeapon, int32_t honourWeapon, int32_t shenbing, int32_t weapon, int32_t job);
    void ShowWeapon(int32_t modelId, bool isPaired);
    void SetWing(int32_t itemId);
    void SetWingModleId(int32_t modelId);
    void HideModelTran(const std::string& partPath);
    // Adds an effect to the model, by the path of its template. It stays until DestroyPfx, which also cancels effects
    // that are still loading.
    engine::SceneObject* AddPfx(const std::string& effectPath);
    void AddPfxAsync(const std::string& effectPath);
    void DestroyPfx();
    // Switches the anchor's own animation on or off.
    void SetNCAni(bool isOn);
    void OnDragEvent(engine::SceneObject* go, engine::PointerEvent* event);
    void DelayHide();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override { mRoleModel.OnFrame(); }
    void OnDestroyed() override;

private:
    struct Request {
        int32_t modelId;
        engine::Vec3 offset, dir;
        std::string path;
        DoneCallback call;
        bool withPlayersWeapon;
    };
    void MakeRig();
    void LoadAndShow(const Request& request);
    void createModel(const Request& request);
    void initModel(const Request& request, engine::SceneObject& model);
    void HandleModelShown(const Request& request);
    bool ShouldAttachEffect(const std::string& effectPath) const;
    void AttachEffect(const std::string& effectPath, engine::SceneObject& effect);

    ShownModel mRoleModel;
    ConfigRow mModelCfg;  // the model's row in the last request
    std::string m_path;  // the path of the model's template; it tells which weapons lie, and so turn about another axis
    int32_t depth = 0;   // the height of the rig below the 3D root; 0: none yet
    bool mShow = false;  // a model is shown or still loads
    uint32_t m_request = 0;         // the number of the last request
    uint32_t m_effectRemovals = 0;  // how often the effects have been removed
    LatestTemplateLoad m_load;
};

}  // namespace QEND

// Live pictures of people and mounts in panels: the player as he is dressed, somebody he inspects, whom he talks to,
// his mount, his team. Each has one rig, far from the world and from the others, with a camera that draws into a
// texture; scripts show and hide it, images of panels turn what stands there. A hidden rig draws nothing.
#pragma once

#include <array>

#include "core/EventMgr.h"
#include "engine/object/Component.h"
#include "ui/ShownModel.h"

namespace QEND {

struct MsgData_sTeamRole;

// What the rigs have in common. T names its template (PrefabPath), its place, whether it stays from scene to scene, and
// whether it forgets how it was turned when it was hidden.
template <class T>
class PreviewRig : public engine::Component {
public:
    static engine::Ref<T>& CurModeShow() { return engine::Shared<Current>().rig; }
    static void SetCurModeShow(const engine::Ref<T>& rig) { CurModeShow() = rig; }
    // The next rig is made from it.
    static std::string GetPrefabPath() { return engine::Shared<Current>().path; }
    static void SetPrefabPath(const std::string& path) { engine::Shared<Current>().path = path; }

    // There it is, turned back; none without a template.
    static T* ShowRig() {
        auto& rig = CurModeShow();
        if (!rig) {
            engine::SceneObject* made = ShownModel::MakeFrom(GetPrefabPath());
            rig = made ? made->GetComponent<T>() : nullptr;
            if (!rig) return nullptr;
            made->GetTransform().SetPosition(T::place);
            made->GetTransform().SetLocalScale({1, 1, 1});
            if (T::stays) made->SurviveSceneLoads();
            if (rig->ModelParent) engine::Shared<Current>().turn = rig->ModelParent->Rotation();
        }
        if (T::turnsBack && !rig->Owner().ActiveSelf() && rig->ModelParent)
            rig->ModelParent->SetRotation(engine::Shared<Current>().turn);
        rig->Owner().SetActive(true);
        return &*rig;
    }
    static void HideRig() {
        if (auto& rig = CurModeShow()) rig->Owner().SetActive(false);
    }
    static T* Shown() {
        auto& rig = CurModeShow();
        return rig && rig->Owner().ActiveInHierarchy() ? &*rig : nullptr;
    }
    // By angles about its own axes.
    static void Rotate(const engine::Vec3& angles) {
        const T* rig = Shown();
        if (rig && rig->ModelParent)
            rig->ModelParent->SetLocalRotation(rig->ModelParent->LocalRotation() * engine::FromEuler(angles));
    }

    engine::Ref<engine::Transform> ModelParent;  // the turntable

private:
    struct Current {
        std::string path = T::PrefabPath;
        engine::Ref<T> rig;
        engine::Quat turn;  // as the template has it
    };
};

// Follows what the player puts on while it shows, but for what he cannot wear in another shape. All its parts load in
// the background; each place of the body shows what was asked for last.
class PlayerModelShowInfo : public PreviewRig<PlayerModelShowInfo> {
public:
    static constexpr const char* PrefabPath = "UI/Prefabs/RoleInfo/FirstRes/PlayerModelShowInfo";
    static constexpr engine::Vec3 place{0, -1000, 0};
    static constexpr bool stays = false, turnsBack = true;

    static void Describe(engine::Type<PlayerModelShowInfo>& type);

    engine::Ref<engine::Transform> CameraT;
    engine::Ref<engine::Camera> mCarmera;

    // The camera stands there.
    static void ShowPlayerModel(float x, float y, float z, float rx, float ry, float rz, int32_t type);
    static void SetCameraPosition(float x, float y, float z);
    static void SetCameraRotation(float x, float y, float z);
    static void HideModel();
    static void PlayAnimation(const std::string& name);
    static void ShowSkill(int32_t id);
    static void AddSkillEffect(const ConfigRow& actioncfg);
    // A formation around his feet.
    static void HangZhenFa(int32_t id);
    static void HideZhenFa(int32_t id);
    // To try something on: 1 the weapon, 2 the clothes, 3 the wings.
    static void TryFashion(int32_t id);
    static void TryGod(int32_t part, int32_t modelid);
    static void CancelTryFashion(int32_t part);

    void ShowModel(float x, float y, float z, float rx, float ry, float rz);
    void ChangeClothes(int32_t id);
    void ChangeWeapon(int32_t id);
    void ChangeWing(int32_t id);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    // A place of the body: the model there, and the one asked for last, which may still load.
    struct Part {
        int32_t shown = 0, asked = 0;
        LatestLoad load;
    };
    using Install = void (PlayerModelShowInfo::*)(engine::SceneObject* model);
    void Ask(Part& part, int32_t id, const char* warning, Install install);
    void PutOn(engine::SceneObject* clothes);
    void TakeUp(engine::SceneObject* weapon);
    void Hang(engine::SceneObject* wings);

    void Try(int32_t part, int32_t model);
    void OnBagChange(GameEvent ge, EventParameter* parameter);
    void OnLookChange(GameEvent ge, EventParameter* parameter);
    void OnMorphEnd(GameEvent ge, EventParameter* parameter);
    void ShowFormation();
    void ReturnEffect();

    ShownModel mPlayerObject;
    Part mCurClothesID, mCurWeaponID, mCurWing;
    std::array<int32_t, 4> m_own{};  // what he wears himself, by the numbers of the parts
    int32_t m_afterMorph = 0;        // the clothes that wait for his own shape
    int32_t m_formation = 0;         // wished for
    int32_t _ui_show_sen = 0;        // the model that is loaded
    engine::Ref<engine::SceneObject> _objZhenFa, SkillEffect;
    LatestLoad m_formationLoad;
};

class OtherPlayerModelShow : public PreviewRig<OtherPlayerModelShow> {
public:
    static constexpr const char* PrefabPath = "UI/Prefabs/RoleInfo/OtherPlayerModelShow";
    static constexpr engine::Vec3 place{0, -2000, 0};
    static constexpr bool stays = true, turnsBack = true;

    static void Describe(engine::Type<OtherPlayerModelShow>& type);

    static void ShowOtherPlayerModel();
    static void HideModel() { HideRig(); }
    void ShowModel();

private:
    ShownModel mPlayerObject;
};

class NpcCameraShow : public PreviewRig<NpcCameraShow> {
public:
    static constexpr const char* PrefabPath = "UI/Prefabs/NPC/NpcTkCamera";
    static constexpr engine::Vec3 place{0, -3000, 0};
    static constexpr bool stays = true, turnsBack = true;

    static void Describe(engine::Type<NpcCameraShow>& type);

    static void ShowModel(const std::string& path);
    static void DestroyNpcCamera();
    void Show(const std::string& path);

private:
    ShownModel mPlayerObject;
};

class RideModelShow : public PreviewRig<RideModelShow> {
public:
    static constexpr const char* PrefabPath = "UI/Prefabs/Ride/FirstRes/RideModelShow";
    static constexpr engine::Vec3 place{0, -4000, 0};
    static constexpr bool stays = true, turnsBack = false;

    static void Describe(engine::Type<RideModelShow>& type);

    std::string mStandActionName = "stand", mIdleActionName = "idle", mEnterActionName = "enter001";

    static void ShowRideModel(int32_t skin);
    static void HideRideModel() { HideRig(); }
    static void ShowEnterAnimation();
    static void ShowHorseActionAnimation();
    void ShowModel(int32_t skin);
    void SetCfgPosition();
    engine::SceneObject* GetHorseModel() const { return mRide.body.Get(); }
    engine::Ref<engine::Camera> mCarmera;

    void OnCreated() override;
    void OnFrame() override;

private:
    ShownModel mRide;
    int32_t mCurID = 0;
    std::string m_path;  // of its template
};

// One place of the team.
class TeamMemberModelShow : public engine::Component {
public:
    static void Describe(engine::Type<TeamMemberModelShow>& type);

    engine::Ref<engine::Transform> ModelParent;

    void Init(const engine::Ptr<MsgData_sTeamRole>& role);
    void ShowDress(int32_t dress);
    void ShowWeapon(int32_t weapon, int32_t prof);
    void ShowWing(int32_t wing);

private:
    ShownModel mPlayerObject;
    int32_t m_CurDress = 0, mCurWeaponID = 0, mCurWing = 0;
};

class TeamModelShow : public PreviewRig<TeamModelShow> {
public:
    static constexpr const char* PrefabPath = "UI/Prefabs/Team/TeamModelShow";
    static constexpr engine::Vec3 place{0, -5000, 0};
    static constexpr bool stays = false, turnsBack = false;

    static void Describe(engine::Type<TeamModelShow>& type);

    std::vector<engine::Ref<TeamMemberModelShow>> TeamMembers;

    static void ShowTeamModel();
    static void HideTeamModel() { HideRig(); }
    // One of them.
    static void Rotate(int32_t index, const engine::Vec3& angles);
    void Refresh();
};

// --- On the images that show them

// Shows the picture of a rig on the image of its object, whenever the rig comes.
class RigImage : public engine::Component {
public:
    void OnEnabled() override;
    void OnFrame() override;
    // The panel's script may make the rig right after it opens.
    void DelaySetRaw();

protected:
    virtual engine::Camera* Source() const = 0;

private:
    engine::Ptr<engine::Texture> m_shown;  // of the rig
};

class PlayerModelDragInfo : public RigImage {
public:
    static void Describe(engine::Type<PlayerModelDragInfo>& type);
    bool IsOther = false;  // for authors

    void OnCreated() override;
    void OnDrag(engine::SceneObject* object, engine::PointerEvent* event);

protected:
    engine::Camera* Source() const override;
};

class PlayerModelDrag : public engine::Component {
public:
    static void Describe(engine::Type<PlayerModelDrag>& type);
    bool IsOther = false;  // it turns whom the player inspects

    void OnCreated() override;
    void OnDrag(engine::SceneObject* object, engine::PointerEvent* event);
};

class RideModelDrag : public RigImage {
public:
    static void Describe(engine::Type<RideModelDrag>& type);

    void OnCreated() override;
    void OnDrag(engine::SceneObject* object, engine::PointerEvent* event);
    void OnClick(engine::SceneObject*) { RideModelShow::ShowHorseActionAnimation(); }

protected:
    engine::Camera* Source() const override;
};

class TeamModelDrag : public engine::Component {
public:
    static void Describe(engine::Type<TeamModelDrag>& type);
    int32_t Index = 0;

    void OnCreated() override;
    void OnDrag(engine::SceneObject* object, engine::PointerEvent* event);
};

}  // namespace QEND

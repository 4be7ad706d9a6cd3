// The player as he is dressed, in the panel of his role and others.
#pragma once

#include <array>

#include "core/EventMgr.h"
#include "ui/PreviewRig.h"

namespace QEND {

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

}  // namespace QEND

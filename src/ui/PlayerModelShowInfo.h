// Shows the player as he is dressed, in the panel of his role and others.
#pragma once

#include <array>

#include "core/EventMgr.h"
#include "ui/PreviewRig.h"

namespace QEND {

// Follows changes of the player's look while it is shown; new clothes wait while he is transformed. All parts load in
// the background; each part of the body shows the model that was asked for last.
class PlayerModelShowInfo : public PreviewRig<PlayerModelShowInfo> {
public:
    static constexpr const char* PrefabPath = "UI/Prefabs/RoleInfo/FirstRes/PlayerModelShowInfo";
    static constexpr engine::Vec3 rigPosition{0, -1000, 0};
    static constexpr bool survivesSceneLoads = false, resetsRotation = true;

    static void Describe(engine::Type<PlayerModelShowInfo>& type);

    engine::Ref<engine::Transform> CameraT;
    engine::Ref<engine::Camera> mCarmera;

    // Shows the player's model. The six numbers are the place and the angles of the camera in its rig; `type` has no
    // effect.
    static void ShowPlayerModel(float x, float y, float z, float rx, float ry, float rz, int32_t type);
    static void SetCameraPosition(float x, float y, float z);
    static void SetCameraRotation(float x, float y, float z);
    static void HideModel();
    static void PlayAnimation(const std::string& name);
    static void ShowSkill(int32_t skillId);
    static void AddSkillEffect(const ConfigRow& actioncfg);
    // Shows a disc, a row of t_zhenfa, around the player's feet.
    static void HangZhenFa(int32_t discId);
    static void HideZhenFa(int32_t discId);
    // Shows the player with a piece of fashion that he tries on.
    static void TryFashion(int32_t fashionId);
    // Shows the player with another model for a part: 1 is the weapon, 2 the clothes, 3 the wings.
    static void TryGod(int32_t partNumber, int32_t modelid);
    // Shows what the player really wears as this part, which is numbered as for TryGod.
    static void CancelTryFashion(int32_t partNumber);

    void ShowModel(float x, float y, float z, float rx, float ry, float rz);
    void ChangeClothes(int32_t modelId);
    void ChangeWeapon(int32_t modelId);
    void ChangeWing(int32_t modelId);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    // A part of the body: the model that it shows, and the one that was asked for last, which may still load.
    struct Part {
        int32_t shownModelId = 0, requestedModelId = 0;
        LatestTemplateLoad load;
    };
    using ReplaceFunction = void (PlayerModelShowInfo::*)(engine::SceneObject* model);
    void LoadPart(Part& part, int32_t modelId, const char* warningFormat, ReplaceFunction replace);
    void ReplaceBody(engine::SceneObject* clothes);
    void ReplaceWeapon(engine::SceneObject* weapon);
    void ReplaceWings(engine::SceneObject* wings);

    // The parts are numbered as for TryGod. Model 0 takes off the weapon or the wings, but not the clothes.
    void ChangePart(int32_t partNumber, int32_t modelId);
    void OnBagChange(GameEvent ge, EventParameter* parameter);
    void OnLookChange(GameEvent ge, EventParameter* parameter);
    void OnMorphEnd(GameEvent ge, EventParameter* parameter);
    void UpdateDisc();
    void ReturnSkillEffectToPool();

    ShownModel mPlayerObject;
    Part mCurClothesID, mCurWeaponID, mCurWing;
    std::array<int32_t, 4> m_wornModelIds{};  // the models that the player really wears, by the numbers of the parts
    int32_t m_clothesAfterMorph = 0;          // clothes that wait until the player is no longer transformed; 0: none
    int32_t m_discId = 0;                     // the disc that was asked for; 0: none
    int32_t _ui_show_sen = 0;                 // the model of _objZhenFa
    engine::Ref<engine::SceneObject> _objZhenFa, SkillEffect;
    LatestTemplateLoad m_discLoad;
};

}  // namespace QEND

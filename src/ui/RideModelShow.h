// Shows the player's mounts in their panel.
#pragma once

#include "ui/PreviewRig.h"

namespace QEND {

// A rig for one mount at a time. It passes itself to PreviewRig as the template argument, which
// lets the base read the constants below at compile time.
class RideModelShow : public PreviewRig<RideModelShow> {
public:
    static constexpr const char* PrefabPath = "UI/Prefabs/Ride/FirstRes/RideModelShow";
    static constexpr engine::Vec3 rigPosition{0, -4000, 0};
    static constexpr bool survivesSceneLoads = true, resetsRotation = false;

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
    // Stays 0 until a mount has been loaded, and then changes only together with m_path, as the
    // two are compared as a pair.
    int32_t mCurID = 0;
    std::string m_path;  // the template of the shown mount
};

}  // namespace QEND

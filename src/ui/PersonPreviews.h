// Previews of other people in panels: the player whom one inspects, and the character whom one talks to.
#pragma once

#include "ui/PreviewRig.h"

namespace QEND {

class OtherPlayerModelShow : public PreviewRig<OtherPlayerModelShow> {
public:
    static constexpr const char* PrefabPath = "UI/Prefabs/RoleInfo/OtherPlayerModelShow";
    // PlayerModelShowInfo has its rig at -1000, this class at -2000 and NpcCameraShow at -3000, so
    // that rigs shown together don't stand in one another.
    static constexpr engine::Vec3 rigPosition{0, -2000, 0};
    static constexpr bool survivesSceneLoads = true, resetsRotation = true;

    static void Describe(engine::Type<OtherPlayerModelShow>& type);

    static void ShowOtherPlayerModel();
    static void HideModel() { HideRig(); }
    void ShowModel();

private:
    // Holds the body with its weapon and wings. ShowModel empties it before it fills it again.
    ShownModel mPlayerObject;
};

class NpcCameraShow : public PreviewRig<NpcCameraShow> {
public:
    static constexpr const char* PrefabPath = "UI/Prefabs/NPC/NpcTkCamera";
    static constexpr engine::Vec3 rigPosition{0, -3000, 0};
    static constexpr bool survivesSceneLoads = true, resetsRotation = true;

    static void Describe(engine::Type<NpcCameraShow>& type);

    static void ShowModel(const std::string& path);
    // Destroys the rig's object rather than hiding it, and clears CurModeShow.
    static void DestroyNpcCamera();
    void Show(const std::string& path);

private:
    ShownModel mPlayerObject;
};

}  // namespace QEND

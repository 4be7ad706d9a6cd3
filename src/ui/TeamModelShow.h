// Shows the player's team in its panel.
#pragma once

#include "ui/PreviewRig.h"

namespace QEND {

struct MsgData_sTeamRole;

// Shows one member of the team.
class TeamMemberModelShow : public engine::Component {
public:
    static void Describe(engine::Type<TeamMemberModelShow>& type);

    // The model hangs here, and Rotate turns it. If this is null, no body is made, and so no
    // weapon or wings either.
    engine::Ref<engine::Transform> ModelParent;

    // `role` must not be null; it is read without a check.
    void Init(const engine::Ptr<MsgData_sTeamRole>& role);
    void ShowDress(int32_t modelId);
    // `prof` only matters when `modelId` differs from the weapon shown; otherwise the call returns
    // before reading it.
    void ShowWeapon(int32_t modelId, int32_t prof);
    void ShowWing(int32_t modelId);

private:
    ShownModel mPlayerObject;
    // The model numbers last shown, by which repeated calls are skipped.
    int32_t m_CurDress = 0, mCurWeaponID = 0, mCurWing = 0;
};

class TeamModelShow : public PreviewRig<TeamModelShow> {
public:
    static constexpr const char* PrefabPath = "UI/Prefabs/Team/TeamModelShow";
    static constexpr engine::Vec3 rigPosition{0, -5000, 0};
    static constexpr bool survivesSceneLoads = false, resetsRotation = false;

    static void Describe(engine::Type<TeamModelShow>& type);

    // The position in this list is also the position in TeamData's Members and the index for
    // Rotate.
    std::vector<engine::Ref<TeamMemberModelShow>> TeamMembers;

    static void ShowTeamModel();
    static void HideTeamModel() { HideRig(); }
    // Turns the model of one member.
    static void Rotate(int32_t index, const engine::Vec3& angles);
    void Refresh();
};

}  // namespace QEND

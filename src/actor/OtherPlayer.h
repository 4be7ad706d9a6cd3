// The players besides the main one, and what the server presents as players: copies of them, and carts under escort.
#pragma once

#include "actor/PersonObj.h"

namespace QEND {

struct MsgData_sSceneObjectEnterHuman;
struct MsgData_sSceneObjectEnterVirtualPlayer;

class OtherPlayer : public PersonObj {
public:
    static void Describe(engine::Type<OtherPlayer>& type);

    // Reads the attributes from the server's message about the player.
    void InitAttr(const MsgData_sSceneObjectEnterHuman& record);
    void InitEnterHumanAttr(const MsgData_sSceneObjectEnterVirtualPlayer& record);

    // Returns a value of the enum PKStatus (PlayerData.h): a newcomer, red or grey after attacks on others, protected,
    // or nothing of these.
    int32_t PKStatus() const { return mBaseAttr ? mBaseAttr->PKStatus : 0; }
    void ChangePKStatus(int32_t value) override;

    // For scripts, without effect: the server alone steers this player.
    const std::map<int32_t, int32_t>& SkillBindsDict() const { return m_skillBindsDict; }
    bool OnAccelerator() { return false; }
    void UpdateSelectTarget() {}
    void LookAtDir() {}
    void PlayerMove() {}

    // Shows or hides him with everything that he wears, and his pet. Called by ActorDisplayMgr.
    void ShowModel() { SetShown(true); }
    void HideModel() { SetShown(false); }

    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
    void RecycleObj() override;
    void NavigateTo(const engine::Vec3&) override {}
    ActorList ListedAs() const override { return ActorList::Players; }
    float GetColliderRadius() const override { return 0.5f; }
    float GetDeathDuration() const override { return 1; }

protected:
    void SetShownWithShadow(bool shown) override;  // also what he wears, and his pets

private:
    void SetShown(bool shown);

    std::map<int32_t, int32_t> m_skillBindsDict;  // always empty
};

}  // namespace QEND

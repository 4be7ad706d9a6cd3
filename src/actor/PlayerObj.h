// The main player: the one character that the player steers.
#pragma once

#include "actor/ActorObj.h"

namespace QEND {

class PlayerObj : public ActorObj {
public:
    static void Describe(engine::Type<PlayerObj>& type);

    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
    void OnFrame() override;
    float GetColliderRadius() const override;
    ActorList ListedAs() const override { return ActorList::Players; }

    // From now on he is the one whom the stick steers.
    void setMainPlayer(bool isMainPlayer);
    // What the stick does, and its release.
    bool PlayerMoveToDir(const engine::Vec3& dir);
    void PlayerStopMove() { StopMove(true); }
    // He has put on something else.
    void ShowEquipChange();
    // An arrow where he is sent to.
    void ShowMoveArrow(const engine::Vec3& pos) { (void)pos; }

private:
    // Everybody hears of each unit that he has gone.
    void CheckMovePosition();

    engine::Vec3 m_LastMovePosition;
};

}  // namespace QEND

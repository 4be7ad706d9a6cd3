// The cooldowns of a character's skills: those of single skills, which SkillCastMgr keeps, and those that groups of
// skills share. Lengths, and what is left of them, are in milliseconds; beginnings are in seconds of game time.
#pragma once

#include "actor/ActorObj.h"

namespace QEND {

struct ActorObj::ShareCDData {
    static void Describe(engine::Type<ShareCDData>& type);

    int32_t nSkillID = 0;  // the one that was cast
    double fSkillTime = 0;
    int32_t cdTime = 0;
    double MillisecondsLeft() const;  // below 0 once it is over
};

class ActorCooldowns {
public:
    static void Describe(engine::Type<ActorObj>& type);

    float Scale = 1;  // factor for the lengths in the tables

    // The cooldowns of single skills. Only the main player's are known (SkillCastMgr), and every character is given
    // those. IsCooling is also true while the skill's group cools down, and while the server has not yet answered a
    // request for a skill of that group.
    bool IsCooling(int32_t skillID) const;
    float MillisecondsLeft(int32_t skillID) const;
    float StartTime(int32_t skillID) const;
    // Return the length in the skill's row, times `Scale`.
    int32_t ConfiguredMillisecondsOf(int32_t skillID) const;
    int32_t ConfiguredMilliseconds(const ConfigRow& skill) const;
    void NoOpStart(int32_t) {}  // for scripts
    void NoOpClearAll() {}      // for scripts

    // The cooldown that the skills of a group share.
    // Starts the cooldown of the group in the skill's row. Another `serverGroupID` is only logged.
    void StartGroup(int32_t skillID, int32_t serverGroupID, int32_t milliseconds);
    bool IsGroupCooling(int32_t skillID) const;
    float GroupMillisecondsLeft(int32_t skillID) const;
    float GroupStartTime(int32_t skillID) const;
    int32_t LastGroupTotalMilliseconds(const ConfigRow& skill) const;
    void DropEndedGroups();
    // Moves the cooldowns of groups on by a time during which the game was paused.
    void AdvanceGroups(double pausedSeconds);

private:
    // Returns the last cooldown of the skill's group, which may be over; null if there was none.
    const ActorObj::ShareCDData* FindLastGroupCooldown(const ConfigRow& skill) const;

    std::map<int32_t, ActorObj::ShareCDData> m_groups;
};

}  // namespace QEND

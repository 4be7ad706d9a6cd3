// Somebody whom one can talk to. He stands, walks as the server says, or goes his route by himself (NpcMgr).
#pragma once

#include "actor/PersonObj.h"

namespace QEND {

class NpcObj : public PersonObj {
public:
    static void Describe(engine::Type<NpcObj>& type);

    bool m_bWuDi = false;     // for scripts, without effect
    bool m_EditTest = false;  // for scripts, without effect
    bool m_bUseAI = false;    // for scripts, without effect

    // Returns the NPC's row; none if the table doesn't have it.
    const ConfigRow& NPCConfig() const { return m_NPCConfig; }

    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
    void RecycleObj() override;
    ActorList ListedAs() const override { return ActorList::NPCs; }
    // Returns his target for this skill. A skill that is meant for friends drops a target of his own type, and there is
    // none then.
    using PersonObj::GetSelTarget;
    ActorObj* GetSelTarget(int32_t nSkillID);
    float GetColliderRadius() const override { return 0.5f; }

private:
    ConfigRow m_NPCConfig;
};

}  // namespace QEND

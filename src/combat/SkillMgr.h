// Leads every cast and hit to the characters that it concerns: what the player wants to cast, what the server tells of
// others, and what the parts of a skill hit. Runs in fight mode only; reached through CoreEntry::gSkillMgr.
#pragma once

#include "combat/BehitParam.h"
#include "combat/RecordPool.h"
#include "config/ConfigTables.h"
#include "core/GameEvent.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class BaseAttr;
class EventParameter;
struct MsgData_sAddBuffer;
struct MsgData_sAddBufferList;
struct MsgData_sCastBegan;
struct MsgData_sCastEffect;
struct MsgData_sCastEnd;
struct MsgData_sCastMoveEffect;
struct MsgData_sDelBuffer;
struct MsgData_sKnockBack;
struct MsgData_sUpdateBuffer;

class SkillMgr : public engine::Component {
public:
    static void Describe(engine::Type<SkillMgr>& type);

    // For testers: the player hits for a million more; no hit of his or on him takes more than 1; hits show their area.
    bool m_bMiaoGuai = false;
    bool m_bWuShang = false;
    bool m_bShowSkillScope = false;

    void EventFunction(GameEvent ge, EventParameter* parameter);

    // --- Hits

    engine::Ptr<DamageParam> NewDamage(int32_t skillID, ActorObj* attacker, ActorObj* target);
    void OnSkillDamage(const engine::Ptr<DamageParam>& damageParam);
    // Stuns the target for so many seconds, once the blow was seen here and the server has said that it has hit; in an
    // arena fight that this client decides, at once.
    void StunOnConfirmedHit(const ActorObj& caster, const ActorObj& target, int32_t skillID, float seconds);
    void OnBuffDamage(const engine::Ptr<DamageParam>& damageParam, float phyAttackPercent, float magicAttackPercent,
                      float addedValue, int32_t skillAttrib);
    // Returns whether a character of this radius at `dstTransform` stands in the area of an effect. `effectID` is the
    // id of its row in t_effect.
    bool IsSkillDamageRange(int32_t effectID, engine::Transform* srcTransform, engine::Transform* dstTransform,
                            float dstRadius) const;
    static float getElementAdd(BaseAttr*, BaseAttr*) { return 1; }
    static float getElementAdd(int32_t, int32_t) { return 1; }

    // --- Rows that belong to a skill

    // Returns the row with the caster's clip and effects; none for an unknown skill.
    static ConfigRow GetSkillActon(int32_t nSkillID);
    // Returns the row of the skill's effect `nIndex` (1 to 3); none for a skill without an area or a movement.
    static ConfigRow GetSkillEffect(int32_t nSkillID, int32_t nIndex);

    // --- The mark under who is selected

    // Returns the mark for an enemy or a friend; null if it can't be loaded.
    engine::SceneObject* GetSelectTag(bool isEnemy);
    void HideSelectTag();
    // Takes the marks off a body that returns to its pool, where somebody else may get it.
    void DetachSelectTags(const engine::SceneObject& body);
    // Returns the ring under the NPC whom the player talks to; the one under his target is another. Each map makes a
    // new one.
    engine::SceneObject* GetNpcRing();
    engine::Ref<engine::SceneObject> m_beSelectTagFriend;

    void Log() {}  // for scripts

    void OnFirstFrame() override;

private:
    void OnCastRequested(GameEvent ge, EventParameter* parameter);
    void OnShowSkillScope(GameEvent ge, EventParameter* parameter);
    void OnHideSkillScope(GameEvent ge, EventParameter* parameter);
    void OnCastBegan(const MsgData_sCastBegan& msg);
    void OnCastEnd(const MsgData_sCastEnd& msg);
    void OnCastMoveEffect(const MsgData_sCastMoveEffect& msg);
    void OnCastEffect(const MsgData_sCastEffect& msg);
    void OnKnockBack(const MsgData_sKnockBack& msg);
    void OnAddBuff(const MsgData_sAddBuffer& msg);
    void OnUpdateBuff(const MsgData_sUpdateBuffer& msg);
    void OnDelBuff(const MsgData_sDelBuffer& msg);
    void OnAddBuffList(const MsgData_sAddBufferList& msg);

    void OnPlayerHurt(ActorObj& player, ActorObj& attacker);
    // Lets the main player strike back at all who attack him, if he has done nothing for a while. Does nothing if he
    // may not attack `attacker`.
    void StrikeBackIfIdle(ActorObj& attacker);

    // A stunning blow that was seen here, or the server's message about a hit.
    struct HitReport {
        int64_t casterID, targetID;
        int32_t skillID;
        double time;
        float stunSeconds;  // 0 for the server's message
        bool hasHit;
    };
    void StunOnceBothReported(const HitReport& report);
    void ApplyStun(const HitReport& stun);

    // The table of events, each with the method that handles it.
    struct Handler;
    static const Handler handlers[];

    RecordPool<DamageParam> m_damagePool;
    RecordPool<BehitParam> m_hitPool;
    std::vector<HitReport> m_hitReports;  // blows without the server's message, and messages without a blow
    int32_t m_selectType = 0;             // 1 for an enemy, 2 for a friend
    engine::Ref<engine::SceneObject> m_beSelectTagObj;
};

}  // namespace QEND

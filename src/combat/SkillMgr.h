// Leads every cast and hit to the characters that it concerns: what the player wants to cast, what the server tells of
// others, and what the parts of a skill hit. Runs in fight mode only; reached through CoreEntry::gSkillMgr.
#pragma once

#include "combat/BehitParam.h"
#include "combat/RecordStock.h"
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

    // An empty one for this hit, to be filled further and handed over at once.
    engine::Ptr<DamageParam> NewDamage(int32_t skillID, ActorObj* attacker, ActorObj* target);
    void OnSkillDamage(const engine::Ptr<DamageParam>& damageParam);
    // What such a hit brings with it, once the server has told that it was one.
    void Stun(const ActorObj& caster, const ActorObj& target, int32_t skillID, float seconds);
    void OnBuffDamage(const engine::Ptr<DamageParam>& damageParam, float phyAttackPercent, float magicAttackPercent,
                      float addedValue, int32_t skillAttrib);
    // Whether somebody of this radius stands where the effect `skillID` works.
    bool IsSkillDamageRange(int32_t skillID, engine::Transform* srcTransform, engine::Transform* dstTransform,
                            float dstRadius) const;
    static float getElementAdd(BaseAttr*, BaseAttr*) { return 1; }
    static float getElementAdd(int32_t, int32_t) { return 1; }

    // --- What a skill's row leads to

    // How the caster moves and what is seen and heard then; none for an unknown skill.
    static ConfigRow GetSkillActon(int32_t nSkillID);
    // The first, second or third effect of a skill with an area or a movement.
    static ConfigRow GetSkillEffect(int32_t nSkillID, int32_t nIndex);

    // --- The mark under who is selected

    // For an enemy or a friend. None when it cannot be had.
    engine::SceneObject* GetSelectTag(bool att);
    void HideSelectTag();
    // His body goes, and may come back as somebody else's.
    void TakeSelectTagsOff(const engine::SceneObject& body);
    // The one of whom the player talks to, beside that of his target. Each map has its own.
    engine::SceneObject* GetFriendTag();
    engine::Ref<engine::SceneObject> m_beSelectTagFriend;

    void Log() {}  // for scripts

    void OnFirstFrame() override;

private:
    void OnCast(GameEvent ge, EventParameter* parameter);
    void OnShowScope(GameEvent ge, EventParameter* parameter);
    void OnHideScope(GameEvent ge, EventParameter* parameter);
    void OnCastBegan(const MsgData_sCastBegan& msg);
    void OnCastEnd(const MsgData_sCastEnd& msg);
    void OnMoveEffect(const MsgData_sCastMoveEffect& msg);
    void OnCastEffect(const MsgData_sCastEffect& msg);
    void OnKnockBack(const MsgData_sKnockBack& msg);
    void OnAddBuff(const MsgData_sAddBuffer& msg);
    void OnUpdateBuff(const MsgData_sUpdateBuffer& msg);
    void OnDelBuff(const MsgData_sDelBuffer& msg);
    void OnAddBuffList(const MsgData_sAddBufferList& msg);

    void OnPlayerHurt(ActorObj& player, ActorObj& attacker);
    void StrikeBack(ActorObj& attacker);

    // A stunning blow that was seen, or what the server says of a hit.
    struct Outcome {
        int64_t caster, target;
        int32_t skill;
        double at;
        float stuns;  // seconds; 0 for the server's word
        bool hits;
    };
    void Meet(const Outcome& news);
    void CarryOut(const Outcome& stun);

    // By event.
    struct Handler;
    static const Handler handlers[];

    RecordStock<DamageParam> m_damages;
    RecordStock<BehitParam> m_hits;
    std::vector<Outcome> m_outcomes;  // that wait for each other
    int32_t m_selectType = 0;         // 1 for an enemy, 2 for a friend
    engine::Ref<engine::SceneObject> m_beSelectTagObj;
};

}  // namespace QEND

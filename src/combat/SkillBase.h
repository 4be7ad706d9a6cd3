// Carries out one cast of a skill: plays the caster's clip with its sounds and effect, and creates the skill's cells,
// which do the rest. The object comes from the pool of "Skill/SkillBase" and returns to it, however the cast ends.
//
//     prepare stage, if the skill has one -> cast stage -> end
//
// Such an object also shows how far a skill reaches before it is cast, and loads in advance what the skill needs.
#pragma once

#include "combat/ISkillCell.h"
#include "config/ConfigTables.h"
#include "config/SkillDescs.h"
#include "core/GameEvent.h"

namespace QEND {

class Bullet;
class CompositedSkillCell;
class DamageCell;
class EfxAttachActionPool;
class EventParameter;
struct StateParameter;

class SkillBase : public engine::Component {
public:
    // The caster's clip, sounds and effects for a cast, read from the tables. Nothing sets `startTime`, `speed` and
    // `remainEfx`.
    struct SkillPlayParam {
        static void Describe(engine::Type<SkillPlayParam>& type);

        std::string action;  // the caster's clip
        float startTime = 0;
        float speed = 1;
        std::string sound, voice;
        std::string actionEfx;
        std::string remainEfx;
    };

    static void Describe(engine::Type<SkillBase>& type);

    engine::Ref<ActorObj> m_actor;     // who casts it
    engine::Ref<ActorObj> m_hitActor;  // whom it is meant for, if anybody
    int32_t m_skillID = 0;
    ConfigRow m_skillDesc;
    ConfigRow m_skilleffect;  // none for a skill without an area
    float m_speed = 1;
    bool m_bIsAoe = true;               // false: it means its target alone
    bool m_onlyShowSkillScope = false;  // nothing is cast
    bool IsOver = false;
    bool SubSkill = false;             // another skill casts it, and goes on afterwards
    std::vector<int32_t> m_castChain;  // its own id, and those of the skills that led to it
    bool canMove = false;
    bool canBeBroke = true;
    bool ShouldUpdatePositionToCastObj = true;          // it stays with its caster
    float SkillOverTime = 0;                            // seconds from the cast stage to the end
    std::vector<engine::Ref<ActorObj>> m_hitByBullets;  // who has been hit by its projectiles
    engine::Ref<CompositedSkillCell> compositedSkillCell;

    float prepareKeepTime() const { return m_prepareKeepTime; }
    // Returns the caster; null once he has left the world, even if his body belongs to another character by then.
    ActorObj* Caster() const;
    // Returns the number of the present cast. A projectile that outlives its cast notices by it that this object serves
    // another one.
    uint32_t CastNumber() const { return m_castNumber; }
    // Returns the seconds since the cast stage has begun, or since `Init` before that. Cells begin a frame later,
    // however long that lasts.
    float SecondsSinceCast() const;

    // --- The cast

    void Init(ActorObj* attackObj, ActorObj* beHitObj, int32_t skillID, bool onlyShowSkillScope);
    void StartSkill();
    void CastSkill();
    void SkillEnd();
    // Ends the cast because its caster enters another state. Unbreakable skills go on, unless he dies while he prepares
    // one.
    void BreakSkill(const StateParameter& stateParm);
    // Breaks the skill off while it is being prepared: it is not cast.
    void BreakPrepareSkill();
    bool WasPreparationBroken() const { return m_preparationBroken; }
    void SkillIsOver() { IsOver = true; }
    bool CanBreakSkill(const StateParameter&) const { return canBeBroke; }
    bool CanBeBroke() const { return canBeBroke; }
    bool CanMove() const { return canMove; }
    // Always returns false. Between players, a strong hit writes "interrupted" above the caster.
    bool CanBeBrokenByHit(const StateParameter& stateParm, const engine::Ptr<SkillBehitDisplayDesc>& behitDisplay);
    // Frees the caster when his clip has ended, while the skill goes on.
    void SkillAnimationIsOver();

    // --- Beforehand

    void ShowSkillScope();
    void HideSkillScope();
    // Loads what a skill needs, before its first cast. `caster` may be null.
    void Preload(ActorObj* caster, int32_t skillID);
    // Loads what the skill needs, without a caster. The object then returns to its pool.
    void PreloadThenRecycleSelf(int32_t skillID);

    // --- For its cells

    void AddSkillCell(engine::SceneObject* cell);
    // Adds a cell of this template, without a description yet. Returns null if it can't be loaded.
    ISkillCell* CreateAndAddCell(const std::string& path);
    // Adds a further cell to the running cast.
    void AddCell(const ISkillCell::Data& data);
    void SendEvent(SkillCellEventType eventType, const ISkillCell::Arguments& valueArgs = {});
    // Attaches a projectile, which then moves and ends with the skill.
    void AttachABullet(Bullet* bullet);
    void Syncm_transform();
    void AutoLookatTarget();
    // Returns the time in the caster's clip, in seconds.
    float GetCurActionTime() const;
    ActorObj* GetSelTarget() const;
    // Returns a part of the caster's body by its name; null if there is none.
    engine::Transform* FindChildTransform(const std::string& transformName) const;
    ActorObj* GetTargetFromSelector(DamageCell* dmgCell) const;
    // Returns whether a cell of this skill will still cast the other one.
    bool IsSubSkill(int32_t skillId) const;
    static int32_t GetSkillVersion(ActorObj*, const ConfigRow&) { return 0; }
    // Ends the effect of the caster's movement, and returns the cells to their pools.
    void DestroyEfx();
    void HideSelf();
    void ShowSelf() {}  // for scripts

    void OnEnabled() override { Schedule<&SkillBase::StartSkill>(0); }
    void OnDisabled() override;
    void OnLateFrame() override;

    // Shows the effect that goes with the caster's movement.
    void PlayActionEfx();
    // Forgets the effect when its time is over: its pool may have given it to another cast.
    void ForgetActionEfx();

private:
    engine::Ptr<SkillClassDisplayDesc> FindDisplayDescOrLog() const;
    void StartFirstStage();
    void StartCastStage();
    void PlayAction();
    bool ShouldPlaySoundsAndEffects() const;
    float ClipLength() const;
    void CreateCells(const std::vector<ISkillCell::Data>& list, bool isCasting);
    void PreloadCells(const std::vector<ISkillCell::Data>& list, int32_t loggedDisplayID);
    void CheckSkillCell(ISkillCell& cell);
    void ShowBossWarningOnGround();
    void EndWarning();
    bool IsCasterInWorld() const;
    bool IsInterruptedSubSkill() const;
    bool IsCurrentCast() const;
    void EndAndReturnToPool();
    void OnHideSkillScope(GameEvent ge, EventParameter* parameter);

    SkillPlayParam m_playParam;
    float m_prepareKeepTime = 0;
    float m_startPlayTimeSet = 0;  // seconds; where in the clip the cast begins
    int32_t m_casterID = 0;        // his EntityID: the body may belong to another character later
    uint32_t m_castNumber = 0;
    bool m_preparationBroken = false;
    double m_castStartTime = 0;
    engine::Vec3 m_efxPosition;
    engine::Ref<engine::SceneObject> efxObj;
    engine::Ref<EfxAttachActionPool> m_actionEfx;
    engine::Ref<EfxAttachActionPool> m_warning;  // on the ground, of what a boss prepares
    double m_warningEndTime = 0;                 // game time; later the effect may serve another cast
    std::vector<engine::Ref<engine::SceneObject>> m_skillCellObjectlist;
    std::vector<engine::Ref<Bullet>> attachingBulletList;
};

}  // namespace QEND

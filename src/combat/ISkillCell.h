// The base of the parts that skills are made of. A skill object takes each out of the pool of its template, hands it
// its description, and keeps it below itself until the cast ends.
#pragma once

#include "config/SkillCellData.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class ActorObj;
class SkillBase;

// The events that a skill sends to its cells (SkillBase::SendEvent).
enum SkillCellEventType : int32_t {
    SE_NONE = 0,
    SE_DESTROY_ACTION_EFX = 1,  // the effects that came with the movement go at once
    SE_STOP_CARRYOFF_TARGET = 2,
    SE_MAX = 3
};

class ISkillCell : public engine::Component {
public:
    using Data = engine::Ptr<ISkillCellData>;
    using Arguments = std::vector<engine::Value>;

    static void Describe(engine::Type<ISkillCell>& type);

    bool m_bIsAoe = true;  // false: the skill means its target alone

    // Gives the cell its description and the cast to which it belongs. `actorBase` is the target, for a cell that shows
    // a single hit.
    virtual void Init(const Data& cellData, SkillBase* skillBase);
    virtual void Init(const Data& cellData, SkillBase* skillBase, ActorObj* actorBase);
    virtual void OnEvent(SkillCellEventType eventType, const Arguments& valueArgs) { (void)eventType, (void)valueArgs; }
    // Marks on the ground how far the skill reaches. The caster keeps the mark.
    virtual void ShowSkillScope() {}
    // Loads in advance what the cell will need.
    virtual void Preload(const Data& cellData, SkillBase* skillBase) { ISkillCell::Init(cellData, skillBase); }
    void SetAoeState(bool bIsAoe) { m_bIsAoe = bIsAoe; }

    // Lands the blow that is due. Cells without blows don't override it.
    virtual void CalculateDamage() {}
    // Called when the cast has reached its end. Lands the blows that were due by then.
    void LandDueBlows();

    // Each use begins in the frame after the cell has left its pool, once it knows its skill.
    void OnEnabled() override { Schedule<&ISkillCell::StartUse>(0); }
    // Ends the use when the cell returns to its pool, and cancels all that was scheduled.
    void OnDisabled() override;
    void StartUse();

protected:
    // Called once in each use, but only if there are a caster and a description, and the skill is really cast.
    virtual void OnUse() {}
    // Called when the use ends, also if OnUse was not called for it.
    virtual void OnUseEnd() {}
    // Returns whether the cell can work with this description.
    virtual bool AcceptsData(const ISkillCellData& cellData) const { return (void)cellData, true; }

    ActorObj* Caster() const;
    // Returns the player whom the caster attacks; null if the target is no player. The lists of monsters don't have
    // him.
    ActorObj* FindAttackedPlayer() const;
    // Calls one of the cell's described methods after `seconds`; at once if that is 0 or less.
    template <auto step>
    void CallAfter(double seconds) {
        CancelScheduled<step>();
        if (seconds > 0) return Schedule<step>(seconds);
        [this]<class Cell>(void (Cell::*now)()) { (static_cast<Cell*>(this)->*now)(); }(step);
    }
    // Schedules the next blow for this time of the cast, in seconds: a late frame doesn't delay the later ones.
    void ScheduleBlow(float secondsSinceCast);

    engine::Ref<SkillBase> m_skillBase;
    Data m_cellData;
    float m_hitTime = 0;  // seconds from the beginning of the cast to the next blow
};

// A cell that is made from one kind of description.
template <class T>
class SkillCell : public ISkillCell {
public:
    engine::Ptr<T> Desc() const { return engine::Ptr<T>(static_cast<T*>(m_cellData.Get())); }

protected:
    // Returns the description, or one with the defaults before the first use: scripts may read a cell at any time.
    const T& DescOrDefaults() const {
        static const T none;
        return m_cellData ? static_cast<const T&>(*m_cellData) : none;
    }
    bool AcceptsData(const ISkillCellData& cellData) const override { return dynamic_cast<const T*>(&cellData); }
};

}  // namespace QEND

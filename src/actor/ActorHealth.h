// The health and the shield that the bar above a character's head shows. Raises the events by which bars come, change
// and go.
#pragma once

#include <string>

#include "core/GameEvent.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class ActorObj;
class BaseAttr;
class EventParameter;

class ActorHealth : public engine::Record {
public:
    static void Describe(engine::Type<ActorHealth>& type);
    ActorHealth() = default;
    explicit ActorHealth(ActorObj* actor);

    engine::Ref<ActorObj> Actor;

    int32_t ActorType() const;
    int64_t CurHp() const;
    int64_t MaxHp() const;
    // Returns the share of the health that is left. It is no number while the maximum is 0.
    float HPProgress() const { return static_cast<float>(CurHp()) / static_cast<float>(MaxHp()); }
    int64_t CurShield() const;
    int64_t MaxShield() const { return 100; }

    // Shows the bar, or shows it anew. Dead and hidden characters get none, but the main player keeps his while he
    // hides.
    void OnCreateHPBar();
    void OnHPLevelChange() { OnCreateHPBar(); }
    void OnLordChange() { OnCreateHPBar(); }
    void OnHPChange();
    void OnResetHP() { OnHPChange(); }
    void OnPKModeStatus();
    void OnPetLevelChange();
    // Moves the bar to the child `name` of `go`.
    void OnNodeChange(engine::SceneObject* go, const std::string& name);
    // Shows the icon of the character's title above its head. An empty text removes it.
    void OnHeroTitleChange(const std::string& szIcon);
    void OnChangeFaction(int32_t iCamp);

    // Shows the bar for at least `duration` seconds, whoever the player's target is.
    void ShowHPBar(float duration);
    // Removes the bar. While ShowHPBar still holds it, only `force` does so.
    void OnRemoveHPBar(bool force);
    void OnDead() { OnRemoveHPBar(true); }
    void OnStealth(bool hides);
    void Update(float dt);

private:
    const BaseAttr* Attr() const;
    // Returns whether the bar is shown only in a fight, as that of monsters. All others have theirs as long as they
    // live.
    bool IsShownOnlyInFight() const;
    void RaiseBarEvent(GameEvent ge);
    void RaiseBarEvent(GameEvent ge, const engine::Ptr<EventParameter>& parameter);

    float mHPBarHideCount = 0;
};

}  // namespace QEND

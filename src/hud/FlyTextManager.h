// Shows the course of a fight as texts that rise over characters: damage, healing, dodges, the names of buffs. Texts
// over the main player and the names of buffs come one after another; all others at once.
#pragma once

#include <array>
#include <deque>
#include <map>

#include "config/ConfigTables.h"
#include "config/SkillConfig.h"
#include "core/GameEvent.h"
#include "core/ModuleServer.h"
#include "hud/FlyPool.h"
#include "hud/FlyText.h"
#include "net/msg/Skill.h"

namespace QEND {

class ActorObj;
class EventParameter;

class FlyTextManager : public IModule {
public:
    static constexpr const char* BIND_NAME = "E_top";

    static void Describe(engine::Type<FlyTextManager>& type);

    static IModule* Newer(engine::SceneObject* go) { return go ? go->AddComponent<FlyTextManager>() : nullptr; }
    static FlyTextManager* flyText() { return ModuleServer::MS().GFlyTextMgr.Get(); }
    bool LoadSrv(IModuleServer& server) override;
    void InitializeSrv() override;
    void InitFlyText();

    // Returns the canvas of all texts, and makes it first if need be; null if it can't be loaded.
    engine::Transform* FlyTextRoot();

    void OnSkillEffect(const MsgData_sCastEffect& msg);
    // Shows a text over `goParameter`. `intParameter` is its kind and `intParameter1` the amount; some kinds show the
    // text in `objParameter` instead.
    void OnFlyTextEvent(GameEvent ge, EventParameter* parameter);
    // Returns the damage of a hit as it is shown: no more than the health that was left. Healing is negative, and no
    // more than the health that was missing.
    int64_t CheckHP(ActorObj* actor, int64_t damage) const;
    // Notes the health that somebody had before: the message about the health that a hit leaves may come before that
    // about the hit.
    void RememberHealth(GameEvent ge, EventParameter* parameter);
    bool CheckMask(int32_t flags, EFFECTMASK bit) const { return (flags & bit) != 0; }
    bool CheckPetSkillDamage() const { return GetSkillKind(skillCfg) == PetSkill; }

    // Shows a text over `owner`; over the main player, it waits for its turn. `isGood` is ignored.
    void AddProcessInfo(bool isPlayer, engine::SceneObject* owner, const std::string& text, FlyTextType kind,
                        int32_t isGood);
    void ShowText(engine::SceneObject* owner, const std::string& text, FlyTextType kind, int32_t isGood);
    void DoProcessInfo();
    void UpdateFlyText();
    // Moves one text on. Returns true once it has come to its end.
    bool UpdateFlyText(FlyText* text, double realTime) { return !text || !text->Move(realTime); }
    void OnFrame() override;

    // Destroys all texts with their canvas, those of FixedFlyManager too, and drops the texts that still wait here.
    static void CloseAllFlyText();

private:
    struct FlyTextInfo {
        FlyTextType flyType;
        engine::Ref<engine::SceneObject> owner;
        std::string text;
    };
    // Texts that wait for their turn: one of them is shown every `gap` seconds.
    struct TextQueue {
        double gap;
        std::deque<FlyTextInfo> infos = {};
        double lastShownTime = 0;
    };
    struct Hit;

    // Does the same as ShowText, and returns the text; null if it can't be loaded.
    FlyText* ShowFlyText(engine::SceneObject* owner, const std::string& text, FlyTextType kind);
    void ShowDueTexts(TextQueue& queue);
    void ShowHitText(const Hit& hit, const std::string& text, FlyTextType kind);
    void ShowAmountText(const Hit& hit);
    // Shows the texts for a hit with flags, such as a critical one or a miss.
    void ShowEffectTexts(const Hit& hit);

    // Somebody's health by the last event about it, and by the one before.
    struct KnownHealth {
        int64_t latestHealth, healthBefore;
        double changeTime;
    };
    std::map<int32_t, KnownHealth> m_knownHealth;  // by EntityID

    ConfigRow skillCfg;  // the skill of the last hit
    std::array<FlyPool<FlyText>, static_cast<size_t>(FlyTextType::Max)> texts;
    TextQueue mPlayerInfo{0.1}, mPlayerBuffInfo{0.5};
    engine::Ref<engine::Transform> m_FlyTextRoot;
};

}  // namespace QEND

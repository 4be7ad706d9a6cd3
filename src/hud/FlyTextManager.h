// What happens to people in a fight, as texts that rise over them: damage, healing, dodges, the names of buffs. Those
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

    // The canvas of all of them, made when it is needed; none while it cannot be had.
    engine::Transform* FlyTextRoot();

    void OnSkillEffect(const MsgData_sCastEffect& msg);
    // `goParameter`: over whom, `intParameter`: the kind, `intParameter1`: how much, `objParameter`: the text of those
    // kinds that show one.
    void OnFlyTextEvent(GameEvent ge, EventParameter* parameter);
    // The damage of a hit as it is shown: no more than the health that was left. What heals is negative, and no more
    // than was missing.
    int64_t CheckHP(ActorObj* actor, int64_t damage) const;
    // Remembers the health that somebody had before: the server may tell what a hit leaves before it tells the hit.
    void OnHealth(GameEvent ge, EventParameter* parameter);
    bool CheckMask(int32_t flags, EFFECTMASK bit) const { return (flags & bit) != 0; }
    bool CheckPetSkillDamage() const { return ShowTypeOf(skillCfg) == PetSkill; }

    // `isGood` changes nothing; scripts still pass it.
    void AddProcessInfo(bool isPlayer, engine::SceneObject* owner, const std::string& text, FlyTextType kind,
                        int32_t isGood);
    void ShowText(engine::SceneObject* owner, const std::string& text, FlyTextType kind, int32_t isGood);
    void DoProcessInfo();
    void UpdateFlyText();
    // One of them; true when it has come to its end.
    bool UpdateFlyText(FlyText* text, double realTime) { return !text || !text->Move(realTime); }
    void OnFrame() override;

    // Ends all texts with their canvas, and drops those that wait.
    static void CloseAllFlyText();

private:
    struct FlyTextInfo {
        FlyTextType flyType;
        engine::Ref<engine::SceneObject> owner;
        std::string text;
    };
    // One of them is shown every `gap` seconds.
    struct Waiting {
        double gap;
        std::deque<FlyTextInfo> infos = {};
        double last = 0;
    };
    struct Hit;

    // The same as ShowText, and gives the text; none when it cannot be had.
    FlyText* Start(engine::SceneObject* owner, const std::string& text, FlyTextType kind);
    void ShowNext(Waiting& waiting);
    void Show(const Hit& hit, const std::string& text, FlyTextType kind);
    void ShowAmount(const Hit& hit);
    void ShowEffects(const Hit& hit);

    // What was told of somebody's health: how much it is, and was before that.
    struct Told {
        int64_t now, before;
        double at;
    };
    std::map<int32_t, Told> m_told;  // by EntityID

    ConfigRow skillCfg;  // of the last hit
    std::array<FlyPool<FlyText>, static_cast<size_t>(FlyTextType::Max)> texts;
    Waiting mPlayerInfo{0.1}, mPlayerBuffInfo{0.5};
    engine::Ref<engine::Transform> m_FlyTextRoot;
};

}  // namespace QEND

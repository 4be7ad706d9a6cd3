// Shows the experience that the player gains, and the names of special skills, at two fixed places of the screen: one
// after another.
#pragma once

#include <array>
#include <deque>

#include "core/GameEvent.h"
#include "core/ModuleServer.h"
#include "engine/ui/Text.h"
#include "hud/FlyPool.h"
#include "hud/FlyTextCurve.h"

namespace QEND {

class EventParameter;
struct MsgData_sAddExpInfo;

enum class FixedFlyType : int32_t { Exp = 0, Mochong = 1, Huanling = 2, Max = 3 };

class FixedFlyItem : public engine::Component {
public:
    static void Describe(engine::Type<FixedFlyItem>& type);

    // Set by the template.
    engine::Ref<engine::Text> ShowText;
    engine::Ref<FlyTextCurve> AniCurve;
    engine::Ref<engine::SceneObject> EffectGo;  // shown with the names of skills

    FixedFlyType mType = FixedFlyType::Exp;
    double AniStart = 0;

    void Init(double startTime, const std::string& text, FixedFlyType type);
    void Recycle();
    // Moves the text on. Returns false once it has come to its end.
    bool Move(double now);

    engine::Vec2 GetAnimationPos(float time) const;
    float GetAnimationScale(float time) const { return AniCurve ? AniCurve->ScaleAt(time) : 1; }
    float GetAnimationAlpha(float time) const { return AniCurve ? AniCurve->AlphaAt(time) : 1; }
    float GetAnimationTime() const { return AniCurve ? AniCurve->GetAnimationTime() : 0; }
};

class FixedFlyManager : public IModule {
public:
    static void Describe(engine::Type<FixedFlyManager>& type);

    static IModule* Newer(engine::SceneObject* go) { return go ? go->AddComponent<FixedFlyManager>() : nullptr; }
    static FixedFlyManager* fixedFly() { return ModuleServer::MS().GFixedFlyMgr.Get(); }
    bool LoadSrv(IModuleServer& server) override;
    void InitializeSrv() override;
    void InitFixedFly();

    // Returns the parent of the texts about experience, on the canvas of FlyTextManager; null without that canvas.
    // SkillRoot returns the parent of the skills' names.
    engine::Transform* ExpRoot() { return FindTextRootChild(mExpRoot, "ExpParent"); }
    engine::Transform* SkillRoot() { return FindTextRootChild(mSkillRoot, "SkillParent"); }

    void OnAddExpInfo(const MsgData_sAddExpInfo& msg);
    // Shows the experience that was gained since the player had the level `intParameter`, and on it the experience
    // `longParameter`.
    void OnPlayerJingJieExp(GameEvent ge, EventParameter* parameter);
    // Shows the name of a skill, `stringParameter`. `intParameter` is the skill's "showtype".
    void OnSkillFlyText(GameEvent ge, EventParameter* parameter);
    // Drops the texts that still wait: they are about the role that the player has left.
    void OnCleanupUserData(GameEvent ge, EventParameter* parameter);
    // Returns the number as text, large ones in short.
    std::string NumberConvert(int64_t number) const;

    void DoProcessText();
    void ShowFixedFly(FixedFlyType type, const std::string& text);
    void UpdateFixedText(FixedFlyItem* item, double now);
    void Recycle(FixedFlyItem* item);
    void OnFrame() override;

    // Ends the texts that are shown now. Those that wait are shown afterwards.
    static void CloseAllFixedFly();

private:
    struct FixedFlyInfo {
        std::string text;
        FixedFlyType type;
    };
    struct TextQueue {
        std::deque<FixedFlyInfo> infos = {};
        double lastShownTime = 0;
    };

    static engine::Transform* FindTextRootChild(engine::Ref<engine::Transform>& cached, const char* childName);
    static void Add(TextQueue& queue, const std::string& text, FixedFlyType type);
    void ShowNextIfDue(TextQueue& queue);

    std::array<FlyPool<FixedFlyItem>, static_cast<size_t>(FixedFlyType::Max)> texts;
    TextQueue mProcessText, mSkillProcessText;
    engine::Ref<engine::Transform> mExpRoot, mSkillRoot;
};

}  // namespace QEND

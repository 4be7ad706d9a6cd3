// The sample world's own HUD before a camera that looks along z, with people whom a test puts there. On this screen a
// unit of the UI is a pixel.
#pragma once

#include "actor/ActorMgr.h"
#include "combat/SkillCastMgr.h"
#include "core/CommonTools.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "hud/HPBarManager.h"
#include "ui/MyLoc.h"
#include "ui/SampleContent.h"

namespace QEND {

// Sets up a small world for tests of the HUD: a screen of 1280 by 720, English texts, a main
// camera ten units before the origin, the skill manager and the listeners of the health bars.
// Tests derive from it, enter characters, change their health and read the bar that results. The
// ServerID given on entering ties a character to its bar. SetUp must have run before a character
// enters, because it creates the managers and the camera.
class HudWorld : public SampleContent {
protected:
    void SetUp() override {
        // The size is set before the base class sets up, so that nothing is laid out for another
        // screen first.
        auto& device = engine::Shared<engine::Device>();
        device.screenWidth = 1280;
        device.screenHeight = 720;
        SampleContent::SetUp();
        MyLoc::SetCurrentLanguage("English");
        panels->Init();
        auto* view = runtime.Create("camera");
        view->SetTag("MainCamera");
        camera = view->AddComponent<engine::Camera>();
        view->GetTransform().SetPosition({0, 0, -10});
        casts = CoreEntry::CoreRootObj()->AddComponent<SkillCastMgr>();
        casts->LoadSrv(ModuleServer::MS());
        HPBarManager::Instance().RegisterGameEventListener();
        log.Take();
    }

    // Creates a character with only what the HUD needs. It neither moves nor decides anything.
    template <class T>
    T* Enter(ActorType kind, int64_t id, const std::string& name = "", int32_t config = 0) {
        engine::SceneObject* body = runtime.Create("body");
        engine::SceneObject* head = runtime.Create("E_top");
        head->GetTransform().SetParent(&body->GetTransform());
        head->GetTransform().SetLocalPosition({0, 2, 0});
        T* actor = body->AddComponent<T>();
        actor->SetEnabled(false);
        actor->mActorType = kind;
        actor->ServerID = id;
        // Both ids come from the same number, so a test should pass one that fits into 32 bits.
        actor->EntityID = static_cast<int32_t>(id);
        actor->ConfigID = config;
        actor->mBaseAttr = engine::New<BaseAttr>();
        actor->mBaseAttr->Name = name;
        actor->mBaseAttr->SetLevel(7);
        actor->mBaseAttr->SetMaxHP(100);
        actor->mBaseAttr->SetCurHP(100);
        // The health object receives the actor when its attributes exist, and the manager receives
        // the actor last, when ids, attributes and health are complete.
        actor->Health = engine::New<ActorHealth>(actor);
        CoreEntry::gActorMgr()->AddActorObj(actor);
        return actor;
    }
    PlayerObj* EnterPlayer() {
        auto* player = Enter<PlayerObj>(AT_LOCAL_PLAYER, 1, "Anna");
        CoreEntry::gActorMgr()->MainPlayer = player;
        return player;
    }
    static void SetHealth(ActorObj& actor, int64_t health) {
        // The new value is stored before the change is announced, so that whoever reacts reads the
        // new health.
        actor.mBaseAttr->SetCurHP(health);
        actor.Health->OnHPChange();
    }
    static HPBar* BarOf(const ActorObj& actor) { return HPBarManager::Instance().GetCurObjBar(actor.ServerID); }

    engine::Ref<engine::Camera> camera;
    engine::Ref<SkillCastMgr> casts;
};

}  // namespace QEND

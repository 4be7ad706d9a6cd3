// Characters with clips on a flat ground, and the tables that their states read.
#pragma once

#include "actor/ActorMgr.h"
#include "core/EventMgr.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Physics.h"
#include "motion/IActorState.h"
#include "motion/ServerMoveAgent.h"
#include "res/PackedContent.h"

namespace QEND {

// Returns the parameters of a hold. `time` is in milliseconds for fear, sheep and limits, and in seconds for all
// others.
template <class T>
engine::Ptr<T> MakeHoldParam(float time, int32_t kind = 1) {
    auto param = engine::New<T>();
    param->keepTime = time;
    // The kind is stored just in parameter types that have an iState field. For others this line
    // compiles to nothing and `kind` is ignored.
    if constexpr (requires { param->iState; }) param->iState = kind;
    return param;
}

// Fixture for tests that need characters who move, fight and fall. The constructor packs the Lua
// tables first and then lays the ground, so a test has only to call Enter for each character and
// let time run. Model 11 in the tables is the one that Enter passes to Init, and skills 1 and 2
// are there for attacks.
class MovingFighters : public PackedContent {
protected:
    MovingFighters() {
        Pack({{"Lua/main.lua", R"(
            ConfigData = {NpcConfig = {Model = {[11] = {size = 10000, type = 2, san_born = "born", san_idle = "",
                                                        san_walk = "run", san_fly = "", castShadow = ""}}},
                          ConstsConfig = {Consts = {}, NameToValue = {}}}
            t_skill = {[1] = {showtype = 2, min_dis = 2, subtype = 0, skillweight = 1, stiff_time = 0, knockback = "",
                              skillDisplayID = 1, behit_sound = 0, stop_casting = false},
                       [2] = {showtype = 3, min_dis = 2, subtype = 0, skillweight = 1, stiff_time = 0,
                              knockback = "100#2#4", skillDisplayID = 1, behit_sound = 0, stop_casting = false}}
            t_consts = {[404] = {fval = 1}, [428] = {fval = 1}, [429] = {fval = 1}, [430] = {fval = 1}, [431] = {fval = 2},
                        [432] = {fval = 1}})"}});
        auto* ground = runtime.Create("ground");
        ground->SetLayer(engine::LayerNumber("ground"));
        // Half the thickness of 1 below zero, so that the top lies exactly at height 0, which
        // tests expect after a landing. It reaches 200 to each side.
        ground->GetTransform().SetPosition({0, -0.5f, 0});
        ground->AddComponent<engine::BoxCollider>()->SetSize({400, 1, 400});
    }

    template <class T = ActorObj>
    T* Enter(int64_t id, ActorType type = AT_MONSTER, engine::Vec3 position = {}) {
        auto* body = runtime.Create("somebody");
        // The clip player and its clips are in place before the actor component is added and Init
        // runs.
        auto* clips = body->template AddComponent<engine::ClipPlayer>();
        const std::pair<const char*, float> lengths[] = {
            {"stand", 1},  {"run", 1},    {"born", 1.5f},   {"hit001", 0.5f}, {"hit006", 1}, {"hit010", 1},
            {"hit011", 1}, {"hit012", 1}, {"hit013", 0.5f}, {"hit014", 1},    {"die001", 2}, {"die002", 2}};
        for (auto [name, length] : lengths) {
            auto clip = engine::New<engine::AnimationClip>();
            clip->SetName(name);
            clip->length = length;
            // Compared as strings, because two `const char*` would compare addresses. These two
            // clips must go on for as long as he stands or runs, while the others have an end.
            if (name == std::string("stand") || name == std::string("run"))
                clip->wrap = engine::AnimationClip::Wrap::Loop;
            clips->AddClip(clip);
        }
        T* actor = body->template AddComponent<T>();
        actor->Init(11, 1, id, "", false);
        // Type and team are set after Init, so these values hold whatever Init has written.
        // Everyone but the local player is in team 3.
        actor->mActorType = type;
        actor->m_TeamType = type == AT_LOCAL_PLAYER ? 1 : 3;
        actor->SetPosition(position);
        return actor;
    }
    // Adds these events to `recordedEvents` from now on.
    void RecordEvents(std::initializer_list<GameEvent> events) {
        for (GameEvent event : events) {
            CoreEntry::gEventMgr()->AddListener(event, EventMgr::EventFunction([this](GameEvent ge, EventParameter*) {
                                                    recordedEvents.push_back(ge);
                                                }));
        }
    }

    // In the order in which they were raised, with repeats.
    std::vector<GameEvent> recordedEvents;
};

}  // namespace QEND

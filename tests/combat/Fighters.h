// A player and his enemies on a plain, with a few skills made for the test.
#pragma once

#include "actor/ActorCasts.h"
#include "actor/ActorHits.h"
#include "actor/ActorMgr.h"
#include "actor/MonsterObj.h"
#include "actor/SceneLoader.h"
#include "combat/SkillBase.h"
#include "combat/SkillCastMgr.h"
#include "combat/SkillMgr.h"
#include "core/EventMgr.h"
#include "data/MainRole.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/physics/SphereCollider.h"
#include "motion/AttackState.h"
#include "net/msg/Skill.h"
#include "res/PackedContent.h"
#include "types.h"

namespace QEND {

// Builds a small game in memory from packed scripts, tables and templates, and lets tests cast
// skills in it and read off who was hit. Begin has to come first: it packs the content, starts the
// core, and creates the player and the cast manager that the other methods rely on. A test then
// places monsters with Enter, starts a skill with Cast and advances time with Hits, which reports
// hits as text. Nothing moves between these calls, since game time advances only when the runtime
// is stepped.
class Fighters : public PackedContent {
protected:
    // Starts the game on this content. `skills` is the inside of SkillClassDisplayDesc.xml, `tables` is a script that
    // fills the tables, `more` are further files.
    void Begin(const std::string& skills, const std::string& tables = "", std::vector<Text> more = {}) {
        AddGameTypes(runtime.Types());
        // The defaults fill only keys that are nil, so a row's own values win, even false.
        // `tables` is appended after the loop and can therefore use skill() and replace rows:
        // skill(3, {effect_1 = 2}) gives skill 3 the effect with range 1 and max_num 1, and leaves
        // the rest as in the other skills.
        more.push_back({"Lua/main.lua", R"(
            ConfigData = {NpcConfig = {Model = {[11] = {skl = "Animation/body", size = 10000, type = 0, san_born = "", castShadow = ""}}},
                          ConstsConfig = {Consts = {}, NameToValue = {}}}
            t_consts = {}
            t_skill, t_skill_action, t_effect, t_buff = {}, {[1] = {animation = "attack001"}}, {}, {}
            function skill(id, row)
                for key, value in pairs {skillDisplayID = id, skill_action = "1", e_type_1 = 1, e_type_2 = 0, e_type_3 = 0,
                                         effect_1 = 1, effect_2 = 0, effect_3 = 0, min_dispk = 50, min_dis = 50, stiff_time = 0,
                                         subtype = 1, skill_end = 1000, showtype = 0, faction_limit = 4, group_cd_id = 0,
                                         priority = 0, name = "", pfx_hurt = "", stop_casting = true, behitEfxPos = 0} do
                    if row[key] == nil then row[key] = value end
                end
                t_skill[id] = row
            end
            t_effect[1] = {range = 5, distance = 20, angle = 360, max_num = 40, delay = 0}
            t_effect[2] = {range = 1, distance = 5, angle = 360, max_num = 1, delay = 0}
            for id = 1, 20 do skill(id, {}) end
            )" + tables});
        more.push_back({"Data/skill/SkillClassDisplayDesc.xml", "<root>" + skills + "</root>"});
        // Both ids must have a row in t_skill; the loop above makes 1 to 20.
        more.push_back({"Data/skill/ChangeSkillDesc.xml",
                        R"(<root><change srcSkillID="20" dstSkillID="19" changeType="1"/></root>)"});
        for (const char* file : {"ComposeSkillDesc", "SkillBehitDisplayDesc"})
            more.push_back({std::string("Data/skill/") + file + ".xml", "<root/>"});
        // This is the skeleton that model 11 names in its skl entry, so the two paths must agree.
        more.push_back({"Animation/body.template",
                        R"({"name": "body", "children": [{"name": "E_Spine", "position": [0, 1, 0]}]})"});
        more.push_back({"Skill/SkillBase.template", R"({"components": [{"class": "SkillBase"}]})"});
        // Each template holds one component whose class has the same name as the file.
        for (const char* cell : {"DamageCell", "LightningChainCell", "FireflyCell", "BreakPrepareCell", "StealthCell",
                                 "CompositedSkillCell", "CollideDamageCell", "PositionCell", "CurveDamageCell",
                                 "SummonCell", "ImmuneCell"})
            more.push_back({std::string("Skill/") + cell + ".template",
                            std::string(R"({"components": [{"class": ")") + cell + "\"}]}"});
        for (const char* effect :
             {"common/fx_shadow", "common/fx_select", "common/fx_select_lv", "skill/hurt/fodder_blood01",
              "skill/hurt/fodder_blood02", "skill/hurt/fodder_blood03", "skill/hurt/fodder_blood04",
              "skill/hurt/fodder_blood05"})
            more.push_back({std::string("Effect/") + effect + ".template", "{}"});
        // Further files must be in `more` before this line.
        Pack(more);
        CoreEntry::CoreInit();
        MainRole::Instance().serverID = 1;
        // Enter sets a team only for monsters, so the player gets his on the next line. It differs
        // from their team 3.
        player = Enter<PlayerObj>(1, {});
        player->m_TeamType = 1;
        CoreEntry::gActorMgr()->MainPlayer = player;
        casts = runtime.Create("casts")->AddComponent<SkillCastMgr>();
        casts->LoadSrv(ModuleServer::MS());
        casts->InitializeSrv();
        runtime.Step(0.01);
        // Drops what starting up has logged, so that a test begins with an empty log.
        log.Take();
    }

    template <class T = MonsterObj>
    T* Enter(int64_t id, engine::Vec3 position) {
        engine::SceneObject* body = CoreEntry::gSceneLoader()->CreateGameObject(11);
        auto* clips = body->GetOrAddComponent<engine::ClipPlayer>();
        // The skeleton brings no clips, so they are made here. The name attack001 must match the
        // animation in t_skill_action. Only stand loops.
        for (std::string name : {"stand", "attack001", "hit001"}) {
            auto clip = engine::New<engine::AnimationClip>();
            clip->SetName(name);
            clip->length = 0.8f;
            if (name == "stand") clip->wrap = engine::AnimationClip::Wrap::Loop;
            clips->AddClip(clip);
        }
        T* actor = body->GetOrAddComponent<T>();
        actor->Init(11, 1, id, "", false);
        // The comparison is exact: a class derived from MonsterObj gets neither the type, the team
        // nor the collider here.
        if constexpr (std::same_as<T, MonsterObj>) {
            actor->mActorType = AT_MONSTER;
            actor->m_TeamType = 3;
            body->GetOrAddComponent<engine::SphereCollider>()->SetRadius(0.5f);
        }
        actor->SetPosition(position);
        // Hits finds monsters through this manager, so an actor that isn't added would never be
        // reported.
        CoreEntry::gActorMgr()->AddActorObj(actor);
        return actor;
    }

    // Casts a skill as if no other cast were running.
    void Cast(int32_t skill) {
        // This clears only the id and doesn't itself end an earlier cast.
        player->Casts().CurrentSkillID = 0;
        casts->CastSkill(skill);
    }
    std::vector<std::string> Errors() {
        std::vector<std::string> errors = Problems();
        // An empty line is dropped too, as its first character reads as the terminating zero.
        std::erase_if(errors, [](const std::string& line) { return line[0] != 'E'; });
        return errors;
    }
    // Returns the number of running casts: each has a SkillBase.
    size_t Running() const { return runtime.FindComponents(engine::TypeOf<SkillBase>()).size(); }
    // Runs the game for `seconds`. Returns who was hit, and how many seconds after the beginning: "2 at 0.3, 3 at 0.3".
    std::string Hits(double seconds, double step = 0.01) {
        std::string hits;
        // Half a step of tolerance keeps rounding in the summed time from adding a step: one
        // second at 0.01 takes 100 steps, even if the sum stands at 0.9999999 after the last.
        for (double start = runtime.Time().time; runtime.Time().time < start + seconds - step / 2;) {
            runtime.Step(step);
            for (const auto& monster : CoreEntry::gActorMgr()->GetAllMonsterActors()) {
                // Taking the hit out reports it once. Several hits on one monster within a step
                // count as one, and a hit left from before the call shows up in the first step.
                if (!monster || !std::exchange(monster->Hits().LastHit, nullptr)) continue;
                hits += (hits.empty() ? "" : ", ") +
                        engine::Format("{0} at {1:F1}", monster->ServerID, runtime.Time().time - start);
            }
        }
        return hits;
    }
    template <class T>
    static void RaiseMessageEvent(GameEvent event, const engine::Ptr<T>& record) {
        // The record travels as its base class, so a listener has to cast it back to T.
        CoreEntry::gEventMgr()->TriggerEvent(event, EventParameter::Get(engine::Ptr<MsgData>(record)));
    }

    engine::Ref<PlayerObj> player;
    engine::Ref<SkillCastMgr> casts;
};

}  // namespace QEND

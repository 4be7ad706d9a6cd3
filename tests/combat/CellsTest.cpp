// The parts of skills (cells), and what each kind of them does.
#include "Fighters.h"
#include "actor/ActorBuffs.h"
#include "actor/ActorCasts.h"
#include "actor/ActorForcedMotion.h"
#include "actor/ActorHolds.h"
#include "actor/ObjectPoolManager.h"
#include "actor/OtherPlayer.h"
#include "combat/Buff.h"
#include "combat/BuffEffects.h"
#include "combat/LightningChainCell.h"
#include "combat/SkillEfx.h"
#include "combat/SummonCell.h"
#include "core/EventNames.h"
#include "core/LuaMgr.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Layers.h"
#include "fx/BlobShadow.h"
#include "fx/EfxAttachActionPool.h"
#include "fx/EfxSetAttachPoint.h"
#include "fx/SettingManager.h"

namespace QEND {
namespace {

using engine::Vec3;
using testing::IsEmpty;

// Wraps the given cells in a skill with the ID 1, so a test that begins with it casts it with
// Cast(1). Tests that need several skills, or other IDs, write the outer element themselves.
std::string Skill(const std::string& cells) {
    return R"(<skill skillID="1" prefabPath="Skill/SkillBase">)" + cells + "</skill>";
}

// The monsters 2, 3 and 4 stand at z = 2, 4 and 6, so each gap of 2 is just within the row's
// distance of 2.1, and the chain reaches one more of them every 0.3 seconds. Monster 5 at z = 12
// is 6 beyond the last one and must stay out of the result, although max_num would allow nine
// targets.
TEST_F(Fighters, ChainLightningHitsTargetsInSequence) {
    Begin(
        Skill(
            R"(<damage type="1" hitTime="0" prefabPath="Skill/LightningChainCell"><fun angle="360" radius="9"/></damage>)"),
        "t_effect[1] = {range = 5, distance = 2.1, angle = 360, max_num = 9, delay = 0} t_skill[1].skill_end = 3000",
        {{"Effect/scence/fx_shandianlian.template", R"({"components": [{"class": "EfxLightningChain"}]})"},
         {"Effect/scence/fx_shandian.template", R"({"components": [{"class": "LineRenderer"}]})"}});
    for (int id : {2, 3, 4}) Enter(id, {0, 0, static_cast<float>(id - 1) * 2});
    Enter(5, {0, 0, 12});
    Cast(1);
    EXPECT_EQ(Hits(1.5), "2 at 0.0, 3 at 0.3, 4 at 0.6");
}

// Skills also hit a player whom the caster fights, such as the opponent in the arena.
TEST_F(Fighters, SkillsHitSelectedEnemyPlayer) {
    const std::string cells[] = {
        R"(<damage type="1" hitTime="0" prefabPath="Skill/LightningChainCell"><fun angle="360" radius="9"/></damage>)",
        R"(<colliderDamage prefabPath="Skill/CollideDamageCell"/>)",
        R"(<curveDamage prefabPath="Skill/CurveDamageCell"><curve offsetAngle="0" length="3"><damageCell hitTime="0.2"
           width="2" length="3"/></curve></curveDamage>)"};
    std::string skills;
    // Cell i becomes the skill i + 1, which is why the casts below count from 1 to 3.
    for (size_t i = 0; i < std::size(cells); ++i)
        skills +=
            "<skill skillID=\"" + std::to_string(i + 1) + R"(" prefabPath="Skill/SkillBase">)" + cells[i] + "</skill>";
    Begin(skills, "",
          {{"Effect/scence/fx_shandianlian.template", R"({"components": [{"class": "EfxLightningChain"}]})"},
           {"Effect/scence/fx_shandian.template", R"({"components": [{"class": "LineRenderer"}]})"}});
    auto* rival = Enter<OtherPlayer>(2, {0, 0, 0.5f});
    rival->mActorType = AT_PVP_PLAYER;
    player->m_CancelMonsterTargetDis = 20;
    player->m_SelectTargetObject = rival;
    for (int32_t skill = 1; skill <= 3; ++skill) {
        // Taking LastHit and clearing it in one step makes each skill prove its own hit. Without
        // that, the hit of skill 1 would also satisfy the check for skills 2 and 3. The further
        // second of play gives a cast time to end before the next begins.
        Cast(skill);
        Play(0.5);
        EXPECT_TRUE(std::exchange(rival->Hits().LastHit, nullptr)) << skill;
        Play(1);
    }
}

TEST_F(Fighters, ProjectilesHitTargetsUntilBlocked) {
    // Builds a skill with a single projectile cell. The variants differ in whether the projectile
    // flies on through its targets and in the bullet: its prefab, how many there are and the
    // angle.
    auto shot = [](const char* id, const char* through, const char* bullet) {
        return std::string(R"(<skill skillID=")") + id + R"(" prefabPath="Skill/SkillBase">
            <fireFlyAttack flySpeed="1" flyTime="1" firePosObj="E_Spine" fireTime="0.1" neerDistance="0" bThroughFlag=")" +
               through + R"(" prefabPath="Skill/FireflyCell"><bullet )" + bullet + "/></fireFlyAttack></skill>";
    };
    const std::string one = R"(prefab="Skill/Arrow" num="1" angle="0")";
    // Skill 1 stops at its first target and skill 2 flies through all three. Skill 3 fires three
    // bullets with an angle of 20. Skill 4 names a prefab that is no bullet and skill 5 names
    // none, and both must end without a hit.
    Begin(shot("1", "0", one.c_str()) + shot("2", "1", one.c_str()) +
              shot("3", "1", R"(prefab="Skill/Arrow" num="3" angle="20")") +
              shot("4", "0", R"(prefab="Skill/SkillBase" num="1" angle="0")") +
              shot("5", "0", R"(prefab="None" num="9" angle="0")"),
          "",
          {{"Skill/Arrow.template", R"({"components": [{"class": "SphereCollider", "isTrigger": true, "radius": 0.3},
                                                           {"class": "Bullet"}]})"}});
    // The monsters stand in a line at z = 3, 4.5 and 6, raised to y = 1, the height at which the
    // spine of the player is.
    for (int id : {2, 3, 4}) Enter(id, {0, 1, static_cast<float>(id) * 1.5f});
    const struct {
        int32_t skill;
        size_t hits;
    } cases[] = {{1, 1}, {2, 3}, {3, 2}, {4, 0}, {5, 0}};
    size_t objects = 0;
    for (auto [skill, count] : cases) {
        SCOPED_TRACE(skill);
        // Drops whatever target is still selected, so that all the casts start alike.
        player->m_SelectTargetObject = nullptr;
        Cast(skill);
        std::string hits = Hits(2);
        // Hits are written like "2 at 0.0, 3 at 0.3". IDs and times hold no letters, so counting
        // the letter a gives the number of hits.
        EXPECT_EQ(static_cast<size_t>(std::ranges::count(hits, 'a')), count) << hits;
        if (objects == 0) objects = runtime.ObjectCount();
        // An arrow has a SphereCollider of its own, so one that outlived its flight would raise
        // this count above three. The house below gets such a collider too and therefore has to be
        // created after this loop.
        EXPECT_EQ(runtime.FindComponents(engine::TypeOf<engine::SphereCollider>()).size(), 3u) << "all are gone";
    }
    // A projectile is stopped by a solid collider, and not by a trigger.
    engine::SceneObject* house = runtime.Create("house");
    house->GetTransform().SetPosition(Vec3{0, 1, 1.5f});
    auto* walls = house->AddComponent<engine::SphereCollider>();
    // The house stands at z = 1.5, before the first monster at z = 3. In the first round its
    // collider is a trigger and the arrow must still hit something; in the second it is solid and
    // there must be no hit at all.
    for (bool solid : {false, true}) {
        walls->SetTrigger(!solid);
        Cast(1);
        EXPECT_EQ(Hits(2).empty(), solid);
    }
}

// The projectile of a player hits monsters and the player whom he has selected, and flies through all others. The
// projectile of a monster hits any player.
TEST_F(Fighters, PlayerProjectilesSpareUnselectedPlayers) {
    Begin(Skill(R"(<fireFlyAttack flySpeed="1" flyTime="1" firePosObj="E_Spine" fireTime="0" neerDistance="0"
        bThroughFlag="0" prefabPath="Skill/FireflyCell"><bullet prefab="Skill/Arrow" num="1" angle="0"/></fireFlyAttack>)"),
          "",
          {{"Skill/Arrow.template", R"({"components": [{"class": "SphereCollider", "isTrigger": true, "radius": 0.3},
                                                           {"class": "Bullet"}]})"}});
    // All four stand along the z axis: the mate at -3, the player at 0, the third player at 2 and
    // the monster at 5. A shot of the mate towards the monster therefore has to pass both of the
    // others.
    auto *mate = Enter<OtherPlayer>(2, {0, 0, -3}), *third = Enter<OtherPlayer>(3, {0, 1, 2});
    MonsterObj* monster = Enter(4, {0, 1, 5});
    // Spheres this large reach into the path of the arrow. When it spares a player, that is then
    // due to the choice of targets and not to a gap between the colliders.
    for (ActorObj* actor : std::initializer_list<ActorObj*>{player.Get(), third})
        actor->Owner().GetOrAddComponent<engine::SphereCollider>()->SetRadius(0.9f);
    // The mate's first shot passes two players and hits the monster. With the player selected, the
    // same shot ends at him. The monster shoots the other way and selects nobody, so it hits the
    // third player at z = 2 before it could reach the player at z = 0.
    const struct {
        ActorObj *caster, *chosen, *hit;
    } cases[] = {{mate, nullptr, monster},
                 {mate, player.Get(), player.Get()},
                 {player.Get(), nullptr, monster},
                 {monster, nullptr, third}};
    // Turned by 180 degrees, the monster faces down the z axis, where the players are.
    monster->GetTransform().SetAngles({0, 180, 0});
    for (const auto& each : cases) {
        SCOPED_TRACE(engine::Format("{0} at {1}", each.caster->ServerID, each.chosen ? each.chosen->ServerID : 0));
        // A hit noted in an earlier case would otherwise count for this one.
        for (ActorObj* actor : std::initializer_list<ActorObj*>{player.Get(), mate, third, monster})
            actor->Hits().LastHit = nullptr;
        each.caster->m_SelectTargetObject = each.chosen;
        each.caster->Casts().CastLocally(1);
        Play(1.5);
        // All four are checked, and not just the expected victim, so a second hit on a bystander
        // fails as well.
        for (ActorObj* actor : std::initializer_list<ActorObj*>{player.Get(), mate, third, monster})
            EXPECT_EQ(actor->Hits().LastHit != nullptr, actor == each.hit) << actor->ServerID;
    }
}

// The target and the character whom the player talks to have a ring each. A ring that was destroyed with its map is
// created anew.
TEST_F(Fighters, TargetAndNpcHaveSeparateSelectionRings) {
    Begin(Skill(""));
    MonsterObj *enemy = Enter(2, {1, 0, 0}), *friendly = Enter(3, {2, 0, 0});
    auto skills = CoreEntry::gSkillMgr();
    // Stands for the loss of the ring with its map. It has to happen before anything is selected,
    // so that the rings asked for below can't rely on the old object.
    runtime.DestroyNow(skills->m_beSelectTagFriend);
    player->SelectTarget(enemy);
    friendly->m_SelectTargetObject = friendly;
    friendly->SelectNpc(friendly, true);
    // A ring is a child of the body it marks, so its parent tells whom it belongs to. Both are
    // checked after both selections, which shows that choosing the second character doesn't take
    // the ring from the first.
    EXPECT_EQ(skills->GetSelectTag(true)->GetTransform().Parent(), &enemy->GetTransform());
    EXPECT_EQ(skills->GetNpcRing()->GetTransform().Parent(), &friendly->GetTransform());
}

// The arrow picks the monster up at z = 2. After 0.8 seconds it is still in flight and has carried
// him beyond z = 3. After 1.3 seconds the flight time of 1 is over, and the monster must be free
// again.
TEST_F(Fighters, ProjectileCarriesAndReleasesMonster) {
    Begin(Skill(R"(<fireFlyAttack flySpeed="0.5" flyTime="1" firePosObj="E_Spine" fireTime="0" neerDistance="0"
        bThroughFlag="1" prefabPath="Skill/FireflyCell"><bullet prefab="Skill/Arrow" num="1" angle="0" bTakeAwayTarget="1"/>
        </fireFlyAttack>)"),
          "",
          {{"Skill/Arrow.template", R"({"components": [{"class": "SphereCollider", "isTrigger": true, "radius": 0.3},
                                                           {"class": "Bullet"}]})"}});
    engine::Ref<MonsterObj> monster = Enter(2, {0, 1, 2});
    Cast(1);
    Play(0.8);
    EXPECT_TRUE(monster->ForcedMotion().IsCarried);
    EXPECT_GT(monster->GetPosition().z, 3);
    Play(0.5);
    EXPECT_FALSE(monster->ForcedMotion().IsCarried);
}

TEST_F(Fighters, CasterIsFreedWhenTargetDisappears) {
    Begin(Skill(R"(<positionCell attachToActor="1" syncRotation="1" prefabPath="Skill/PositionCell"/>)"));
    CoreEntry::gObjPoolMgr()->PushToPool(11, 10);
    enum Way { Hidden, Destroyed, Recycled };
    // The way also gives the server ID, from 2 to 4, so no round meets the monster of the round
    // before.
    for (Way way : {Hidden, Destroyed, Recycled}) {
        SCOPED_TRACE(way);
        engine::Ref<MonsterObj> monster = Enter(way + 2, {0, 0, 2});
        player->m_CancelMonsterTargetDis = 20;
        player->m_SelectTargetObject = monster.Get();
        Cast(1);
        Play(0.2);
        ASSERT_TRUE(player->IsAttacking());
        ASSERT_EQ(Running(), 1u);
        // The cell has hung the object of the skill below the target. Whatever happens to the
        // target's body from here on happens to the running skill too, and the caster has to be
        // released all the same.
        ASSERT_EQ(monster->Owner().FindAllBelow<SkillBase>().size(), 1u);
        if (way == Destroyed)
            runtime.Destroy(&monster->Owner());
        else if (way == Hidden)
            monster->Owner().SetActive(false);
        else
            monster->RecycleObj();
        Play(2);
        EXPECT_TRUE(player->IsStanding());
        EXPECT_EQ(Running(), 0u);
        // A destroyed monster has no object left to search.
        if (way == Destroyed) continue;
        // The search has to include inactive objects, since the hidden monster is one. He may keep
        // the skill below him, but a recycled body must have none, or it would carry the old skill
        // into its next use.
        EXPECT_THAT(monster->Owner().FindAllBelow<SkillBase>(true), testing::SizeIs(way == Hidden ? 1 : 0));
    }
}

TEST_F(Fighters, CasterAlwaysLandsAfterSkyAttack) {
    Begin(Skill(R"(<bossDeathFromSky riseTime="0.2" prepareDownTime="0.5" downTime="0.8"
        prefabPath="Skill/BossDeathFromSky"/>)"),
          "", {{"Skill/BossDeathFromSky.template", R"({"components": [{"class": "BossDeathFromSky"}]})"}});
    SettingManager::Instance().SetPicSetting(2);
    engine::SceneObject& shadow = player->GetTransform().FindChild("fx_shadow(Clone)")->Owner();
    player->m_CancelMonsterTargetDis = 20;
    // A breakTime of 0 means that the attack runs to its end, and an empty landsAt means that the
    // player comes down where he started, at {1, 0, 1}.
    struct {
        const char* what;
        double breakTime;  // seconds after the beginning
        bool targetLeaves;
        Vec3 landsAt;
    } cases[] = {{"onto his target", 0, false, {0, 0, 4}},
                 {"whose target has left", 0, true, {}},
                 {"broken off on the ground", 0.1, false, {}},
                 {"broken off in the air", 0.3, false, {}}};
    // Goes up by one when the rise into the sky is announced and down by one at its end. It is 0
    // again only if the two events came in equal numbers, also when the attack was broken off.
    int inTheSky = 0;
    for (auto [event, change] : {std::pair(GE_BOSS_RISE_TO_SKY_START, 1), {GE_BOSS_RISE_TO_SKY_END, -1}}) {
        // The change is captured by value because it differs for the two listeners and ends with
        // its round of the loop, while the counter is shared by reference.
        CoreEntry::gEventMgr()->AddListener(
            event, EventMgr::EventFunction([&, change](GameEvent, EventParameter*) { inTheSky += change; }));
    }
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        player->SetPosition(Vec3{1, 0, 1});
        engine::Ref<MonsterObj> monster = Enter(2, {0, 0, 4});
        player->m_SelectTargetObject = monster.Get();
        Cast(1);
        // After 0.3 seconds the rise of 0.2 is over and the player is at height 5. After 0.1 he is
        // still on the ground and no rise has been announced, but his shadow is already hidden.
        Play(each.breakTime > 0 ? each.breakTime : 0.3);
        EXPECT_FALSE(shadow.ActiveSelf());
        EXPECT_EQ(player->GetPosition().y, each.breakTime == 0.1 ? 0 : 5);
        EXPECT_EQ(inTheSky, each.breakTime == 0.1 ? 0 : 1);
        // The target goes while the player is in the air, so the landing can't take its place from
        // him any more.
        if (each.targetLeaves) monster->RecycleObj();
        if (each.breakTime > 0) player->Casts().BreakCurrentCastByHit(0);
        Play(1);
        EXPECT_TRUE(shadow.ActiveSelf());
        EXPECT_EQ(inTheSky, 0) << "who follows him with a camera hears of both";
        // Only the attack that runs to its end with its target present moves the player, to {0, 0,
        // 4}. The other three bring him back to his start.
        EXPECT_EQ(player->GetPosition(), each.landsAt == Vec3() ? Vec3(1, 0, 1) : each.landsAt);
        // Frees the server ID 2 for the monster of the next case. In the case where the target
        // leaves, he was recycled above.
        if (!each.targetLeaves) monster->RecycleObj();
        Play(0.5);
    }
}

TEST_F(Fighters, TeleportDuringSkyAttackLandsPlayer) {
    Begin(Skill(R"(<bossDeathFromSky riseTime="0.2" prepareDownTime="0.5" downTime="0.8"
        prefabPath="Skill/BossDeathFromSky"/>)"),
          "", {{"Skill/BossDeathFromSky.template", R"({"components": [{"class": "BossDeathFromSky"}]})"}});
    engine::SceneObject* ground = runtime.Create("ground");
    ground->SetLayer(engine::LayerNumber("ground"));
    // The box is 1 high with its centre at -0.5, so its upper side is at y = 0, the height checked
    // at the end.
    ground->GetTransform().SetPosition({0, -0.5f, 0});
    ground->AddComponent<engine::BoxCollider>()->SetSize({100, 1, 100});
    Cast(1);
    Play(0.3);
    EXPECT_EQ(player->GetPosition().y, 5);
    // Moves the player while the attack holds him at height 5. The rest of the attack must neither
    // put him back up there nor leave him hanging above the new place.
    player->SetPosition(Vec3{5, 0, 3});
    Play(1);
    EXPECT_NEAR(player->GetPosition().y, 0, 0.01f);
}

// A taunt makes the player attack a monster, and a duel notes his opponent. Only scripts give these effects, no row
// does.
TEST_F(Fighters, TauntForcesTargetAndDuelMarksOpponent) {
    Begin(
        Skill(R"(<damage type="1" hitTime="0.3" prefabPath="Skill/DamageCell"><fun angle="360" radius="4"/></damage>)"),
        "for id = 3000001, 3000003 do skill(id, {skillDisplayID = 1, min_dispk = 3}) end "
        "t_buff[1] = {id = 1, name = '', buff_type = 0, action_type = 0, buff_param3 = '', last_time = 1}");
    engine::Ref<MonsterObj> monster = Enter(2, {0, 0, 2}), other = Enter(3, {2, 0, 0});
    player->m_CancelMonsterTargetDis = 20;
    // Another monster is selected first, so that the change of target can only come from the
    // taunt.
    player->SelectTarget(other.Get());
    // Adds an ordinary buff from its row and then puts the effect into it by hand, in the order
    // Init, list, OnEnter. The new buff is taken from the back of the list. As the effect is in
    // the list, it ends together with its buff.
    auto give = [&](const engine::Ptr<BuffEffect>& effect) {
        auto data = engine::New<BuffData>();
        data->BufferInstanceID = 5;
        data->buffType = 1;
        data->Life = 1500;
        player->Buffs().Add(data, monster.Get(), false);
        auto buff = player->Buffs().List.back();
        effect->Init(buff->desc, player.Get(), monster.Get());
        buff->effects.push_back(effect);
        effect->OnEnter(buff.Get());
    };
    give(engine::New<TauntBuffEffect>());
    EXPECT_EQ(player->GetSelTarget(), monster.Get());
    EXPECT_TRUE(player->IsAttacking());
    // The taunt takes the controls from the player and adds one limit. Both are checked again at
    // the end, as a limit that stayed behind would go on holding him.
    EXPECT_FALSE(player->CanBeControlledByInput);
    EXPECT_EQ(player->Holds().AddedLimits().size(), 1u);
    player->m_AttackState->m_curSkillBase->m_hitActor = monster.Get();
    give(engine::New<DuelBuffEffect>());
    EXPECT_TRUE(player->Buffs().DuelOpponent.Alive());
    Play(1.1);
    EXPECT_FALSE(player->Buffs().DuelOpponent.Alive()) << "for its own time";
    monster->RecycleObj();  // there is nobody to run to at the end
    Play(1);
    // With the buffs gone, all that the taunt had changed must be undone. The player also has to
    // be where he began, as he had his target within reach and then none to run to.
    EXPECT_THAT(player->Buffs().List, IsEmpty());
    EXPECT_TRUE(player->CanBeControlledByInput);
    EXPECT_EQ(player->Holds().AddedLimits().size(), 0u);
    EXPECT_EQ(player->GetPosition(), Vec3());
}

// Showing how far the next skill reaches doesn't end the running cast.
TEST_F(Fighters, ShowingSkillRangeKeepsCurrentCast) {
    // The text ends with the closing tag of the skill, so each of the two opening tags below is
    // completed by it.
    const std::string blow =
        R"(<damage type="1" hitTime="0.3" prefabPath="Skill/DamageCell"><fun angle="360" radius="4"/></damage></skill>)";
    Begin(R"(<skill skillID="1" prefabPath="Skill/SkillBase">)" + blow +
              R"(<skill skillID="2" prefabPath="Skill/SkillBase">)" + blow,
          "t_effect[2] = {range = 5, distance = 4, angle = 360, max_num = 9, delay = 0} skill(2, {effect_1 = 2})",
          {{"Effect/skill/remain/fx_yujing_yuanlan.template", "{}"}});
    Enter(2, {2, 0, 0});
    Cast(1);
    Play(0.1);
    player->Casts().ShowSkillScope(2);
    EXPECT_TRUE(player->Casts().Warning);
    // The mark on the ground is drawn by a running skill of its own, which makes two with the
    // cast. This is why hiding it must end skill 2 and leave skill 1 alone.
    EXPECT_EQ(Running(), 2u);
    Play(0.05);
    player->Casts().HideSkillScope(2);
    Play(0.05);
    EXPECT_EQ(Running(), 1u) << "what has drawn the mark goes with it";
    EXPECT_TRUE(player->IsAttacking());
    // The blow is still to come when the mark is hidden, so this hit shows that the cast went on
    // to its end.
    EXPECT_EQ(Hits(1), "2 at 0.2");
    EXPECT_TRUE(player->IsStanding());
    EXPECT_EQ(Running(), 0u);
}

// With syncOwnerPosition, the cell takes its caster to the target. Showing the range runs the same
// cell but must leave the player at z = 0, while the real cast that follows takes him to z = 2.
TEST_F(Fighters, ShowingSkillRangeDoesNotMovePlayer) {
    Begin(Skill(R"(<positionCell attachToActor="1" syncOwnerPosition="1" prefabPath="Skill/PositionCell"/>)"));
    player->m_CancelMonsterTargetDis = 20;
    player->m_SelectTargetObject = Enter(2, {0, 0, 2});
    player->Casts().ShowSkillScope(1);
    Play(0.1);
    EXPECT_EQ(player->GetPosition().z, 0);
    // Hides the mark through the event and not by a direct call. The event names the player's
    // object, so that it is clear whose mark is meant.
    auto hidden = EventParameter::Get(1);
    hidden->goParameter = &player->Owner();
    CoreEntry::gEventMgr()->TriggerEvent(GE_NOTIFY_HIDE_SKILL_SCOPE, hidden);
    Cast(1);
    Play(0.1);
    EXPECT_EQ(player->GetPosition().z, 2);
    // The target leaves, and its body goes back to its pool.
    player->m_SelectTargetObject->Owner().SetActive(false);
    // The position is changed after the body became inactive. A skill that still followed it would
    // jump to z = 50, but it must stay at z = 2, where the target was last seen.
    player->m_SelectTargetObject->SetPosition(Vec3{50, 0, 50});
    Play(0.1);
    // With exactly one skill running, the first SkillBase found below is the one of this cast. The
    // assertion also guards the access to element 0.
    ASSERT_EQ(Running(), 1u);
    EXPECT_EQ(runtime.FindComponents(engine::TypeOf<SkillBase>())[0]->GetTransform().Position().z, 2);
}

// The part sits on the root of the effect, so placing it moves the whole effect, from the ground
// up to the spine at y = 1.
TEST_F(Fighters, SkillPlacesEffectPartsOnBody) {
    Begin("");
    engine::SceneObject* effect = runtime.Create("effect");
    auto* part = effect->AddComponent<EfxSetAttachPoint>();
    part->m_attachPointEnum = E_Spine;
    part->m_isSelfAttach = false;
    SkillEfx::AttachPartsToBody(*effect, *player);
    Play(0.1);
    EXPECT_EQ(effect->GetTransform().Position().y, 1);
}

TEST_F(Fighters, ActionCellRestoresSpeedAndHidesWarning) {
    Begin(Skill(R"(<actionCell name="hit001" delayTime="0.1" prefabPath="Skill/ActionCell"><rect width="2" length="6"/>
                   <setStartTime value="0"/><speed value="3"/></actionCell>)"),
          "",
          {{"Skill/ActionCell.template", R"({"components": [{"class": "ActionCell"}]})"},
           {"Effect/skill/remain/fx_yujing_changfang.template", R"({"name": "warning"})"}});
    MonsterObj* monster = Enter(2, {0, 0, 2});
    monster->Casts().CastFromServer(1, 2, 1, 0, 0);
    // Stops at 0.06 seconds, before the delay of 0.1 is over, and goes there in steps of 0.01. The
    // warning is then already visible while the monster still plays the attack of the skill.
    Play(0.06, 0.01);
    engine::SceneObject* warning = runtime.Find("warning(Clone)");
    ASSERT_TRUE(warning);
    // The mark is scaled to 1.1 times the length of the rectangle: 6 * 1.1 = 6.6.
    EXPECT_NEAR(warning->GetTransform().LocalScale().z, 6.6f, 1e-3f);
    EXPECT_EQ(monster->GetCurPlayAction(), "attack001");
    Play(0.1);
    EXPECT_EQ(monster->GetCurPlayAction(), "hit001");
    // This is the monster's own state of the clip, which is also played when he staggers. The
    // speed of 3 set by the cell would remain in it after the cast if nobody put it back.
    const auto clip = monster->GetComponent<engine::ClipPlayer>()->State("hit001");
    EXPECT_EQ(clip->speed, 3);
    Play(1);
    EXPECT_FALSE(warning->ActiveInHierarchy());
    EXPECT_EQ(clip->speed, 1) << "whoever strikes him next sees him stagger as ever";
}

// When a cast ends while its caster casts the same skill again, the clip keeps the speed of the new cast.
TEST_F(Fighters, EndingCastKeepsSpeedOfNextCast) {
    Begin(Skill(R"(<actionCell name="attack001" delayTime="0" prefabPath="Skill/ActionCell">
                   <setStartTime value="0"/><speed value="2"/></actionCell>)"),
          "skill(1, {subtype = 6, skill_end = 1500})",
          {{"Skill/ActionCell.template", R"({"components": [{"class": "ActionCell"}]})"}});
    MonsterObj* monster = Enter(2, {0, 0, 2});
    const auto clip = monster->GetComponent<engine::ClipPlayer>()->State("attack001");
    // A speed that was set apart from any skill. The end of a cast may only restore the clip which
    // it has changed itself.
    monster->SetActionSpeed("stand", 0.5f);
    monster->Casts().CastFromServer(1, 2, 1, 0, 0);
    Play(1.3);
    // A cast lasts 1.5 seconds. The second begins at 1.3, so both run at 1.4, and at 1.6 only the
    // second is left. The end of the first must not reset the speed of 2 that the second needs. It
    // goes back to 1 when the second has ended too, at about 2.8.
    monster->Casts().CastFromServer(1, 2, 1, 0, 0);
    Play(0.1);
    ASSERT_EQ(Running(), 2u);
    Play(0.2);
    ASSERT_EQ(Running(), 1u);
    EXPECT_EQ(monster->GetCurPlayAction(), "attack001");
    EXPECT_EQ(clip->speed, 2);
    Play(2);
    EXPECT_EQ(clip->speed, 1);
    EXPECT_EQ(monster->GetComponent<engine::ClipPlayer>()->State("stand")->speed, 0.5f) << "nobody has hurried that";
}

// The three curves follow each other, 3 long each, and their hit times add up: 0.2, then 0.5, then
// 0.8. The monsters at z = 2, 5 and 8 stand in one stretch each. Monster 5 stands 1.5 to the side,
// outside the width of 2, which reaches 1 to either side.
TEST_F(Fighters, CurveDamageMovesAwayFromCaster) {
    Begin(Skill(R"(<curveDamage prefabPath="Skill/CurveDamageCell">
        <curve offsetAngle="0" length="3"><damageCell hitTime="0.2" width="2" length="3"/></curve>
        <curve offsetAngle="0" length="3"><damageCell hitTime="0.3" width="2" length="3"/></curve>
        <curve offsetAngle="0" length="3"><damageCell hitTime="0.3" width="2" length="3"/></curve></curveDamage>)"));
    for (int id : {2, 3, 4}) Enter(id, {0, 0, static_cast<float>(id) * 3 - 4});
    Enter(5, {1.5f, 0, 2});
    Cast(1);
    EXPECT_EQ(Hits(1.2), "2 at 0.2, 3 at 0.5, 4 at 0.8");
}

TEST_F(Fighters, ChargeHitsEachTargetOnce) {
    Begin(Skill(R"(<colliderDamage prefabPath="Skill/CollideDamageCell"/>)"));
    for (int id : {2, 3}) Enter(id, {0, 0, static_cast<float>(id) * 3});
    Enter(4, {5, 0, 6});
    // Another character's collision hurts nobody.
    auto collision = EventParameter::Get();
    // Both objects of the event are monster 4, so it reports a collision in which the player has
    // no part. It is sent during his charge, when a listener that didn't compare the objects would
    // take it for his own.
    collision->goParameter = &CoreEntry::gActorMgr()->GetActorByServerID(4)->Owner();
    collision->goParameter1 = collision->goParameter;
    Cast(1);
    std::string hits = Hits(0.1);
    CoreEntry::gEventMgr()->TriggerEvent(GE_MOVE_COLLIDE_TARGET, collision);
    // Moves the player by 1 every 0.02 seconds, past the monsters at z = 6 and 9. Monster 4 stands
    // 5 to the side and isn't touched.
    for (int step = 0; step <= 12; ++step) {
        player->SetPosition(Vec3{0, 0, static_cast<float>(step)});
        hits += Hits(0.02, 0.02);
    }
    // The texts of several calls are joined without a separator: "2 at 0.0" and "3 at 0.0". Each
    // call counts the time from its own start. A second hit on the same monster would make the
    // text longer.
    EXPECT_EQ(hits, "2 at 0.03 at 0.0");
}

TEST_F(Fighters, ZeroLengthDashStaysInPlaceAndEnds) {
    auto dash = [](const char* id, const char* stops) {
        return std::string(R"(<skill skillID=")") + id +
               R"(" prefabPath="Skill/SkillBase"><moveAttack moveDistance="0" prefabPath="Skill/CurveMoveCell">
                   <efx prefab="Effect/dash"/><isStopForTarget value=")" +
               stops + R"("/></moveAttack></skill>)";
    };
    Begin(dash("1", "false") + dash("2", "true"), "",
          {{"Skill/CurveMoveCell.template", R"({"components": [{"class": "CurveMoveCell"}]})"},
           {"Effect/dash.template", "{}"}});
    runtime.Create("ground")->AddComponent<engine::BoxCollider>()->SetSize({99, 0.1f, 99});
    // Takes the first box collider in the scene to be the ground created just above, so no other
    // box may be added before it.
    runtime.FindComponents(engine::TypeOf<engine::BoxCollider>())[0]->Owner().SetLayer(engine::LayerNumber("ground"));
    player->m_CancelMonsterTargetDis = 20;
    player->m_SelectTargetObject = Enter(2, {0, 0, 0.3f});  // nearer than he stops
    for (int32_t skill : {1, 2}) {
        Cast(skill);
        Play(0.2);
        // The first dash shows its effect although it goes nowhere. The second stops for a target
        // that is already too near, and shows none.
        EXPECT_EQ(runtime.FindComponents(engine::TypeOf<EfxAttachActionPool>()).size(), skill == 1 ? 1u : 0u);
        // This check also fails if a dash of length 0 leads to a position that isn't a number, as
        // no comparison with such a value holds.
        EXPECT_NEAR(player->GetPosition().z, 0, 0.01);
        EXPECT_FALSE(player->CanBeControlledByInput);
        Play(1.5);
        EXPECT_TRUE(player->CanBeControlledByInput);
    }
}

// The skill here is a bare component that was never cast, so it has neither a caster nor a target
// set by one. Scripts can still reach its cells, and their calls must neither crash nor move the
// monster.
TEST_F(Fighters, UncastSkillCellsSurviveScriptCalls) {
    Begin("");
    Enter(2, {0, 0, 1});
    auto* skill = runtime.Create("skill")->AddComponent<SkillBase>();
    LuaMgr::Instance()->Globals()->Set("skill", engine::Ref(skill));
    for (const char* cell : {"PositionCell", "FocusAttackCell", "ThrowCell"}) {
        auto* part = runtime.Create("cell")->AddComponent(*runtime.Types().Find(cell));
        LuaMgr::Instance()->Globals()->Set("cell", engine::Ref(part));
        // Not all of these cells need to have both methods. The pcall turns a missing method or a
        // refused call into a script error that is dropped, and the loop goes on with the next
        // name.
        LuaMgr::Instance()->DoString(R"(
            cell.m_skillBase = skill
            for _, call in ipairs {"Reset", "DoFocusAction"} do pcall(function() cell[call](cell) end) end)");
    }
    EXPECT_EQ(CoreEntry::gActorMgr()->GetActorByServerID(2)->GetPosition(), Vec3(0, 0, 1));
}

TEST_F(Fighters, SummonedHelpersStandInPatternAndLeave) {
    Begin("");
    // Places are 3 apart and seen from a player at the origin. Pattern 1 fills rows of three in
    // front of him, the middle first, so index 3 starts the second row at z = 6. An index past the
    // end of a pattern, such as 6 in pattern 1 or 8 in pattern 0, and the unknown pattern 5 give
    // {0, 0, 0}.
    const struct {
        int32_t pattern, index;
        Vec3 place;
    } cases[] = {{1, 0, {0, 0, 3}},   {1, 1, {3, 0, 3}},  {1, 2, {-3, 0, 3}}, {1, 3, {0, 0, 6}}, {1, 6, {}},
                 {0, 7, {-3, 0, -3}}, {2, 0, {0, 0, -3}}, {0, 8, {}},         {5, 0, {}}};
    auto* cell = runtime.Create("cell")->AddComponent<SummonCell>();
    for (auto [pattern, index, place] : cases) {
        auto desc = engine::New<SummonCellDesc>();
        desc->npcPosType = pattern;
        cell->Init(desc, nullptr);
        EXPECT_EQ(cell->GetSummonPos(&player->GetTransform(), index), place) << pattern << ' ' << index;
    }
    // Summoned helpers leave when their time is over; OnSummonKillAll removes the others.
    for (int id : {2, 3})
        player->m_skillSummonList.push_back({1, Enter(id, {5, 0, 5})->EntityID, 0.5f, runtime.Time().time, false});
    // With the greatest float as its lifetime, this helper doesn't run out of time and is still in
    // the list for OnSummonKillAll.
    player->m_skillSummonList.push_back({1, Enter(4, {5, 0, 5})->EntityID, std::numeric_limits<float>::max(), 0, true});
    Play(0.6);
    EXPECT_EQ(player->m_skillSummonList.size(), 1u);
    SummonCell::OnSummonKillAll(player.Get());
    EXPECT_THAT(player->m_skillSummonList, IsEmpty());
    // Emptying the list isn't enough; the actor itself must have left the scene.
    EXPECT_FALSE(CoreEntry::gActorMgr()->GetActorByServerID(4));
}

}  // namespace
}  // namespace QEND

// The time that the HUD takes in the thick of a fight: 200 bars over people who all walk and lose health, 100 numbers
// that fly over them, and all skill buttons, some of them cooling down.
#include "Compare.h"
#include "actor/ActorHealth.h"
#include "actor/MonsterObj.h"
#include "core/EventNames.h"
#include "data/PlayerData.h"
#include "data/SkillData.h"
#include "hud/FlyTextManager.h"
#include "hud/HudWorld.h"
#include "hud/SkillUIParentImpl.h"
#include "net/msg/Skill.h"

namespace QEND {
namespace {

// The fixture plays the same fight twice, first without the HUD and then with it, so that the test
// can subtract one from the other. SetUp measures the first part before it opens any panel or bar.
// Frame drives both parts and sends hits only once `hit` is set, which is what separates them. The
// fighters, the frame counter and the first results are shared by SetUp and the test.
class HudCosts : public HudWorld {
protected:
    void SetUp() override {
        HudWorld::SetUp();
        PlayerObj* player = EnterPlayer();
        PlayerData::Instance().BaseAttr->SetProf(1);
        // The first entry spells out its type, and the braces after it become pairs of the same
        // type.
        for (auto [group, skill] : {std::pair(1, 3000001), {3, 1011}, {4, 1012}, {5, 1013}, {6, 1014}})
            SkillData::Instance().Skills[group] = skill;
        for (int i = 0; i < 200; ++i) fighters.push_back(Enter<MonsterObj>(AT_MONSTER, 10 + i, "Snowling", 101));
        for (int i = 0; i < 5; ++i) Frame();
        withoutHud = MeasureFrames("a frame without the HUD");
        allocationsWithoutHud = CountAllocations([this] { Frame(); });
        panels->Open("UIMain")->SetEnabled(false);  // without the work of its script in each frame
        for (MonsterObj* fighter : fighters) fighter->Health->OnCreateHPBar();
        IModule* texts = FlyTextManager::Newer(runtime.Create("ModuleRoot"));
        texts->LoadSrv(ModuleServer::MS());
        texts->InitializeSrv();
        hit = engine::New<MsgData_sCastEffect>();
        // Longer than a number flies, so the count in the air has levelled off: two a frame for 57
        // frames make about 114.
        for (int i = 0; i < 90; ++i) Frame();
        auto cooldown = engine::New<MsgData_sCooldown>();
        cooldown->CasterID = player->ServerID;
        cooldown->SkillID = 1011;
        cooldown->CD = 60000;
        casts->OnMagicCollDown(*cooldown);
    }

    void Frame() {
        ++frame;
        for (size_t i = 0; i < fighters.size(); ++i) {
            // Fighters stand one radian apart on a circle of radius 6 and turn by 0.01 each frame,
            // so each one moves about 0.06.
            const float angle = static_cast<float>(i) + static_cast<float>(frame) * 0.01f;
            fighters[i]->SetPosition({std::cos(angle) * 6, 0, std::sin(angle) * 6});
            // A tenth of the fighters, 20 of 200, change in each frame. Health runs from 99 down
            // to 10 and starts again, so it never reaches zero.
            if ((i + frame) % 10 == 0) SetHealth(*fighters[i], static_cast<int64_t>(99 - frame % 90));
        }
        // Each number flies for 57 frames.
        for (size_t i = 0; hit && i < 2; ++i) {
            // Goes through the fighters in pairs: frame 1 hits numbers 2 and 3, frame 100 hits 0
            // and 1. One message serves for all hits, so it is changed before each event.
            hit->TargetID = fighters[(frame * 2 + i) % fighters.size()]->ServerID;
            hit->Damage = static_cast<double>(10 + frame % 50);
            CoreEntry::gEventMgr()->TriggerEvent(GE_SC_SKILLEFFECT, EventParameter::Get(hit));
        }
        Step(0.016);
    }
    FrameCosts::Summary MeasureFrames(const std::string& name) {
        FrameCosts costs;
        for (int i = 0; i < 1000; ++i) costs.Measure([this] { Frame(); });
        return costs.PrintSummary(name);
    }

    std::vector<MonsterObj*> fighters;
    engine::Ptr<MsgData_sCastEffect> hit;
    size_t frame = 0;
    // A frame without the HUD.
    FrameCosts::Summary withoutHud{};
    int64_t allocationsWithoutHud = 0;
};

TEST_F(HudCosts, TwoHundredBarsCostLessThanAMillisecond) {
    int flying = 0;
    for (engine::Component* text : runtime.FindComponents(engine::TypeOf<FlyText>()))
        flying += CommonTools::IsRenderActive(text->GetTransform());
    // Makes sure that the load is really there; otherwise the limits below would hold for an empty
    // screen.
    EXPECT_GE(flying, 100);
    const auto withHud = MeasureFrames("with it");
    EXPECT_LE(withHud.median - withoutHud.median, 1);
    EXPECT_LE(withHud.percentile99 - withoutHud.percentile99, 2);
    EXPECT_LE(withHud.worst - withoutHud.worst, 8);
    int64_t minAllocations = CountAllocations([&] { Frame(); });
    // The least of six single frames counts, since a script may allocate in some of them.
    for (int i = 0; i < 5; ++i) minAllocations = std::min(minAllocations, CountAllocations([&] { Frame(); }));
    EXPECT_LE(minAllocations, allocationsWithoutHud) << "but where a script begins something anew";
}

}  // namespace
}  // namespace QEND

// The skill files: their rows and cells, what is reported as wrong, and how the game chooses a skill by them.
#include "config/GameDBMgr.h"
#include "core/LuaMgr.h"
#include "engine/math/Random.h"
#include "res/PackedContent.h"
#include "types.h"

namespace QEND {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Optional;

// Builds the four XML skill files in memory, lets GameDBMgr load them, and checks the rows and the
// skill ids it answers with. PackSkillFiles has to run before db is used, because it sets db after
// packing; a test that packs by itself sets db too. LoadCells puts cells into a single skill row
// with id 1, and LoadFirstCell goes on to the first cell of its cast stage. Wrong input is checked
// through the log, either as raw lines or through Problems().
class SkillData : public PackedContent {
protected:
    // Adds the config types to the runtime before a test packs its files, so that scripts can name
    // them, as ScriptsSeeTheRows does with GameDBMgr.
    SkillData() { AddConfigTypes(runtime.Types()); }
    // Packs the skill files with these rows, and loads them. A file whose rows are left out is empty.
    void PackSkillFiles(const std::string& displays, const std::string& composes = "", const std::string& changes = "",
                        const std::string& behits = "") {
        // Left-out rows still give a well-formed file with a bare root, which is not the same as
        // an absent file: MissingFileKeepsOthersLoaded shows that an absent one is reported and
        // delays the rest.
        auto file = [](const char* name, const std::string& rows) {
            return Text{std::string("Data/skill/") + name + ".xml", "<root>" + rows + "</root>"};
        };
        Pack({{"Lua/main.lua", ""},
              file("SkillClassDisplayDesc", displays),
              file("ComposeSkillDesc", composes),
              file("ChangeSkillDesc", changes),
              file("SkillBehitDisplayDesc", behits)});
        // With all four files well formed, the rows can be read right after this, without a step
        // of the runtime.
        db = CoreEntry::gGameDBMgr();
    }
    // Returns the display row of a skill with these cells.
    engine::Ptr<SkillClassDisplayDesc> LoadCells(const std::string& cells) {
        PackSkillFiles("<skill skillID=\"1\" prefabPath=\"skill/one\">" + cells + "</skill>");
        auto desc = db->GetSkillClassDisplayDesc(1);
        // A rejected row comes back as null, so the logged problems are printed to show which cell
        // was refused.
        EXPECT_TRUE(desc) << testing::PrintToString(Problems());
        return desc;
    }
    // Returns the first cell of the row's cast stage.
    template <class T>
    engine::Ptr<T> LoadFirstCell(const std::string& cell) {
        // Cells that give no stage land in the cast stage, so a test can leave the attribute out
        // and still find its cell here.
        auto desc = LoadCells(cell);
        EXPECT_FALSE(desc->castStageDataList.empty());
        auto made = desc->castStageDataList.at(0).As<T>();
        EXPECT_TRUE(made);
        return made;
    }
    int32_t ComposedSkillId(int32_t source, int32_t destination) {
        auto desc = db->GetComposeSkillDesc(source, destination);
        // 0 stands for "no skill composed"; the rows of these tests use other ids, so the two
        // can't be confused.
        return desc ? desc->composeSkillID : 0;
    }

    engine::Ref<GameDBMgr> db;
};

// --- Files

TEST_F(SkillData, LoadsWhenComponentStarts) {
    // The element names a, b and c differ on purpose: a row is known by its place under the root
    // and not by its name. The XML comment between them makes no row. Id 5 comes twice, and its
    // second row is reported and dropped.
    PackSkillFiles(
        R"(<a skillID="5"/><b skillID="5" prefabPath="second"/><!-- no row --><c skillID="6"/>)",
        R"(<a srcSkillID="1" dstSkillID="2" composeSkillID="3"/>)",
        R"(<a srcSkillID="1" dstSkillID="2" changeType="9"/><a srcSkillID="1" dstSkillID="3" changeType="1"/>)",
        R"(<a weight="3" body="2"/>)");
    EXPECT_EQ(GameDBMgr::instance(), db);
    auto lines = log.Take();
    EXPECT_THAT(lines, Contains("E SkillClassDisplayDescMap ID 重复 skillID:5"));
    EXPECT_THAT(lines.back(), HasSubstr("加载XML结束"));
    auto row = db->GetSkillClassDisplayDesc(5);
    EXPECT_EQ(row->prefabPath, "") << "the first of an id stays";
    EXPECT_THAT(row->castStageDataList, IsEmpty());
    EXPECT_FALSE(row->movePosAttackDesc || row->prepareStage);
    EXPECT_FALSE(db->GetSkillClassDisplayDesc(7));
    EXPECT_EQ(ComposedSkillId(1, 2), 3) << "a single one is taken, without ratio and order";
    // Of the two rows for skill 1, the one with changeType 9 is passed over and the one with
    // changeType 1 matches CST_DISTANCE, which gives 3. Skill 2 is no source in any row and gives
    // -1, not 0.
    EXPECT_EQ(db->GetChangeSkillID(1, CST_DISTANCE), 3);
    EXPECT_EQ(db->GetChangeSkillID(2, CST_DISTANCE), -1);
}

TEST_F(SkillData, MissingFileKeepsOthersLoaded) {
    // ComposeSkillDesc is left out and ChangeSkillDesc is malformed, so both ways of failing are
    // met between two good files.
    Pack({{"Data/skill/SkillClassDisplayDesc.xml", "<root><a skillID=\"5\"/></root>"},
          {"Data/skill/ChangeSkillDesc.xml", "<root><broken></root>"},
          {"Data/skill/SkillBehitDisplayDesc.xml", "<root><a weight=\"3\" body=\"2\"/></root>"}});
    db = CoreEntry::gGameDBMgr();
    EXPECT_THAT(log.Take(), Contains("L open xml faild! Data/skill/ComposeSkillDesc"));
    EXPECT_TRUE(db->GetSkillClassDisplayDesc(5));
    // The absent file holds up the files after it: the hits are not there yet, although their file
    // is good. After the three steps below they are, and the malformed file has been reported on
    // the way.
    EXPECT_FALSE(db->GetSkillBehitDisplayDesc(3, 2));
    for (int i = 0; i < 3; ++i) runtime.Step(0.01);
    EXPECT_THAT(log.Take(), Contains(HasSubstr("error!  load XML   path:Data/skill/ChangeSkillDesc")));
    EXPECT_TRUE(db->GetSkillBehitDisplayDesc(3, 2));
    // The file that was not found acts like one without rows: the lookup answers with nothing and
    // does not fail.
    EXPECT_EQ(ComposedSkillId(1, 2), 0);
}

TEST_F(SkillData, BrokenRowsAreReportedAndSkipped) {
    // Four bad rows come before the good row 5: no id, an id that is not a number, a damage cell
    // without hitTime, and a radius of 2.5 where a whole number is needed. In the hits, 40000 does
    // not fit the range of a body, and the last row repeats the key 1 and 2.
    PackSkillFiles(
        R"(<a/><a skillID="x1"/><a skillID="3"><damage type="1"/></a><a skillID="4"><buffFactoryCell radius="2.5"/></a>
            <a skillID="5"/>)",
        "", "", R"(<a weight="1" body="40000"/><a weight="1" body="2"/><a weight="1" body="2" isNonControl="true"/>)");
    // ElementsAre fixes both the number and the order of the reports: one for each bad row, file
    // after file.
    EXPECT_THAT(Problems(), ElementsAre("E Data/skill/SkillClassDisplayDesc: line 1: <a> skillID: missing",
                                        HasSubstr("line 1: <a> skillID: \"x1\" is not a whole number"),
                                        HasSubstr("line 1: <damage> hitTime: missing"),
                                        HasSubstr("line 1: <buffFactoryCell> radius: \"2.5\""),
                                        HasSubstr("SkillBehitDisplayDesc: line 1: <a> body"), HasSubstr("line 1: ")));
    // One bad cell costs the whole row, not just the cell.
    EXPECT_FALSE(db->GetSkillClassDisplayDesc(3));
    EXPECT_TRUE(db->GetSkillClassDisplayDesc(5));
    // The repeated row had isNonControl="true"; false shows that the first row was kept.
    EXPECT_FALSE(db->GetSkillBehitDisplayDesc(1, 2)->isNonControl);
}

TEST_F(SkillData, FindsHitsByWeightAndBody) {
    // The first row has two behit elements. The later one replaces the earlier, so the type is 4
    // and the action "old" is gone.
    PackSkillFiles("", "", "", R"(
        <a weight="3" body="2" isNonControl="true">
            <behit type="1"><action name="old"/></behit>
            <behit type="4"><nonControlTime value="1500" reset="true"/><action name="up"/><action name="down"/></behit>
        </a>
        <a weight="-1" body="5" isNonControl="True"><behit type="4"/></a>)");
    auto hit = db->GetSkillBehitDisplayDesc(3, 2);
    EXPECT_EQ(hit->behitType, BT_HITSKY);
    EXPECT_EQ(hit->nonControlSet.keepTime, 1500);
    EXPECT_TRUE(hit->nonControlSet.canReset);
    EXPECT_THAT(hit->actionList, Optional(ElementsAre("up", "down")));
    // Weight and body are cut to 16 bits for the key: 3 + 65536 = 65539 leaves 3 in the low 16
    // bits, so the same row is found.
    EXPECT_EQ(db->GetSkillBehitDisplayDesc(3 + 65536, 2), hit);
    auto other = db->GetSkillBehitDisplayDesc(-1, 5);
    // The row says "True" with a capital, which this attribute does not take as true.
    EXPECT_FALSE(other->isNonControl);
    EXPECT_EQ(other->behitType, BT_NONE);
    // Without action elements the list is absent, not empty.
    EXPECT_EQ(other->actionList, std::nullopt);
    // Weight and body are not interchangeable: the row is stored under 3 and 2, and 2 and 3 finds
    // nothing.
    EXPECT_FALSE(db->GetSkillBehitDisplayDesc(2, 3));
}

// --- Composed skills

// Returns the row that composes skill 1 and `destination` into `composed`. `action` holds attributes of its action.
std::string ComposeRow(int32_t destination, int32_t composed, const std::string& action) {
    // All composed rows share source 1 and a changeTime of 0.5, so a test varies just the
    // destination, the result and the attributes that decide the choice.
    return "<a srcSkillID=\"1\" dstSkillID=\"" + std::to_string(destination) + "\" composeSkillID=\"" +
           std::to_string(composed) + "\"><action changeTime=\"0.5\" " + action + "/></a>";
}

TEST_F(SkillData, ComposedSkillsTakeTurns) {
    // Destination 2 has orders 3, 2 and 1 and is taken from the highest down. Destination 3 has
    // order 0 in both rows, which takes them out of the choice. Destination 4 has two equal
    // orders, where the first row wins; its second row also has a blank startTime, which must not
    // be refused.
    PackSkillFiles("", ComposeRow(2, 21, "order=\"3\" defaultOrder=\"3\"") +
                           ComposeRow(2, 22, "order=\"2\" defaultOrder=\"2\"") + ComposeRow(2, 23, "order=\"1\"") +
                           ComposeRow(3, 31, "order=\"0\"") + ComposeRow(3, 32, "order=\"0\"") +
                           ComposeRow(4, 41, "order=\"5\"") + ComposeRow(4, 42, "order=\"5\" startTime=\"\""));
    // The turn moves on because the skill that was used is passed back after each lookup. After 23
    // the round starts again with 21. ASSERT stops at the first wrong turn, since later turns
    // build on it.
    for (int32_t expected : {21, 22, 23, 21}) {
        ASSERT_EQ(ComposedSkillId(1, 2), expected);
        db->SetComposeSkillOrder(1, 2, expected);
    }
    // Skill 21 was the last one passed back, so by the round above 22 would be next. The reset,
    // given the destination, brings the choice back to 21.
    db->ResetComposeSkillOrder(2);
    EXPECT_EQ(ComposedSkillId(1, 2), 21);
    EXPECT_EQ(ComposedSkillId(1, 3), 0);
    EXPECT_EQ(ComposedSkillId(1, 4), 41);
    EXPECT_EQ(db->GetComposeSkillDesc(1, 4)->changeTime, 0.5f);
    // Skill 2 appears just as a destination, so as a source it has no rows.
    EXPECT_EQ(ComposedSkillId(2, 4), 0);
}

TEST_F(SkillData, ComposedSkillsFollowTheirRatios) {
    // Without orders, the ratios decide. For destination 2 they are 30, 0 and 70, which add up to
    // 100. The rows of destination 4 have neither ratio nor order.
    PackSkillFiles("", ComposeRow(2, 21, "ratio=\"30\"") + ComposeRow(2, 22, "ratio=\"0\"") +
                           ComposeRow(2, 23, "ratio=\"70\"") + ComposeRow(3, 31, "ratio=\"50\"") +
                           ComposeRow(3, 32, "ratio=\"150\"") + ComposeRow(4, 41, "") + ComposeRow(4, 42, ""));
    std::map<int32_t, int> drawn;
    for (int i = 0; i < 2000; ++i) ++drawn[ComposedSkillId(1, 2)];
    // Two different results mean that 22, with ratio 0, was not drawn, and that no draw came back
    // empty with 0.
    EXPECT_EQ(drawn.size(), 2u);
    // 2000 draws at 30 of 100 give 600 on average with a standard deviation of about 20, so a
    // margin of 150 does not fail by chance.
    EXPECT_NEAR(drawn[21], 600, 150);
    // A single draw has to give 32, so a ratio of 150 wins outright; sharing 50 and 150 by weight
    // would give 31 one time in four.
    EXPECT_EQ(ComposedSkillId(1, 3), 32);
    // Two rows without ratio and order give nothing, while a lone row like that is taken, as
    // LoadsWhenComponentStarts shows.
    EXPECT_EQ(ComposedSkillId(1, 4), 0);
}

// --- Cells

TEST_F(SkillData, CellsAreSortedByStageAndKind) {
    // The prefab paths are single letters, so that the order of a whole list can be read as one
    // word. The cells are mixed on purpose, to show that kind comes before place in the file.
    auto desc = LoadCells(R"(
        <immune startTime="1" keepTime="2" prefabPath="a"/>
        <cameraZoom playTime="1" distance="2" stage="0" prefabPath="b"/>
        <immune startTime="1" keepTime="2" stage="0" prefabPath="c"/>
        <damage type="1" hitTime="1" prefabPath="d"/>
        <damage type="1" hitTime="1" stage="2" prefabPath="e"/>
        <damage type="1" hitTime="1" stage="0" prefabPath="f"/>
        <unknown prefabPath="g"/>
        <moveAttack moveDistance="3" prefabPath="h"/>
        <prepareStage open="true" keepTime="1.5"><isLookAtTarget value="true"/></prepareStage>)");
    auto paths = [](const auto& cells) {
        std::string all;
        for (const auto& cell : cells) all += cell->prefabPath;
        return all;
    };
    // Stage 0 holds the damage f before the immune c, though c is written first.
    EXPECT_EQ(paths(desc->prepareStageDataList), "fc");
    // The cast stage runs damage, camera zoom, immune, dash. The zoom b says stage 0 and still
    // lands here. The damage e with stage 2 is in neither list, and the unknown element g is
    // dropped without a report.
    EXPECT_EQ(paths(desc->castStageDataList), "dbah");
    EXPECT_TRUE(desc->prepareStage->open && desc->prepareStage->isLookAtTarget);
    EXPECT_EQ(desc->prepareStage->keepTime, 1.5f);
    EXPECT_THAT(Problems(), IsEmpty());
}

TEST_F(SkillData, DamageAreaMatchesType) {
    struct Row {
        const char *cell, *warning;
        float angle, radius;
    };
    constexpr const char* fan = "Effect/skill/remain/fx_yujing_shanxing";
    constexpr const char* circle = "Effect/skill/remain/fx_yujing_yuan";
    constexpr const char* rectangle = "Effect/skill/remain/fx_yujing_changfang";
    // The effect is picked when the warning element is read, from the angle known by then. With
    // fun first, 360 gives the circle; with the warning first, the same angle comes too late and
    // the fan is taken. "True" with a capital gives no warning. A shape that does not fit the type
    // is ignored, so type 2 with fun keeps 0 and 0.
    const Row rows[] = {
        {R"(type="1"><fun angle="360" radius="4"/><warning value="true"/>)", circle, 360, 4},
        {R"(type="1"><warning value="true"/><fun angle="360" radius="4"/>)", fan, 360, 4},
        {R"(type="1"><fun angle="90" radius="4"/><warning value="True"/>)", "", 90, 4},
        {R"(type="2"><fun angle="90" radius="4"/>)", "", 0, 0},
        {R"(type="2"><rect width="3" length="10"/><warning value="true"/>)", rectangle, 3, 10},
        {R"(type="3"><fun angle="90" radius="4"/><warning value="true"/>)", "", 0, 0},
    };
    std::string cells;
    // All rows become damage cells of one skill. Cells of one kind keep their order in the file,
    // so index i below belongs to rows[i].
    for (const Row& row : rows) cells += std::string("<damage hitTime=\"1\" ") + row.cell + "</damage>";
    auto desc = LoadCells(cells);
    for (size_t i = 0; i < std::size(rows); ++i) {
        auto damage = desc->castStageDataList.at(i).As<OneDamageInfo>();
        EXPECT_EQ(damage->efxWarning, rows[i].warning) << rows[i].cell;
        EXPECT_EQ(damage->damageNode.funDamage.angle, rows[i].angle) << rows[i].cell;
        // The fan and the rectangle share their storage: angle lies where width is, and radius
        // where length is. So a radius of 4 is read back as length 4, and a width of 3 as angle 3.
        EXPECT_EQ(damage->damageNode.rectDamage.length, rows[i].radius) << rows[i].cell;
    }
}

TEST_F(SkillData, ReadsAllDamageParts) {
    // Flags are written both as "true" and as "1" or "0", and both forms must work. Of the two
    // cameraShake elements the second counts.
    auto damage = LoadFirstCell<OneDamageInfo>(R"(
        <damage type="1" hitTime="0.25" bUseRemain="0">
            <repeate value="true" diff="0.5" keep="3"/><skillWeight resetValue="7"/><notUseCurveMove value="true"/>
            <frameStop time="0.1" prefabPath="stop"/><dizzyState keepTime="2"/>
            <cameraShake prefabPath="old" blurtime="2"/><cameraShake prefabPath="shake" activeWhenHit="1"/>
        </damage>)");
    EXPECT_EQ(damage->hitTime, 0.25f);
    EXPECT_FALSE(damage->m_bUseRemain);
    EXPECT_TRUE(damage->isRepeatedly && damage->isNotUseCurveMove);
    EXPECT_EQ(damage->damageDiff, 0.5f);
    EXPECT_EQ(damage->keepTime, 3);
    EXPECT_EQ(damage->resetSkillWeight, 7);
    EXPECT_EQ(damage->frameStopDesc->frameStopTime, 0.1f);
    EXPECT_EQ(damage->frameStopDesc->prefabPath, "stop");
    EXPECT_EQ(damage->dizzyParamDesc->keepTime, 2);
    EXPECT_EQ(damage->cameraShakeDesc->prefabPath, "shake");
    EXPECT_TRUE(damage->cameraShakeDesc->activeWhenHit);
    // The blurtime of 2 stood in the first cameraShake; nothing of it may remain once the second
    // has replaced it.
    EXPECT_FALSE(damage->cameraShakeDesc->bBlur);
}

TEST_F(SkillData, BlankCameraValuesUseDefaults) {
    // A blurStart of two spaces counts as not given and yields the default -1, while the
    // blurDuration beside it is read as usual.
    auto zoom =
        LoadFirstCell<CameraZoomCellDesc>(R"(<cameraZoom playTime="1" distance="2" blurStart="  " blurDuration="3"/>)");
    EXPECT_EQ(zoom->blurStart, -1);
    EXPECT_EQ(zoom->blurDuration, 3);
}

TEST_F(SkillData, DashesAlsoFillBriefDescription) {
    // A dash is stored twice: as a full cell in its stage and as a brief description on the skill
    // row.
    auto desc = LoadCells(R"(<moveAttack moveDistance="5" stage="0"><efx prefab="dust"/><isCarryOffTarget value="true"/>
                         <resetDistance/></moveAttack>)");
    auto dash = desc->prepareStageDataList.at(0).As<MovePosAttackDesc>();
    EXPECT_TRUE(dash->isCarryOffTarget);
    EXPECT_FALSE(dash->isStopForTarget);
    EXPECT_EQ(dash->efxPrefab, "dust");
    // An empty resetDistance element shows up differently in the two: the full cell has no list at
    // all, the brief one has an empty list.
    EXPECT_EQ(dash->resetAimActorTypeList, std::nullopt);
    const MovePosAttackDesc& brief = *desc->movePosAttackDesc;
    // The brief description has the distance of 5 but takes over neither the effect nor the
    // carry-off flag from the child elements.
    EXPECT_FALSE(brief.isCarryOffTarget);
    EXPECT_EQ(brief.efxPrefab, "");
    EXPECT_EQ(brief.moveDistance, 5);
    EXPECT_THAT(brief.resetAimActorTypeList, Optional(IsEmpty()));
}

TEST_F(SkillData, ReadsProjectiles) {
    // Ends in the middle of an attribute, so that each use adds its own neerDistance and its own
    // closing.
    std::string shot = R"(<fireFlyAttack flySpeed="9" flyTime="1" fireTime="0" firePosObj="hand" bThroughFlag="1"
                          bAttachToSkill="1" neerDistance=)";
    auto desc =
        LoadCells(shot + "\"4\"/>" + shot +
                  R"("6"><bullet prefab="arrow" num="3" angle="15" disappearWhenTouchWall="0"/></fireFlyAttack>)");
    // The cells have distances of 4 and 6, and the skill row itself answers with 6.
    EXPECT_EQ(desc->neerDistance, 6);
    auto plain = desc->castStageDataList.at(0).As<FireFlyAttackDesc>();
    EXPECT_EQ(plain->firePos, "hand");
    // The first projectile has no bullet element, so hitting a wall ends it by default; the second
    // one turns that off with "0".
    EXPECT_TRUE(plain->bThroughFlag && plain->disappearWhenTouchWall);
    EXPECT_FALSE(plain->bAttachToSkill) << "only with a bullet";
    EXPECT_EQ(plain->displayLength, 8);
    auto arrows = desc->castStageDataList.at(1).As<FireFlyAttackDesc>();
    EXPECT_TRUE(arrows->bAttachToSkill);
    EXPECT_FALSE(arrows->disappearWhenTouchWall);
    EXPECT_EQ(arrows->bulletNum, 3);
    EXPECT_EQ(arrows->fAngle, 15);
}

TEST_F(SkillData, ReadsRemainingCellKinds) {
    // The cells are written in the order in which the kinds are sorted, so the iterator below
    // meets them just as they stand here.
    auto desc = LoadCells(R"(
        <summonCell posType="2"><npc npcID="7" count="2" followMe="TRUE"/><npc count="5"/></summonCell>
        <stealthCell disappearTime="0.5" duration="abc"/>
        <positionCell attachOffsetY="2" speed="3"><point x="1" z="3" endSkill="1"/><rotation speed="4"/></positionCell>
        <positionCell lookAtActor="0"/>
        <forceFactoryCell radius="12" isAoe="0"/>
        <compositedSkillCell><subSkillDesc skillId="8" delayTime="0.5"/><subSkillDesc/></compositedSkillCell>
        <curveDamage><curve offsetAngle="10" length="5"><damageCell hitTime="1" width="2" length="3"/></curve></curveDamage>
        <attackBreak breakDamageHP="100"><behitAction action="fall"/><UI used="true"/></attackBreak>
        <actionCell name="jump"><rect width="1" length="2"/><speed value="2"/><efx value="wind"/></actionCell>
        <bossDeathFromSky riseTime="1" prepareDownTime="2" downTime="3"/>
        <colliderDamage><endCarryOffTargetTime value="1.5"/></colliderDamage>)");
    auto at = desc->castStageDataList.begin();
    auto summon = (*at++).As<SummonCellDesc>();
    EXPECT_EQ(summon->npcPosType, 2);
    EXPECT_EQ(summon->npcID, 7);
    // The second npc element overwrites the count 2 with 5 but gives no npcID, so the 7 of the
    // first stays.
    EXPECT_EQ(summon->npcCount, 5);
    EXPECT_TRUE(summon->followMe);
    // Without a life time the summoned actor gets the largest float, in effect no limit.
    EXPECT_EQ(summon->lifeTime, std::numeric_limits<float>::max());
    auto stealth = (*at++).As<StealthCellDesc>();
    // The start time comes from the disappearTime attribute. The duration "abc" is no number and
    // becomes 0, where a bad hitTime or radius would cost the row.
    EXPECT_EQ(stealth->startTime, 0.5f);
    EXPECT_EQ(stealth->durationTime, 0);
    auto moved = (*at++).As<PositionCellDesc>();
    EXPECT_EQ(moved->AttachOffset, (engine::Vec3{0, 2, 0}));
    // Both flags are on when they are not given; the second positionCell, with lookAtActor="0",
    // turns its own off.
    EXPECT_TRUE(moved->LookAtActor && moved->Static);
    EXPECT_EQ(moved->BehaviorSkillId, -1);
    EXPECT_EQ(moved->PointList.at(0)->Point, (engine::Vec3{1, 0, 3}));
    EXPECT_TRUE(moved->PointList.at(0)->EndSkill);
    EXPECT_EQ(moved->RotationList.at(0)->Speed, 4);
    // The rotation gives just a speed, so its end radius is the default 2.
    EXPECT_EQ(moved->RotationList.at(0)->EndRadius, 2);
    EXPECT_FALSE((*at++).As<PositionCellDesc>()->LookAtActor);
    auto force = (*at++).As<ForceFactoryCellDesc>();
    EXPECT_EQ(force->Radius, 12);
    EXPECT_FALSE(force->IsAoe);
    auto parts = (*at++).As<CompositedSkillCellDesc>();
    // An empty subSkillDesc still counts as an entry.
    EXPECT_EQ(parts->SkillList.size(), 2u);
    EXPECT_EQ(parts->SkillList.at(0)->SkillId, 8);
    auto curve = (*at++).As<CurveDamageCellDesc>()->curveDamageInfoList.at(0);
    EXPECT_EQ(curve->length, 5);
    // The curve and its damage cell both have a length: 5 belongs to the curve, 3 to the damage.
    EXPECT_EQ(curve->damageLength, 3);
    auto breaks = (*at++).As<BreakPrepareDesc>();
    EXPECT_EQ(breaks->behitAction, "fall");
    EXPECT_TRUE(breaks->isUsedUI);
    auto action = (*at++).As<ActionCellDesc>();
    EXPECT_EQ(action->type, DTID_RECT);
    // For an action cell the rect alone brings the warning effect, without a warning element.
    EXPECT_EQ(action->efxWarning, "Effect/skill/remain/fx_yujing_changfang");
    EXPECT_EQ(action->speed, 2);
    EXPECT_EQ(action->efx, "wind");
    EXPECT_EQ((*at++).As<BossDeathFromSkyDesc>()->downTime, 3);
    EXPECT_EQ((*at++).As<CollideDamageDesc>()->endCarryOffTargetTime, 1.5f);
    // No cell may be left over, which would mean that an element made more than one.
    EXPECT_EQ(at, desc->castStageDataList.end());
}

TEST_F(SkillData, ScriptsSeeTheRows) {
    // The damage says stage 0, so the script looks in prepareStageDataList, where index 1 is the
    // first cell, as is usual in Lua. The value 0.5 is exact as a float, so comparing it with ==
    // holds.
    PackSkillFiles(
        R"(<a skillID="1"><damage type="2" hitTime="0.5" stage="0"><rect width="3" length="10"/></damage></a>)");
    CoreEntry::gLuaMgr()->DoString(R"(
        local cell = Native.QEND.GameDBMgr.instance:GetSkillClassDisplayDesc(1).prepareStageDataList[1]
        assert(cell.hitTime == 0.5 and cell.stage == 0 and cell.damageNode.rectDamage.length == 10)
    )");
}

}  // namespace
}  // namespace QEND

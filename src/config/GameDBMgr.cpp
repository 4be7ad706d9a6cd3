/*
 * Loads four skill tables from XML and answers questions about them, for the program and for
 * scripts. loadFiles empties each table before it adds the rows of its file, and a row that fails
 * is logged and left out. Two tables are maps in which the first row with a key stays; the other
 * two are lists searched in the order of the file. The answers for composed skills can also depend
 * on the rows' order values, which change while the game runs and can be set back to their
 * defaults.
 */
#include "config/GameDBMgr.h"

#include "config/XmlData.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "core/TimeMgr.h"
#include "engine/base/Find.h"
#include "engine/codec/UniqueId.h"
#include "engine/math/Random.h"
#include "engine/object/Runtime.h"
#include "engine/text/ParseError.h"

namespace QEND {
namespace {

// Shared holder of the component whose load began last; instance() answers from it.
struct LastLoaded {
    engine::Ref<GameDBMgr> m_Instance;
};

// Scripts call these two on the component.
void ScriptsDoSkillCellData(GameDBMgr*, const engine::Ptr<ISkillCellData>& cell, const engine::XmlElement& element,
                            SkillClassDisplayDesc& desc) {
    // The component pointer is only there so that scripts can call this as a method; the work
    // needs no instance.
    GameDBMgr::DoSkillCellData(cell, element, desc);
}
void ScriptsParseBoolFromInt(GameDBMgr*, const engine::XmlElement& element, std::string_view attribute, bool& flag) {
    GameDBMgr::ParseBoolFromInt(element, attribute, flag);
}

}  // namespace

// Lists what scripts can use. GetAimPosZoneData has two overloads, by position and by ID, so a
// cast has to pick each one; both are registered under the same name.
void GameDBMgr::Describe(engine::Type<GameDBMgr>& type) {
    using ZoneAt = engine::Ptr<OneZoneData> (GameDBMgr::*)(int32_t, const engine::Vec3&) const;
    using ZoneById = engine::Ptr<OneZoneData> (GameDBMgr::*)(int32_t, int32_t) const;
    type.Base<engine::Component>()
        .StaticProperties<&GameDBMgr::instance>()
        .Methods<&GameDBMgr::loadDatas, &GameDBMgr::loadFiles, &GameDBMgr::GetSkillClassDisplayDesc,
                 &GameDBMgr::GetComposeSkillDesc, &GameDBMgr::SetComposeSkillOrder, &GameDBMgr::ResetComposeSkillOrder,
                 &GameDBMgr::GetChangeSkillID, &GameDBMgr::GetSkillBehitDisplayDesc, &GameDBMgr::GetDefaultLearnSkill>()
        .Statics<&GameDBMgr::HashCodeForShort2>()
        .Static("DoSkillCellData", &ScriptsDoSkillCellData)
        .Static("ParseBoolFromInt", &ScriptsParseBoolFromInt)
        .Methods<&GameDBMgr::GetEnityConfigInfo, &GameDBMgr::GetSpawnMonsterInfo, &GameDBMgr::loadWayPoints,
                 &GameDBMgr::GetWayPoints, &GameDBMgr::ClearSceneData>()
        .Property<&GameDBMgr::PlayerSpawnPoint, &GameDBMgr::SetPlayerSpawnPoint>()
        .Property<&GameDBMgr::EnemyPlayerSpawnPoint, &GameDBMgr::SetEnemyPlayerSpawnPoint>()
        .Methods<&GameDBMgr::GetSpawnPlayerPos, &GameDBMgr::GetSpawnChallengePlayerPos,
                 &GameDBMgr::GetSpawnChallengePlayerPosEx>()
        .Method("GetAimPosZoneData", static_cast<ZoneAt>(&GameDBMgr::GetAimPosZoneData))
        .Method("GetAimPosZoneData", static_cast<ZoneById>(&GameDBMgr::GetAimPosZoneData))
        .Methods<&GameDBMgr::GetZoneIDByPos, &GameDBMgr::GetDoorIDOfZoneByPos>()
        .ScriptOnlyFields<&GameDBMgr::m_mapZoneMap, &GameDBMgr::OtherPlayerSpawnPointList>();
}

engine::Ref<GameDBMgr> GameDBMgr::instance() { return engine::Shared<LastLoaded>().m_Instance; }

// --- Reading

void GameDBMgr::loadDatas(float timeScal) { StartTask(loadFiles(timeScal)); }

engine::Task GameDBMgr::loadFiles(float timeScal) {
    log::Info(
        "------------------------------------加载XML    "
        "开始-------------------------------------------------------------------------------timeScal:" +
        engine::ToText(timeScal));
    // Loading sets the time scale to 1 whatever timeScal is; the parameter only appears in the
    // log.
    CoreEntry::gTimeMgr()->SetTimeScale(1);
    double start = RealTime();
    // Set before the first file is read, so whoever asks for instance() while the load is waiting
    // gets a component with some tables not yet filled.
    engine::Shared<LastLoaded>().m_Instance = this;

    // Joins a file to the table it fills: `clear` empties the table, and `add` takes one row. The
    // lambdas capture nothing, so they convert to plain function pointers.
    struct File {
        const char* path;
        void (*clear)(GameDBMgr& db);
        void (GameDBMgr::*add)(const engine::XmlElement& row);
    };
    static constexpr File files[] = {
        {"Data/skill/SkillClassDisplayDesc", [](GameDBMgr& db) { db.m_SkillClassDisplayDescMap.clear(); },
         &GameDBMgr::AddSkillDisplay},
        {"Data/skill/ComposeSkillDesc", [](GameDBMgr& db) { db.m_composeSkillDescList.clear(); },
         &GameDBMgr::AddComposeSkill},
        {"Data/skill/ChangeSkillDesc", [](GameDBMgr& db) { db.m_changeSkillDescList.clear(); },
         &GameDBMgr::AddChangeSkill},
        {"Data/skill/SkillBehitDisplayDesc", [](GameDBMgr& db) { db.m_skillBehitDisplayMap.clear(); },
         &GameDBMgr::AddSkillBehitDisplay},
    };
    for (const File& file : files) {
        // Emptied before the file is opened: if that fails, the table stays empty and doesn't keep
        // rows of an earlier load.
        file.clear(*this);
        XmlData data;
        if (data.OpenXml(file.path)) {
            ForEachXmlRowOrLog(file.path, data.ReadAll(), [&](const auto& row) { (this->*file.add)(row); });
        } else {
            log::Info(std::string("open xml faild! ") + file.path);
            // Only a file that can't be opened costs a frame; the others are read one after
            // another without a pause.
            co_await engine::NextFrame();
        }
    }
    double seconds = RealTime() - start;
    log::Info("------------------------------------加载XML结束---------------------------------------:" +
              engine::ToText(static_cast<float>(seconds)));
}

namespace {

template <class T>
engine::Ptr<T> ReadNew(const engine::XmlElement& row) {
    // A ParseError leaves before the record is returned, so the callers never add a half-read row.
    auto desc = engine::New<T>();
    ReadRecord(*desc, row);
    return desc;
}

}  // namespace

void GameDBMgr::AddComposeSkill(const engine::XmlElement& row) {
    m_composeSkillDescList.push_back(ReadNew<ComposeSkillDesc>(row));
}

void GameDBMgr::AddChangeSkill(const engine::XmlElement& row) {
    m_changeSkillDescList.push_back(ReadNew<ChangeSkillDesc>(row));
}

void GameDBMgr::AddSkillBehitDisplay(const engine::XmlElement& row) {
    auto desc = ReadNew<SkillBehitDisplayDesc>(row);
    // <behit> children count only in a row with isNonControl; for other rows the loop has nothing
    // to do.
    auto behits = desc->isNonControl ? row.Children("behit") : std::vector<engine::XmlElement>();
    for (const auto& behit : behits) {
        ReadField(desc->behitType, behit, "type", AttributeRule::Required);
        // Starts a new list for each <behit>, so with several of them only the last one's actions
        // remain. Without any <action> the list exists but is empty.
        desc->actionList.emplace();
        for (const auto& child : behit.Children()) {
            if (child.Name() == "nonControlTime") ReadRecord(desc->nonControlSet, child);
            if (child.Name() == "action") desc->actionList->push_back(child.Text("name"));
        }
    }
    // GetSkillBehitDisplayDesc has to build its key in the same way, with the same order and the
    // same 100. The key is taken before desc is moved.
    int32_t key = HashCodeForShort2(desc->skillWeight, desc->creatureBody, 100);
    // The first row with a key wins. The throw puts the later one into the log with its line,
    // through the loop in loadFiles.
    if (!m_skillBehitDisplayMap.try_emplace(key, std::move(desc)).second)
        throw engine::ParseError("a row above has the same weight and body; this one is not used");
}

// --- Answers

engine::Ptr<SkillClassDisplayDesc> GameDBMgr::GetSkillClassDisplayDesc(int32_t skillID) const {
    return engine::Find(m_SkillClassDisplayDescMap, skillID);
}

engine::Ptr<ComposeSkillDesc> GameDBMgr::GetComposeSkillDesc(int32_t srcSkillID, int32_t dstSkillID) {
    std::vector<engine::Ptr<ComposeSkillDesc>> composeSkillList;
    for (const auto& row : m_composeSkillDescList) {
        if (row->srcSkillID == srcSkillID && row->dstSkillID == dstSkillID) composeSkillList.push_back(row);
    }
    if (composeSkillList.empty()) return nullptr;
    // A single match is the answer whatever its order or ratio; these only settle a choice between
    // several.
    if (composeSkillList.size() == 1) return composeSkillList.front();

    // The first matching row decides for the whole group whether order or chance applies.
    if (composeSkillList.front()->isOrder) {
        auto next = std::ranges::max_element(composeSkillList,
                                             [](const auto& a, const auto& b) { return a->order < b->order; });
        // The highest order wins, and among equals the row that stands first. If even the highest
        // isn't above 0, there is no answer.
        return (*next)->order > 0 ? *next : nullptr;
    }

    int32_t total = 0;
    for (const auto& row : composeSkillList) {
        // A ratio of 100 or more wins outright, without a draw; the first such row is taken.
        if (row->ratio >= 100) return row;
        total += std::max(row->ratio, 0);
    }
    auto& random = engine::Random::OfThread();
    random.Seed(engine::UniqueId::New().Hash());
    int32_t drawn = random.Range(0, total);
    for (const auto& row : composeSkillList) {
        // Each row takes its ratio off the drawn number, and the one that brings it below 0 is
        // chosen. With ratios 30 and 50, a draw of 29 picks the first row, while 30 leaves 0 and
        // picks the second. The ratios thus weigh against their sum, not against 100, and a row
        // with 0 or less is never picked.
        drawn -= std::max(row->ratio, 0);
        if (drawn < 0) return row;
    }
    return nullptr;
}

void GameDBMgr::SetComposeSkillOrder(int32_t srcSkillID, int32_t dstSkillID, int32_t composeSkillID) {
    auto isSamePair = [&](const auto& row) { return row->srcSkillID == srcSkillID && row->dstSkillID == dstSkillID; };
    auto count = static_cast<int32_t>(std::ranges::count_if(m_composeSkillDescList, isSamePair));
    for (const auto& row : m_composeSkillDescList) {
        // Moves the named row behind the others of its pair. With orders 3, 2, 1 and the first row
        // named, count is 3: it drops to 1 and the others rise to 3 and 2, so GetComposeSkillDesc
        // answers with the second row next. If no row has this composeSkillID, all of the pair
        // rise by 1.
        if (isSamePair(row)) row->order += row->composeSkillID == composeSkillID ? 1 - count : 1;
    }
}

void GameDBMgr::ResetComposeSkillOrder(int32_t dstSkillID) {
    for (const auto& row : m_composeSkillDescList) {
        // Applies to the rows of this target from every source skill. A defaultorder of 0 counts
        // as not given, and such a row keeps its current order.
        if (row->dstSkillID == dstSkillID && row->defaultorder != 0) row->order = row->defaultorder;
    }
}

int32_t GameDBMgr::GetChangeSkillID(int32_t srcSkillID, int32_t changeType) const {
    for (const auto& row : m_changeSkillDescList) {
        // With several matches the row nearest the top of the file answers; -1 means there is
        // none.
        if (row->srcSkillID == srcSkillID && row->changeType == changeType) return row->dstSkillID;
    }
    return -1;
}

engine::Ptr<SkillBehitDisplayDesc> GameDBMgr::GetSkillBehitDisplayDesc(int32_t weight, int32_t body) const {
    // The casts narrow both numbers to 16 bits, so they have to fit: a weight of 65537 would be
    // looked up as 1.
    return engine::Find(m_skillBehitDisplayMap,
                        HashCodeForShort2(static_cast<int16_t>(weight), static_cast<int16_t>(body), 100));
}

std::vector<int32_t> GameDBMgr::GetDefaultLearnSkill(int32_t) const { return {}; }

}  // namespace QEND

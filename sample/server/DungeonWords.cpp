#include "server/DungeonWords.h"

#include <algorithm>
#include <numeric>
#include <tuple>

#include "engine/text/Format.h"
#include "net/NetMsgDef.h"
#include "net/msg/Arena.h"
#include "net/msg/Boss.h"
#include "net/msg/Dungeon.h"
#include "net/msg/Growth.h"
#include "server/Bag.h"
#include "server/Client.h"
#include "server/Day.h"
#include "server/Growth.h"
#include "server/Quests.h"

namespace sample {
namespace {

using QEND::NetMsgDef;
using enum DungeonKind;

constexpr int32_t routeWork = 44, wavesWork = 39, resourcesWork = 131;
constexpr int32_t restartsADay = 3;
constexpr double tryPrice = 50;
// What makes the stay in the treasure dungeon longer, and by how much each.
constexpr int32_t candle = 5;
constexpr double candleBurns = 60;

template <class M, class F>
void Say(const Role& role, QEND::MsgId<M> message, F&& fill) {
    if (!role.client) return;
    M body;
    fill(body);
    role.client->Send(message, body);
}

template <class F>
void ForEachOf(World& world, DungeonKind kind, F&& each) {
    for (const DungeonData& data : world.data.dungeons) {
        if (data.kind == kind) each(data);
    }
}

int32_t LeftOf(World& world, Role& role, DungeonKind kind) {
    int32_t left = 0;
    ForEachOf(world, kind, [&](const DungeonData& data) { left += TriesLeft(role, data); });
    return left;
}

const ThingData& BossOf(const DungeonData& data) { return data.waves.back().back(); }

// --- The route: stages, one behind the other

QEND::MsgData_sStagevo Stage(Role& role, const DungeonData& data) {
    const DungeonRecord& record = RecordOf(role, data);
    QEND::MsgData_sStagevo stage;
    stage.ID = data.id;
    stage.Num = record.tries;
    stage.MaxNum = data.tries + record.bought;
    stage.Evaluate = record.best;
    stage.State = record.best > 0;
    return stage;
}

enum Chest : int32_t { CHEST_SHUT = 0, CHEST_READY = 1, CHEST_TAKEN = 2 };

Chest StateOf(World& world, Role& role, const ChestData& chest) {
    if (DungeonsOf(role).chests.contains(chest.id)) return CHEST_TAKEN;
    int32_t stars = 0;
    ForEachOf(world, Route, [&](const DungeonData& data) { stars += RecordOf(role, data).best; });
    return stars >= chest.points ? CHEST_READY : CHEST_SHUT;
}

void ListRoute(World& world, Role& role) {
    Say(role, NetMsgDef::S_DominateRouteData, [&](auto& list) {
        for (auto& chest : list.veillist) chest = engine::New<QEND::MsgData_sVeilvo>();
        // By their numbers.
        for (const ChestData& chest : world.data.routeChests)
            list.veillist.at(static_cast<size_t>(chest.id) - 1)->RewardState = StateOf(world, role, chest);
        ForEachOf(world, Route, [&](const DungeonData& data) {
            list.items.push_back(engine::New<QEND::MsgData_sStagevo>(Stage(role, data)));
            list.enterNum += list.items.back()->Num;
        });
        list.count = static_cast<uint32_t>(list.items.size());
    });
}

const DungeonWords route{[](Role& role, int32_t id, int32_t result, double) {
                             Say(role, NetMsgDef::S_BackDominateRouteChallenge, [&](auto& answer) {
                                 answer.id = id;
                                 answer.result = result;
                             });
                         },
                         [](Role& role, const DungeonData&, int32_t, int32_t left) {
                             Say(role, NetMsgDef::S_BackDominateRouteInfo, [&](auto& goal) { goal.num = left; });
                         },
                         [](Role& role, const DungeonData&, int32_t stars, bool) {
                             Say(role, NetMsgDef::S_BackDominateRouteEnd, [&](auto& end) {
                                 end.level = stars;
                                 end.result = stars > 0;
                             });
                         },
                         [](Role& role) { Say(role, NetMsgDef::S_BackDominateRouteQuit, [](auto&) {}); },
                         ListRoute,
                         routeWork};

void OpenRouteChest(World& world, Client& client, const QEND::MsgData_cDominateRouteRequestReward& request) {
    Role& role = *client.role;
    const auto& chests = world.data.routeChests;
    const auto chest = std::ranges::find(chests, request.id, &ChestData::id);
    const bool opens = chest != chests.end() && StateOf(world, role, *chest) == CHEST_READY;
    const bool paid = opens && Pay(world, role, chest->reward);  // there may be no room in his bag
    if (paid) DungeonsOf(role).chests.insert(request.id);
    Say(role, NetMsgDef::S_BackDominateRouteBoxReward, [&](auto& answer) {
        answer.id = request.id;
        answer.result = paid ? DUNGEON_OK : DUNGEON_REFUSED;
    });
    ListRoute(world, role);
}

// --- Bosses for one player

void ListBosses(World& world, Role& role) {
    Say(role, NetMsgDef::S_PersonalBossList, [&](auto& list) {
        ForEachOf(world, Boss, [&](const DungeonData& data) {
            auto entry = list.items.emplace_back(engine::New<QEND::MsgData_sPersonalBossVO>());
            const DungeonRecord& record = RecordOf(role, data);
            entry->id = data.id;
            entry->num = record.tries;
            entry->leftNum = TriesLeft(role, data);
            entry->isfirst = record.best == 0;
            entry->passFlag = record.best > 0;
            entry->m_nBuyNum = record.bought;
        });
        list.count = static_cast<uint32_t>(list.items.size());
    });
}

const DungeonWords boss{[](Role& role, int32_t id, int32_t result, double) {
                            Say(role, NetMsgDef::S_BackEnterResultPersonalBoss, [&](auto& answer) {
                                answer.id = id;
                                answer.result = result;
                            });
                        },
                        [](Role&, const DungeonData&, int32_t, int32_t) {},
                        [](Role& role, const DungeonData&, int32_t stars, bool first) {
                            Say(role, NetMsgDef::S_PersonalBossResult, [&](auto& end) {
                                end.result = stars > 0 ? DUNGEON_OK : DUNGEON_REFUSED;
                                end.isfirst = first;
                            });
                        },
                        [](Role& role) { Say(role, NetMsgDef::S_BackQuitPersonalBoss, [](auto&) {}); }, ListBosses};

void SweepBosses(World& world, Client& client, const QEND::MsgData*) {
    Role& role = *client.role;
    ForEachOf(world, Boss, [&](const DungeonData& data) { SweepDungeon(world, role, data, TriesLeft(role, data)); });
    ListBosses(world, role);
}

// --- Waves for experience

double ExperienceUntil(const World& world, const DungeonData& data, int32_t wave, int32_t left) {
    double experience = 0;
    for (int32_t i = 0; i < std::min(wave, static_cast<int32_t>(data.waves.size())); ++i) {
        for (const ThingData& group : data.waves[static_cast<size_t>(i)]) {
            const int32_t fallen = i + 1 < wave ? group.count : std::max(0, group.count - left);
            experience += fallen * world.data.monsters.at(group.config).experience;
        }
    }
    return experience;
}

void ListWaves(World& world, Role& role) {
    const DungeonData* data = FindDungeon(world, Waves, 1);
    if (!data) return;
    Say(role, NetMsgDef::S_WaterDungeonInfo, [&](auto& info) {
        const DungeonRecord& record = RecordOf(role, *data);
        info.time = static_cast<int8_t>(record.tries);
        info.buyCount = record.bought;
        info.wave = record.best > 0 ? static_cast<int32_t>(data->waves.size()) : 0;
        info.exp = record.best > 0 ? ExperienceUntil(world, *data, info.wave + 1, 0) : 0;
    });
}

const DungeonWords waves{[](Role& role, int32_t, int32_t result, double seconds) {
                             Say(role, NetMsgDef::S_WaterDungeonEnterResult, [&](auto& answer) {
                                 answer.result = static_cast<int8_t>(result);
                                 answer.rightTime = engine::ToInt(seconds);
                             });
                         },
                         [](Role& role, const DungeonData& data, int32_t wave, int32_t left) {
                             Say(role, NetMsgDef::S_WaterDungeonProgress, [&](auto& progress) {
                                 progress.wave = wave;
                                 progress.monster = std::accumulate(
                                     data.waves[static_cast<size_t>(wave) - 1].begin(),
                                     data.waves[static_cast<size_t>(wave) - 1].end(), -left,
                                     [](int32_t sum, const ThingData& group) { return sum + group.count; });
                             });
                         },
                         [](Role& role, const DungeonData& data, int32_t stars, bool) {
                             Say(role, NetMsgDef::S_WaterDungeonResult, [&](auto& end) {
                                 end.wave = stars > 0 ? static_cast<int32_t>(data.waves.size()) : 0;
                                 end.exp = stars > 0 ? data.reward.experience : 0;
                                 end.result = stars > 0 ? DUNGEON_OK : DUNGEON_REFUSED;
                             });
                         },
                         [](Role& role) { Say(role, NetMsgDef::S_WaterDungeonExitResult, [](auto&) {}); },
                         ListWaves,
                         wavesWork};

// --- The secret dungeon

void ListSecret(World& world, Role& role) {
    constexpr int32_t staminaEach = 10;
    Say(role, NetMsgDef::S_ResSimpleSecrectDuplInfo, [&](auto& info) {
        info.counts = LeftOf(world, role, Secret);
        info.tili = info.counts * staminaEach;
        info.simpleMaxLayerCount = DungeonsOf(role).finished[Secret];
    });
    // His game asks for what was swept when the time is over: one that has come back has to hear of it.
    const SecretSweep& sweep = DungeonsOf(role).sweep;
    if (sweep.times == 0) return;
    Say(role, NetMsgDef::S_SecretDungeonSweepInfo, [&](auto& info) {
        info.id = sweep.id;
        info.num = sweep.times;
        info.second = engine::ToInt(std::max(0.0, sweep.endsAt - world.now));
    });
}

const DungeonWords secret{[](Role& role, int32_t id, int32_t result, double) {
                              Say(role, NetMsgDef::S_ResEnterSimpleSecrectDupl, [&](auto& answer) {
                                  answer.id = id;
                                  answer.result = result;
                              });
                          },
                          [](Role& role, const DungeonData& data, int32_t wave, int32_t left) {
                              Say(role, NetMsgDef::S_SimpleSecrectDuplTrace, [&](auto& trace) {
                                  trace.id = data.waves[static_cast<size_t>(wave) - 1].front().config;
                                  trace.num = wave;
                                  trace.value = left;
                              });
                          },
                          [](Role& role, const DungeonData&, int32_t stars, bool) {
                              Say(role, NetMsgDef::S_SimpleSecrectDuplCom,
                                  [&](auto& end) { end.result = stars > 0 ? DUNGEON_OK : DUNGEON_REFUSED; });
                          },
                          [](Role& role) { Say(role, NetMsgDef::S_ResExitSimpleSecrectDupl, [](auto&) {}); },
                          ListSecret};

void SweepSecret(World& world, Client& client, const QEND::MsgData_cSecretDungeonSweep& request) {
    constexpr double each = 5;  // seconds
    Role& role = *client.role;
    auto& sweep = DungeonsOf(role).sweep;
    const DungeonData* data = FindDungeon(world, Secret, request.id);
    const bool may = data && sweep.times == 0 && request.num >= 1 && request.num <= TriesLeft(role, *data) &&
                     RecordOf(role, *data).best == mostStars;
    if (may) {
        RecordOf(role, *data).tries += request.num;
        sweep = {request.id, request.num, world.now + request.num * each};
    }
    Say(role, NetMsgDef::S_SecretDungeonSweep, [&](auto& answer) {
        answer.id = request.id;
        answer.num = request.num;
        answer.second = may ? engine::ToInt(request.num * each) : 0;
        answer.result = may ? DUNGEON_OK : DUNGEON_REFUSED;
    });
}

void CollectSecret(World& world, Client& client, const QEND::MsgData_cSecretDungeonSweepReward& request) {
    Role& role = *client.role;
    auto& sweep = DungeonsOf(role).sweep;
    const DungeonData* data = FindDungeon(world, Secret, sweep.id);
    const bool done = data && sweep.times > 0 && request.id == sweep.id && world.now >= sweep.endsAt;
    Say(role, NetMsgDef::S_SecretDungeonSweepReward, [&](auto& answer) {
        answer.id = request.id;
        answer.num = sweep.times;
        answer.result = done ? DUNGEON_OK : DUNGEON_REFUSED;
    });
    if (done) PayForDungeon(world, role, *data, std::exchange(sweep, {}).times);
}

// --- The treasure dungeon

void TellTreasure(Role& role, const DungeonData& data, bool lives) {
    Say(role, NetMsgDef::S_TreasureUpdateBoss, [&](auto& news) {
        news.count = 1;
        news.items.push_back(engine::New<QEND::MsgData_sTreasurebossList>());
        news.items.front()->id = BossOf(data).config;
        news.items.front()->bossState = lives;
    });
}

const DungeonWords treasure{
    [](Role& role, int32_t id, int32_t result, double seconds) {
        Say(role, NetMsgDef::S_EnterTreasureDupl, [&](auto& answer) {
            answer.id = id;
            answer.result = result;
        });
        Say(role, NetMsgDef::S_TreasureRemainTime, [&](auto& time) { time.remainTime = engine::ToInt(seconds); });
    },
    [](Role& role, const DungeonData& data, int32_t wave, int32_t) {
        TellTreasure(role, data, wave == std::ssize(data.waves));
    },
    [](Role& role, const DungeonData& data, int32_t, bool) { TellTreasure(role, data, false); },
    [](Role& role) { Say(role, NetMsgDef::S_QuitTreasureDupl, [](auto&) {}); }, [](World&, Role&) {}};

void LightCandles(World& world, Client& client, const QEND::MsgData_cReqTreasureAddTime& request) {
    Role& role = *client.role;
    const bool may = request.id == candle && request.count >= 1 && CountItems(role, candle) >= request.count &&
                     Lengthen(world, role, request.count * candleBurns);
    if (!may || !TakeItems(role, candle, request.count)) return;
    Say(role, NetMsgDef::S_TreasureTodayAddedTimer,
        [&](auto& time) { time.addedTimer = engine::ToInt(request.count * candleBurns); });
}

// --- Stages for resources, in chapters

constexpr int32_t stagesOfChapter = 10000;

void ListResources(World& world, Role& role) {
    constexpr int32_t boughtFrom = 16;
    Say(role, NetMsgDef::S_RESLEVEL_INIT, [&](auto& list) {
        std::vector<int32_t> chapters;
        for (auto& chest : list.VeilList) chest = engine::New<QEND::MsgData_sVeilvo>();
        ForEachOf(world, Resources, [&](const DungeonData& data) {
            const auto chapter = static_cast<size_t>(data.id / stagesOfChapter);
            chapters.resize(std::max(chapters.size(), chapter));
            const DungeonRecord& record = RecordOf(role, data);
            chapters[chapter - 1] += record.tries + record.bought * boughtFrom;
            list.StageList.push_back(engine::New<QEND::MsgData_sStagevo>(Stage(role, data)));
        });
        list.StageListCount = static_cast<uint32_t>(list.StageList.size());
        std::string numbers;
        for (int32_t each : chapters) numbers += (numbers.empty() ? "" : ",") + std::to_string(each);
        std::ranges::copy(numbers, list.EnterNumList.begin());
    });
}

const DungeonWords resources{[](Role& role, int32_t id, int32_t result, double) {
                                 Say(role, NetMsgDef::S_RESLEVEL_CHALLENGE, [&](auto& answer) {
                                     answer.ID = id;
                                     answer.Result = result;
                                 });
                             },
                             [](Role& role, const DungeonData&, int32_t, int32_t left) {
                                 Say(role, NetMsgDef::S_RESLEVEL_INFO_, [&](auto& goal) { goal.Num = left; });
                             },
                             [](Role& role, const DungeonData&, int32_t stars, bool) {
                                 Say(role, NetMsgDef::S_RESLEVEL_END, [&](auto& end) {
                                     end.Level = stars;
                                     end.Result = stars > 0;
                                 });
                             },
                             [](Role& role) { Say(role, NetMsgDef::S_RESLEVEL_QUIT, [](auto&) {}); },
                             ListResources,
                             resourcesWork};

// One more try for the first stage of a chapter.
void BuyTry(World& world, Client& client, const QEND::MsgData_cZhiYuanFbVigor& request) {
    Role& role = *client.role;
    const bool possible = request.CID > 0 && request.CID < INT32_MAX / stagesOfChapter;
    const DungeonData* data = possible ? FindDungeon(world, Resources, request.CID * stagesOfChapter + 1) : nullptr;
    const bool may = data && role.Get(QEND::eaUnbindGold) >= tryPrice;
    if (may) {
        Earn(role, {{QEND::eaUnbindGold, -tryPrice}});
        ++RecordOf(role, *data).bought;
    }
    Say(role, NetMsgDef::S_RESLEVEL_BUY_, [&](auto& answer) {
        answer.CID = request.CID;
        answer.Result = may ? DUNGEON_OK : DUNGEON_REFUSED;
    });
    if (may) ListResources(world, role);
}

// --- Taking what a stage brings without a fight

// `fields` are those of each message about it: which stage, how often, and how that went or how the stage stands.
template <DungeonKind kind, auto answered, auto changed, auto ended, class F>
void Sweep(World& world, Role& role, int32_t id, int32_t times, const F& fields) {
    const DungeonData* data = FindDungeon(world, kind, id);
    const int32_t result = data ? SweepDungeon(world, role, *data, times) : DUNGEON_REFUSED;
    const auto tell = [&](auto& message) { fields(message) = std::tie(id, times, result); };
    Say(role, answered, tell);
    if (result != DUNGEON_OK) return;
    const auto stage = Stage(role, *data);
    Say(role, changed, [&](auto& message) { fields(message) = std::tie(stage.ID, stage.Num, stage.State); });
    Say(role, ended, tell);
}

void SweepRoute(World& world, Client& client, const QEND::MsgData_cDominateRouteWipe& request) {
    Sweep<Route, NetMsgDef::S_BackDominateRouteWipe, NetMsgDef::S_DominateRouteUpDate,
          NetMsgDef::S_BackDominateRouteMopupEnd>(world, *client.role, request.id, request.num, [](auto& message) {
        if constexpr (requires { message.state; })
            return std::tie(message.id, message.num, message.state);
        else
            return std::tie(message.id, message.num, message.result);
    });
}

void SweepResources(World& world, Client& client, const QEND::MsgData_cZhiYuanFbWipe& request) {
    Sweep<Resources, NetMsgDef::S_RESLEVEL_SWEEP, NetMsgDef::S_RESLEVEL_REFRESH, NetMsgDef::S_RESLEVEL_SWEEP_END>(
        world, *client.role, request.ID, request.Num, [](auto& message) {
            if constexpr (requires { message.State; })
                return std::tie(message.ID, message.Num, message.State);
            else
                return std::tie(message.ID, message.Num, message.Result);
        });
}

// --- The two with layers

int32_t HighestOf(World& world, Role& role, DungeonKind kind) {
    int32_t highest = 0;
    ForEachOf(world, kind, [&](const DungeonData& data) {
        if (RecordOf(role, data).best > 0) highest = std::max(highest, data.id);
    });
    return highest;
}

int32_t RestartsLeft(Role& role, DungeonKind kind) { return restartsADay - DungeonsOf(role).restarts[kind]; }

// Who has got farthest.
template <class F>
void ForTheBest(World& world, DungeonKind kind, size_t count, F&& each) {
    std::vector<std::pair<int32_t, Role*>> ranking;
    world.ForEachRole([&](Role& role) {
        if (const int32_t highest = role.kept.Find<RoleDungeons>() ? HighestOf(world, role, kind) : 0)
            ranking.emplace_back(highest, &role);
    });
    std::ranges::stable_sort(ranking, std::greater(), &std::pair<int32_t, Role*>::first);
    for (size_t i = 0; i < std::min(count, ranking.size()); ++i) each(i, ranking[i].first, *ranking[i].second);
}

template <class M>
void FillLayers(World& world, Role& role, DungeonKind kind, M& info) {
    info.finishLayer = DungeonsOf(role).finished[kind];
    info.mymaxlayer = HighestOf(world, role, kind);
    info.resetNum = RestartsLeft(role, kind);
}

void ListRides(World& world, Role& role) {
    Say(role, NetMsgDef::S_HunLingXianYuInfo, [&](auto& info) {
        FillLayers(world, role, Rides, info);
        ForTheBest(world, Rides, 1, [&](size_t, int32_t layer, const Role& best) {
            info.firstRoleName = best.name;
            info.firsttheadId = best.icon;
            info.firstLayer = layer;
        });
    });
}

void ListBeasts(World& world, Role& role) {
    Say(role, NetMsgDef::S_LingShouMuDiInfo, [&](auto& info) {
        FillLayers(world, role, Beasts, info);
        for (auto& top : info.topList) top = engine::New<QEND::MsgData_sLingShouMuDiInfoTop>();
        ForTheBest(world, Beasts, info.topList.size(), [&](size_t place, int32_t layer, const Role& best) {
            info.topList[place]->name = best.name;
            info.topList[place]->prof = best.job;
            info.topList[place]->maxLayer = layer;
        });
    });
}

template <auto entered, auto goal, auto ended, auto left>
constexpr DungeonWords Layers(void (*list)(World&, Role&)) {
    return {[](Role& role, int32_t id, int32_t result, double) {
                Say(role, entered, [&](auto& answer) {
                    answer.mLayer = id;
                    answer.result = static_cast<int8_t>(result);
                });
            },
            [](Role& role, const DungeonData& data, int32_t wave, int32_t monstersLeft) {
                Say(role, goal, [&](auto& monsters) {
                    monsters.index = wave;
                    monsters.monId = data.waves[static_cast<size_t>(wave) - 1].front().config;
                    monsters.monNum = monstersLeft;
                });
            },
            [](Role& role, const DungeonData&, int32_t stars, bool) {
                Say(role, ended,
                    [&](auto& end) { end.result = static_cast<int8_t>(stars > 0 ? DUNGEON_OK : DUNGEON_REFUSED); });
            },
            [](Role& role) { Say(role, left, [](auto&) {}); }, list};
}

const DungeonWords rides = Layers<NetMsgDef::S_ChallHunLingXianYu, NetMsgDef::S_HunLingXianYuMonsterInfo,
                                  NetMsgDef::S_ChallHunLingXianYuResult, NetMsgDef::S_HunLingXianYuQuit>(ListRides);
const DungeonWords beasts = Layers<NetMsgDef::S_ChallLingShouMuDi, NetMsgDef::S_LingShouMuDiMonsterInfo,
                                   NetMsgDef::S_ChallLingShouMuDiResult, NetMsgDef::S_LingShouMuDiQuit>(ListBeasts);

// From the first layer on again.
template <DungeonKind kind, auto message>
void Restart(World& world, Role& role) {
    const bool may = RestartsLeft(role, kind) > 0 && DungeonsOf(role).finished[kind] > 0 && !DungeonsOf(role).outside;
    if (may) {
        ++DungeonsOf(role).restarts[kind];
        DungeonsOf(role).finished[kind] = 0;
    }
    Say(role, message, [&](auto& answer) {
        answer.result = static_cast<int8_t>(may ? DUNGEON_OK : DUNGEON_REFUSED);
        answer.finishLayer = DungeonsOf(role).finished[kind];
        answer.resetNum = RestartsLeft(role, kind);
    });
    WordsOf(kind).list(world, role);
}

// Takes the rewards of all layers up to the highest that he knows.
template <DungeonKind kind, auto message>
void SweepLayers(World& world, Role& role) {
    auto& finished = DungeonsOf(role).finished[kind];
    const int32_t highest = HighestOf(world, role, kind);
    const bool may = finished < highest && !DungeonsOf(role).outside;
    if (may) {
        ForEachOf(world, kind, [&](const DungeonData& data) {
            if (data.id > finished && data.id <= highest) PayForDungeon(world, role, data);
        });
        finished = highest;
    }
    Say(role, message, [&](auto& answer) { answer.result = static_cast<int8_t>(may ? DUNGEON_OK : DUNGEON_REFUSED); });
    WordsOf(kind).list(world, role);
}

void CollectRides(World& world, Client& client, const QEND::MsgData*) {
    Role& role = *client.role;
    bool any = false;
    ForEachOf(world, Rides, [&](const DungeonData& data) {
        if (!std::exchange(RecordOf(role, data).unpaid, false)) return;
        PayForDungeon(world, role, data);
        any = true;
    });
    Say(role, NetMsgDef::S_HunLingXianYuGetAward,
        [&](auto& answer) { answer.result = static_cast<int8_t>(any ? DUNGEON_OK : DUNGEON_REFUSED); });
}

// --- Requests

// With the field that names which one.
template <DungeonKind kind, class M, int32_t M::*field>
void EnterOne(World& world, Client& client, const M& request) {
    EnterDungeon(world, *client.role, kind, request.*field);
}

void EnterWaves(World& world, Client& client, const QEND::MsgData*) { EnterDungeon(world, *client.role, Waves, 1); }
void Leave(World& world, Client& client, const QEND::MsgData*) { LeaveDungeon(world, *client.role); }

template <DungeonKind kind>
void List(World& world, Client& client, const QEND::MsgData*) {
    WordsOf(kind).list(world, *client.role);
}
template <void (*act)(World&, Role&)>
void ForRole(World& world, Client& client, const QEND::MsgData*) {
    act(world, *client.role);
}

constexpr Handler handlers[] = {
    {NetMsgDef::C_DominateRoute, Needs::Role, List<Route>},
    {NetMsgDef::C_DominateRouteChallenge, Needs::Role,
     Call<EnterOne<Route, QEND::MsgData_cDominateRouteChallenge, &QEND::MsgData_cDominateRouteChallenge::id>>},
    {NetMsgDef::C_DominateRouteQuit, Needs::Role, Leave},
    {NetMsgDef::C_DominateRouteWipe, Needs::Role, Call<SweepRoute>},
    {NetMsgDef::C_DominateRouteRequestReward, Needs::Role, Call<OpenRouteChest>},

    {NetMsgDef::C_EnterPersonalBoss, Needs::Role,
     Call<EnterOne<Boss, QEND::MsgData_cEnterPersonalBoss, &QEND::MsgData_cEnterPersonalBoss::id>>},
    {NetMsgDef::C_QuitPersonalBoss, Needs::Role, Leave},
    {NetMsgDef::C_PersonBossOneKeySweep, Needs::Role, SweepBosses},

    {NetMsgDef::C_WaterDungeonInfo, Needs::Role, List<Waves>},
    {NetMsgDef::C_WaterDungeonEnter, Needs::Role, EnterWaves},
    {NetMsgDef::C_WaterDungeonExit, Needs::Role, Leave},

    {NetMsgDef::C_ReqSimpleSecrectDuplInfo, Needs::Role, List<Secret>},
    {NetMsgDef::C_ReqEnterSimpleSecrectDupl, Needs::Role,
     Call<EnterOne<Secret, QEND::MsgData_cReqEnterSimpleSecrectDupl, &QEND::MsgData_cReqEnterSimpleSecrectDupl::id>>},
    {NetMsgDef::C_ReqExitSimpleSecrectDupl, Needs::Role, Leave},
    {NetMsgDef::C_SecretDungeonSweep, Needs::Role, Call<SweepSecret>},
    {NetMsgDef::C_SecretDungeonSweepReward, Needs::Role, Call<CollectSecret>},

    {NetMsgDef::C_EnterTreasureDupl, Needs::Role,
     Call<EnterOne<Treasure, QEND::MsgData_cEnterTreasureDupl, &QEND::MsgData_cEnterTreasureDupl::id>>},
    {NetMsgDef::C_QuitTreasureDupl, Needs::Role, Leave},
    {NetMsgDef::C_ReqTreasureAddTime, Needs::Role, Call<LightCandles>},

    {NetMsgDef::C_RESLEVEL_INIT, Needs::Role, List<Resources>},
    {NetMsgDef::C_RESLEVEL_CHALLENGE, Needs::Role,
     Call<EnterOne<Resources, QEND::MsgData_cZhiYuanFbChallenge, &QEND::MsgData_cZhiYuanFbChallenge::ID>>},
    {NetMsgDef::C_RESLEVEL_QUIT, Needs::Role, Leave},
    {NetMsgDef::C_RESLEVEL_SWEEP, Needs::Role, Call<SweepResources>},
    {NetMsgDef::C_RESLEVEL_BUY_, Needs::Role, Call<BuyTry>},

    {NetMsgDef::C_HunLingXianYuInfo, Needs::Role, List<Rides>},
    {NetMsgDef::C_ChallHunLingXianYu, Needs::Role,
     Call<EnterOne<Rides, QEND::MsgData_cChallHunLingXianYu, &QEND::MsgData_cChallHunLingXianYu::layer>>},
    {NetMsgDef::C_HunLingXianYuQuit, Needs::Role, Leave},
    {NetMsgDef::C_HunLingXianYuGetAward, Needs::Role, CollectRides},
    {NetMsgDef::C_ResetHunLingXianYu, Needs::Role, ForRole<Restart<Rides, NetMsgDef::S_ResetHunLingXianYu>>},
    {NetMsgDef::C_ScanHunLingXianYu, Needs::Role, ForRole<SweepLayers<Rides, NetMsgDef::S_ScanHunLingXianYuResult>>},

    {NetMsgDef::C_LingShouMuDiInfo, Needs::Role, List<Beasts>},
    {NetMsgDef::C_ChallLingShouMuDi, Needs::Role,
     Call<EnterOne<Beasts, QEND::MsgData_cChallLingShouMuDi, &QEND::MsgData_cChallLingShouMuDi::layer>>},
    {NetMsgDef::C_LingShouMuDiQuit, Needs::Role, Leave},
    {NetMsgDef::C_ResetLingShouMuDi, Needs::Role, ForRole<Restart<Beasts, NetMsgDef::S_ResetLingShouMuDi>>},
    {NetMsgDef::C_ScanLingShouMuDi, Needs::Role, ForRole<SweepLayers<Beasts, NetMsgDef::S_ScanLingShouMuDiResult>>},
};

}  // namespace

const DungeonWords& WordsOf(DungeonKind kind) {
    static const DungeonWords* const all[] = {&route, &boss, &waves, &secret, &treasure, &resources, &rides, &beasts};
    return *all[static_cast<size_t>(kind)];
}

std::span<const Handler> DungeonHandlers() { return handlers; }

}  // namespace sample

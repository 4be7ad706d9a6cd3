/*
 * Limits how many other players are drawn. Init ties a set of events about settings, players,
 * team, friends and guild to OnEvent, and each of them has the whole choice made anew.
 * RefreshDisplayActors ranks the players, sorts them, and hands out places from the front until
 * none is left; whoever comes later is hidden. No state is kept between two runs.
 */
#include "actor/ActorDisplayMgr.h"

#include <algorithm>

#include "actor/ActorMgr.h"
#include "actor/OtherPlayer.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "data/FriendData.h"
#include "data/GuildData.h"
#include "data/RegisterHandler.h"
#include "data/TeamData.h"
#include "engine/object/Runtime.h"
#include "fx/SettingManager.h"

namespace QEND {
namespace {

// Returns a player's place in the order in which players are shown when there are too many: 0 comes first.
int32_t DisplayRank(int64_t player) {
    // The first match decides, so a teammate who is also a friend gets 0. Whoever fits nowhere
    // gets 4.
    const FriendData& friends = FriendData::Instance();
    if (TeamData::Instance().GetTeamRole(player)) return 0;
    if (friends.IsEnemy(player)) return 1;
    if (friends.IsFriend(player)) return 2;
    return GuildData::Instance().IsInGuild(player) ? 3 : 4;
}

}  // namespace

void ActorDisplayMgr::Describe(engine::Type<ActorDisplayMgr>& type) {
    type.StaticProperties<&ActorDisplayMgr::Instance>()
        .Methods<&ActorDisplayMgr::Init, &ActorDisplayMgr::OnEvent, &ActorDisplayMgr::RefreshDisplayActors>();
}

ActorDisplayMgr& ActorDisplayMgr::Instance() { return engine::Shared<ActorDisplayMgr>(); }

void ActorDisplayMgr::Init() {
    for (GameEvent event : {GE_SETTING_ACTORDISPLAYNUM, GE_OTHERPLAYER_LOAD_OVER, GE_OTHERPLAYER_LEAVE, GE_TEAM_INFO,
                            GE_TEAM_EXIT, GE_TEAM_JOIN, GE_FRIEND_INFO, GE_FRIEND_REMOVE_RELATION, GE_GUILD_INFO,
                            GE_GUILD_MEMBER_LIST, GE_GUILD_DISMISS, GE_GUILD_KICK_MEMBER, GE_GUILD_QUIT}) {
        RegisterHandler<&ActorDisplayMgr::OnEvent>(event);
    }
}

// Which event came makes no difference, since a single change of rank can shift the places of
// others.
void ActorDisplayMgr::OnEvent(GameEvent, EventParameter*) { RefreshDisplayActors(); }

void ActorDisplayMgr::RefreshDisplayActors() {
    std::vector<std::pair<int32_t, engine::Ref<OtherPlayer>>> players;
    for (const auto& actor : CoreEntry::gActorMgr()->GetAllPlayerActors()) {
        auto player = actor.As<OtherPlayer>();
        // Players of type AT_MECHANICS neither take a place nor are hidden here.
        if (player && player->mActorType != AT_MECHANICS) players.emplace_back(DisplayRank(player->ServerID), player);
    }
    // The sort is stable, so that players of equal rank keep the order of GetAllPlayerActors and
    // don't swap places without need.
    std::ranges::stable_sort(players, {}, [](const auto& player) { return player.first; });
    // The main player takes one of the places.
    int32_t placesLeft = CoreEntry::bModelShow() ? SettingManager::Instance().ActorDisplayNum() - 1 : 0;
    // With a setting of 3, `placesLeft` starts at 2: the first two players see 2 and 1 and may be
    // shown, the third sees 0 and is hidden. With models switched off it starts at 0, which hides
    // everybody.
    for (const auto& [rank, player] : players) {
        if (!player) continue;
        // Shows only players whom this manager has hidden: one whom a skill hides stays hidden.
        if (placesLeft-- <= 0)
            player->HideModel();
        else if (!player->Visiable)
            player->ShowModel();
    }
}

}  // namespace QEND

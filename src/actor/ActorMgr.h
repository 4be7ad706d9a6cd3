// Registry of the characters in the scene, and the way to the main player. Reached through CoreEntry::gActorMgr.
//
// There are four lists: Player, Monster, NPC and Pet, each in the order in which they came. Ids are looked up in maps.
// If several in a list have the same id, the first of them is found; but whoever gets a taken id through `Renumber` is
// not found by it while the one who had it is there. Only `Renumber` may change the ids of listed characters.
#pragma once

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "actor/PlayerObj.h"
#include "engine/base/Find.h"

namespace QEND {

class ActorMgr : public engine::Component {
public:
    using Actors = std::vector<engine::Ref<ActorObj>>;

    static void Describe(engine::Type<ActorMgr>& type);

    engine::Ref<PlayerObj> MainPlayer;  // null before the first map
    bool IsMainPlayer(int64_t serverID) const { return MainPlayer && MainPlayer->ServerID == serverID; }

    // Adds a character to the list of its kind, unless it is there already. Ignores characters without a list
    // (ActorObj::ListedAs).
    void AddActorObj(ActorObj* actor);
    // Changes an id of a character. If it is listed, it keeps its place, and is found by the new id.
    template <auto id>
    void Renumber(ActorObj& actor, std::remove_cvref_t<decltype(std::declval<Entity&>().*id)> value) {
        const bool isListed = actor.ListedAs() != ActorList::None && ListFor(actor.ListedAs()).Has(actor);
        if (isListed) ListFor(actor.ListedAs()).RemoveIds(actor);
        actor.*id = value;
        if (isListed) ListFor(actor.ListedAs()).AddIds(actor);
    }
    // Takes this character off its list. If it is in none, whoever is listed under its server id is taken off.
    bool RemoveActor(ActorObj* actor);
    // Takes this character off its list. Returns false if it is in none.
    bool Unlist(ActorObj& actor);
    // Empties all lists. `MainPlayer` stays as long as his object exists.
    void ClearActor();
    // Called when the server has put the player into another copy of his map: raises GE_OBJ_CLEAR, by which everybody
    // else is removed.
    void OnSwitchLineClear();

    // Returns the character with this id, looked for among players, then monsters, NPCs and pets; null if there is
    // none.
    ActorObj* GetActorByServerID(int64_t serverID) const;
    ActorObj* GetActorByEntityID(int32_t entityID) const;
    bool RemoveActorByServerID(int64_t serverID);
    bool RemoveActorByEntityID(int32_t entityID);
    // Finds a monster, NPC or pet by the id of its row, and a monster also by the "young" of its row. 0 gives the main
    // player; other players are never found.
    ActorObj* GetActorByConfigID(int32_t cfgid) const;
    ActorObj* GetBoss() const;

    Actors GetAllActors() const;

    const Actors& GetAllPlayerActors() const { return ListFor(ActorList::Players).actors; }
    ActorObj* GetPlayerActorByServerID(int64_t id) const { return ListFor(ActorList::Players).byServerID.Find(id); }
    ActorObj* GetPlayerActorByEntityID(int32_t id) const { return ListFor(ActorList::Players).byEntityID.Find(id); }
    bool RemovePlayerActorByServerID(int64_t id) { return Unlist(GetPlayerActorByServerID(id)); }
    bool RemovePlayerActorByEntityID(int32_t id) { return Unlist(GetPlayerActorByEntityID(id)); }

    const Actors& GetAllMonsterActors() const { return ListFor(ActorList::Monsters).actors; }
    ActorObj* GetMonsterActorByServerID(int64_t id) const { return ListFor(ActorList::Monsters).byServerID.Find(id); }
    ActorObj* GetMonsterActorByEntityID(int32_t id) const { return ListFor(ActorList::Monsters).byEntityID.Find(id); }
    bool RemoveMonsterActorByServerID(int64_t id) { return Unlist(GetMonsterActorByServerID(id)); }
    bool RemoveMonsterActorByEntityID(int32_t id) { return Unlist(GetMonsterActorByEntityID(id)); }

    const Actors& GetAllNPCActors() const { return ListFor(ActorList::NPCs).actors; }
    ActorObj* GetNPCActorByServerID(int64_t id) const { return ListFor(ActorList::NPCs).byServerID.Find(id); }
    ActorObj* GetNPCActorByEntityID(int32_t id) const { return ListFor(ActorList::NPCs).byEntityID.Find(id); }
    bool RemoveNPCActorByServerID(int64_t id) { return Unlist(GetNPCActorByServerID(id)); }
    bool RemoveNPCActorByEntityID(int32_t id) { return Unlist(GetNPCActorByEntityID(id)); }

    const Actors& GetAllPetActors() const { return ListFor(ActorList::Pets).actors; }
    ActorObj* GetPetActorByServerID(int64_t id) const { return ListFor(ActorList::Pets).byServerID.Find(id); }
    ActorObj* GetPetActorByEntityID(int32_t id) const { return ListFor(ActorList::Pets).byEntityID.Find(id); }
    bool RemovePetActorByServerID(int64_t id) { return Unlist(GetPetActorByServerID(id)); }
    bool RemovePetActorByEntityID(int32_t id) { return Unlist(GetPetActorByEntityID(id)); }

private:
    // Finds characters by one kind of id. For each id it has the first character with it, and how many others have the
    // same.
    template <auto field>
    struct Index {
        using Id = std::remove_cvref_t<decltype(std::declval<Entity&>().*field)>;

        ActorObj* Find(Id id) const {
            const auto* found = engine::Find(firstByID, id);
            return found ? found->first.Get() : nullptr;
        }
        void Add(ActorObj& actor) {
            auto [entry, inserted] = firstByID.try_emplace(actor.*field, &actor, 0);
            if (!inserted) ++entry->second.second;
        }
        void Remove(ActorObj& actor, const Actors& all) {
            auto entry = firstByID.find(actor.*field);
            if (entry == firstByID.end()) return;
            auto& [first, others] = entry->second;
            if (others == 0) {
                firstByID.erase(entry);
                return;
            }
            --others;
            if (first == &actor) {
                first = engine::FindIf(all, [&](const auto& other) {
                    return other && other != &actor && other.Get()->*field == actor.*field;
                });
            }
        }

        std::unordered_map<Id, std::pair<engine::Ref<ActorObj>, int32_t>> firstByID;
    };
    struct IndexedActors {
        bool Has(const ActorObj& actor) const {
            const auto* found = engine::Find(byEntityID.firstByID, actor.EntityID);
            if (!found) return false;
            const auto& [first, others] = *found;
            return first == &actor ||
                   (others > 0 && std::ranges::any_of(actors, [&](const auto& other) { return other == &actor; }));
        }

        void AddIds(ActorObj& actor) {
            byServerID.Add(actor);
            byEntityID.Add(actor);
            byConfigID.Add(actor);
        }
        void RemoveIds(ActorObj& actor) {
            byServerID.Remove(actor, actors);
            byEntityID.Remove(actor, actors);
            byConfigID.Remove(actor, actors);
        }

        Actors actors;
        Index<&Entity::ServerID> byServerID;
        Index<&Entity::EntityID> byEntityID;
        Index<&Entity::ConfigID> byConfigID;
    };

    // `list` must not be None.
    IndexedActors& ListFor(ActorList list) { return m_lists[static_cast<size_t>(list) - 1]; }
    const IndexedActors& ListFor(ActorList list) const { return m_lists[static_cast<size_t>(list) - 1]; }
    bool Unlist(ActorObj* actor) { return actor && Unlist(*actor); }

    std::array<IndexedActors, 4> m_lists;
};

}  // namespace QEND

// Shows and removes the bars of characters, and the names over plants and magic keys, as the events of ActorHealth and
// of the world ask for. The bars follow their characters by themselves.
#pragma once

#include <unordered_map>

#include "actor/ActorHealth.h"
#include "actor/ActorType.h"
#include "core/EventMgr.h"
#include "hud/CollectionInfo.h"
#include "hud/HPBar.h"
#include "hud/OverlappingNames.h"

namespace QEND {

class HPBarManager : public engine::Record {
public:
    static constexpr const char* HPBarPlayerPrefab = "UI/Prefabs/HPBar/FirstRes/ItemHPBarPlayer";
    static constexpr const char* HPBarMonsterPrefab = "UI/Prefabs/HPBar/FirstRes/ItemHPBarMonster";
    static constexpr const char* HPBarBossPrefab = "UI/Prefabs/HPBar/FirstRes/ItemHPBarBoss";
    static constexpr const char* HPBarNPCPrefab = "UI/Prefabs/HPBar/FirstRes/ItemHPBarNPC";
    static constexpr const char* HPBarPetPrefab = "UI/Prefabs/HPBar/FirstRes/ItemHPBarPet";
    static constexpr const char* CollectionInfoPrefab = "UI/Prefabs/HPBar/FirstRes/ItemCollectionInfo";
    static constexpr const char* MagickeyInfoPrefab = "UI/Prefabs/HPBar/ItemMagickeyInfo";

    static void Describe(engine::Type<HPBarManager>& type);

    HPBarManager();
    static HPBarManager& Instance();

    // Has to be called once in a game.
    void RegisterGameEventListener();

    // Returns the parent of all bars and names, and makes it first if need be; null if it can't be loaded.
    engine::Transform* HPBarRoot();
    bool IsHaveBossBar() const;
    // Returns the bar of the character with this server id, or null.
    HPBar* GetCurObjBar(int64_t serverId) const;

    // Returns a new bar; null for kinds of characters without a bar.
    HPBar* CreateHPBar(ActorType kind);
    // Returns a bar that may have been used before; null for kinds of characters without a bar.
    HPBar* GetHPBar(ActorType kind);
    void RemoveHPBar(HPBar* bar);
    CollectionInfo* GetCollectionInfo() { return ReuseOrMakeLabel(m_CacheCollectionInfo, CollectionInfoPrefab); }
    CollectionInfo* GetMagicKeyInfo() { return ReuseOrMakeLabel(m_CacheMagicKeyInfo, MagickeyInfoPrefab); }
    void RemoveCollectionInfo(CollectionInfo* info) { HideForReuse(m_CacheCollectionInfo, info); }
    void RemoveMagicKeyInfo(CollectionInfo* info) { HideForReuse(m_CacheMagicKeyInfo, info); }

    void OnGameEventCreate(GameEvent ge, EventParameter* parameter);
    void OnGameEventDestory(GameEvent ge, EventParameter* parameter);
    void OnGameEventUpdate(GameEvent ge, EventParameter* parameter);
    void OnGameEventChangeNode(GameEvent ge, EventParameter* parameter);
    void OnGameEventPKStatus(GameEvent ge, EventParameter* parameter);
    void OnGameEventCollectInfoCreate(GameEvent ge, EventParameter* parameter);
    void OnGameEventCollectInfoDestory(GameEvent ge, EventParameter* parameter);
    void OnGameEventMagickeyInfoCreate(GameEvent ge, EventParameter* parameter);
    void OnGameEventMagickeyInfoDestroy(GameEvent ge, EventParameter* parameter);
    void OnBeginLoadScen(GameEvent ge, EventParameter* parameter);
    void OnChangeHeroTitle(GameEvent ge, EventParameter* parameter);
    // Writes the player's own name anew, which shows his VIP level.
    void OnPlayerVip(GameEvent ge, EventParameter* parameter);
    void OnChangeFaction(GameEvent ge, EventParameter* parameter);
    void onClearUseData(GameEvent ge, EventParameter* parameter) { OnBeginLoadScen(ge, parameter); }
    void OnGameEventPetUpdate(GameEvent ge, EventParameter* parameter);

private:
    // Objects that nobody uses. The last one is taken first.
    template <class T>
    using IdleList = std::vector<engine::Ref<T>>;
    using Labels = std::unordered_map<int64_t, engine::Ref<CollectionInfo>>;

    template <class T>
    static T* Reuse(IdleList<T>& idle);
    template <class T>
    static void HideForReuse(IdleList<T>& idle, T* item);
    CollectionInfo* ReuseOrMakeLabel(IdleList<CollectionInfo>& idle, const char* prefab);
    // Returns the bar of the character whom an event is about, or null.
    HPBar* FindBarOfEvent(const EventParameter* parameter) const;

    // Fades names that cover each other, and in a fight the player's own and those of his pet and his magic key. The
    // name of the target is read first, then those of mates, the player's own, and the nearest.
    void UpdateNameFading();

    std::unordered_map<ActorType, IdleList<HPBar>> m_CacheHPBar;
    std::unordered_map<engine::Ptr<ActorHealth>, engine::Ref<HPBar>> mActorHPBar;
    engine::Ref<engine::Transform> m_HPBarRoot;
    IdleList<CollectionInfo> m_CacheCollectionInfo, m_CacheMagicKeyInfo;
    // The names over plants by the server id of the plant, those over magic keys by the server id of the key's master.
    Labels m_CollectionInfo, m_MagicKeyInfo;
    OverlappingNames names;
    double m_lastFightTime = -100;  // unscaled time when the player or his target was hurt last, or a boss struck
};

}  // namespace QEND

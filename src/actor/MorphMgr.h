// Keeps who is transformed, and into what. The server begins and ends it; the player gets another body then, and his
// own again afterwards. Reached through CoreEntry::gMorphMgr.
#pragma once

#include <unordered_map>
#include <unordered_set>

#include "core/EventMgr.h"
#include "net/msg/Growth.h"

namespace QEND {

class MorphMgr : public engine::Component {
public:
    static void Describe(engine::Type<MorphMgr>& type);

    std::string mUIEffectPath = "Effect/ui/uf_huanlingheti";
    std::string mPlayerEffectPath = "Effect/skill/Fit/fx_huanlinght";

    // The transformation of the main player, which lasts from map to map. `Scale` is 1 without one.
    bool IsMorphing() const { return isMorphing; }
    int32_t MorphModelID() const { return morphModelID; }
    float Scale() const { return isMorphing ? morphModelScale : 1; }

    // Returns whether this player is transformed; the main player counts, too.
    bool IsInMorph(int64_t serverID) const;
    void SetInMorph(int64_t serverID) { mMorDict.insert(serverID); }
    // Called when a player is announced anew: if his transformation has ended out of sight, the server has not told it.
    void ForgetMorph(int64_t serverID) { mMorDict.erase(serverID); }
    float GetMorphWeaponScale(int64_t serverID) const;

    void OnChangeBegin(const MsgData_sChangeBegin& msg);
    void OnChangeEnd(const MsgData_sChangeEnd& msg);
    void DoMorphing(int64_t serverID, int32_t changeID);
    void DoMorphingFinish(int64_t serverID);

    // Loads the effects in advance.
    void PreLoad();

    void OnCreated() override;

private:
    void OnSceneLoadBegin(GameEvent ge, EventParameter* parameter);
    void OnSceneLoaded(GameEvent, EventParameter*) { bSceneLoaded = true; }
    void OnCleanupUserData(GameEvent, EventParameter*) { isMorphing = false; }

    void BeginOwnMorph();
    void RestoreMainPlayerBody();
    void MorphOtherPlayer(int64_t serverID, int32_t changeID);
    void ShowOwnMorphEffects();

    bool bSceneLoaded = false;
    int32_t morphModelID = 0;
    bool isMorphing = false;
    float morphModelScale = 1;
    std::unordered_set<int64_t> mMorDict;                 // the other players who are transformed
    std::unordered_map<int64_t, int32_t> mMorChangeDict;  // the row in t_change, by server id
};

}  // namespace QEND

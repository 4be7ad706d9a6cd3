// The player's magic keys: the state of each, the gods bound to them, and the results of refining them. Also the looks
// of the magic key that follows any player.
#pragma once

#include "data/DataMgr.h"
#include "engine/text/OrderedMap.h"
#include "net/msg/MagicKey.h"

namespace QEND {

class MagicKeyDataMgr : public DataMgr<MagicKeyDataMgr> {
public:
    using Key = engine::Ptr<cMagickeyinfo>;
    using God = engine::Ptr<cGodInfosList>;

    static void Describe(engine::Type<MagicKeyDataMgr>& type);

    void ResisterMsg();

    engine::OrderedMap<int64_t, Key> mMagicKeyInfo;  // by the own ids of their items
    engine::OrderedMap<int64_t, God> mGodInfosList;
    std::vector<engine::Ptr<WashMaker>> mWashMaker;
    int32_t Power = 0;

    // --- Messages of the server

    void UpdateMagickeyInfo(const engine::Ptr<MsgData_sMagickeyinfo>& item);
    void AddGodInfoList(const engine::Ptr<MsgData_sGodInfosList>& item);
    void UpdateMagicKeyWashInfo(const engine::Ptr<MsgData_sWashMakeresult>& item);

    // --- The player's magic keys. These return null or 0 for those that he does not have

    Key GetMagicKeyInfo(int64_t guid) const;
    God GetGodInfosList(int64_t guid) const;
    God GetGodInfoListById(int64_t id) const;
    int32_t GetGodInfoListNumById(int32_t id) const;
    God GetGodInfoListByMagicKey(int64_t magicKeyGuid) const;
    engine::Ptr<WashMaker> GetWashMaker() const;
    // Returns the id of the magic key that follows the player; 0 without one.
    int32_t GetMasterMagicKey() const;
    // Returns how many stars the magic key has that follows the player; 0 without one.
    int32_t GetMasterMagicKeyStar() const;
    // Returns the skill with the highest "priority" among those of the worn magic keys that aren't cooling down; 0 when
    // there is none.
    int32_t GetUseMagicKeySkillID() const;

    // --- The kinds of magic keys

    int32_t GetMagickeySkillID(int32_t magickeyid) const;
    int32_t GetMagickeyModel(int32_t magickeyid) const;
    // Returns the model for a number of stars: it changes with every ten.
    int32_t GetMagickeyModelByStar(int32_t magickeyid, int32_t star) const;
    float GetMagickeyModelScale(int32_t magickeyid) const;
    std::string GetMagickeyName(int32_t magickeyid) const;
    // Returns the name as the scripts write it; empty without their function.
    std::string GetMagickeyName(int32_t magickeyid, int32_t star) const;

private:
    void OnUpdateMagicKeyInfo(MsgData_sUpdateMagicKeyInfo& msg);
    void OnReturnMagicKeyGodInfos(MsgData_sReturnMagicKeyGodInfos& msg);
    void OnMagicKeyWashInfo(MsgData_sMagicKeyWashInfo& msg);
    void OnAutoMseMagicKeySkill(GameEvent ge, EventParameter* parameter);
    void OnUseMagicKeySkill(GameEvent ge, EventParameter* parameter);
    Key FindMasterMagicKeyInfo() const;
};

}  // namespace QEND

// The player's magic keys: what has become of each, the gods bound to them, and what refining them has given. Also how
// anybody's magic key looks that follows him.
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

    engine::OrderedMap<int64_t, Key> mMagicKeyInfo;  // by their items
    engine::OrderedMap<int64_t, God> mGodInfosList;
    std::vector<engine::Ptr<WashMaker>> mWashMaker;
    int32_t Power = 0;

    // --- What the server tells

    void UpdateMagickeyInfo(const engine::Ptr<MsgData_sMagickeyinfo>& item);
    void AddGodInfoList(const engine::Ptr<MsgData_sGodInfosList>& item);
    void UpdateMagicKeyWashInfo(const engine::Ptr<MsgData_sWashMakeresult>& v);

    // --- The player's. None or 0 for those that he does not have.

    Key GetMagicKeyInfo(int64_t guid) const;
    God GetGodInfosList(int64_t guid) const;
    God GetGodInfoListById(int64_t id) const;
    int32_t GetGodInfoListNumById(int32_t id) const;
    God GetGodInfoListByMagicKey(int64_t magicKeyGuid) const;
    engine::Ptr<WashMaker> GetWashMaker() const;
    // The one that follows him.
    int32_t GetMasterMagicKey() const;
    int32_t GetMasterMagicKeyStar() const;
    // The weightiest skill of the worn ones that is ready.
    int32_t GetUseMagicKeySkillID() const;

    // --- Of each kind

    int32_t GetMagickeySkillID(int32_t magickeyid) const;
    int32_t GetMagickeyModel(int32_t magickeyid) const;
    // It grows with every ten stars.
    int32_t GetMagickeyModelByStar(int32_t magickeyid, int32_t star) const;
    float GetMagickeyModelScale(int32_t magickeyid) const;
    std::string GetMagickeyName(int32_t magickeyid) const;
    // As the scripts describe it; empty without their function.
    std::string GetMagickeyName(int32_t magickeyid, int32_t star) const;

private:
    void OnUpdateMagicKeyInfo(MsgData_sUpdateMagicKeyInfo& msg);
    void OnReturnMagicKeyGodInfos(MsgData_sReturnMagicKeyGodInfos& msg);
    void OnMagicKeyWashInfo(MsgData_sMagicKeyWashInfo& msg);
    void OnAutoMseMagicKeySkill(GameEvent ge, EventParameter* parameter);
    void OnUseMagicKeySkill(GameEvent ge, EventParameter* parameter);
    Key Master() const;
};

}  // namespace QEND

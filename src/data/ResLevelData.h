// The stages that one fights for resources, grouped in chapters: a stage's number divided by 10000 is its chapter's.
#pragma once

#include <map>
#include <vector>

#include "config/ConfigTables.h"
#include "data/DataMgr.h"
#include "net/msg/Boss.h"
#include "net/msg/Dungeon.h"

namespace QEND {

class ResLevelData : public DataMgr<ResLevelData> {
public:
    static void Describe(engine::Type<ResLevelData>& type);

    void RegisterNetMsg();

    bool mIsInit = false;      // the server has told the state of the stages
    bool mInitShowUI = false;  // the panel opens as soon as that state comes
    std::vector<engine::Ptr<MsgData_sVeilvo>> mVeilList;
    std::map<int32_t, engine::Ptr<MsgData_sStagevo>> mStageInfo;
    int32_t mCurID = 0;       // the stage in which the player fights; 0 outside
    int64_t m_EnterTime = 0;  // when he entered it, by the server's clock

    // Returns how many entries the player has used in a chapter; `chapter` counts from 1.
    int32_t GetChapterNumber(int32_t chapter) const { return ChapterValue(mEnterNum, chapter); }
    // Returns how many entries the player has bought in a chapter; `chapter` counts from 1.
    int32_t GetChapterBuyNumber(int32_t chapter) const { return ChapterValue(mBuyNum, chapter); }
    // Adds entries that were used; `stageId` is a stage of the chapter.
    void SubChapterNumber(int32_t stageId, int32_t count);
    void AddChapterBuyNumber(int32_t chapter, int32_t count);
    // GetAllNum returns the used entries of all chapters without the bought ones, GetCfgAllNum how many entries a day
    // has for the stages that the player has reached.
    int32_t GetAllNum() const;
    int32_t GetCfgAllNum();
    // Returns how many entries of a stage are left today.
    int32_t GetStateNumber(int32_t id);
    engine::Ptr<MsgData_sStagevo> GetStageInfo(int32_t id) const;
    const ConfigRow& GetMainConfig(int32_t id);
    void InitConfig();

    void SendInitRequest() { Send<MsgData_cZhiYuanFb>(); }
    void SendFightRequest(int32_t id) { Send<MsgData_cZhiYuanFbChallenge>(id); }
    void SendSweepRequest(int32_t id, int32_t num) { Send<MsgData_cZhiYuanFbWipe>(id, num); }
    void SendQuitRequest() { Send<MsgData_cZhiYuanFbQuit>(); }
    void SendBuyNumberRequest(int32_t id) { Send<MsgData_cZhiYuanFbVigor>(id); }

private:
    void OnInitData(MsgData_sZhiYuanFbData& msg);
    void OnFight(MsgData_sBackZhiYuanFbChallenge& msg);
    void OnLevelEnd(MsgData_sBackZhiYuanFbEnd& msg);
    void OnLevelRefresh(MsgData_sZhiYuanFbUpDate& msg);
    void OnLevelSweep(MsgData_sBackZhiYuanFbWipe& msg);
    void OnLevelSweepEnd(MsgData_sBackZhiYuanFbMopupEnd& msg);
    void OnBuyNumber(MsgData_sBackZhiYuanFbVigor& msg);

    static int32_t ChapterValue(const std::vector<int32_t>& numbers, int32_t chapter) {
        return chapter >= 1 && chapter <= std::ssize(numbers) ? numbers[static_cast<size_t>(chapter) - 1] : 0;
    }
    engine::Ptr<MsgData_sStagevo>& GetStageOrAdd(int32_t id);

    std::vector<int32_t> mEnterNum, mBuyNum;  // by chapter
    std::optional<ConfigRows> m_CacheConfig;
};

}  // namespace QEND

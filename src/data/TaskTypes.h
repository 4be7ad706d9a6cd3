// The kinds of quests, and the entries that are shown among the quests without being one.
#pragma once

#include "data/DataMgr.h"
#include "net/msg/Activity.h"

namespace QEND {

// The kinds of quests.
struct OtherTaskType {
    enum : int32_t { none, Quest, Daily, Against, TongJi, Guild, DailyActivyTask, Branch };
    static void Describe(engine::Type<OtherTaskType>& type);
};

// The changes that GE_CC_OtherQuestIdChange tells.
struct OtherTaskState {
    enum : int32_t { add = 1, remove };
    static void Describe(engine::Type<OtherTaskState>& type);
};

// One entry in the list of quests beside the main one.
struct OtherTaskData : engine::Record {
    static void Describe(engine::Type<OtherTaskData>& type);

    OtherTaskData(int32_t _type, int32_t _id, int32_t _state) : type(_type), id(_id), state(_state) {}

    int32_t type;
    int32_t id;
    int32_t state;
};

// A daily activity in the same list.
struct DailyActivyTaskData : engine::Record {
    static void Describe(engine::Type<DailyActivyTaskData>& type);

    DailyActivyTaskData(int32_t _type, int32_t _id, engine::Ptr<MsgData_sDailyActivyItem> _info, int32_t _index)
        : type(_type), id(_id), info(std::move(_info)), index(_index) {}

    int32_t type;
    int32_t id;
    engine::Ptr<MsgData_sDailyActivyItem> info;
    int32_t index;  // its place in the list
};

}  // namespace QEND

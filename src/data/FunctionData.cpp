/*
 * Combines the table rules for default and level-based openings with the functions opened by the
 * server. A full list from the server refills both openList and functionList, while a single
 * opening adds only to openList. IsFunctionOpen reads openList and the tables; the reward state of
 * a function is kept apart in functionList and has no influence on that answer. Both message
 * handlers change the data before they raise their event, so listeners can query the new state.
 */
#include "data/FunctionData.h"

#include <algorithm>

#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "core/EventNames.h"
#include "engine/base/Find.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"

namespace QEND {

// FunctionType.def is included again with another FUNCTION, so these names come from the same
// entries as the enum.
void Describe(engine::Type<FunctionType>& type) {
#define FUNCTION(name, number) type.Name(#name, FunctionType::name);
#include "data/FunctionType.def"
#undef FUNCTION
}

void FunctionData::Describe(engine::Type<FunctionData>& type) {
    using Data = FunctionData;
    type.StaticProperties<&Data::Instance>()
        .ScriptOnlyFields<&Data::functionOpenTime, &Data::functionList>()
        .Methods<&Data::IsFunctionOpen>()
        .Properties<&Data::NextOpenFunc>()
        .Methods<&Data::SetFunctionList, &Data::GetFunctionListById, &Data::RegisterNetMsg, &Data::UnregisterNetMsg,
                 &Data::OnInit, &Data::OnFunctionOpen, &Data::OnCleanupUserData>();
}

void FunctionData::RegisterNetMsg() {
    RegisterHandler<&FunctionData::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
    RegisterHandler<&FunctionData::OnInit>(NetMsgDef::S_FUNCTION_LIST);
    RegisterHandler<&FunctionData::OnFunctionOpen>(NetMsgDef::S_FUNCTION_OPEN);
}

void FunctionData::UnregisterNetMsg() {
    CoreEntry::netMgr()->unbindMsgHandler(NetMsgDef::S_FUNCTION_LIST);
    CoreEntry::netMgr()->unbindMsgHandler(NetMsgDef::S_FUNCTION_OPEN);
}

// Id 0 counts as open, so an entry without a required function passes.
bool FunctionData::IsFunctionOpen(int32_t fid) const {
    const CommonConfig& tables = ConfigManager::Instance().Common();
    return fid == 0 || tables.IsDefaultOpen(fid) || tables.IsLevelOpen(fid) || openList.contains(fid);
}

// With the order 3, 5, 8 and only 3 open, this returns 5. Nothing is cached, so a new level or
// message counts at once.
int32_t FunctionData::NextOpenFunc() const {
    const auto& order = ConfigManager::Instance().Common().FuncOpenOrder();
    auto next = std::ranges::find_if(order, [&](int32_t id) { return !IsFunctionOpen(id); });
    return next == order.end() ? 0 : *next;
}

FunctionData::UnitPtr FunctionData::FindUnit(int32_t id) const {
    return engine::Find(functionList, id, &MsgData_sFunctionUnit::id);
}

void FunctionData::SetFunctionList(int32_t id, int32_t rewardState) {
    UnitPtr unit = FindUnit(id);
    if (!unit) {
        unit = engine::New<MsgData_sFunctionUnit>();
        unit->id = id;
        functionList.push_back(unit);
    }
    unit->rewardState = rewardState;
}

// A result of 0 can mean a stored state of 0 or an unknown id.
int32_t FunctionData::GetFunctionListById(int32_t id) const {
    const UnitPtr unit = FindUnit(id);
    return unit ? unit->rewardState : 0;
}

void FunctionData::OnInit(MsgData_sFunctionList& msg) {
    openList.clear();
    functionList.clear();
    for (const auto& unit : WithoutGaps(msg.functionList)) {
        // The first record of an id wins: for (7, 1) followed by (7, 2), insert fails the second
        // time and state 1 stays.
        if (openList.insert(unit->id).second) SetFunctionList(unit->id, unit->rewardState);
    }
    RaiseEvent(GE_FunctionList, msg);
}

void FunctionData::OnFunctionOpen(MsgData_sFunctionOpen& msg) {
    openList.insert(msg.functionID);
    RaiseEvent(GE_FunctionOpen, msg.functionID);
}

}  // namespace QEND

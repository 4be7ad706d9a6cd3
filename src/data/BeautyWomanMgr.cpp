/*
 * Keeps one record per companion, by ID, and brings it up to date from the server's messages.
 * ResisterMsg has to run first, since it connects the handlers to their events. The full list
 * replaces whole records, while the other messages change single fields. Activation and fight
 * messages create a record that is missing; level, use and fighting messages skip an unknown
 * companion. Where a message has a result, anything but 0 leaves the records as they are.
 */
#include "data/BeautyWomanMgr.h"

#include <algorithm>

#include "core/EventNames.h"

namespace QEND {
namespace {

enum BeautyState : int32_t { activated = 1, accompanying = 2 };

}  // namespace

void BeautyWomanMgr::Describe(engine::Type<BeautyWomanMgr>& type) {
    using Mgr = BeautyWomanMgr;
    type.StaticProperties<&Mgr::Instance>()
        .ScriptOnlyField("BeautyWomanInfo", &Mgr::mBeautyWomanInfo)
        .ScriptOnlyFields<&Mgr::mGoOutID>()
        .Methods<&Mgr::GetBeautyWoman, &Mgr::UpdateBeautyWomanInfo, &Mgr::ResisterMsg>();
    DescribeHandlers<&Mgr::GE_BeautyWomanInfo, &Mgr::GE_HONGYANACT, &Mgr::GE_HONGYANFIGHT, &Mgr::GE_BeautyWomanLevelUp,
                     &Mgr::GE_BeautyWomanUseAtt, &Mgr::GE_BeautyWomanFightingUpdate>(type);
}

void BeautyWomanMgr::ResisterMsg() {
    RegisterHandler<&BeautyWomanMgr::GE_BeautyWomanInfo>(GameEvent::GE_BeautyWomanInfo);
    RegisterHandler<&BeautyWomanMgr::GE_HONGYANACT>(GameEvent::GE_HONGYANACT);
    RegisterHandler<&BeautyWomanMgr::GE_HONGYANFIGHT>(GameEvent::GE_HONGYANFIGHT);
    RegisterHandler<&BeautyWomanMgr::GE_BeautyWomanLevelUp>(GameEvent::GE_BeautyWomanLevelUp);
    RegisterHandler<&BeautyWomanMgr::GE_BeautyWomanUseAtt>(GameEvent::GE_BeautyWomanUseAtt);
    RegisterHandler<&BeautyWomanMgr::GE_BeautyWomanFightingUpdate>(GameEvent::GE_BeautyWomanFightingUpdate);
    RegisterHandler<&BeautyWomanMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

BeautyWomanVo& BeautyWomanMgr::FindOrAdd(int32_t id) {
    // The map's operator adds a null entry for an unknown ID, which is filled at once, so the
    // returned reference has a record behind it.
    Beauty& beauty = mBeautyWomanInfo[id];
    if (!beauty) {
        beauty = engine::New<BeautyWomanVo>();
        beauty->ID = id;
    }
    return *beauty;
}

void BeautyWomanMgr::UpdateBeautyWomanInfo(const engine::Ptr<MsgData_sBeautyWomanVo>& item) {
    if (!item) return;
    auto beauty = engine::New<BeautyWomanVo>();
    // Only the message's part is copied; whatever BeautyWomanVo adds to it starts anew, because
    // the record is a new object.
    static_cast<MsgData_sBeautyWomanVo&>(*beauty) = *item;
    mBeautyWomanInfo[item->ID] = beauty;
}

void BeautyWomanMgr::GE_BeautyWomanInfo(MsgData_sBeautyWomanInfo& msg) {
    mGoOutID = msg.ID;
    // Records that the list doesn't name stay in the map.
    for (const auto& item : msg.items) UpdateBeautyWomanInfo(item);
}

void BeautyWomanMgr::GE_HONGYANACT(MsgData_sHongyanAct& msg) {
    if (msg.Result != 0) return;
    // This has to be asked before FindOrAdd, which would make each companion look known.
    const bool isNew = !GetBeautyWoman(msg.ID);
    BeautyWomanVo& beauty = FindOrAdd(msg.ID);
    beauty.actState = msg.State;
    beauty.jiedian = msg.Jiedian;
    beauty.jiedianlevel = msg.JiedianLevel;
    if (!isNew && msg.State == activated) beauty.gradeNum = 1;
}

void BeautyWomanMgr::GE_HONGYANFIGHT(MsgData_sHongyanFight& msg) {
    if (msg.Result != 0 || msg.ID == 0) return;
    auto previous = std::ranges::find_if(
        mBeautyWomanInfo, [](const auto& entry) { return entry.second && entry.second->actState == accompanying; });
    // The earlier companion steps back before the new state is set. In the other order, the search
    // could find the new one and undo her state. An ID of 1203 means companion 12, as the division
    // drops the 03.
    if (previous != mBeautyWomanInfo.end()) previous->second->actState = activated;
    // the message's ID is that of the companion times 100, plus a number for her skill
    FindOrAdd(msg.ID / 100).actState = msg.State;
    RaiseEvent(GE_SKILL_UPGRADE);
}

void BeautyWomanMgr::GE_BeautyWomanLevelUp(MsgData_sBeautyWomanLevelUp& msg) {
    // The record is shared with the map, so these assignments change the stored one.
    const Beauty beauty = GetBeautyWoman(msg.ID);
    if (msg.result != 0 || !beauty) return;
    beauty->gradeState = msg.State;
    beauty->starNum = msg.starNum;
    beauty->currentExp = msg.currentExp;
    beauty->gradeNum = msg.gradeNum;
    beauty->gradExp = msg.radExp;
}

void BeautyWomanMgr::GE_BeautyWomanUseAtt(MsgData_sBeautyWomanUseAtt& msg) {
    if (const Beauty beauty = GetBeautyWoman(msg.ID); beauty && msg.result == 0) beauty->count = msg.count;
}

void BeautyWomanMgr::GE_BeautyWomanFightingUpdate(MsgData_sBeautyWomanFightingUpdate& msg) {
    if (const Beauty beauty = GetBeautyWoman(msg.ID)) beauty->fighting = msg.fighting;
}

}  // namespace QEND

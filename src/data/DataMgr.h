// A manager of the player's data: the client's copy of what the server knows about one feature. There is one of each in
// the running game, and all are built alike:
//
//     class CrownData : public DataMgr<CrownData> {
//         void RegisterNetMsg() {
//             RegisterHandler<&CrownData::OnCrownInfo>(NetMsgDef::S_CROWNINFO);  // see RegisterHandler.h
//         }
//         void ReqCrownInfo() { Send<MsgData_cReqCrownInfo>(); }      // changes nothing: the server's answer does
//     };
//
// Changes are told by events (RaiseEvent.h). After a logout the manager is as new, but for the members that its
// `ResetData` names. PlayerData.managers.cpp has a row for each manager, which calls RegisterNetMsg() and makes the
// manager known to scripts; some managers are used by scripts only. Scripts may also call the handlers:
//
//     type.Methods<&CrownData::OnCrownInfo>();        // with the record
//     DescribeHandlers<&CrownData::OnEnterFuben>(type);  // with event and parameter
#pragma once

#include <algorithm>
#include <ranges>
#include <vector>

#include "data/RaiseEvent.h"
#include "data/RegisterHandler.h"
#include "engine/base/Find.h"
#include "engine/object/Runtime.h"
#include "engine/time/DateTime.h"
#include "net/Send.h"

namespace QEND {

using engine::Lookup;

// Returns how much is left of a countdown, never below 0: `secondsAtStart` were left at the time `start` of the
// device's clock.
int32_t SecondsLeft(int32_t secondsAtStart, const engine::DateTime& start);

// Returns a view of the first `count` entries of a list, without the null ones: scripts may leave gaps.
template <class T>
auto WithoutGaps(const std::vector<engine::Ptr<T>>& list, size_t count = SIZE_MAX) {
    return std::views::take(list, static_cast<std::ptrdiff_t>(std::min(count, list.size()))) |
           std::views::filter([](const engine::Ptr<T>& record) { return static_cast<bool>(record); });
}

template <class T>
class DataMgr : public engine::Record {
public:
    static T& Instance() { return engine::Shared<T>(); }

    // Called when the player changes to another role, or logs out.
    void OnCleanupUserData(GameEvent = {}, EventParameter* = nullptr) { Self().ResetData(); }

protected:
    // Sets everything back as at the start, but for `keptMembers`, which outlive the role. Records among these are
    // emptied, not replaced: scripts may hold them.
    template <auto... keptMembers>
    void ResetData() {
        T fresh;
        (CarryOverMember(Self().*keptMembers, fresh.*keptMembers), ...);
        Self() = std::move(fresh);
    }

    // For members that scripts may only read: `.Property("Stage", &RideData::Get<&RideData::mStage>)`.
    template <auto member>
    const auto& Get() const {
        return static_cast<const T&>(*this).*member;
    }
    // For members that scripts reach by the class:
    // `.StaticField<&TaskMgr::MemberOfInstance<&TaskMgr::m_isWildTask>>("IsWildTask")`.
    template <auto member>
    static auto& MemberOfInstance() {
        return Instance().*member;
    }
    // Adds handlers that do nothing, under the names that scripts know.
    static void DescribeNoOps(engine::Type<T>& type, std::initializer_list<std::string_view> names) {
        for (std::string_view name : names) type.Method(name, &DataMgr::Ignore);
    }

private:
    template <class V>
    static void CarryOverMember(V& current, V& fresh) {
        fresh = std::move(current);
    }
    // Keeps the record itself, with the values of the fresh one.
    template <class R>
    static void CarryOverMember(engine::Ptr<R>& current, engine::Ptr<R>& fresh) {
        if (!current) return;  // a script has emptied the member
        *current = *fresh;
        fresh = current;
    }
    void Ignore(GameEvent, EventParameter*) {}
    T& Self() { return static_cast<T&>(*this); }
};

}  // namespace QEND

// A manager of the player's data: the client's copy of what the server knows about one feature. There is one of each in
// the running game, and all are built alike:
//
//     class CrownData : public DataMgr<CrownData> {
//         void RegisterNetMsg() {
//             Hear<&CrownData::OnCrownInfo>(NetMsgDef::S_CROWNINFO);  // see Hear.h
//         }
//         void ReqCrownInfo() { Send<MsgData_cReqCrownInfo>(); }      // changes nothing: the server's answer does
//     };
//
// What has changed is told by events (Tell.h). After a logout it is as new; what outlives the role stands in `Forget`.
// A row in PlayerData.managers.cpp lets it hear and makes it known to scripts: some managers are asked by them alone.
// They may also call its handlers:
//
//     type.Methods<&CrownData::OnCrownInfo>();        // with the record
//     DescribeHeard<&CrownData::OnEnterFuben>(type);  // with event and parameter
#pragma once

#include <algorithm>
#include <ranges>
#include <vector>

#include "data/Hear.h"
#include "data/Tell.h"
#include "engine/base/Find.h"
#include "engine/object/Runtime.h"
#include "engine/time/DateTime.h"
#include "net/Send.h"

namespace QEND {

using engine::Lookup;

// What is left of a countdown: seconds that the server told at a time of the device's clock. Never below 0.
int32_t SecondsLeft(int32_t seconds, const engine::DateTime& since);

// The records of a list, as many as the server counts; scripts may leave gaps.
template <class T>
auto Sent(const std::vector<engine::Ptr<T>>& list, size_t count = SIZE_MAX) {
    return std::views::take(list, static_cast<std::ptrdiff_t>(std::min(count, list.size()))) |
           std::views::filter([](const engine::Ptr<T>& record) { return static_cast<bool>(record); });
}

template <class T>
class DataMgr : public engine::Record {
public:
    static T& Instance() { return engine::Shared<T>(); }

    // Another role comes.
    void OnCleanupUserData(GameEvent = {}, EventParameter* = nullptr) { Self().Forget(); }

protected:
    // Everything is as at the start, but for members that outlive the role. Records among them are emptied: scripts may
    // hold them.
    template <auto... stays>
    void Forget() {
        T fresh;
        (Keep(Self().*stays, fresh.*stays), ...);
        Self() = std::move(fresh);
    }

    // What scripts may read only: `.Property("Stage", &RideData::Get<&RideData::mStage>)`.
    template <auto member>
    const auto& Get() const {
        return static_cast<const T&>(*this).*member;
    }
    // What they reach by the class: `.StaticState<&TaskMgr::Common<&TaskMgr::m_wild>>("IsWildTask")`.
    template <auto member>
    static auto& Common() {
        return Instance().*member;
    }
    // What changes nothing here, under the names that scripts know.
    static void DescribeIdle(engine::Type<T>& type, std::initializer_list<std::string_view> names) {
        for (std::string_view name : names) type.Method(name, &DataMgr::Ignore);
    }

private:
    template <class V>
    static void Keep(V& now, V& fresh) {
        fresh = std::move(now);
    }
    template <class R>
    static void Keep(engine::Ptr<R>& now, engine::Ptr<R>& fresh) {
        if (!now) return;  // a script has emptied the member
        *now = *fresh;
        fresh = now;
    }
    void Ignore(GameEvent, EventParameter*) {}
    T& Self() { return static_cast<T&>(*this); }
};

}  // namespace QEND

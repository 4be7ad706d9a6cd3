// A connected game for tests of the player's data. The test plays the server over a real connection: it sends messages,
// and checks the events and requests that follow.
#pragma once

#include <algorithm>
#include <iterator>

#include "core/EventNames.h"
#include "data/PlayerData.h"
#include "session/OnlineSession.h"

namespace QEND {

constexpr int64_t me = 5;

class Hub : public OnlineSession {
protected:
    void Begin() {
        Run("ModelManager = {calls = {}, RegisterNetMsg = function(self) self.calls[#self.calls + 1] = 'register' end,"
            " InitPlayerData = function(self) self.calls[#self.calls + 1] = 'role' end}");
        world.onRequest = [this](int16_t cmd, const MsgData* request) {
            if (cmd != NetMsgDef::C_HEART_BEAT) requests.push_back(MsgName(cmd) + (request ? request->ToText() : ""));
        };
        Connect();
        for (int32_t event = 1; event < NUM_EVENTS; ++event) {
            CoreEntry::gEventMgr()->AddListener(static_cast<GameEvent>(event), [this](GameEvent ge, EventParameter* p) {
                heard.push_back(Heard{ge, p ? p->intParameter : 0, p ? p->intParameter1 : 0, p ? p->longParameter : 0,
                                      p ? p->longParameter1 : 0});
            });
        }
    }

    struct Heard {
        int32_t event;
        int32_t number = 0, number1 = 0;
        int64_t longNumber = 0, longNumber1 = 0;
        bool operator==(const Heard&) const = default;
        friend void PrintTo(const Heard& one, std::ostream* out) {
            *out << one.event << "(" << one.number << ", " << one.number1 << "; " << one.longNumber << ", "
                 << one.longNumber1 << ")";
        }
    };
    // Sends a message of the server, and returns the events that the game raises with it, except GE_SC_ATTRINFO.
    template <class M>
    std::vector<Heard> Tell(MsgId<M> cmd, const M& msg) {
        return Tell(MsgId<void>{cmd}, msg);
    }
    std::vector<Heard> Tell(MsgId<void> cmd, const MsgData& msg) {
        heard.clear();
        server->Clients().front()->Send(cmd, msg);
        // The event of this second message shows that the first one has been handled.
        server->Clients().front()->Send(NetMsgDef::S_TELEPORT_FREE_TIME, MsgData_sTeleportFreeTime());
        auto last = heard.rend();
        EXPECT_TRUE(Until([&] {
            last = std::ranges::find(heard.rbegin(), heard.rend(), GE_TELEPORT_FREE_TIME, &Heard::event);
            return last != heard.rend();
        }));
        // Also drops the events after it: an answer to an earlier request may come in the same frame.
        if (last != heard.rend()) heard.erase(std::prev(last.base()), heard.end());
        std::erase_if(heard, [](const Heard& one) { return one.event == GE_SC_ATTRINFO; });
        return heard;
    }
    std::vector<Heard> Update(std::initializer_list<std::pair<EStatType, double>> values) {
        MsgData_sRoleAttrInfoNotify msg;
        msg.RoleID = me;
        msg.AttrCount = static_cast<uint32_t>(values.size());
        for (auto [type, value] : values) {
            auto attr = engine::New<MsgData_sClientAttr>();
            attr->AttrType = static_cast<int8_t>(type);
            attr->AttrValue = value;
            msg.AttrList.push_back(attr);
        }
        return Tell(NetMsgDef::S_ROLEATTRINFO, msg);
    }

    PlayerData& data = PlayerData::Instance();
    std::vector<Heard> heard;
    std::vector<std::string> requests;
};

}  // namespace QEND

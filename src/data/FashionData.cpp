/*
 * Mirrors the player's costumes by their ids and passes on his requests to the server. The Send
 * methods change nothing here: mFashions follows when the server answers through OnFashionInfo, so
 * RegisterNetMsg has to run before that.
 */
#include "data/FashionData.h"

#include "core/EventNames.h"
#include "net/NetMsgDef.h"

namespace QEND {

void FashionData::Describe(engine::Type<FashionData>& type) {
    using Data = FashionData;
    type.StaticProperties<&Data::Instance>()
        .ScriptOnlyFields<&Data::Power>()
        .Methods<&Data::GetAllFashion, &Data::GetFashionInfo, &Data::GetTimeLimitFashion, &Data::SendDressRequest,
                 &Data::SendSetStateRequest, &Data::RegisterNetMsg, &Data::OnFashionInfo, &Data::OnFashionDress,
                 &Data::OnCleanupUserData>();
}

void FashionData::RegisterNetMsg() {
    RegisterHandler<&FashionData::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
    RegisterHandler<&FashionData::OnFashionInfo>(NetMsgDef::S_FASHION_INFO);
    RegisterHandler<&FashionData::OnFashionDress>(NetMsgDef::S_FASHION_DRESS);
}

// The message has only the costumes that have changed; one without time left is removed.
void FashionData::OnFashionInfo(MsgData_sFashionsInfo& msg) {
    for (const auto& fashion : WithoutGaps(msg.Fashions)) {
        // Erasing first serves both cases: a costume with Time 0 stays out, one with Time 3600 is
        // entered anew with the message's record.
        mFashions.erase(fashion->ID);
        if (fashion->Time != 0) mFashions[fashion->ID] = fashion;
    }
    // Raised once after the loop, so that listeners find all changes of the message in place.
    RaiseEvent(GE_FASHION_INFO);
}

// Passes on the server's answer, also a refusal, without touching mFashions.
void FashionData::OnFashionDress(MsgData_sDressFashion& msg) {
    RaiseEvent(GE_FASHION_DRESS, msg.Result, msg.ID, msg.OP);
}

std::vector<int32_t> FashionData::GetAllFashion() const {
    std::vector<int32_t> ids;
    for (const auto& [id, fashion] : mFashions) ids.push_back(id);
    return ids;
}

std::vector<FashionData::Fashion> FashionData::GetTimeLimitFashion() const {
    std::vector<Fashion> limited;
    for (const auto& [id, fashion] : mFashions) {
        // A negative Time is not 0, so OnFashionInfo keeps such a costume; it appears in
        // GetAllFashion but not here.
        if (fashion->Time > 0) limited.push_back(fashion);
    }
    return limited;
}

void FashionData::SendDressRequest(int32_t id, int32_t op) { Send<MsgData_cDressFashion>(id, op); }
void FashionData::SendSetStateRequest(int32_t state) { Send<MsgData_cUpdateFashionState>(state); }

}  // namespace QEND

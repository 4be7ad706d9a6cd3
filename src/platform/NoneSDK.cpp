#include "platform/NoneSDK.h"

#include "core/EventNames.h"
#include "core/Log.h"
#include "engine/text/Numbers.h"
#include "ui/MyLoc.h"

namespace QEND {
namespace {

std::string JsonToText(const engine::Json* value) {
    if (!value) return {};
    return value->Is(engine::Json::Kind::Text) ? value->Text() : value->Write();
}

// Returns whether the answer reports a success.
bool LogAndCheckSuccess(const char* method, const std::string& answer, const engine::Json& json) {
    log::Info("{0}:{1}", method, answer);
    std::string state = JsonToText(json.Find("state"));
    log::Info("state = {0}", state);
    return engine::TryParse<int32_t>(state) == 0;
}

const std::vector<engine::Json>& GetDatas(const engine::Json& json) {
    static const std::vector<engine::Json> none;
    const engine::Json* datas = json.Find("datas");
    return datas ? datas->Items() : none;
}

}  // namespace

void NoneSDK::Describe(engine::Type<NoneSDK>& type) {
    using Self = NoneSDK;
    type.Base<SdkBase>()
        .Methods<&Self::RoleLogin, &Self::RoleLogout, &Self::TrackEvent, &Self::showPlatformBtn,
                 &Self::authorizeLoginCB, &Self::getPlayingFriends, &Self::getPlayingFriendsCB, &Self::inviteFriends,
                 &Self::inviteFriendsCB>()
        .ScriptOnlyFields<&Self::recvLogin, &Self::showed>();
}

void NoneSDK::SetCurLanguage() { log::Info("CurrentLanguageGoogleCode: {0}", MyLoc::CurrentLanguageGoogleCode()); }

void NoneSDK::authorizeLoginCB(const std::string& answer) { log::Info("authorizeLoginCB:{0}", answer); }

void NoneSDK::getPlayingFriendsCB(const std::string& answer) {
    engine::Json json = engine::Json::Parse(answer);
    if (LogAndCheckSuccess("getPlayingFriendsCB", answer, json))
        RaiseResultEvent(GE_Facebook_Playing_Friends_Ret, 0, answer);
    for (const engine::Json& entry : GetDatas(json)) {
        for (const char* field : {"displayUserName", "gender", "iconUrl", "thirdId", "iconWidth", "iconHeight"})
            log::Info("{0} = {1}", field, JsonToText(entry.Find(field)));
    }
}

void NoneSDK::inviteFriendsCB(const std::string& answer) {
    engine::Json json = engine::Json::Parse(answer);
    if (LogAndCheckSuccess("inviteFriendsCB", answer, json)) RaiseResultEvent(GE_Facebook_Invite_Friend_Ret, 0, answer);
    for (int32_t index = 0; const engine::Json& entry : GetDatas(json))
        log::Info("datas{0}:{1}", index++, JsonToText(&entry));
}

}  // namespace QEND

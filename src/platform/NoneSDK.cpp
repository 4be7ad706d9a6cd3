#include "platform/NoneSDK.h"

#include "core/EventNames.h"
#include "core/Log.h"
#include "engine/text/Numbers.h"
#include "ui/MyLoc.h"

namespace QEND {
namespace {

std::string TextOf(const engine::Json* value) {
    if (!value) return {};
    return value->Is(engine::Json::Kind::Text) ? value->Text() : value->Write();
}

// Returns whether the answer reports a success.
bool Succeeded(const char* method, const std::string& answer, const engine::Json& json) {
    log::Info("{0}:{1}", method, answer);
    std::string state = TextOf(json.Find("state"));
    log::Info("state = {0}", state);
    return engine::TryParse<int32_t>(state) == 0;
}

const std::vector<engine::Json>& Datas(const engine::Json& json) {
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
    if (Succeeded("getPlayingFriendsCB", answer, json)) Raise(GE_Facebook_Playing_Friends_Ret, 0, answer);
    for (const engine::Json& entry : Datas(json)) {
        for (const char* field : {"displayUserName", "gender", "iconUrl", "thirdId", "iconWidth", "iconHeight"})
            log::Info("{0} = {1}", field, TextOf(entry.Find(field)));
    }
}

void NoneSDK::inviteFriendsCB(const std::string& answer) {
    engine::Json json = engine::Json::Parse(answer);
    if (Succeeded("inviteFriendsCB", answer, json)) Raise(GE_Facebook_Invite_Friend_Ret, 0, answer);
    for (int32_t index = 0; const engine::Json& entry : Datas(json)) log::Info("datas{0}:{1}", index++, TextOf(&entry));
}

}  // namespace QEND

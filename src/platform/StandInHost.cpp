/*
 * Answers the game's calls to the host from a content file when no real host is set up. The flags
 * that the static methods and the component share are in one HostState, while the account and its
 * secret are in the preferences. LogIn, LogOut and MeasureCutout reply by a message to the object
 * that the caller names. SetReplyMode must come before OnCreated, which copies the mode once; the
 * cutout is read at each request.
 */
#include "platform/StandInHost.h"

#include <algorithm>
#include <random>

#include "engine/host/ScriptedHost.h"
#include "engine/io/Folders.h"
#include "engine/io/Preferences.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

constexpr const char* accountPreference = "StandInHost.Account";
constexpr const char* secretPreference = "StandInHost.Secret";

struct HostState {
    bool serves = false;
    std::string cutout;
    engine::ScriptedHost::ReplyMode replyMode = engine::ScriptedHost::ReplyMode::AsScripted;
};

// The server recognises the player of an account by this secret, which each installation has once. Without it the
// player loses his roles, so it is also in a second file: the preferences may be lost.
std::string GetOrCreateSecret() {
    const std::string& folder = engine::Shared<engine::Folders>().persistent;
    engine::Preferences copy(folder.empty() ? folder : folder + "/account.json");
    auto& preferences = engine::Shared<engine::Preferences>();
    // The preferences win over the copy, and a new secret is made only when both have none.
    std::string secret = preferences.GetText(secretPreference, copy.GetText(secretPreference));
    if (secret.empty()) {
        std::random_device random;
        // The 2^32 values of the random device divide evenly by 16, so no hex digit is favoured.
        for (int i = 0; i < 32; ++i) secret += "0123456789abcdef"[random() % 16];
    }
    // Both stores are written at each call, so one that lost the secret gets it back from the
    // other.
    for (engine::Preferences* store : {&preferences, &copy}) {
        store->SetText(secretPreference, secret);
        store->Save();
    }
    return secret;
}

}  // namespace

void StandInHost::Describe(engine::Type<StandInHost>& type) {
    type.Base<engine::Component>()
        .Fields<&StandInHost::answers>()
        .StaticProperties<&StandInHost::Serves>()
        .StaticProperty<&StandInHost::Account, &StandInHost::SetAccount>()
        .Methods<&StandInHost::LogIn, &StandInHost::LogOut, &StandInHost::MeasureCutout>();
}

void StandInHost::OnCreated() {
    auto& host = engine::Shared<engine::Host>();
    // With a real host, or without answers, nothing is started and Serves stays false.
    if (host.findActivity || !answers) return;
    engine::ScriptedHost::Start(host, answers->Text())->replyMode = engine::Shared<HostState>().replyMode;
    engine::Shared<HostState>().serves = true;
    // The answers reach this component by messages to its object, so the object must outlive the
    // first scene.
    Owner().SurviveSceneLoads();
}

bool StandInHost::Serves() { return engine::Shared<HostState>().serves; }

std::string StandInHost::Account() { return engine::Shared<engine::Preferences>().GetText(accountPreference); }

void StandInHost::SetAccount(const std::string& name) {
    std::string account = name;
    // "a,b" becomes "ab"; with the comma, the listener would take "b" for the next field, where
    // the secret belongs.
    std::erase(account, ',');  // commas separate the fields of the answer
    engine::Shared<engine::Preferences>().SetText(accountPreference, account);
}

void StandInHost::LogIn(const std::string& listenerObjectName) {
    std::string account = Account();
    // For the account "ann" the listener gets "0,ann," and the 32 digits of the secret; without an
    // account it gets "1", a failed login.
    engine::Shared<engine::Host>().SendToGame(listenerObjectName, "LoginCallback",
                                              account.empty() ? "1" : "0," + account + ',' + GetOrCreateSecret());
}

void StandInHost::LogOut(const std::string& listenerObjectName) {
    SetAccount("");
    engine::Shared<engine::Host>().SendToGame(listenerObjectName, "LoginOutCallback", "0");
}

void StandInHost::SetDisplayCutout(const std::string& barSeparatedSize) {
    engine::Shared<HostState>().cutout = barSeparatedSize;
}

bool StandInHost::SetReplyMode(const std::string& mode) {
    using ReplyMode = engine::ScriptedHost::ReplyMode;
    constexpr std::pair<std::string_view, ReplyMode> modes[] = {{"", ReplyMode::AsScripted},
                                                                {"late", ReplyMode::Late},
                                                                {"silent", ReplyMode::Silent},
                                                                {"odd", ReplyMode::Garbled}};
    const auto found = std::ranges::find(modes, mode, &std::pair<std::string_view, ReplyMode>::first);
    // An unknown word leaves the earlier mode in place.
    if (found == std::end(modes)) return false;
    engine::Shared<HostState>().replyMode = found->second;
    return true;
}

void StandInHost::MeasureCutout(const std::string& listenerObjectName) {
    const std::string& cutout = engine::Shared<HostState>().cutout;
    // Without a cutout no message is sent, so a listener must not wait for one.
    if (!cutout.empty()) engine::Shared<engine::Host>().SendToGame(listenerObjectName, "ScreenAdapation", cutout);
}

}  // namespace QEND

// Plays the host application where there is none: on a developer's desktop, in the sample world. Its answers are a
// content file (engine/host/ScriptedHost.h). Stands in the program's first scene; a real host comes first.
//
// It also plays the channel's account. Where a real channel opens a window of its own and asks who the player is, the
// game's login screen tells this one.
#pragma once

#include "engine/assets/TextAsset.h"
#include "engine/object/Component.h"

namespace QEND {

class StandInHost : public engine::Component {
public:
    static void Describe(engine::Type<StandInHost>& type);

    engine::Ptr<engine::TextAsset> answers;

    // Whether it plays the host in this game.
    static bool Serves();
    // Who logs in next; kept until he logs out, also from one start to the next. Empty = nobody.
    static std::string Account();
    static void SetAccount(const std::string& name);

    // For the answers: messages to the object that this component is on. The text is the object that hears of it.
    void LogIn(const std::string& listener);
    void LogOut(const std::string& listener);
    void MeasureCutout(const std::string& listener);
    // Of the phone that it plays: "300|90"; empty = it has none.
    static void SetCutout(const std::string& size);
    // How the phone answers all but the channel's calls: "late", "silent" or "odd"; empty = as it should. False for
    // another word.
    static bool SetManner(const std::string& manner);

    void OnCreated() override;
};

}  // namespace QEND

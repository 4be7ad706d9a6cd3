// Plays the host application where there is none: on a desktop, in the sample world. Its answers are in a content file
// (engine/host/ScriptedHost.h). This component is in the program's first scene; it does nothing when there is a real
// host.
//
// It also plays the channel's account. A real channel opens a window of its own and asks who the player is. Here the
// game's login screen sets the account.
#pragma once

#include "engine/assets/TextAsset.h"
#include "engine/object/Component.h"

namespace QEND {

class StandInHost : public engine::Component {
public:
    static void Describe(engine::Type<StandInHost>& type);

    engine::Ptr<engine::TextAsset> answers;

    // Returns whether it plays the host in this game.
    static bool Serves();
    // Returns the account for the next login; empty when there is none. It is kept until the logout, also when the game
    // is started again.
    static std::string Account();
    static void SetAccount(const std::string& name);

    // The content file with the host's answers calls these, by messages to this component's object. The object
    // with the name `listenerObjectName` gets the result.
    void LogIn(const std::string& listenerObjectName);
    // Logs the account out, and tells the listener.
    void LogOut(const std::string& listenerObjectName);
    // Tells the listener the size of the display's cutout, if there is one.
    void MeasureCutout(const std::string& listenerObjectName);
    // Sets the size of the cutout in the played phone's display, such as "300|90"; empty = no cutout.
    static void SetDisplayCutout(const std::string& barSeparatedSize);
    // Sets how the played phone answers, except to calls of the channel: "late", "silent" (never) or "odd" (nonsense);
    // empty = as it should. Returns false for any other word.
    static bool SetReplyMode(const std::string& mode);

    void OnCreated() override;
};

}  // namespace QEND

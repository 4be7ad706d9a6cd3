// Shows short messages and questions to the player, by the functions of the scripts' table "Common". Without these
// functions nothing happens.
#pragma once

#include <string>

#include "engine/type/Callback.h"
#include "engine/type/Type.h"

namespace QEND {

class UITips {
public:
    using AnswerCallback = engine::Callback<void()>;

    static void Describe(engine::Type<UITips>& type);

    static void ShowTips(const std::string& msg);
    static void ShowNotice(const std::string& msg);
    // Tells the player that he can't transform yet.
    static void ShowUnHeroModelShow();

    // Asks a question with two buttons. Returns false if the scripts can't show it: then no answer comes.
    static bool ShowTipsDialog(const std::string& title, const std::string& desc, const std::string& okText,
                               const AnswerCallback& okFunc, const std::string& cancelText,
                               const AnswerCallback& cancelFunc);
    // Shows a text with one button. Returns false if the scripts can't show it: then no answer comes.
    static bool ShowTipSinginDlg(const std::string& title, const std::string& desc, const AnswerCallback& okFunc);

    // Shows a bar that fills within `time` milliseconds, such as while gathering.
    static void ShowSliderProgress(const std::string& title, int32_t time, const AnswerCallback& callback);

    // Returns to the line after a lost connection. Does nothing outside of a map.
    static void ReconnectSwitchLine();
};

}  // namespace QEND

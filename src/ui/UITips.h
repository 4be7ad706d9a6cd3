// Short messages and questions to the player, shown by the functions of the scripts' table "Common". Without them
// nothing happens.
#pragma once

#include <string>

#include "engine/type/Callback.h"
#include "engine/type/Type.h"

namespace QEND {

class UITips {
public:
    using Answer = engine::Callback<void()>;

    static void Describe(engine::Type<UITips>& type);

    static void ShowTips(const std::string& msg);
    static void ShowNotice(const std::string& msg);
    // The transformation is not there yet.
    static void ShowUnHeroModelShow();

    // With two buttons and with one. False when the scripts can't show it: then nobody answers.
    static bool ShowTipsDialog(const std::string& title, const std::string& desc, const std::string& okText,
                               const Answer& okFunc, const std::string& cancelText, const Answer& cancelFunc);
    static bool ShowTipSinginDlg(const std::string& title, const std::string& desc, const Answer& okFunc);

    // A bar that fills within `time`, such as while gathering.
    static void ShowSliderProgress(const std::string& title, int32_t time, const Answer& callback);

    // Back to the line after a lost connection; only in a map.
    static void ReconnectSwitchLine();
};

}  // namespace QEND

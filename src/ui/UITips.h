// Short messages to the player, shown by the functions of the scripts' table "Common". Without them nothing happens.
#pragma once

#include <string>

#include "engine/type/Callback.h"
#include "engine/type/Type.h"

namespace QEND {

class UITips {
public:
    static void Describe(engine::Type<UITips>& type);

    static void ShowTips(const std::string& msg);
    // Dialogs with two buttons and with one.
    static void ShowTipsDialog(const std::string& title, const std::string& desc, const std::string& okText,
                               const engine::Callback<void()>& okFunc, const std::string& cancelText,
                               const engine::Callback<void()>& cancelFunc);
    static void ShowTipSinginDlg(const std::string& title, const std::string& desc,
                                 const engine::Callback<void()>& okFunc);
};

}  // namespace QEND

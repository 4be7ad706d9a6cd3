#include "ui/UITips.h"

#include "core/CoreEntry.h"
#include "core/LuaMgr.h"

namespace QEND {
namespace {

template <class... A>
void CallCommon(const char* function, const A&... arguments) {
    auto show = CoreEntry::gLuaMgr()->Globals()->GetPath<engine::Callback<void(A...)>>(function);
    if (show) show(arguments...);
}

}  // namespace

void UITips::Describe(engine::Type<UITips>& type) {
    type.Static("ShowTips", &UITips::ShowTips)
        .Static("ShowTipsDialog", &UITips::ShowTipsDialog)
        .Static("ShowTipSinginDlg", &UITips::ShowTipSinginDlg);
}

void UITips::ShowTips(const std::string& msg) { CallCommon("Common.ShowTips", msg); }

void UITips::ShowTipsDialog(const std::string& title, const std::string& desc, const std::string& okText,
                            const engine::Callback<void()>& okFunc, const std::string& cancelText,
                            const engine::Callback<void()>& cancelFunc) {
    CallCommon("Common.ShowTipDlg", title, desc, okFunc, cancelFunc, okText, cancelText);
}

void UITips::ShowTipSinginDlg(const std::string& title, const std::string& desc,
                              const engine::Callback<void()>& okFunc) {
    CallCommon("Common.ShowTipSinginDlg", title, desc, okFunc);
}

}  // namespace QEND

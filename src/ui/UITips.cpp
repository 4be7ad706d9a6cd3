/*
 * Passes messages and questions on to functions in the scripts' table "Common". Each method names
 * its function and leaves the call to CallCommon(), which keeps a failure in the scripts away from
 * the caller. The two question dialogs return its result; the other methods drop it.
 */
#include "ui/UITips.h"

#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "core/LuaMgr.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

// Calls a function of the scripts. If it fails, the caller goes on. Returns false then, or if there is no such
// function.
template <class... A>
bool CallCommon(const char* function, const A&... arguments) {
    bool wasCalled = false;
    engine::RunAndLogFailure(function, [&] {
        // Looked up anew for each call, so a function that the scripts replace takes effect at
        // once.
        auto show = CoreEntry::gLuaMgr()->Globals()->GetPath<engine::Callback<void(A...)>>(function);
        if (show) show(arguments...);
        // Comes after the call: if the function fails, this line is not reached and the result
        // stays false.
        wasCalled = static_cast<bool>(show);
    });
    return wasCalled;
}

}  // namespace

void UITips::Describe(engine::Type<UITips>& type) {
    type.Statics<&UITips::ShowTips, &UITips::ShowNotice, &UITips::ShowUnHeroModelShow, &UITips::ShowTipsDialog,
                 &UITips::ShowTipSinginDlg, &UITips::ShowSliderProgress, &UITips::ReconnectSwitchLine>();
}

void UITips::ShowTips(const std::string& msg) { CallCommon("Common.ShowTips", msg); }

void UITips::ShowNotice(const std::string& msg) { CallCommon("Common.ShowNotice", msg); }

void UITips::ShowUnHeroModelShow() { CallCommon("Common.TipHeroModelShow"); }

bool UITips::ShowTipsDialog(const std::string& title, const std::string& desc, const std::string& okText,
                            const AnswerCallback& okFunc, const std::string& cancelText,
                            const AnswerCallback& cancelFunc) {
    // The script function takes both callbacks before both button texts, unlike this method, which
    // pairs each text with its callback.
    return CallCommon("Common.ShowTipDlg", title, desc, okFunc, cancelFunc, okText, cancelText);
}

bool UITips::ShowTipSinginDlg(const std::string& title, const std::string& desc, const AnswerCallback& okFunc) {
    return CallCommon("Common.ShowTipSinginDlg", title, desc, okFunc);
}

void UITips::ShowSliderProgress(const std::string& title, int32_t time, const AnswerCallback& callback) {
    CallCommon("Common.ShowSliderProgress", title, time, callback);
}

void UITips::ReconnectSwitchLine() {
    // Scene 0 stands for being outside of a map.
    if (CurrentMap::Instance().GetCurSceneID() != 0) CallCommon("Common.ReconnectSwitchLine");
}

}  // namespace QEND

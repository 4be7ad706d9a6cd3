/*
 * Shows the state of the update and turns the player's answers into calls. The root component
 * creates the window, which registers for the update's events and then starts the manager on its
 * first frame. Each event refreshes the label and the slider; some codes also open the message box
 * with a callback for its Sure button, and Ready leads into the game. The box holds one question
 * at a time, and its Cancel button quits the game.
 */
#include "update/AssetUpdateUI.h"

#include <cerrno>
#include <system_error>

#include "config/ClientSetting.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "core/TimeMgr.h"
#include "data/RegisterHandler.h"
#include "engine/assets/Assets.h"
#include "engine/device/Device.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/scene/Template.h"
#include "res/AssetBundleLoadManager.h"
#include "scene/GameLogicMgr.h"
#include "scene/MapMgr.h"
#include "scene/SceneMgr.h"
#include "ui/MyLoc.h"
#include "ui/UIEventListener.h"
#include "update/AssetUpdateMgr.h"

namespace Bundle {
namespace {

using QEND::CoreEntry;
using QEND::MyLoc;

// Decides both whether the player is asked at all and which layout the box gets. At 999 the
// download begins without a question, at 1000 the box appears.
constexpr float bigDownloadMegabytes = 1000;

// Calls `showAddress` directly: Device::OpenWebAddress refuses everything but web addresses.
void ShowDataFolder() {
    const auto& open = engine::Shared<engine::Device>().showAddress;
    // Where the platform has set no such function, the call does nothing.
    if (open) open("file://" + engine::Shared<engine::Folders>().persistent);
}

// Returns whether the text of a failure has the system's words for a full device. Scripts may raise the event, too, and
// give nothing but a text.
bool MentionsFullDevice(const std::string& problem) {
    // The search is for the exact words that the system has for the code, so it finds only
    // failures whose text was built from the same message.
    auto mentions = [&](int code) { return problem.find(std::generic_category().message(code)) != problem.npos; };
    // A used-up quota is treated like a full device, since freeing space is the remedy for both.
    return mentions(ENOSPC) || mentions(EDQUOT);
}

// Returns a text that tells the player what he can do about a failure.
std::string FailureText(const char* textKey, const QEND::EventParameter& parameter) {
    // The reason is optional, so it is turned into text only if there is one. Without it the
    // caller's own message is used.
    bool full = !parameter.objParameter1.IsNone() && MentionsFullDevice(parameter.objParameter1.ToText());
    return MyLoc::Get(full ? "WinUpdate.NoRoom" : textKey);
}

void Quit() { engine::Runtime::Current().Quit(); }

}  // namespace

// --- The scene

void LoadAssetUpdateRoot::Describe(engine::Type<LoadAssetUpdateRoot>& type) {
    type.Base<engine::Component>().Methods<&LoadAssetUpdateRoot::ShowUserPath>();
}

void LoadAssetUpdateRoot::ShowUserPath() const { ShowDataFolder(); }

void LoadAssetUpdateRoot::OnCreated() {
    auto window =
        engine::Shared<engine::Assets>().LoadResource<engine::Template>("UI/Prefabs/AssetUpdateUI/AssetUpdateUIRoot");
    if (window) {
        engine::Runtime::Current().Copy(window->Root())->SetActive(true);
    } else {
        // Without the window nobody would start the update or answer its events, so the game goes
        // on to its first scene with the bundles it has.
        QEND::log::Error("the window of the bundles' update is missing");
        QEND::MapMgr::Instance().EnterInitScene();
    }
}

// --- The window

void AssetUpdateUI::Describe(engine::Type<AssetUpdateUI>& type) {
    type.Base<engine::Component>()
        .Fields<&AssetUpdateUI::mUISlider, &AssetUpdateUI::mUILabel, &AssetUpdateUI::mAssetUpdateUIMsgTips>()
        .Methods<&AssetUpdateUI::ShowPath, &AssetUpdateUI::OnUpdateProgress, &AssetUpdateUI::OnLogin>();
}

void AssetUpdateUI::ShowPath() const { ShowDataFolder(); }

void AssetUpdateUI::OnCreated() {
    // Registered here, before OnFirstFrame starts the update, so that its first events already
    // reach the window.
    RegisterHandler<&AssetUpdateUI::OnUpdateProgress>(QEND::GE_DOWNLOAD_ASSET, *this);
    if (mAssetUpdateUIMsgTips) mAssetUpdateUIMsgTips->Owner().SetActive(false);
}

void AssetUpdateUI::OnFirstFrame() {
    // Test mode goes the same way as a finished update, without asking a server.
    if (AssetBundleLoadManager::IsTestMode()) return OnLogin();
    AssetUpdateMgr::Instance().BeginUpdate();
}

void AssetUpdateUI::OnUpdateProgress(QEND::GameEvent, QEND::EventParameter* parameter) {
    // Done for each code, not just for Progress. The event record keeps its values, so a code
    // raised without a new text shows the last one again.
    if (mUILabel) mUILabel->SetText(parameter->stringParameter);
    if (mUISlider) mUISlider->SetValue(parameter->floatParameter);
    AssetUpdateMgr& updater = AssetUpdateMgr::Instance();
    const auto& messageBox = mAssetUpdateUIMsgTips;
    switch (parameter->intParameter) {
        case AssetUpdateMgr::Ready:
            return OnLogin();
        case AssetUpdateMgr::Question: {
            auto sizes = engine::FromValue<engine::Ptr<DownloadAssetSizeCaculate>>(parameter->objParameter);
            // Without sizes, or below the limit, the window agrees for the player. ConfirmUpdate()
            // may raise progress events that enter this method again and overwrite `parameter`, so
            // nothing may be read from it afterwards.
            if (!sizes || sizes->MaxSize < bigDownloadMegabytes) return updater.ConfirmUpdate();
            return messageBox->ShowMsg(sizes, this, {&updater, &AssetUpdateMgr::ConfirmUpdate});
        }
        case AssetUpdateMgr::NoVersion:
            // The literal is a key for MyLoc, not the text itself, so changing it here loses its
            // translation.
            return messageBox->ShowByText(FailureText("网络无法连接，请检查网络是否连接!", *parameter),
                                          {&updater, &AssetUpdateMgr::BeginUpdate});
        case AssetUpdateMgr::NoServer:
            // Unlike NoVersion, Sure goes on from the server address. The manager itself returns
            // to the version after repeated failures.
            return messageBox->ShowByText(FailureText("网络无法连接，请检查网络是否连接!", *parameter),
                                          {&updater, &AssetUpdateMgr::GetRemoteUrl});
        case AssetUpdateMgr::DownloadFailed: {
            // The action comes with the event, because only the sender knows which group it
            // belongs to.
            auto retry = engine::FromValue<engine::Callback<void()>>(parameter->objParameter);
            return messageBox->ShowByText(FailureText("网络不佳，是否继续下载剩余资源?", *parameter), retry);
        }
        case AssetUpdateMgr::NewProgram: {
            if (messageBox->TipsLabel) messageBox->TipsLabel->Owner().SetActive(false);
            std::string address = parameter->objParameter1.IsNone() ? "" : parameter->objParameter1.ToText();
            return messageBox->ShowByText(MyLoc::Get("客户端有新版本了，需要重新下载安装"), [address] {
                // With an empty or otherwise unfit address there is nothing to open, so Sure ends
                // the game.
                if (!engine::IsWebAddress(address)) return Quit();
                engine::Shared<engine::Device>().OpenWebAddress(address);
            });
        }
        case AssetUpdateMgr::RestartNeeded:
            if (messageBox->TipsLabel) messageBox->TipsLabel->Owner().SetActive(false);
            // Sure and Cancel both quit here: the game can't go on without the restart.
            return messageBox->ShowByText(MyLoc::Get("本次更新了重要资源，需要重新打开客户端"), &Quit);
        default:
            return;
    }
}

void AssetUpdateUI::OnLogin() {
    // The bundle data and the settings are read again before the scene changes, so that the first
    // scene starts with what the update brought. Entering the scene comes last, after the time
    // scale is back at 1 and a fight or pause has been ended.
    AssetBundleLoadManager::Instance().UpdateBundleConfigData();
    QEND::ClientSetting::Instance().ReLoadClientSettingData();
    CoreEntry::gSceneMgr()->SetEnabled(true);
    CoreEntry::gTimeMgr()->SetTimeScale(1);
    CoreEntry::leaveFight();
    CoreEntry::gGameMgr()->resumeGame();
    QEND::MapMgr::Instance().EnterInitScene();
}

// --- The box

void AssetUpdateUIMsgTips::Describe(engine::Type<AssetUpdateUIMsgTips>& type) {
    using Self = AssetUpdateUIMsgTips;
    type.Base<engine::Component>()
        .Fields<&Self::DesLabel, &Self::TipsLabel, &Self::SureBtn, &Self::CancelBtn, &Self::RewardGrid>()
        .ScriptOnlyFields<&Self::SureCallBack>()
        .Methods<&Self::ShowMsg, &Self::ShowByText, &Self::OnSureBtnClick, &Self::OnCancelBtnClick>();
}

void AssetUpdateUIMsgTips::OnFirstFrame() {
    // Both buttons are optional: a prefab without one of them still works, only without that
    // answer.
    if (SureBtn)
        QEND::UIEventListener::Get(SureBtn.Get())->onPointerClick = {this, &AssetUpdateUIMsgTips::OnSureBtnClick};
    if (CancelBtn)
        QEND::UIEventListener::Get(CancelBtn.Get())->onPointerClick = {this, &AssetUpdateUIMsgTips::OnCancelBtnClick};
}

void AssetUpdateUIMsgTips::ShowMsg(const engine::Ptr<DownloadAssetSizeCaculate>& sizeData, engine::Component*,
                                   engine::Callback<void()> sureCallBack) {
    // The window calls this only for big downloads, but scripts can call it with smaller ones.
    // Those get no reward grid, and the label sits at 20 instead of 70.
    const bool big = sizeData->MaxSize >= bigDownloadMegabytes;
    if (RewardGrid) RewardGrid->SetActive(big);
    if (DesLabel) DesLabel->GetTransform().SetLocalPosition({0, big ? 70.0f : 20.0f, 0});
    const char* textKey = big ? "CS.AssetUpdateUIMsgTips.35.0" : "CS.AssetUpdateUIMsgTips.42.0";
    ShowByText(MyLoc::Format(textKey, sizeData->AllFileSize()), std::move(sureCallBack));
}

void AssetUpdateUIMsgTips::ShowByText(const std::string& msg, engine::Callback<void()> callBack) {
    if (DesLabel) DesLabel->SetText(msg);
    // Replaces the callback of a question that is still open: only the latest one can be answered.
    SureCallBack = std::move(callBack);
    Owner().SetActive(true);
}

void AssetUpdateUIMsgTips::OnSureBtnClick(engine::SceneObject*) {
    // Must come before the call. Hiding the box afterwards would close a question that the
    // callback has just opened.
    Owner().SetActive(false);
    // The callback may ask the next question.
    if (auto call = std::exchange(SureCallBack, nullptr)) call();
}

void AssetUpdateUIMsgTips::OnCancelBtnClick(engine::SceneObject*) {
    // The stored callback isn't called: declining doesn't skip the update, it ends the game.
    Owner().SetActive(false);
    Quit();
}

}  // namespace Bundle

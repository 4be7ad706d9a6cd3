/*
 * Runs the window from the splash to the updater's last report. ShowUI copies the window's
 * template; OnCreated finds its parts, subscribes to the channel and the updater, and starts the
 * channel with a timeout. A good answer of the channel starts SplashAct, which swaps the splash
 * for the update screen and raises OnSplashOver. Reports of the updater pass through the table
 * barRows into the bar and the texts. Trouble ends in ShowTip, and m_channelReady decides whether
 * its Sure button starts the channel again or repeats the updater's failed step.
 */
#include "update/WinUpdate.h"

#include "config/ClientSetting.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/RegisterHandler.h"
#include "engine/assets/Bundle.h"
#include "engine/base/Find.h"
#include "engine/device/Device.h"
#include "engine/io/Folders.h"
#include "engine/io/Preferences.h"
#include "engine/math/Random.h"
#include "engine/scene/Template.h"
#include "engine/text/Text.h"
#include "platform/SDKMgr.h"
#include "res/FileHelper.h"
#include "scene/LoadingScreen.h"
#include "scene/StartFailure.h"
#include "ui/MyLoc.h"
#include "update/CVersionManager.h"

namespace QEND {
namespace {

// Holds the event apart from any window, so handlers can be added before a window exists.
struct Splash {
    engine::Ptr<engine::UiEvent<>> over = engine::New<engine::UiEvent<>>();
};

// Differs from an empty tip: with "" the line is cleared, with null the text of an earlier report
// stays.
constexpr const char* KeepText = nullptr;

// The bar and the lines of the window for each state; `KeepText` leaves a line as it is.
struct BarRow {
    EVersionState state;
    // Same leaves both the visibility and the value alone; Shown also sets the value from the
    // report.
    enum Bar { Same, Shown, Hidden } bar;
    // If true, the text on the bar shows the report's sizes. If false, that text is cleared,
    // unless the tip is KeepText.
    bool sizes;
    const char* tip;  // a localisation key
};
// A state without a row is ignored altogether. For example, ResUpdating shows the bar at its
// fraction, with the sizes and a tip; ResUpdateSuccess after it has Same and KeepText, so all
// three stay on the screen.
constexpr BarRow barRows[] = {
    {EVersionState::Extracting, BarRow::Shown, false, "CS.WinUpdate.221.0"},
    {EVersionState::ExtracSuccess, BarRow::Same, false, "CS.WinUpdate.229.0"},
    {EVersionState::NoInternet, BarRow::Hidden, false, ""},
    {EVersionState::ApkUpdate, BarRow::Hidden, false, ""},
    {EVersionState::ResUpdating, BarRow::Shown, true, "CS.BackUpdate.104.0"},
    {EVersionState::ResUpdateSuccess, BarRow::Same, false, KeepText},
    {EVersionState::ResUpdateFail, BarRow::Same, false, "CS.BackUpdate.113.0"},
    {EVersionState::ResExtractSuccess, BarRow::Same, false, "CS.BackUpdate.121.0"},
    {EVersionState::ResExtractFail, BarRow::Same, false, "CS.WinUpdate.274.0"},
    {EVersionState::PackageCfgFail, BarRow::Same, false, "CS.WinUpdate.278.0"},
    {EVersionState::PackageUpdating, BarRow::Shown, true, "CS.BackUpdate.104.0"},
    {EVersionState::PackageUpdateSuccess, BarRow::Same, false, "CS.WinUpdate.288.0"},
    {EVersionState::PackageUpdateFail, BarRow::Same, false, "CS.BackUpdate.113.0"},
    {EVersionState::AllPackageDownloaded, BarRow::Same, false, KeepText},
    {EVersionState::PackageExtracting, BarRow::Same, false, "CS.BackUpdate.117.0"},
    {EVersionState::PackageExtractSuccess, BarRow::Same, false, "CS.BackUpdate.121.0"},
    {EVersionState::PackageExtractFail, BarRow::Same, false, "CS.WinUpdate.303.0"},
};

// A missing key gives an empty text, which the callers here treat as "no picture".
std::string Setting(const std::string& key) { return ClientSetting::Instance().GetStringValue(key).value_or(""); }

// Callers test the result for null before they load from it.
engine::Ptr<engine::Bundle> OpenBundleOf(const std::string& path) {
    return engine::Bundle::Open(
        FileHelper::GetAPKPath(FileHelper::SearchFilePath("UI_Bundles", FileHelper::CheckBundleName(path))));
}

}  // namespace

void WinUpdate::Describe(engine::Type<WinUpdate>& type) {
    type.Base<engine::Component>()
        .StaticProperties<&WinUpdate::OnSplashOver>()
        .Statics<&WinUpdate::ShowUI, &WinUpdate::SetTexture, &WinUpdate::AppContentPath>()
        .Methods<&WinUpdate::OnOkBtnClick, &WinUpdate::OnCancleBtnClick, &WinUpdate::OnSureBtnClick>();
}

engine::UiEvent<>& WinUpdate::OnSplashOver() { return *engine::Shared<Splash>().over; }

void WinUpdate::ShowUI() {
    // No bundle is open yet, and nothing else can open one.
    auto bundle = OpenBundleOf("UI/Prefabs/VersionUpdate/VersionUpdatePanel");
    auto panel = bundle ? bundle->Load<engine::Template>("VersionUpdatePanel") : nullptr;
    // Without settings, as when their bundle is damaged, there is neither a channel nor a server.
    const bool hasSettings = ClientSetting::Instance().GetStringValue("thirdPartyComponent").has_value();
    // Either lack ends the start with the failure screen instead of the window. If both are
    // missing, the log names the window.
    if (!panel || !hasSettings) {
        log::Error(panel ? "the settings name no \"thirdPartyComponent\"" : "there is no update window");
        return StartFailure::Show();
    }
    engine::Runtime::Current().Copy(panel->Root())->SetActive(true);
}

// Throws both for a missing object and for one without the component, so the parts that OnCreated
// stores this way can be used later without a test.
template <class T>
T* WinUpdate::RequirePart(const char* path) const {
    engine::Transform* found = GetTransform().FindChild(path);
    T* part = found ? found->Owner().GetComponent<T>() : nullptr;
    if (!part) throw std::runtime_error(std::string("the update window has no ") + path);
    return part;
}

void WinUpdate::OnCreated() {
    // Registered before InitSdk runs at the end of this method, so an answer that comes during the
    // start of the channel is not lost.
    RegisterHandler<&WinUpdate::OnThirdPartyInit>(GE_THIRDPARTY_INIT, *this);
    if (auto updater = CVersionManager::Instance()) {
        updater->OnVersionProgressEvent->Add({this, &WinUpdate::OnUpdateResEvent});
        updater->OnVersionErrorEvent->Add({this, &WinUpdate::OnVersionErrorEvent});
    }

    // These three are asked for as Transforms because just the objects that own them are kept.
    _splashUI = &RequirePart<engine::Transform>("Splash")->Owner();
    _updateUI = &RequirePart<engine::Transform>("UpdateUI")->Owner();
    _tipPanle = &RequirePart<engine::Transform>("UpdateUI/TipWindow")->Owner();
    _proBar = RequirePart<engine::ProgressBar>("UpdateUI/Slider");
    _updatePro = RequirePart<engine::Text>("UpdateUI/Slider/updatePro");
    _txtTip = RequirePart<engine::Text>("UpdateUI/Tip");
    _errorTip = RequirePart<engine::Text>("UpdateUI/ErrorTip");
    _version = RequirePart<engine::Text>("UpdateUI/Text/lab_version");
    _texDesc = RequirePart<engine::Text>("UpdateUI/TipWindow/Frame/Desc");
    _okBtn = RequirePart<engine::Button>("UpdateUI/TipWindow/Frame/Ok");
    _cancleBtn = RequirePart<engine::Button>("UpdateUI/TipWindow/Frame/Cancel");
    _sureBtn = RequirePart<engine::Button>("UpdateUI/TipWindow/Frame/Sure");
    _okBtn->onClick->Add({this, &WinUpdate::OnOkBtnClick});
    _cancleBtn->onClick->Add({this, &WinUpdate::OnCancleBtnClick});
    _sureBtn->onClick->Add({this, &WinUpdate::OnSureBtnClick});
    // _texDesc is not cleared here, as ShowTip sets it whenever it opens the tip window.
    for (const auto& text : {_updatePro, _txtTip, _errorTip, _version}) text->SetText("");
    _proBar->Owner().SetActive(false);
    _tipPanle->SetActive(false);
    _splashUI->SetActive(true);
    _updateUI->SetActive(false);

    // Needs _splashUI and _updateUI, so it follows the search for the parts.
    SetPicturesFromSettings();
    auto* object = engine::Runtime::Current().Create("ThirdPartyObj");
    // The channel keeps working with this object after the scene of the window is gone.
    object->SurviveSceneLoads();
    _thirdPartyObj = object;
    InitSdk();
}

// If the random number is 2, the key is "Bg_loading2". If that setting is "a.png" and the language
// is "X", the window tries "a_X.png", then the InitBg picture with "_English" before its ending.
void WinUpdate::SetPicturesFromSettings() {
    auto* splash = _splashUI->GetComponent<engine::RawImage>();
    if (std::string picture = Setting("ThirdPartyBg"); splash && !picture.empty()) SetTexture(*splash, picture, "");
    _imageBg = _updateUI->GetComponent<engine::RawImage>();
    // _imageBg is set before this exit, so OnDestroyed can hand on the picture even if the
    // settings choose none.
    if (!_imageBg || !ClientSetting::Instance().GetBoolValue("IS_USERBGCONFIG")) return;
    std::string picture = Setting("Bg_loading" + std::to_string(engine::Random::OfThread().Range(0, 4)));
    SetTexture(*_imageBg, engine::ReplaceAll(picture, ".png", "_" + MyLoc::CurrentLanguage() + ".png"),
               engine::ReplaceAll(Setting("InitBg"), ".png", "_English.png"));
}

void WinUpdate::SetTexture(engine::RawImage& image, const std::string& res, const std::string& defaultRes) {
    for (const std::string& picture : {res, defaultRes}) {
        if (picture.empty()) continue;
        // "Bg/Start.png" becomes the bundle path "UI/Bg/Start", and the texture in it is "Start".
        // A name without a dot is taken whole, since rfind then gives npos.
        std::string path = "UI/" + picture.substr(0, picture.rfind('.'));
        auto bundle = OpenBundleOf(path);
        auto texture = bundle ? bundle->Load<engine::Texture>(path.substr(path.rfind('/') + 1)) : nullptr;
        if (texture) return image.SetTexture(texture);
    }
    // Reached if neither name gives a texture, also if both are empty.
    log::Error("load " + res + " error");
}

std::string WinUpdate::AppContentPath() {
    const auto& folders = engine::Shared<engine::Folders>();
    const engine::Platform platform = engine::Shared<engine::Device>().platform;
    if (platform == engine::Platform::IPhone) return "file://" + folders.applicationData + "/Raw/";
    return (platform == engine::Platform::Android ? "" : "file://") + folders.packaged + "/";
}

// --- The channel, and the splash that waits for it

void WinUpdate::InitSdk() {
    // Runs again with the same object when the player presses Sure before the channel is ready.
    if (_thirdPartyObj) SDKMgr::Instance().Init(*_thirdPartyObj);
    // Ends the wait of an earlier attempt, which would otherwise show its tip in the middle of the
    // new one.
    StopTask(m_waitForSdk);
    // If the channel has answered during Init, no wait is needed.
    if (!m_channelReady) m_waitForSdk = StartTask(ShowTipAfterChannelTimeout());
}

engine::Task WinUpdate::ShowTipAfterChannelTimeout() {
    co_await engine::Seconds(ChannelTimeout);
    // A good answer does not stop this task, so it must look again: after an answer at 12 seconds
    // it wakes at 30 and ends without a tip.
    if (!m_channelReady) ShowTip(MyLoc::Get("WinUpdate.NoChannel"), TipButtons::SureOrQuit);
}

void WinUpdate::OnThirdPartyInit(GameEvent, EventParameter* parameter) {
    log::Info("OnThirdPartyInit------------");
    // Later answers are dropped after a good one, so SplashAct starts once and OnSplashOver is
    // raised once.
    if (m_channelReady) return;
    // A parameter means failure. m_channelReady stays false, so Sure tries the channel again.
    if (parameter) return ShowTip(MyLoc::Get("WinUpdate.NoChannel"), TipButtons::SureOrQuit);
    m_channelReady = true;
    // Takes away the tip that a timeout or a failed attempt may have left open.
    _tipPanle->SetActive(false);
    StartTask(SplashAct());
}

engine::Task WinUpdate::SplashAct() {
    auto& preferences = engine::Shared<engine::Preferences>();
    // Read before it is set below: with the POM channel the first start has no extra second, and
    // later starts have one.
    bool wasShownBefore = preferences.GetInt("SplashAct_Pom") != 0;
    if (SDKMgr::Instance().GetSdkType() == SDK_TYPE::POM) {
        if (wasShownBefore) co_await engine::Seconds(1);
        preferences.SetInt("SplashAct_Pom", 1);
    }
    co_await engine::EndOfFrame();
    _splashUI->SetActive(false);
    if (auto updater = CVersionManager::Instance())
        _version->SetText(updater->GetAppVersion() + "." + std::to_string(updater->GetLocalResVersion()));
    _updateUI->SetActive(true);
    // Comes last, so handlers find the splash gone and the update screen active.
    OnSplashOver().Invoke();
}

// --- The updater's reports

void WinUpdate::OnUpdateResEvent(VersionProgressEvent* data) {
    const BarRow* row = engine::Find(barRows, data->state, &BarRow::state);
    if (!row) return;
    if (row->bar != BarRow::Same) _proBar->Owner().SetActive(row->bar == BarRow::Shown);
    if (row->bar == BarRow::Shown) _proBar->SetValue(data->Fraction());
    if (row->sizes)
        _updatePro->SetText(data->SizeText());
    else if (row->tip != KeepText)
        _updatePro->SetText("");
    // Null and "" both give an empty text here; the next line tells them apart, and the failure
    // window below may use the result.
    const std::string tip = row->tip && *row->tip ? MyLoc::Get(row->tip) : "";
    if (row->tip != KeepText) _txtTip->SetText(tip);

    // These two states have an empty tip in the table, so they bring their own text for the
    // window.
    if (data->state == EVersionState::NoInternet) {
        apkUrl.clear();
        ShowTip(MyLoc::Get("CS.WinUpdate.241.0"), TipButtons::Sure);
    } else if (data->state == EVersionState::ApkUpdate) {
        apkUrl = data->info;
        ShowTip(MyLoc::Get("CS.WinUpdate.253.0"), TipButtons::UpdateOrQuit);
    } else if (CVersionManager::Instance()->HasFailed()) {
        ShowTip(tip, TipButtons::SureOrQuit);
    }
}

void WinUpdate::OnVersionErrorEvent() {
    auto updater = CVersionManager::Instance();
    _errorTip->SetText(updater->strErrorTip());
    // An error that has not made the updater fail fills just the error line and leaves the player
    // undisturbed.
    if (updater->HasFailed()) ShowTip(updater->strErrorTip(), TipButtons::SureOrQuit);
}

// Sure shows one button, SureOrQuit adds Cancel, and UpdateOrQuit shows Ok and Cancel. The tip
// window lies inside _updateUI, which is still inactive during the splash, so that is activated
// too.
void WinUpdate::ShowTip(const std::string& text, TipButtons buttons) {
    _updateUI->SetActive(true);
    _tipPanle->SetActive(true);
    _okBtn->Owner().SetActive(buttons == TipButtons::UpdateOrQuit);
    _cancleBtn->Owner().SetActive(buttons != TipButtons::Sure);
    _sureBtn->Owner().SetActive(buttons != TipButtons::UpdateOrQuit);
    _texDesc->SetText(text);
}

// --- Buttons

void WinUpdate::OnOkBtnClick() {
    // The address comes from the updater's report; one that does not pass this test is not opened,
    // and the game quits.
    if (!engine::IsWebAddress(apkUrl)) return engine::Runtime::Current().Quit();
    log::Info("apk更新地址： " + apkUrl);
    engine::Shared<engine::Device>().OpenWebAddress(apkUrl);
}

void WinUpdate::OnCancleBtnClick() { engine::Runtime::Current().Quit(); }

// Closes the tip first, because the new attempt may open another one.
void WinUpdate::OnSureBtnClick() {
    _tipPanle->SetActive(false);
    _errorTip->SetText("");
    if (m_channelReady)
        StartTask(DelayCheckInternet());
    else
        InitSdk();
}

engine::Task WinUpdate::DelayCheckInternet() {
    co_await engine::Seconds(1);
    // The updater is looked up after the wait, not before it, so no pointer is held across the
    // second.
    if (auto updater = CVersionManager::Instance()) updater->RetryFailedStep();
}

void WinUpdate::OnDestroyed() {
    // The start-up scene goes on with the same picture.
    if (_imageBg) LoadingScreen::PictureOfUpdateWindow() = _imageBg->GetTexture();
}

}  // namespace QEND

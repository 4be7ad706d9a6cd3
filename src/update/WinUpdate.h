// The update window, the first screen of the game: the splash while the channel starts, then the reports of the updater
// (CVersionManager). Its buttons open the address of a newer program, quit, or run a failed step again.
#pragma once

#include "core/GameEvent.h"
#include "engine/ui/Button.h"
#include "engine/ui/ProgressBar.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiEvent.h"
#include "update/VersionProgressEvent.h"

namespace QEND {

class EventParameter;

class WinUpdate : public engine::Component {
public:
    // Seconds until a channel that does not answer counts as failed. A later answer still counts.
    static constexpr double ChannelTimeout = 30;

    static void Describe(engine::Type<WinUpdate>& type);

    // Raised once, when the updater may begin.
    static engine::UiEvent<>& OnSplashOver();
    static void ShowUI();

    // Shows the picture "UI/<res>" from its bundle, or else `defaultRes`. Without either the image stays as it is.
    static void SetTexture(engine::RawImage& image, const std::string& res, const std::string& defaultRes);

    // Returns the address of the packaged folder, for scripts.
    static std::string AppContentPath();

    void OnThirdPartyInit(GameEvent ge, EventParameter* parameter);
    void OnUpdateResEvent(VersionProgressEvent* data);
    void OnVersionErrorEvent();
    void OnOkBtnClick();
    void OnCancleBtnClick();
    void OnSureBtnClick();

    void OnCreated() override;
    void OnDestroyed() override;

private:
    enum class TipButtons { Sure, SureOrQuit, UpdateOrQuit };

    template <class T>
    T* RequirePart(const char* path) const;
    void InitSdk();
    engine::Task ShowTipAfterChannelTimeout();
    engine::Task SplashAct();
    engine::Task DelayCheckInternet();
    void ShowTip(const std::string& text, TipButtons buttons);
    void SetPicturesFromSettings();

    engine::Ref<engine::SceneObject> _splashUI, _updateUI, _tipPanle, _thirdPartyObj;
    engine::Ref<engine::RawImage> _imageBg;
    engine::Ref<engine::ProgressBar> _proBar;
    engine::Ref<engine::Text> _updatePro, _txtTip, _errorTip, _version, _texDesc;
    engine::Ref<engine::Button> _okBtn, _cancleBtn, _sureBtn;
    std::string apkUrl;
    bool m_channelReady = false;
    engine::Task m_waitForSdk;
};

}  // namespace QEND

// The window of the second updater, for a scene that has LoadAssetUpdateRoot: text, bar and a box with questions. When
// all bundles are there, it leads into the game.
#pragma once

#include "core/GameEvent.h"
#include "engine/ui/ProgressBar.h"
#include "engine/ui/Text.h"

namespace QEND {
class EventParameter;
}

namespace Bundle {

class DownloadAssetSizeCaculate;

// Puts the window into its scene.
class LoadAssetUpdateRoot : public engine::Component {
public:
    static void Describe(engine::Type<LoadAssetUpdateRoot>& type);
    void ShowUserPath() const;
    void OnCreated() override;
};

class AssetUpdateUIMsgTips : public engine::Component {
public:
    static void Describe(engine::Type<AssetUpdateUIMsgTips>& type);

    engine::Ref<engine::Text> DesLabel, TipsLabel;
    engine::Ref<engine::SceneObject> SureBtn, CancelBtn, RewardGrid;
    engine::Callback<void()> SureCallBack;

    // Asks the player whether to download so much.
    void ShowMsg(const engine::Ptr<DownloadAssetSizeCaculate>& sizeData, engine::Component* assetUpdateUI,
                 engine::Callback<void()> sureCallBack);
    void ShowByText(const std::string& msg, engine::Callback<void()> callBack);
    void OnSureBtnClick(engine::SceneObject* obj);
    void OnCancelBtnClick(engine::SceneObject* go);

    void OnFirstFrame() override;
};

class AssetUpdateUI : public engine::Component {
public:
    static void Describe(engine::Type<AssetUpdateUI>& type);

    engine::Ref<engine::ProgressBar> mUISlider;
    engine::Ref<engine::Text> mUILabel;
    engine::Ref<AssetUpdateUIMsgTips> mAssetUpdateUIMsgTips;

    void ShowPath() const;
    void OnUpdateProgress(QEND::GameEvent ge, QEND::EventParameter* parameter);
    // Ends the update and enters the game.
    void OnLogin();

    void OnCreated() override;
    void OnFirstFrame() override;
};

}  // namespace Bundle

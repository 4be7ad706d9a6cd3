/*
 * Holds what loading screens share: choosing and loading the backdrop, releasing what the last map
 * left in pools and caches, and moving the glow and the tips. The static functions work without a
 * screen. The others need an instance, and LoadTips has to run before CycleTips, which shows the
 * texts stored by it.
 */
#include "scene/LoadingScreen.h"

#include "actor/ObjectPoolManager.h"
#include "config/ClientSetting.h"
#include "core/CoreEntry.h"
#include "core/Helper.h"
#include "engine/text/Format.h"
#include "engine/text/Text.h"
#include "hud/FlyAttrManager.h"
#include "hud/FlyTextManager.h"
#include "res/GameObjPoolMgr.h"
#include "res/LoadModule.h"
#include "res/ResourceLoader.h"
#include "scene/MapMgr.h"
#include "scene/SceneMgr.h"
#include "ui/AtlasSpriteManager.h"
#include "ui/MainPanelMgr.h"
#include "ui/MyLoc.h"

namespace QEND {
namespace {

// Returns the name of a random backdrop for a language: "loading.png" becomes "loading_English.png".
std::string RandomBackdrop(const std::string& language) {
    // Draws one of the settings Bg_loading0 to Bg_loading3. A missing setting gives an empty name,
    // to which no language is added.
    std::string setting = engine::Format("Bg_loading{0}", Helper::Random::Next(4));
    return engine::ReplaceAll(ClientSetting::Instance().GetStringValue(setting).value_or(""), ".png",
                              "_" + language + ".png");
}

}  // namespace

void LoadingScreen::Describe(engine::Type<LoadingScreen>& type) {
    type.Base<engine::Component>()
        .Fields<&LoadingScreen::_tip, &LoadingScreen::EffectTran, &LoadingScreen::EffectName,
                &LoadingScreen::EffectMR>();
}

// Stores the picture under the name "Bg_loading", by which LoadingWindowImpl::SetBackSprite asks
// for it.
engine::Task LoadingScreen::PreloadBackdrop() {
    engine::Task loading = MainPanelMgr::LoadStreamTexture(RandomBackdrop(MyLoc::CurrentLanguage()), "Bg_loading",
                                                           RandomBackdrop("English"));
    co_await loading;
}

void LoadingScreen::LoadLoginPictures() {
    const auto& settings = ClientSetting::Instance();
    if (!settings.GetBoolValue("IS_USERBGCONFIG")) return;
    for (const char* picture : {"BackLogin", "LoginLogo2"})
        MainPanelMgr::LoadTexture2DNow(settings.GetStringValue(picture).value_or(""), "", "");
}

void LoadingScreen::ClearScene() {
    AtlasSpriteManager::Instance().ClearCache();
    CoreEntry::gSceneMgr()->ClearPools(MapMgr::Instance().GetCurSceneID());
    // This pool may not exist, unlike the others here, which are used without a test.
    if (auto models = CoreEntry::gObjPoolMgr()) models->ReleaseObjectPool();
    CoreEntry::gGameObjPoolMgr()->ClearPool();
    FlyAttrManager::CloseAllFlyAttr();
    FlyTextManager::CloseAllFlyText();
    CoreEntry::gResLoader()->ClearPrefabs();
    LoadModule::Instance()->Clear();
}

// Returns a reference to the one shared slot, so callers can set the picture as well as read it.
engine::Ptr<engine::Texture>& LoadingScreen::PictureOfUpdateWindow() {
    struct UpdateWindow {
        engine::Ptr<engine::Texture> picture;
    };
    return engine::Shared<UpdateWindow>().picture;
}

void LoadingScreen::LoadTips() {
    _strtip = {MyLoc::Get("CS.LoadingWindowImpl.32.0"), MyLoc::Get("CS.LoadingWindowImpl.31.0"),
               MyLoc::Get("CS.LoadingWindowImpl.31.1"), MyLoc::Get("CS.LoadingWindowImpl.31.2")};
}

// The loop has no end of its own; it runs until the task is stopped. Each draw is independent, so
// the same tip may come twice in a row.
engine::Task LoadingScreen::CycleTips() {
    while (true) {
        if (_tip) _tip->SetText(_strtip[Helper::Random::Next(4)]);
        co_await engine::Seconds(0.5);
    }
}

void LoadingScreen::MoveGlow(float progress) {
    // The search is repeated at each call until the glow is found, and the result is kept in
    // EffectMR.
    if (!EffectMR && EffectTran) {
        engine::Transform* glow = EffectTran->FindChild(EffectName);
        EffectMR = glow ? glow->GetComponent<engine::MeshRenderer>() : nullptr;
    }
    if (!EffectMR) return;
    // Moves the mask from -1 at the start to 0.1 at the end; half way, 0.5 * 1.1 - 1 gives -0.45.
    if (auto material = EffectMR->OwnMaterial()) material->SetTextureOffset("_mask", {progress * 1.1f - 1, 0});
}

}  // namespace QEND

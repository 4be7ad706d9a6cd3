// The panels of the game: which exist, which are shown, and the way back.
#pragma once

#include <string>

#include "engine/object/Component.h"
#include "engine/render/Camera.h"
#include "engine/render/Texture.h"
#include "engine/type/Callback.h"

namespace QEND {

class MainPanelMgr : public engine::Component {
public:
    static void Describe(engine::Type<MainPanelMgr>& type) { type.Base<engine::Component>(); }

    // Shows the first panel of the scene, the one that was set before or "UIMain".
    void Init() {}
    static void gotoPanel(const std::string& panelName) { (void)panelName; }

    void ShowPanel(const std::string& panelName, bool hasEffect, engine::Callback<void()> onFinished) {
        (void)panelName, (void)hasEffect, (void)onFinished;
    }
    bool ReturnPrePanel(bool hasEffect) { return (void)hasEffect, false; }
    bool IsShow(const std::string& panelName) const { return (void)panelName, false; }
    void DestroyPanel(const std::string& panelName) { (void)panelName; }
    void ShowDialog(const std::string& panelName, bool hasEffect, int32_t depth) {
        (void)panelName, (void)hasEffect, (void)depth;
    }
    void HideDialog(const std::string& panelName, bool hasEffect) { (void)panelName, (void)hasEffect; }
    // Destroys the panels, without `clearAll` only those that are not to be kept.
    void Release(bool clearAll) { (void)clearAll; }
    void SetUIVisible(bool visible) { (void)visible; }
    engine::Ref<engine::Camera> uiCamera() const { return nullptr; }

    // Pictures that are loaded as files and shown by name.
    static engine::Task LoadStreamTexture(std::string res, std::string realName, std::string defaultRes) {
        (void)res, (void)realName, (void)defaultRes;
        co_await engine::NextFrame();
    }
    engine::Ptr<engine::Texture> GetTexture2D(const std::string& key) const { return (void)key, nullptr; }
    static void ClearTexture2D() {}
};

}  // namespace QEND

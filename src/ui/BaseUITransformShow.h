// Bases of behaviours in panels that hide without going away: they move far off, and what works below them rests.
#pragma once

#include "core/Common_Base.h"
#include "engine/task/Task.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Text.h"

namespace QEND {

class BaseUITransformShow : public engine::Component {
public:
    enum class PanelRenderStatus : int32_t { None = 0, Active = 1, Disable = 2 };

    static void Describe(engine::Type<BaseUITransformShow>& type);

    bool IsRenderActive() const { return mPanelRenderStatus == PanelRenderStatus::Active; }
    // Whether SetRendereActive would change anything.
    bool IsSetRender(bool flag) const;
    void SetRendereActive(bool flag);

    virtual void OnRenderEnable() {}
    virtual void OnRenderDisable() {}

private:
    // Canvases and graphics below the children, a level in each frame.
    engine::Task SetUIUpdateActiveForFarm(bool flag);

    std::vector<engine::Ref<engine::Component>> mPanelGroup, mWidgetGroup;
    engine::Task m_switching;
    PanelRenderStatus mPanelRenderStatus = PanelRenderStatus::None;
};

// A part of a panel that knows it.
template <class T>
class BaseSubPanel : public BaseUITransformShow {
public:
    using Parameters = std::vector<engine::Value>;

    virtual void InitParent(T parent) { mParent = std::move(parent); }
    virtual void ShowPanel(const Parameters& param) = 0;
    virtual void UpdatePanel(const Parameters& param) { (void)param; }

protected:
    T mParent{};
};

// Sets what labels and images show, none included.
class Widget_Base : public Common_Base {
public:
    static void Describe(engine::Type<Widget_Base>& type);

    static void SetLabelText(engine::Text* label, const std::string& text);
    static void SetSpriteName(engine::Image* sprite, const std::string& spriteName);
    static void SetUITexture(engine::RawImage* tex, const std::string& path);
};

}  // namespace QEND

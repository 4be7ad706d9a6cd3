// What effects and pictures in panels carry.
#pragma once

#include "engine/render/Material.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"

namespace QEND {

// Lets its group fade and come back while it is selected.
class ScintigramAnim : public engine::Component {
public:
    static void Describe(engine::Type<ScintigramAnim>& type);

    float m_fAlpha = 0.2f;  // as far as it fades
    float m_fAlphaSpeed = 4;

    void ShowAnim() { m_bIsSelect = true; }
    void HideAnim() { m_bIsSelect = false; }

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    bool m_bIsShow = true;  // it fades; else it comes back
    bool m_bIsSelect = true;
    engine::Ref<engine::CanvasGroup> m_CanGroup;
};

// Marks an effect that belongs to a graphic, for scripts.
class EffectOnWidget : public engine::Component {
public:
    static void Describe(engine::Type<EffectOnWidget>& type);

    engine::Ref<engine::RectTransform> m_inWidget;
};

}  // namespace QEND

namespace UI {

// Cuts the particles and meshes of an effect off at the edges of a rectangle, such as that of a list.
class EffectClip : public engine::Component {
public:
    static void Describe(engine::Type<EffectClip>& type);

    // Before its first frame.
    void SetCom(engine::Ref<engine::RectTransform> r, engine::Ref<engine::Transform> canvas);
    // Left, bottom, right and top of the rectangle around this place.
    engine::Vec4 CalculateArea(const engine::Vec3& position) const;

    void OnFirstFrame() override;
    void OnLateFrame() override;

private:
    void Take(const std::vector<engine::Ptr<engine::Material>>& materials);

    engine::Ref<engine::RectTransform> m_rectTrans;
    engine::Ref<engine::Transform> m_canvas;
    std::vector<engine::Ptr<engine::Material>> m_materialList;
    float m_canvasScale = 1, m_halfWidth = 0, m_halfHeight = 0;
    engine::Vec4 m_area;  // as the materials know it
};

}  // namespace UI

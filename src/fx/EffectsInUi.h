// Components for effects and pictures in panels.
#pragma once

#include "engine/render/Material.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"

namespace QEND {

// Fades its CanvasGroup out and in again and again while it is selected.
class ScintigramAnim : public engine::Component {
public:
    static void Describe(engine::Type<ScintigramAnim>& type);

    float m_fAlpha = 0.2f;  // the alpha to which it fades
    float m_fAlphaSpeed = 4;

    void ShowAnim() { m_bIsSelect = true; }
    void HideAnim() { m_bIsSelect = false; }

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    bool m_bIsShow = true;  // it fades out; else it comes back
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

    // Sets the rectangle and its canvas. Has to be called before the first frame.
    void SetCom(engine::Ref<engine::RectTransform> rectangle, engine::Ref<engine::Transform> canvas);
    // Returns left, bottom, right and top of the rectangle around this place.
    engine::Vec4 CalculateArea(const engine::Vec3& position) const;

    void OnFirstFrame() override;
    void OnLateFrame() override;

private:
    void AddMaterials(const std::vector<engine::Ptr<engine::Material>>& materials);

    engine::Ref<engine::RectTransform> m_rectTrans;
    engine::Ref<engine::Transform> m_canvas;
    std::vector<engine::Ptr<engine::Material>> m_materialList;
    float m_canvasScale = 1, m_halfWidth = 0, m_halfHeight = 0;
    engine::Vec4 m_area;  // the rectangle that the materials have now
};

}  // namespace UI

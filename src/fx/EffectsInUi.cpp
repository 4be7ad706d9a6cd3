/*
 * Fades canvas groups and cuts effects off at a rectangle. ScintigramAnim moves the alpha towards
 * one of two goals each frame and swaps them on arrival. EffectClip gathers the materials below
 * its object once, then passes them the rectangle's edges whenever these change; SetCom must come
 * before that gathering.
 */
#include "fx/EffectsInUi.h"

#include <cmath>
#include <utility>

#include "core/Clock.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/ParticleSystem.h"

namespace QEND {

void ScintigramAnim::Describe(engine::Type<ScintigramAnim>& type) {
    type.Base<engine::Component>()
        .Fields<&ScintigramAnim::m_fAlpha, &ScintigramAnim::m_fAlphaSpeed>()
        .ScriptOnlyFields<&ScintigramAnim::m_bIsShow, &ScintigramAnim::m_bIsSelect, &ScintigramAnim::m_CanGroup>()
        .Methods<&ScintigramAnim::ShowAnim, &ScintigramAnim::HideAnim>();
}

void ScintigramAnim::OnFirstFrame() { m_CanGroup = GetComponent<engine::CanvasGroup>(); }

void ScintigramAnim::OnFrame() {
    // While it is not selected, the alpha stays where it was.
    if (!m_bIsSelect || !m_CanGroup) return;
    constexpr float tolerance = 0.01f;
    float goal = m_bIsShow ? m_fAlpha : 1, &alpha = m_CanGroup->alpha;
    // The exponent makes the fade independent of the frame rate. From alpha 1 to a goal of 0.2 at
    // speed 4, a frame of 0.05 s keeps exp(-0.2), about 0.82, of the gap of 0.8, which gives about
    // 0.855. A negative speed counts as 0 and leaves the alpha alone.
    alpha = std::lerp(goal, alpha, std::exp(-std::max(m_fAlphaSpeed, 0.f) * FrameTime()));
    // The approach alone gets ever slower near the goal, so the last 0.01 is skipped before
    // turning round.
    if (std::abs(alpha - goal) > tolerance) return;
    alpha = goal;
    m_bIsShow = !m_bIsShow;
}

void EffectOnWidget::Describe(engine::Type<EffectOnWidget>& type) {
    type.Base<engine::Component>().Fields<&EffectOnWidget::m_inWidget>();
}

}  // namespace QEND

namespace UI {

void EffectClip::Describe(engine::Type<EffectClip>& type) {
    using Self = EffectClip;
    type.Base<engine::Component>()
        .Fields<&Self::m_rectTrans, &Self::m_canvas>()
        .ScriptOnlyFields<&Self::m_materialList, &Self::m_canvasScale, &Self::m_halfWidth, &Self::m_halfHeight>()
        .Methods<&Self::SetCom, &Self::CalculateArea>();
}

void EffectClip::SetCom(engine::Ref<engine::RectTransform> rectangle, engine::Ref<engine::Transform> canvas) {
    m_rectTrans = std::move(rectangle);
    m_canvas = std::move(canvas);
}

// Takes the position as the centre. The half sizes are those of the last OnLateFrame that got as
// far as measuring; before that they are 0.
engine::Vec4 EffectClip::CalculateArea(const engine::Vec3& position) const {
    return {position.x - m_halfWidth, position.y - m_halfHeight, position.x + m_halfWidth, position.y + m_halfHeight};
}

// Takes materials that have to be cut off. A material may have come with an older shader of the same name.
void EffectClip::AddMaterials(const std::vector<engine::Ptr<engine::Material>>& materials) {
    for (const auto& material : materials) {
        if (!material) continue;
        if (auto shader = engine::Shader::Find(material->GetShader() ? material->GetShader()->Name() : ""))
            material->SetShader(shader);
        m_materialList.push_back(material);
    }
}

void EffectClip::OnFirstFrame() {
    if (!m_rectTrans || !m_canvas) return;
    for (auto* particles : Owner().FindAllBelow<engine::ParticleSystem>()) AddMaterials(particles->OwnMaterials());
    for (auto* mesh : Owner().FindAllBelow<engine::MeshRenderer>()) AddMaterials(mesh->OwnMaterials());
}

// The rectangle moves when the player changes his window or turns his phone.
void EffectClip::OnLateFrame() {
    if (m_materialList.empty() || !m_rectTrans || !m_canvas) return;
    m_canvasScale = m_canvas->LocalScale().x;
    // A size of 400 by 200 at a canvas scale of 0.01 gives halves of 2 and 1; around (5, 3) the
    // area is then (3, 2, 7, 4).
    m_halfWidth = m_canvasScale * m_rectTrans->Size().x * 0.5f;
    m_halfHeight = m_canvasScale * m_rectTrans->Size().y * 0.5f;
    const engine::Vec4 area = CalculateArea(m_rectTrans->Position());
    // Stores the new area while comparing it with the old one, so an unmoved rectangle costs no
    // material updates.
    if (area == std::exchange(m_area, area)) return;
    for (const auto& material : m_materialList) material->SetVector("_Area", area);
}

}  // namespace UI

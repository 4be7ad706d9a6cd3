#include "fx/DuskoRadialBlur.h"

#include "core/Log.h"

namespace QEND {

void DuskoRadialBlur::Describe(engine::Type<DuskoRadialBlur>& type) {
    type.Base<engine::ImageEffect>()
        .Field("shader", &DuskoRadialBlur::shader)
        .Field("iteration", &DuskoRadialBlur::iteration)
        .Field("blurStrength", &DuskoRadialBlur::blurStrength)
        .Field("blurWidth", &DuskoRadialBlur::blurWidth)
        .Field("center", &DuskoRadialBlur::center);
}

void DuskoRadialBlur::OnFirstFrame() {
    if (!shader) log::Error("shader missing!");
}

void DuskoRadialBlur::OnImagePass(const Redraw& redraw) {
    if (!shader) return;
    if (!m_Material) m_Material = engine::New<engine::Material>(shader);
    m_Material->SetFloat("_BlurStrength", blurStrength);
    m_Material->SetFloat("_BlurWidth", blurWidth);
    m_Material->SetVector("_Center", {center.x, center.y, 0, 0});
    for (int32_t i = 0; i < iteration; ++i) redraw(*m_Material);
}

}  // namespace QEND

#include "fx/DuskoRadialBlur.h"

#include "core/Log.h"
#include "fx/GameGraphicSetting.h"

namespace QEND {

void DuskoRadialBlur::Describe(engine::Type<DuskoRadialBlur>& type) {
    type.Base<DuskoImageEffectBase>()
        .Fields<&DuskoRadialBlur::iteration, &DuskoRadialBlur::blurStrength, &DuskoRadialBlur::blurWidth,
                &DuskoRadialBlur::center>();
}

void DuskoRadialBlur::SetWantedBy(const engine::Component& who, bool wants) {
    std::erase(m_requesters, &who);
    if (wants) m_requesters.push_back(&who);
    SetEnabled(!m_requesters.empty());
}

void DuskoRadialBlur::OnFirstFrame() {
    if (!shader) log::Error("shader missing!");
}

bool DuskoRadialBlur::WorksOnPicture() const { return shader && !GameGraphicSetting::IsLowQuality(); }

void DuskoRadialBlur::OnImagePass(const engine::Ptr<engine::RenderTexture>& source) {
    const engine::Ptr<engine::Material>& blur = material();
    if (!blur) return;
    blur->SetFloat("_BlurStrength", blurStrength);
    blur->SetFloat("_BlurWidth", blurWidth);
    blur->SetVector("_Center", {center.x, center.y, 0, 0});
    for (int32_t i = 1; i < iteration; ++i) DrawTexture(source, source, blur.Get());
    DrawTexture(source, nullptr, blur.Get());
}

}  // namespace QEND

/*
 * Blurs the camera's picture in one or more passes with a material that gets its settings anew
 * each time. Whether the component is enabled follows from the list of requesters.
 */
#include "fx/DuskoRadialBlur.h"

#include "core/Log.h"
#include "fx/GameGraphicSetting.h"

namespace QEND {

void DuskoRadialBlur::Describe(engine::Type<DuskoRadialBlur>& type) {
    type.Base<DuskoImageEffectBase>()
        .Fields<&DuskoRadialBlur::iteration, &DuskoRadialBlur::blurStrength, &DuskoRadialBlur::blurWidth,
                &DuskoRadialBlur::center>();
}

void DuskoRadialBlur::SetRequestedBy(const engine::Component& requester, bool isRequested) {
    // Erasing first keeps each requester in the list once, so a repeated request needs only one
    // release.
    std::erase(m_requesters, &requester);
    if (isRequested) m_requesters.push_back(&requester);
    SetEnabled(!m_requesters.empty());
}

void DuskoRadialBlur::OnFirstFrame() {
    if (!shader) log::Error("shader missing!");
}

bool DuskoRadialBlur::ChangesPicture() const { return shader && !GameGraphicSetting::IsLowQuality(); }

void DuskoRadialBlur::OnImagePass(const engine::Ptr<engine::RenderTexture>& source) {
    const engine::Ptr<engine::Material>& blur = material();
    if (!blur) return;
    blur->SetFloat("_BlurStrength", blurStrength);
    blur->SetFloat("_BlurWidth", blurWidth);
    blur->SetVector("_Center", {center.x, center.y, 0, 0});
    // An iteration of 3 makes two passes in place and the final one; 0 still makes one.
    for (int32_t i = 1; i < iteration; ++i) DrawTexture(source, source, blur.Get());
    DrawTexture(source, nullptr, blur.Get());
}

}  // namespace QEND

// Lets an effect blur the picture of the main camera away from itself for a moment.
#pragma once

#include "engine/math/Curve.h"
#include "fx/DuskoRadialBlur.h"

namespace QEND {

class DuskoRadialBlurControl : public engine::Component {
public:
    static void Describe(engine::Type<DuskoRadialBlurControl>& type);

    float timeStart = 0, duration = 1;  // seconds
    float width = 0.5f, strength = 500;
    // The width and the strength over the duration, from 0 to 1, as shares of the two above.
    engine::Ptr<engine::Curve> blurWidthCurve, blurStrengthCurve;

    engine::Task RadialBlurCo(float start, float length, float maxWidth, float maxStrength);

    void OnEnabled() override;
    void OnDisabled() override { EndBlur(); }

private:
    bool IsBlurring() const { return _radialBlur && _radialBlur->shownControl == this; }
    // Ends the blur that the camera shows now, also that of another effect.
    void EndCameraBlur();
    void EndBlur();

    engine::Ref<DuskoRadialBlur> _radialBlur;
    // The camera's blur as it was before.
    float m_previousWidth = 0, m_previousStrength = 0;
    engine::Vec2 m_previousCenter;
};

}  // namespace QEND

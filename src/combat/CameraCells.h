// Cells that shake the main camera or move it nearer for a moment, so that a blow seems heavy. Their curves come with
// their templates.
#pragma once

#include "combat/ISkillCell.h"
#include "engine/math/Curve.h"

namespace QEND {

class CameraBase;

class CameraShake : public SkillCell<CameraShakeCellDesc> {
public:
    static void Describe(engine::Type<CameraShake>& type);

    engine::Ptr<engine::Curve> m_animationCurve;  // how high the camera is, by the seconds since the beginning

    void Init(const Data& cellData, SkillBase* skillBase) override;
    void ShakeStart();
    void ShakeEnd();
    void Endblur();

    void OnLateFrame() override;
    void OnDestroyed() override { Endblur(); }

protected:
    void OnUseEnd() override;

private:
    engine::Ref<CameraBase> m_cameraFollow;
    double m_beginTime = 0, m_blurEnd = 0;
    bool m_isShaking = false, m_isBlurring = false;
};

class CameraZoom : public SkillCell<CameraZoomCellDesc> {
public:
    static void Describe(engine::Type<CameraZoom>& type);

    engine::Ptr<engine::Curve> m_animationCurve;  // the share of the way, by the seconds since the beginning

    void Init(const Data& cellData, SkillBase* skillBase) override;
    void UpdateZoom();
    void UpdateBlur();
    void EndZoom();
    void EndBlur();

    void OnLateFrame() override;

protected:
    void OnUseEnd() override;

private:
    engine::Ref<CameraBase> m_cameraFollow;
    double beginTime = 0;
    bool m_active = false;
    bool setBlur = false, isBlurEnd = false, isZoomEnd = false;
    engine::Vec3 origin, forward;  // of the camera in this frame
};

}  // namespace QEND

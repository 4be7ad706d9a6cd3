#include "fx/CopyFBCamera.h"

#include "motion/BaseTool.h"

namespace QEND {

void CopyFBCamera::Describe(engine::Type<CopyFBCamera>& type) {
    type.Base<engine::Component>().Method("delayInit", &CopyFBCamera::delayInit);
}

engine::Ref<engine::Camera> CopyFBCamera::FindParent() const {
    engine::SceneObject* parent = Owner().Parent();
    return parent ? parent->GetComponent<engine::Camera>() : nullptr;
}

void CopyFBCamera::OnEnabled() {
    BaseTool::ResetTransform(&GetTransform());
    StartTask(delayInit());
}

void CopyFBCamera::OnFirstFrame() {
    m_FBCamera = FindParent();
    if (m_FBCamera) m_backCullingMask = m_FBCamera->layers;
}

engine::Task CopyFBCamera::delayInit() {
    co_await engine::Seconds(0.01);
    m_camera = GetComponent<engine::Camera>();
    m_FBCamera = FindParent();
    if (!m_camera || !m_FBCamera) co_return;
    BaseTool::ResetTransform(&GetTransform());
    m_camera->fieldOfView = m_FBCamera->fieldOfView;
    m_camera->nearPlane = m_FBCamera->nearPlane;
    m_camera->farPlane = m_FBCamera->farPlane;
    m_FBCamera->layers &= ~m_camera->layers;
}

void CopyFBCamera::OnDisabled() {
    StopAllTasks();
    if (m_FBCamera && m_backCullingMask) m_FBCamera->layers = *m_backCullingMask;
}

}  // namespace QEND

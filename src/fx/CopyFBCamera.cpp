/*
 * Splits the drawing between two cameras: layers that both the parent's camera and this one have
 * are removed from the parent's while this component is enabled. The near and far planes are
 * copied once, the field of view in each late frame.
 */
#include "fx/CopyFBCamera.h"

#include "core/CommonTools.h"

namespace QEND {

void CopyFBCamera::Describe(engine::Type<CopyFBCamera>& type) {
    type.Base<engine::Component>().Methods<&CopyFBCamera::delayInit>();
}

void CopyFBCamera::OnEnabled() {
    CommonTools::ResetTransform(GetTransform());
    StartTask(delayInit());
}

engine::Task CopyFBCamera::delayInit() {
    co_await engine::Seconds(0.01);
    // Has to come before m_FBCamera is set anew and the layers are compared. With parent layers
    // 0111 and own layers 0110, the parent keeps 0001; a second run without this step would find
    // nothing in common and forget what it owes.
    ReturnTakenLayers();
    m_camera = GetComponent<engine::Camera>();
    const engine::SceneObject* parent = Owner().Parent();
    m_FBCamera = parent ? parent->GetComponent<engine::Camera>() : nullptr;
    if (!m_camera || !m_FBCamera) co_return;
    CommonTools::ResetTransform(GetTransform());
    m_camera->nearPlane = m_FBCamera->nearPlane;
    m_camera->farPlane = m_FBCamera->farPlane;
    m_takenLayers = m_FBCamera->layers & m_camera->layers;
    m_FBCamera->layers &= ~m_takenLayers;
}

void CopyFBCamera::OnLateFrame() {
    if (m_camera && m_FBCamera) m_camera->fieldOfView = m_FBCamera->fieldOfView;
}

void CopyFBCamera::OnDisabled() {
    // Stops a delayInit that is still waiting, which would otherwise take the layers after they
    // were returned.
    StopAllTasks();
    ReturnTakenLayers();
}

// Returns only the layers that were taken: others may have taken or returned some meanwhile.
void CopyFBCamera::ReturnTakenLayers() {
    if (m_FBCamera) m_FBCamera->layers |= m_takenLayers;
    m_takenLayers = 0;
}

}  // namespace QEND

/*
 * Hands the fog of the scene to the shaders through the global material. The values are written
 * again in each frame, so a change of the fields shows without any further call.
 */
#include "fx/RenderManager.h"

#include "engine/object/SceneObject.h"
#include "engine/render/Material.h"

namespace QEND {
namespace {

constexpr const char* fogKeyword = "_FOG_ON";

}  // namespace

void RenderManager::Describe(engine::Type<RenderManager>& type) {
    type.Base<engine::Component>()
        .Fields<&RenderManager::bFog, &RenderManager::heightFogColor, &RenderManager::distanceFogColor,
                &RenderManager::top, &RenderManager::bottom, &RenderManager::near, &RenderManager::far>();
}

void RenderManager::OnCreated() {
    Owner().SetTag("fogManager");
    // The keyword is global, so it may still be on from elsewhere; the fog waits for the first
    // OnFrame.
    engine::Shader::GlobalMaterial().SetKeyword(fogKeyword, false);
}

void RenderManager::OnDisabled() { engine::Shader::GlobalMaterial().SetKeyword(fogKeyword, false); }

void RenderManager::OnFrame() {
    engine::Material& globalProperties = engine::Shader::GlobalMaterial();
    globalProperties.SetKeyword(fogKeyword, bFog);
    // Without fog only the keyword changes, and the colours and ranges last written stay in the
    // global material.
    if (!bFog) return;
    globalProperties.SetColor("_HeightFogColor", heightFogColor);
    globalProperties.SetColor("_DistanceFogColor", distanceFogColor);
    globalProperties.SetVector("_FogParam", {top, bottom, near, far});
}

}  // namespace QEND

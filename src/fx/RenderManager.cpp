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
    engine::Shader::Everywhere().SetKeyword(fogKeyword, false);
}

void RenderManager::OnDisabled() { engine::Shader::Everywhere().SetKeyword(fogKeyword, false); }

void RenderManager::OnFrame() {
    engine::Material& all = engine::Shader::Everywhere();
    all.SetKeyword(fogKeyword, bFog);
    if (!bFog) return;
    all.SetColor("_HeightFogColor", heightFogColor);
    all.SetColor("_DistanceFogColor", distanceFogColor);
    all.SetVector("_FogParam", {top, bottom, near, far});
}

}  // namespace QEND

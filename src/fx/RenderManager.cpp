#include "fx/RenderManager.h"

#include "engine/object/SceneObject.h"
#include "engine/render/Material.h"

namespace QEND {
namespace {

constexpr const char* fogKeyword = "_FOG_ON";

}  // namespace

void RenderManager::Describe(engine::Type<RenderManager>& type) {
    type.Base<engine::Component>()
        .Field("bFog", &RenderManager::bFog)
        .Field("heightFogColor", &RenderManager::heightFogColor)
        .Field("distanceFogColor", &RenderManager::distanceFogColor)
        .Field("top", &RenderManager::top)
        .Field("bottom", &RenderManager::bottom)
        .Field("near", &RenderManager::near)
        .Field("far", &RenderManager::far);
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

/*
 * Lets the camera on this object draw into a texture of its own and shares it with all shaders
 * through the global material. OnFirstFrame builds the projection and the texture; OnFrame then
 * publishes the texture with the current matrix. The keyword switches the effect on and off with
 * the component.
 */
#include "fx/Torchlight.h"

#include "engine/device/Device.h"
#include "engine/object/Runtime.h"
#include "engine/render/Material.h"

namespace QEND {
namespace {

constexpr int32_t textureSize = 512;
constexpr const char* torchKeyword = "_TORCHLIGHT_ON";

}  // namespace

void Torchlight::Describe(engine::Type<Torchlight>& type) {
    type.Base<engine::Component>()
        .Fields<&Torchlight::r0, &Torchlight::r1, &Torchlight::r2, &Torchlight::r3>()
        .ScriptOnlyFields<&Torchlight::lightRT, &Torchlight::d3d>();
}

void Torchlight::OnFirstFrame() {
    d3d = engine::Shared<engine::Device>().graphicsVersion.find("Direct3D") != std::string::npos;
    // For Direct3D the picture is turned upside down, and depth moves from -w..w to 0..w: with w =
    // 1, -1 becomes 0 and 1 stays 1.
    engine::Vec4 up = d3d ? r1 * -1 : r1, depth = d3d ? r2 * 0.5f + r3 * 0.5f : r2;
    projection = {{r0.x, up.x, depth.x, r3.x},
                  {r0.y, up.y, depth.y, r3.y},
                  {r0.z, up.z, depth.z, r3.z},
                  {r0.w, up.w, depth.w, r3.w}};
    lightRT = engine::New<engine::RenderTexture>(textureSize, textureSize, 16);
    lightRT->SetWrap(engine::Texture::Wrap::Clamp);
    if (auto* camera = GetComponent<engine::Camera>()) {
        camera->target = lightRT;
        camera->ownProjection = projection;
    }
    engine::Shader::GlobalMaterial().SetKeyword(torchKeyword, true);
}

void Torchlight::OnFrame() {
    const auto* camera = GetComponent<engine::Camera>();
    if (!camera) return;
    view = camera->View();
    viewProjection = projection * view;
    engine::Shader::GlobalMaterial().SetMatrix("TopCameraVP", viewProjection);
    engine::Shader::GlobalMaterial().SetTexture("projTex", lightRT);
}

// The light is off while this component is, and in the next map.
void Torchlight::OnEnabled() {
    // Before OnFirstFrame there is no texture yet; that method sets the keyword itself.
    if (lightRT) engine::Shader::GlobalMaterial().SetKeyword(torchKeyword, true);
}

void Torchlight::OnDisabled() {
    engine::Shader::GlobalMaterial().SetKeyword(torchKeyword, false);
    engine::Shader::GlobalMaterial().SetTexture("projTex", nullptr);
}

}  // namespace QEND

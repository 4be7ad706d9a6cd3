// Components that move the textures of effects and of pictures of the UI.
#pragma once

#include "engine/object/SceneObject.h"
#include "engine/render/Material.h"

namespace QEND {

// Lets the texture of its renderer flow: once or twice, for a time each, or without end.
class OffsetChange : public engine::Component {
public:
    static void Describe(engine::Type<OffsetChange>& type);

    float LoopCount = 1;  // 0 or less: without end
    // The first flow (A) and the second one (B): the seconds until it begins, and its speed in textures a second.
    float AStartTime = 0, AXSpeed = 0, AYSpeed = 1;
    float BStartTime = 3, BXSpeed = 0, BYSpeed = 1;

    void Reset();

    void OnEnabled() override { Reset(); }
    void OnFrame() override;

private:
    float xoffset = -1, yoffset = -1, prevXoffset = -10, prevYoffset = -10;
    bool bFirstEnter = true;  // the second time has not begun
    float timer = 0;
    engine::Ptr<engine::Material> UseMaterial;
};

// Tells the material of the image on this object where the sprite lies in its atlas.
class ScaleTexcoord : public engine::Component {
public:
    static void Describe(engine::Type<ScaleTexcoord>& type);

    void OnCreated() override;
    void OnFirstFrame() override;

private:
    float wr = 0, hr = 0, offX = 0, offY = 0;
};

}  // namespace QEND

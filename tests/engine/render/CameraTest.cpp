/*
 * Checks how a camera maps between world, screen and rays, which boxes it can show, and which
 * cameras are drawn in which order. The fixture sets a screen of 800 by 600 on the runtime's
 * shared Device and places one moved and turned camera, from whose axes the expected points are
 * built. The conversions and the visibility checks run for both projections, and a render target
 * takes the place of the screen size.
 */
#include "engine/render/Camera.h"

#include <gmock/gmock.h>

#include "engine/device/Device.h"
#include "engine/math/Near.h"
#include "engine/object/Runtime.h"

namespace engine {
namespace {

class Cameras : public testing::Test {
protected:
    // The members already exist when this body runs, so Shared reaches the Device of this
    // fixture's runtime.
    Cameras() {
        Shared<Device>().screenWidth = 800;
        Shared<Device>().screenHeight = 600;
        camera.GetTransform().SetPosition({10, 5, -3});
        camera.GetTransform().SetAngles({20, 70, 0});
    }

    Runtime runtime;
    Camera& camera = *runtime.Create("camera")->AddComponent<Camera>();
};

TEST_F(Cameras, ScreenAndWorldPointsConvertBothWays) {
    for (bool orthographic : {false, true}) {
        camera.orthographic = orthographic;
        const Transform& at = camera.GetTransform();
        Vec3 ahead = at.Position() + at.ForwardAxis() * 20;
        // A point straight ahead lands in the middle of the screen, and z carries its distance
        // along the view, here 20, which ScreenToWorld needs for the way back.
        EXPECT_THAT(camera.WorldToScreen(ahead), Near({400, 300, 20}, 1e-2f));
        Vec3 upRight = camera.WorldToScreen(ahead + at.RightAxis() * 2 + at.UpAxis());
        EXPECT_GT(upRight.x, 410);
        EXPECT_GT(upRight.y, 305);
        EXPECT_THAT(camera.ScreenToWorld(upRight), Near(ahead + at.RightAxis() * 2 + at.UpAxis(), 1e-3f));
        Ray ray = camera.ScreenRay({upRight.x, upRight.y});
        // The ray's origin need not be the camera's position, so the distance is measured from the
        // origin along the ray.
        float along = Dot(camera.ScreenToWorld(upRight) - ray.origin, ray.direction);
        EXPECT_THAT(ray.At(along), Near(camera.ScreenToWorld(upRight), 1e-2f));
    }
    EXPECT_LT(camera.WorldToScreen(camera.GetTransform().Position() - camera.GetTransform().ForwardAxis()).z, 0)
        << "behind the camera";
}

TEST_F(Cameras, ViewedSpaceExcludesInvisibleBoxes) {
    const Transform& at = camera.GetTransform();
    // Takes the centre in the camera's own axes, x right, y up and z ahead, and turns it into a
    // world position. The box itself is not turned with the camera.
    auto shows = [&](const Vec3& inView, float size) {
        Vec3 center = at.Position() + at.Rotation() * inView;
        return camera.ViewedSpace().Touches({center, {size, size, size}});
    };
    for (bool orthographic : {false, true}) {
        camera.orthographic = orthographic;
        EXPECT_TRUE(shows({0, 0, 10}, 1));
        EXPECT_FALSE(shows({0, 0, -5}, 1)) << "behind";
        EXPECT_TRUE(shows({0, 0, -5}, 8)) << "around the camera";
        EXPECT_FALSE(shows({0, 0, 1100}, 10)) << "too far";
        EXPECT_FALSE(shows({-20, 0, 10}, 1));
        EXPECT_FALSE(shows({0, 12, 10}, 1));
        EXPECT_TRUE(shows({-20, 0, 10}, 20));
    }
    // The loop ended with the orthographic view, in which a box 30 to the side stays outside
    // however far ahead it is.
    EXPECT_FALSE(shows({30, 0, 100}, 1)) << "only a perspective view widens";
}

TEST_F(Cameras, RenderTargetDefinesPixelSize) {
    camera.target = New<RenderTexture>(100, 200);
    EXPECT_EQ(camera.SizeInPixels(), (Vec2{100, 200}));
    const Transform& at = camera.GetTransform();
    EXPECT_THAT(camera.WorldToScreen(at.Position() + at.ForwardAxis()), Near({50, 100, 1}, 1e-2f));
}

TEST_F(Cameras, MainIsTaggedAndDrawingFollowsOrder) {
    EXPECT_EQ(Camera::Main(), nullptr);
    camera.Owner().SetTag("MainCamera");
    EXPECT_EQ(Camera::Main(), &camera);
    camera.order = 3;
    Camera* first = runtime.Create()->AddComponent<Camera>();
    Camera* extra = runtime.Create()->AddComponent<Camera>();
    // The orders are now the default for first, 1 for extra and 3 for the fixture's camera, so
    // creation order does not decide.
    extra->order = 1;
    extra->SetEnabled(false);
    EXPECT_THAT(Camera::TakeCamerasToDraw(), testing::ElementsAre(first, &camera));
    // Render puts a disabled camera into the next list only. Two calls still give one entry, and
    // taking the list uses the request up.
    extra->Render();
    extra->Render();
    EXPECT_THAT(Camera::TakeCamerasToDraw(), testing::ElementsAre(first, extra, &camera));
    EXPECT_THAT(Camera::TakeCamerasToDraw(), testing::ElementsAre(first, &camera));
    camera.Owner().SetActive(false);
    EXPECT_EQ(Camera::Main(), nullptr);
}

}  // namespace
}  // namespace engine

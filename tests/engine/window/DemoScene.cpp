/*
 * Builds a demo world entirely in code: a checkered ground, a crowd of walking skinned bodies with
 * floating bars, and optionally effects and interface panels. The constructor creates the cameras
 * and the shared mesh, clip, material and bar canvas first, because AddBody and AddCanvas read
 * them. AddEffects and AddPanels extend a constructed scene and are left to the caller. Step moves
 * the bodies, projects their bars onto the screen and then advances the runtime. One limb table
 * feeds mesh, clip and skeleton, while object layers decide which camera draws what.
 */
#include "engine/window/DemoScene.h"

#include <cmath>

#include "engine/animation/ClipPlayer.h"
#include "engine/device/Device.h"
#include "engine/math/Color.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Projector.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "engine/render/TrailRenderer.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/ClipArea.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Outline.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Raycaster.h"
#include "engine/ui/ScrollView.h"

namespace engine {
namespace {

// Layers are bit positions in a camera's mask, so these become 1 << 5 = 32 and 1 << 8 = 256 where
// cameras are set up.
constexpr int32_t uiLayer = 5, previewLayer = 8;
// Fractions of the parent rectangle with y growing upwards, hence 1 for the top. AddRect uses the
// same value as anchor and pivot.
constexpr Vec2 left{0, 0.5f}, topLeft{0, 1}, topRight{1, 1}, bottomLeft{0, 0}, bottomRight{1, 0}, middle{0.5f, 0.5f};

// Joint and middle are both measured from the body's root, not from another limb. The joint is the
// point the limb turns around; middle and size place its shape.
struct Limb {
    const char* name;
    Mesh::Shape shape;
    Vec3 joint, middle, size;
    Color color;
};
// The order is a contract: the index is the bone number in the mesh, the position in AddBody's
// bone list and the index into the swings in MakeWalk. Insert or reorder entries only together
// with those swings.
constexpr Limb limbs[] = {
    {"Hip", Mesh::Shape::Capsule, {0, 0.9f, 0}, {0, 1.25f, 0}, {0.5f, 0.42f, 0.34f}, {0.75f, 0.25f, 0.2f, 1}},
    {"Head", Mesh::Shape::Sphere, {0, 1.6f, 0}, {0, 1.85f, 0}, {0.4f, 0.44f, 0.4f}, {0.95f, 0.78f, 0.62f, 1}},
    {"LeftLeg",
     Mesh::Shape::Capsule,
     {-0.14f, 0.9f, 0},
     {-0.14f, 0.45f, 0},
     {0.2f, 0.45f, 0.2f},
     {0.25f, 0.25f, 0.4f, 1}},
    {"RightLeg",
     Mesh::Shape::Capsule,
     {0.14f, 0.9f, 0},
     {0.14f, 0.45f, 0},
     {0.2f, 0.45f, 0.2f},
     {0.25f, 0.25f, 0.4f, 1}},
    {"LeftArm",
     Mesh::Shape::Capsule,
     {-0.32f, 1.5f, 0},
     {-0.36f, 1.15f, 0},
     {0.15f, 0.36f, 0.15f},
     {0.85f, 0.6f, 0.3f, 1}},
    {"RightArm",
     Mesh::Shape::Capsule,
     {0.32f, 1.5f, 0},
     {0.36f, 1.15f, 0},
     {0.15f, 0.36f, 0.15f},
     {0.85f, 0.6f, 0.3f, 1}},
};

// Merges the limbs into one mesh that all bodies share, each shape bound wholly to its own bone.
Ptr<Mesh> MakeBodyMesh() {
    auto mesh = New<Mesh>();
    for (const Limb& limb : limbs) {
        // The bind matrix moves the joint to the origin. With the bone resting at limb.joint the
        // two cancel out, so an unturned limb stays where the table puts it.
        mesh->bones.push_back({limb.name, FromPose(-limb.joint, {})});
        // The bone was pushed just before, so size - 1 is its index. The index is stored in a
        // byte, which limits the table to 256 limbs.
        mesh->Add(limb.shape, FromPose(limb.middle, {}, limb.size), limb.color,
                  static_cast<uint8_t>(mesh->bones.size() - 1));
    }
    mesh->Changed();
    return mesh;
}

// Makes a one-second looping clip that swings legs and arms as sine waves. The clip's name is the
// key AddBody uses to look up its state.
Ptr<AnimationClip> MakeWalk() {
    auto clip = New<AnimationClip>();
    clip->SetName("Walk");
    clip->length = 1;
    clip->wrap = AnimationClip::Wrap::Loop;
    // Degrees, one per limb in table order. Opposite signs put left and right out of step, and
    // each arm against the leg on its side. A new limb needs an entry here, or the loop below
    // reads past the end.
    constexpr float swings[] = {0, 0, 35, -35, -28, 28};
    // Starts at 2 because hip and head do not swing.
    for (size_t i = 2; i < std::size(limbs); ++i) {
        AnimationClip::PoseTrack track{limbs[i].name, AnimationClip::PoseTrack::Part::Rotation, {}, {}};
        // Nine keys cover one full sine period. For the left leg, key 2 (time 0.25) gives 35
        // degrees, key 4 gives 0 and key 6 gives -35; key 8 returns to the pose of key 0, so the
        // loop has no jump.
        for (int key = 0; key <= 8; ++key) {
            Quat turn = FromAngleAxis(swings[i] * std::sin(float(key) / 4 * 3.14159265f), axis::Right);
            track.times.push_back(float(key) / 8);
            track.values.push_back({turn.x, turn.y, turn.z, turn.w});
        }
        clip->poses.push_back(track);
    }
    return clip;
}

// Fills a square texture by calling color once per pixel, row by row with x running fastest, the
// order in which Write receives the pixels.
template <class F>
Ptr<Texture> Paint(int32_t size, F&& color) {
    auto texture = New<Texture>(size, size);
    std::vector<Pixel> pixels;
    for (int32_t y = 0; y < size; ++y) {
        // The half offset samples pixel centres, which keeps patterns symmetric: for size 64 the
        // samples run from 0.5 to 63.5 around the centre 32.
        for (int32_t x = 0; x < size; ++x) pixels.push_back(color(float(x) + 0.5f, float(y) + 0.5f));
    }
    texture->Write(0, 0, size, size, pixels);
    texture->SetFilter(Texture::Filter::Mipmaps);
    return texture;
}

// Clamping comes first because converting a float outside the byte's range is undefined; callers
// rely on it by passing negative values. The fraction is cut off, so 0.5 gives 127.
uint8_t ToByteLevel(float fraction) { return static_cast<uint8_t>(Clamp(fraction, 0, 1) * 255); }

Ptr<Texture> SoftDot() {
    return Paint(64, [](float x, float y) {
        // Alpha falls linearly from the centre to zero at radius 32. Corners lie farther out, go
        // negative and are clamped to fully transparent.
        return Pixel{255, 255, 255, ToByteLevel(1 - std::hypot(x - 32, y - 32) / 32)};
    });
}

Ptr<Material> MakeMaterial(const char* shader, const Color& color, Ptr<Texture> texture = nullptr) {
    auto material = New<Material>(Shader::Find(shader));
    material->SetMainColor(color);
    material->SetMainTexture(std::move(texture));
    return material;
}

}  // namespace

DemoScene::DemoScene(int bodies, int32_t width, int32_t height) {
    auto& device = Shared<Device>();
    // This writes to the shared device, so the screen size applies beyond this scene object. It is
    // set before any camera or canvas exists.
    device.screenWidth = width;
    device.screenHeight = height;

    SceneObject* cameraObject = runtime.Create("Camera");
    cameraObject->SetTag("MainCamera");
    cameraObject->GetTransform().SetPosition({0, 9, -12});
    // From height 9, a 35 degree downward pitch meets the ground about 12.9 units ahead, near z =
    // 0.9, among the front rows of bodies.
    cameraObject->GetTransform().SetAngles({35, 0, 0});
    camera = cameraObject->AddComponent<Camera>();
    // Leaves out the interface and the preview model, which have cameras of their own.
    camera->layers = ~(1 << uiLayer | 1 << previewLayer);
    camera->fieldOfView = 45;

    uiCamera = runtime.Create("UICamera")->AddComponent<Camera>();
    uiCamera->orthographic = true;
    // Half of the 720 reference height that AddCanvas gives its scaler; keep the two in step.
    uiCamera->size = 360;
    uiCamera->farPlane = 10000;
    uiCamera->layers = 1 << uiLayer;
    // Clearing only depth keeps the world picture underneath; the higher order makes this camera
    // draw after the main one.
    uiCamera->clear = Camera::Clear::Depth;
    uiCamera->order = 10;

    MeshRenderer* ground = AddShape(Mesh::Shape::Plane, {0, 0, 0}, {80, 1, 80}, color::White);
    auto grass = Paint(64, [](float x, float y) {
        // True in two diagonally opposite quarters, giving a two by two checker that tiles without
        // a seam.
        bool light = (x < 32) == (y < 32);
        return light ? Pixel{126, 158, 98, 255} : Pixel{118, 150, 92, 255};
    });
    ground->OwnMaterial()->SetMainTexture(grass);
    ground->OwnMaterial()->SetTextureScale("_MainTex", {20, 20});

    bodyMesh_ = MakeBodyMesh();
    walk_ = MakeWalk();
    bodyMaterial_ = MakeMaterial("Diffuse", color::White);
    // Needs uiCamera from above, and must exist before AddBody hangs bars on it.
    bars_ = AddCanvas("Bars", 0);
    for (int i = 0; i < bodies; ++i) AddBody(i);
}

MeshRenderer* DemoScene::AddShape(Mesh::Shape shape, const Vec3& position, const Vec3& scale, const Color& color) {
    SceneObject* object = runtime.Create("Shape");
    object->GetTransform().SetPosition(position);
    object->GetTransform().SetLocalScale(scale);
    auto* renderer = object->AddComponent<MeshRenderer>();
    renderer->SetBuiltInShape(shape);
    renderer->SetSharedMaterial(MakeMaterial("Diffuse", color));
    return renderer;
}

// Places one body from its number alone, so the same count always gives the same crowd.
void DemoScene::AddBody(int number) {
    Body body{runtime.Create("Body"), nullptr};
    Transform& root = body.object->GetTransform();
    int column = number % 20, row = number / 20;
    // Rows of 20, centred on x = 0: columns 0 and 19 land at -15.2 and 15.2. Number 25 is column
    // 5, row 1, so x = -7.2 and z = -1.
    root.SetPosition({(float(column) - 9.5f) * 1.6f, 0, float(row) * 2 - 3});
    // Scatters the headings between 150 and 209 degrees without random numbers: number 1 gives
    // 187, number 2 gives 164.
    root.SetAngles({0, 180 + float(number * 37 % 60) - 30, 0});
    std::vector<Ref<Transform>> bones;
    for (const Limb& limb : limbs) {
        // Named after the limb because the clip's tracks carry the same names. All joints hang
        // directly on the root, so turning one does not carry another along.
        Transform& joint = runtime.Create(limb.name)->GetTransform();
        joint.SetParent(&root, false);
        joint.SetLocalPosition(limb.joint);
        bones.emplace_back(&joint);
    }
    SceneObject* skin = runtime.Create("Skin");
    skin->GetTransform().SetParent(&root, false);
    auto* renderer = skin->AddComponent<SkinnedMeshRenderer>();
    renderer->SetMesh(bodyMesh_);
    // Must follow the mesh's bone order, which holds because both come from walking the limb
    // table.
    renderer->SetBones(bones);
    renderer->SetSharedMaterial(bodyMaterial_);
    auto* hull = body.object->AddComponent<CapsuleCollider>();
    hull->SetCenter({0, 1, 0});
    hull->SetTrigger(true);
    auto* player = body.object->AddComponent<ClipPlayer>();
    player->AddClip(walk_);
    // Spreads the bodies over ten phases of the one-second clip so they do not march in step;
    // number 13 starts at 0.3.
    player->State("Walk")->SetTime(float(number % 10) / 10);
    player->Play();

    body.bar = &AddRect(bars_->GetTransform(), middle, {}, {60, 7});
    AddImage(*body.bar, middle, {}, {60, 7}, {0, 0, 0, 0.6f});
    // One unit smaller on every side than the dark image behind it, which leaves a border.
    Image* fill = AddImage(*body.bar, middle, {}, {58, 5}, {0.85f, 0.2f, 0.15f, 1});
    fill->SetFillDirection(Image::Fill::FromLeft);
    // Ranges from 0.3 to 0.9 in seven steps; number 13 gives 0.9.
    fill->SetFillAmount(0.3f + float(number % 7) / 10);
    bodies_.push_back(body);
}

// Bars are placed after their body has moved and before the runtime advances, so they follow this
// step's position rather than the last one.
void DemoScene::Step(double seconds) {
    for (const Body& body : bodies_) {
        Transform& root = body.object->GetTransform();
        // 90 degrees per second brings a body back to its heading every 4 seconds.
        root.Rotate({0, 90 * float(seconds), 0});
        root.Translate({0, 0, float(seconds)});
        Vec3 head = root.Position() + Vec3{0, 2.4f, 0};
        Vec3 screen = camera->WorldToScreen(head);
        Vec2 size = camera->SizeInPixels();
        float scale = bars_->ScaleFactor();
        // Converts screen pixels to canvas units from the centre, where the bar is anchored. On a
        // 1920 pixel wide screen with scale 1.5, x = 1440 becomes (1440 - 960) / 1.5 = 320.
        body.bar->SetAnchoredPosition({(screen.x - size.x / 2) / scale, (screen.y - size.y / 2) / scale});
    }
    runtime.Step(seconds);
}

// --- Effects in the world

void DemoScene::AddEffects() {
    AddShape(Mesh::Shape::Box, {-6, 0.75f, 2}, {1.5f, 1.5f, 1.5f}, {0.7f, 0.5f, 0.3f, 1});
    AddShape(Mesh::Shape::Cylinder, {-3.5f, 1, 3}, {1, 2, 1}, {0.6f, 0.65f, 0.7f, 1});
    AddShape(Mesh::Shape::Cone, {5, 1.5f, 4}, {2, 3, 2}, {0.25f, 0.5f, 0.25f, 1});
    AddShape(Mesh::Shape::Sphere, {7, 1, 1}, {2, 2, 2}, {0.3f, 0.45f, 0.8f, 1});
    // AddShape assigns an opaque diffuse shader, so it is swapped here to let the 0.45 alpha show.
    AddShape(Mesh::Shape::Box, {3, 1, 0}, {0.8f, 2, 0.8f}, {0.4f, 0.8f, 0.9f, 0.45f})
        ->OwnMaterial()
        ->SetShader(Shader::Find("Transparent/Diffuse"));

    SceneObject* fire = runtime.Create("Fire");
    fire->GetTransform().SetPosition({-3.5f, 2.1f, 3});
    // Positive pitch looks down, as with the main camera, so 270 points straight up.
    fire->GetTransform().SetAngles({270, 0, 0});
    auto* sparks = fire->AddComponent<ParticleSystem>();
    sparks->rate = 80;
    sparks->size = 0.5f;
    sparks->speed = 1.6f;
    sparks->spread = 18;
    sparks->SetSharedMaterial(MakeMaterial("Unlit/Additive", {1, 0.45f, 0.1f, 0.8f}, SoftDot()));

    auto* line = runtime.Create("Lightning")->AddComponent<LineRenderer>();
    // Runs from the cone's tip (1.5 plus half of 3) to the sphere's top (1 plus half of 2). Move
    // these points along with the shapes.
    line->points = {{5, 3, 4}, {5.6f, 2.4f, 3}, {6.2f, 2.6f, 2}, {7, 2, 1}};
    line->startWidth = line->endWidth = 0.12f;
    line->SetSharedMaterial(MakeMaterial("Unlit/Transparent", {1, 1, 0.6f, 1}));

    SceneObject* lamp = runtime.Create("Ring");
    lamp->GetTransform().SetPosition({0, 5, -4});
    // Points straight down at the ground.
    lamp->GetTransform().SetAngles({90, 0, 0});
    auto* projector = lamp->AddComponent<Projector>();
    projector->size = 1.5f;
    auto ring = Paint(128, [](float x, float y) {
        float distanceFromRing = std::abs(std::hypot(x - 64, y - 64) - 52);
        // Fully opaque within 5 pixels of radius 52, then fading to zero at 9: radius 59 gives
        // 0.5, or 127. The ring ends at 61, leaving the texture's border transparent.
        return Pixel{255, 255, 255, ToByteLevel((9 - distanceFromRing) / 4)};
    });
    projector->material = MakeMaterial("Unlit/Transparent", {1, 0.3f, 0.1f, 0.9f}, ring);

    // Stands in the world without a canvas and is not put on uiLayer, so the font size and
    // rectangle are in world units.
    SceneObject* sign = runtime.Create("Sign", TypeOf<RectTransform>());
    auto* label = sign->AddComponent<Text>();
    label->SetText("村口 Village");
    label->SetAlignment(Text::Alignment::Center);
    label->SetFontSize(0.7f);
    label->SetColor({1, 0.95f, 0.6f, 1});
    label->Rectangle().SetSizeDelta({8, 1});
    sign->GetTransform().SetPosition({-6, 2.2f, 2});
}

// --- Panels

Canvas* DemoScene::AddCanvas(const char* name, int32_t order) {
    SceneObject* object = runtime.Create(name, TypeOf<RectTransform>());
    object->SetLayer(uiLayer);
    auto* canvas = object->AddComponent<Canvas>();
    canvas->SetCamera(uiCamera);
    canvas->sortingOrder = order;
    auto* scaler = object->AddComponent<CanvasScaler>();
    scaler->SetReferenceResolution({1280, 720});
    // 1 lets height alone set the scale: a 1080 pixel high screen gives 1080 / 720 = 1.5, whatever
    // its width.
    scaler->SetMatchWidthOrHeight(1);
    object->AddComponent<Raycaster>();
    return canvas;
}

// Every panel element gets its rectangle here. Since anchor and pivot are the same point, position
// is the offset from a parent's corner to the child's same corner: topRight with {-20, -60} sits
// 20 in from the right and 60 down.
RectTransform& DemoScene::AddRect(Transform& parent, Vec2 anchor, Vec2 position, Vec2 size) {
    SceneObject* object = runtime.Create("Rect", TypeOf<RectTransform>());
    // Set on each element because uiCamera draws this layer alone.
    object->SetLayer(uiLayer);
    auto& rectangle = RectTransform::GetOrConvert(*object);
    rectangle.SetParent(&parent, false);
    rectangle.SetAnchors(anchor, anchor);
    rectangle.SetPivot(anchor);
    // The two anchors coincide, so the delta is the full size.
    rectangle.SetSizeDelta(size);
    rectangle.SetAnchoredPosition(position);
    return rectangle;
}

Image* DemoScene::AddImage(Transform& parent, Vec2 anchor, Vec2 position, Vec2 size, const Color& color) {
    auto* image = AddRect(parent, anchor, position, size).Owner().AddComponent<Image>();
    image->SetColor(color);
    return image;
}

// Anchored to the parent's top left corner, so y must be negative to move down.
Text* DemoScene::AddText(Transform& parent, Vec2 position, Vec2 size, const char* text, float fontSize) {
    auto* label = AddRect(parent, topLeft, position, size).Owner().AddComponent<Text>();
    label->SetText(text);
    label->SetFontSize(fontSize);
    return label;
}

void DemoScene::AddButton(Transform& parent, Vec2 position, const char* text, const Color& color) {
    Image* back = AddImage(parent, bottomLeft, position, {120, 40}, color);
    back->Owner().AddComponent<Button>();
    // Covers the whole button, so centring the text centres it on the button.
    Text* label = AddText(back->GetTransform(), {0, 0}, {120, 40}, text, 20);
    label->SetAlignment(Text::Alignment::Center);
    label->Owner().AddComponent<Outline>()->SetColor({0, 0, 0, 0.6f});
}

void DemoScene::AddList(Transform& parent) {
    // The 130 high view shows part of the 360 high content; ClipArea hides the rest and ScrollView
    // moves it.
    RectTransform& view = AddRect(parent, topLeft, {20, -150}, {360, 130});
    view.Owner().AddComponent<Image>()->SetColor({0, 0, 0, 0.35f});
    view.Owner().AddComponent<ClipArea>();
    RectTransform& content = AddRect(view, topLeft, {0, 0}, {360, 360});
    auto* layout = content.Owner().AddComponent<Layout>();
    layout->spacing = {0, 4};
    layout->margin = {8, 8};
    auto* scroll = view.Owner().AddComponent<ScrollView>();
    scroll->content = &content;
    scroll->horizontal = false;
    for (int i = 0; i < 10; ++i) {
        // Rows get no position because the content's Layout arranges them. The width of 344 is 360
        // less a margin of 8 on both sides.
        Image* row = AddImage(content, topLeft, {}, {344, 32}, {0.25f, 0.3f, 0.4f, 0.9f});
        std::string text = "任务 " + std::to_string(i + 1) + "  Quest of the <color=#FFD060>golden</color> river";
        AddText(row->GetTransform(), {8, -4}, {330, 26}, text.c_str(), 16);
    }
    scroll->SetVerticalPosition(0.85f);
}

// Shows a live model inside the panel: a separate camera renders it to a texture, which a RawImage
// displays.
void DemoScene::AddPreview(Transform& parent) {
    MeshRenderer* model = AddShape(Mesh::Shape::Capsule, {500, 0, 0}, {1, 1, 1}, {0.9f, 0.5f, 0.2f, 1});
    // Without this layer the main camera would include the model and the preview camera would miss
    // it.
    model->Owner().SetLayer(previewLayer);
    SceneObject* cameraObject = runtime.Create("Preview");
    cameraObject->GetTransform().SetPosition({500, 0, -5});
    auto* preview = cameraObject->AddComponent<Camera>();
    preview->fieldOfView = 30;
    preview->layers = 1 << previewLayer;
    preview->clear = Camera::Clear::Color;
    // Zero alpha lets the panel show around the model.
    preview->background = {0, 0, 0, 0};
    preview->target = New<RenderTexture>(256, 256);
    // Both texture and rectangle are square, so the picture is not stretched.
    AddRect(parent, topRight, {-20, -60}, {80, 80}).Owner().AddComponent<RawImage>()->SetTexture(preview->target);
}

void DemoScene::AddPanels() {
    // Order 5 puts the panels above the bars canvas, which has order 0.
    Transform& root = AddCanvas("Panels", 5)->GetTransform();

    Image* head = AddImage(root, topLeft, {16, -16}, {280, 76}, {0.08f, 0.1f, 0.16f, 0.8f});
    AddText(head->GetTransform(), {12, -6}, {260, 30}, "剑客 Lv.42  Aileen", 22);
    AddImage(head->GetTransform(), topLeft, {12, -42}, {256, 20}, {0, 0, 0, 0.7f});
    Image* health = AddImage(head->GetTransform(), topLeft, {13, -43}, {254, 18}, {0.2f, 0.7f, 0.25f, 1});
    health->SetFillDirection(Image::Fill::FromLeft);
    // Matches the 7200 / 10000 label below; the two are set separately, so change them together.
    health->SetFillAmount(0.72f);
    AddText(head->GetTransform(), {12, -42}, {256, 20}, "7200 / 10000", 14)->SetAlignment(Text::Alignment::Center);

    Image* panel = AddImage(root, middle, {0, 0}, {400, 380}, {0.12f, 0.14f, 0.2f, 0.92f});
    AddImage(panel->GetTransform(), topLeft, {0, 0}, {400, 44}, {0.3f, 0.2f, 0.12f, 1});
    AddText(panel->GetTransform(), {20, -8}, {300, 34}, "<b>任务列表</b> Quests", 24);
    // Ends at x = 290, clear of the preview, which starts at 400 - 20 - 80 = 300.
    AddText(panel->GetTransform(), {20, -56}, {270, 90},
            "欢迎来到村庄。请先与长老谈话，然后去河边。 <size=13>Small print stays readable, too.</size>", 18);
    AddPreview(panel->GetTransform());
    AddList(panel->GetTransform());
    // Two 120 wide buttons at 60 and 220 leave 60 at each side of the 400 wide panel and 40
    // between them.
    AddButton(panel->GetTransform(), {60, 24}, "确定 OK", {0.25f, 0.5f, 0.3f, 1});
    AddButton(panel->GetTransform(), {220, 24}, "取消", {0.55f, 0.25f, 0.22f, 1});

    for (int i = 0; i < 4; ++i) {
        // Slots run leftwards from the corner, 76 wide at a pitch of 84, leaving gaps of 8.
        Vec2 position{-20 - float(i) * 84, 20};
        AddImage(root, bottomRight, position, {76, 76}, {0.2f, 0.35f, 0.6f, 1});
        Image* cooldown = AddImage(root, bottomRight, position, {76, 76}, {0, 0, 0, 0.6f});
        cooldown->SetFillDirection(Image::Fill::CounterClockwise);
        // Gives 0, 0.25, 0.5 and 0.75, so the first slot has no shade and the last is three
        // quarters covered.
        cooldown->SetFillAmount(float(i) / 4);
    }
    Image* faded = AddImage(root, bottomLeft, {16, 16}, {300, 60}, {0.9f, 0.9f, 0.9f, 1});
    // The group's alpha applies to the children too, so the text added next fades with its
    // background.
    faded->Owner().AddComponent<CanvasGroup>()->alpha = 0.5f;
    AddText(faded->GetTransform(), {10, -16}, {280, 30}, "半透明 half faded", 20)->SetColor(color::Black);
}

}  // namespace engine

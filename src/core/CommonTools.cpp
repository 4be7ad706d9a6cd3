/*
 * Converts server units, searches and changes object trees, decodes text fields, and offers these
 * helpers to scripts through Describe. The helpers keep no state of their own; what they set is
 * stored in the objects. SetRenderActive writes a special depth into the local z, which
 * IsRenderActive reads back, and SetlayerUI writes a layer that IsUIActive compares. Both SetLayer
 * overloads share one walk over the tree, and FindChild and the hiding of subtrees build on
 * simpler helpers in the same way.
 */
#include "core/CommonTools.h"

#include <stdexcept>

#include "core/ByteToString.h"
#include "core/EventParameter.h"
#include "engine/base/Find.h"
#include "engine/device/Device.h"
#include "engine/host/Host.h"
#include "engine/host/HostError.h"
#include "engine/input/Input.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Physics.h"
#include "engine/text/Encoding.h"
#include "engine/text/Text.h"
#include "engine/tween/Tweens.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/RectTransform.h"

namespace QEND {
namespace {

// Serves as a marker as well as a distance: IsRenderActive tests for exactly this value. A float
// holds it without rounding, so the comparison is reliable as long as both functions use this
// constant.
constexpr float hiddenDepth = -100000;

// Calls the function for an object before its descendants, depth first. The function must not add
// or remove children, because the loop is still going through them.
template <class F>
void ForEachObjectInTree(engine::SceneObject& object, F&& call) {
    call(object);
    for (engine::Transform* child : object.GetTransform().Children()) ForEachObjectInTree(child->Owner(), call);
}

}  // namespace

void CommonTools::Describe(engine::Type<CommonTools>& type) {
    using Bytes = ByteToString::Bytes;
    using engine::Vec2;
    using engine::Vec3;
    // The casts pick one overload each, since the bare name of an overloaded function has no
    // single address. Two overloads may be registered under one name, as with GetTerrainHeight.
    // The lambdas turn the scripts' byte arrays into the views that the text functions take.
    type.Constant("scaleRatio", scaleRatio)
        .Constant("CONFIG_DIR", CONFIG_DIR)
        .Statics<&CommonTools::ServerPosToClient, &CommonTools::ServerDirToClient, &CommonTools::ServerValueToClient>()
        .Static("GetTerrainHeight", static_cast<float (*)(const Vec2&)>(&CommonTools::GetTerrainHeight))
        .Static("GetTerrainHeight", static_cast<float (*)(const Vec3&)>(&CommonTools::GetTerrainHeight))
        .Statics<&CommonTools::DeepFindChild, &CommonTools::FindChild, &CommonTools::FindComponentInParentDeepSearch>()
        .Static("FindComponent",
                static_cast<engine::Component* (*)(const Transform&, const std::string&, const engine::TypeInfo&)>(
                    &CommonTools::FindComponent))
        .Static("FindComponentDeepSearch",
                static_cast<engine::Component* (*)(const Transform&, const std::string&, const engine::TypeInfo&)>(
                    &CommonTools::FindComponentDeepSearch))
        .Static("GetARequiredComponent", static_cast<engine::Component* (*)(SceneObject*, const engine::TypeInfo&)>(
                                             &CommonTools::GetARequiredComponent))
        .Statics<&CommonTools::CleanUpChild, &CommonTools::HideChild, &CommonTools::SetRenderActive,
                 &CommonTools::SetSubRenderActive, &CommonTools::IsRenderActive, &CommonTools::SetlayerUI,
                 &CommonTools::IsUIActive, &CommonTools::MoveFromTo>()
        .Static("SetLayer", static_cast<void (*)(SceneObject*, int32_t)>(&CommonTools::SetLayer))
        .Static("SetLayer",
                static_cast<void (*)(SceneObject*, int32_t, const std::vector<std::string>&)>(&CommonTools::SetLayer))
        .Statics<&CommonTools::SetMainLayer, &CommonTools::StringToBytes>()
        .Static(
            "BytesToString", +[](const Bytes& bytes) { return BytesToString(ByteToString::ViewOf(bytes)); })
        .Static(
            "BytesToString2", +[](const Bytes& bytes, int32_t pos,
                                  int32_t maxLen) { return BytesToString2(ByteToString::ViewOf(bytes), pos, maxLen); })
        .Statics<&CommonTools::IsEventMsgNull>()
        .Static("ApplyAllItem",
                &CommonTools::ApplyAllItem<std::vector<engine::Value>, engine::Callback<void(engine::Value)>>)
        .Statics<&CommonTools::SetText, &CommonTools::AddSubChild, &CommonTools::LoadMaterial>()
        .Static("LoadResouce", static_cast<engine::Ptr<engine::Asset> (*)(const std::string&, const engine::TypeInfo&)>(
                                   &CommonTools::LoadResouce))
        .Statics<&CommonTools::LoadImageIO, &CommonTools::SetLoadImage, &CommonTools::Append2File,
                 &CommonTools::GetVersionCode, &CommonTools::CheckGuiRaycastObjects,
                 &CommonTools::IsPointerOverUIObject>();
}

// --- The server's units

engine::Vec3 CommonTools::ServerPosToClient(int32_t posX, int32_t posY) {
    // For example, (12500, 3000) becomes (12.5, 0, 3). The height still has to come from
    // GetTerrainHeight if the object is to stand on the ground.
    return {static_cast<float>(posX) * scaleRatio, 0, static_cast<float>(posY) * scaleRatio};
}

engine::Vec3 CommonTools::ServerDirToClient(int32_t dir) {
    // The angle turns about the vertical axis: 1571 is 1.571 radians, or about 90 degrees.
    return {0, engine::ToDegrees(static_cast<float>(dir) * scaleRatio), 0};
}

// Casts a ray straight down that hits only the layer "ground", so roofs and other objects on
// different layers don't count. Ground above the start height is not found. The empty result keeps
// "no ground" apart from a real height of 0, a difference that GetTerrainHeight gives up.
std::optional<float> CommonTools::FindTerrainHeight(const engine::Vec2& xz) {
    constexpr float startHeight = 10000;
    auto hit = engine::Shared<engine::Physics>().Cast({{xz.x, startHeight, xz.y}, -engine::axis::Up},
                                                      engine::Physics::unlimited, engine::LayerMask({"ground"}));
    return hit ? std::optional(hit->point.y) : std::nullopt;
}

// --- Look-ups in the tree

engine::Transform* CommonTools::DeepFindChild(const Transform& transform, const std::string& name) {
    for (Transform* child : transform.Children()) {
        // Each child's whole subtree is searched before the next sibling, so a deep match below
        // the first child wins over a second child that has the name itself. The starting
        // transform is never compared.
        if (child->Owner().Name() == name) return child;
        if (Transform* descendant = DeepFindChild(*child, name)) return descendant;
    }
    return nullptr;
}

engine::Transform* CommonTools::FindChild(const Transform& transform, const std::string& name) {
    return DeepFindChild(transform, name);
}

engine::Transform* CommonTools::FindComponentInParentDeepSearch(const Transform& transform, const std::string& name) {
    // The search starts at the parent, so the object's own name doesn't count.
    Transform* ancestor = transform.Parent();
    while (ancestor && ancestor->Owner().Name() != name) ancestor = ancestor->Parent();
    return ancestor;
}

engine::Component* CommonTools::FindComponent(const Transform& transform, const std::string& name,
                                              const engine::TypeInfo& type) {
    const Transform* found = transform.FindChild(name);
    return found ? found->Owner().GetComponent(type) : nullptr;
}

engine::Component* CommonTools::FindComponentDeepSearch(const Transform& transform, const std::string& name,
                                                        const engine::TypeInfo& type) {
    // Objects are filtered by component first and by name second. One that has the name but lacks
    // the component therefore doesn't end the search.
    for (const auto& component : transform.Owner().FindAllBelow(type)) {
        if (component->Owner().Name() == name) return component.Get();
    }
    return nullptr;
}

engine::Component* CommonTools::GetARequiredComponent(SceneObject* object, const engine::TypeInfo& type) {
    if (!object) return nullptr;
    engine::Component* found = object->GetComponent(type);
    return found ? found : object->AddComponent(type);
}

// --- Showing and hiding

void CommonTools::AttachAtOrigin(SceneObject& child, SceneObject* parent) {
    Transform& transform = child.GetTransform();
    // The parent has to be set first, because the scale and position that follow are relative to
    // it.
    transform.SetParent(parent ? &parent->GetTransform() : nullptr);
    transform.SetLocalScale({1, 1, 1});
    // A UI rectangle is placed by its anchors, so its anchored position is cleared instead of the
    // local one.
    if (auto* rectangle = dynamic_cast<engine::RectTransform*>(&transform))
        rectangle->SetAnchoredPosition3D({});
    else
        transform.SetLocalPosition({});
}

void CommonTools::ResetTransform(Transform& transform) {
    transform.SetLocalPosition({});
    transform.SetLocalRotation({});
    transform.SetLocalScale({1, 1, 1});
}

void CommonTools::CleanUpChild(Transform& parent) {
    for (Transform* child : parent.Children()) engine::Runtime::Current().Destroy(&child->Owner());
}

void CommonTools::HideChild(Transform& parent) {
    for (SceneObject* child : parent.Owner().Children()) child->SetActive(false);
}

void CommonTools::SetRenderActive(Transform& transform, bool flag) {
    engine::Vec3 position = transform.LocalPosition();
    // Only z changes, so x and y survive hiding. Showing puts z at 0, whatever depth the object
    // had before.
    position.z = flag ? 0 : hiddenDepth;
    transform.SetLocalPosition(position);
}

void CommonTools::SetSubRenderActive(Transform& transform, bool flag) {
    // The canvas group is optional. IsRenderActive looks only at the depth, so it also answers for
    // objects hidden this way.
    if (auto* group = transform.GetComponent<engine::CanvasGroup>()) group->alpha = flag ? 1 : 0;
    SetRenderActive(transform, flag);
}

bool CommonTools::IsRenderActive(const Transform& transform) { return transform.LocalPosition().z != hiddenDepth; }

void CommonTools::SetlayerUI(const Transform& transform, bool v) {
    SetLayer(&transform.Owner(), engine::LayerNumber(v ? "UI" : "outui"));
}

bool CommonTools::IsUIActive(const Transform& transform) {
    // Reads only the object's own layer, not those of its children. An object that SetlayerUI
    // never touched counts as active on any layer but "outui".
    return transform.Owner().Layer() != engine::LayerNumber("outui");
}

void CommonTools::MoveFromTo(Transform& transform, const engine::Vec3& from, const engine::Vec3& to, float time) {
    // The tween is given only its target, so the object must already stand at the start when it
    // begins.
    transform.SetPosition(from);
    engine::Tweens::Position(transform.Owner(), to, time);
}

void CommonTools::SetLayer(SceneObject* object, int32_t layer) {
    if (object) ForEachObjectInTree(*object, [&](SceneObject& each) { each.SetLayer(layer); });
}

void CommonTools::SetLayer(SceneObject* object, int32_t layer, const std::vector<std::string>& nodes) {
    // An empty list changes nothing at all, not even the effects in the tree.
    if (!object || nodes.empty()) return;
    ForEachObjectInTree(*object, [&](SceneObject& each) {
        // The test for effects comes first and wins even if the name is also listed. With "Body"
        // in `nodes`, "Effect_Fire" goes to "effect", "Body" to `layer`, and "Arm" stays where it
        // is.
        if (each.Name().find("Effect_") != std::string::npos)
            each.SetLayer(engine::LayerNumber("effect"));
        else if (engine::Contains(nodes, each.Name()))
            each.SetLayer(layer);
    });
}

// --- Texts and files

std::string CommonTools::BytesToString(std::string_view bytes) {
    return ByteToString::TextOf(bytes, ByteToString::ZeroByteRule::CutAtFirst);
}

std::string CommonTools::BytesToString2(std::string_view bytes, int32_t pos, int32_t maxLen) {
    // This comes before the checks of the position, so empty bytes give an empty text for any
    // `pos`.
    if (bytes.empty() || maxLen < 1) return {};
    if (pos < 0) throw std::out_of_range("a text field begins before its bytes");
    std::string_view field = bytes.substr(pos, maxLen);  // fails behind the end
    // substr shortens a field that reaches past the end, so a missing zero byte is accepted only
    // if the field has its full length. With 10 bytes, `pos` 6 and `maxLen` 8, four bytes remain:
    // a zero among them ends the text, otherwise this throws. A `pos` equal to the size leaves an
    // empty field, which throws too.
    size_t length = field.find('\0');
    if (length == field.npos && field.size() < static_cast<size_t>(maxLen))
        throw std::out_of_range("a text field ends behind its bytes");
    return BytesToString(field);
}

bool CommonTools::IsEventMsgNull(const EventParameter* parameter) { return !parameter || !parameter->msgParameter; }

void CommonTools::Append2File(const std::string& fileNmae, const std::string& desc) {
    engine::files::Append(engine::files::SafeJoin(engine::Shared<engine::Folders>().persistent, fileNmae), desc + "\n");
}

void CommonTools::LoadImageIO(engine::Component& component, const std::string& name, const engine::Vec2& imageSize,
                              int32_t nType) {
    std::string path = engine::files::SafeJoin(engine::Shared<engine::Folders>().packaged, name);
    auto texture = engine::New<engine::Texture>(engine::ToInt(imageSize.x), engine::ToInt(imageSize.y));
    // Decoding happens before the component is looked at, so an unreadable picture throws even if
    // nothing would be shown.
    if (!texture->Decode(engine::files::ReadBytes(path))) throw engine::FileError("no picture: " + path);
    // The component's class and `nType` must agree; otherwise the component is left as it was.
    if (auto* image = dynamic_cast<engine::Image*>(&component); image && nType == 1) {
        // The sprite covers the texture's own size as it is after decoding, not the requested
        // `imageSize`.
        engine::Rect fullRect{0, 0, static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
        image->SetSprite(engine::New<engine::Sprite>(texture, fullRect, engine::Vec2()));
    } else if (auto* raw = dynamic_cast<engine::RawImage*>(&component); raw && nType == 0) {
        raw->SetTexture(texture);
        raw->SetEnabled(true);
    }
}

int32_t CommonTools::GetVersionCode() {
    using Object = engine::Ptr<engine::HostObject>;
    Object activity = engine::Shared<engine::Host>().Activity();
    // Without an activity there is nothing to ask, so this fails before the first call into the
    // host.
    if (!activity) throw engine::HostError("no host application");
    auto context = engine::FromValue<Object>(activity->Call("getApplicationContext"));
    auto packages = engine::FromValue<Object>(context->Call("getPackageManager"));
    // These are the arguments of Android's getPackageInfo: the package's name and its flags, where
    // 0 asks for no optional details.
    engine::Value arguments[] = {context->Call("getPackageName"), 0};
    return engine::FromValue<int32_t>(
        engine::FromValue<Object>(packages->Call("getPackageInfo", arguments))->Get("versionCode"));
}

// --- Pointer over the UI

bool CommonTools::CheckGuiRaycastObjects() {
    const auto& input = engine::Shared<engine::Input>();
    // As soon as there is a touch, the first one alone decides and the mouse is ignored. A mobile
    // device without a touch gives false, whatever the mouse position says.
    if (!input.Touches().empty()) return input.FingerOverUi(input.Touches().front().finger);
    return !engine::Shared<engine::Device>().IsMobile() && input.MouseOverUi();
}

bool CommonTools::IsPointerOverUIObject() { return engine::Shared<engine::Input>().MouseOverUi(); }

}  // namespace QEND

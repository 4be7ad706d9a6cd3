// Helpers that nearly every subsystem calls: units of the server, the ground's height, look-ups in an object's tree,
// and showing, hiding and layering whole trees.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/object/SceneObject.h"
#include "engine/render/Material.h"
#include "engine/ui/Text.h"

namespace QEND {

class EventParameter;

class CommonTools {
public:
    using SceneObject = engine::SceneObject;
    using Transform = engine::Transform;

    static void Describe(engine::Type<CommonTools>& type);

    static constexpr float scaleRatio = 0.001f;  // client units per server unit
    static constexpr const char* CONFIG_DIR = "Data/";

    // The server's x and y are our x and z; heights are not sent. Its directions are in thousandths of a radian.
    static engine::Vec3 ServerPosToClient(int32_t posX, int32_t posY);
    static engine::Vec3 ServerDirToClient(int32_t dir);
    static float ServerValueToClient(float value) { return scaleRatio * value; }

    // The height of the ground at x and z, whatever lies above it. None where there is no ground, for which the other
    // two give 0.
    static std::optional<float> FindTerrainHeight(const engine::Vec2& xz);
    static float GetTerrainHeight(const engine::Vec2& xz) { return FindTerrainHeight(xz).value_or(0); }
    static float GetTerrainHeight(const engine::Vec3& position) {
        return GetTerrainHeight(engine::Vec2{position.x, position.z});
    }

    // The first descendant of that name, depth first; inactive ones count.
    static Transform* DeepFindChild(const Transform& transform, const std::string& name);
    static Transform* FindChild(const Transform& transform, const std::string& name);
    static Transform* FindComponentInParentDeepSearch(const Transform& transform, const std::string& name);
    // On the descendant at a path of names.
    template <class T>
    static T* FindComponent(const Transform& transform, const std::string& name) {
        return static_cast<T*>(FindComponent(transform, name, engine::TypeOf<T>()));
    }
    // On the first object of that name that has one: the transform's own, then its active descendants.
    template <class T>
    static T* FindComponentDeepSearch(const Transform& transform, const std::string& name) {
        return static_cast<T*>(FindComponentDeepSearch(transform, name, engine::TypeOf<T>()));
    }
    template <class T>
    static T* GetARequiredComponent(SceneObject* object) {
        return object ? object->GetOrAddComponent<T>() : nullptr;
    }
    static engine::Component* FindComponent(const Transform& transform, const std::string& name,
                                            const engine::TypeInfo& type);
    static engine::Component* FindComponentDeepSearch(const Transform& transform, const std::string& name,
                                                      const engine::TypeInfo& type);
    static engine::Component* GetARequiredComponent(SceneObject* object, const engine::TypeInfo& type);

    // Into the middle of its parent, or of the scene, at its own rotation.
    static void PutBelow(SceneObject& child, SceneObject* parent);
    // The place, rotation and scale of the parent.
    static void ResetTransform(Transform& transform);
    static void CleanUpChild(Transform& parent);
    static void HideChild(Transform& parent);

    // Hidden things lie far behind their place and go on working there.
    static void SetRenderActive(Transform& transform, bool flag);
    static void SetSubRenderActive(Transform& transform, bool flag);  // also fades its canvas group
    static bool IsRenderActive(const Transform& transform);
    static void SetlayerUI(const Transform& transform, bool v);
    static bool IsUIActive(const Transform& transform);

    static void MoveFromTo(Transform& transform, const engine::Vec3& from, const engine::Vec3& to, float time);

    // The object and everything below it.
    static void SetLayer(SceneObject* object, int32_t layer);
    // Only the objects of the tree whose name is in `nodes`. Effects (their names hold "Effect_") go to the effect
    // layer instead.
    static void SetLayer(SceneObject* object, int32_t layer, const std::vector<std::string>& nodes);

    // The parts of a model that cast shadows go to the main player's layer.
    static void SetMainLayer(SceneObject* object, int32_t modelID);

    static std::string StringToBytes(const std::string& text) { return text; }
    // The text before the first zero byte.
    static std::string BytesToString(std::string_view bytes);
    // The same for a field of at most `maxLen` bytes within others. Fails when the bytes end before the field does.
    static std::string BytesToString2(std::string_view bytes, int32_t pos, int32_t maxLen);
    template <class Items, class Action>
    static void ApplyAllItem(const Items& items, const Action& action) {
        for (const auto& item : items) action(item);
    }
    static bool IsEventMsgNull(const EventParameter* parameter);
    static void SetText(engine::Text& label, const std::string& text) { label.SetText(text); }

    // Adds a line to a file of the persistent folder. Fails for a name that leads out of it.
    static void Append2File(const std::string& fileNmae, const std::string& desc);

    // A copy of the template at `path`, active and in the middle of its parent or of the scene; none when there is
    // none.
    static SceneObject* AddSubChild(SceneObject* parent, const std::string& path);
    static engine::Ptr<engine::Material> LoadMaterial(const std::string& path);
    // A template, a material or a sound.
    template <class T>
    static engine::Ptr<T> LoadResouce(const std::string& path) {
        return LoadResouce(path, engine::TypeOf<T>()).template As<T>();
    }
    static engine::Ptr<engine::Asset> LoadResouce(const std::string& path, const engine::TypeInfo& type);

    // Shows a picture of the packaged folder: in an image for 1, in a raw image for 0. Fails when it cannot be read.
    static void LoadImageIO(engine::Component& component, const std::string& name, const engine::Vec2& imageSize,
                            int32_t nType);

    // The picture that MainPanelMgr keeps under this name, when the settings ask for such backdrops.
    static void SetLoadImage(engine::Component& component, const std::string& name, int32_t nType);

    // Of the installed package, as the phone counts its versions. Fails without a host application.
    static int32_t GetVersionCode();

    // Whether the pointer, on a phone the first finger, is over the UI.
    static bool CheckGuiRaycastObjects();
    static bool IsPointerOverUIObject();
};

}  // namespace QEND

// Helpers that nearly every subsystem calls: they convert the server's units, find the ground's height, search an
// object's tree, and show, hide and layer whole trees.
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

    // Converts a position of the server: its x and y are x and z here, and the height is 0.
    static engine::Vec3 ServerPosToClient(int32_t posX, int32_t posY);
    // Converts a direction of the server, in thousandths of a radian, to angles in degrees.
    static engine::Vec3 ServerDirToClient(int32_t dir);
    // Converts a length of the server, in thousandths of a unit.
    static float ServerValueToClient(float value) { return scaleRatio * value; }

    // Returns the height of the ground at x and z, whatever lies above it; nothing where there is no ground.
    static std::optional<float> FindTerrainHeight(const engine::Vec2& xz);
    // Returns the height of the ground at x and z, whatever lies above it; 0 where there is no ground.
    static float GetTerrainHeight(const engine::Vec2& xz) { return FindTerrainHeight(xz).value_or(0); }
    static float GetTerrainHeight(const engine::Vec3& position) {
        return GetTerrainHeight(engine::Vec2{position.x, position.z});
    }

    // Returns the first descendant with this name, depth first, inactive ones included; null if there is none.
    static Transform* DeepFindChild(const Transform& transform, const std::string& name);
    static Transform* FindChild(const Transform& transform, const std::string& name);
    // Returns the nearest object above with this name; null if there is none.
    static Transform* FindComponentInParentDeepSearch(const Transform& transform, const std::string& name);
    // Returns the component on the descendant at a path of names, such as "Panel/Title"; null if there is none.
    template <class T>
    static T* FindComponent(const Transform& transform, const std::string& name) {
        return static_cast<T*>(FindComponent(transform, name, engine::TypeOf<T>()));
    }
    // Returns the component of the first object with this name that has one: the transform's own object or an active
    // descendant. Null if there is none.
    template <class T>
    static T* FindComponentDeepSearch(const Transform& transform, const std::string& name) {
        return static_cast<T*>(FindComponentDeepSearch(transform, name, engine::TypeOf<T>()));
    }
    // Returns the object's component of this type, and adds one if it has none. Null if the object is null.
    template <class T>
    static T* GetARequiredComponent(SceneObject* object) {
        return object ? object->GetOrAddComponent<T>() : nullptr;
    }
    // Returns the component of this type on the descendant at a path of names; null if there is none.
    static engine::Component* FindComponent(const Transform& transform, const std::string& name,
                                            const engine::TypeInfo& type);
    // Returns the component of this type on the first object with this name that has one: the transform's own object or
    // an active descendant. Null if there is none.
    static engine::Component* FindComponentDeepSearch(const Transform& transform, const std::string& name,
                                                      const engine::TypeInfo& type);
    // Returns the object's component of this type, and adds one if it has none. Null if the object is null.
    static engine::Component* GetARequiredComponent(SceneObject* object, const engine::TypeInfo& type);

    // Puts `child` into the middle of `parent`, or of the scene if that is null. The child keeps its rotation in the
    // world, and its local scale becomes 1.
    static void AttachAtOrigin(SceneObject& child, SceneObject* parent);
    // Sets position, rotation and scale to those of the parent.
    static void ResetTransform(Transform& transform);
    // Destroys all children.
    static void CleanUpChild(Transform& parent);
    // Deactivates all children.
    static void HideChild(Transform& parent);

    // Shows or hides an object that stays active: a hidden one is moved far back (its local z becomes -100000).
    static void SetRenderActive(Transform& transform, bool flag);
    // Does the same as SetRenderActive, and sets the alpha of the object's canvas group to 1 or 0.
    static void SetSubRenderActive(Transform& transform, bool flag);
    // Returns false while the object is hidden by SetRenderActive.
    static bool IsRenderActive(const Transform& transform);
    // Puts the object and everything below it on the layer "UI" or, for false, "outui".
    static void SetlayerUI(const Transform& transform, bool v);
    // Returns whether the object's layer is another one than "outui".
    static bool IsUIActive(const Transform& transform);

    // Puts the object at `from`, and moves it to `to` in so many seconds.
    static void MoveFromTo(Transform& transform, const engine::Vec3& from, const engine::Vec3& to, float time);

    // Sets the layer of the object and of everything below it.
    static void SetLayer(SceneObject* object, int32_t layer);
    // Sets the layer of those objects in the tree whose name is in `nodes`. Effects (their names contain "Effect_") get
    // the layer "effect" instead.
    static void SetLayer(SceneObject* object, int32_t layer, const std::vector<std::string>& nodes);

    // Puts those parts of the object on the layer "mainplayer" that cast shadows, as the model's row says.
    static void SetMainLayer(SceneObject* object, int32_t modelID);

    static std::string StringToBytes(const std::string& text) { return text; }
    // Returns the text before the first zero byte.
    static std::string BytesToString(std::string_view bytes);
    // Returns the text of a field that begins at `pos` and has at most `maxLen` bytes, up to its first zero byte. Fails
    // when the bytes end before the field does.
    static std::string BytesToString2(std::string_view bytes, int32_t pos, int32_t maxLen);
    template <class Items, class Action>
    static void ApplyAllItem(const Items& items, const Action& action) {
        for (const auto& item : items) action(item);
    }
    // Returns whether there is no parameter, or none with a record of the server.
    static bool IsEventMsgNull(const EventParameter* parameter);
    static void SetText(engine::Text& label, const std::string& text) { label.SetText(text); }

    // Appends a line to a file of the persistent folder. Fails for a name that leads out of this folder.
    static void Append2File(const std::string& fileNmae, const std::string& desc);

    // Creates a copy of the template at `path` in the middle of `parent`, or of the scene if that is null. Returns null
    // if there is no such template.
    static SceneObject* AddSubChild(SceneObject* parent, const std::string& path);
    static engine::Ptr<engine::Material> LoadMaterial(const std::string& path);
    // Loads a template, a material or a sound.
    template <class T>
    static engine::Ptr<T> LoadResouce(const std::string& path) {
        return LoadResouce(path, engine::TypeOf<T>()).template As<T>();
    }
    static engine::Ptr<engine::Asset> LoadResouce(const std::string& path, const engine::TypeInfo& type);

    // Shows a picture file of the packaged folder: `nType` is 1 for an image, 0 for a raw image. Fails when the file
    // can't be read.
    static void LoadImageIO(engine::Component& component, const std::string& name, const engine::Vec2& imageSize,
                            int32_t nType);

    // Shows the picture that MainPanelMgr keeps under this name in a raw image. Does nothing unless the setting
    // "IS_USERBGCONFIG" is on.
    static void SetLoadImage(engine::Component& component, const std::string& name, int32_t nType);

    // Returns the installed package's version code. Fails without a host application.
    static int32_t GetVersionCode();

    // Returns whether the first finger is over the UI or, without a touch on a desktop, the mouse.
    static bool CheckGuiRaycastObjects();
    // Returns whether the mouse is over the UI.
    static bool IsPointerOverUIObject();
};

}  // namespace QEND

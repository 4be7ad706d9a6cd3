// For scripts: copies templates, finds scene objects by name, reads texts and points from bytes, and draws lots.
#pragma once

#include <string>
#include <string_view>

#include "engine/object/SceneObject.h"
#include "engine/scene/Template.h"
#include "engine/type/Callback.h"

namespace QEND {

class sgUtils {
public:
    static void Describe(engine::Type<sgUtils>& type);

    // Returns the template below "Prefabs/"; null when it is missing.
    static engine::Ptr<engine::Template> LoadPrefab(const std::string& prefabName);
    // Returns a copy of a template. Fails when there is none.
    static engine::SceneObject* GetInstance(const std::string& prefabName);
    // Puts a copy of the template below "Prefabs/" at the parent's place. Fails when there is none.
    static void CreatePrefabAndAttachParent(engine::SceneObject* parent, const std::string& prefabPath);

    // Returns the active object of that name, else a new one, for which `callback` is called.
    static engine::SceneObject* GetOrCreate(const std::string& goName,
                                            const engine::Callback<void(engine::SceneObject*)>& callback = nullptr);
    // Returns the bytes as text, without the zero bytes at both ends.
    static std::string BytesToString(std::string_view bytes);
    // Returns the point of a text such as "(1.5, 2, -3)"; the origin unless there are three parts. Fails when a part is
    // no number.
    static engine::Vec3 StringToVector3(std::string_view coordinate);
    // Returns true in one of `oneIn` cases on average; always for 1.
    static bool RandomMatch(int32_t oneIn);
};

}  // namespace QEND

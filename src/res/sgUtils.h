// For scripts: copies of templates, scene objects by name, texts and points from bytes, and a chance of one in many.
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

    // The template below "Prefabs/", none when it is missing.
    static engine::Ptr<engine::Template> LoadPrefab(const std::string& prefabName);
    // Copies of templates; both fail when there is none. The second stands in its parent's place.
    static engine::SceneObject* GetInstance(const std::string& prefabName);
    static void CreatePrefabAndAttachParent(engine::SceneObject* parent, const std::string& prefabPath);

    // The active object of that name, else a new one, which the callback hears of first.
    static engine::SceneObject* GetOrCreate(const std::string& goName,
                                            const engine::Callback<void(engine::SceneObject*)>& callback = nullptr);
    // Drops the zero bytes at both ends.
    static std::string BytesToString(std::string_view bytes);
    // Of "(1.5, 2, -3)"; zero unless there are three parts. Fails when one is no number.
    static engine::Vec3 StringToVector3(std::string_view coordinate);
    // True once in `proba` times; always for 1.
    static bool RandomMatch(int32_t proba);
};

}  // namespace QEND

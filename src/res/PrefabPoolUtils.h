// Puts objects below others without a pose of their own.
#pragma once

#include "core/CommonTools.h"

namespace QEND {

class PrefabPoolUtils {
public:
    static void Describe(engine::Type<PrefabPoolUtils>& type) {
        type.Statics<&PrefabPoolUtils::AddChild, &PrefabPoolUtils::ResetTransform>();
    }

    // The child also takes the parent's layer. Without a parent it goes to the root of the scene.
    static void AddChild(engine::SceneObject* parent, engine::SceneObject& child) {
        CommonTools::PutBelow(child, parent);
        ResetTransform(child.GetTransform());
        if (parent) child.SetLayer(parent->Layer());
    }

    static void ResetTransform(engine::Transform& t) { CommonTools::ResetTransform(t); }
};

}  // namespace QEND

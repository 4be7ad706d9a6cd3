// Puts objects below others, at the place and with the rotation of these.
#pragma once

#include "core/CommonTools.h"

namespace QEND {

class PrefabPoolUtils {
public:
    static void Describe(engine::Type<PrefabPoolUtils>& type) {
        type.Statics<&PrefabPoolUtils::AddChild, &PrefabPoolUtils::ResetTransform>();
    }

    // Puts the child below the parent, and on its layer. Without a parent it goes to the root of the scene.
    static void AddChild(engine::SceneObject* parent, engine::SceneObject& child) {
        CommonTools::AttachAtOrigin(child, parent);
        ResetTransform(child.GetTransform());
        if (parent) child.SetLayer(parent->Layer());
    }

    static void ResetTransform(engine::Transform& t) { CommonTools::ResetTransform(t); }
};

}  // namespace QEND

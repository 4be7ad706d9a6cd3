// Copies a template into a panel when the panel is made, so that several panels can share it.
#pragma once

#include <string>
#include <vector>

#include "engine/ui/RectTransform.h"

namespace QEND {

class PrefabLoader : public engine::Component {
public:
    static void Describe(engine::Type<PrefabLoader>& type);

    std::string m_Path;
    int32_t order = 0;  // above 0: the sorting order for the copy's UISortingOrder
    engine::Ref<engine::SceneObject> LoadedObject;
    // The scale of the copy if it has a child with one of these names.
    float width = 0, height = 0;
    std::vector<std::string> childName{"kuang", "anniu_liuguang"};
    engine::Ref<engine::RectTransform> m_rectTrans;

    void OnCreated() override;
};

}  // namespace QEND

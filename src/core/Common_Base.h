// The base of components with which scripts search for others on and below their object. The functions are explained in
// CommonTools.
#pragma once

#include "core/BaseUITransformShow.h"
#include "core/CommonTools.h"

namespace engine {
class Canvas;
}

namespace QEND {

class Common_Base : public BaseUITransformShow {
public:
    static void Describe(engine::Type<Common_Base>& type);

    // Returns the nearest canvas, on the object itself or above it.
    static engine::Canvas* FindPanel(engine::Transform* t);
    engine::Component* FindComponent(const engine::TypeInfo& type, const std::string& name) const {
        return CommonTools::FindComponent(GetTransform(), name, type);
    }
    engine::Component* FindComponentDeepSearch(const engine::TypeInfo& type, const std::string& name) const {
        return CommonTools::FindComponentDeepSearch(GetTransform(), name, type);
    }
    engine::Component* GetARequiredComponent(const engine::TypeInfo& type, engine::SceneObject* object) const {
        return CommonTools::GetARequiredComponent(object, type);
    }
};

}  // namespace QEND

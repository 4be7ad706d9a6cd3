// Shows new copies of its children each time it is enabled, for effects that can't be played twice.
#pragma once

#include <vector>

#include "engine/object/NotReusable.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class NoUsePool : public engine::Component, public engine::NotReusable {
public:
    static void Describe(engine::Type<NoUsePool>& type) { type.Base<engine::Component>(); }

    void OnCreated() override;
    void OnEnabled() override;

private:
    std::vector<engine::Ref<engine::SceneObject>> tranOld;  // the children, inactive
    std::vector<engine::Ref<engine::SceneObject>> tranNew;  // the copies that are shown now
};

}  // namespace QEND

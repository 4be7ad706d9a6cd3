// Components that put copies of templates below their object: ObjectInstance makes one, RandBGImpl several, of which it
// shows one by chance.
#pragma once

#include <string>
#include <vector>

#include "engine/object/LazyComponent.h"
#include "engine/scene/Template.h"

namespace QEND {

class ObjectInstance : public engine::LazyComponent<engine::Component> {
public:
    static void Describe(engine::Type<ObjectInstance>& type);

    std::string m_Path;  // if it is empty or not found, m_Object is copied
    engine::Ptr<engine::Template> m_Object;
    engine::Vec3 m_Position, m_Scale{1, 1, 1};
    bool m_ClearChild = false;  // destroys the children of the object first

    engine::SceneObject* Instance() {
        EnsureInitialized();
        return m_Instance.Get();
    }
    void OnInitialized() override;

private:
    engine::Ref<engine::SceneObject> m_Instance;
};

// Shows another background each time that it is enabled, by chance.
class RandBGImpl : public engine::Component {
public:
    static void Describe(engine::Type<RandBGImpl>& type);

    std::vector<std::string> strRandBgResources;

    void OnCreated() override;
    void OnEnabled() override;

private:
    std::vector<engine::Ref<engine::SceneObject>> m_bgs;
};

}  // namespace QEND

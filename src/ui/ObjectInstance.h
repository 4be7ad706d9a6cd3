// Puts copies of templates below itself: one (ObjectInstance), or one of several by chance (RandBGImpl).
#pragma once

#include <string>
#include <vector>

#include "engine/object/MadeWhenTold.h"
#include "engine/scene/Template.h"

namespace QEND {

class ObjectInstance : public engine::MadeWhenTold<engine::Component> {
public:
    static void Describe(engine::Type<ObjectInstance>& type);

    std::string m_Path;  // without one, m_Object
    engine::Ptr<engine::Template> m_Object;
    engine::Vec3 m_Position, m_Scale{1, 1, 1};
    bool m_ClearChild = false;  // what was here goes first

    engine::SceneObject* Instance() {
        Make();
        return m_Instance.Get();
    }
    void OnMade() override;

private:
    engine::Ref<engine::SceneObject> m_Instance;
};

// Another background each time it comes up.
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

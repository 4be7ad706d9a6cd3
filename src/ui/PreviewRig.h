// Live pictures of people and mounts in panels: the player as he is dressed, somebody whom he inspects or talks to, his
// mount, his team. Each has one rig, far from the world and from the others, with a camera that draws into a texture.
// Scripts show and hide the rig, images of panels turn the model in it. A hidden rig draws nothing.
#pragma once

#include "engine/object/Component.h"
#include "ui/ShownModel.h"

namespace QEND {

// The base of all rigs. T has the path of the template (PrefabPath) and the position of the rig (rigPosition), and says
// whether the rig stays from scene to scene (survivesSceneLoads) and whether the model is turned back when the rig is
// shown again (resetsRotation).
template <class T>
class PreviewRig : public engine::Component {
public:
    static engine::Ref<T>& CurModeShow() { return engine::Shared<RigState>().rig; }
    // Returns the path of the template for the next rig that is made.
    static std::string GetPrefabPath() { return engine::Shared<RigState>().path; }
    static void SetPrefabPath(const std::string& path) { engine::Shared<RigState>().path = path; }

    // Shows the rig, and makes it first if need be. Returns null without a template.
    static T* ShowRig() {
        auto& rig = CurModeShow();
        if (!rig) {
            engine::SceneObject* object = ShownModel::MakeFromTemplate(GetPrefabPath());
            rig = object ? object->GetComponent<T>() : nullptr;
            if (!rig) return nullptr;
            object->GetTransform().SetPosition(T::rigPosition);
            object->GetTransform().SetLocalScale({1, 1, 1});
            if (T::survivesSceneLoads) object->SurviveSceneLoads();
            if (rig->ModelParent) engine::Shared<RigState>().startRotation = rig->ModelParent->Rotation();
        }
        if (T::resetsRotation && !rig->Owner().ActiveSelf() && rig->ModelParent)
            rig->ModelParent->SetRotation(engine::Shared<RigState>().startRotation);
        rig->Owner().SetActive(true);
        return &*rig;
    }
    static void HideRig() {
        if (auto& rig = CurModeShow()) rig->Owner().SetActive(false);
    }
    static T* FindVisibleRig() {
        auto& rig = CurModeShow();
        return rig && rig->Owner().ActiveInHierarchy() ? &*rig : nullptr;
    }
    // Turns the model about its own axes, by angles in degrees.
    static void Rotate(const engine::Vec3& angles) {
        const T* rig = FindVisibleRig();
        if (rig && rig->ModelParent)
            rig->ModelParent->SetLocalRotation(rig->ModelParent->LocalRotation() * engine::FromEuler(angles));
    }

    engine::Ref<engine::Transform> ModelParent;  // the turntable on which the model stands

private:
    struct RigState {
        std::string path = T::PrefabPath;
        engine::Ref<T> rig;
        engine::Quat startRotation;  // ModelParent's rotation in the template
    };
};

}  // namespace QEND

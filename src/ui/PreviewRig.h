// Live pictures of people and mounts in panels: the player as he is dressed, somebody he inspects, whom he talks to,
// his mount, his team. Each has one rig, far from the world and from the others, with a camera that draws into a
// texture; scripts show and hide it, images of panels turn what stands there. A hidden rig draws nothing.
#pragma once

#include "engine/object/Component.h"
#include "ui/ShownModel.h"

namespace QEND {

// What the rigs have in common. T names its template (PrefabPath), its place, whether it stays from scene to scene, and
// whether it forgets how it was turned when it was hidden.
template <class T>
class PreviewRig : public engine::Component {
public:
    static engine::Ref<T>& CurModeShow() { return engine::Shared<Current>().rig; }
    // The next rig is made from it.
    static std::string GetPrefabPath() { return engine::Shared<Current>().path; }
    static void SetPrefabPath(const std::string& path) { engine::Shared<Current>().path = path; }

    // Shows the rig, which is made if need be, and turned back if `turnsBack`; none without a template.
    static T* ShowRig() {
        auto& rig = CurModeShow();
        if (!rig) {
            engine::SceneObject* made = ShownModel::MakeFrom(GetPrefabPath());
            rig = made ? made->GetComponent<T>() : nullptr;
            if (!rig) return nullptr;
            made->GetTransform().SetPosition(T::place);
            made->GetTransform().SetLocalScale({1, 1, 1});
            if (T::stays) made->SurviveSceneLoads();
            if (rig->ModelParent) engine::Shared<Current>().turn = rig->ModelParent->Rotation();
        }
        if (T::turnsBack && !rig->Owner().ActiveSelf() && rig->ModelParent)
            rig->ModelParent->SetRotation(engine::Shared<Current>().turn);
        rig->Owner().SetActive(true);
        return &*rig;
    }
    static void HideRig() {
        if (auto& rig = CurModeShow()) rig->Owner().SetActive(false);
    }
    static T* Shown() {
        auto& rig = CurModeShow();
        return rig && rig->Owner().ActiveInHierarchy() ? &*rig : nullptr;
    }
    // By angles about its own axes.
    static void Rotate(const engine::Vec3& angles) {
        const T* rig = Shown();
        if (rig && rig->ModelParent)
            rig->ModelParent->SetLocalRotation(rig->ModelParent->LocalRotation() * engine::FromEuler(angles));
    }

    engine::Ref<engine::Transform> ModelParent;  // the turntable

private:
    struct Current {
        std::string path = T::PrefabPath;
        engine::Ref<T> rig;
        engine::Quat turn;  // as the template has it
    };
};

}  // namespace QEND

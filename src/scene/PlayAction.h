// A small film in the world: an animator moves what belongs to it, and the events of its clip call this for all the
// rest. Whoever makes or shows its object plays it.
#pragma once

#include "core/Common_Base.h"
#include "engine/animation/Animator.h"
#include "engine/math/Vector.h"

namespace engine {
class Camera;
class Template;
}  // namespace engine

namespace QEND {

class PlayAction : public Common_Base {
public:
    static void Describe(engine::Type<PlayAction>& type);

    // What an event needs to know, under the name that it gives.
    class PA_Param : public engine::Record {
    public:
        static void Describe(engine::Type<PA_Param>& type);

        std::string ParamName, Desp;
        std::vector<engine::Ref<engine::SceneObject>> ObjectList;
        std::vector<float> FloatList;
        std::vector<std::string> StringList;
        std::vector<int32_t> IntList;
        std::vector<engine::Color> ColorList;

        // Nothing, 0 or white behind the end of the list.
        engine::SceneObject* GetGameObject(int32_t index) const;
        float GetFloat(int32_t index) const;
        std::string GetString(int32_t index) const;
        int32_t GetInt(int32_t index) const;
        engine::Color GetColor(int32_t index) const;
    };

    bool IsNeedShowFlimScreen = true;  // pauses and ends like the two below
    bool IsNeedMovieEndEvent = true;   // its object goes when the clip is over
    bool IsNeedPauseGame = true;       // the fight stands still meanwhile
    std::vector<engine::Ptr<PA_Param>> ParamList;

    engine::Ptr<PA_Param> FindParam(const std::string& name) const;
    // The camera of the object at this place, or the main camera.
    engine::Camera* GetCameraFromParam(const PA_Param& param, int32_t index) const;

    // --- For events

    void MovieEnd() { Owner().SetActive(false); }
    // Second object: whose camera, else the main one. Second number: how hard, else 1.
    void CameraShake(const std::string& param);
    void SetMainCameraFollowPlayer(int32_t follows);
    // A copy of the template, or of the first object, beside the film.
    void PlayAnimationWithPath(const std::string& path);
    void PlayAnimation(const std::string& param);
    void Replay();
    void Pause(float seconds);
    void Resume();

    void OnFirstFrame() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void PlayAnimationInPrefab(const engine::SceneObject* source);

    engine::Ref<engine::Animator> m_animator;
    bool needPauseGame = false;
};

}  // namespace QEND

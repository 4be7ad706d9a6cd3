// A small film in the world: an animator moves what belongs to it, and the events of its clip call this for all the
// rest. Whoever makes or shows its object plays it.
#pragma once

#include "core/Common_Base.h"
#include "engine/animation/Animator.h"
#include "engine/math/Vector.h"

namespace engine {
class Camera;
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

    // Below a TriggerRoot that says so the next wave of monsters comes then, once.
    void MovieEnd();
    // Second object: whose camera, else the main one. Second number: how hard, else 1.
    void CameraShake(const std::string& param);
    void SetMainCameraFollowPlayer(int32_t follows);
    // A copy of the template, or of the first object, beside the film.
    void PlayAnimationWithPath(const std::string& path);
    void PlayAnimation(const std::string& param);
    void Replay();
    // After a time between the first two numbers.
    void RandomDelayReplay(const std::string& param);
    void Pause(float seconds);
    void Resume();
    // Of the game's time, until the film is over.
    void SetPlayingSpeed(float speed);
    // All its objects play the clip that the first text names; "WithRoot": whoever stands below the first object.
    void ActorPlay(const std::string& param);
    void ActorPlayWithRoot(const std::string& param);
    // They turn first, each by an angle of its own between the first two numbers; "WithRoot" only turns.
    void RandomFaceActorPlay(const std::string& param);
    void RandomFaceActorPlayWithRoot(const std::string& param);
    // Of the first object, as its parent has it.
    void ResetRotation(const std::string& param);

    void OnFirstFrame() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void PlayAnimationInPrefab(const engine::SceneObject* source);

    engine::Ref<engine::Animator> m_animator;
    bool needPauseGame = false;
    bool m_setsSpeed = false;
    int32_t m_triggerNextWaveTimes = 0;
};

// What a film belongs to.
class TriggerRoot : public engine::Component {
public:
    static void Describe(engine::Type<TriggerRoot>& type);

    std::string prefabPath;
    bool isTriggerNextWave = false;  // when the film is over

    // For events that need nothing.
    void showFilm() {}
    void hideFilm() {}
};

}  // namespace QEND

// A small film in the world: an animator moves what belongs to it, and the events of its clip call this for all the
// rest. Whoever makes or shows its object plays it.
#pragma once

#include <optional>
#include <unordered_set>

#include "core/Common_Base.h"
#include "core/GameEvent.h"
#include "engine/animation/Animator.h"
#include "fx/FadeEffect.h"
#include "scene/ActionWrap.h"
#include "scene/SkipTheAnimation.h"

namespace engine {
class Camera;
}  // namespace engine

namespace QEND {

class ActorAnimation;
class CameraFollow;

// What an operation of a film is for: a note for authoring tools.
struct ParamFunction : engine::Record {
    static void Describe(engine::Type<ParamFunction>& type) { type.States<&ParamFunction::Desp>(); }
    std::string Desp;
};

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

    bool IsNeedShowFlimScreen = true;     // pauses and ends like the two below
    bool IsNeedMovieEndEvent = true;      // its object goes when the clip is over
    bool IsNeedPauseGame = true;          // the fight stands still meanwhile
    bool IsOverrideTextSkipping = false;  // the button to skip it stands at OffsetTextSkipping
    engine::Vec3 OffsetTextSkipping;
    int32_t DefaultLayer = 0;                            // for authors
    std::vector<engine::Ref<ActionWrap>> m_playerWraps;  // the same

    // Who holds the models, and the events that have them play the clip that is named.
    engine::Ref<ActionWrap> m_Player1ActionWrap;
    engine::Ref<ActionWrap> m_Player2ActionWrap;
    engine::Ref<ActionWrap> m_Player3;
    engine::Ref<ActionWrap> m_Monster1ActionWrap;
    engine::Ref<ActionWrap> m_Monster2;
    engine::Ref<ActionWrap> m_Monster3;
    engine::Ref<ActionWrap> m_Monster4;
    engine::Ref<ActionWrap> m_Monster5;
    engine::Ref<ActionWrap> m_Monster6;
    engine::Ref<ActionWrap> m_Monster7;
    engine::Ref<ActionWrap> m_Monster8;
    engine::Ref<ActionWrap> m_Monster9;
    engine::Ref<ActionWrap> m_Monster10;
    void player1Action(const std::string& clip) { Play(m_Player1ActionWrap, clip); }
    void player2Action(const std::string& clip) { Play(m_Player2ActionWrap, clip); }
    void player3Action(const std::string& clip) { Play(m_Player3, clip); }
    void Monster1Action(const std::string& clip) { Play(m_Monster1ActionWrap, clip); }
    void Monster2Action(const std::string& clip) { Play(m_Monster2, clip); }
    void Monster3Action(const std::string& clip) { Play(m_Monster3, clip); }
    void Monster4Action(const std::string& clip) { Play(m_Monster4, clip); }
    void Monster5Action(const std::string& clip) { Play(m_Monster5, clip); }
    void Monster6Action(const std::string& clip) { Play(m_Monster6, clip); }
    void Monster7Action(const std::string& clip) { Play(m_Monster7, clip); }
    void Monster8Action(const std::string& clip) { Play(m_Monster8, clip); }
    void Monster9Action(const std::string& clip) { Play(m_Monster9, clip); }
    void Monster10Action(const std::string& clip) { Play(m_Monster10, clip); }
    // Events that name no clip.
    void player1_stand() { Play(m_Player1ActionWrap, "stand"); }
    void player1_run() { Play(m_Player1ActionWrap, "run"); }
    void player1_die() { Play(m_Player1ActionWrap, "die001"); }
    void player1_Attack001() { Attack(m_Player1ActionWrap); }
    void player2_stand() { Play(m_Player2ActionWrap, "stand"); }
    void Player2_run() { Play(m_Player2ActionWrap, "run"); }
    void Player2_die() { Play(m_Player2ActionWrap, "die001"); }
    void Player2_Attack001() { Attack(m_Player2ActionWrap); }
    void Monster1_stand() { Play(m_Monster1ActionWrap, "stand"); }
    void Monster1_run() { Play(m_Monster1ActionWrap, "run"); }
    void Monster1_die() { Play(m_Monster1ActionWrap, "die001"); }
    void Monster1_Attack001() { Attack(m_Monster1ActionWrap); }

    std::vector<engine::Ptr<PA_Param>> ParamList;

    engine::Ptr<PA_Param> FindParam(const std::string& name) const;
    // The camera of the object at this place, or the main camera.
    engine::Camera* GetCameraFromParam(const PA_Param& param, int32_t index) const;

    // --- For events

    // Below a TriggerRoot that says so the next wave of monsters comes then, once.
    void MovieEnd();
    // Second object: whose camera, else the main one. Second number: how hard, else 1.
    void CameraShake(const std::string& param);
    // Until the film is over.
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
    // Colours the picture of the camera of the first object, else of the main one: the first colour, within the first
    // number of seconds; "In" is as it is and "Out" black. The film's end takes the colours back.
    void TweenColor(const std::string& param);
    void FadeIn(float seconds);
    void FadeOut(float seconds);
    void FadeInToGivenCamera(const std::string& param);
    void FadeOutToGivenCamera(const std::string& param);
    // Turns the first object to the boss within the first number of seconds; then it keeps its eyes on him.
    void TurnToBoss(const std::string& param);
    void StopTurnToBoss() { StopTask(m_turning); }
    void SetBoss(engine::SceneObject* object) { boss = object; }
    // The one set, else that of the stage.
    engine::SceneObject* GetBoss() const;
    // He holds the pose that he has, until 0 or the film's end lets him go on.
    void StopBossAnimation(int32_t stops);
    // What can be passed through turns blue.
    void AEffect();
    // In a fight, and unless it was skipped: the film waits while the player talks to this one.
    void showDialog(int32_t dialogId);
    void OnDialogEnd(GameEvent ge = {}, EventParameter* parameter = nullptr);

    // For clips that call them.
    void BeginFilmEffect() {}
    void EndFilmEffect() {}
    void SetStoryBackgroundHight(int32_t) {}
    void ShowUI(bool) {}
    void HideTeamPlayers() {}
    void ShowTeamPlayers() {}
    void releasePlayers() {}

    // Takes the place of a fade that still runs.
    void TweenColorInternal(FadeEffect* effect, const engine::Color& from, const engine::Color& to, float seconds);
    engine::Task FadeScreen(FadeEffect* effect, engine::Color from, engine::Color to, float seconds);
    engine::Task TuningToObject(engine::SceneObject* object, engine::Transform* target, float seconds);
    engine::Task LookingAtObject(engine::SceneObject* object, engine::Transform* target);

    void OnFirstFrame() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    static void Play(const engine::Ref<ActionWrap>& who, const std::string& clip) {
        if (who) who->PlayAction(clip);
    }
    static void Attack(const engine::Ref<ActionWrap>& who) {
        if (who) who->PlayAttack001();
    }
    // Another film that plays and for which this is true: what two of them have taken is given back by the last one.
    template <class F>
    const PlayAction* Other(F&& has) const;
    void GiveCameraBack();
    void LetBossGoOn();
    void Halt();
    void PlayAnimationInPrefab(const engine::SceneObject* source);
    void FadeTo(engine::Camera* camera, const engine::Color& color, float seconds);
    FadeEffect::Films::iterator FindOn(FadeEffect& effect) const;
    engine::Color& ColourOn(FadeEffect& effect) const;
    engine::Task Talk(int32_t person);
    engine::Task EndWithoutClip();

    engine::Ref<engine::Animator> m_animator;
    float m_pace = 1;  // of the animator, while the film stands still
    engine::Ref<SkipTheAnimation> skiper;
    engine::Ref<engine::SceneObject> boss;
    engine::Task m_fading, m_turning;
    std::unordered_set<engine::Ref<FadeEffect>> m_faded;
    engine::Ref<CameraFollow> m_leftCamera;  // the player's, which it has sent away from him
    engine::Ref<ActorAnimation> m_heldBoss;
    bool needPauseGame = false;
    std::shared_ptr<void> m_pause;  // of the fight
    std::optional<float> m_speed;   // of the game's time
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

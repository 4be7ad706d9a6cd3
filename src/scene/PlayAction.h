// A short film in the world: an animator moves its objects, and the events in the animator's clip call the functions of
// this component. It plays when its object is made or switched on.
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

// Tells authoring tools what an operation of a film is for.
struct ParamFunction : engine::Record {
    static void Describe(engine::Type<ParamFunction>& type) { type.ScriptOnlyFields<&ParamFunction::Desp>(); }
    std::string Desp;
};

class PlayAction : public Common_Base {
public:
    static void Describe(engine::Type<PlayAction>& type);

    // The arguments of an event, which names them by their `ParamName`.
    class PA_Param : public engine::Record {
    public:
        static void Describe(engine::Type<PA_Param>& type);

        std::string ParamName, Desp;
        std::vector<engine::Ref<engine::SceneObject>> ObjectList;
        std::vector<float> FloatList;
        std::vector<std::string> StringList;
        std::vector<int32_t> IntList;
        std::vector<engine::Color> ColorList;

        // Returns null for an index that the list doesn't have; the functions below return 0, an empty text or white.
        engine::SceneObject* GetGameObject(int32_t index) const;
        float GetFloat(int32_t index) const;
        std::string GetString(int32_t index) const;
        int32_t GetInt(int32_t index) const;
        engine::Color GetColor(int32_t index) const;
    };

    bool IsNeedShowFlimScreen = true;     // the same as the two below together; there is no film screen
    bool IsNeedMovieEndEvent = true;      // the film ends with its clip, and its object is switched off
    bool IsNeedPauseGame = true;          // in fight scenes, the fight is paused during the film
    bool IsOverrideTextSkipping = false;  // the button that skips the film stands at OffsetTextSkipping
    engine::Vec3 OffsetTextSkipping;
    int32_t DefaultLayer = 0;                            // for authors
    std::vector<engine::Ref<ActionWrap>> m_playerWraps;  // for authors

    // The objects that hold the models. An event like player1Action makes its model play the clip that the event names.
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
    // Plays the clip "stand". The events below play other fixed clips.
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
    // Returns the camera on the object at this index of the list, else the main camera.
    engine::Camera* GetCameraFromParam(const PA_Param& param, int32_t index) const;

    // --- For events

    // Ends the film and switches its object off. Below a TriggerRoot with `isTriggerNextWave`, the next wave of
    // monsters begins, once.
    void MovieEnd();
    // Shakes the camera of the second object, else the main one, as hard as the second number says (else 1). Does
    // nothing when there is a first object.
    void CameraShake(const std::string& paramName);
    // With 0, the main camera stops following the player until the film is over. With any other number it follows him
    // again.
    void SetMainCameraFollowPlayer(int32_t follows);
    // Shows a copy of the template at this path beside the film; PlayAnimation, a copy of the parameter's first object.
    void PlayAnimationWithPath(const std::string& path);
    void PlayAnimation(const std::string& paramName);
    void Replay();
    // Plays the film's clip again after a random time, in seconds, between the first two numbers.
    void RandomDelayReplay(const std::string& paramName);
    void Pause(float seconds);
    void Resume();
    // Sets the speed of the game's time until the film is over; 1 is the usual one.
    void SetPlayingSpeed(float speed);
    // Makes all objects of the parameter play the clip that its first text names. ActorPlayWithRoot does so with
    // everything at or below the first object.
    void ActorPlay(const std::string& paramName);
    void ActorPlayWithRoot(const std::string& paramName);
    // Turns each object by a random angle between the first two numbers, and then does what ActorPlay does.
    // RandomFaceActorPlayWithRoot only turns everything at or below the first object.
    void RandomFaceActorPlay(const std::string& paramName);
    void RandomFaceActorPlayWithRoot(const std::string& paramName);
    // Turns the first object as its parent is turned.
    void ResetRotation(const std::string& paramName);
    // TweenColor colours the picture of the first object's camera, else of the main one, with the first colour; the
    // first number is how many seconds it takes. FadeIn takes the colour away, FadeOut makes the picture black. The end
    // of the film restores the colours.
    void TweenColor(const std::string& paramName);
    void FadeIn(float seconds);
    void FadeOut(float seconds);
    void FadeInToGivenCamera(const std::string& paramName);
    void FadeOutToGivenCamera(const std::string& paramName);
    // Turns the first object to the boss within the first number of seconds, and then keeps it turned to him.
    void TurnToBoss(const std::string& paramName);
    void StopTurnToBoss() { StopTask(m_turnTask); }
    void SetBoss(engine::SceneObject* object) { boss = object; }
    // Returns the boss that SetBoss has named, else the first boss of the map.
    engine::SceneObject* GetBoss() const;
    // Holds the boss in his present pose. 0 or the end of the film lets him go on.
    void StopBossAnimation(int32_t stops);
    // Colours everything below the object with the tag "Passable" blue.
    void AEffect();
    // Opens the dialog of this NPC, and holds the film until it is closed. Does nothing outside of fight scenes, or
    // once the film was skipped.
    void showDialog(int32_t dialogId);
    void OnDialogEnd(GameEvent ge = {}, EventParameter* parameter = nullptr);

    // Does nothing, like the functions below. Clips may call them.
    void BeginFilmEffect() {}
    void EndFilmEffect() {}
    void SetStoryBackgroundHight(int32_t) {}
    void ShowUI(bool) {}
    void HideTeamPlayers() {}
    void ShowTeamPlayers() {}
    void releasePlayers() {}

    // Changes the colour within this time. A fade that still runs ends.
    void TweenColorInternal(FadeEffect* effect, const engine::Color& from, const engine::Color& to, float seconds);
    engine::Task FadeScreen(FadeEffect* effect, engine::Color from, engine::Color to, float seconds);
    engine::Task TuningToObject(engine::SceneObject* object, engine::Transform* target, float seconds);
    engine::Task LookingAtObject(engine::SceneObject* object, engine::Transform* target);

    void OnFirstFrame() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    static void Play(const engine::Ref<ActionWrap>& wrap, const std::string& clip) {
        if (wrap) wrap->PlayAction(clip);
    }
    static void Attack(const engine::Ref<ActionWrap>& wrap) {
        if (wrap) wrap->PlayAttack001();
    }
    // Returns another film for which `matches` is true. If two films hold the same thing, the last one releases it.
    template <class F>
    const PlayAction* FindOtherFilm(F&& matches) const;
    void ReleaseCamera();
    void ResumeBossAnimation();
    void PauseAnimator();
    void PlayAnimationInPrefab(const engine::SceneObject* source);
    void FadeTo(engine::Camera* camera, const engine::Color& tint, float seconds);
    FadeEffect::Films::iterator FindOwnFade(FadeEffect& effect) const;
    engine::Color& OwnFadeColour(FadeEffect& effect) const;
    engine::Task PlayNpcDialog(int32_t npcId);
    engine::Task EndIfNoClipPlays();

    engine::Ref<engine::Animator> m_animator;
    float m_speedBeforePause = 1;  // the animator's speed, to which it returns after a pause
    engine::Ref<SkipTheAnimation> skiper;
    engine::Ref<engine::SceneObject> boss;
    engine::Task m_fadeTask, m_turnTask;
    std::unordered_set<engine::Ref<FadeEffect>> m_fadeEffects;
    engine::Ref<CameraFollow> m_detachedCamera;  // the player's camera, while this film keeps it from following him
    engine::Ref<ActorAnimation> m_heldBoss;
    bool needPauseGame = false;
    std::shared_ptr<void> m_fightPause;
    std::optional<float> m_gameSpeed;  // the speed that this film has set for the game's time
    int32_t m_triggerNextWaveTimes = 0;
};

// The object to which a film belongs.
class TriggerRoot : public engine::Component {
public:
    static void Describe(engine::Type<TriggerRoot>& type);

    std::string prefabPath;
    bool isTriggerNextWave = false;  // the end of the film begins the next wave of monsters

    // Does nothing. Events may call it.
    void showFilm() {}
    void hideFilm() {}
};

}  // namespace QEND

// Makes the clip that an animator plays call methods at certain times. These events stay with the clip for all that
// play it.
#pragma once

#include "core/Common_Base.h"
#include "engine/animation/Animator.h"

namespace QEND {

class AnimationEventFromScript : public Common_Base {
public:
    static void Describe(engine::Type<AnimationEventFromScript>& type);

    using Event = engine::Ptr<engine::AnimationEvent>;

    // Makes the clip call a method of the component T, which the object gets if it has none. Returns null without an
    // animator.
    template <class T>
    Event AddAnimationEvent(const std::string& functionName, float time) {
        return AddAnimationEvent(engine::TypeOf<T>(), functionName, time);
    }
    // Adds an event at the end of the clip.
    template <class T>
    Event AddAnimationFinishedEvent(const std::string& functionName) {
        return AddAnimationFinishedEvent(engine::TypeOf<T>(), functionName);
    }
    Event AddAnimationEvent(const engine::TypeInfo& receiver, const std::string& functionName, float time);
    Event AddAnimationFinishedEvent(const engine::TypeInfo& receiver, const std::string& functionName);
    void AddAnEvent(const Event& event, const std::string& functionName, float time);

    void OnCreated() override { animator = GetComponent<engine::Animator>(); }

    // Like AddAnimationEvent, with an argument for the method.
    Event Add(const engine::TypeInfo& receiver, const std::string& functionName, float time,
              const engine::Value& argument = {});

private:
    static constexpr float atItsEnd = -1;
    // An animator knows its clip at the end of its first frame.
    engine::Task AddAtFrameEnd(Event event, std::string functionName, float time);

    engine::Ref<engine::Animator> animator;
    engine::Ptr<engine::AnimationClip> mainClip;
};

}  // namespace QEND

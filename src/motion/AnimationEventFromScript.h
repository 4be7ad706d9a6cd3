// Has the clip that an animator plays call methods on the way. They stay with the clip for all who play it.
#pragma once

#include "core/Common_Base.h"
#include "engine/animation/Animator.h"

namespace QEND {

class AnimationEventFromScript : public Common_Base {
public:
    static void Describe(engine::Type<AnimationEventFromScript>& type);

    using Event = engine::Ptr<engine::AnimationEvent>;

    // Calls a method of T, which the object gets if it has none. None without an animator.
    template <class T>
    Event AddAnimationEvent(const std::string& functionName, float time) {
        return AddAnimationEvent(engine::TypeOf<T>(), functionName, time);
    }
    // At the end of the clip.
    template <class T>
    Event AddAnimationFinishedEvent(const std::string& functionName) {
        return AddAnimationFinishedEvent(engine::TypeOf<T>(), functionName);
    }
    Event AddAnimationEvent(const engine::TypeInfo& receiver, const std::string& functionName, float time);
    Event AddAnimationFinishedEvent(const engine::TypeInfo& receiver, const std::string& functionName);
    void AddAnEvent(const Event& event, const std::string& functionName, float time);

    void OnCreated() override { animator = GetComponent<engine::Animator>(); }

    // With what the method is called with.
    Event Add(const engine::TypeInfo& receiver, const std::string& functionName, float time,
              const engine::Value& argument = {});

private:
    static constexpr float atItsEnd = -1;
    // An animator knows its clip at the end of its first frame.
    engine::Task AddLater(Event event, std::string functionName, float time);

    engine::Ref<engine::Animator> animator;
    engine::Ptr<engine::AnimationClip> mainClip;
};

}  // namespace QEND

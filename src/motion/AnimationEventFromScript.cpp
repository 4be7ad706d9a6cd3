/*
 * Adds events to the clip of an animator, each naming a method to call at a time. The public
 * methods for events by receiver lead to Add, which provides the receiving component and creates
 * the event. AddAnEvent then fills it in and puts it into the clip, at once if the animator knows
 * its length already, or at the end of the frame through a task.
 */
#include "motion/AnimationEventFromScript.h"

#include <algorithm>

namespace QEND {

void AnimationEventFromScript::Describe(engine::Type<AnimationEventFromScript>& type) {
    using Self = AnimationEventFromScript;
    type.Base<Common_Base>()
        .ScriptOnlyFields<&Self::animator, &Self::mainClip>()
        .Method<Self, Event, const engine::TypeInfo&, const std::string&, float>("AddAnimationEvent",
                                                                                 &Self::AddAnimationEvent)
        .Method<Self, Event, const engine::TypeInfo&, const std::string&>("AddAnimationFinishedEvent",
                                                                          &Self::AddAnimationFinishedEvent)
        .Methods<&Self::AddAnEvent>();
}

AnimationEventFromScript::Event AnimationEventFromScript::AddAnimationEvent(const engine::TypeInfo& receiver,
                                                                            const std::string& functionName,
                                                                            float time) {
    return Add(receiver, functionName, time);
}

AnimationEventFromScript::Event AnimationEventFromScript::AddAnimationFinishedEvent(const engine::TypeInfo& receiver,
                                                                                    const std::string& functionName) {
    return Add(receiver, functionName, atItsEnd);
}

AnimationEventFromScript::Event AnimationEventFromScript::Add(const engine::TypeInfo& receiver,
                                                              const std::string& functionName, float time,
                                                              const engine::Value& argument) {
    if (!animator) return nullptr;
    if (!Owner().GetComponent(receiver)) Owner().AddComponent(receiver);
    auto event = engine::New<engine::AnimationEvent>();
    event->argument = argument;
    // No time passes, but the animator gets a chance to learn its clip before its first frame is
    // over.
    animator->Advance(0);
    if (animator->Length() > 0)
        AddAnEvent(event, functionName, time == atItsEnd ? animator->Length() : time);
    else
        StartTask(AddAtFrameEnd(event, functionName, time));
    // If the task was started, time and method are filled in only at the end of the frame. If the
    // clip already had an equal event, this one never becomes part of it.
    return event;
}

// The arguments are taken by value, since the task goes on after the caller's strings may be gone.
engine::Task AnimationEventFromScript::AddAtFrameEnd(Event event, std::string functionName, float time) {
    co_await engine::EndOfFrame();
    // The animator may have vanished while the task waited. The mark for the end is replaced only
    // now that the length can be known.
    if (animator) AddAnEvent(event, functionName, time == atItsEnd ? animator->Length() : time);
}

void AnimationEventFromScript::AddAnEvent(const Event& event, const std::string& functionName, float time) {
    if (!event || !animator) return;
    event->time = time;
    event->method = functionName;
    // Other objects play the same clip, and they need not have the method.
    event->needsReceiver = false;
    // The clip is remembered at the first event; later events go to it even if the animator has
    // changed its clip.
    if (!mainClip) mainClip = animator->Clip();
    if (!mainClip) return;
    // Another object that plays the clip may have added the same event.
    const bool isThere = std::ranges::any_of(mainClip->Events(), [&](const Event& other) {
        return other->time == time && other->method == functionName && other->argument == event->argument;
    });
    if (!isThere) mainClip->AddEvent(event);
}

}  // namespace QEND

/*
 * Copies an animated template into the scene and passes the events of its clip on to callbacks.
 * Load creates the copy and registers the finish event; AddEvent registers further ones, each
 * under a number. The clip calls the processor component on the copy, which hands over to the
 * ImbededAnimation in RefObj, and that runs the stored handler.
 */
#include "motion/ImbededAnimation.h"

#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/base/Find.h"
#include "engine/object/Runtime.h"
#include "res/ResourceLoader.h"

namespace QEND {

using Processor = ImbededAnimation::ImbededAnimationFinishedProcessor;

void ImbededAnimation::Describe(engine::Type<ImbededAnimation>& type) {
    using Self = ImbededAnimation;
    type.Constructor<>()
        .Constructor<const std::string&, ProcessWhenAnimationFinished>()
        .ScriptOnlyFields<&Self::GameObj, &Self::EventFromScript>()
        .Properties<&Self::Length>()
        .Methods<&Self::Load, &Self::AddEvent, &Self::CallFinishHandler, &Self::GetEventInfo, &Self::CallEventHandler,
                 &Self::Unload>();
}

void ImbededAnimation::AnimationEventInfo::Describe(engine::Type<AnimationEventInfo>& type) {
    type.Fields<&AnimationEventInfo::Evt, &AnimationEventInfo::Handler>();
}

void Processor::Describe(engine::Type<Processor>& type) {
    type.Base<engine::Component>()
        .ScriptOnlyFields<&Processor::RefObj>()
        .Methods<&Processor::ProcessWhenAnimationFinished, &Processor::ProcessEventOfAnimation>();
}

engine::Ref<AnimationEventFromScript> ImbededAnimation::Load(const std::string& path,
                                                             ProcessWhenAnimationFinished handler) {
    finishedHandler = std::move(handler);
    auto source = CoreEntry::gResLoader()->Load(path);
    if (!source) {
        log::Error("ImbededAnimation: Can not find animation prefab: " + path + ".");
        return EventFromScript;
    }
    // The earlier copy goes only now that the new template is known to exist.
    Unload();
    GameObj = engine::Runtime::Current().Copy(source->Root());
    EventFromScript = GameObj->AddComponent<AnimationEventFromScript>();
    finishedEvent = EventFromScript->AddAnimationFinishedEvent<Processor>("ProcessWhenAnimationFinished");
    // This is the processor's way back; without it, the events of the clip would reach no handler.
    if (auto* processor = GameObj->GetComponent<Processor>()) processor->RefObj = engine::Ptr<ImbededAnimation>(this);
    return EventFromScript;
}

void ImbededAnimation::AddEvent(float time, ProcessEventOfAnimation handler) {
    if (!EventFromScript) return;
    // The counter travels with the event as its argument, and comes back as the key in
    // ProcessEventOfAnimation.
    Event event = EventFromScript->Add(engine::TypeOf<Processor>(), "ProcessEventOfAnimation", time,
                                       engine::ToValue(EventCounter));
    if (!event) return;
    // The counter rises only for an event that was really added, so a failed one uses up no key:
    // after keys 0 and 1 and a failure, the next is still 2.
    EventInfoList[EventCounter++] = {event, std::move(handler)};
}

void ImbededAnimation::CallFinishHandler() {
    if (finishedHandler) finishedHandler(engine::Ptr<ImbededAnimation>(this), EventFromScript);
}

ImbededAnimation::AnimationEventInfo ImbededAnimation::GetEventInfo(int32_t key) const {
    return engine::Lookup(EventInfoList, key, AnimationEventInfo());
}

void ImbededAnimation::CallEventHandler(int32_t key) {
    AnimationEventInfo info = GetEventInfo(key);
    // An unknown key yields an empty info, which this check passes over.
    if (info.Evt && info.Handler) info.Handler(info.Evt, engine::Ptr<ImbededAnimation>(this), EventFromScript);
}

void ImbededAnimation::Unload() {
    if (GameObj) engine::Runtime::Current().Destroy(GameObj);
    // With the reference cleared, a second call does nothing.
    GameObj = nullptr;
}

void Processor::ProcessWhenAnimationFinished() {
    // RefObj is empty until Load has set it.
    if (RefObj) RefObj->CallFinishHandler();
}

void Processor::ProcessEventOfAnimation(int32_t key) {
    if (RefObj) RefObj->CallEventHandler(key);
}

}  // namespace QEND

// A copy of an animated template, such as a screen effect, that tells how far it is.
#pragma once

#include <map>

#include "engine/type/Callback.h"
#include "motion/AnimationEventFromScript.h"

namespace QEND {

class ImbededAnimation : public engine::Record {
public:
    using Event = AnimationEventFromScript::Event;
    using ProcessWhenAnimationFinished =
        engine::Callback<void(engine::Ptr<ImbededAnimation>, engine::Ref<AnimationEventFromScript>)>;
    using ProcessEventOfAnimation =
        engine::Callback<void(Event, engine::Ptr<ImbededAnimation>, engine::Ref<AnimationEventFromScript>)>;
    struct AnimationEventInfo {
        static void Describe(engine::Type<AnimationEventInfo>& type);

        Event Evt;
        ProcessEventOfAnimation Handler;
    };

    // The component on the copy whose methods the clip calls.
    class ImbededAnimationFinishedProcessor : public engine::Component {
    public:
        static void Describe(engine::Type<ImbededAnimationFinishedProcessor>& type);

        engine::Ptr<ImbededAnimation> RefObj;

        void ProcessWhenAnimationFinished();
        void ProcessEventOfAnimation(int32_t key);
    };

    static void Describe(engine::Type<ImbededAnimation>& type);
    ImbededAnimation() = default;
    // Loads the template at once.
    ImbededAnimation(const std::string& path, ProcessWhenAnimationFinished handler) { Load(path, std::move(handler)); }

    // Creates the copy, and returns its component for events. If the template is missing, an earlier copy stays.
    engine::Ref<AnimationEventFromScript> Load(const std::string& path, ProcessWhenAnimationFinished handler);
    void AddEvent(float time, ProcessEventOfAnimation handler);
    // Returns the length in seconds; -1 before it is loaded.
    float Length() const { return finishedEvent ? finishedEvent->time : -1; }
    void CallFinishHandler();
    // Returns the event with this key; an empty one for an unknown key. Keys count from 0, in the order of AddEvent.
    AnimationEventInfo GetEventInfo(int32_t key) const;
    void CallEventHandler(int32_t key);
    void Unload();

    engine::Ref<engine::SceneObject> GameObj;
    engine::Ref<AnimationEventFromScript> EventFromScript;

private:
    Event finishedEvent;
    ProcessWhenAnimationFinished finishedHandler;
    std::map<int32_t, AnimationEventInfo> EventInfoList;
    int32_t EventCounter = 0;
};

}  // namespace QEND

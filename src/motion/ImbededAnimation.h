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

    // Sits on the copy and hears its clip.
    class ImbededAnimationFinishedProcessor : public engine::Component {
    public:
        static void Describe(engine::Type<ImbededAnimationFinishedProcessor>& type);

        engine::Ptr<ImbededAnimation> RefObj;

        void ProcessWhenAnimationFinished();
        void ProcessEventOfAnimation(int32_t key);
    };

    static void Describe(engine::Type<ImbededAnimation>& type);
    ImbededAnimation() = default;
    // Loaded at once.
    ImbededAnimation(const std::string& path, ProcessWhenAnimationFinished handler) { Load(path, std::move(handler)); }

    // None when the template is missing.
    engine::Ref<AnimationEventFromScript> Load(const std::string& path, ProcessWhenAnimationFinished handler);
    void AddEvent(float time, ProcessEventOfAnimation handler);
    // Seconds; -1 before it is loaded.
    float Length() const { return finishedEvent ? finishedEvent->time : -1; }
    void CallFinishHandler();
    // Empty for an unknown key. They count from 0.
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

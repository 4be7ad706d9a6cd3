// A component that clips call and write to, and clips made in a line.
#pragma once

#include <gtest/gtest.h>

#include <functional>

#include "engine/animation/AnimationClip.h"
#include "engine/object/Runtime.h"

namespace engine {

class Hearing : public Component {
public:
    static void Describe(Type<Hearing>& type) {
        type.Base<Component>()
            .Methods<&Hearing::Hear, &Hearing::Bell>()
            .Fields<&Hearing::level, &Hearing::count, &Hearing::color>();
    }
    void Hear(int32_t number) {
        heard.push_back(number);
        if (onHear) onHear();
    }
    void OnFrame() override {
        if (auto call = std::exchange(nextFrame, nullptr)) call();
    }
    void Bell() { heard.push_back(-1); }

    std::vector<int32_t> Take() { return std::exchange(heard, {}); }
    std::vector<int32_t> heard;
    std::function<void()> onHear, nextFrame;
    float level = 0;
    int32_t count = 0;
    Color color;
};

// Returns a clip that calls Hear with 0 at its start, with 1 after a second, and so on.
inline Ptr<AnimationClip> CallingClip(std::string name, float length, AnimationClip::Wrap wrap) {
    auto clip = New<AnimationClip>();
    clip->SetName(std::move(name));
    clip->length = length;
    clip->wrap = wrap;
    for (int32_t second = 0; float(second) <= length; ++second) {
        auto event = New<AnimationEvent>();
        event->time = float(second);
        event->method = "Hear";
        event->argument = second;
        clip->AddEvent(event);
    }
    return clip;
}

class AnimationTest : public testing::Test {
protected:
    AnimationTest() { runtime.Types().Add<Hearing>(); }

    Runtime runtime;
    SceneObject& object = *runtime.Create("body");
    Hearing& hearing = *object.AddComponent<Hearing>();
};

}  // namespace engine

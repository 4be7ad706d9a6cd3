// When things are drawn, for effects that have to show before or behind others.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

// Puts the materials of its object and of all below it into a queue.
class SetRanderQueue : public engine::Component {
public:
    static void Describe(engine::Type<SetRanderQueue>& type);

    // Everybody who shares the materials follows. With -1 each goes back to the queue of its shader.
    static void ChangeAllChild(int32_t queue, engine::Transform* place);

    int32_t renderQueue = 3000;
    bool notLoop = true;  // once; else again and again, for what changes its materials
    float delayTime = 0;  // seconds

    void SetQueue(int32_t queue);
    engine::Task UpdateQueue();

    void OnEnabled() override;
};

// The same for one renderer, whose materials are its own from then on.
class RendererQueueEdit : public engine::Component {
public:
    static void Describe(engine::Type<RendererQueueEdit>& type);

    int32_t RenderQueue = 2200;

    // At each use: the pool gives what it hands out back to the queues of the shaders.
    void OnEnabled() override { m_isDue = true; }
    void OnFrame() override;

private:
    bool m_isDue = false;
};

}  // namespace QEND

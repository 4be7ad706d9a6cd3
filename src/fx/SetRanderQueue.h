// Sets when things are drawn, for effects that have to show before or behind others.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

// Puts the materials of its object and of all objects below it into a render queue.
class SetRanderQueue : public engine::Component {
public:
    static void Describe(engine::Type<SetRanderQueue>& type);

    // Puts the materials at and below `root` into a render queue. Other objects with the same materials change, too.
    // With -1 each material goes back to the queue of its shader.
    static void ChangeAllChild(int32_t queue, engine::Transform* root);

    int32_t renderQueue = 3000;
    bool notLoop = true;  // false: again every 0.1 seconds, for things that change their materials
    float delayTime = 0;  // seconds until the materials are changed

    void SetQueue(int32_t queue);
    engine::Task UpdateQueue();

    void OnEnabled() override;
};

// Puts the materials of one renderer into a render queue. The renderer gets copies of its own.
class RendererQueueEdit : public engine::Component {
public:
    static void Describe(engine::Type<RendererQueueEdit>& type);

    int32_t RenderQueue = 2200;

    // Sets the queue again at each use: the pool puts the materials back into the queues of their shaders.
    void OnEnabled() override { m_isDue = true; }
    void OnFrame() override;

private:
    bool m_isDue = false;
};

}  // namespace QEND

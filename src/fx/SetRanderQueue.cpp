/*
 * Writes render queue numbers into materials in two ways. SetRanderQueue starts a task that waits,
 * then walks down the object tree and changes shared materials, once or repeatedly.
 * RendererQueueEdit marks itself as due when enabled, and the next OnFrame changes its renderer's
 * own materials.
 */
#include "fx/SetRanderQueue.h"

#include <utility>

#include "engine/render/Renderer.h"

namespace QEND {

void SetRanderQueue::Describe(engine::Type<SetRanderQueue>& type) {
    type.Base<engine::Component>()
        .Fields<&SetRanderQueue::renderQueue, &SetRanderQueue::notLoop, &SetRanderQueue::delayTime>()
        .Statics<&SetRanderQueue::ChangeAllChild>()
        .Methods<&SetRanderQueue::SetQueue, &SetRanderQueue::UpdateQueue>();
}

void SetRanderQueue::ChangeAllChild(int32_t queue, engine::Transform* root) {
    if (!root) return;
    if (auto* renderer = root->GetComponent<engine::Renderer>()) {
        if (auto material = renderer->SharedMaterial()) material->SetQueue(queue);
    }
    // Goes on below objects that have no renderer or material themselves.
    for (engine::Transform* child : root->Children()) ChangeAllChild(queue, child);
}

void SetRanderQueue::OnEnabled() { StartTask<&SetRanderQueue::UpdateQueue>(); }

void SetRanderQueue::SetQueue(int32_t queue) {
    renderQueue = queue;
    // Without this the old task could go on beside the new one. The new task waits for delayTime
    // again.
    StopTasks<&SetRanderQueue::UpdateQueue>();
    StartTask<&SetRanderQueue::UpdateQueue>();
}

engine::Task SetRanderQueue::UpdateQueue() {
    co_await engine::Seconds(delayTime);
    ChangeAllChild(renderQueue, &GetTransform());
    // Read again each round, so setting notLoop to true lets a running loop end.
    while (!notLoop) {
        co_await engine::Seconds(0.1);
        ChangeAllChild(renderQueue, &GetTransform());
    }
}

void RendererQueueEdit::Describe(engine::Type<RendererQueueEdit>& type) {
    type.Base<engine::Component>().Fields<&RendererQueueEdit::RenderQueue>();
}

void RendererQueueEdit::OnFrame() {
    if (!std::exchange(m_isDue, false)) return;
    auto* renderer = GetComponent<engine::Renderer>();
    if (!renderer) return;
    for (const auto& material : renderer->OwnMaterials()) {
        if (material) material->SetQueue(RenderQueue);
    }
}

}  // namespace QEND

// Instances of one template that wait for reuse. Each begins with the template's poses, layers and switches; what was
// added to it stays, and characters see to theirs (ActorObj::Leave). One with something that is made once, such as a
// script, serves once.
#pragma once

#include <limits>
#include <vector>

#include "engine/scene/Template.h"

namespace QEND {

class GameObjectPool : public engine::Record {
public:
    static void Describe(engine::Type<GameObjectPool>& type);
    static constexpr int32_t NoLimit = std::numeric_limits<int32_t>::max();

    // Instances are made below `parent`, if any: `initialSize` now, later `growth` at a time. At most
    // `availableItemsMaximum` are kept idle. Throws std::out_of_range for a growth below 1 or a negative maximum.
    GameObjectPool(engine::Ref<engine::SceneObject> objectToCopy, engine::Ref<engine::SceneObject> parent,
                   int32_t initialSize = 0, int32_t growth = 1, int32_t availableItemsMaximum = NoLimit);
    GameObjectPool(const engine::Ptr<engine::Template>& objectToCopy, engine::Ref<engine::SceneObject> parent,
                   int32_t initialSize = 0, int32_t growth = 1, int32_t availableItemsMaximum = NoLimit);

    // An active instance; none when the template is gone.
    engine::SceneObject* ObtainPrefabInstance();
    void RecyclePrefabInstance(const engine::Ref<engine::SceneObject>& instance);
    // Destroys the idle instance that has waited longest, or all of them.
    void RemoveEndObject();
    void ClearnAllPoolObject();

    int32_t UnrecycledPrefabCount() const { return m_unrecycledCount; }
    int32_t AvailablePrefabCount() const { return static_cast<int32_t>(_availableInstances.size()); }
    int32_t AvailablePrefabCountMaximum() const { return m_availableMaximum; }
    // Seconds since the last return, counted by the owner; -1 before the first.
    float HoldTime() const { return _fHoldTime; }
    void SetHoldTime(float seconds) { _fHoldTime = seconds; }

private:
    engine::SceneObject* AllocatePoolItem();
    void BatchAllocatePoolItems(int32_t count);
    // Somebody else may have destroyed an idle instance.
    void DropDestroyed();

    engine::Ptr<engine::Template> m_template;  // keeps the object to copy
    engine::Ref<engine::SceneObject> _objectToCopy;
    engine::Ref<engine::SceneObject> _parent;
    int32_t _growth;
    int32_t m_availableMaximum;
    int32_t m_unrecycledCount = 0;
    float _fHoldTime = -1;
    std::vector<engine::Ref<engine::SceneObject>> _availableInstances;  // the last returned goes out first
};

}  // namespace QEND

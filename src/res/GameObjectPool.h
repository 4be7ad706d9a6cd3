// Keeps instances of one template for reuse. An instance that comes back gets the template's positions, layers and
// active objects again. Added parts stay, except those that ActorObj::Leave removes from characters. An instance that
// can't be set back, such as one with a script, is used once and destroyed.
#pragma once

#include <limits>
#include <vector>

#include "engine/scene/Template.h"

namespace QEND {

class GameObjectPool : public engine::Record {
public:
    static void Describe(engine::Type<GameObjectPool>& type);
    static constexpr int32_t NoLimit = std::numeric_limits<int32_t>::max();

    // Instances are created below `parent`, which may be null: `initialSize` now, later `growth` at a time. At most
    // `availableItemsMaximum` unused ones are kept. Throws std::out_of_range for a growth below 1 or a negative
    // maximum.
    GameObjectPool(engine::Ref<engine::SceneObject> objectToCopy, engine::Ref<engine::SceneObject> parent,
                   int32_t initialSize = 0, int32_t growth = 1, int32_t availableItemsMaximum = NoLimit);
    GameObjectPool(const engine::Ptr<engine::Template>& objectToCopy, engine::Ref<engine::SceneObject> parent,
                   int32_t initialSize = 0, int32_t growth = 1, int32_t availableItemsMaximum = NoLimit);

    // Returns an active instance; null when the template is gone.
    engine::SceneObject* ObtainPrefabInstance();
    // Takes an instance back, and deactivates it.
    void RecyclePrefabInstance(const engine::Ref<engine::SceneObject>& instance);
    // Destroys the unused instance that has waited longest.
    void RemoveEndObject();
    // Destroys all unused instances.
    void ClearnAllPoolObject();

    int32_t UnrecycledPrefabCount() const { return m_unrecycledCount; }
    int32_t AvailablePrefabCount() const { return static_cast<int32_t>(_availableInstances.size()); }
    int32_t AvailablePrefabCountMaximum() const { return m_availableMaximum; }
    // Returns the seconds since an instance was last returned, as the owner has counted them; -1 before the first
    // return.
    float HoldTime() const { return _fHoldTime; }
    void SetHoldTime(float secondsSinceReturn) { _fHoldTime = secondsSinceReturn; }

private:
    engine::SceneObject* AllocatePoolItem();
    void BatchAllocatePoolItems(int32_t count);
    // Forgets unused instances that somebody else has destroyed.
    void ForgetDestroyedInstances();

    engine::Ptr<engine::Template> m_template;  // keeps the object to copy in memory
    engine::Ref<engine::SceneObject> _objectToCopy;
    engine::Ref<engine::SceneObject> _parent;
    int32_t _growth;
    int32_t m_availableMaximum;
    int32_t m_unrecycledCount = 0;
    float _fHoldTime = -1;
    std::vector<engine::Ref<engine::SceneObject>> _availableInstances;  // the last one that was returned is used first
};

}  // namespace QEND

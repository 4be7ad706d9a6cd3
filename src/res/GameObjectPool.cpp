/*
 * Reuses copies of one object instead of creating and destroying them over and over. An unused
 * copy is inactive and waits in _availableInstances; one in use is just counted, in
 * m_unrecycledCount. AllocatePoolItem saves a copy's first state, and RecyclePrefabInstance sets
 * the copy back to it before storing it. References in the list become null when other code
 * destroys the object, so ForgetDestroyedInstances runs before entries are counted or taken.
 */
#include "res/GameObjectPool.h"

#include <algorithm>
#include <stdexcept>

#include "core/Log.h"
#include "engine/base/Find.h"
#include "engine/object/Runtime.h"
#include "engine/spawn/PoolSnapshot.h"

namespace QEND {

void GameObjectPool::Describe(engine::Type<GameObjectPool>& type) {
    using Object = engine::Ref<engine::SceneObject>;
    using Source = engine::Ptr<engine::Template>;
    type.Constructor<Object, Object>()
        .Constructor<Object, Object, int32_t>()
        .Constructor<Object, Object, int32_t, int32_t>()
        .Constructor<Object, Object, int32_t, int32_t, int32_t>()
        .Constructor<Source, Object>()
        .Constructor<Source, Object, int32_t>()
        .Constructor<Source, Object, int32_t, int32_t>()
        .Constructor<Source, Object, int32_t, int32_t, int32_t>()
        .Methods<&GameObjectPool::ObtainPrefabInstance, &GameObjectPool::RecyclePrefabInstance,
                 &GameObjectPool::RemoveEndObject, &GameObjectPool::ClearnAllPoolObject>()
        .Properties<&GameObjectPool::UnrecycledPrefabCount, &GameObjectPool::AvailablePrefabCount,
                    &GameObjectPool::AvailablePrefabCountMaximum>()
        .Property<&GameObjectPool::HoldTime, &GameObjectPool::SetHoldTime>();
}

GameObjectPool::GameObjectPool(engine::Ref<engine::SceneObject> objectToCopy, engine::Ref<engine::SceneObject> parent,
                               int32_t initialSize, int32_t growth, int32_t availableItemsMaximum)
    : _objectToCopy(objectToCopy), _parent(parent), _growth(growth), m_availableMaximum(availableItemsMaximum) {
    if (growth <= 0) throw std::out_of_range("growth must be greater than 0!");
    if (availableItemsMaximum < 0) throw std::out_of_range("availableItemsMaximum must be at least 0!");
    BatchAllocatePoolItems(initialSize);
}

GameObjectPool::GameObjectPool(const engine::Ptr<engine::Template>& objectToCopy,
                               engine::Ref<engine::SceneObject> parent, int32_t initialSize, int32_t growth,
                               int32_t availableItemsMaximum)
    : GameObjectPool(objectToCopy->Root(), parent, initialSize, growth, availableItemsMaximum) {
    // Set after the other constructor has made the first copies; until then the caller's pointer
    // keeps the template in memory. It must not be null, as its root is read first.
    m_template = objectToCopy;
}

engine::SceneObject* GameObjectPool::AllocatePoolItem() {
    if (!_objectToCopy) return nullptr;
    auto& runtime = engine::Runtime::Current();
    engine::SceneObject* instance = runtime.CopyDetached(_objectToCopy.Get());
    instance->GetTransform().SetPosition({});
    instance->GetTransform().SetRotation({});
    // Saved after position and rotation are reset and before AddToGame, so the state is that of a
    // copy that hasn't run yet.
    engine::PoolSnapshot::SaveState(*instance);
    runtime.AddToGame(*instance);
    instance->SetActive(false);
    // The copy's components have just been enabled, and will be again when it is used: this undoes what they did.
    engine::PoolSnapshot::RestoreForReuse(*instance);
    if (_parent) instance->GetTransform().SetParent(&_parent->GetTransform());
    return instance;
}

void GameObjectPool::BatchAllocatePoolItems(int32_t count) {
    constexpr int32_t maxAtOnce = 1000;  // scripts may ask for more than fits into memory
    // With a maximum of 20 and 5 unused copies, a request for 50 makes min(50, 15, 1000) = 15. A
    // count of zero or less makes none.
    for (count = std::min({count, m_availableMaximum - AvailablePrefabCount(), maxAtOnce}); count > 0; --count) {
        if (auto* instance = AllocatePoolItem()) _availableInstances.push_back(instance);
    }
}

void GameObjectPool::ForgetDestroyedInstances() {
    std::erase_if(_availableInstances, [](const auto& instance) { return !instance; });
}

engine::SceneObject* GameObjectPool::ObtainPrefabInstance() {
    ForgetDestroyedInstances();
    // With a growth of 5, five copies are made, one is handed out and four stay. With a maximum of
    // 0 the batch is empty, and the single copy below still serves the caller: the maximum limits
    // unused copies, not those in use.
    if (_availableInstances.empty() && _growth > 1) BatchAllocatePoolItems(_growth);
    engine::SceneObject* instance;
    if (_availableInstances.empty()) {
        instance = AllocatePoolItem();
        if (!instance) return nullptr;
    } else {
        instance = _availableInstances.back().Get();
        _availableInstances.pop_back();
    }
    ++m_unrecycledCount;
    instance->SetActive(true);
    return instance;
}

void GameObjectPool::RecyclePrefabInstance(const engine::Ref<engine::SceneObject>& instance) {
    if (!instance) return log::Info("Cannot recycle null item!");
    bool isInPool = engine::Contains(_availableInstances, instance);
    if (isInPool) return log::Info("More items recycled than obtained");
    instance->SetActive(false);
    _fHoldTime = 0;
    // Dead entries would count towards the maximum, and a usable instance could be destroyed for
    // lack of room.
    ForgetDestroyedInstances();
    if (AvailablePrefabCount() < m_availableMaximum && engine::PoolSnapshot::RestoreForReuse(*instance))
        _availableInstances.push_back(instance);
    else
        engine::Runtime::Current().Destroy(instance);
    // Counts the return whether the instance was kept or destroyed.
    if (--m_unrecycledCount < 0) log::Info("More items recycled than obtained");
}

void GameObjectPool::RemoveEndObject() {
    ForgetDestroyedInstances();
    if (_availableInstances.empty()) return;
    // Returned instances are added and taken at the end, so the front one has waited longest.
    engine::Runtime::Current().Destroy(_availableInstances.front());
    _availableInstances.erase(_availableInstances.begin());
}

void GameObjectPool::ClearnAllPoolObject() {
    for (const auto& instance : std::exchange(_availableInstances, {})) engine::Runtime::Current().Destroy(instance);
}

}  // namespace QEND

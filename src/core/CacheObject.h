// The hooks that CachePool calls on the objects that it keeps for reuse.
#pragma once

#include "engine/base/Record.h"
#include "engine/type/Value.h"

namespace QEND {

class ICacheable {
public:
    virtual ~ICacheable() = default;

    // Called once, right after the pool has created the object.
    virtual void OnCreate() = 0;
    // Called each time the object is taken out of the pool. `data` is the argument of CachePool::Get.
    virtual void OnUse(const engine::Value& data) = 0;
    // Called each time the object is given back, before the pool decides whether to keep it.
    virtual void OnRecycle() = 0;
    // Called when the pool drops the object for good.
    virtual void OnRelease() = 0;
};

// The usual base: override what the class needs.
class CacheObject : public engine::Record, public ICacheable {
public:
    void OnCreate() override {}
    void OnUse(const engine::Value&) override {}
    void OnRecycle() override {}
    void OnRelease() override {}
};

}  // namespace QEND

// What pooled objects follow: the hooks that CachePool calls at fixed points of their life.
#pragma once

#include "engine/base/Record.h"
#include "engine/type/Value.h"

namespace QEND {

class ICacheable {
public:
    virtual ~ICacheable() = default;

    // Once, right after the pool made the object.
    virtual void OnCreate() = 0;
    // Each time it is handed out, with what the taker passed along.
    virtual void OnUse(const engine::Value& data) = 0;
    // Each time it is given back, before the pool decides whether to keep it.
    virtual void OnRecycle() = 0;
    // When the pool lets it go for good.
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

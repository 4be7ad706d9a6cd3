// A stack of idle objects that wait for reuse; the most recently returned goes out first. The owner of a pool that
// several threads use locks around every call.
#pragma once

#include <algorithm>
#include <functional>
#include <vector>

#include "core/CacheObject.h"
#include "engine/base/Find.h"
#include "engine/type/Type.h"

namespace QEND {

template <class T>
class CachePool {
public:
    using NewDelegate = std::function<engine::Ptr<T>()>;

    explicit CachePool(int32_t size, NewDelegate newFunction = nullptr)
        : m_NewFunction(std::move(newFunction)), m_Size(size) {
        if (size > 0) m_CacheObjects.reserve(size);
    }

    // Returns null when the factory does; no hook is called then.
    engine::Ptr<T> Get(const engine::Value& data = {}) {
        engine::Ptr<T> object;
        if (m_CacheObjects.empty()) {
            object = m_NewFunction ? m_NewFunction() : engine::New<T>();
            if (!object) return nullptr;
            object->OnCreate();
        } else {
            object = std::move(m_CacheObjects.back());
            m_CacheObjects.pop_back();
        }
        object->OnUse(data);
        return object;
    }

    // Gives an object back. Does nothing for null, and for an object that is in the pool already.
    void Cache(engine::Ptr<T> object) {
        if (!object || engine::Contains(m_CacheObjects, object)) return;
        object->OnRecycle();
        if (Count() < m_Size) {
            m_CacheObjects.push_back(std::move(object));
        } else {
            object->OnRelease();
        }
    }

    void Clear() { ShrinkTo(0); }

    int32_t Count() const { return static_cast<int32_t>(m_CacheObjects.size()); }
    int32_t Size() const { return m_Size; }
    void SetSize(int32_t size) {
        m_Size = std::max(size, 0);
        ShrinkTo(m_Size);
    }

private:
    void ShrinkTo(int32_t size) {
        while (Count() > size) {
            engine::Ptr<T> object = std::move(m_CacheObjects.back());
            m_CacheObjects.pop_back();
            object->OnRelease();
        }
    }

    NewDelegate m_NewFunction;
    std::vector<engine::Ptr<T>> m_CacheObjects;
    int32_t m_Size;
};

}  // namespace QEND

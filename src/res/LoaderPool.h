// Keeps unused loaders for later loads.
#pragma once

#include <array>
#include <vector>

#include "res/Loader.h"

namespace QEND {

// Hands out idle loaders by type, the last returned first, and creates one when none is idle.
class LoaderPool {
public:
    static LoaderPool& Instance();

    template <class T>
    engine::Ptr<T> GetLoader() {
        auto& idle = m_idle[T::Kind];
        if (idle.empty()) return engine::New<T>();
        auto loader = idle.back().template As<T>();
        idle.pop_back();
        return loader;
    }
    void RecycleLoader(const engine::Ptr<Loader>& loader);

private:
    // Indexed by LoaderType, whose values run from 0 to 2.
    std::array<std::vector<engine::Ptr<Loader>>, 3> m_idle;
};

}  // namespace QEND

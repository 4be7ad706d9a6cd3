// One load, from its request to its end. LoadModule runs the loaders, and uses them again for later loads.
#pragma once

#include <string>

#include "engine/base/Record.h"
#include "res/LoadedCallback.h"

namespace QEND {

class Loader : public engine::Record {
public:
    enum LoaderType : int32_t { BUNDLE = 0, ASSET = 1, SCENE = 2 };
    enum LoaderState : int32_t { NONE = 0, LOADING = 1, FINISHED = 2 };

    LoaderType Type() const { return m_type; }
    // A bundle's file, a scene's name or an asset's source file.
    const std::string& Path() const { return m_path; }
    bool IsAsync() const { return m_async; }
    bool IsFinish() const { return m_state == FINISHED; }

    // Starts the load. One that isn't asynchronous ends in this call.
    virtual void Load() { m_state = LOADING; }
    // Called in each frame: checks whether the load has ended.
    virtual void Update() {}
    // Prepares the loader for its next load.
    virtual void Reset();

protected:
    explicit Loader(LoaderType type) : m_type(type) {}
    void Init(std::string path, LoadedCallback onloaded, bool async);

    virtual void OnLoadCompleted(const engine::Value& data);

    LoaderState m_state = NONE;

private:
    LoaderType m_type;
    std::string m_path;
    bool m_async = true;
    LoadedCallback m_onloaded;
};

}  // namespace QEND

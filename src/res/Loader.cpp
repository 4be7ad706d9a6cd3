/*
 * Carries the path, callback and state of a load from Init to completion.
 */
#include "res/Loader.h"

#include "engine/object/Runtime.h"

namespace QEND {

void Loader::Init(std::string path, LoadedCallback onloaded, bool async) {
    m_path = std::move(path);
    m_onloaded = std::move(onloaded);
    m_async = async;
    m_state = NONE;
}

void Loader::OnLoadCompleted(const engine::Value& data) {
    // Set first, so that IsFinish is already true inside the callback.
    m_state = FINISHED;
    if (m_onloaded) engine::RunAndLogFailure("end of a load", [&] { m_onloaded(data); });
}

void Loader::Reset() {
    m_async = true;
    m_path.clear();
    m_onloaded = nullptr;
}

}  // namespace QEND

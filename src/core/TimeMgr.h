// The speed of game time: a global factor times the scale that somebody asked for last. Reached through
// CoreEntry::gTimeMgr.
#pragma once

#include <cmath>

#include "engine/object/Component.h"
#include "engine/object/Runtime.h"

namespace QEND {

class TimeMgr : public engine::Component {
public:
    static void Describe(engine::Type<TimeMgr>& type);

    float GlobalScale() const { return m_globalScale; }
    // Takes effect at the next SetTimeScale.
    void StoreGlobalScale(float value) {
        if (std::abs(value) <= engine::Runtime::FastestTimeScale)
            m_globalScale = value;  // as the engine refuses others
    }

    // The speed at which time runs now, whoever has set it.
    float TimeScale() const;
    // Sets the speed to this value times GlobalScale.
    void SetTimeScale(float value);

private:
    float m_globalScale = 1;
};

}  // namespace QEND

// The clocks of the running game. Times are in seconds since its start.
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

// Returns the game time, which is slower in slow motion and stands still in a pause.
inline double GameTime() { return engine::Runtime::Current().Time().time; }
// Returns the time since the start without the time scale. It changes once in each frame.
inline double UnscaledTime() { return engine::Runtime::Current().Time().unscaledTime; }

// Returns the device's clock, which also goes on during a frame.
inline double RealTime() { return engine::Runtime::Current().RealTime(); }
// Returns the length of this frame in seconds of GameTime; UnscaledFrameTime in seconds of UnscaledTime.
inline float FrameTime() { return static_cast<float>(engine::Runtime::Current().Time().step); }
inline float UnscaledFrameTime() { return static_cast<float>(engine::Runtime::Current().Time().unscaledStep); }
inline uint64_t FrameNumber() { return engine::Runtime::Current().Time().frame; }

}  // namespace QEND

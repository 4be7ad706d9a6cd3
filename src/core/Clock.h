// The clocks of the running game. Times are in seconds since its start.
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

// Game time: slower in slow motion, and it stands still in a pause.
inline double GameTime() { return engine::Runtime::Current().Time().time; }
// As GameTime, but without the time scale. Changes once in each frame.
inline double UnscaledTime() { return engine::Runtime::Current().Time().unscaledTime; }

// The device's clock, which also goes on during a frame.
inline double RealTime() { return engine::Runtime::Current().RealTime(); }
// How many seconds of GameTime this frame has; UnscaledFrameTime: of UnscaledTime.
inline float FrameTime() { return static_cast<float>(engine::Runtime::Current().Time().step); }
inline float UnscaledFrameTime() { return static_cast<float>(engine::Runtime::Current().Time().unscaledStep); }
inline uint64_t FrameNumber() { return engine::Runtime::Current().Time().frame; }

}  // namespace QEND

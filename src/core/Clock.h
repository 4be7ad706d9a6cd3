// What time it is, in seconds since the start.
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

// Runs with the game: slower in slow motion, not at all in a pause.
inline double GameTime() { return engine::Runtime::Current().Time().time; }
// Runs evenly, a step with each frame.
inline double UnscaledTime() { return engine::Runtime::Current().Time().unscaledTime; }

// The device's own, also between frames.
inline double RealTime() { return engine::Runtime::Current().RealTime(); }
// How long the frame lasts, by the first and by the second of these.
inline float FrameTime() { return static_cast<float>(engine::Runtime::Current().Time().step); }
inline float UnscaledFrameTime() { return static_cast<float>(engine::Runtime::Current().Time().unscaledStep); }
inline uint64_t FrameNumber() { return engine::Runtime::Current().Time().frame; }

}  // namespace QEND

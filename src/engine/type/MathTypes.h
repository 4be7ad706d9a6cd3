// The descriptions of the engine's plain mathematical values; part of Type.h, so that every user sees the same ones.
#pragma once

#include "engine/math/Vector.h"
#include "engine/type/Type.h"

namespace engine {

struct Bounds;
struct CurveKey;
struct GradientKey;
struct Ray;
class Curve;
class Gradient;

void Describe(Type<Vec2>& type);
void Describe(Type<Vec3>& type);
void Describe(Type<Vec4>& type);
void Describe(Type<Quat>& type);
void Describe(Type<Color>& type);
void Describe(Type<Rect>& type);
void Describe(Type<Ray>& type);
void Describe(Type<Bounds>& type);
void Describe(Type<CurveKey>& type);
void Describe(Type<Curve>& type);
void Describe(Type<GradientKey>& type);
void Describe(Type<Gradient>& type);

}  // namespace engine

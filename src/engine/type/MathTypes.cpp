/*
 * Tells the type system what scripts can do with the engine's vectors, rotations, colours,
 * rectangles, rays, bounds, curves and gradients. Each Describe overload fills the Type it is
 * given in one chained expression. Values with linear arithmetic share a template for their
 * operators, and the others name what they offer. Repeating a function name adds an overload, but
 * repeating a field or property name throws.
 */
#include "engine/type/MathTypes.h"

#include "engine/math/Bounds.h"
#include "engine/math/Curve.h"
#include "engine/math/Gradient.h"
#include "engine/math/Ray.h"
#include "engine/math/Rotation.h"

namespace engine {
namespace {

// Describes the operators that scripts use: a + b, a * 2, -a. Colours have no -a, since they can't be below zero.
template <Linear V>
void DescribeArithmetic(Type<V>& type) {
    // The unary plus turns each lambda into a plain function pointer, the form that signatures are
    // derived from. The three "__mul" functions become one chain of overloads, and the kinds of
    // the two operands decide which one a script's a * b calls.
    type.Static(
            "__add", +[](const V& a, const V& b) { return a + b; })
        .Static(
            "__sub", +[](const V& a, const V& b) { return a - b; })
        .Static(
            "__mul", +[](const V& a, float factor) { return a * factor; })
        .Static(
            "__mul", +[](float factor, const V& a) { return a * factor; })
        .Static(
            "__mul", +[](const V& a, const V& b) { return a * b; })
        .Static(
            "__div", +[](const V& a, float divisor) { return a / divisor; });
    // This has to be decided at compile time: in a discarded branch, -a need not even compile for
    // V.
    if constexpr (Vector<V>) {
        type.Static(
            "__unm", +[](const V& a) { return -a; });
    }
}

}  // namespace

void Describe(Type<Vec2>& type) {
    DescribeArithmetic(type);
    type.Constructor<>().Constructor<float, float>().Fields<&Vec2::x, &Vec2::y>();
}

void Describe(Type<Vec3>& type) {
    DescribeArithmetic(type);
    type.Constructor<>()
        .Constructor<float, float, float>()
        .Fields<&Vec3::x, &Vec3::y, &Vec3::z>()
        .Static(
            "Distance", +[](const Vec3& a, const Vec3& b) { return Distance(a, b); })
        .Static(
            "Lerp", +[](const Vec3& a, const Vec3& b, float t) { return Lerp(a, b, t); });
}

void Describe(Type<Vec4>& type) {
    DescribeArithmetic(type);
    type.Constructor<>().Constructor<float, float, float, float>().Fields<&Vec4::x, &Vec4::y, &Vec4::z, &Vec4::w>();
}

// Rotations don't take the shared arithmetic, so scripts get no sum, difference or scaling of
// them. The second "__mul" applies a rotation to a vector and expects the rotation on the left.
void Describe(Type<Quat>& type) {
    type.Constructor<>()
        .Fields<&Quat::x, &Quat::y, &Quat::z, &Quat::w>()
        .Static(
            "Euler",
            +[](float x, float y, float z) {
                return FromEuler({x, y, z});
            })
        .Static("AngleAxis", &FromAngleAxis)
        .Static(
            "__mul", +[](const Quat& a, const Quat& b) { return a * b; })
        .Static(
            "__mul", +[](const Quat& turn, const Vec3& a) { return turn * a; });
}

// The number of arguments tells the constructors apart: for three numbers, the empty form has too
// few places and the form with four lacks an argument without a default.
void Describe(Type<Color>& type) {
    DescribeArithmetic(type);
    type.Constructor<>()
        .Constructor<float, float, float, float>()
        .Constructor<float, float, float>()
        .Fields<&Color::r, &Color::g, &Color::b, &Color::a>();
}

void Describe(Type<Rect>& type) {
    type.Constructor<>()
        .Constructor<float, float, float, float>()
        .Fields<&Rect::x, &Rect::y, &Rect::width, &Rect::height>();
}

void Describe(Type<Ray>& type) {
    type.Constructor<>().Constructor<Vec3, Vec3>().Fields<&Ray::origin, &Ray::direction>().Methods<&Ray::At>();
}

// "least" and "greatest" have no setter, so writing them throws; scripts change center or extent
// instead.
void Describe(Type<Bounds>& type) {
    type.Constructor<>()
        .Constructor<Vec3, Vec3>()
        .Fields<&Bounds::center, &Bounds::extent>()
        .Property("least", &Bounds::MinCorner)
        .Property("greatest", &Bounds::MaxCorner)
        .Methods<&Bounds::Touches>();
}

void Describe(Type<CurveKey>& type) {
    type.Constructor<>()
        .Constructor<float, float>()
        .Constructor<float, float, float, float>()
        .Fields<&CurveKey::time, &CurveKey::value, &CurveKey::inTangent, &CurveKey::outTangent,
                &CurveKey::tangentMode>();
}

// Writes to "keys" and "loops" go through the curve's setters, while "lastTime" can only be read.
void Describe(Type<Curve>& type) {
    type.Constructor<>()
        .Constructor<std::vector<CurveKey>>()
        .Property("keys", &Curve::Keys, &Curve::SetKeys)
        .Property("lastTime", &Curve::LastTime)
        .Property("loops", &Curve::Loops, &Curve::SetLoops)
        .Methods<&Curve::Evaluate, &Curve::AddKey, &Curve::ReplaceKey, &Curve::SmoothTangents>();
}

void Describe(Type<GradientKey>& type) {
    type.Constructor<>().Constructor<float, Color>().Fields<&GradientKey::time, &GradientKey::color>();
}

void Describe(Type<Gradient>& type) {
    type.Constructor<>()
        .Constructor<std::vector<GradientKey>>()
        .Property("keys", &Gradient::Keys, &Gradient::SetKeys)
        .Methods<&Gradient::Evaluate>();
}

}  // namespace engine

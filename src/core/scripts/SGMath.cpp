/*
 * Calculates with scaled whole numbers, so that time, angles, mixing and roots don't depend on
 * floating-point rounding at each use. Sines come from a table that is filled once and shared, and
 * SinD4 folds each angle into its first quarter. Products that may exceed their type are formed in
 * unsigned numbers, where wrapping is defined.
 */
#include "core/scripts/SGMath.h"

#include <cmath>
#include <numbers>
#include <random>

#include "engine/math/Number.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"

namespace QEND {
namespace {

// Multiplies in 32 bits. A larger product wraps, as it does for all others who calculate the same.
int32_t Product(int32_t a, int32_t b) {
    // Signed overflow would be undefined in C++. 300000 * 10000 wraps to -1294967296.
    return static_cast<int32_t>(static_cast<uint32_t>(a) * static_cast<uint32_t>(b));
}

}  // namespace

void SGMath::SinTableElement::Describe(engine::Type<SinTableElement>& type) {
    type.Constructor<int32_t, int32_t>().Fields<&SinTableElement::iAngleD1, &SinTableElement::iValueD4>();
}

void SGMath::Describe(engine::Type<SGMath>& type) {
    type.Constructor<>()
        .Constant("iPointUnit", iPointUnit)
        .Constant("lPointUnit", lPointUnit)
        .Constant("iFramesPerSecond", iFramesPerSecond)
        .Constant("iSqrtInit", iSqrtInit)
        .StaticProperties<&SGMath::sinTable>()
        .ScriptOnlyFields<&SGMath::randtable>()
        .Methods<&SGMath::DstToFloat, &SGMath::DirToAngleFloat, &SGMath::TimeD4ToFrames, &SGMath::FramesToTimeD4,
                 &SGMath::FloatD3ToIntD4, &SGMath::IntD4ToFloatD3, &SGMath::StringD3ToIntD4, &SGMath::LerpD4,
                 &SGMath::SqrtD4, &SGMath::SinD4, &SGMath::CosD4>();
}

SGMath::SGMath() : randtable{8045, 2572, 1631, 5976, 4344, 4887, 6668, 1079, 2236, 1343} {
    std::minstd_rand numbers(1);
    // The C++ standard fixes this generator's sequence, so the seed 1 gives the same table
    // everywhere. The remainder plus one lies from 1 to 9999.
    for (size_t i = 10; i < randtable.size(); ++i) randtable[i] = static_cast<int32_t>(numbers() % 9999) + 1;
}

const std::array<SGMath::SinTableElement, 901>& SGMath::sinTable() {
    static const auto table = [] {
        std::array<SinTableElement, 901> sines;
        // The index is the angle in tenths of a degree: entry 300 is the sine of 30 degrees, 5000.
        for (int32_t i = 0; i <= 900; ++i)
            sines[static_cast<size_t>(i)] = {
                i, engine::ToInt(std::round(std::sin(i * std::numbers::pi / 1800) * iPointUnit))};
        return sines;
    }();
    return table;
}

// Expects a vector of length 10000; an x beyond that makes acos return NaN. Since acos covers only
// half a turn, the sign of z picks the other half: x 0 and z -10000 give 270.
float SGMath::DirToAngleFloat(const engine::Vec3& vDirD4) const {
    constexpr double degrees = 57.2957992553711;
    const double angle = std::acos(static_cast<double>(vDirD4.x / iPointUnit)) * degrees;
    return static_cast<float>(vDirD4.z < 0 ? 360 - angle : angle);
}

// Multiplies first, so that the division drops just part of a frame: 15000 * 17 / 10000 is 25.
int32_t SGMath::TimeD4ToFrames(int32_t iTime) const { return Product(iTime, iFramesPerSecond) / iPointUnit; }
// Rounds toward zero, so a way there and back can lose time: 25 frames give 14705, not 15000.
int32_t SGMath::FramesToTimeD4(int32_t iFrames) const { return Product(iFrames, iPointUnit) / iFramesPerSecond; }
int32_t SGMath::FloatD3ToIntD4(float fSrc) const { return Product(engine::ToInt((fSrc + 0.0001f) * 1000.0f), 10); }

int32_t SGMath::StringD3ToIntD4(const std::string& strSrc) const {
    std::string digits(engine::Trim(strSrc));
    const size_t point = digits.find('.');
    size_t decimals = 0;
    if (point != std::string::npos) {
        digits.erase(point, 1);
        decimals = digits.size() - point;
    }
    // Pads to four decimals in place of multiplying, so no float is involved: "1.5" becomes "15"
    // with one decimal, then "15000", and "2" becomes "20000".
    if (decimals < 4) digits.append(4 - decimals, '0');
    return engine::Parse<int32_t>(digits);
}

int32_t SGMath::LerpD4(int32_t iNum1, int32_t iNum2, int32_t iBlendD4) const {
    // The 64-bit unit widens the products. Mixing 100 and 200 at 2500 gives (7500 * 200 + 2500 *
    // 100) / 10000 = 175.
    return static_cast<int32_t>(((lPointUnit - iBlendD4) * iNum2 + static_cast<int64_t>(iBlendD4) * iNum1) /
                                lPointUnit);
}

int32_t SGMath::SqrtD4(int64_t lNum) const {
    // The extra factor keeps the root in D4: 4 is 40000, times 10000 is 400000000, whose root is
    // 20000.
    const int64_t number = static_cast<int64_t>(static_cast<uint64_t>(lNum) * static_cast<uint64_t>(lPointUnit));
    int64_t estimate = iSqrtInit;
    // The test for 0 guards the division below. An input of 0 halves the estimate ten times and
    // returns 97.
    for (int32_t step = 0; step < 10 && estimate != 0; ++step) {
        const int64_t next = (number / estimate + estimate) / 2;
        const int64_t change = next - std::exchange(estimate, next);
        // Stops once the estimate hardly moves. For 40000 it goes 52000, 29846, 21624, 20060,
        // 20000, and the sixth step changes nothing.
        if (change >= -1 && change <= 2) break;
    }
    return static_cast<int32_t>(estimate);
}

int32_t SGMath::SinD4(int32_t iAngleD1) const {
    // The remainder keeps its sign and is below 3600 in size, so abs can't overflow.
    const int32_t angle = iAngleD1 % 3600, positiveAngle = std::abs(angle);
    const auto sine = [](int32_t tenths) { return sinTable()[static_cast<size_t>(tenths)].iValueD4; };
    // Mirrors the other quarters onto the first: 2100 gives -sine(300), which is -5000. Angles 900
    // and 2700 both read entry 900, the table's last.
    const int32_t value = positiveAngle < 900    ? sine(positiveAngle)
                          : positiveAngle < 1800 ? sine(1800 - positiveAngle)
                          : positiveAngle < 2700 ? -sine(positiveAngle - 1800)
                                                 : -sine(3600 - positiveAngle);
    return angle < 0 ? -value : value;
}

}  // namespace QEND

// Arithmetic in whole numbers that comes out the same on every machine. "D4" numbers hold four decimals (1.5 is 15000),
// "D3" numbers three, and angles in "D1" are tenths of a degree.
#pragma once

#include <array>
#include <string>

#include "engine/math/Vector.h"
#include "engine/type/Type.h"

namespace QEND {

class SGMath : public engine::Record {
public:
    struct SinTableElement {
        static void Describe(engine::Type<SinTableElement>& type);
        int32_t iAngleD1 = 0;
        int32_t iValueD4 = 0;
    };

    static constexpr int32_t iPointUnit = 10000;
    static constexpr int64_t lPointUnit = 10000;
    static constexpr int32_t iFramesPerSecond = 17;
    static constexpr int32_t iSqrtInit = 100000;

    static void Describe(engine::Type<SGMath>& type);
    SGMath();

    // Returns the sines from 0 to 90 degrees, one for each tenth of a degree.
    static const std::array<SinTableElement, 901>& sinTable();
    std::array<int32_t, 20000> randtable;  // fixed numbers from 1 to 9999, without order

    float DstToFloat(float iDst) const { return iDst / iPointUnit; }
    // Returns the direction of a vector in degrees around the up axis, counted from x. The height is ignored.
    float DirToAngleFloat(const engine::Vec3& vDirD4) const;
    // Converts seconds, as a D4 number, to frames. The result wraps when the product exceeds 32 bits.
    int32_t TimeD4ToFrames(int32_t iTime) const;
    // Converts frames to seconds, as a D4 number. The result wraps when the product exceeds 32 bits.
    int32_t FramesToTimeD4(int32_t iFrames) const;
    int32_t FloatD3ToIntD4(float fSrc) const;
    float IntD4ToFloatD3(int32_t iSrc) const { return static_cast<float>(iSrc / 10) / 1000; }
    // Returns 15000 for "1.5". Fails for a text that is no number or too large.
    int32_t StringD3ToIntD4(const std::string& strSrc) const;
    // Mixes two numbers: returns the first at 10000, the second at 0.
    int32_t LerpD4(int32_t iNum1, int32_t iNum2, int32_t iBlendD4) const;
    // Returns the square root by Newton's method, from 10 on and in ten steps at most: roots below 0.03 or above 2000
    // are inexact.
    int32_t SqrtD4(int64_t lNum) const;
    int32_t SinD4(int32_t iAngleD1) const;
    int32_t CosD4(int32_t iAngleD1) const { return SinD4(static_cast<int32_t>(static_cast<uint32_t>(iAngleD1) + 900)); }
};

}  // namespace QEND

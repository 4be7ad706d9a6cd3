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

    // From 0 to 90 degrees.
    static const std::array<SinTableElement, 901>& sinTable();
    std::array<int32_t, 20000> randtable;  // fixed numbers from 1 to 9999, without order

    float DstToFloat(float iDst) const { return iDst / iPointUnit; }
    // Degrees around the up axis, from x; the height does not count.
    float DirToAngleFloat(const engine::Vec3& vDirD4) const;
    // Both wrap beyond 32 bits.
    int32_t TimeD4ToFrames(int32_t iTime) const;
    int32_t FramesToTimeD4(int32_t iFrames) const;
    int32_t FloatD3ToIntD4(float fSrc) const;
    float IntD4ToFloatD3(int32_t iSrc) const { return static_cast<float>(iSrc / 10) / 1000; }
    // Fails for a text that is no number or too large.
    int32_t StringD3ToIntD4(const std::string& strSrc) const;
    // All of the first number at 10000, all of the second at 0.
    int32_t LerpD4(int32_t iNum1, int32_t iNum2, int32_t iBlendD4) const;
    // Ten steps at most: far from 10 it is a rough one.
    int32_t SqrtD4(int64_t lNum) const;
    int32_t SinD4(int32_t iAngleD1) const;
    int32_t CosD4(int32_t iAngleD1) const { return SinD4(static_cast<int32_t>(static_cast<uint32_t>(iAngleD1) + 900)); }
};

}  // namespace QEND

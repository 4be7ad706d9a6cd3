// A curve in a file of its own, which several components and clips can share.
#pragma once

#include "engine/assets/AssetReader.h"
#include "engine/math/Curve.h"

namespace engine {

class CurveAsset : public Asset {
public:
    static void Describe(Type<CurveAsset>& type) { type.Base<Asset>().Property("curve", &CurveAsset::GetCurve); }
    static void AddReaders(AssetReaders& readers);
    explicit CurveAsset(Ptr<Curve> curve) : curve_(std::move(curve)) {}

    const Ptr<Curve>& GetCurve() const { return curve_; }

private:
    Ptr<Curve> curve_;
};

}  // namespace engine

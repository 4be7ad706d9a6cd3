// A gradient in a file of its own, which several components can share.
#pragma once

#include "engine/assets/AssetReader.h"
#include "engine/math/Gradient.h"

namespace engine {

class GradientAsset : public Asset {
public:
    static void Describe(Type<GradientAsset>& type) {
        type.Base<Asset>().Property("gradient", &GradientAsset::GetGradient);
    }
    static void AddReaders(AssetReaders& readers);
    explicit GradientAsset(Ptr<Gradient> gradient) : gradient_(std::move(gradient)) {}

    const Ptr<Gradient>& GetGradient() const { return gradient_; }

private:
    Ptr<Gradient> gradient_;
};

}  // namespace engine

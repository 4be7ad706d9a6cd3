// Bases for parts of panels that are hidden without being destroyed (core/BaseUITransformShow.h), for scripts.
#pragma once

#include "core/Common_Base.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Text.h"
#include "ui/AtlasHolder.h"

namespace QEND {

// A part of a panel that knows its panel.
template <class T>
class BaseSubPanel : public BaseUITransformShow {
public:
    using Parameters = std::vector<engine::Value>;

    virtual void InitParent(T parent) { mParent = std::move(parent); }
    virtual void ShowPanel(const Parameters& param) = 0;
    virtual void UpdatePanel(const Parameters& param) { (void)param; }

protected:
    T mParent{};
};

// Sprites with a material for the images that show them.
class GreyAtlas : public AtlasHolder {
public:
    static void Describe(engine::Type<GreyAtlas>& type);
    engine::Ptr<engine::Material> spriteMaterial;
};

// Sets the texts and pictures of labels and images. A null one is ignored.
class Widget_Base : public Common_Base {
public:
    static void Describe(engine::Type<Widget_Base>& type);

    static void SetLabelText(engine::Text* label, const std::string& text);
    static void SetSpriteName(engine::Image* sprite, const std::string& spriteName);
    static void SetUITexture(engine::RawImage* image, const std::string& path);

    // Returns the sprites of an atlas, or that of an image, with a material that shows them grey; null if there are
    // none. The caller has to end them by DeleteGreyAtlas.
    static GreyAtlas* CreateGreyAtlas(const std::string& prefabPath);
    static GreyAtlas* CreateGreyAtlas(engine::Image* itemSprite);
    static void DeleteGreyAtlas(GreyAtlas* atlas);
};

}  // namespace QEND

// A text with links, <href param=shop>...</href>, and sprites, <quad name=ItemIco:Apple />, for scripts. Unlike a
// RichLable it is the text element itself, and the text's own markup colours it.
#pragma once

#include "engine/object/LazyComponent.h"
#include "ui/RichLable.h"

namespace QEND {

class RichText : public engine::LazyComponent<engine::Text>, public engine::ClickHandler {
public:
    static void Describe(engine::Type<RichText>& type);

    // Sizes and links are up to date when the function returns; the lines below the links follow in the next frame.
    void SetText(const std::string& text) override;
    void SetVerticesDirty() override;
    float TextWidth() const { return m_size.x; }
    float TextHeight() const { return m_size.y; }
    engine::Image* CreateImage();
    void RefreshUnderLine();

    engine::Ptr<HrefClickEvent> OnHrefClick = engine::New<HrefClickEvent>();

    void OnInitialized() override;
    void BuildMesh(engine::UiMesh& mesh) override;
    void OnPointerClick(engine::PointerEvent& event) override;

protected:
    const std::string& ShownText() const override { return m_markup.text; }

private:
    void UpdateQuadImage();

    RichMarkup m_markup;
    std::vector<RichMarkup::ImageInfo> m_sprites;
    TextPictures mImages, mUnderLines;
    engine::Vec2 m_size;
};

// Moves the characters of the text on its object apart.
class TextSpacing : public engine::MeshEffect {
public:
    static void Describe(engine::Type<TextSpacing>& type);
    void ModifyMesh(engine::UiMesh& mesh) override;

    float _textSpacing = 1;
};

}  // namespace QEND

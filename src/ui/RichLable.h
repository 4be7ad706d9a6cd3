// Makes the text on its object a rich one, for scripts: coloured parts, links with a line below them, and pictures
// between the characters. Its own `text` has the markup (RichMarkup.h); the text element gets the text without it.
#pragma once

#include "engine/object/LazyComponent.h"
#include "engine/ui/MeshEffect.h"
#include "engine/ui/PointerHandlers.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiEvent.h"
#include "ui/RichMarkup.h"

namespace QEND {

using HrefClickEvent = engine::UiEvent<std::string>;

class RichLable : public engine::LazyComponent<engine::MeshEffect>, public engine::ClickHandler {
public:
    static void Describe(engine::Type<RichLable>& type);

    // Sizes and links are up to date when the setter returns; pictures follow in the next frame.
    const std::string& text() const { return m_Text; }
    void SetText(const std::string& text);
    void Rebuild();
    engine::Transform* ImageHolder() const { return &GetTransform(); }
    float TextWidth() const { return m_size.x; }
    float TextHeight() const { return m_size.y; }

    // Raised at each click, with the parameter of the link, or with an empty text beside the links.
    engine::Ptr<HrefClickEvent> OnHrefClick = engine::New<HrefClickEvent>();
    float m_UnderLineHeight = 1;

    void OnInitialized() override;
    void ModifyMesh(engine::UiMesh& mesh) override;
    void OnPointerClick(engine::PointerEvent& event) override;
    void RefreshImage();

private:
    engine::Text* Label() const;

    std::string m_Text;
    RichMarkup m_markup;
    TextPictures m_Images;
    engine::Vec2 m_size;
};

}  // namespace QEND

/*
 * Shows links and sprites within a text element. SetVerticesDirty reads the raw text into m_markup
 * and m_sprites; BuildMesh uses these ranges to find link boxes, place sprites and measure, and
 * RefreshUnderLine draws the lines afterwards. The ranges count in the text without link tags,
 * which ShownText returns, so the reading has to come before the mesh is built.
 */
#include "ui/RichText.h"

#include <algorithm>

#include "engine/object/Runtime.h"
#include "engine/text/Encoding.h"
#include "engine/text/Pattern.h"
#include "engine/text/Text.h"
#include "ui/UiUtil.h"

namespace QEND {

using engine::UiMesh;
using engine::Vec2;

void RichText::Describe(engine::Type<RichText>& type) {
    type.Base<engine::Text>()
        .Methods<&RichText::SetVerticesDirty, &RichText::CreateImage, &RichText::RefreshUnderLine,
                 &RichText::OnPointerClick>()
        .Properties<&RichText::TextWidth, &RichText::TextHeight>()
        .Fields<&RichText::OnHrefClick>();
}

void RichText::OnInitialized() {
    engine::Text::OnCreated();
    UiUtil::ClearAllChildImmediate(GetTransform());
    SetAlignsByGeometry(true);
    SetVerticesDirty();
}

void RichText::SetText(const std::string& text) {
    // OnInitialized removes the children, so it has to run before pictures are made for the new
    // text.
    EnsureInitialized();
    engine::Text::SetText(text);
    if (InGame()) Rebuild();
}

void RichText::SetVerticesDirty() {
    engine::Text::SetVerticesDirty();
    // Each change that makes the mesh stale also reads the markup again, which keeps ranges and
    // text in step.
    if (InGame()) UpdateQuadImage();
}

void RichText::UpdateQuadImage() {
    static const engine::Pattern sprite("<quad name=(.+?) />", engine::Pattern::SingleLine);
    m_markup = RichMarkup::ReadLinks(GetText());
    m_sprites.clear();
    for (const auto& match : sprite.FindAll(m_markup.text)) {
        RichMarkup::ImageInfo info;
        // The pattern gives bytes, the mesh needs UTF-16 units. For "你" followed by the tag of
        // ItemIco:Apple, the match begins at byte 3 but at unit 1, and its 27 units end at 28.
        info.StartIndex = engine::Utf16Length(std::string_view(m_markup.text).substr(0, match.ByteBegin()));
        info.EndIndex = info.StartIndex + engine::Utf16Length(match[0]);
        info.Name = engine::Trim(match[1]);
        engine::Image& picture = *mImages.GetOrMakeVisibleImage(m_sprites.size(), GetTransform());
        TextPictures::ShowSprite(picture, info.Name);
        m_sprites.push_back(std::move(info));
    }
    mImages.HideImagesFrom(m_sprites.size());
}

engine::Image* RichText::CreateImage() {
    // This pool is empty at each call, so a new picture is made, which mImages neither reuses nor
    // hides.
    TextPictures pictures;
    return pictures.GetOrMakeVisibleImage(0, GetTransform());
}

void RichText::BuildMesh(UiMesh& mesh) {
    size_t firstCorner = mesh.size();
    engine::Text::BuildMesh(mesh);
    // The mesh may hold corners already, while ranges count from the start of this text. The work
    // is done on a copy, which keeps its length and is written back at the end.
    UiMesh ownMesh(mesh.begin() + firstCorner, mesh.end());
    m_markup.UpdateLinkBoxes(ownMesh, *this);  // the boxes include the squares of the sprites

    float right = ownMesh.empty() ? 0 : ownMesh.front().position.x;
    for (size_t k = 0; k < m_sprites.size(); ++k) {
        const auto corners = CornersOf(ownMesh, m_sprites[k]);
        engine::RectTransform& rect = mImages.GetOrMakeVisibleImage(k, GetTransform())->Rectangle();
        Vec2 size = corners.empty() ? Vec2() : Vec2{FontSize(), FontSize()};  // the text may be cut off before it
        rect.SetSize(size);
        if (size == Vec2()) continue;
        // The sprite's upper left corner is where the tag begins; the square that the text keeps free for it shrinks to
        // a point.
        Vec2 tagStart{corners.front().position.x, corners.front().position.y};
        rect.SetAnchors(Rectangle().Pivot(), Rectangle().Pivot());
        rect.SetAnchoredPosition(tagStart + Vec2{size.x / 2, -size.y / 2});
        right = std::max(right, tagStart.x + size.x);
        // The corners stay in the mesh, as removing them would shift the ranges behind. Their
        // width is lost to the measuring, so `right` carries it.
        std::ranges::fill(corners.subspan(1), corners.front());
    }
    // Transparent characters count: a text that fades in later has its size already.
    m_size = MeasureText(ownMesh, FontSize(), true, right);

    for (auto& link : m_markup.links) {
        link.color = GetColor();
        for (const engine::UiVertex& corner : CornersOf(ownMesh, link)) {
            // A corner coloured by the text's own markup overrides the base colour; if there are
            // several colours, the last one wins.
            if (corner.color != GetColor()) link.color = corner.color;
        }
    }
    std::ranges::copy(ownMesh, mesh.begin() + firstCorner);
    // One pending call is enough for several builds, since it reads the boxes when it runs.
    if (InGame() && !IsScheduled<&RichText::RefreshUnderLine>()) Schedule<&RichText::RefreshUnderLine>(0);
}

void RichText::RefreshUnderLine() {
    const float height = UnderlineHeight(Rectangle(), 1);
    // Counts on over all links, so a link on two lines takes two pictures.
    size_t line = 0;
    for (const auto& link : m_markup.links) {
        for (const engine::Rect& box : link.Boxes) {
            engine::Image& picture = *mUnderLines.GetOrMakeVisibleImage(line++, GetTransform());
            picture.Owner().SetName("line");
            picture.SetColor(link.color);
            engine::RectTransform& rect = picture.Rectangle();
            rect.SetAnchors(Rectangle().Pivot(), Rectangle().Pivot());
            // The middle of the box: x 10 and width 40 give 30.
            rect.SetAnchoredPosition({box.x + box.width / 2, box.y - 0.5f});
            rect.SetSize({box.width, height});
        }
    }
    mUnderLines.HideImagesFrom(line);
}

void RichText::OnPointerClick(engine::PointerEvent& event) {
    // Unlike in RichLable, a click beside the links raises nothing.
    if (const auto* link = m_markup.FindLinkUnderPointer(Rectangle(), event)) OnHrefClick->Invoke(link->Param);
}

void TextSpacing::Describe(engine::Type<TextSpacing>& type) {
    type.Base<engine::MeshEffect>().Fields<&TextSpacing::_textSpacing>();
}

// The last character stays where it is.
void TextSpacing::ModifyMesh(UiMesh& mesh) {
    // Each character moves left by the spacing times the number of characters behind it. With 18
    // corners and a spacing of 1, the three characters move by 2, 1 and 0.
    for (size_t i = 0; i < mesh.size(); ++i)
        mesh[i].position.x -= static_cast<float>((mesh.size() - 1 - i) / cornersPerUnit) * _textSpacing;
}

}  // namespace QEND

/*
 * Turns marked-up text into plain text with ranges, and applies the ranges to the mesh that the
 * text element builds. SetText leads to Rebuild, which reads the markup and hands the plain text
 * to the label; ModifyMesh then measures, colours, draws the lines and notes where pictures go.
 * RefreshImage places the pictures later from these notes, and clicks are tested against the same
 * link boxes. All steps share m_markup, so its ranges must belong to the text that the mesh was
 * built from.
 */
#include "ui/RichLable.h"

#include <algorithm>

#include "ui/UiUtil.h"

namespace QEND {

using engine::UiMesh;
using engine::UiVertex;
using engine::Vec2;

namespace {

// A solid character that is put before every text and hidden: the lines below links are drawn with a point out of its
// middle.
constexpr std::string_view sampleBlock = "<size=4>█</size>";
// In UTF-16 units: the opening tag has 8, the block 1 and the closing tag 7, so 16 in all, with
// the block at index 8. Both numbers must change with sampleBlock.
constexpr size_t sampleUnits = 16, sampleGlyph = 8;

void Hide(UiVertex& corner) { corner.color = {0, 0, 0, 0}; }

}  // namespace

void RichLable::Describe(engine::Type<RichLable>& type) {
    using Self = RichLable;
    type.Base<engine::MeshEffect>()
        .Property<&Self::text, &Self::SetText>()
        .SettableInContent()
        .Methods<&Self::Rebuild>()
        .Properties<&Self::ImageHolder, &Self::TextWidth, &Self::TextHeight>()
        .Fields<&Self::OnHrefClick, &Self::m_UnderLineHeight>()
        .Methods<&Self::OnPointerClick, &Self::RefreshImage>();
}

engine::Text* RichLable::Label() const { return GetComponent<engine::Text>(); }

void RichLable::OnInitialized() {
    UiUtil::ClearAllChildImmediate(GetTransform());
    if (!m_Text.empty()) Rebuild();
}

void RichLable::SetText(const std::string& text) {
    if (text == m_Text) return;
    // Initialization clears the children and rebuilds from a text that is already there, so it
    // comes before m_Text changes.
    EnsureInitialized();
    m_Text = text;
    if (!InGame()) return;
    Rebuild();
    engine::Text* label = Label();
    if (!label) return;
    label->Rebuild();
    if (Running() || !Enabled()) return;
    // Nobody calls ModifyMesh() for a text out of sight, but its size has to be right.
    UiMesh mesh = label->GetOrBuildMesh();
    ModifyMesh(mesh);
}

void RichLable::Rebuild() {
    engine::Text* label = Label();
    if (!label) return;
    m_markup = RichMarkup::Read(m_Text, sampleBlock, label->FontSize());
    label->SetText(m_markup.text);
}

void RichLable::ModifyMesh(UiMesh& mesh) {
    if (!Label()) return;  // its object has a picture, not a text
    Vec2 solidUv;
    // A shorter mesh doesn't hold the whole sample: then nothing is hidden, and solidUv stays
    // zero.
    if (mesh.size() >= sampleUnits * cornersPerUnit) {
        for (const UiVertex& corner : CornersOf(mesh, {sampleGlyph, sampleGlyph + 1}))
            solidUv += corner.uv / float{cornersPerUnit};
        UiVertex hidden = mesh.front();
        Hide(hidden);
        // All 96 corners move to the first one, so the sample covers no area and, being
        // transparent, doesn't widen the measured size.
        std::ranges::fill(CornersOf(mesh, {0, sampleUnits}), hidden);
    }
    m_size = MeasureText(mesh, Label()->FontSize());

    // Colours come before the lines, as a line takes the colour of its link's first corner.
    for (const auto& range : m_markup.colors) {
        engine::Color color = UiUtil::ToColor(range.hex, Label()->GetColor());
        for (UiVertex& corner : CornersOf(mesh, range)) corner.color = color;
    }

    m_markup.UpdateLinkBoxes(mesh, *Label());
    UiMesh lines;
    const float height = UnderlineHeight(Label()->Rectangle(), m_UnderLineHeight);
    for (const auto& link : m_markup.links) {
        for (const engine::Rect& box : link.Boxes)
            AddQuad(lines, {box.x, box.y - height, box.width, height}, {solidUv.x, solidUv.y, 0, 0},
                    CornersOf(mesh, link).front().color);
    }

    for (auto& image : m_markup.images) {
        const auto corners = CornersOf(mesh, image);
        image.Size = {};
        if (corners.empty()) continue;  // the text was cut off before the picture
        const engine::Vec3 start = corners.front().position;
        Vec2 sum;
        // The size is the reach to the right and down from the first corner, the mean of the
        // corners is the middle.
        for (UiVertex& corner : corners) {
            sum += Vec2{corner.position.x, corner.position.y};
            image.Size = {std::max(image.Size.x, corner.position.x - start.x),
                          std::max(image.Size.y, start.y - corner.position.y)};
            Hide(corner);
        }
        image.Position = sum / static_cast<float>(corners.size());
    }
    // Lines go in last, so they shift no range and don't count in m_size.
    mesh.insert(mesh.end(), lines.begin(), lines.end());
    if (!IsScheduled<&RichLable::RefreshImage>()) Schedule<&RichLable::RefreshImage>(0);
}

void RichLable::RefreshImage() {
    if (!Label()) return;
    for (size_t i = 0; i < m_markup.images.size(); ++i) {
        const auto& info = m_markup.images[i];
        engine::Image& picture = *m_Images.GetOrMakeVisibleImage(i, GetTransform());
        engine::RectTransform& rect = picture.Rectangle();
        Vec2 pivot = Label()->Rectangle().Pivot();
        // Places in the mesh are relative to the text's pivot; with the anchors there,
        // info.Position fits as it is.
        rect.SetAnchors(pivot, pivot);
        rect.SetAnchoredPosition(info.Position);
        rect.SetSize(info.Size * info.Scale);
        picture.SetPreserveAspect(true);
        TextPictures::ShowSprite(picture, info.Name);
    }
    m_Images.HideImagesFrom(m_markup.images.size());
}

void RichLable::OnPointerClick(engine::PointerEvent& event) {
    const auto* link = Label() ? m_markup.FindLinkUnderPointer(Label()->Rectangle(), event) : nullptr;
    OnHrefClick->Invoke(link ? link->Param : "");
}

}  // namespace QEND

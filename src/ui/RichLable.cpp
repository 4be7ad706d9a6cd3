#include "ui/RichLable.h"

#include <algorithm>

#include "ui/UiUtil.h"

namespace QEND {

using engine::UiMesh;
using engine::UiVertex;
using engine::Vec2;

namespace {

// A solid character before every text: lines are drawn with a point out of its middle. It is hidden.
constexpr std::string_view sample = "<size=4>█</size>";
constexpr size_t sampleUnits = 16, sampleGlyph = 8;

void Hide(UiVertex& corner) { corner.color = {0, 0, 0, 0}; }

}  // namespace

void RichLable::Describe(engine::Type<RichLable>& type) {
    using Self = RichLable;
    type.Base<engine::MeshEffect>()
        .Property<&Self::text, &Self::SetText>()
        .Stored()
        .Methods<&Self::Rebuild>()
        .Properties<&Self::ImageHolder, &Self::TextWidth, &Self::TextHeight>()
        .Fields<&Self::OnHrefClick, &Self::m_UnderLineHeight>()
        .Methods<&Self::OnPointerClick, &Self::RefreshImage>();
}

engine::Text* RichLable::Label() const { return GetComponent<engine::Text>(); }

void RichLable::OnMade() {
    UiUtil::ClearAllChildImmediate(GetTransform());
    if (!m_Text.empty()) Rebuild();
}

void RichLable::SetText(const std::string& text) {
    if (text == m_Text) return;
    Make();
    m_Text = text;
    if (!InGame()) return;
    Rebuild();
    engine::Text* label = Label();
    if (!label) return;
    label->Rebuild();
    if (Running() || !Enabled()) return;
    // Out of sight nobody asks it to change the mesh, and the size is wanted all the same.
    UiMesh mesh = label->Mesh();
    ModifyMesh(mesh);
}

void RichLable::Rebuild() {
    engine::Text* label = Label();
    if (!label) return;
    m_markup = RichMarkup::Read(m_Text, sample, label->FontSize());
    label->SetText(m_markup.text);
}

void RichLable::ModifyMesh(UiMesh& mesh) {
    if (!Label()) return;  // it lies on a picture
    Vec2 solid;
    if (mesh.size() >= sampleUnits * cornersPerUnit) {
        for (size_t i = 0; i < cornersPerUnit; ++i)
            solid += mesh[sampleGlyph * cornersPerUnit + i].uv / float{cornersPerUnit};
        UiVertex hidden = mesh.front();
        Hide(hidden);
        std::fill_n(mesh.begin(), sampleUnits * cornersPerUnit, hidden);
    }
    m_size = MeasureText(mesh, Label()->FontSize());

    for (const auto& range : m_markup.colors) {
        engine::Color color = UiUtil::ToColor(range.hex, Label()->GetColor());
        for (size_t i = range.StartIndex * cornersPerUnit; i < std::min(range.EndIndex * cornersPerUnit, mesh.size());
             ++i)
            mesh[i].color = color;
    }

    m_markup.PlaceLinks(mesh, *Label());
    size_t glyphs = mesh.size();
    const float height = LineHeight(Label()->Rectangle(), m_UnderLineHeight);
    for (const auto& link : m_markup.links) {
        for (const engine::Rect& box : link.Boxes) {
            size_t line = mesh.size();
            AddQuad(mesh, {box.x, box.y - height, box.width, height}, {solid.x, solid.y, 0, 0},
                    mesh[link.StartIndex * cornersPerUnit].color);
            for (; line < mesh.size(); ++line) mesh[line].uv = solid;
        }
    }

    for (auto& image : m_markup.images) {
        size_t first = image.StartIndex * cornersPerUnit, end = std::min(image.EndIndex * cornersPerUnit, glyphs);
        image.Size = {};
        if (first >= end) continue;  // it was cut off, and shows nothing
        Vec2 sum;
        for (size_t i = first; i < end; ++i) {
            sum += Vec2{mesh[i].position.x, mesh[i].position.y};
            image.Size = {std::max(image.Size.x, mesh[i].position.x - mesh[first].position.x),
                          std::max(image.Size.y, mesh[first].position.y - mesh[i].position.y)};
            Hide(mesh[i]);
        }
        image.Position = sum / static_cast<float>(end - first);
    }
    if (!IsScheduled<&RichLable::RefreshImage>()) Schedule<&RichLable::RefreshImage>(0);
}

void RichLable::RefreshImage() {
    if (!Label()) return;
    for (size_t i = 0; i < m_markup.images.size(); ++i) {
        const auto& info = m_markup.images[i];
        engine::Image& picture = *m_Images.At(i, GetTransform());
        engine::RectTransform& rect = picture.Rectangle();
        Vec2 pivot = Label()->Rectangle().Pivot();
        rect.SetAnchors(pivot, pivot);
        rect.SetAnchoredPosition(info.Position);
        rect.SetSize(info.Size * info.Scale);
        picture.SetPreserveAspect(true);
        TextPictures::ShowSprite(picture, info.Name);
    }
    m_Images.HideFrom(m_markup.images.size());
}

void RichLable::OnPointerClick(engine::PointerEvent& event) {
    const auto* link = Label() ? m_markup.LinkAt(Label()->Rectangle(), event) : nullptr;
    OnHrefClick->Invoke(link ? link->Param : "");
}

}  // namespace QEND

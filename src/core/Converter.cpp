/*
 * Splits text at separators and parses the pieces into float vectors by their position. A single
 * vector needs enough pieces and ignores surplus ones, while a list takes whole groups until too
 * few pieces remain.
 */
#include "core/Converter.h"

#include <array>

namespace QEND {
namespace {

template <size_t count>
std::array<float, count> ParseNumbers(const std::vector<std::string>& pieces, size_t from = 0) {
    std::array<float, count> numbers;
    // at() throws std::out_of_range when pieces are missing, instead of reading past the end.
    for (size_t i = 0; i < count; ++i) numbers[i] = engine::Parse<float>(pieces.at(from + i));
    return numbers;
}

// Pieces that do not make up a whole vector at the end are passed over.
template <size_t count, class UseVector>
void ForEachVector(const std::string& vec, UseVector&& useVector) {
    const auto pieces = Converter::ConvertStringList(vec);
    // There is at least one piece, so front() is valid. Empty text, or text that begins with a
    // separator, gives no vectors.
    if (pieces.front().empty()) return;
    // With a count of 2, "1,2,3,4,5" gives (1, 2) and (3, 4).
    for (size_t i = 0; i + count <= pieces.size(); i += count) useVector(ParseNumbers<count>(pieces, i));
}

}  // namespace

void Converter::Describe(engine::Type<Converter>& type) {
    type.Statics<&Converter::ConvertStringList>()
        .Static("ConvertNumericList", &Converter::ConvertNumericList<double>)
        .Statics<&Converter::ConvertVector2D, &Converter::ConvertVector3D, &Converter::ConvertVector4D,
                 &Converter::ConvertVector2DList, &Converter::ConvertVector3DList>();
}

std::vector<std::string> Converter::ConvertStringList(const std::string& vec) {
    // Starting with one empty piece keeps back() valid for the first character.
    std::vector<std::string> pieces(1);
    for (char c : vec) {
        // Neighbouring separators are not merged: "1, 2" gives "1", an empty piece and "2".
        if (c == ',' || c == ' ' || c == '|')
            pieces.emplace_back();
        else
            pieces.back() += c;
    }
    return pieces;
}

engine::Vec2 Converter::ConvertVector2D(const std::string& vec) {
    auto [x, y] = ParseNumbers<2>(ConvertStringList(vec));
    return {x, y};
}

engine::Vec3 Converter::ConvertVector3D(const std::string& vec) {
    auto [x, y, z] = ParseNumbers<3>(ConvertStringList(vec));
    return {x, y, z};
}

engine::Vec4 Converter::ConvertVector4D(const std::string& vec) {
    auto [x, y, z, w] = ParseNumbers<4>(ConvertStringList(vec));
    return {x, y, z, w};
}

std::vector<engine::Vec2> Converter::ConvertVector2DList(const std::string& vec) {
    std::vector<engine::Vec2> vectors;
    ForEachVector<2>(vec, [&](const auto& n) { vectors.push_back({n[0], n[1]}); });
    return vectors;
}

std::vector<engine::Vec3> Converter::ConvertVector3DList(const std::string& vec) {
    std::vector<engine::Vec3> vectors;
    ForEachVector<3>(vec, [&](const auto& n) { vectors.push_back({n[0], n[1], n[2]}); });
    return vectors;
}

}  // namespace QEND

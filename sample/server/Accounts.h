// The file that keeps accounts and roles from one run of the server to the next.
#pragma once

#include <algorithm>
#include <array>
#include <concepts>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "engine/text/Format.h"
#include "engine/text/Json.h"
#include "engine/type/Type.h"
#include "server/Growth.h"

namespace sample {

struct World;

// A missing file is an empty one. Throws std::runtime_error with file and line when anything in it can't be read: what
// is left out here would be gone with the next save.
void LoadAccounts(World& world, const std::string& path);
// After a failure, which is logged, the old file is still whole.
bool SaveAccounts(const World& world, const std::string& path);

engine::Json SaveAttributes(const Attributes& attributes);
Attributes LoadAttributes(const engine::Json& json);
// Reads what `Regrow` has given him, and gives him what today's tables say in its place. Accounts from before don't
// have it `kept`: what the first tables that know of it say is taken for what he has.
void ReadGiven(const World& world, Role& role, const engine::Json* kept, Given& given, const Attributes& now);
// Numbers by ids, as a part of somebody's section.
engine::Json WriteCounts(const std::map<int32_t, int32_t>& counts);
std::map<int32_t, int32_t> ReadCounts(const engine::Json& json);
// Refuses a number that T can't hold: the next save would write another one.
template <std::integral T = int32_t>
T ReadInt(const engine::Json& number) {
    if (!std::in_range<T>(number.Int()))
        throw engine::TypeMismatch(engine::Format("line {0}: {1} is out of range", number.Line(), number.Int()));
    return static_cast<T>(number.Int());
}
inline int32_t ReadNumber(const engine::Json& section, std::string_view name) { return ReadInt(section.At(name)); }
// The numbers of a list, in their order.
template <class List>
engine::Json WriteNumbers(const List& list) {
    engine::Json json = engine::Json::Array();
    for (auto number : list) json.Add(number);
    return json;
}
template <class T, size_t N>
void ReadNumbers(const engine::Json& json, std::array<T, N>& list) {
    for (size_t i = 0; i < std::min(N, json.Items().size()); ++i) list[i] = ReadInt<T>(json.Items()[i]);
}
template <class List>
void ReadNumbers(const engine::Json& json, List& list) {
    for (const engine::Json& number : json.Items()) list.insert(list.end(), ReadInt<typename List::value_type>(number));
}

}  // namespace sample

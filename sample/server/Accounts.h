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

// Reads the accounts, and what features keep for the whole world; a missing file is an empty one. Throws
// std::runtime_error with file and line when anything in it can't be read: if that were skipped, the next save would
// drop it.
void LoadAccounts(World& world, const std::string& path);
// Returns false after a failure, which is logged. The old file is still whole then.
bool SaveAccounts(const World& world, const std::string& path);

engine::Json WriteAttributes(const Attributes& attributes);
Attributes ReadAttributes(const engine::Json& json);
// Replaces what worn things and the like had given the role (`saved`) by what today's tables give for them
// (`newGains`). In older accounts `saved` is null: the role is taken to have `newGains` already, and nothing changes.
void ReplaceSavedGains(const World& world, Role& role, const engine::Json* saved, TemporaryGains& applied,
                       const Attributes& newGains);
// Writes numbers by their ids, as a part of a feature's section. ReadCounts reads them.
engine::Json WriteCounts(const std::map<int32_t, int32_t>& counts);
std::map<int32_t, int32_t> ReadCounts(const engine::Json& json);
// Reads a whole number. Throws when T can't hold it: the next save would write another one.
template <std::integral T = int32_t>
T ReadInt(const engine::Json& number) {
    if (!std::in_range<T>(number.Int()))
        throw engine::TypeMismatch(engine::Format("line {0}: {1} is out of range", number.Line(), number.Int()));
    return static_cast<T>(number.Int());
}
inline int32_t ReadRequiredInt(const engine::Json& section, std::string_view name) { return ReadInt(section.At(name)); }
// Writes the numbers of a list in their order. ReadNumbers reads them.
template <class List>
engine::Json WriteNumbers(const List& list) {
    engine::Json json = engine::Json::Array();
    for (auto number : list) json.Add(number);
    return json;
}
// Both throw for an item that isn't a whole number, or that the list can't hold. This one reads as many numbers as
// `json` and the list both have; further ones in the list keep their values.
template <class T, size_t N>
void ReadNumbers(const engine::Json& json, std::array<T, N>& list) {
    for (size_t i = 0; i < std::min(N, json.Items().size()); ++i) list[i] = ReadInt<T>(json.Items()[i]);
}
template <class List>
void ReadNumbers(const engine::Json& json, List& appendTo) {
    for (const engine::Json& number : json.Items())
        appendTo.insert(appendTo.end(), ReadInt<typename List::value_type>(number));
}

}  // namespace sample

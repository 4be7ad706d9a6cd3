#include "engine/io/Preferences.h"

#include <cmath>
#include <limits>
#include <optional>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/text/Json.h"

namespace engine {
namespace {

// Renames the file to a free name, so that not even an older broken one is lost. Returns its path.
std::string RenameBrokenFile(const std::string& path) {
    std::string name = path + ".broken";
    for (int number = 2; files::Exists(name); ++number) name = path + "." + std::to_string(number) + ".broken";
    try {
        files::Rename(path, name);
        return name;
    } catch (const FileError&) {
        // Where nothing can be renamed, nothing will replace the file either.
        return path;
    }
}

std::string DefaultPath() {
    const std::string& folder = Shared<Folders>().persistent;
    return folder.empty() ? folder : folder + "/preferences.json";
}

// Calls the method on the Preferences of the running game.
template <auto method, class R, class... A>
R CallOnShared(A... arguments) {
    return (Shared<Preferences>().*method)(arguments...);
}

}  // namespace

void Preferences::Describe(Type<Preferences>& type) {
    type.Static("GetInt", &CallOnShared<&Preferences::GetInt, int32_t, std::string, int32_t>)
        .Defaults(0)
        .Static("GetFloat", &CallOnShared<&Preferences::GetFloat, float, std::string, float>)
        .Defaults(0.0f)
        .Static("GetText", &CallOnShared<&Preferences::GetText, std::string, std::string, std::string>)
        .Defaults("")
        .Static("SetInt", &CallOnShared<&Preferences::SetInt, void, std::string, int32_t>)
        .Static("SetFloat", &CallOnShared<&Preferences::SetFloat, void, std::string, float>)
        .Static("SetText", &CallOnShared<&Preferences::SetText, void, std::string, std::string>)
        .Static("Has", &CallOnShared<&Preferences::Has, bool, std::string>)
        .Static("Delete", &CallOnShared<&Preferences::Delete, void, std::string>)
        .Static("Save", &CallOnShared<&Preferences::Save, bool>);
}

Preferences::Preferences() : Preferences(DefaultPath()) {}

Preferences::Preferences(std::string path) : path_(std::move(path)) {
    if (!files::Exists(path_)) return;
    try {
        Load();
    } catch (const std::exception& problem) {
        log::Error("broken preferences, kept as " + RenameBrokenFile(path_) + ": " + problem.what());
        hasUnsavedChanges_ = true;
    }
}

void Preferences::Load() {
    std::string problem;
    const Json file = Json::Parse(files::ReadText(path_));
    for (const auto& [key, value] : file.Members()) {
        if (value.Is(Json::Kind::Text)) {
            values_[key] = value.Text();
        } else if (value.Is(Json::Kind::Int) && std::in_range<int32_t>(value.Int())) {
            values_[key] = static_cast<int32_t>(value.Int());
        } else if (value.Is(Json::Kind::Number) && std::abs(value.Number()) <= std::numeric_limits<float>::max()) {
            values_[key] = static_cast<float>(value.Number());
        } else {
            problem = "line " + std::to_string(value.Line()) + ": no value that \"" + key + "\" can have";
        }
    }
    if (!problem.empty()) throw TypeMismatch(problem);
}

void Preferences::SetFloat(std::string_view key, float value) {
    if (std::isfinite(value)) return Set(key, value);
    log::Error("preference " + std::string(key) + " is given no finite number");
}

void Preferences::Set(std::string_view key, Value value) {
    auto found = values_.find(key);
    if (found == values_.end()) {
        values_.emplace(key, std::move(value));
    } else if (found->second != value) {
        found->second = std::move(value);
    } else {
        return;
    }
    hasUnsavedChanges_ = true;
}

void Preferences::Delete(std::string_view key) {
    auto found = values_.find(key);
    if (found == values_.end()) return;
    values_.erase(found);
    hasUnsavedChanges_ = true;
}

bool Preferences::Save() {
    if (!hasUnsavedChanges_ || path_.empty()) return true;
    // One line for each value: a file that a person may look into.
    std::string text = "{";
    const char* separator = "\n";
    for (const auto& [key, value] : values_) {
        Json json = std::visit([](const auto& stored) { return Json(stored); }, value);
        text.append(separator).append(Json(key).Write()).append(": ").append(json.Write());
        separator = ",\n";
    }
    text += "\n}\n";
    try {
        files::WriteAtomically(path_, text);
    } catch (const FileError& failure) {
        log::Error(std::string("preferences are not saved: ") + failure.what());
        return false;
    }
    hasUnsavedChanges_ = false;
    return true;
}

}  // namespace engine

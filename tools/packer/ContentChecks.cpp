#include "packer/ContentChecks.h"

#include <filesystem>
#include <lua.hpp>
#include <memory>
#include <optional>

#include "config/GameDBMgr.h"
#include "config/MapDescs.h"
#include "engine/assets/AssetPath.h"
#include "engine/base/Find.h"
#include "engine/io/Files.h"
#include "engine/localisation/CsvReader.h"
#include "engine/sequence/SequenceEvent.h"
#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "engine/text/ParseError.h"
#include "engine/text/Pattern.h"
#include "engine/text/Text.h"
#include "engine/ui/MethodBinding.h"

namespace packer {
namespace {

using engine::Json;

constexpr std::string_view textFolder = "Data/Localization/", mapFolder = "Data/MapData/", atlasFolder = "UI/Atlas/",
                           skillFolder = "Data/skill/", skillDisplays = "Data/skill/SkillClassDisplayDesc.xml";
// Fields of templates and scenes that name a clip.
constexpr std::string_view clipFields[] = {"defaultClip",      "AnimName",        "strAnimationName",
                                           "mStandActionName", "mIdleActionName", "mEnterActionName"};
constexpr std::string_view controlClasses[] = {"Button", "Toggle", "Slider", "ScrollView", "InputField"};
constexpr std::string_view graphicClasses[] = {"Image", "RawImage", "Text"};
constexpr const char *panelTable = "t_MainPanelUI", *uiRoot = "UI/Prefabs/root/FirstRes/uUIRoot.template";
// Functions that open the panel which is their last argument.
constexpr std::string_view panelOpeners[] = {"OpenOnClick", "ShowDialog", "ShowPanel"};

template <class Record>
void ReadAs(const engine::XmlElement& row) {
    QEND::ReadRecord(*engine::New<Record>(), row);
}

std::string LinePrefix(const std::string& path, size_t line) { return engine::Format("{0}: line {1}: ", path, line); }

// Returns whether the script has this sign or name there. An index before the first token or after the last gives
// false.
bool IsAt(const std::vector<LuaToken>& tokens, size_t at, std::string_view sign) {
    return at < tokens.size() && tokens[at].Is(sign);
}
// Returns whether the script gives a value to the name there, or to a column of this name.
bool IsAssigned(const std::vector<LuaToken>& tokens, size_t at) {
    return IsAt(tokens, at + 1, "=") && !IsAt(tokens, at + 2, "=");
}
// Returns the text there, or null. A text that is put together of several parts is known only to the running game.
const LuaToken* FindTextAt(const std::vector<LuaToken>& tokens, size_t at) {
    const bool isWhole = at < tokens.size() && tokens[at].kind == LuaToken::Kind::Text && !IsAt(tokens, at + 1, ".");
    return isWhole ? &tokens[at] : nullptr;
}

}  // namespace

void ContentChecks::AddError(const std::string& path, size_t line, const std::string& problem) {
    errors_.push_back(LinePrefix(path, line) + problem);
}
void ContentChecks::AddHint(const std::string& path, size_t line, const std::string& problem) {
    hints_.push_back(LinePrefix(path, line) + problem);
}

std::string ContentChecks::Read(const std::string& path) const { return engine::files::ReadText(folder_ + "/" + path); }

bool ContentChecks::CheckIsUtf8(const std::string& path, const std::string& text) {
    const bool isUnicode = engine::ToValidUtf8(engine::BytesOf(text)) == text;
    if (!isUnicode) hints_.push_back(path + ": this is not saved as UTF-8; save it so in your editor");
    return isUnicode;
}

void ContentChecks::Run() {
    for (const auto& [path, file] : files_) {
        if (path.starts_with(textFolder) && path.ends_with(".csv")) CheckTranslations(path);
        if (path.ends_with(".clip")) tables_.AddName(TableList::Clips, std::string(engine::Stem(path)));
    }
    if (!areTextsKnown_) textKeys_.clear();  // so that no text counts as missing
    for (const auto& [path, file] : files_) {
        if (path.starts_with("Files/")) continue;
        if (path.ends_with(".lua")) CheckScript(path);
        if (path.ends_with(".xml")) CheckXml(path);
        if (path.ends_with(TableList::Extension)) ReadTableDescriptions(path);
        if (!path.ends_with(".template") && !path.ends_with(".scene")) continue;
        try {
            const Json json = Json::ParseContentFile(Read(path));
            names_.AddSceneObject(std::string(engine::Stem(path)));
            CheckObjects(path, json);
            if (path.starts_with(atlasFolder)) AddAtlasPictures(path, json);
        } catch (const engine::ParseError&) {
            // Told when the asset was loaded. Nothing that may stand in it is missing.
            areObjectsKnown_ = false;
            if (path.starts_with(atlasFolder)) tables_.AddName(TableList::Pictures, TableChecks::AnyName);
        }
    }
    CheckRequiredFiles();
    for (const auto& [path, line, panel] : openedPanels_) {
        if (!tables_.MayHaveName(TableList::Panels, panel)) AddHint(path, line, "there is no panel " + panel);
    }
    CheckPanels();
    FindUnreferencedTableScripts();
    CheckTables();
    CheckNamesInScripts();
}

// --- Tables

void ContentChecks::ReadTableDescriptions(const std::string& path) {
    try {
        tables_.Descriptions().Read(path, Read(path));
    } catch (const engine::ParseError& failure) {
        hints_.push_back(path + ": " + failure.what());
        hasUnreadableScript_ = true;
    }
}

// Checks the files and panels that every world needs. Panels get their names from scripts.
void ContentChecks::CheckRequiredFiles() {
    const TableDescription* world = tables_.Descriptions().Find("World");
    if (!world) return;
    for (const Column& column : world->columns) {
        for (const std::string& name : column.values) {
            for (const std::string& target : column.refersTo) {
                const std::string file = engine::ReplaceAll(target, "*", name);
                if (target == TableList::Panels)
                    openedPanels_.push_back({world->path, static_cast<int>(column.line), name});
                else if (!files_.contains(file))
                    AddError(world->path, column.line, file + " is missing, and the game can't start without it");
            }
        }
    }
}

void ContentChecks::CheckTables() {
    const std::string first = std::string(TableScripts::FirstScript) + ".lua";
    if (!files_.contains(first) || hasUnreadableScript_) return;
    if (tables_.Descriptions().All().empty())
        return AddHint(first, 1, "no .table files beside it describe the tables; copy those of sample/content");
    const auto mistakes = tables_.Descriptions().FindMistakes();
    hints_.insert(hints_.end(), mistakes.begin(), mistakes.end());
    if (!mistakes.empty()) return;
    try {
        tables_.Run(folder_);
        for (const auto& [scene, types] : tables_.MapTypesByScene()) {
            if (!areObjectsKnown_ || !files_.contains(scene)) continue;
            if (!MayIncludeAny(cameras_, scene)) AddHint(scene, 1, "this scene needs a camera with the tag MainCamera");
            if (types.contains("31") && !MayIncludeAny(countdowns_, scene))
                AddHint(
                    scene, 1,
                    "this scene needs an object with the component DungeonMono, since t_map gives it type 31; without "
                    "it monsters stay invisible");
        }
    } catch (const engine::ScriptError& failure) {
        // "Lua/Config/Items:12: attempt to index a nil value", and the calls that have led there, each in a line.
        const auto lines = engine::Split(std::string_view(failure.what()), '\n');
        std::string_view problem = lines.front();
        for (const std::string_view each : lines) {
            const auto parts = engine::Split(engine::Trim(each), ':');
            const auto line = parts.size() > 2 ? engine::TryParse<size_t>(parts[1]) : std::nullopt;
            if (!line) continue;
            if (each == problem) problem.remove_prefix(parts[2].data() - each.data() + 1);
            const std::string path = std::string(parts[0]) + ".lua";
            if (files_.contains(path)) return AddError(path, *line, std::string(problem));
        }
        AddError(first, 1, std::string(lines.front()));
    }
}

// Returns whether the scene or template at `path` is one of `files`, or contains one. Also true if a part of it can't
// be read.
bool ContentChecks::MayIncludeAny(const std::set<std::string>& files, const std::string& path) const {
    std::vector<std::string> included{path};
    for (size_t i = 0; i < included.size(); ++i) {
        const FileRecord& file = files_.at(included[i]);
        if (files.contains(included[i]) || file.kind.empty()) return true;  // what can't be read has been told
        for (const std::string& other : file.dependencies) {
            if (!engine::Contains(included, other)) included.push_back(other);
        }
    }
    return false;
}

// --- Texts

void ContentChecks::CheckTranslations(const std::string& path) {
    std::string text = Read(path);
    if (!CheckIsUtf8(path, text)) {
        areTextsKnown_ = false;
        return;
    }
    engine::CsvReader rows(text);
    std::map<std::string, size_t> lines;
    std::vector<std::string> cells;
    try {
        std::vector<std::string> languages;  // the head of the table
        while (rows.Next(cells)) {
            if (languages.empty()) languages = cells;
            if (std::ranges::all_of(cells, &std::string::empty)) continue;  // as spreadsheets leave them at the end
            const bool hasTooMany = cells.size() > languages.size();        // the game reads no such table
            if (const size_t line = rows.UnclosedQuotesLine()) {
                (hasTooMany ? errors_ : hints_)
                    .push_back(LinePrefix(path, line) +
                               "the quote that opens here is never closed, so the rows after it are lost; add a \" at "
                               "the end of the text");
                areTextsKnown_ = false;
                continue;
            }
            if (languages.size() < 2)
                throw engine::ParseError(
                    "line 1 must be the names of the columns with commas, such as Key,Chinese [zh],English [en]");
            const bool hasAnyText =
                std::any_of(cells.begin() + 1, cells.end(), [](const std::string& text) { return !text.empty(); });
            for (size_t i = 1; i < languages.size(); ++i) {
                if (i >= cells.size() || (hasAnyText && cells[i].empty()))
                    AddHint(path, rows.Line(),
                            engine::Format("\"{0}\" has no text in the column {1}", cells.front(), languages[i]));
            }
            if (hasTooMany)
                AddError(path, rows.Line(),
                         engine::Format("\"{0}\" has {1} texts for {2} languages; put a text with a comma in quotes",
                                        cells.front(), cells.size() - 1, languages.size() - 1));
            auto [existing, added] = lines.try_emplace(cells.front(), rows.Line());
            if (!added)
                AddHint(path, rows.Line(),
                        engine::Format("\"{0}\" is already used in line {1}; remove one of them", existing->first,
                                       existing->second));
            textKeys_.insert(cells.front());
        }
    } catch (const engine::ParseError& failure) {
        errors_.push_back(path + ": " + failure.what());
        areTextsKnown_ = false;
    }
}

void ContentChecks::CheckTextKey(const std::string& path, size_t line, const std::string& key) {
    if (!textKeys_.empty() && !key.empty() && !textKeys_.contains(key))
        AddHint(path, line, "no table in " + std::string(textFolder) + " has the text \"" + key + "\"");
}

// --- Scripts

void ContentChecks::CheckScript(const std::string& path) {
    std::string source = Read(path);
    std::unique_ptr<lua_State, void (*)(lua_State*)> lua(luaL_newstate(), &lua_close);
    if (luaL_loadbufferx(lua.get(), source.data(), source.size(), "=", "t") != LUA_OK) {
        // ":12: unexpected symbol near 'end'"
        std::string problem = lua_tostring(lua.get(), -1);
        // Between the entries of a table Lua takes both, and forgotten commas are more frequent.
        problem = engine::ReplaceAll(problem, "'}' expected", "a comma or '}' expected");
        // The curly quotes and long dashes of word processors begin with this byte.
        if (problem.ends_with("<\\226>'")) problem += R"(; write quotes as " and dashes as -)";
        errors_.push_back(path + (problem.starts_with(':') ? ": line " + problem.substr(1) : ": " + problem));
        hasUnreadableScript_ = true;
        tables_.AddName(TableList::Panels, TableChecks::AnyName);  // the script may have any of them
        return;
    }
    CheckIsUtf8(path, source);
    auto tokens = TokenizeLua(source);
    CheckDuplicateKeys(path, tokens);
    CheckPathsAndTextKeys(path, tokens);
    NotePanels(path, tokens);
    CheckPanelRows(path, tokens);
    AddDefinedTables(path, tokens);
    for (const LuaToken& token : tokens) {
        if (token.kind == LuaToken::Kind::Text) scriptTexts_.insert(token.text);
    }
    names_.AddScript(path, std::move(tokens));
}

// Reports rows with the same id: Lua takes the last one without a word.
void ContentChecks::CheckDuplicateKeys(const std::string& path, const std::vector<LuaToken>& tokens) {
    for (const LuaTable& table : FindTableLiterals(tokens)) {
        std::map<std::string, int> lines;
        for (const auto& [key, line] : table.keys) {
            auto [existing, added] = lines.try_emplace(key, line);
            if (!added)
                AddHint(path, line,
                        engine::Format("{0} stands in line {1} already, and only the last one counts", key,
                                       existing->second));
        }
    }
}

void ContentChecks::CheckPathsAndTextKeys(const std::string& path, const std::vector<LuaToken>& tokens) {
    std::set<std::string> translators;  // local names of MyLoc.Get
    for (size_t i = 0; i < tokens.size(); ++i) {
        const LuaToken& token = tokens[i];
        const bool isArgument =
            IsAt(tokens, i - 1, ",") || (IsAt(tokens, i - 1, "(") && !IsAt(tokens, i - 2, "require"));
        if (isArgument && FindTextAt(tokens, i)) CheckAssetPath(path, token);
        if (token.kind != LuaToken::Kind::Name) continue;
        const LuaToken* text = FindTextAt(tokens, IsAt(tokens, i + 1, "(") ? i + 2 : i + 1);
        bool isTranslation = i > 1 && IsAt(tokens, i - 1, ".") && IsAt(tokens, i - 2, "MyLoc") &&
                             (token.text == "Get" || token.text == "Format");
        if (isTranslation && !text && !IsAt(tokens, i + 1, "(")) {
            // local Translate = Native.QEND.MyLoc.Get
            size_t begin = i;
            while (begin > 0 && !IsAt(tokens, begin, "=")) --begin;
            if (begin > 0 && tokens[begin].line == token.line) translators.insert(tokens[begin - 1].text);
        }
        const LuaToken* value = IsAssigned(tokens, i) ? FindTextAt(tokens, i + 2) : nullptr;
        if (token.text == "prefabPath" && value && !value->text.empty() && !files_.contains(value->text + ".template"))
            AddHint(path, value->line, "there is no " + value->text + ".template");
        if (!text) continue;
        // Other modules may come from elsewhere.
        if (token.text == "require" && !IsAt(tokens, i - 1, ".") && text->text.starts_with("Lua/") &&
            !files_.contains(text->text + ".lua"))
            AddHint(path, text->line, "there is no " + text->text + ".lua");
        if (isTranslation || translators.contains(token.text)) CheckTextKey(path, text->line, text->text);
    }
}

// Notes the panels that a script describes and opens, for the checks that follow when all scripts are known.
void ContentChecks::NotePanels(const std::string& path, const std::vector<LuaToken>& tokens) {
    for (size_t i = 0; i < tokens.size(); ++i) {
        const LuaToken& token = tokens[i];
        if (token.kind != LuaToken::Kind::Name) continue;
        if (token.text == "AddPanel") hasInnerPanels_ = true;
        if (token.text == "panelName" && IsAssigned(tokens, i)) {
            const LuaToken* name = FindTextAt(tokens, i + 2);
            tables_.AddName(TableList::Panels, name ? name->text : TableChecks::AnyName);
        }
        const bool isOpened =
            token.text == "Open" && IsAt(tokens, i - 1, ":") &&
            (IsAt(tokens, i - 2, "panels") || (IsAt(tokens, i - 2, "Instance") && IsAt(tokens, i - 4, "MainPanelMgr")));
        if (!(isOpened || engine::Contains(panelOpeners, token.text)) || !IsAt(tokens, i + 1, "(")) continue;
        size_t last = i + 2;
        while (last < tokens.size() && !IsAt(tokens, last + 1, ")") && !IsAt(tokens, last + 1, "(")) ++last;
        const bool isWhole = IsAt(tokens, last - 1, "(") || IsAt(tokens, last - 1, ",");
        if (isWhole && IsAt(tokens, last + 1, ")") && FindTextAt(tokens, last))
            openedPanels_.push_back({path, tokens[last].line, tokens[last].text});
    }
}

// Finds the templates of panels. Reports rows of panels in a table that the script keeps for itself and looks up by
// key: nothing takes them from there.
void ContentChecks::CheckPanelRows(const std::string& path, const std::vector<LuaToken>& tokens) {
    const std::vector<LuaTable> tables = FindTableLiterals(tokens);
    for (const LuaTable& row : tables) {
        if (std::ranges::none_of(row.keys, [](const auto& key) { return key.first == "panelName"; })) continue;
        std::string panel, file;
        for (size_t i = row.openIndex; i < row.closeIndex; ++i) {
            const LuaToken* value = IsAssigned(tokens, i) ? FindTextAt(tokens, i + 2) : nullptr;
            if (value && tokens[i].Is("panelName")) panel = value->text;
            if (value && tokens[i].Is("prefabPath")) file = value->text + ".template";
        }
        if (panel.empty() || !files_.contains(file)) continue;
        panelTemplates_.insert(file);
        const auto outer = std::ranges::find_if(tables, [&](const LuaTable& table) {
            return table.openIndex < row.openIndex && table.closeIndex > row.closeIndex;
        });
        const size_t name = outer == tables.end() || outer->openIndex < 3 ? 0 : outer->openIndex - 2;
        if (!name || !IsAt(tokens, name + 1, "=") || !IsAt(tokens, name - 1, "local")) continue;
        bool isPanelScript = false, mayBeTaken = false;
        for (size_t i = 0; i < tokens.size(); ++i) {
            if (IsAt(tokens, i, panelTable)) (IsAt(tokens, i + 1, "[") ? mayBeTaken : isPanelScript) = true;
            if (i != name && IsAt(tokens, i, tokens[name].text) && !IsAt(tokens, i + 1, "[")) mayBeTaken = true;
        }
        if (isPanelScript && !mayBeTaken)
            AddHint(path, tokens[row.openIndex].line,
                    engine::Format("{0} stands outside of {1}, so nothing can open it; move this row into that table",
                                   panel, panelTable));
    }
}

// Checks that panels begin hidden, and that they can be seen and touched.
void ContentChecks::CheckPanels() {
    if (!areObjectsKnown_) return;
    // In other worlds panels may lie on a canvas that is there already.
    const bool needCanvas = !hasInnerPanels_ && !(files_.contains(uiRoot) && MayIncludeAny(canvases_, uiRoot));
    for (const std::string& path : panelTemplates_) {
        if (BeginsActive(path))
            AddHint(path, 1,
                    "this panel needs \"active\": false on its first object; the game shows it when it is opened");
        // Scripts may fill a panel that has nothing to show yet, and add the canvas, too.
        if (needCanvas && MayIncludeAny(graphics_, path) && !MayIncludeAny(canvases_, path))
            AddHint(path, 1, "this panel needs the component Canvas on its first object; without it nobody sees it");
        else if (needCanvas && MayIncludeAny(controls_, path) && !MayIncludeAny(raycasters_, path))
            AddHint(path, 1,
                    "this panel needs the component Raycaster on its first object; without it its buttons do nothing");
    }
}

// Returns whether the first object of a template is active. If the template doesn't tell, the one on which it is based
// does.
bool ContentChecks::BeginsActive(std::string templatePath) const {
    std::set<std::string> passed;
    while (passed.insert(templatePath).second) {
        const Json root = Json::ParseContentFile(Read(templatePath));
        if (const Json* active = root.Find("active")) return *active != Json(false);
        const Json* base = root.Find("template");
        if (!base || !base->Is(Json::Kind::Text)) return true;
        templatePath = base->Text();
    }
    return false;  // a template that contains itself has been told
}

// Notes the tables that a script makes, such as t_item and ConfigData.FightConfig.
void ContentChecks::AddDefinedTables(const std::string& path, const std::vector<LuaToken>& tokens) {
    if (!path.starts_with(TableScripts::Folder)) return;
    for (size_t i = 0; i < tokens.size(); ++i) {
        auto isBehind = [&](const char* sign) { return IsAt(tokens, i - 1, sign); };
        if (isBehind(".") || isBehind("local") || isBehind("{") || isBehind(",")) continue;  // no global
        if (!tokens[i].text.starts_with("t_") && !tokens[i].Is("ConfigData")) continue;
        std::string table = tokens[i].text;
        size_t last = i;
        for (; IsAt(tokens, last + 1, "."); last += 2) table += '.' + tokens[last + 2].text;
        if (IsAssigned(tokens, last)) scriptsByTable_[table] = path;
    }
}

// Finds scripts with tables whose paths stand in no other script.
void ContentChecks::FindUnreferencedTableScripts() {
    const std::string first = TableScripts::FirstScript;
    // Only the running game knows paths that scripts put together.
    auto isPart = [](const std::string& text) {
        return text.starts_with(TableScripts::Folder) && (text.ends_with('/') || text.find('%') != text.npos);
    };
    if (hasUnreadableScript_ || !files_.contains(first + ".lua") || std::ranges::any_of(scriptTexts_, isPart)) return;
    for (const auto& [table, path] : scriptsByTable_) {
        const std::string module = path.substr(0, path.rfind('.'));
        if (module == first || scriptTexts_.contains(module) || scriptTexts_.contains(path)) continue;
        tables_.AddUnreferencedScript(path, table);
    }
}

void ContentChecks::CheckNamesInScripts() {
    // A name that seems to be missing may stand in a file that can't be read, or in the rest of the world.
    if (hasUnreadableScript_ || !areObjectsKnown_ || !files_.contains("Lua/main.lua")) return;
    for (const auto& [table, description] : tables_.Descriptions().All()) {
        if (tables_.IsReportedMissing(table)) names_.IgnoreMissingTable(table);
        for (const Column& column : description.columns) names_.AddColumn(column.name);
    }
    names_.Check(
        [this](const std::string& path, size_t line, const std::string& problem) { AddHint(path, line, problem); });
}

// Checks texts that are paths, such as "Story/BossName": they lie in a folder of the content. "Story/%s" is more than a
// path.
void ContentChecks::CheckAssetPath(const std::string& scriptPath, const LuaToken& text) {
    auto hasFileBeginningWith = [&](const std::string& begin) {
        auto file = files_.lower_bound(begin);
        return file != files_.end() && file->first.starts_with(begin);
    };
    static const engine::Pattern pathPattern("^(.*/)[\\w.-]+$");
    const auto parts = pathPattern.Find(text.text);
    if (!parts || !hasFileBeginningWith(std::string((*parts)[1]))) return;
    if (!hasFileBeginningWith(text.text + ".") && !hasFileBeginningWith(text.text + "/") && !files_.contains(text.text))
        AddHint(scriptPath, text.line, "there is no " + text.text);
}

// --- Templates and scenes

// Checks the fields of all objects. Notes their names, and which files have a camera, a canvas and the like, for the
// checks that follow.
void ContentChecks::CheckObjects(const std::string& path, const Json& json) {
    if (json.Is(Json::Kind::Array)) {
        for (const Json& item : json.Items()) CheckObjects(path, item);
    }
    if (!json.Is(Json::Kind::Object)) return;
    for (const auto& [name, value] : json.Members()) {
        CheckObjects(path, value);
        if (name == "ConfigID" && value.Is(Json::Kind::Int)) tables_.AddStoryActor({path, value.Line(), value.Int()});
        if (!value.Is(Json::Kind::Text)) continue;
        if (name == "name") names_.AddSceneObject(value.Text());
        // A missing template was reported when this file was loaded, and nobody knows what is in it.
        if (name == "template" && !files_.contains(value.Text())) areObjectsKnown_ = false;
        if (name == "tag" && value.Text() == "MainCamera") cameras_.insert(path);
        if (name == "class") NoteClass(path, value.Text());
        if (name == "LuaPath" && !value.Text().empty()) {
            std::string file = engine::ReplaceAll(value.Text(), "\\", "/");
            if (!file.ends_with(".lua")) file += ".lua";
            if (!files_.contains(file)) AddHint(path, value.Line(), "there is no " + file);
            const Json* type = json.Find("class");
            if (files_.contains(file) && type && *type == Json("PanelBase") && engine::Trim(Read(file)).empty())
                AddHint(path, value.Line(), file + " is empty; a panel without a script needs no LuaPath");
            AddScriptOwner(json, file);
        }
        if (engine::Contains(clipFields, name) && !value.Text().empty() &&
            !tables_.MayHaveName(TableList::Clips, value.Text()))
            AddHint(path, value.Line(), name + ": there is no clip " + value.Text());
        const Json* type = name == "key" ? json.Find("class") : nullptr;
        if (!type || !type->Is(Json::Kind::Text)) continue;
        for (const char* reader : {"uUILocalize", "LocalizedAsset"}) {
            if (type->Text().ends_with(reader)) CheckTextKey(path, value.Line(), value.Text());
        }
    }
}

// Notes what a template or a scene has, for the checks of panels and maps.
void ContentChecks::NoteClass(const std::string& path, const std::string& className) {
    if (className.ends_with("DungeonMono")) countdowns_.insert(path);
    if (className.ends_with("Canvas")) canvases_.insert(path);
    if (className.ends_with("Raycaster")) raycasters_.insert(path);
    if (engine::Contains(graphicClasses, className)) graphics_.insert(path);
    if (engine::Contains(controlClasses, className)) controls_.insert(path);
}

// Notes which script a component runs, and the objects that the script finds there.
void ContentChecks::AddScriptOwner(const Json& component, const std::string& script) {
    std::set<std::string> objects;
    if (const Json* injections = component.Find("Injections"); injections && injections->Is(Json::Kind::Array)) {
        for (const Json& injection : injections->Items()) {
            if (const Json* name = injection.Find("name"); name && name->Is(Json::Kind::Text))
                objects.insert(name->Text());
        }
    }
    const Json* type = component.Find("class");
    names_.AddOwner(script, type && type->Is(Json::Kind::Text) ? type->Text() : "", objects);
}

void ContentChecks::AddAtlasPictures(const std::string& path, const Json& json) {
    const Json* components = json.Find("components");
    if (!components || !components->Is(Json::Kind::Array)) return;
    for (const Json& component : components->Items()) {
        const Json* sprites = component.Find("Sprites");
        if (!sprites || !sprites->Is(Json::Kind::Array)) continue;
        for (const Json& sprite : sprites->Items()) {
            if (!sprite.Is(Json::Kind::Text)) continue;
            const std::string& name = sprite.Text();
            size_t colon = name.find(':');
            tables_.AddName(TableList::Pictures,
                            std::string(engine::Stem(path)) + ":" +
                                (colon == std::string::npos ? std::filesystem::path(name).stem().string()
                                                            : name.substr(colon + 1)));
        }
    }
}

namespace {

// Collects the methods that a file's events name, with their lines.
void FindMethods(const Json& json, std::map<std::string, uint32_t>& lines) {
    if (json.Is(Json::Kind::Array)) {
        for (const Json& item : json.Items()) FindMethods(item, lines);
    } else if (json.Is(Json::Kind::Object)) {
        for (const auto& [name, value] : json.Members()) FindMethods(value, lines);
        const Json* method = json.Has("target") ? json.Find("method") : nullptr;
        if (method && method->Is(Json::Kind::Text)) lines.try_emplace(method->Text(), method->Line());
    }
}

// Calls `visit` for each method to which an event of the component is bound.
void VisitBindings(engine::Component& component, const std::function<void(const engine::MethodBinding&)>& visit) {
    for (const engine::TypeInfo* type = &component.GetType(); type; type = type->Base()) {
        for (const auto& member : type->Members()) {
            if (!member->isSettableInContent || member->type->kind != engine::ValueType::Kind::Record) continue;
            engine::Value event = member->Read(static_cast<engine::Object*>(&component));
            const engine::TypeInfo* kind = event.IsNone() ? nullptr : event.RecordPtr()->RuntimeType();
            const engine::Member* bindings = kind ? kind->Find("bindings") : nullptr;
            if (!bindings) continue;
            auto list = bindings->Read(event.RecordPtr().Get());
            for (const auto& binding : engine::FromValue<std::vector<engine::MethodBinding>>(list)) visit(binding);
        }
    }
}

}  // namespace

void ContentChecks::CheckMethodBindings(const std::string& path, const engine::SceneObject& root) {
    std::map<std::string, uint32_t> lines;
    FindMethods(Json::ParseContentFile(Read(path)), lines);
    if (lines.empty()) return;
    for (engine::Component* component : root.FindAllBelow<engine::Component>(true)) {
        VisitBindings(*component, [&](const engine::MethodBinding& binding) {
            const uint32_t* line = engine::Find(lines, binding.method);
            // Events of a template inside are told with that template.
            if (!line || !binding.target || binding.target->GetType().Find(binding.method)) return;
            AddError(path, *line, binding.target->GetType().Name() + " has no method " + binding.method);
        });
    }
}

void ContentChecks::CheckLoadedObjects(const std::string& path, const engine::SceneObject& root) {
    CheckMethodBindings(path, root);
    for (const auto* event : root.FindAllBelow<engine::SequenceEvent>(true)) {
        const std::string missing = event->MissingSettingText();
        const std::string_view type = event->GetType().ShortName();
        // A field that is there, but can't be read, is told already: "Shots SequenceShot.way: ...".
        const std::string field = engine::Format("{0} {1}.", event->Owner().Name(), type);
        auto isAboutIt = [&](const std::string& error) {
            return error.starts_with(path + ": ") && error.find(field) != error.npos;
        };
        if (!missing.empty() && std::ranges::none_of(errors_, isAboutIt))
            errors_.push_back(
                engine::Format("{0}: the {1} of \"{2}\" needs {3}", path, type, event->Owner().Name(), missing));
    }
}

// --- Data

void ContentChecks::CheckXml(const std::string& path) {
    try {
        const engine::XmlElement root = engine::XmlElement::Parse(Read(path));
        if (path == skillDisplays) ReadSkillDisplays(path, root);
        if (path.starts_with(skillFolder)) tables_.AddSkillFile(path, root);
        if (path.starts_with(mapFolder)) ReadMapEntities(path, root);
    } catch (const engine::ParseError& failure) {
        errors_.push_back(path + ": " + failure.what());
        if (path == skillDisplays)
            tables_.AddName(TableList::SkillDisplays, TableChecks::AnyName);  // the file may have any skill
    }
}

void ContentChecks::ReadSkillDisplays(const std::string& path, const engine::XmlElement& root) {
    for (const auto& row : root.Children()) {
        tables_.AddName(TableList::SkillDisplays, row.Text("skillID"));
        CheckRow(path, row, QEND::GameDBMgr::ReadSkillDisplay);
        for (const auto& part : row.Children()) {
            if (!QEND::GameDBMgr::IsPartOfSkillRow(part.Name()))
                AddHint(path, part.Line(), "skills have no part \"" + part.Name() + "\"");
        }
    }
}

void ContentChecks::ReadMapEntities(const std::string& path, const engine::XmlElement& root) {
    for (const auto& group : root.Child("First").Children()) {
        for (const auto& row : group.Children()) {
            CheckRow(path, row, ReadAs<QEND::SceneEntityConfig>);
            tables_.AddInhabitant({path, row.Line(), std::string(engine::Stem(path)), group.Name(), row.Text("id"),
                                   row.Text("x") + "," + row.Text("z")});
        }
    }
    for (const auto& row : root.Children()) {
        if (row.Text("typeName").ends_with("PlayerSpawnPoint")) CheckRow(path, row, ReadAs<QEND::SpawnPlayer>);
    }
}

// Reads a row as the game does, and reports what the game can't read.
void ContentChecks::CheckRow(const std::string& path, const engine::XmlElement& row,
                             const std::function<void(const engine::XmlElement&)>& read) {
    try {
        read(row);
    } catch (const engine::ParseError& failure) {
        AddError(path, row.Line(), failure.what());
    }
}

}  // namespace packer

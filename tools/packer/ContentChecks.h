// Finds the mistakes that no single asset shows: scripts that can't run, names that lead nowhere, ids that stand twice,
// and broken rows of maps. Each is a line with file and place: an error where the game itself can't read what stands
// there, and else a hint.
#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/object/Runtime.h"
#include "engine/scene/Template.h"
#include "engine/text/Json.h"
#include "engine/text/XmlElement.h"
#include "packer/LuaText.h"
#include "packer/PackRecord.h"
#include "packer/ScriptNameChecks.h"
#include "packer/TableChecks.h"

namespace packer {

class ContentChecks {
public:
    ContentChecks(std::string folder, const std::map<std::string, FileRecord>& files,
                  TableChecks::IsGroundFunction isGround, std::vector<std::string>& errors,
                  std::vector<std::string>& hints)
        : folder_(std::move(folder)),
          files_(files),
          errors_(errors),
          hints_(hints),
          tables_([this](const std::string& path) { return files_.contains(path); },
                  [this, isGround = std::move(isGround)](const std::string& grid, engine::Vec2 at) {
                      return !areObjectsKnown_ || isGround(grid, at);
                  },
                  textKeys_,
                  [this](const std::string& path, size_t line, const std::string& problem) {
                      AddHint(path, line, problem);
                  }),
          names_(engine::Runtime::Current().Types()) {}

    // Checks all files that refer to others by name.
    void Run();
    // Checks the objects of a template or a scene. Reports methods that buttons and the like call, but that their
    // components don't have, and events of scripted scenes that lack what they need.
    void CheckLoadedObjects(const std::string& path, const engine::SceneObject& root);

private:
    void CheckMethodBindings(const std::string& path, const engine::SceneObject& root);
    void AddError(const std::string& path, size_t line, const std::string& problem);
    void AddHint(const std::string& path, size_t line, const std::string& problem);
    std::string Read(const std::string& path) const;
    bool CheckIsUtf8(const std::string& path, const std::string& text);

    void ReadTableDescriptions(const std::string& path);
    void CheckRequiredFiles();
    void CheckTables();
    bool MayIncludeAny(const std::set<std::string>& files, const std::string& path) const;
    void CheckTranslations(const std::string& path);
    void CheckTextKey(const std::string& path, size_t line, const std::string& key);

    void CheckScript(const std::string& path);
    void CheckDuplicateKeys(const std::string& path, const std::vector<LuaToken>& tokens);
    void CheckPathsAndTextKeys(const std::string& path, const std::vector<LuaToken>& tokens);
    void NotePanels(const std::string& path, const std::vector<LuaToken>& tokens);
    void CheckPanelRows(const std::string& path, const std::vector<LuaToken>& tokens);
    void CheckPanels();
    bool BeginsActive(std::string templatePath) const;
    void AddDefinedTables(const std::string& path, const std::vector<LuaToken>& tokens);
    void FindUnreferencedTableScripts();
    void CheckNamesInScripts();
    void CheckAssetPath(const std::string& scriptPath, const LuaToken& text);

    void CheckObjects(const std::string& path, const engine::Json& json);
    void NoteClass(const std::string& path, const std::string& className);
    void AddScriptOwner(const engine::Json& component, const std::string& script);
    void AddAtlasPictures(const std::string& path, const engine::Json& json);
    void CheckXml(const std::string& path);
    void ReadSkillDisplays(const std::string& path, const engine::XmlElement& root);
    void ReadMapEntities(const std::string& path, const engine::XmlElement& root);
    void CheckRow(const std::string& path, const engine::XmlElement& row,
                  const std::function<void(const engine::XmlElement&)>& read);

    std::string folder_;
    const std::map<std::string, FileRecord>& files_;
    std::vector<std::string>& errors_;
    std::vector<std::string>& hints_;
    std::set<std::string> textKeys_;    // the keys of all tables
    std::set<std::string> cameras_;     // templates and scenes with a camera that has the tag MainCamera
    std::set<std::string> countdowns_;  // templates and scenes with a DungeonMono
    struct OpenedPanel {
        std::string path;
        int line;
        std::string panel;
    };
    std::vector<OpenedPanel> openedPanels_;              // panels that scripts open
    std::set<std::string> panelTemplates_;               // the templates of all panels
    std::set<std::string> canvases_;                     // templates and scenes with a Canvas
    std::set<std::string> raycasters_;                   // templates and scenes with a Raycaster
    std::set<std::string> graphics_;                     // templates and scenes with a picture or a text
    std::set<std::string> controls_;                     // templates and scenes with something that players touch
    std::set<std::string> scriptTexts_;                  // all texts in scripts, among them the paths of other scripts
    std::map<std::string, std::string> scriptsByTable_;  // the script of Lua/Config that makes each table
    bool hasInnerPanels_ = false;                        // some panels lie on the canvas of others
    bool areTextsKnown_ = true;                          // all text tables can be read
    bool areObjectsKnown_ = true;                        // all templates and scenes can be read with all their parts
    bool hasUnreadableScript_ = false;                   // some script or list can't be read
    TableChecks tables_;
    ScriptNameChecks names_;
};

}  // namespace packer

/*
 * Lists the files of a folder with size and time, and keeps such a list as JSON from one packing
 * to the next. FindFiles leaves the kind and the dependencies empty; the packer takes them from
 * the loaded record for files that are the same. Load and Save have to agree on the names of the
 * JSON members.
 */
#include "packer/PackRecord.h"

#include <filesystem>

#include "engine/io/Files.h"
#include "engine/text/Json.h"

namespace packer {

using engine::Json;

std::map<std::string, FileRecord> FindFiles(const std::string& folder) {
    namespace fs = std::filesystem;
    std::map<std::string, FileRecord> files;
    for (auto at = fs::recursive_directory_iterator(folder); at != fs::recursive_directory_iterator(); ++at) {
        const std::string name = at->path().filename().string();
        if (name.starts_with('.') || name.ends_with('~') || name == "Thumbs.db" || name == "desktop.ini") {
            // For a folder this leaves out all that is below it too, which is why the loop needs
            // the iterator itself.
            at.disable_recursion_pending();
        } else if (at->is_regular_file()) {
            // With the folder "content", "content/UI/Map.png" becomes "UI/Map.png". The packer
            // compares the beginnings of these paths, with forward slashes.
            FileRecord& file = files[at->path().lexically_relative(folder).generic_string()];
            file.size = at->file_size();
            file.modifiedAt = at->last_write_time().time_since_epoch().count();
        }
    }
    return files;
}

PackRecord PackRecord::Load(const std::string& path) {
    try {
        PackRecord record;
        Json json = Json::Parse(engine::files::ReadText(path));
        record.programTime = json.Int("program", 0);
        for (const auto& [name, row] : json.At("files").Members()) {
            FileRecord& file = record.files[name];
            file.size = static_cast<uint64_t>(row.At("size").Int());
            file.modifiedAt = row.At("time").Int();
            file.kind = row.At("kind").Text();
            for (const Json& other : row.At("uses").Items()) file.dependencies.push_back(other.Text());
        }
        for (const Json& output : json.At("outputs").Items()) record.outputs.push_back(output.Text());
        for (const Json& hint : json.At("hints").Items()) record.hints.push_back(hint.Text());
        return record;
    } catch (const std::exception&) {
        // What was read so far is dropped. The program time of 0 then differs from the running
        // program's, so the packer looks at every file anew.
        return {};
    }
}

void PackRecord::Save(const std::string& path) const {
    std::vector<Json::Member> rows;
    for (const auto& [name, file] : files) {
        rows.push_back(
            {name, Json::Object({{"size", file.size},
                                 {"time", file.modifiedAt},
                                 {"kind", file.kind},
                                 {"uses", Json::Array({file.dependencies.begin(), file.dependencies.end()})}})});
    }
    Json json = Json::Object({{"program", programTime},
                              {"files", Json::Object(std::move(rows))},
                              {"outputs", Json::Array({outputs.begin(), outputs.end()})},
                              {"hints", Json::Array({hints.begin(), hints.end()})}});
    // The packer takes bundles newer than this file for touched ones, so the final record has to
    // be saved after them.
    engine::files::WriteAtomically(path, json.Write());
}

}  // namespace packer

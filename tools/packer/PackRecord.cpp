#include "packer/PackRecord.h"

#include "engine/io/Files.h"
#include "engine/text/Json.h"

namespace packer {

using engine::Json;

PackRecord PackRecord::Load(const std::string& path) {
    try {
        PackRecord record;
        Json json = Json::Parse(engine::files::ReadText(path));
        record.classes = json.At("classes").Text();
        for (const auto& [name, row] : json.At("files").Members()) {
            FileRecord& file = record.files[name];
            file.size = static_cast<uint64_t>(row.At("size").Int());
            file.time = row.At("time").Int();
            file.kind = row.At("kind").Text();
            for (const Json& other : row.At("uses").Items()) file.uses.push_back(other.Text());
        }
        for (const Json& output : json.At("outputs").Items()) record.outputs.push_back(output.Text());
        return record;
    } catch (const std::exception&) {
        return {};
    }
}

void PackRecord::Save(const std::string& path) const {
    std::vector<Json::Member> rows;
    for (const auto& [name, file] : files) {
        rows.push_back({name, Json::Object({{"size", file.size},
                                            {"time", file.time},
                                            {"kind", file.kind},
                                            {"uses", Json::Array({file.uses.begin(), file.uses.end()})}})});
    }
    Json json = Json::Object({{"classes", classes},
                              {"files", Json::Object(std::move(rows))},
                              {"outputs", Json::Array({outputs.begin(), outputs.end()})}});
    engine::files::Replace(path, json.Write());
}

}  // namespace packer

// Folders, digests, directions of the server, dates, countdown texts, and small jobs on scene objects.
#pragma once

#include <bit>
#include <cstring>
#include <optional>
#include <string>
#include <vector>

#include "engine/object/SceneObject.h"
#include "engine/time/DateTime.h"
#include "engine/ui/Text.h"

namespace QEND {

class Utils {
public:
    // Scripts reach files only in the game's own folders.
    static void Describe(engine::Type<Utils>& type);

    static std::string GetStreamingAssetPath();
    // Makes the folder of a path. What follows the last slash is a file's name when it holds a dot.
    static void CheckTargetPath(const std::string& targetPath);
    // With its content; links are removed, never followed.
    static void DeleteFolder(const std::string& path);
    // The files directly in one folder, over those in the other.
    static void CopyPathFile(const std::string& srcPath, const std::string& distPath);
    // In upper case; empty, with a line in the log, when the file cannot be read.
    static std::string GetMD5Hash(const std::string& pathName);

    static engine::DateTime UnixTimestamp2LocalTime(int64_t timestamp);
    // The date as it reads, without a look at time zones.
    static int64_t LocalTime2UnixTimestamp(const engine::DateTime& date);
    // "01:02:05"; "00:00:00" when the time is up.
    static std::string GetTimeDiffFormatString(int32_t timeDiff);
    static void SetTimeDiffToLabel(engine::Text& label, int32_t timeDiff);

    // The server's directions are in radians.
    static engine::Quat DirServerToClient(float rad);
    static float DirClientToServer(const engine::Quat& rotation);
    // Into 0 to a full turn; a whole number of turns below 0 gives a full one.
    static float NormaliseDirection(float fDirection);

    // Of "RRGGBB"; black for a text of another length. Fails for other characters.
    static engine::Color GetColorByString(const std::string& strColor);
    using Fields = std::vector<std::optional<std::string>>;
    // One field for each type name; nothing for an empty text. An empty one is "--" unless its type is "string"; one
    // that the text does not reach is missing. Fails when there are more fields than names.
    static std::optional<Fields> MySplit(const std::string& str, const std::vector<std::string>& nTypeList,
                                         const std::string& regix);

    // Little-endian numbers and pieces in arrays of bytes. What does not fit there fails.
    template <class T>
    static void Store(std::vector<uint8_t>& to, int32_t index, T value) {
        static_assert(std::endian::native == std::endian::little);
        std::memcpy(Room(to, index, sizeof value), &value, sizeof value);
    }
    // Byte by byte from the first on, so a piece may be spread over what lies behind it.
    static void CopyTo(const std::vector<uint8_t>& from, int32_t fromIndex, std::vector<uint8_t>& to, int32_t toIndex,
                       int32_t length);

    // A copy of the template in the middle of the parent, with its name unless that is empty.
    static engine::SceneObject* BindObjToParent(engine::SceneObject& object, engine::SceneObject& parent,
                                                const std::string& name = {});
    // No children from now on.
    static void CleanGrid(engine::SceneObject& grid);

private:
    static uint8_t* Room(std::vector<uint8_t>& bytes, int32_t index, size_t size);
};

}  // namespace QEND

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
    // Creates the folder of a path. If the part after the last slash has a dot in it, it is taken for a file's name.
    static void CheckTargetPath(const std::string& targetPath);
    // Deletes a folder with its content. Links are removed, never followed.
    static void DeleteFolder(const std::string& path);
    // Copies the files of one folder, but not its subfolders, over those in the other.
    static void CopyPathFile(const std::string& srcPath, const std::string& distPath);
    // Returns the file's MD5 in upper case; empty, with a line in the log, when the file can't be read.
    static std::string GetMD5Hash(const std::string& pathName);

    static engine::DateTime UnixTimestamp2LocalTime(int64_t timestamp);
    // Returns the seconds from 1970 to the date as it reads, whatever the time zone.
    static int64_t LocalTime2UnixTimestamp(const engine::DateTime& date);
    // Returns so many seconds as "01:02:05", and "00:00:00" when the time is up.
    static std::string GetTimeDiffFormatString(int32_t timeDiff);
    static void SetTimeDiffToLabel(engine::Text& label, int32_t timeDiff);

    // Converts a direction of the server, in radians, to a rotation.
    static engine::Quat DirServerToClient(float rad);
    // Converts a rotation to a direction of the server, in radians.
    static float DirClientToServer(const engine::Quat& rotation);
    // Returns the same direction between 0 and a full turn, in radians; a full turn for -1, -2 and so on whole turns.
    static float NormaliseDirection(float fDirection);

    // Returns the colour of "RRGGBB"; black for a text of another length. Fails for other characters.
    static engine::Color GetColorByString(const std::string& strColor);
    using Fields = std::vector<std::optional<std::string>>;
    // Splits a text at each `separator`, which is taken as it is, into one field for each name in `nTypeList`. An empty
    // field is "--" unless its type is "string"; a field that the text doesn't reach is missing. Returns nothing for an
    // empty text; fails when there are more fields than names.
    static std::optional<Fields> MySplit(const std::string& str, const std::vector<std::string>& nTypeList,
                                         const std::string& separator);

    // Writes a number into an array of bytes, in little-endian order. Fails when it doesn't fit there.
    template <class T>
    static void Store(std::vector<uint8_t>& to, int32_t index, T value) {
        static_assert(std::endian::native == std::endian::little);
        std::memcpy(CheckedPointer(to, index, sizeof value), &value, sizeof value);
    }
    // Copies bytes one by one, from the first on. Within one array, bytes that were overwritten before are copied in
    // their new form.
    static void CopyTo(const std::vector<uint8_t>& from, int32_t fromIndex, std::vector<uint8_t>& to, int32_t toIndex,
                       int32_t length);

    // Puts a copy of `object` into the middle of `parent`, and renames it unless `name` is empty.
    static engine::SceneObject* BindObjToParent(engine::SceneObject& object, engine::SceneObject& parent,
                                                const std::string& name = {});
    // Destroys and detaches all children.
    static void CleanGrid(engine::SceneObject& grid);

private:
    static uint8_t* CheckedPointer(std::vector<uint8_t>& bytes, int32_t index, size_t size);
};

}  // namespace QEND

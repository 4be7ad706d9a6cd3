/*
 * Offers scripts a mixed set of helpers for bytes, files, time, directions, texts and scene
 * objects. They keep no state of their own and work on their arguments or on the engine's shared
 * objects. The file helpers build on each other: copying a folder first has CheckTargetPath create
 * the target. They differ in how they report trouble, since some return an empty result and others
 * throw.
 */
#include "core/scripts/Utils.h"

#include <stdexcept>

#include "core/CheckedGamePath.h"
#include "core/CommonTools.h"
#include "core/Log.h"
#include "engine/codec/Md5.h"
#include "engine/device/Device.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/math/Color.h"
#include "engine/math/Rotation.h"
#include "engine/object/Runtime.h"
#include "engine/text/Format.h"
#include "engine/text/ParseError.h"
#include "engine/text/Text.h"

namespace QEND {
namespace {

namespace files = engine::files;

}  // namespace

void Utils::Describe(engine::Type<Utils>& type) {
    type.StaticProperties<&Utils::GetStreamingAssetPath>()
        .Static(
            "CheckTargetPath", +[](GameFile path) { CheckTargetPath(path); })
        .Static(
            "DeleteFolder", +[](GameFile path) { DeleteFolder(path); })
        .Static(
            "CopyPathFile", +[](GameFile from, GameFile to) { CopyPathFile(from, to); })
        .Static(
            "GetMD5Hash", +[](GameFile path) { return GetMD5Hash(path); })
        .Statics<&Utils::UnixTimestamp2LocalTime, &Utils::LocalTime2UnixTimestamp, &Utils::GetTimeDiffFormatString,
                 &Utils::SetTimeDiffToLabel, &Utils::DirServerToClient, &Utils::DirClientToServer,
                 &Utils::NormaliseDirection, &Utils::GetColorByString, &Utils::MySplit>()
        .Statics<&Utils::BindObjToParent>()
        .Defaults("")
        .Statics<&Utils::CleanGrid>()
        .Static("WriteUInt16", &Utils::Store<uint16_t>)
        .Static("WriteUInt32", &Utils::Store<uint32_t>)
        .Static("WriteUInt64", &Utils::Store<uint64_t>)
        .Static("WriteFloat", &Utils::Store<float>)
        .Static("WriteDouble", &Utils::Store<double>)
        .Statics<&Utils::CopyTo>();
}

uint8_t* Utils::CheckedPointer(std::vector<uint8_t>& bytes, int32_t index, size_t size) {
    // The size is compared before it is subtracted, as the unsigned difference would wrap
    // otherwise. With 10 bytes and a size of 4, the last valid index is 6.
    if (index < 0 || size > bytes.size() || static_cast<size_t>(index) > bytes.size() - size)
        throw std::out_of_range("the bytes end before");
    return bytes.data() + index;
}

void Utils::CopyTo(const std::vector<uint8_t>& from, int32_t fromIndex, std::vector<uint8_t>& to, int32_t toIndex,
                   int32_t length) {
    // Returns before the indexes are checked, so even a bad index passes when there is nothing to
    // copy.
    if (length <= 0) return;
    auto size = static_cast<size_t>(length);
    // The cast merely fits CheckedPointer's parameter; the source is only read through this
    // pointer. Both ranges are checked before the first byte is written, so a failing call changes
    // nothing.
    const uint8_t* source = CheckedPointer(const_cast<std::vector<uint8_t>&>(from), fromIndex, size);
    uint8_t* target = CheckedPointer(to, toIndex, size);
    // Copies forwards, byte by byte. Within one vector, {1, 2, 3} copied from 0 to 1 with length 2
    // becomes {1, 1, 1}.
    for (size_t i = 0; i < size; ++i) target[i] = source[i];
}

// --- Files

std::string Utils::GetStreamingAssetPath() {
    const auto& folders = engine::Shared<engine::Folders>();
    bool iphone = engine::Shared<engine::Device>().platform == engine::Platform::IPhone;
    return iphone ? folders.applicationData + "/Raw" : folders.packaged;
}

void Utils::CheckTargetPath(const std::string& targetPath) {
    std::string path = WithForwardSlashes(targetPath);
    size_t slash = path.rfind('/'), dot = path.rfind('.');
    // A dot behind the last slash marks a file name: "a/b.txt" creates "a", while "a/b" and
    // "a.c/b" are created whole. A folder such as "a/v1.2" counts as a file too.
    bool file = dot != path.npos && dot > 0 && (slash == path.npos || dot > slash);
    if (file && slash == path.npos) throw engine::FileError("no folder in the path " + targetPath);
    if (file) path.resize(slash);
    // The path is empty for a file right under the root, such as "/b.txt", and nothing needs
    // creating.
    if (!path.empty()) files::CreateFolder(path);
}

void Utils::DeleteFolder(const std::string& path) {
    // A missing folder, or a path to a file, is left alone.
    if (files::IsFolder(path)) files::DeleteFolder(path);
}

void Utils::CopyPathFile(const std::string& srcPath, const std::string& distPath) {
    std::string source = WithForwardSlashes(srcPath), target = WithForwardSlashes(distPath);
    // Comes before the target is created, so a missing source leaves no empty folder behind.
    if (!files::IsFolder(source)) return;
    CheckTargetPath(target);
    for (const std::string& name : files::List(source)) {
        std::string from = source + "/" + name;
        // Copies just the files directly in the folder; folders inside it are skipped.
        if (files::IsFile(from)) files::Copy(from, target + "/" + name);
    }
}

std::string Utils::GetMD5Hash(const std::string& pathName) {
    // Turns a read failure into a log line and an empty text. The digits are upper case, unlike
    // those of Util::md5file, so compare the two without regard to case.
    try {
        return engine::Md5::OfFile(pathName).UpperHex();
    } catch (const engine::FileError& failure) {
        log::Info("read md5 file error :" + pathName + " e: " + failure.what());
        return {};
    }
}

// --- Time

engine::DateTime Utils::UnixTimestamp2LocalTime(int64_t timestamp) {
    return engine::DateTime::LocalFromUnix(timestamp);
}

int64_t Utils::LocalTime2UnixTimestamp(const engine::DateTime& date) {
    return (date.ticks - engine::DateTime::unixEpochTicks) / engine::DateTime::ticksPerSecond;
}

std::string Utils::GetTimeDiffFormatString(int32_t timeDiff) {
    // A time that has run out shows as "00:00:00".
    int32_t seconds = std::max(timeDiff, 0);
    // Hours aren't cut at a day: 3725 gives "01:02:05", and 360000 gives "100:00:00".
    return engine::Format("{0:D2}:{1:D2}:{2:D2}", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

void Utils::SetTimeDiffToLabel(engine::Text& label, int32_t timeDiff) {
    label.SetText(GetTimeDiffFormatString(timeDiff));
}

// --- Directions

engine::Quat Utils::DirServerToClient(float rad) { return engine::FromEuler({0, 90 - engine::ToDegrees(rad), 0}); }

float Utils::DirClientToServer(const engine::Quat& rotation) {
    // Undoes DirServerToClient: a yaw of 30 degrees gives 60 degrees, in radians. The result isn't
    // brought into one turn; NormaliseDirection does that.
    return std::numbers::pi_v<float> / 2 - engine::ToRadians(engine::ToEuler(rotation).y);
}

float Utils::NormaliseDirection(float fDirection) {
    constexpr float turn = 2 * std::numbers::pi_v<float>;
    float turns = std::trunc(fDirection / turn);
    // Truncation goes toward zero, so a negative angle needs one more turn: -π/2 has 0 whole
    // turns, then -1, and becomes 3π/2.
    if (fDirection < 0) turns -= 1;
    // The clamp catches rounding at the edges. Both ends are possible results: exactly one
    // negative turn comes out as a full turn, not 0.
    return engine::Clamp(fDirection - turn * turns, 0, turn);
}

// --- Texts

engine::Color Utils::GetColorByString(const std::string& strColor) {
    // Any other length quietly gives black, whereas six characters that are no colour throw.
    if (strColor.size() != 6) return engine::color::Black;
    auto color = engine::ParseHexColor(strColor);
    if (!color) throw engine::ParseError("no colour: " + strColor);
    return *color;
}

std::optional<Utils::Fields> Utils::MySplit(const std::string& str, const std::vector<std::string>& nTypeList,
                                            const std::string& separator) {
    if (str.empty()) return {};
    // There is one entry for each type, so types without a field in the text keep an
    // empty-constructed entry.
    Fields fields(nTypeList.size());
    size_t index = 0;
    for (std::string_view field : engine::Split(std::string_view(str), separator)) {
        if (index == fields.size()) throw std::out_of_range("more fields than types: " + str);
        // An empty field stays empty only for the type "string". With the types int, int and
        // string, "5,,x" split at commas gives "5", "--" and "x".
        bool missing = field.empty() && !engine::EqualIgnoringCase(nTypeList[index], "string");
        fields[index++] = missing ? "--" : std::string(field);
    }
    return fields;
}

// --- Objects

engine::SceneObject* Utils::BindObjToParent(engine::SceneObject& object, engine::SceneObject& parent,
                                            const std::string& name) {
    engine::SceneObject* copy = engine::Runtime::Current().Copy(&object);
    CommonTools::AttachAtOrigin(*copy, &parent);
    copy->GetTransform().SetLocalPosition({});  // also when it is tied to an edge
    // Without a name the copy keeps the one it has.
    if (!name.empty()) copy->SetName(name);
    return copy;
}

void Utils::CleanGrid(engine::SceneObject& grid) {
    // Destroying needs the list of children, so it comes before detaching, which leaves the grid
    // empty on return.
    for (engine::SceneObject* child : grid.Children()) engine::Runtime::Current().Destroy(child);
    grid.GetTransform().DetachChildren();
}

}  // namespace QEND

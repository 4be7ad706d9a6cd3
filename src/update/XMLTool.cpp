/*
 * Keeps lists of bundles as XML, with one child of the root for each bundle. Reading turns the
 * children into rows and drops those that fail IsValidRow; SaveABConfig applies the same test
 * before it writes. LoadAllABConfig and SaveABConfig read through ReadList, which makes or
 * replaces a list where needed, while ReadABConfig leaves the file alone and lets the error out.
 * ReadABConfig also drops bundles that stand where others need a folder.
 */
#include "update/XMLTool.h"

#include <algorithm>
#include <mutex>
#include <unordered_map>
#include <unordered_set>

#include "core/CheckedGamePath.h"
#include "core/Log.h"
#include "engine/io/Files.h"
#include "engine/text/ParseError.h"
#include "engine/text/Text.h"
#include "engine/text/XmlElement.h"
#include "res/Downloads.h"
#include "update/BackgroundJob.h"
#include "update/Transfer.h"

namespace Bundle {
namespace {

namespace files = engine::files;
namespace log = QEND::log;
using engine::XmlElement;

// Must itself parse as a list, since ReadList falls back on it.
constexpr std::string_view emptyList = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<Root>\n</Root>\n";

// Returns whether a path stays in its folder: lists come from servers, and bundles are written and deleted by these
// paths.
bool StaysInFolder(std::string_view path) {
    // "/a/b.ab" passes. "a/b" lacks the leading slash, "/a//b" has an empty name, and "/../b"
    // climbs out. RemoveRowsAtFolders relies on that slash.
    if (!path.starts_with('/') || path.find('\\') != path.npos) return false;
    for (std::string_view name : engine::Split(path.substr(1), '/')) {
        if (name.empty() || name == "." || name == "..") return false;
    }
    return true;
}

// Returns whether a text can be a bundle's name, which is also the name of an XML element.
bool IsName(std::string_view name) {
    // Bytes from 0x80 let UTF-8 letters through. The unsigned type matters, as isalnum is
    // undefined for negative values. "ui.main" passes; "2d", "-a" and ".a" do not.
    auto isAllowed = [](unsigned char c) { return std::isalnum(c) || c >= 0x80 || c == '_' || c == '-' || c == '.'; };
    return !name.empty() && !std::isdigit(static_cast<unsigned char>(name[0])) && name[0] != '-' && name[0] != '.' &&
           std::ranges::all_of(name, isAllowed);
}

template <class T>
T ParseNumber(const XmlElement& row, const char* name) {
    // An exception from here is not caught in ParseRows, so a bad number ends the whole read,
    // whereas a bad path costs one row.
    return engine::Parse<T>(row.Text(name));
}

// A bundle in the place of a folder would take away all that lies in it.
void RemoveRowsAtFolders(ABConfigs& rows, const std::string& filePath) {
    std::unordered_set<std::string> folders;
    for (const auto& row : rows) {
        std::string path = row->RelativePath;
        // Collects the parent folders of each row, up to one already known, whose own parents are
        // then known too. "/a/b/c" adds "/a/b" and "/a", so a row "/a/b" is removed below. Each
        // path needs a slash, or rfind gives npos and resize throws.
        do {
            path.resize(path.rfind('/'));
        } while (!path.empty() && folders.insert(path).second);
    }
    std::erase_if(rows, [&](const auto& row) {
        if (!folders.contains(row->RelativePath)) return false;
        log::Error("{0}: others need a folder in its place: {1}", filePath, row->RelativePath);
        return true;
    });
}

ABConfigs ParseRows(const XmlElement& list, const std::string& filePath, const std::stop_token& stop) {
    ABConfigs rows;
    for (const XmlElement& element : list.Children()) {
        QEND::ThrowIfStopped(stop);
        auto row = engine::New<AssetBundleConfig>();
        row->ABName = element.Text("ABName");
        row->RelativePath = element.Text("RelativePath");
        row->MD5Value = element.Text("MD5");
        row->FileSize = QEND::ClampDownloadSize(ParseNumber<int64_t>(element, "FileSize"));
        row->Build = ParseNumber<int32_t>(element, "Build");
        if (XMLTool::IsValidRow(*row))
            rows.push_back(std::move(row));
        else
            log::Error("{0}: line {1} is left out: {2}", filePath, element.Line(), row->RelativePath);
    }
    return rows;
}

XmlElement ReadList(const std::string& filePath) {
    // Makes a missing file first, so that the read below finds one.
    XMLTool::CreateXMLRoot(filePath);
    try {
        // Just a ParseError leads to a new list; a failure to read the file passes to the caller
        // and leaves the file as it is.
        return XmlElement::Parse(files::ReadText(filePath));
    } catch (const engine::ParseError&) {
        log::Error("Read xml error: recreate" + filePath);
        files::WriteAtomically(filePath, emptyList);
        return XmlElement::Parse(std::string(emptyList));
    }
}

}  // namespace

// The described functions take no stop token, so a read started through them runs to its end.
void XMLTool::Describe(engine::Type<XMLTool>& type) {
    type.Static(
            "CreateXMLRoot", +[](QEND::GameFile path) { CreateXMLRoot(path); })
        .Static(
            "LoadAllABConfig", +[](QEND::GameFile path, bool packaged) { return LoadAllABConfig(path, packaged); })
        .Static(
            "SaveABConfig", +[](QEND::GameFile path, const ABConfigs& list) { return SaveABConfig(path, list); });
}

bool XMLTool::IsValidRow(const AssetBundleConfig& row) {
    // With the limit of 1000, group 999 is valid and 1000 is not.
    return StaysInFolder(row.RelativePath) && IsName(row.ABName) && row.Build >= 0 && row.Build < GroupLimit;
}

void XMLTool::CreateXMLRoot(const std::string& filePath) {
    if (files::IsFile(filePath)) return;
    QEND::EnsureFileCanBeCreated(filePath);
    files::WriteAtomically(filePath, emptyList);
}

ABConfigs XMLTool::ReadABConfig(const std::string& filePath, const std::stop_token& stop) {
    ABConfigs rows = ParseRows(XmlElement::Parse(files::ReadText(filePath)), filePath, stop);
    // Works on parsed rows, whose paths have already passed IsValidRow.
    RemoveRowsAtFolders(rows, filePath);
    return rows;
}

std::optional<ABConfigs> XMLTool::LoadAllABConfig(const std::string& filePath, bool isStreamPath,
                                                  const std::stop_token& stop) {
    // A missing list of the package is reported as nothing, which callers can tell from an empty
    // list.
    if (isStreamPath && !files::IsFile(filePath)) return std::nullopt;
    return ParseRows(ReadList(filePath), filePath, stop);
}

bool XMLTool::SaveABConfig(const std::string& filePath, const ABConfigs& list) {
    // The main thread and the workers write the same list.
    static std::mutex writeLock;
    // Taken before the list is read, not just for the write: two savers that read the same old
    // list would otherwise lose the rows of the one that writes first.
    std::lock_guard lock(writeLock);
    XmlElement root = ReadList(filePath);
    std::unordered_map<std::string, XmlElement> elementsByName;
    // If the file holds a name twice, try_emplace keeps the first element as the one to update.
    for (const XmlElement& element : root.Children()) elementsByName.try_emplace(element.Name(), element);
    for (const auto& row : list) {
        if (!IsValidRow(*row)) {
            log::Error("{0}: \"{1}\" is left out: {2}", filePath, row->ABName, row->RelativePath);
            continue;
        }
        // For a new name this puts an empty element in the map, which the next line replaces with
        // a real one.
        XmlElement& element = elementsByName[row->ABName];
        if (!element) element = root.New(row->ABName);
        element.SetAttribute("ABName", row->ABName);
        element.SetAttribute("RelativePath", row->RelativePath);
        element.SetAttribute("MD5", row->MD5Value);
        element.SetAttribute("FileSize", std::to_string(row->FileSize));
        element.SetAttribute("Build", std::to_string(row->Build));
        // Keeps what Append returns, so a second row with the same name in `list` updates this
        // element. Saving A to a list of A and B leaves B, then A.
        element = root.Append(element);
    }
    // Covers the write alone; an exception from ReadList above reaches the caller.
    try {
        files::WriteAtomically(filePath, root.Write());
        return true;
    } catch (const engine::FileError& failure) {
        log::Error("save xml error: " + filePath + ": " + failure.what());
        return false;
    }
}

}  // namespace Bundle

/*
 * Answers the game's web requests from memory. The constructor reads, zips and packs the folders
 * once; afterwards `Answer` only looks things up, so changed folders count from the next start on.
 * `files_` is keyed by the bare file name, `bundles_` by the whole path of the request. The
 * server's address is not known while the site is built, so texts keep the mark "{host}" until
 * `Answer` fills it in.
 */
#include "web/WebSite.h"

#include <algorithm>
#include <stdexcept>

#include "engine/base/Find.h"
#include "engine/codec/Md5.h"
#include "engine/io/Files.h"
#include "engine/io/TempFolder.h"
#include "engine/text/Format.h"
#include "engine/text/Json.h"
#include "engine/text/Numbers.h"
#include "packer/PackRecord.h"
#include "packer/Packer.h"
#include "packer/ServerBundles.h"
#include "types.h"
#include "web/ZipFile.h"

namespace sample {
namespace {

using engine::Json;

// Returns the names of the folders in a folder. Those without files, as packing leaves them, have nothing to offer.
std::vector<std::string> FoldersIn(const std::string& folder) {
    // A missing folder counts as an empty one, so options that were not given need no test of
    // their own.
    if (!engine::files::IsFolder(folder)) return {};
    std::vector<std::string> names = engine::files::List(folder);
    std::erase_if(names, [&](const std::string& name) {
        const std::string path = folder + '/' + name;
        return !engine::files::IsFolder(path) || packer::FindFiles(path).empty();
    });
    return names;
}

}  // namespace

WebSite::WebSite(const std::string& folder, const std::string& packages) {
    if (engine::files::IsFile(folder + "/settings.csv"))
        files_["backstage.csv"] = engine::files::ReadText(folder + "/settings.csv");

    // Compared as numbers, so "10" is newer than "9"; a name that is no number counts as 0.
    for (const std::string& name : FoldersIn(folder + "/resources"))
        newestContent_ = std::max(newestContent_, engine::ParseOr<int>(name, 0));
    std::string newest = std::to_string(newestContent_);
    if (engine::files::IsFolder(folder + "/resources/" + newest)) {
        std::string archive = ZipFolder(folder + "/resources/" + newest);
        files_["ResVersion" + newest + ".xml"] =
            R"(<list><AppName><res id="1000" downinfo="downinfo.xml"/></AppName></list>)";
        // The host's name is filled in when somebody asks.
        files_["downinfo.xml"] =
            engine::Format(R"(<info><mode packet="{{host}}/content/resources_{0}.zip" packetname="resources_{0}.zip" )"
                           R"(packetsize="{1}" packetmd5="{2}"/></info>)",
                           newest, archive.size(), engine::Md5::Of(archive).LowerHex());
        // Moved only now, since the size and the checksum above are read from it.
        files_["resources_" + newest + ".zip"] = std::move(archive);
    }

    // The order decides: of two packages with the same number, one from the packer wins over one
    // in the site's own folder. The list below can be closed only after both calls.
    AddPackages(packages);
    AddPackages(folder + "/packages");
    files_["pack_download.xml"] = "<packages>" + packages_ + "</packages>";

    PackBundles(folder + "/bundles");
    // `Version.txt` names a version. The first line of `RootUrl<version>.txt` tells where the bundles lie, the rest is
    // the bulletin.
    files_["Version.txt"] = "1.0\n";
    std::string bulletin = folder + "/bulletin.txt";
    // The "1.0" in the name has to match the version that `Version.txt` gives.
    files_["RootUrl1.0.txt"] =
        "{host}/bundles\n" + (engine::files::IsFile(bulletin) ? engine::files::ReadText(bulletin) : "");
}

void WebSite::AddPackages(const std::string& sourceFolder) {
    for (const std::string& name : FoldersIn(sourceFolder)) {
        const int32_t id = packer::LeadingPackageNumber(name);
        const std::string file = engine::Format("package_{0}.zip", id);
        // The file name depends only on the number, so a second folder with the same number is
        // passed over and gets no entry in the list.
        if (files_.contains(file)) continue;
        std::string archive = ZipFolder(sourceFolder + '/' + name);
        packages_ +=
            engine::Format(R"(<pack id="{0}" type="{1}" url="{2}" md5="{3}" size="{4}"/>)", id,
                           name.ends_with("-login") ? 1 : 2, file, engine::Md5::Of(archive).LowerHex(), archive.size());
        files_[file] = std::move(archive);
    }
}

void WebSite::PackBundles(const std::string& sourceFolder) {
    if (!engine::files::IsFolder(sourceFolder)) return;
    const engine::TempFolder packed;
    auto result = packer::PackForWebServer(sourceFolder, packed.Path(), &QEND::AddGameTypes);
    packer::PrintProblems(result);
    // All problems have been printed by now. The exception leaves the constructor, and `main` ends
    // the program with 1.
    if (!result.errors.empty())
        throw std::runtime_error("the server does not start until the errors above are mended in " + sourceFolder);
    // The files are read into memory, so answers don't need the temporary folder any more. A
    // packed file "a/b" is found under "/bundles/Android/a/b".
    for (const auto& [path, file] : packer::FindFiles(packed.Path()))
        bundles_["/bundles/Android/" + path] = engine::files::ReadText(packed / path);
}

// The order of the tests matters, as the last one looks only at the file name and ignores the
// folders before it.
HttpReply WebSite::Answer(const HttpRequest& request, const std::string& host) const {
    if (request.path.starts_with("/common/")) return AnswerPhpRequest(request);
    if (request.path.starts_with("/conv/app/")) return {R"({"ret": 0})"};  // the answer of the ad platform to a report
    // Without a slash `rfind` gives `npos`, and adding 1 makes it 0: the whole path is the name.
    std::string name = request.path.substr(request.path.rfind('/') + 1);
    // The newest program is always the one that asks: its version is the folder that holds the file.
    if (name == "MaxResVersion.txt") {
        // With 7 as the newest content, "/app/1.2/MaxResVersion.txt" is answered with "1.2,7".
        std::string folder = request.path.substr(0, request.path.rfind('/'));
        return {folder.substr(folder.rfind('/') + 1) + ',' + std::to_string(newestContent_)};
    }
    // Looked up by the whole path, and before the names, so that a bundle is not mistaken for a
    // file with the same last part.
    if (const std::string* bundle = engine::Find(bundles_, request.path)) return {*bundle};
    const std::string* file = engine::Find(files_, name);
    if (!file) return {.body = "there is no " + name, .status = 404};
    // Only texts are searched: the same bytes inside an archive must stay, or its announced size
    // and checksum would no longer fit.
    size_t place = name.ends_with(".xml") || name.ends_with(".txt") ? file->find("{host}") : std::string::npos;
    if (place == std::string::npos) return {*file};
    // Works on a copy, so the stored text keeps its mark for the next request. Only the first mark
    // is replaced; 6 is the length of "{host}".
    return {std::string(*file).replace(place, 6, host)};
}

HttpReply WebSite::AnswerPhpRequest(const HttpRequest& request) const {
    const std::pair<const char*, Json> answers[] = {
        {"/common/getPartnerId.php", Json::Object({{"GetPartnerId", 1}, {"Status", 0}, {"data", 1}})},
        {"/common/GetClientVersion.php", Json::Object({{"Status", 0}, {"res", 0}})},
        {"/common/GetApiUrl.php", Json::Object({{"Status", 0}, {"data", ""}})},
        {"/common/ReviewVersion.php", Json::Object({{"Status", 0}, {"ReviewVersion", "0"}})},
    };
    // Paths have to match exactly, with the case of each letter; the query plays no part.
    for (const auto& [path, answer] : answers) {
        if (request.path == path) return {answer.Write()};
    }
    return {.body = "there is no " + request.path, .status = 404};
}

}  // namespace sample

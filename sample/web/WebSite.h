// The web site of the sample world: the scripts that tell which versions count, and the content that games fetch. It
// serves a folder (sample/web/data):
//
//     settings.csv         changes to the client's settings
//     resources/1001/...   newer content; the greatest number is the newest
//     packages/1-login/... a part of the content of its own: its id, and "login" when the login needs it
//     bundles/...          what the game fetches one by one (tools/packer/ServerBundles.h)
//     bulletin.txt         what players read at the login
//
// Lists, archives, bundles and digests are made from it at the start.
#pragma once

#include <map>
#include <string>

#include "web/HttpServer.h"

namespace sample {

class WebSite {
public:
    // `packages` is a folder with packages that the packer has made of the game's own content, or empty. They come in
    // place of the site's own ones with the same ids, since nobody gets into their maps without them.
    explicit WebSite(const std::string& folder, const std::string& packages = "");

    // Answers a request. `host` is what the client calls this server: "http://127.0.0.1:8080".
    HttpReply Answer(const HttpRequest& request, const std::string& host) const;

private:
    HttpReply AnswerPhpRequest(const HttpRequest& request) const;
    // Packs each folder in `sourceFolder` as a package, unless there is one with its id already.
    void AddPackages(const std::string& sourceFolder);
    void PackBundles(const std::string& sourceFolder);

    int newestContent_ = 1000;
    std::map<std::string, std::string> files_;    // by the last part of their address
    std::map<std::string, std::string> bundles_;  // by their whole address
    std::string packages_;                        // the list of all packages, in XML
};

}  // namespace sample

// Reads what the headers below src/ say about classes and their members: the comments before and behind a declaration,
// and the names of its parameters. It reads code as the formatter lays it out.
//
// Scripts may know a member by another name than the code does: its comment is found under both.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace reference {

struct Declaration {
    std::string commentText;
    std::vector<std::string> parameters;  // empty for a parameter without a name
    bool isRequest = false;               // a request: its parameters are the fields of its message
};

struct ClassComments {
    std::string header;  // "data/RideData.h"
    std::string commentText;
    std::multimap<std::string, Declaration> members;
};

class HeaderComments {
public:
    // Reads all headers below a folder, and in the source files the names under which scripts know members.
    explicit HeaderComments(const std::string& folder);

    // Returns a class by the name that scripts know, such as "QEND.NetMgr.Page"; null for a class that no header has.
    const ClassComments* Find(std::string_view name) const;

private:
    void Read(const std::string& folder, const std::string& path, std::string_view ending);
    void ReadScriptNames(const std::vector<std::string>& sourceLines);

    std::map<std::string, ClassComments, std::less<>> classes_;
};

}  // namespace reference

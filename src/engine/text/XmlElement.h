// One element of an XML tree. Elements are cheap to copy, and each keeps its whole tree alive. Reading from an empty
// one gives empty answers, so look-ups can be chained.
//
//   XmlElement root = XmlElement::Parse(files::ReadText(path));
//   for (const XmlElement& row : root.Children()) Load(row.Number("id", 0), row.Text("name"));
//   files::Replace(path, root.Write());
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/text/Numbers.h"

namespace engine {

template <class T>
class Type;

class XmlElement {
public:
    static void Describe(Type<XmlElement>& type);

    // The document's top element, whatever its name. Throws ParseError when the text is not well formed.
    static XmlElement Parse(std::string_view text);
    // The top element of a new document.
    static XmlElement Create(const std::string& name);

    XmlElement() = default;
    explicit operator bool() const { return node_ != nullptr; }
    bool operator==(const XmlElement& other) const { return node_ == other.node_; }

    std::string Name() const;
    // Where it begins in the text that it was parsed from, from 1; 0 for one made by code.
    size_t Line() const;
    // All text inside, that of inner elements included.
    std::string InnerText() const;

    // The elements directly below, in their order, without comments and text; all, or those of one name.
    std::vector<XmlElement> Children(std::string_view name = {}) const;
    // The first one at a path of names, such as "scene/actors", or an empty element.
    XmlElement Child(std::string_view path) const;

    // Attributes. An absent one differs from an empty one only here; the others answer `missing` for an absent one, and
    // also for one that is no such value.
    std::optional<std::string> Attribute(std::string_view name) const;
    std::string Text(std::string_view name, std::string_view missing = {}) const;
    // "true" and "false" in any case, or a whole number, where all but 0 are true.
    bool Bool(std::string_view name, bool missing) const;
    template <class T>
    T Number(std::string_view name, T missing) const {
        auto text = Attribute(name);
        return text ? ParseOr(*text, missing) : missing;
    }

    // Changes; they need an element that is not empty.
    void SetAttribute(const std::string& name, const std::string& value);
    void SetInnerText(const std::string& text);
    // A new element of the same document that stands nowhere yet.
    XmlElement New(const std::string& name) const;
    // Puts an element last below this one: one of the same document moves here, of another one a copy is made. Returns
    // the element in its new place.
    XmlElement Append(const XmlElement& child);
    // Takes the element out of its parent. It stays usable and can be appended elsewhere.
    void Remove();
    void RemoveChildren();

    // The element as a document in UTF-8, with its declaration, each element on a line of its own.
    std::string Write() const;

private:
    struct Tree;
    XmlElement(std::shared_ptr<Tree> tree, void* node) : tree_(std::move(tree)), node_(node) {}

    std::shared_ptr<Tree> tree_;
    void* node_ = nullptr;
};

}  // namespace engine

// One element of an XML tree. Elements are cheap to copy, and each keeps its whole tree alive. Reading from an empty
// one gives empty answers, so look-ups can be chained.
//
//   XmlElement root = XmlElement::Parse(files::ReadText(path));
//   for (const XmlElement& row : root.Children()) Load(row.Number("id", 0), row.Text("name"));
//   files::WriteAtomically(path, root.Write());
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

    // Returns the document's top element, whatever its name. Throws ParseError when the text is not well formed.
    static XmlElement Parse(std::string_view text);
    // Creates a new document and returns its top element.
    static XmlElement Create(const std::string& name);

    XmlElement() = default;
    explicit operator bool() const { return node_ != nullptr; }
    bool operator==(const XmlElement& other) const { return node_ == other.node_; }

    std::string Name() const;
    // The line where the element begins in the text that it was parsed from, from 1; 0 for an element made by code.
    size_t Line() const;
    // All text inside the element, that of inner elements included.
    std::string InnerText() const;

    // The elements directly below, in their order, without comments and text; all, or those of one name.
    std::vector<XmlElement> Children(std::string_view name = {}) const;
    // Returns the first element at a path of names, such as "scene/actors", or an empty element.
    XmlElement Child(std::string_view path) const;

    // Returns the value of an attribute; none when it is absent. The other functions return `fallback` for an absent
    // attribute, and also for one that is no value of their kind.
    std::optional<std::string> Attribute(std::string_view name) const;
    std::string Text(std::string_view name, std::string_view fallback = {}) const;
    // "true" and "false" in any case, or a whole number, where all but 0 are true.
    bool Bool(std::string_view name, bool fallback) const;
    template <class T>
    T Number(std::string_view name, T fallback) const {
        auto text = Attribute(name);
        return text ? ParseOr(*text, fallback) : fallback;
    }

    // Sets an attribute. This and the other changes need an element that is not empty.
    void SetAttribute(const std::string& name, const std::string& value);
    void SetInnerText(const std::string& text);
    // Creates an element of the same document, which still has to be appended somewhere.
    XmlElement New(const std::string& name) const;
    // Adds an element as the last one below this one. An element of the same document is moved, one of another document
    // is copied. Returns the element in its new place.
    XmlElement Append(const XmlElement& child);
    // Takes the element out of its parent. It stays usable and can be appended elsewhere.
    void Remove();
    void RemoveChildren();

    // Returns the element as a document in UTF-8, with its declaration, each element on a line of its own.
    std::string Write() const;

private:
    struct Tree;
    XmlElement(std::shared_ptr<Tree> tree, void* node) : tree_(std::move(tree)), node_(node) {}

    std::shared_ptr<Tree> tree_;
    void* node_ = nullptr;
};

}  // namespace engine

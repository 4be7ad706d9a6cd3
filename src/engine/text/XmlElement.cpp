/*
 * Wraps a pugixml document: each handle is a node pointer with shared ownership of the tree that
 * the node lives in. Parse and Create give the tree an extra element, under which new and removed
 * nodes wait. New puts a node there, Append moves it into place, and Remove and RemoveChildren
 * bring nodes back, so that no change frees a node to which a handle may still point. Reading goes
 * straight to pugixml, whose null nodes answer with empty values, and this is what lets look-ups
 * be chained.
 */
#include "engine/text/XmlElement.h"

#include <algorithm>
#include <pugixml.hpp>
#include <stdexcept>

#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "engine/text/ParseError.h"
#include "engine/text/Text.h"
#include "engine/type/Type.h"

namespace engine {
namespace {

pugi::xml_node Node(void* node) { return pugi::xml_node(static_cast<pugi::xml_node_struct*>(node)); }

bool IsText(pugi::xml_node node) { return node.type() == pugi::node_pcdata || node.type() == pugi::node_cdata; }

pugi::xml_attribute FindAttribute(pugi::xml_node node, std::string_view name) {
    // Compares as string_view, because `name` need not end with a zero as pugixml's search by name
    // expects.
    return node.find_attribute([&](pugi::xml_attribute attribute) { return name == attribute.name(); });
}

struct TextCollector : pugi::xml_tree_walker {
    std::string text;
    bool for_each(pugi::xml_node& node) override {
        if (IsText(node)) text += node.value();
        return true;
    }
};

// Returns the problem at an end tag that doesn't fit, or at the end of a text that needs one more: the element that is
// still open, which may have begun far above.
std::string UnclosedElementError(const pugi::xml_document& document, std::string_view text, size_t offset) {
    const bool isAtEnd = text.find_first_not_of(" \t\r\n", offset) == text.npos;
    // At the end of the text no tag is being closed, so the name stays empty. The document node
    // has an empty name as well, and the loop below then reports the top element.
    const size_t begin = isAtEnd ? text.size() : text.rfind('/', offset) + 1;
    const std::string_view closedName = text.substr(begin, text.find_first_of("> \t\r\n", begin) - begin);
    // The last elements of the tree, each inside the one before. Those inside the one that the tag closes are open.
    pugi::xml_node openElement;
    for (pugi::xml_node node = document; node; node = node.last_child()) {
        if (node.last_child().type() == pugi::node_element && closedName == node.name())
            openElement = node.last_child();
    }
    if (!openElement) return Format("there is no <{0}> to close", closedName);
    const auto line = std::ranges::count(text.substr(0, openElement.offset_debug()), '\n') + 1;
    return Format("the <{0}> of line {1} is not closed", openElement.name(), line);
}

struct TextWriter : pugi::xml_writer {
    std::string text;
    void write(const void* data, size_t size) override { text.append(static_cast<const char*>(data), size); }
};

}  // namespace

void XmlElement::Describe(Type<XmlElement>& type) {
    type.Statics<&XmlElement::Parse, &XmlElement::Create>()
        .Properties<&XmlElement::Name, &XmlElement::Line, &XmlElement::InnerText>()
        .Methods<&XmlElement::Children>()
        .Defaults(std::string())
        .Methods<&XmlElement::Child, &XmlElement::Attribute, &XmlElement::SetAttribute, &XmlElement::SetInnerText,
                 &XmlElement::New, &XmlElement::Append, &XmlElement::Remove, &XmlElement::RemoveChildren,
                 &XmlElement::Write>();
}

struct XmlElement::Tree {
    pugi::xml_document document;
    // Holds the elements that have no place in the document: new and removed ones. Freeing those would leave other
    // handles dangling.
    pugi::xml_node detachedElements;
    // Byte offsets of the line breaks in the parsed text, in ascending order; empty for a created
    // document.
    std::vector<uint32_t> lineEnds;
};

XmlElement XmlElement::Parse(std::string_view text) {
    // Offsets in errors and in `lineEnds` all count from behind the byte order mark.
    text = WithoutByteOrderMark(text);
    auto tree = std::make_shared<Tree>();
    // The text is read as a fragment, so that text outside the top element is seen and not skipped.
    auto result = tree->document.load_buffer(text.data(), text.size(), pugi::parse_default | pugi::parse_fragment,
                                             pugi::encoding_utf8);
    if (result.status == pugi::status_end_element_mismatch)
        throw ParseError(UnclosedElementError(tree->document, text, result.offset), text, result.offset);
    if (!result) throw ParseError(result.description(), text, result.offset);
    pugi::xml_node top;
    for (pugi::xml_node node : tree->document.children()) {
        // White space between elements does not get here, since parse_default leaves it out of the
        // tree. Comments are left out too.
        if (IsText(node) || (top && node.type() == pugi::node_element)) {
            throw ParseError("content outside the top element", text, node.offset_debug());
        }
        if (node.type() == pugi::node_element) top = node;
    }
    // A fragment may hold no element at all, which pugixml accepts without an error.
    if (!top) throw ParseError("no element", text, 0);
    for (size_t end = text.find('\n'); end != text.npos; end = text.find('\n', end + 1))
        tree->lineEnds.push_back(static_cast<uint32_t>(end));
    // Added only after the loop above, which would take it for a second top element.
    tree->detachedElements = tree->document.append_child("loose");
    return {std::move(tree), top.internal_object()};
}

XmlElement XmlElement::Create(const std::string& name) {
    auto tree = std::make_shared<Tree>();
    tree->detachedElements = tree->document.append_child("loose");
    // The handle without a node serves only to call New. The top element therefore stands among
    // the detached ones, which makes no difference to Write, as that prints a single element.
    return XmlElement(std::move(tree), nullptr).New(name);
}

std::string XmlElement::Name() const { return Node(node_).name(); }

size_t XmlElement::Line() const {
    ptrdiff_t offset = node_ ? Node(node_).offset_debug() : -1;
    if (offset < 0) return 0;
    const auto& ends = tree_->lineEnds;
    return static_cast<size_t>(std::ranges::lower_bound(ends, static_cast<uint32_t>(offset)) - ends.begin()) + 1;
}

std::string XmlElement::InnerText() const {
    TextCollector collector;
    Node(node_).traverse(collector);
    return std::move(collector.text);
}

std::vector<XmlElement> XmlElement::Children(std::string_view name) const {
    std::vector<XmlElement> children;
    for (pugi::xml_node child : Node(node_).children()) {
        if (child.type() != pugi::node_element || (!name.empty() && name != child.name())) continue;
        children.push_back({tree_, child.internal_object()});
    }
    return children;
}

XmlElement XmlElement::Child(std::string_view path) const {
    pugi::xml_node node = Node(node_);
    for (std::string_view name : Split(path, '/')) {
        // Each step takes the first child of that name. A missing one gives a null node, in which
        // the remaining steps find nothing either.
        node = node.find_child(
            [&](pugi::xml_node child) { return child.type() == pugi::node_element && name == child.name(); });
    }
    return node ? XmlElement(tree_, node.internal_object()) : XmlElement();
}

std::optional<std::string> XmlElement::Attribute(std::string_view name) const {
    pugi::xml_attribute attribute = FindAttribute(Node(node_), name);
    return attribute ? std::optional<std::string>(attribute.value()) : std::nullopt;
}

std::string XmlElement::Text(std::string_view name, std::string_view fallback) const {
    return Attribute(name).value_or(std::string(fallback));
}

bool XmlElement::Bool(std::string_view name, bool fallback) const {
    std::string text = Text(name);
    if (EqualIgnoringCase(text, "true")) return true;
    if (EqualIgnoringCase(text, "false")) return false;
    // The fallback goes in as 0 or 1 and comes back as a bool; a number such as "2" gives true.
    return ParseOr<int>(text, fallback) != 0;
}

void XmlElement::SetAttribute(const std::string& name, const std::string& value) {
    // An attribute that exists is given the new value, so a name does not appear twice.
    pugi::xml_attribute attribute = FindAttribute(Node(node_), name);
    if (!attribute) attribute = Node(node_).append_attribute(name.c_str());
    attribute.set_value(value.c_str());
}

void XmlElement::SetInnerText(const std::string& text) {
    RemoveChildren();
    Node(node_).append_child(pugi::node_pcdata).set_value(text.c_str());
}

// Changes the tree but not this element, hence const. From an empty element it returns an empty
// one.
XmlElement XmlElement::New(const std::string& name) const {
    if (!tree_) return {};
    return {tree_, tree_->detachedElements.append_child(name.c_str()).internal_object()};
}

XmlElement XmlElement::Append(const XmlElement& child) {
    pugi::xml_node to = Node(node_), from = Node(child.node_);
    // pugixml moves nodes only within one document. A moved node stays the same, so `child`
    // remains a handle to it; after a copy, `child` still means the original, and only the
    // returned element is the new one.
    pugi::xml_node placed = child.tree_ == tree_ ? to.append_move(from) : to.append_copy(from);
    if (!placed) throw std::invalid_argument("an XML element cannot stand inside itself");
    return {tree_, placed.internal_object()};
}

void XmlElement::Remove() {
    // The node moves below the detached elements and takes up memory until the last handle to the
    // tree is gone.
    if (tree_) tree_->detachedElements.append_move(Node(node_));
}

// Moving a child away makes the next one the first, so the loop ends when none is left, and the
// children keep their order. For an empty element it does not begin, so the missing tree is not
// touched.
void XmlElement::RemoveChildren() {
    while (pugi::xml_node child = Node(node_).first_child()) tree_->detachedElements.append_move(child);
}

std::string XmlElement::Write() const {
    TextWriter writer;
    // Written by hand, because printing a node, unlike saving a document, adds no declaration.
    writer.text = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n";
    Node(node_).print(writer, "  ", pugi::format_indent, pugi::encoding_utf8);
    return std::move(writer.text);
}

}  // namespace engine

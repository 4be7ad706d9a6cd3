// The exceptions that the engine throws into game code and scripts.
#pragma once

#include <stdexcept>
#include <string>

namespace engine {

// A call through a reference whose object is gone or was never set. The event bus, and others that keep callbacks, drop
// a listener that fails with this.
class ObjectDestroyed : public std::runtime_error {
public:
    explicit ObjectDestroyed(const std::string& what = "object destroyed") : std::runtime_error(what) {}
};

// A value of the wrong kind: a script's argument, a content field, a table column.
class TypeMismatch : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// A script failed; the text holds its message and traceback.
class ScriptError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

}  // namespace engine

// The modules that scripts find built in.
//
// "rapidjson"
//     decode(text)           the value, or nil and what is wrong with the text
//     encode(value)          the text; the keys of an object come in one fixed order
//     null                   stands for null in both directions
//     array(t), object(t)    mark a table (or a new one), which matters when it is empty; decoded tables are marked
//   A table without a mark is an array when it has items from 1 on, else an object. encode(value, {empty_table_as_array
//   = true}) writes empty ones without a mark as [].
//
// "lpeg"
//     Parsing expression grammars, as the library documents them.
//
// "protobuf.c"
//     encode(fields, message) -> bytes, decode(fields, bytes) -> message
//   `fields` lists the fields of a message: {number, name, type}, and "repeated" as a fourth item for lists:
//       local Item = {{1, "id", "int64"}, {2, "name", "string"}}
//       local Bag = {{1, "items", Item, "repeated"}, {2, "slots", "int32", "repeated"}}
//   Types are int32, int64, uint32, uint64, sint32, sint64, fixed32, fixed64, sfixed32, sfixed64, bool, enum, float,
//   double, string, bytes, and the fields of another message. Missing fields are not written and read as nil, lists as
//   empty tables; unknown fields are passed over. Lists of numbers are written packed and read in both forms. Malformed
//   bytes are an error.
#pragma once

#include <lua.hpp>

namespace engine {

int OpenJsonModule(lua_State* lua);
int OpenProtocolBufferModule(lua_State* lua);

// Makes all of these modules available to `require`. Raises.
void AddScriptModules(lua_State* lua);

}  // namespace engine

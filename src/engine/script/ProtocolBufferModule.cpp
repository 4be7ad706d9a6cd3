/*
 * Turns Lua tables into protocol buffer bytes and back, guided by a Lua table that describes the
 * fields. Encoding walks the description, so fields are written in its order; decoding walks the
 * bytes and looks up each field number in it. PushField reads one row of the description for both.
 * The two halves fail differently: writing builds C++ strings and throws exceptions, while reading
 * raises Lua errors, which may jump over destructors, and therefore holds only pointers into the
 * Lua string.
 */
#include <bit>
#include <cstring>

#include "engine/base/Errors.h"
#include "engine/script/Modules.h"
#include "engine/script/ScriptState.h"
#include "engine/type/ValueType.h"

namespace engine {
namespace {

// Messages at levels 0 to 99 are accepted; both directions stop at level 100, before a table that
// contains itself exhausts the native stack.
constexpr int maxMessageDepth = 100;

enum Wire : uint8_t { Varint = 0, Bytes8 = 1, Sized = 2, Bytes4 = 5 };
// How a value is converted, apart from how many bytes it takes. uint64 shares Signed with int64,
// as a Lua integer has the same 64 bits, so values from 2^63 on appear negative in scripts.
enum class Form : uint8_t { Signed32, Signed, Unsigned32, ZigZag, Bool, Fixed, SignedFixed, Float, Text, Message };

struct FieldType {
    std::string_view name;
    Form form;
    Wire wire;
};

constexpr FieldType Types[] = {
    {"int32", Form::Signed32, Varint},       {"int64", Form::Signed, Varint},
    {"uint32", Form::Unsigned32, Varint},    {"uint64", Form::Signed, Varint},
    {"sint32", Form::ZigZag, Varint},        {"sint64", Form::ZigZag, Varint},
    {"enum", Form::Signed32, Varint},        {"bool", Form::Bool, Varint},
    {"fixed32", Form::Fixed, Bytes4},        {"fixed64", Form::Fixed, Bytes8},
    {"sfixed32", Form::SignedFixed, Bytes4}, {"sfixed64", Form::SignedFixed, Bytes8},
    {"float", Form::Float, Bytes4},          {"double", Form::Float, Bytes8},
    {"string", Form::Text, Sized},           {"bytes", Form::Text, Sized},
};
constexpr FieldType MessageType = {"message", Form::Message, Sized};

// One row of a message's description. Its name and type stay on the stack, at `top + 1` and `top + 2`.
struct Field {
    uint64_t number = 0;
    const FieldType* type = nullptr;
    bool repeated = false;
    int top = 0;
};

// Pushes the name and the type of a field, and reads the rest of its row into `field`. Returns false when the row
// describes no field. Never raises.
bool PushField(lua_State* lua, int fields, lua_Integer index, Field& field) {
    field.top = lua_gettop(lua);
    if (lua_rawgeti(lua, fields, index) != LUA_TTABLE) return false;
    int row = field.top + 1;
    lua_rawgeti(lua, row, 1);
    field.number = static_cast<uint64_t>(lua_tointeger(lua, -1));
    lua_rawgeti(lua, row, 4);
    field.repeated = lua_toboolean(lua, -1);
    lua_pop(lua, 2);
    lua_rawgeti(lua, row, 2);
    lua_rawgeti(lua, row, 3);
    // Taking the row out from under its items moves the name to top + 1 and the type to top + 2.
    lua_remove(lua, row);
    field.type = nullptr;
    if (lua_type(lua, -1) == LUA_TTABLE) {
        field.type = &MessageType;
    } else if (lua_type(lua, -1) == LUA_TSTRING) {
        const char* name = lua_tostring(lua, -1);
        for (const FieldType& type : Types) {
            if (type.name == name) field.type = &type;
        }
    }
    // A key holds the number above three bits for the wire kind, 32 bits in all, so 2^29 - 1 is
    // the largest number.
    return field.type && field.number > 0 && field.number < 1u << 29 && lua_type(lua, -2) == LUA_TSTRING;
}

// --- Writing: fails with exceptions

void WriteVarint(std::string& out, uint64_t value) {
    // Seven bits go into each byte, lowest first, with the top bit set while more follow: 300
    // becomes AC 02.
    for (; value >= 0x80; value >>= 7) out += static_cast<char>(value | 0x80);
    out += static_cast<char>(value);
}

void WriteFixed(std::string& out, uint64_t value, Wire wire) {
    for (int i = 0; i < (wire == Bytes4 ? 4 : 8); ++i) out += static_cast<char>(value >> 8 * i);
}

void WriteMessage(ScriptState& state, int fields, int message, std::string& out, int level);

// Writes the value at `index`, without the field's number.
void WriteValue(ScriptState& state, const Field& field, int index, std::string& out, int level) {
    lua_State* lua = state.Lua();
    Form form = field.type->form;
    if (form == Form::Message) {
        // The size stands before the bytes, so the inner message is built apart first. Its
        // description is the type that PushField has left at top + 2.
        std::string inner;
        WriteMessage(state, field.top + 2, index, inner, level + 1);
        WriteVarint(out, inner.size());
        out += inner;
        return;
    }
    Value value = state.Read(index);
    if (form == Form::Text) {
        if (value.GetKind() != Value::Kind::Text) detail::ThrowMismatch("text", value);
        WriteVarint(out, value.Text().size());
        out += value.Text();
    } else if (form == Form::Bool) {
        // Lua's notion of truth decides, so even the number 0 is written as 1.
        WriteVarint(out, lua_toboolean(lua, index));
    } else if (form == Form::Float) {
        uint64_t bits = field.type->wire == Bytes4 ? std::bit_cast<uint32_t>(static_cast<float>(value.ToNumber()))
                                                   : std::bit_cast<uint64_t>(value.ToNumber());
        WriteFixed(out, bits, field.type->wire);
    } else {
        int64_t number = value.ToInt();
        // The cast cuts to 32 bits, and the sign is extended again afterwards: -1 goes out as 64
        // one bits, which take ten bytes.
        if (form == Form::Signed32) number = static_cast<int32_t>(number);
        if (form == Form::Unsigned32) number = static_cast<uint32_t>(number);
        auto bits = static_cast<uint64_t>(number);
        // Keeps small negative numbers short: -3 is shifted to -6, and xor with all ones gives 5,
        // while 3 gives 6.
        if (form == Form::ZigZag) bits = bits << 1 ^ static_cast<uint64_t>(number >> 63);
        if (field.type->wire == Varint)
            WriteVarint(out, bits);
        else
            WriteFixed(out, bits, field.type->wire);
    }
}

void WriteField(ScriptState& state, const Field& field, int value, std::string& out, int level) {
    lua_State* lua = state.Lua();
    // For field 2 of a sized type, the key is 2 << 3 | 2 = 18.
    auto writeKey = [&](Wire wire) { WriteVarint(out, field.number << 3 | wire); };
    if (!field.repeated) {
        writeKey(field.type->wire);
        return WriteValue(state, field, value, out, level);
    }
    if (lua_type(lua, value) != LUA_TTABLE) detail::ThrowMismatch("table", state.Read(value));
    auto count = static_cast<lua_Integer>(lua_rawlen(lua, value));
    if (count == 0) return;
    bool packed = field.type->wire != Sized;
    // Numbers are gathered apart, since one key and the total size precede them; texts and
    // messages get a key each and go straight to `out`.
    std::string list;
    for (lua_Integer i = 1; i <= count; ++i) {
        lua_rawgeti(lua, value, i);
        if (!packed) writeKey(Sized);
        WriteValue(state, field, lua_gettop(lua), packed ? list : out, level);
        lua_pop(lua, 1);
    }
    if (!packed) return;
    writeKey(Sized);
    WriteVarint(out, list.size());
    out += list;
}

void WriteMessage(ScriptState& state, int fields, int message, std::string& out, int level) {
    lua_State* lua = state.Lua();
    if (level == maxMessageDepth) throw TypeMismatch("messages are nested too deeply");
    if (lua_type(lua, fields) != LUA_TTABLE) throw TypeMismatch("the fields of a message are a table");
    if (lua_type(lua, message) != LUA_TTABLE) detail::ThrowMismatch("table", state.Read(message));
    state.ReserveStack(8);
    for (lua_Integer i = 1, count = static_cast<lua_Integer>(lua_rawlen(lua, fields)); i <= count; ++i) {
        // Stands outside the try block, so that the name at top + 1 is still there when an error
        // is caught. It also clears the stack on `continue`.
        ScriptState::StackRestorer restorer(lua);
        Field field;
        if (!PushField(lua, fields, i, field)) throw TypeMismatch("wrong description of field " + std::to_string(i));
        lua_pushvalue(lua, field.top + 1);
        if (lua_rawget(lua, message) == LUA_TNIL) continue;
        // Each level puts its field's name in front, so an error deep inside begins like `items:
        // id: `.
        try {
            WriteField(state, field, lua_gettop(lua), out, level);
        } catch (const TypeMismatch& mismatch) {
            throw TypeMismatch(std::string(lua_tostring(lua, field.top + 1)) + ": " + mismatch.what());
        }
    }
}

int EncodeMessage(ScriptState& state, lua_State* lua) {
    lua_settop(lua, 2);
    std::string out;
    WriteMessage(state, 1, 2, out, 0);
    state.PushText(out);
    return 1;
}

// --- Reading: raises, and owns nothing

struct Reader {
    lua_State* lua;
    const uint8_t* at;
    const uint8_t* end;

    const uint8_t* ReadBytes(uint64_t count) {
        // Compares with what is left instead of adding to `at` first, as a huge count would carry
        // the pointer out of the message.
        if (count > static_cast<uint64_t>(end - at)) luaL_error(lua, "the message is cut off");
        return std::exchange(at, at + count);
    }
    uint64_t ReadVarint() {
        uint64_t value = 0;
        // Ten bytes hold any 64-bit number; of the tenth, only the lowest bit counts. AC 02 gives
        // 0x2c + (2 << 7) = 300.
        for (int shift = 0; shift < 70; shift += 7) {
            uint8_t byte = *ReadBytes(1);
            value |= static_cast<uint64_t>(byte & 0x7f) << shift;
            if (byte < 0x80) return value;
        }
        return static_cast<uint64_t>(luaL_error(lua, "the message holds a number that does not end"));
    }
    uint64_t ReadFixed(Wire wire) {
        uint64_t value = 0;
        int size = wire == Bytes4 ? 4 : 8;
        const uint8_t* bytes = ReadBytes(size);
        for (int i = 0; i < size; ++i) value |= static_cast<uint64_t>(bytes[i]) << 8 * i;
        return value;
    }
    Reader ReadPart() {
        uint64_t size = ReadVarint();
        // This reader moves past the part, while the returned one ends where the part does and
        // cannot run into what follows.
        const uint8_t* part = ReadBytes(size);
        return {lua, part, part + size};
    }
    // The wire kind alone tells the length, so a field can be passed over without a description;
    // the kinds 3, 4, 6 and 7 raise.
    void Skip(uint64_t wire) {
        if (wire == Varint)
            ReadVarint();
        else if (wire == Sized)
            ReadPart();
        else if (wire == Bytes4 || wire == Bytes8)
            ReadFixed(static_cast<Wire>(wire));
        else
            luaL_error(lua, "the message holds an unknown kind of field");
    }
};

void PushMessage(Reader reader, int fields, int level);

void PushValue(Reader& reader, const Field& field, int level) {
    lua_State* lua = reader.lua;
    Form form = field.type->form;
    Wire wire = field.type->wire;
    if (wire == Sized) {
        Reader part = reader.ReadPart();
        if (form == Form::Message)
            PushMessage(part, field.top + 2, level + 1);
        else
            lua_pushlstring(lua, reinterpret_cast<const char*>(part.at), part.end - part.at);
        return;
    }
    uint64_t bits = wire == Varint ? reader.ReadVarint() : reader.ReadFixed(wire);
    auto number = static_cast<int64_t>(bits);
    if (form == Form::Bool) return lua_pushboolean(lua, bits != 0);
    if (form == Form::Float)
        return lua_pushnumber(
            lua, wire == Bytes4 ? std::bit_cast<float>(static_cast<uint32_t>(bits)) : std::bit_cast<double>(bits));
    // Four bytes FF give -1 for sfixed32 here, but 4294967295 for fixed32, which is left unsigned.
    if (form == Form::Signed32 || (form == Form::SignedFixed && wire == Bytes4)) number = static_cast<int32_t>(bits);
    if (form == Form::Unsigned32) number = static_cast<uint32_t>(bits);
    // Undoes the writer's mapping: 5 gives 2 xor all ones, which is -3.
    if (form == Form::ZigZag) number = static_cast<int64_t>(bits >> 1 ^ (0 - (bits & 1)));
    lua_pushinteger(lua, number);
}

void PushMessage(Reader reader, int fields, int level) {
    lua_State* lua = reader.lua;
    if (level == maxMessageDepth) luaL_error(lua, "messages are nested too deeply");
    luaL_checkstack(lua, 12, "messages are nested too deeply");
    auto count = static_cast<lua_Integer>(lua_rawlen(lua, fields));
    lua_newtable(lua);
    int message = lua_gettop(lua);
    Field field;
    // The first pass checks every row before any bytes are read, and gives each list its empty
    // table, which the second pass relies on.
    for (lua_Integer i = 1; i <= count; ++i) {
        if (!PushField(lua, fields, i, field)) luaL_error(lua, "wrong description of field %d", static_cast<int>(i));
        if (field.repeated) {
            lua_pushvalue(lua, field.top + 1);
            lua_newtable(lua);
            lua_rawset(lua, message);
        }
        lua_settop(lua, message);
    }
    while (reader.at != reader.end) {
        uint64_t key = reader.ReadVarint();
        bool isKnown = false;
        // On a match, the name and type of the row stay on the stack for the code below. The rows
        // are searched again for every key in the bytes.
        for (lua_Integer i = 1; i <= count && !isKnown; ++i) {
            lua_settop(lua, message);
            isKnown = PushField(lua, fields, i, field) && field.number == key >> 3;
        }
        // A list of numbers may come packed in one sized part or one by one; any other difference
        // in wire kind makes the field pass as unknown.
        bool packed = isKnown && field.repeated && field.type->wire != Sized && (key & 7) == Sized;
        if (!isKnown || (!packed && (key & 7) != field.type->wire)) {
            reader.Skip(key & 7);
        } else if (!field.repeated) {
            lua_pushvalue(lua, field.top + 1);
            PushValue(reader, field, level);
            lua_rawset(lua, message);
        } else {
            lua_pushvalue(lua, field.top + 1);
            // The first pass has put a table here; anything else came from a plain field with the
            // same name.
            if (lua_rawget(lua, message) != LUA_TTABLE) luaL_error(lua, "two fields of the message have one name");
            int list = lua_gettop(lua);
            auto add = [&](Reader& from) {
                PushValue(from, field, level);
                lua_rawseti(lua, list, static_cast<lua_Integer>(lua_rawlen(lua, list) + 1));
            };
            if (packed) {
                Reader items = reader.ReadPart();
                while (items.at != items.end) add(items);
            } else {
                add(reader);
            }
        }
        lua_settop(lua, message);
    }
}

int Decode(lua_State* lua) {
    luaL_checktype(lua, 1, LUA_TTABLE);
    size_t length = 0;
    auto* bytes = reinterpret_cast<const uint8_t*>(luaL_checklstring(lua, 2, &length));
    // The text stays at index 2 for the whole call, which keeps `bytes` valid.
    lua_settop(lua, 2);
    PushMessage({lua, bytes, bytes + length}, 1, 0);
    return 1;
}

}  // namespace

int OpenProtocolBufferModule(lua_State* lua) {
    constexpr luaL_Reg functions[] = {
        {"encode", ScriptState::LuaCallable<EncodeMessage>}, {"decode", Decode}, {nullptr, nullptr}};
    luaL_newlib(lua, functions);
    return 1;
}

}  // namespace engine

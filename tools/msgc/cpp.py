"""Writes the C++ of a checked schema: one header and one source for each feature, the ids and the table of messages."""
from schema import NUMBERS

CPP_TYPES = {'float32': 'float', 'float64': 'double'} | {n: n + '_t' for n in NUMBERS if 'int' in n}
MADE = '// Made by tools/msgc from src/net/msg/{}; change that instead.\n'


def cpp_type(f):
    if f.type == 'text':
        return f'FixedText<{f.repeat}>' if f.repeat else 'std::string'
    element = CPP_TYPES.get(f.type) or f'engine::Ptr<{f.type}>'
    if f.counter:
        return f'std::vector<{element}>'
    return f'std::array<{element}, {f.repeat}>' if f.repeat else element


def declaration(f):
    plain = f.type in NUMBERS and not f.counter
    value = (' = {}' if f.repeat else ' = 0') if plain else ''
    comment = f'  // {f.comment}' if f.comment else ''
    return f'    {cpp_type(f)} {f.name}{value};{comment}\n'


def id_and_constructor(schema, record):
    """The id of a message that the client sends, and a constructor that takes the fields, unless one has a fixed width.
    Counts are no arguments: the constructor takes them from the lists and texts."""
    ids = [m.id for m in schema.messages if m.record == record.name and m.client]
    if len(ids) != 1:
        return ''
    text = f'    static constexpr int16_t Id = {ids[0]};\n'
    plain = all((f.type in NUMBERS or f.counter) and not (f.repeat or f.local) for f in record.fields)
    if record.fields and not record.base and plain:
        counted = {f.counter: f.name for f in record.fields if f.counter}
        arguments = [f for f in record.fields if f.name not in counted]

        def value(f):
            if f.name in counted:
                return f'CountOf<{cpp_type(f)}>({counted[f.name]})'
            return f'std::move({f.name})' if f.counter else f.name

        name, explicit = record.name, 'explicit ' if len(arguments) == 1 else ''
        text += f'    {name}() = default;\n    {explicit}{name}('
        text += ', '.join(f'{cpp_type(f)} {f.name}' for f in arguments) + ') : '
        text += ', '.join(f'{f.name}({value(f)})' for f in record.fields) + ' {}\n'
    return text + ('\n' if record.fields else '')


def in_dependency_order(schema, feature):
    """The feature's records, each behind those that it contains."""
    ordered = []

    def add(record):
        if record in ordered or record not in feature.records:
            return
        for name in [record.base] + [f.type for f in record.fields]:
            if name in schema.records:
                add(schema.records[name])
        ordered.append(record)

    for record in feature.records:
        add(record)
    return ordered


def record_header(schema, feature):
    feature_of_record = {record.name: other.name for other in schema.features for record in other.records}
    used_features = {feature_of_record.get(name) for record in feature.records
                     for name in [record.base] + [f.type for f in record.fields]}
    text = MADE.format(feature.name + '.msg') + f'// {feature.comment}\n#pragma once\n\n'
    text += '#include <array>\n#include <string>\n#include <vector>\n\n'
    text += '#include "net/FixedText.h"\n#include "net/MsgData.h"\n'
    text += ''.join(f'#include "net/msg/{name}.h"\n' for name in sorted(used_features - {None, feature.name}))
    text += '\nnamespace QEND {\n'
    for enum in feature.enums:
        text += f'\n// {enum.comment}\n' if enum.comment else '\n'
        text += f'enum {enum.name} : int32_t {{\n'
        text += ''.join(f'    {name} = {value},\n' for name, value in enum.values.items())
        text += f'}};\nvoid Describe(engine::Type<{enum.name}>& type);\n'
    bases = {record.base for record in schema.records.values()}
    for record in in_dependency_order(schema, feature):
        text += f'\n// {record.comment}\n' if record.comment else '\n'
        final = '' if record.name in bases else ' final'
        text += f'struct {record.name}{final} : {record.base or "MsgData"} {{\n'
        text += id_and_constructor(schema, record) + ''.join(declaration(f) for f in record.fields)
        if record.fields:
            text += ('\n    void reset() override;\n    void pack(NetWriteBuffer& buffer) const override;\n'
                     '    void unpack(NetReadBuffer& buffer) override;\n')
        text += '    const engine::TypeInfo& GetType() const override;\n'
        text += f'    static void Describe(engine::Type<{record.name}>& type);\n}};\n'
    return text + '\n}  // namespace QEND\n'


def transfer_body(schema, record, pack):
    """The body of pack or unpack: what has a fixed size is checked against the buffer's end once for each run."""
    pointer, pointer_type, function = ('out', 'uint8_t*', 'Store') if pack else ('in', 'const uint8_t*', 'Load')
    verb = 'Pack' if pack else 'Unpack'
    text, run, size, first = '', '', 0, True

    def flush():
        nonlocal text, run, size, first
        if run:
            text += f'    {pointer_type + " " if first else ""}{pointer} = buffer.Take({size});\n{run}'
            run, size, first = '', 0, False

    for f in schema.all_fields(record):
        if f.local:
            continue
        if not f.counter and (f.type in NUMBERS or f.type == 'text'):
            name = 'Name' if not pack and f.plain else ''
            run += f'    wire::{function}{name}({pointer}{f" + {size}" if size else ""}, {f.name});\n'
            size += schema.min_size(f) * (f.repeat or 1)
            continue
        flush()
        if not f.counter:
            text += f'    wire::{verb}Slots(buffer, {f.name});\n'
        elif f.type == 'text':
            text += f'    wire::{verb}TextBytes(buffer, {"" if pack else f.counter + ", "}{f.name});\n'
        elif f.type in NUMBERS:
            text += f'    wire::{verb}Numbers(buffer, {f.counter}, {f.name});\n'
        else:
            min_size = '' if pack else f'{schema.min_size(f)}, '
            text += f'    wire::{verb}List(buffer, {f.counter}, {min_size}{f.name});\n'
    flush()
    return text


def record_source(schema, feature):
    text = MADE.format(feature.name + '.msg') + f'#include "net/msg/{feature.name}.h"\n\n'
    text += '#include "engine/type/TypeList.h"\n#include "net/Wire.h"\n\n'
    for record in feature.records:
        text += f'template const engine::TypeInfo& engine::TypeOf<QEND::{record.name}>();\n'
    text += '\nnamespace QEND {\n'
    for enum in feature.enums:
        text += f'\nvoid Describe(engine::Type<{enum.name}>& type) {{\n    type'
        text += ''.join(f'\n        .Name("{name}", {name})' for name in enum.values) + ';\n}\n'
    for record in feature.records:
        name = record.name
        text += f'\nconst engine::TypeInfo& {name}::GetType() const {{ return engine::TypeOf<{name}>(); }}\n'
        text += f'void {name}::Describe(engine::Type<{name}>& type) {{\n'
        text += f'    type.Base<{record.base or "MsgData"}>().Constructor<>()'
        text += ''.join(f'\n        .Field("{f.name}", &{name}::{f.name})' for f in record.fields) + ';\n}\n'
        if record.fields:
            text += f'void {name}::reset() {{ *this = {name}(); }}\n'
            text += f'void {name}::pack(NetWriteBuffer& buffer) const {{\n{transfer_body(schema, record, True)}}}\n'
            text += f'void {name}::unpack(NetReadBuffer& buffer) {{\n{transfer_body(schema, record, False)}}}\n'
    text += f'\nvoid Add{feature.name}Records(engine::TypeList& types) {{\n'
    text += ''.join(f'    types.Add<{record.name}>();\n' for record in feature.enums + feature.records) + '}\n'
    return text + '\n}  // namespace QEND\n'


def ids_header(schema):
    text = MADE.format('*.msg') + '// The ids of all messages: C_ from client to server, S_ from server to client.\n'
    text += '#pragma once\n\n#include "net/MsgId.h"\n\nnamespace engine {\ntemplate <class T>\nclass Type;\n}\n\n'
    text += 'namespace QEND {\n\nclass NetMsgDef {\npublic:\n'
    text += '    static void Describe(engine::Type<NetMsgDef>& type);\n\n'
    for m in schema.messages:  # each declares its record itself, which compiles faster than declaring all before
        record = f'struct {m.record}' if m.record else 'void'
        text += f'    static constexpr MsgId<{record}> {m.constant} = {{{m.id}}};\n'
    return text + '};\n\n}  // namespace QEND\n'


def info_table(schema):
    text = MADE.format('*.msg') + '#include "net/MsgInfo.h"\n\n'
    text += ''.join(f'#include "net/msg/{feature.name}.h"\n' for feature in schema.features)
    text += '\nnamespace QEND {\n\n'
    text += ''.join(f'void Add{feature.name}Records(engine::TypeList& types);\n' for feature in schema.features)
    text += '''
namespace {

constexpr MsgInfo infos[] = {
'''
    for m in sorted(schema.messages, key=lambda message: message.id):
        type = f'engine::TypeOf<{m.record}>' if m.record else 'nullptr'
        text += f'    {{{m.id}, {str(m.client).lower()}, "{m.constant}", {type}}},\n'
    text += '};\n\nconstexpr std::string_view secrets[] = {\n'
    for name in sorted(f'{r.name}.{f.name}' for r in schema.records.values() for f in r.fields if f.secret):
        text += f'    "{name}",\n'
    text += '''};

}  // namespace

std::span<const MsgInfo> AllMsgInfos() { return infos; }
std::span<const std::string_view> SecretMsgFields() { return secrets; }

void AddMsgTypes(engine::TypeList& types) {
'''
    text += ''.join(f'    Add{feature.name}Records(types);\n' for feature in schema.features)
    return text + '''}

}  // namespace QEND
'''


def write_sources(schema, folder):
    files = {'net/NetMsgDef.h': ids_header(schema), 'net/MsgInfos.cpp': info_table(schema)}
    for feature in schema.features:
        files[f'net/msg/{feature.name}.h'] = record_header(schema, feature)
        files[f'net/msg/{feature.name}.cpp'] = record_source(schema, feature)
    for name, text in files.items():
        path = folder / name
        path.parent.mkdir(parents=True, exist_ok=True)
        if not path.exists() or path.read_text(encoding='utf8') != text:  # an unchanged file compiles nothing anew
            path.write_text(text, encoding='utf8')

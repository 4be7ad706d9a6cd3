"""Reads message descriptions (src/net/msg/README.md tells the format) and checks them."""
import re
from dataclasses import dataclass, field

NUMBERS = {'int8': 1, 'uint8': 1, 'int16': 2, 'uint16': 2, 'int32': 4, 'uint32': 4, 'int64': 8, 'uint64': 8,
           'float32': 4, 'float64': 8}
COUNTERS = [name for name in NUMBERS if 'int' in name and '64' not in name]
CPP_WORDS = set('''alignas alignof and asm auto bool break case catch char class const constexpr continue default delete
    do double else enum explicit export extern false float for friend goto if inline int long mutable namespace new
    noexcept not operator or private protected public register requires return short signed sizeof static struct switch
    template this throw true try typedef typeid typename union unsigned using virtual void volatile while xor
    reset pack unpack Describe'''.split())


@dataclass
class Place:
    file: str
    line: int

    def __str__(self):
        return f'{self.file}:{self.line}'


@dataclass
class Field:
    place: Place
    type: str  # a number type, 'text' or the name of a record
    name: str
    repeat: int = 0  # fixed number of elements, or the width of a text
    counter: str = ''  # the earlier field that says how many follow
    local: bool = False  # not on the wire
    secret: bool = False  # never shown in logs
    plain: bool = False  # what players choose, such as a name: arrives without markup
    comment: str = ''


@dataclass
class Record:
    place: Place
    name: str
    base: str
    comment: str  # the message that carries it, or what stands above it
    fields: list = field(default_factory=list)


@dataclass
class Enum:
    name: str
    comment: str
    values: dict = field(default_factory=dict)


@dataclass
class Message:
    place: Place
    client: bool  # sent by the client
    id: int
    constant: str
    record: str  # none: an empty body, or a body that scripts read


@dataclass
class Feature:
    name: str  # of its file
    comment: str
    records: list = field(default_factory=list)
    enums: list = field(default_factory=list)


class Schema:
    def __init__(self):
        self.features, self.messages, self.records, self.errors = [], [], {}, []

    def error(self, place, text):
        self.errors.append((place.file, place.line, text))

    def read(self, path):
        lines = path.read_text(encoding='utf8').splitlines()
        feature = Feature(path.stem, next((line[1:].strip() for line in lines if line.startswith('#')), ''))
        self.features.append(feature)
        record = enum = None
        is_wrong = False  # the last line at the margin had an error, so nothing is known about the fields below it
        for number, line in enumerate(lines, 1):
            place = Place(str(path), number)
            code, _, comment = line.partition('#')
            words, comment = code.split(), comment.strip()
            if not words:
                continue
            if code[0].isspace():
                if enum:
                    self.read_value(place, enum, words)
                elif record:
                    self.read_field(place, record, words, comment)
                elif not is_wrong:
                    self.error(place, 'a field stands below a record or a message with a record')
                continue
            enum = Enum(words[1], comment) if words[0] == 'enum' and len(words) == 2 else None
            if enum:
                feature.enums.append(enum)
                continue
            errors = len(self.errors)
            record = self.read_head(place, words, comment)
            is_wrong = len(self.errors) > errors
            if record:
                if record.name in self.records:
                    self.error(place, f'{record.name} is already defined in {self.records[record.name].place}')
                    continue
                self.records[record.name] = record
                feature.records.append(record)

    def read_head(self, place, words, comment):
        """Reads a line at the margin. Returns the record whose fields follow, if any."""
        base = ''
        if len(words) > 3 and words[-2] == ':':
            words, base = words[:-2], words[-1]
        if words[0] == 'record' and len(words) == 2:
            return Record(place, words[1], base, comment)
        match words:
            case ['client' | 'server' as side, id, constant, *rest] if len(rest) < 3:
                pass
            case _:
                self.error(place, "expected 'client ID CONSTANT [RECORD]', 'server ...', 'record NAME' or 'enum NAME'")
                return None
        if not re.fullmatch(r'\d+', id) or not 0 < int(id) < 32768:
            self.error(place, f"a message id is a number from 1 to 32767, not '{id}'")
            return None
        if constant[:2].upper() != ('C_' if side == 'client' else 'S_'):
            self.error(place, f'{constant}: constants of this side begin with {"C_" if side == "client" else "S_"}')
        for other in self.messages:
            if other.constant == constant:
                self.error(place, f'{constant} is already defined in {other.place}')
            elif other.id == int(id):
                self.error(place, f'the id {id} is already taken by {other.constant} in {other.place}')
        shared = len(rest) == 2 and rest[0] == 'shares'
        if len(rest) == 2 and not shared:
            self.error(place, f"'{rest[0]}': expected 'shares RECORD'")
        self.messages.append(Message(place, side == 'client', int(id), constant, rest[-1] if rest else ''))
        return Record(place, rest[0], base, f'{constant}, {id}') if rest and not shared else None

    def read_value(self, place, enum, words):
        if len(words) != 3 or words[1] != '=' or not re.fullmatch(r'-?\d+', words[2]):
            self.error(place, "expected 'NAME = NUMBER'")
        elif words[0] in enum.values or int(words[2]) in enum.values.values():
            self.error(place, f'{enum.name} has {words[0]} or {words[2]} already')
        else:
            enum.values[words[0]] = int(words[2])

    def read_field(self, place, record, words, comment):
        match = re.fullmatch(r'(\w+)(?:\[(\w+)\])?', words[0])
        if not match or len(words) < 2 or not re.fullmatch(r'[A-Za-z_]\w*', words[1]):
            self.error(place, "expected 'TYPE NAME', 'TYPE[NUMBER] NAME' or 'TYPE[COUNT FIELD] NAME'")
            return
        new = Field(place, match[1], words[1], comment=comment)
        for word in words[2:]:
            if word not in ('local', 'secret', 'plain'):
                self.error(place, f"unknown word '{word}' behind the name")
            setattr(new, word, True)
        if new.name in CPP_WORDS:
            self.error(place, f"'{new.name}' cannot name a field")
        size = match[2] or ''
        if size.isdigit():
            new.repeat = int(size)
            if not 0 < new.repeat <= 4096:
                self.error(place, f'{size} is no sensible number of elements')
        elif size:
            new.counter = size
            if not any(f.name == size and f.type in COUNTERS and not f.repeat and not f.counter and not f.local
                       for f in record.fields):
                self.error(place, f"'{size}' is no earlier field with a whole number of up to 32 bits")
        elif new.type == 'text':
            self.error(place, 'a text needs a width or a count: text[32], text[Size]')
        if new.plain and (new.type != 'text' or new.repeat != 32):
            self.error(place, "only a text[32] can be 'plain'")
        if any(f.name == new.name for f in record.fields):
            self.error(place, f'{record.name} has a field {new.name} already')
        record.fields.append(new)

    def check(self):
        """Finds the errors that only show once every file is read."""
        for message in self.messages:
            if message.record and message.record not in self.records:
                self.error(message.place, f"there is no record '{message.record}'")
        for record in self.records.values():
            if record.base and record.base not in self.records:
                self.error(record.place, f"there is no record '{record.base}'")
            elif record.base:
                inherited = {f.name for f in self.all_fields(self.records[record.base])}
                for f in record.fields:
                    if f.name in inherited:
                        self.error(f.place, f'{record.base} has a field {f.name} already')
            for f in record.fields:
                if f.type not in NUMBERS and f.type != 'text' and f.type not in self.records:
                    types = ', '.join(NUMBERS)
                    self.error(f.place, f"unknown type '{f.type}': neither a record nor one of {types}, text")
                elif f.type in self.records and not f.repeat and not f.counter:
                    self.error(f.place, f'how many? {f.type}[1], {f.type}[Count]')
        if self.errors:
            return
        for record in self.records.values():
            if record.name in self.collect_parts(record, set()):
                self.error(record.place, f'{record.name} contains itself')
        if self.errors:
            return
        for record in self.records.values():
            for f in record.fields:
                if f.counter and not self.min_size(f):
                    self.error(f.place, f'a list of {f.type}, which has no fields, could be endless')

    def collect_parts(self, record, names):
        """Adds the names of all records inside `record` to `names`."""
        for name in [record.base] + [f.type for f in record.fields]:
            if name in self.records and name not in names:
                names.add(name)
                self.collect_parts(self.records[name], names)
        return names

    def all_fields(self, record):
        """Returns the fields of the record and of its bases, in wire order."""
        chain, seen = [], set()
        while record and record.name not in seen:
            seen.add(record.name)
            chain[:0] = record.fields
            record = self.records.get(record.base)
        return chain

    def wire_lines(self):
        """A line for each message and each part of others, with its fields in the order of their bytes."""
        def line(head, record):
            fields = [(f, f.counter or f.repeat) for f in self.all_fields(record) if not f.local]
            words = [f'{f.type}[{count}] {f.name}' if count else f'{f.type} {f.name}' for f, count in fields]
            return head + (': ' + ', '.join(words) if words else '')

        messages = sorted(self.messages, key=lambda message: message.id)
        parts = sorted(self.records.keys() - {message.record for message in messages})
        return [line(f'{"client" if m.client else "server"} {m.id} {m.constant} {m.record}'.rstrip(),
                     self.records.get(m.record)) for m in messages] + [
                         line(f'record {name}', self.records[name]) for name in parts]

    def min_size(self, f):
        """Returns how many bytes one element has on the wire, at least."""
        if f.type in NUMBERS:
            return NUMBERS[f.type]
        if f.type == 'text':
            return 1
        return self.min_record_size(self.records[f.type])

    def min_record_size(self, record):
        """Returns how many bytes a record has whose counted parts are empty."""
        return sum(self.min_size(f) * (f.repeat or 1) for f in self.all_fields(record) if not f.local and not f.counter)

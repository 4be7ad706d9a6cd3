/*
 * Builds the descriptions of C++ classes at run time and uses them to call functions and write
 * members with Values. A TypeSlot creates its TypeInfo when it is first needed: a Description adds
 * the members, then overloads from the base class are merged in. Functions with the same name form
 * a chain through their overload pointers. A call scores each form of such a chain against the
 * given arguments, fills in what was left out, and runs the closest form.
 */
#include "engine/type/Type.h"

#include <atomic>
#include <mutex>

#include "engine/base/Find.h"
#include "engine/object/Object.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"

namespace engine {

namespace detail {

// Returns 0 when the value does not fit, 1 when it can be converted, 2 when it is of this kind.
int ScoreFit(const Value& value, const ValueType& type) {
    using Kind = ValueType::Kind;
    // The lower score lets an overload that names the argument's kind win over one that takes
    // anything.
    if (type.kind == Kind::Any) return 1;
    auto either = [&](std::initializer_list<Kind> exact, std::initializer_list<Kind> possible) {
        if (Contains(exact, type.kind)) return 2;
        return Contains(possible, type.kind) ? 1 : 0;
    };
    // The class getter may be null, so it is tested before it is called. A derived class scores 2
    // just like the exact class, so between overloads for a base and a derived class the one
    // described first wins.
    auto ofClass = [&](const TypeInfo* valueClass) {
        bool hasClass =
            (type.kind == Kind::Object || type.kind == Kind::Record || type.kind == Kind::Struct) && type.type;
        return hasClass && valueClass && valueClass->Is(type.type()) ? 2 : 0;
    };
    // Numbers fit in both directions, but not equally: an Int scores 2 for an integer or enum and
    // 1 for a float, while a Number scores the other way round.
    switch (value.GetKind()) {
        case Value::Kind::None:
            if (type.innerType) return 2;  // an optional argument may be left out
            return either({Kind::Object, Kind::Record, Kind::Callback}, {Kind::Text, Kind::List, Kind::Map});
        case Value::Kind::Bool:
            return either({Kind::Bool}, {});
        case Value::Kind::Int:
            return either({Kind::Int, Kind::Enum}, {Kind::Float});
        case Value::Kind::Number:
            return either({Kind::Float}, {Kind::Int, Kind::Enum});
        case Value::Kind::Class:
            return either({Kind::Class}, {});
        case Value::Kind::Struct:
            return ofClass(value.Struct().type);
        case Value::Kind::Object:
            // A reference without a living object has no class to compare, so it fits an object
            // argument of whatever class.
            return value.ObjectRef() ? ofClass(&value.ObjectRef()->GetType()) : either({Kind::Object}, {});
        case Value::Kind::Text:
            if (type.kind == Kind::Text) return 2;
            break;
        case Value::Kind::Record:
            if (int score = ofClass(value.RecordPtr().Stored() ? value.RecordPtr()->RuntimeType() : nullptr))
                return score;
            break;
    }
    // There is no address to write to here; what counts is whether the conversion throws.
    try {
        // Rare: a list, a function or a record made without its description.
        type.write(nullptr, value);
        return 1;
    } catch (const std::exception&) {
        return 0;
    }
}

// Returns how well all arguments fit a function: 0 when one does not, else a number that is higher for closer kinds.
int ScoreArguments(const Member& member, const Value* arguments) {
    // Starting at 1 keeps a function without arguments above 0, which means "does not fit". For
    // one Int argument, a form that takes an integer gets 1 + 2 = 3 and one that takes a float
    // gets 1 + 1 = 2.
    int total = 1;
    for (size_t i = 0; i < member.argumentCount; ++i) {
        // An output argument that holds nothing yet fits perfectly, since the function is going to
        // fill it.
        bool writtenOnly = member.outputMask >> i & 1 && arguments[i].GetKind() == Value::Kind::None;
        int closeness = writtenOnly ? 2 : ScoreFit(arguments[i], member.takes[i]());
        if (!closeness) return 0;
        total += closeness;
    }
    return total;
}

}  // namespace detail

// Writes a field directly at its address in the object, and a property through its setter. Members
// with neither way in throw TypeMismatch.
void Member::Write(void* self, const Value& value) const {
    if (kind == Kind::Field) {
        if (!type->write) throw TypeMismatch(std::string(name) + " cannot be replaced");
        type->write(Address(self), value);
    } else if (set) {
        // The setter takes its arguments as writable Values, so it works on a copy and the
        // caller's value stays as it is.
        Value slot = value;
        set(setter.data(), self, &slot);
    } else {
        throw TypeMismatch(std::string(name) + " cannot be written");
    }
}

TypeInfo::TypeInfo() {
    // The counter is atomic, so that infos constructed on different threads still get different
    // ids.
    static std::atomic<uint32_t> next{0};
    id_ = next++;
}

// Find stops at the first class that knows a name, so a derived class's method would hide all base
// forms of that name. This appends copies of those that the class doesn't replace. If the base has
// Move(float) and Move(Vec3) and the class describes Move(Vec3), only Move(float) is added.
void TypeInfo::AddOverloadsOfBase() {
    if (!base_) return;
    auto sameArguments = [](const Member& one, const Member& other) {
        // Two argument types are the same if their getters return the same ValueType object, so
        // addresses are compared, not contents.
        return std::equal(one.takes, one.takes + one.argumentCount, other.takes, other.takes + other.argumentCount,
                          [](auto* a, auto* b) { return &a() == &b(); });
    };
    for (const auto& member : members_) {
        if (member->kind != Member::Kind::Method && member->kind != Member::Kind::StaticMethod) continue;
        const Member* form = base_->Find(member->name);
        for (; form && form->kind == member->kind; form = form->overload.get()) {
            // If no form of this class matches, the loop ends with `last` at the empty link behind
            // the final form, where the copy goes. The copy's own link is cleared, since it would
            // otherwise bring along the rest of the base's chain, hidden forms included.
            std::shared_ptr<Member>* last = nullptr;
            bool hidden = false;
            for (Member* ownForm = member.get(); ownForm && !hidden; ownForm = ownForm->overload.get()) {
                hidden = sameArguments(*ownForm, *form);
                last = &ownForm->overload;
            }
            if (hidden) continue;
            *last = std::make_shared<Member>(*form);
            (*last)->overload = nullptr;
        }
    }
}

Description::Description(TypeInfo& info, std::string_view signature) : info_(info) {
    // Cuts the class name out of the compiler's signature: "[with T = engine::Vec3]" gives
    // "engine.Vec3". The long string type is replaced last, because its pattern is spelled with
    // the dots and the closed-up ">>" that the inner replacements produce.
    std::string_view cxxName = signature.substr(signature.find("T = ") + 4);
    cxxName = cxxName.substr(0, cxxName.find_last_of(";]"));
    constexpr const char* text = "std.__cxx11.basic_string<char, std.char_traits<char>, std.allocator<char>>";
    info.name_ = ReplaceAll(ReplaceAll(ReplaceAll(cxxName, "::", "."), " >", ">"), text, "text");
}

const TypeInfo& TypeSlot::CreateDescription() {
    // A description may lead back to the class itself, and any thread may be the first to need it.
    static std::recursive_mutex lock;
    // One lock serves all classes. With a lock for each class, two threads describing classes that
    // refer to each other could wait for each other forever. It is recursive because describing
    // one class may ask for another on the same thread.
    std::lock_guard guard(lock);
    if (made_) return *made_;
    // Reached when the description asks for its own class again. The caller gets an unfinished
    // info, so it may keep the reference but can't rely on the members being there.
    if (making_) return *making_;
    std::unique_ptr<TypeInfo> info(new TypeInfo);
    making_ = info.get();
    try {
        if (const ClassTraits* traits = describe_(*info)) static_cast<ClassTraits&>(*info) = *traits;
        info->AddOverloadsOfBase();
    } catch (...) {
        // The unfinished info is freed on the way out, so the pointer to it must go first; the
        // next request then starts afresh.
        making_ = nullptr;
        throw;
    }
    made_ = info.get();
    // Ownership is given up on purpose: references to the info are handed out and must stay valid.
    return *info.release();
}

void Description::AddField(std::string_view name, const ValueType& type, ptrdiff_t offset, bool isSettableInContent) {
    // `last_` is the member that later calls refine. The ValueType is kept by address, so it has
    // to outlive the description.
    last_ = &Add(name, Member::Kind::Field);
    last_->type = &type;
    last_->offset = offset;
    last_->isSettableInContent = isSettableInContent;
}

void Description::AddFunction(std::string_view name, Member::Kind kind, const Signature& signature,
                              const void* function, size_t size) {
    using Kind = Member::Kind;
    // Constructors have a chain of their own, outside the name table. Find therefore never returns
    // one, and a class doesn't take over its base's constructors.
    if (kind == Kind::Constructor) {
        auto* at = &info_.constructor_;
        while (*at) at = &(*at)->overload;
        *at = std::make_shared<Member>();
        last_ = at->get();
        last_->name = name;
        last_->kind = kind;
    } else {
        last_ = &Add(name, kind);
    }
    // Only the Signature part of the member is replaced; its name and kind stay.
    static_cast<Signature&>(*last_) = signature;
    if (kind == Kind::Property || kind == Kind::StaticProperty || signature.callForAddress)
        last_->type = &signature.result();
    // Stores the bytes of the function or method pointer itself, which the signature's call code
    // later reads back as the type it was made for.
    std::memcpy(last_->target.data(), function, size);
}

// Applies to the member added last, so it must directly follow the property that it belongs to.
void Description::AddSetter(Signature::Call set, const void* function, size_t size) {
    last_->set = set;
    std::memcpy(last_->setter.data(), function, size);
}

void Description::AddConstant(std::string_view name, Value value) {
    last_ = &Add(name, Member::Kind::StaticProperty);
    // A constant has no function behind it; its value is kept as the member's single default.
    last_->defaults.push_back(std::move(value));
}

Member& Description::Add(std::string_view name, Member::Kind kind) {
    auto member = std::make_unique<Member>();
    member->name = name;
    member->kind = kind;
    // The name table points to the first form, which `members_` owns. Each further form is owned
    // by the one before it, so the pointer in the table stays right as the chain grows.
    auto [known, isNew] = info_.byName_.emplace(name, member.get());
    if (isNew) return *info_.members_.emplace_back(std::move(member));
    if (kind != Member::Kind::Method && kind != Member::Kind::StaticMethod)
        throw std::logic_error(info_.name_ + " describes " + std::string(name) + " twice");
    Member* last = known->second;
    while (last->overload) last = last->overload.get();
    last->overload = std::move(member);
    return *last->overload;
}

void Description::AddEnumNames(std::string_view signature, int64_t value) {
    // "Values = {Mood::Calm, (Mood)1, ...}": a value without a name stands there as a cast number.
    std::string_view rest = signature.substr(signature.find("Values = {") + 10);
    int depth = 0;
    size_t from = 0, name = 0;
    // The end is the '}' that closes the list: it takes the depth to -1 after the last name was
    // added. Commas inside brackets have a greater depth and don't split.
    for (size_t i = 0; depth >= 0; ++i) {
        char c = rest[i];
        if (depth == 0 && (c == ',' || c == '}')) {
            // For "Mood::Calm, (Mood)1", the comma at 10 finds `name` at 6, behind the last colon,
            // and adds "Calm". The next entry starts at 12, past the comma and the space, and is
            // skipped for its '(', but still counts up the value.
            if (rest[from] != '(') AddEnumName(rest.substr(name, i - name), value);
            ++value;
            from = name = i + 2;
        }
        if (c == ':') name = i + 1;
        depth += (c == '(' || c == '<' || c == '{') - (c == ')' || c == '>' || c == '}');
    }
}

// Searches from the class up to its bases, so the nearest description of a name wins. The result
// is the first form of its overload chain.
const Member* TypeInfo::Find(std::string_view name) const {
    for (const TypeInfo* type = this; type; type = type->base_) {
        if (auto found = type->byName_.find(name); found != type->byName_.end()) return found->second;
    }
    return nullptr;
}

std::optional<int64_t> TypeInfo::NumberOf(std::string_view name) const {
    for (const auto& [known, number] : enumNames_) {
        if (known == name) return number;
    }
    return std::nullopt;
}

std::string_view TypeInfo::NameOf(int64_t number) const {
    // If several names share a number, the one added first is returned; an unknown number gives an
    // empty view.
    for (const auto& [name, known] : enumNames_) {
        if (known == number) return name;
    }
    return {};
}

bool TypeInfo::AcceptsArguments(const Member& first, size_t count) {
    for (const Member* form = &first; form; form = form->overload.get()) {
        // With three arguments and one default, a form accepts two or three: for a count of 1, 3
        // <= 1 + 1 fails.
        if (form->argumentCount >= count && form->argumentCount <= count + form->defaults.size()) return true;
    }
    return false;
}

// Adds the arguments that a call leaves out at the end: those with a default, and those that the function only writes.
// Returns false when others are missing, or when there are too many.
static bool AddMissingArguments(const Member& form, Arguments& arguments, size_t givenCount) {
    // Drops what an earlier attempt with another form has added, so that each form starts from the
    // arguments actually given.
    arguments.ShortenTo(givenCount);
    size_t wantedCount = form.argumentCount, defaultCount = form.defaults.size();
    if (givenCount > wantedCount) return false;
    for (size_t i = givenCount; i < wantedCount; ++i) {
        // Defaults belong to the last arguments. With four arguments, two defaults and three
        // given, i = 3 takes defaults[3 + 2 - 4], the second one.
        if (i + defaultCount >= wantedCount)
            arguments.Add(form.defaults[i + defaultCount - wantedCount]);
        else if (form.outputMask >> i & 1)
            arguments.Add();
        else
            return false;
    }
    return true;
}

static const Member* FindBestOverload(const Member& first, Arguments& arguments) {
    const size_t givenCount = arguments.Count();
    const Member* best = nullptr;
    int closest = 0;
    for (const Member* form = &first; form; form = form->overload.get()) {
        int closeness =
            AddMissingArguments(*form, arguments, givenCount) ? detail::ScoreArguments(*form, arguments.First()) : 0;
        // Needing a strictly higher score leaves ties to the form described first, and a form that
        // scores 0 is never chosen.
        if (closeness <= closest) continue;
        closest = closeness;
        best = form;
    }
    // Leaves only the given arguments, so the caller must add the chosen form's missing ones
    // again.
    arguments.ShortenTo(givenCount);
    return best;
}

bool TypeInfo::AcceptsArguments(const Member& first, Arguments& arguments) {
    return FindBestOverload(first, arguments) != nullptr;
}

const Member& TypeInfo::ChooseOverload(const Member& first, Arguments& arguments) {
    const size_t givenCount = arguments.Count();
    // A single form is chosen by argument count alone. Arguments of a wrong kind show up only when
    // the call converts them.
    if (!first.overload) {
        if (AddMissingArguments(first, arguments, givenCount)) return first;
        throw TypeMismatch(std::string(first.name) + " takes " + std::to_string(first.argumentCount) +
                           " arguments, got " + std::to_string(givenCount));
    }
    if (const Member* best = FindBestOverload(first, arguments)) {
        AddMissingArguments(*best, arguments, givenCount);
        return *best;
    }
    std::string kinds;
    for (const Value& value : arguments.All()) kinds += (kinds.empty() ? "" : ", ") + value.KindName();
    throw TypeMismatch("no form of " + std::string(first.name) + " takes (" + kinds + ")");
}

Value TypeInfo::Call(const Member& first, void* self, std::span<const Value> givenArguments,
                     std::vector<Value>* writtenArguments) {
    // The call works on its own list, since it may append arguments and the function may write
    // into them. Outputs are then handed back in argument order, if the caller wants them.
    Arguments arguments;
    for (const Value& value : givenArguments) arguments.Add(value);
    const Member& member = ChooseOverload(first, arguments);
    Value result = member.Call(self, arguments.First());
    for (size_t i = 0; writtenArguments && i < member.argumentCount; ++i) {
        if (member.outputMask >> i & 1) writtenArguments->push_back(std::move(arguments.First()[i]));
    }
    return result;
}

void* TypeInfo::SelfAddress(const Value& value, const TypeInfo& type) {
    switch (value.GetKind()) {
        case Value::Kind::Object: {
            Object* object = value.ObjectRef().Get();
            if (!object && type.standIn) return type.standIn();
            if (!object) throw ObjectDestroyed();
            if (object->GetType().Is(type)) return object;
            break;
        }
        case Value::Kind::Record: {
            const Ptr<Record>& record = value.RecordPtr();
            if (!record) throw ObjectDestroyed();
            if (record->RuntimeType() && record->RuntimeType()->Is(type)) return record.Get();
            // A record that isn't of the class itself may still refer to a part of another value,
            // and then the address of that part is used.
            auto* reference = dynamic_cast<const PartReference*>(record.Get());
            if (reference && reference->Type().type && reference->Type().type().Is(type)) return reference->Address();
            break;
        }
        case Value::Kind::Struct:
            // The address leads into the Value's own bytes, so it is valid only as long as that
            // Value, and a method that changes the struct changes the Value.
            if (value.Struct().type->Is(type)) return const_cast<std::byte*>(value.Struct().bytes.data());
            break;
        default:
            break;
    }
    detail::ThrowMismatch(type, value);
}

}  // namespace engine

#include "engine/data/Value.h"

#include <locale.h>
#include <nlohmann/json.hpp>

const Value nothing;

namespace {

// The library's ordered map searches all members before it adds one, so a record of a million would take
// minutes. This one adds without a search, and ToValue drops repeated names.
template <class Name, class T, class... Others>
struct MemberList : nlohmann::ordered_map<Name, T, Others...> {
    using nlohmann::ordered_map<Name, T, Others...>::ordered_map;
    T& operator[](const Name& name) { return this->emplace_back(name, T()).second; }
};
using Json = nlohmann::basic_json<MemberList>;

constexpr int DeepestNesting = 200; // of lists and records, since reading them is recursive

Value ToValue(const Json& json, int depth)
{
    if (depth > DeepestNesting)
        throw std::runtime_error("nested too deeply");
    switch (json.type()) {
    case Json::value_t::boolean:
        return Value(json.get<bool>());
    case Json::value_t::number_integer:
        return Value(json.get<int64_t>());
    case Json::value_t::number_unsigned: {
        Value value(json.get<double>());
        value.isWhole = true;
        return value;
    }
    case Json::value_t::number_float:
        return Value(json.get<double>());
    case Json::value_t::string:
        return Value(json.get_ref<const std::string&>());
    case Json::value_t::array: {
        std::vector<Value> items;
        items.reserve(json.size());
        for (const Json& item : json)
            items.push_back(ToValue(item, depth + 1));
        return Value::List(std::move(items));
    }
    case Json::value_t::object: {
        std::vector<Value::Member> members;
        members.reserve(json.size());
        std::unordered_map<std::string_view, size_t> places; // in `members`
        for (const auto& [name, member] : json.items()) {
            const auto [place, isFirst] = places.emplace(name, members.size());
            if (isFirst)
                members.emplace_back(name, Value());
            members[place->second].second = ToValue(member, depth + 1);
        }
        return Value::Record(std::move(members));
    }
    default:
        return Value();
    }
}

void WriteText(std::string& out, const std::string& text)
{
    out += Json(text).dump(-1, ' ', true, Json::error_handler_t::replace);
}

void WriteNumber(std::string& out, const Value& value)
{
    if (!std::isfinite(value.number))
        out += "0";
    else if (value.isWhole)
        out += fmt::format("{:.0f}", value.number);
    else if (value.isFloat)
        out += fmt::format("{}", float(value.number));
    else
        out += fmt::format("{}", value.number);
}

void Write(std::string& out, const Value& value, int indent, int depth)
{
    auto newLine = [&](int level) {
        if (indent > 0) {
            out += '\n';
            out.append(size_t(indent * level), ' ');
        }
    };
    switch (value.kind) {
    case Value::Kind::None:
        out += "null";
        break;
    case Value::Kind::Bool:
        out += value.number != 0.0 ? "true" : "false";
        break;
    case Value::Kind::Number:
        WriteNumber(out, value);
        break;
    case Value::Kind::Text:
        WriteText(out, value.AsText());
        break;
    case Value::Kind::List:
        out += '[';
        for (size_t i = 0; i < value.Items().size(); ++i) {
            if (i > 0)
                out += ',';
            newLine(depth + 1);
            Write(out, value.Items()[i], indent, depth + 1);
        }
        if (!value.Items().empty())
            newLine(depth);
        out += ']';
        break;
    case Value::Kind::Record:
        out += '{';
        for (size_t i = 0; i < value.Members().size(); ++i) {
            if (i > 0)
                out += ',';
            newLine(depth + 1);
            WriteText(out, value.Members()[i].first);
            out += indent > 0 ? ": " : ":";
            Write(out, value.Members()[i].second, indent, depth + 1);
        }
        if (!value.Members().empty())
            newLine(depth);
        out += '}';
        break;
    }
}

// Gives the calling thread the neutral locale while it exists. The JSON library reads numbers by the current
// locale, and SDL briefly sets the user's for all threads when it opens the display. If that has a decimal
// comma, a number read at that moment would end the program.
struct NeutralLocale {
    NeutralLocale()
    {
        static const locale_t neutral = ::newlocale(LC_ALL_MASK, "C", nullptr);
        before = ::uselocale(neutral);
    }
    ~NeutralLocale() { ::uselocale(before); }

    locale_t before;
};

} // namespace

Value Value::List(std::vector<Value> entries)
{
    Value value;
    value.kind = Kind::List;
    value.items = std::move(entries);
    return value;
}

Value Value::Record(std::vector<Member> entries)
{
    Value value;
    value.kind = Kind::Record;
    value.members = std::move(entries);
    return value;
}

std::optional<Value> Value::FromJson(std::string_view json, std::string* error)
{
    const NeutralLocale locale;
    try {
        return ToValue(Json::parse(json), 0);
    } catch (const std::exception& problem) {
        if (error)
            *error = problem.what();
        return std::nullopt;
    }
}

std::string Value::ToJson(int indent) const
{
    std::string out;
    Write(out, *this, indent, 0);
    return out;
}

bool Value::AsBool(bool otherwise) const
{
    return kind == Kind::Bool || kind == Kind::Number ? number != 0.0 : otherwise;
}

double Value::AsNumber(double otherwise) const
{
    return kind == Kind::Number || kind == Kind::Bool ? number : otherwise;
}

int Value::AsInt(int otherwise) const
{
    double real = AsNumber(otherwise);
    if (!(real > -2147483649.0))
        return std::isnan(real) ? otherwise : std::numeric_limits<int>::min();
    return real < 2147483648.0 ? int(real) : std::numeric_limits<int>::max();
}

const Value& Value::operator[](std::string_view name) const&
{
    for (const Member& member : members)
        if (member.first == name)
            return member.second;
    return nothing;
}

bool Value::Has(std::string_view name) const
{
    return &(*this)[name] != &nothing;
}

Value& Value::Set(std::string_view name, Value value)
{
    kind = Kind::Record;
    for (Member& member : members)
        if (member.first == name)
            return member.second = std::move(value);
    return members.emplace_back(std::string(name), std::move(value)).second;
}

const Value& Value::operator[](size_t index) const&
{
    return index < items.size() ? items[index] : nothing;
}

Value& Value::Add(Value value)
{
    kind = Kind::List;
    return items.emplace_back(std::move(value));
}

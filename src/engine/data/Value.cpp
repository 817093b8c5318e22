#include "engine/data/Value.h"

#include <bit>
#include <locale.h>
#include <nlohmann/json.hpp>
#include <numeric>
#include <unordered_set>

using Json = nlohmann::ordered_json;

const Value nothing;
const Value::Body Value::empty;

// Builds values directly from the parser's events, without a JSON tree in between. Equal values share their
// data, since content repeats itself a lot.
class ValueBuilder : public nlohmann::json_sax<Json> {
public:
    bool null() override { return Put(Value()); }
    bool boolean(bool flag) override { return Put(Value(flag)); }
    bool number_integer(number_integer_t whole) override { return Put(Value(int64_t(whole))); }
    bool number_unsigned(number_unsigned_t whole) override
    {
        Value value{double(whole)};
        value.isWhole = true;
        return Put(std::move(value));
    }
    bool number_float(number_float_t real, const string_t&) override { return Put(Value(double(real))); }
    bool string(string_t& text) override { return Put(Shared(Value(std::string_view(text)))); }
    bool binary(binary_t&) override { return false; }

    bool start_object(size_t) override { return Open(true); }
    bool key(string_t& name) override
    {
        row.emplace_back(name, Value());
        return true;
    }
    bool end_object() override { return Close(); }
    bool start_array(size_t) override { return Open(false); }
    bool end_array() override { return Close(); }

    bool parse_error(size_t, const std::string&, const nlohmann::detail::exception& problem) override
    {
        error = problem.what();
        return false;
    }

    Value Root() { return std::move(row.front().second); }
    std::string error;

private:
    static constexpr size_t DeepestNesting = 200;
    struct Container {
        bool isRecord;
        size_t first; // index of its first entry in `row`
    };

    bool Open(bool isRecord)
    {
        if (open.size() >= DeepestNesting) {
            error = "nested too deeply";
            return false;
        }
        open.push_back({isRecord, row.size()});
        return true;
    }

    // Of several members with the same name, keeps the value of the last one at the place of the first. This
    // is done once for the whole record: a search for each new member would take quadratic time.
    static void DropRepeated(std::vector<Value::Member>& members)
    {
        std::vector<size_t> byName(members.size());
        std::iota(byName.begin(), byName.end(), size_t(0));
        std::sort(byName.begin(), byName.end(), [&](size_t a, size_t b) {
            int order = members[a].first.compare(members[b].first);
            return order != 0 ? order < 0 : a < b;
        });
        std::vector<bool> isRepeated;
        for (size_t i = 1, first = byName[0]; i < byName.size(); ++i) {
            if (members[byName[i]].first != members[first].first) {
                first = byName[i];
                continue;
            }
            isRepeated.resize(members.size());
            isRepeated[byName[i]] = true;
            members[first].second = std::move(members[byName[i]].second);
        }
        if (!isRepeated.empty()) {
            size_t place = 0;
            std::erase_if(members, [&](const Value::Member&) { return isRepeated[place++]; });
        }
    }

    bool Close()
    {
        const auto [isRecord, first] = open.back();
        open.pop_back();
        const std::span entries = std::span(row).subspan(first);
        Value done = isRecord ? Value::Record() : Value::List();
        if (isRecord) {
            std::vector<Value::Member>& members = done.ChangeMembers();
            members.assign(std::move_iterator(entries.begin()), std::move_iterator(entries.end()));
            if (entries.size() > 1)
                DropRepeated(members);
        } else {
            std::vector<Value>& items = done.ChangeItems();
            items.reserve(entries.size());
            for (Value::Member& entry : entries)
                items.push_back(std::move(entry.second));
        }
        row.resize(first);
        return Put(Shared(std::move(done)));
    }

    bool Put(Value value)
    {
        if (!open.empty() && open.back().isRecord)
            row.back().second = std::move(value); // its name was added by key()
        else
            row.emplace_back(std::string(), std::move(value));
        return true;
    }

    // Entries are shared before the values that contain them, so comparing their pointers tells
    // whether two are equal.
    struct ByContent {
        using Body = std::shared_ptr<Value::Body>;
        static auto Parts(const Value& value)
        {
            return std::tuple(value.kind, value.isWhole, value.isFloat, std::bit_cast<uint64_t>(value.number),
                              value.body.get());
        }
        size_t operator()(const Body& body) const
        {
            uint64_t sum = std::hash<std::string>()(body->text);
            const auto add = [&](const Value& value) {
                sum = (sum ^ std::bit_cast<uint64_t>(value.number) ^ std::hash<Body>()(value.body)) *
                      0x9e3779b97f4a7c15u;
                sum ^= sum >> 32;
            };
            for (const Value& item : body->items)
                add(item);
            for (const auto& [name, value] : body->members) {
                sum ^= std::hash<std::string>()(name);
                add(value);
            }
            return size_t(sum);
        }
        bool operator()(const Body& a, const Body& b) const
        {
            return a->text == b->text && std::ranges::equal(a->items, b->items, {}, Parts, Parts) &&
                   std::ranges::equal(a->members, b->members, [](const auto& one, const auto& other) {
                       return one.first == other.first && Parts(one.second) == Parts(other.second);
                   });
        }
    };
    Value Shared(Value value)
    {
        if (value.body)
            value.body = *known.insert(std::move(value.body)).first;
        return value;
    }
    std::unordered_set<ByContent::Body, ByContent, ByContent> known;

    // The entries of all containers that are still open. When one is closed, it is created with exactly the
    // size it needs.
    std::vector<Value::Member> row;
    std::vector<Container> open;
};

namespace {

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

Value::Value(std::string words) : kind(Kind::Text)
{
    if (!words.empty())
        Change().text = std::move(words);
}

Value::Body& Value::Change()
{
    if (!body)
        body = std::make_shared<Body>();
    else if (body.use_count() > 1)
        body = std::make_shared<Body>(*body);
    return *body;
}

std::vector<Value>& Value::ChangeItems() &
{
    return Change().items;
}

std::vector<Value::Member>& Value::ChangeMembers() &
{
    return Change().members;
}

Value Value::List(std::vector<Value> entries)
{
    Value value;
    value.kind = Kind::List;
    if (!entries.empty())
        value.ChangeItems() = std::move(entries);
    return value;
}

Value Value::Record(std::vector<Member> entries)
{
    Value value;
    value.kind = Kind::Record;
    if (!entries.empty())
        value.ChangeMembers() = std::move(entries);
    return value;
}

std::optional<Value> Value::FromJson(std::string_view json, std::string* error)
{
    const NeutralLocale locale;
    ValueBuilder builder;
    if (Json::sax_parse(json, &builder))
        return builder.Root();
    if (error)
        *error = builder.error;
    return std::nullopt;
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
    for (const Member& member : Members())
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
    std::vector<Member>& members = ChangeMembers();
    for (Member& member : members)
        if (member.first == name)
            return member.second = std::move(value);
    return members.emplace_back(std::string(name), std::move(value)).second;
}

const Value& Value::operator[](size_t index) const&
{
    return index < Items().size() ? Items()[index] : nothing;
}

Value& Value::Add(Value value)
{
    kind = Kind::List;
    return ChangeItems().emplace_back(std::move(value));
}

#include "protocol/Actions.h"

#include "protocol/messages/PlayMessages.h"

namespace {

constexpr float farthest = 10000.0f; // largest valid position, force or time; comparing with it refuses NaN
constexpr float largestSum = 1e6f;   // largest valid value in the statistics of a match

struct Writer {
    std::vector<int>& ints;
    std::vector<float>& floats;

    void operator()(std::string_view, float value) { floats.push_back(value); }
    template <class T>
    void operator()(std::string_view name, const std::optional<T>& value)
    {
        if (value)
            (*this)(name, *value);
    }
    void operator()(std::string_view, Vec2 value) { floats.insert(floats.end(), {value.x, value.y}); }
    void operator()(std::string_view, Vec3 value)
    {
        floats.insert(floats.end(), {value.x, value.y, value.z});
    }
    template <class T>
    void operator()(std::string_view, const T& value)
    {
        if constexpr (HasFields<T>)
            T::VisitFields(value, *this);
        else
            ints.push_back(int(value));
    }
    template <class T>
    void operator()(std::string_view name, const Action::Few<T>& list)
    {
        ints.push_back(int(list.size()));
        for (const T& entry : list)
            (*this)(name, entry);
    }
};

struct Reader {
    std::span<const int> ints;
    std::span<const float> floats;
    float largest = farthest;
    bool isValid = true;

    template <class T>
    T Next(std::span<const T>& from)
    {
        if (from.empty()) {
            isValid = false;
            return T{};
        }
        T value = from.front();
        from = from.subspan(1);
        return value;
    }

    void operator()(std::string_view, int& value) { value = Next(ints); }
    void operator()(std::string_view, bool& value)
    {
        int number = Next(ints);
        isValid = isValid && (number == 0 || number == 1);
        value = number == 1;
    }
    void operator()(std::string_view, float& value)
    {
        value = Next(floats);
        isValid = isValid && std::abs(value) <= largest;
    }
    void operator()(std::string_view name, std::optional<float>& value)
    {
        if (!floats.empty())
            (*this)(name, value.emplace());
    }
    void operator()(std::string_view name, std::optional<int>& value)
    {
        if (!ints.empty())
            (*this)(name, value.emplace());
    }
    void operator()(std::string_view name, Vec2& value)
    {
        (*this)(name, value.x);
        (*this)(name, value.y);
    }
    void operator()(std::string_view name, Vec3& value)
    {
        (*this)(name, value.x);
        (*this)(name, value.y);
        (*this)(name, value.z);
    }
    void operator()(std::string_view, PlayerMetadata& metadata)
    {
        largest = largestSum;
        PlayerMetadata::VisitFields(metadata, *this);
    }
    template <class T>
    void operator()(std::string_view, T& value)
    {
        if constexpr (HasFields<T>) {
            T::VisitFields(value, *this);
        } else {
            int number = Next(ints);
            value = T(number);
            isValid = isValid && !NameOf(value).empty();
        }
    }
    template <class T>
    void operator()(std::string_view name, Action::Few<T>& list)
    {
        int count = Next(ints);
        isValid = isValid && count >= 0 && size_t(count) <= list.Most;
        for (int i = 0; i < count && isValid; ++i) {
            T entry{};
            (*this)(name, entry);
            list.push_back(entry);
        }
    }
};

template <class Record, class Message>
void WriteLists(const Record& record, Message& to)
{
    to.IParams.clear();
    to.FParams.clear();
    Record::VisitFields(record, Writer{to.IParams, to.FParams});
}

template <class Record, class Message>
bool ReadLists(const Message& from, Record& record)
{
    Reader reader{from.IParams, from.FParams};
    Record::VisitFields(record, reader);
    return reader.isValid;
}

template <class Message>
std::optional<Death> ReadDeath(const Message& from)
{
    Death death{ServerKillerType(from.KillType)};
    bool isKnown = death.type > ServerKillerType::None && death.type <= ServerKillerType::Fire;
    if (!isKnown || !ReadLists(from, death))
        return {};
    return death;
}

} // namespace

bool FighterAction::IsKnown(int type)
{
    return [type]<class... Records>(std::variant<Records...>*) {
        return ((int(Records::kind) == type) || ...);
    }(static_cast<Action::Any*>(nullptr));
}

std::optional<FighterAction> FighterAction::Read(const C2C_Actor_Brocast& from)
{
    std::optional<FighterAction> action;
    auto take = [&]<class Record>(Record record) {
        if (int(Record::kind) != from.Type)
            return false;
        if (ReadLists(from, record))
            action.emplace(std::move(record));
        return true;
    };
    [&]<class... Records>(std::variant<Records...>*) {
        (take(Records()) || ...);
    }(static_cast<Action::Any*>(nullptr));
    return action;
}

void FighterAction::Write(C2C_Actor_Brocast& to) const
{
    std::visit(
        [&]<class Record>(const Record& record) {
            to.Type = int(Record::kind);
            WriteLists(record, to);
        },
        static_cast<const Action::Any&>(*this));
}

std::optional<Death> Death::Read(const C2MP_Actor_Killed& from)
{
    return ReadDeath(from);
}
std::optional<Death> Death::Read(const MP2C_Actor_Kill& from)
{
    return ReadDeath(from);
}

void Death::Write(C2MP_Actor_Killed& to) const
{
    to.KillType = int(type);
    WriteLists(*this, to);
}

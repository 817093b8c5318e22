// The fields of Account are the columns of its table. A new field gets its column when the server starts.
#include "server/Accounts.h"

#include "server/Store.h"

#include <clocale>
#include <cwctype>
#include <ranges>

namespace {

// Returns "id, device, ..." with `before` and `after` around each name.
std::string Columns(std::string_view before, std::string_view after)
{
    const Account any;
    std::string list;
    Account::VisitFields(any, [&](std::string_view name, auto&) {
        list += fmt::format("{}{}{}{}", list.empty() ? "" : ", ", before, name, after);
    });
    return list;
}

const std::set<int64_t>& SetOf(const std::unordered_map<int64_t, std::set<int64_t>>& sets, int64_t id)
{
    static const std::set<int64_t> none;
    auto found = sets.find(id);
    return found == sets.end() ? none : found->second;
}

void MakeTables(Store& store)
{
    store.Run("CREATE TABLE IF NOT EXISTS account (id INTEGER PRIMARY KEY, device TEXT UNIQUE);"
              "CREATE TABLE IF NOT EXISTS follow (fan INTEGER, idol INTEGER, PRIMARY KEY (fan, idol))");
    std::set<std::string> there;
    Statement columns = store.Read("SELECT name FROM pragma_table_info('account')");
    for (std::string name; columns.Step(); there.insert(name))
        columns.Get(0, name);
    const Account initial;
    Account::VisitFields(initial, [&](std::string_view name, auto& field) {
        if (there.contains(std::string(name)))
            return;
        if constexpr (std::is_integral_v<std::remove_cvref_t<decltype(field)>>)
            store.Run(
                fmt::format("ALTER TABLE account ADD COLUMN {} INTEGER NOT NULL DEFAULT {}", name, field));
        else
            store.Run(fmt::format("ALTER TABLE account ADD COLUMN {} TEXT NOT NULL DEFAULT ''", name));
    });
}

// Returns the form of a name that searches compare: lower case, without trailing spaces.
std::wstring Folded(const std::string& name)
{
    static const locale_t utf8 = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    const locale_t before = uselocale(utf8);
    std::wstring folded(name.size(), L'\0');
    const size_t length = std::mbstowcs(folded.data(), name.c_str(), folded.size());
    if (length == size_t(-1))
        folded.assign(name.begin(), name.end()); // no UTF-8 locale on this system: compare bytes
    else
        folded.resize(length);
    folded.erase(folded.find_last_not_of(L' ') + 1);
    for (wchar_t& letter : folded)
        letter = wchar_t(std::towlower(wint_t(letter)));
    uselocale(before);
    return folded;
}

} // namespace

Accounts::Accounts(Store& to) : store(to)
{
    MakeTables(store);
    Statement all = store.Read(fmt::format("SELECT {} FROM account", Columns("", "")));
    while (all.Step()) {
        Account account;
        int column = 0;
        Account::VisitFields(account, [&](std::string_view, auto& field) { all.Get(column++, field); });
        byDevice[account.device] = account.id;
        lastId = std::max(lastId, account.id);
        entries[account.id].next = account;
        Publish(account);
    }
    Statement follows = store.Read("SELECT fan, idol FROM follow");
    while (follows.Step()) {
        int64_t fan = 0, idol = 0;
        follows.Get(0, fan);
        follows.Get(1, idol);
        idols[fan].insert(idol);
        fans[idol].insert(fan);
    }
}

// Makes a stored account visible to others and updates the indexes.
void Accounts::Publish(const Account& account)
{
    Account& known = entries[account.id].known;
    if (known.name != account.name || known.lastLogin != account.lastLogin) {
        const auto namesakes = byName.find(Folded(known.name));
        if (namesakes != byName.end() && namesakes->second.erase({-known.lastLogin, known.id}) &&
            namesakes->second.empty())
            byName.erase(namesakes);
        if (!account.name.empty())
            byName[Folded(account.name)].insert({-account.lastLogin, account.id});
    }
    byRank.erase({-known.rankScore, known.id});
    byRank.insert({-account.rankScore, account.id});
    known = account;
}

const Account* Accounts::Find(int64_t id) const
{
    auto found = entries.find(id);
    return found == entries.end() || !found->second.known.id ? nullptr : &found->second.known;
}

std::vector<const Account*> Accounts::FindByName(const std::string& name, size_t most) const
{
    std::vector<const Account*> found;
    if (const auto namesakes = byName.find(Folded(name)); namesakes != byName.end())
        for (auto& [lastLogin, id] : namesakes->second | std::views::take(most))
            found.push_back(Find(id));
    return found;
}

std::vector<const Account*> Accounts::Best(size_t most) const
{
    std::vector<const Account*> best;
    for (auto& [score, id] : byRank | std::views::take(most))
        best.push_back(Find(id));
    return best;
}

void Accounts::Open(const std::string& device, Then then)
{
    int64_t& id = byDevice[device];
    if (const Account* known = Find(id))
        return then(*known); // nothing to store, so this works even while the disk is full
    if (!id) {
        id = ++lastId;
        entries[id].next.id = id;
        entries[id].next.device = device;
    }
    Change(id, [](Account&) {}, std::move(then));
}

void Accounts::Change(int64_t id, const std::function<void(Account&)>& change, Then then)
{
    auto found = entries.find(id);
    if (found == entries.end())
        return;
    change(found->second.next);
    const Account next = found->second.next;
    store.Write(
        [next](Store::Changes& changes) {
            static const std::string sql = fmt::format("INSERT OR REPLACE INTO account ({}) VALUES ({})",
                                                       Columns("", ""), Columns(":", ""));
            Statement& account = changes(sql);
            int place = 0;
            Account::VisitFields(next, [&](std::string_view, auto& field) { account.Set(++place, field); });
            account.Run();
        },
        [this, next, then = std::move(then)] {
            Publish(next);
            if (then)
                then(next);
        });
}

void Accounts::Follow(int64_t fan, int64_t idol, bool follows, std::function<void()> then)
{
    store.Write(
        [fan, idol, follows](Store::Changes& changes) {
            changes(follows ? "INSERT OR REPLACE INTO follow (fan, idol) VALUES (?, ?)"
                            : "DELETE FROM follow WHERE fan = ? AND idol = ?")
                .Run(fan, idol);
        },
        [this, fan, idol, follows, then = std::move(then)] {
            if (follows) {
                idols[fan].insert(idol);
                fans[idol].insert(fan);
            } else {
                idols[fan].erase(idol);
                fans[idol].erase(fan);
            }
            then();
        });
}

const std::set<int64_t>& Accounts::Idols(int64_t id) const
{
    return SetOf(idols, id);
}
const std::set<int64_t>& Accounts::Fans(int64_t id) const
{
    return SetOf(fans, id);
}

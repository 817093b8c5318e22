// The columns of the table are Account's fields: one that is new gets its column when the server starts.
//
// The writer takes all that waits, writes it in one transaction and hands the answers back when it is on the
// disk. If that fails, it tries again, and the answers wait.
#include "server/Accounts.h"

#include "engine/data/Log.h"

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <sqlite3.h>
#include <thread>

namespace {

constexpr auto RetryAfter = std::chrono::seconds(1);

class Database {
public:
    explicit Database(const std::filesystem::path& file)
    {
        if (sqlite3_open(file.c_str(), &handle) != SQLITE_OK)
            Fail(file.string());
        // Another program may look into it meanwhile.
        sqlite3_busy_timeout(handle, 5000);
    }
    ~Database() { sqlite3_close(handle); }
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    void Run(const std::string& sql)
    {
        if (sqlite3_exec(handle, sql.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK)
            Fail(sql);
    }
    [[noreturn]] void Fail(const std::string& doing)
    {
        throw std::runtime_error(
            fmt::format("the accounts' database: {}: {}", doing, sqlite3_errmsg(handle)));
    }

    sqlite3* handle = nullptr;
};

class Statement {
public:
    Statement(Database& of, const std::string& sql) : database(of)
    {
        if (sqlite3_prepare_v2(of.handle, sql.c_str(), -1, &handle, nullptr) != SQLITE_OK)
            of.Fail(sql);
    }
    ~Statement() { sqlite3_finalize(handle); }
    Statement(const Statement&) = delete;
    Statement& operator=(const Statement&) = delete;

    void Set(int place, int64_t number) { sqlite3_bind_int64(handle, place, number); }
    void Set(int place, const std::string& text)
    {
        sqlite3_bind_text(handle, place, text.data(), int(text.size()), SQLITE_TRANSIENT);
    }
    template <class Number>
    requires std::is_integral_v<Number>
    void Get(int column, Number& into) { into = Number(sqlite3_column_int64(handle, column)); }
    void Get(int column, std::string& into)
    {
        const unsigned char* text = sqlite3_column_text(handle, column);
        into.assign(reinterpret_cast<const char*>(text), size_t(sqlite3_column_bytes(handle, column)));
    }

    // To the next row; false after the last.
    bool Step()
    {
        const int result = sqlite3_step(handle);
        if (result != SQLITE_ROW && result != SQLITE_DONE)
            database.Fail(sqlite3_sql(handle));
        return result == SQLITE_ROW;
    }
    void Run()
    {
        while (Step()) {}
        sqlite3_reset(handle);
    }

private:
    Database& database;
    sqlite3_stmt* handle = nullptr;
};

// "id, device, ..." with what stands around each name.
std::string Columns(std::string_view before, std::string_view after)
{
    const Account any;
    std::string list;
    Account::VisitFields(any, [&](std::string_view name, auto&) {
        list += fmt::format("{}{}{}{}", list.empty() ? "" : ", ", before, name, after);
    });
    return list;
}

template <class Key>
const std::set<int64_t>& SetOf(const std::unordered_map<Key, std::set<int64_t>>& sets, const Key& key)
{
    static const std::set<int64_t> none;
    auto found = sets.find(key);
    return found == sets.end() ? none : found->second;
}

void MakeTables(Database& database)
{
    database.Run("PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL");
    database.Run("CREATE TABLE IF NOT EXISTS account (id INTEGER PRIMARY KEY, device TEXT UNIQUE);"
                 "CREATE TABLE IF NOT EXISTS follow (fan INTEGER, idol INTEGER, PRIMARY KEY (fan, idol))");
    std::set<std::string> there;
    Statement columns(database, "SELECT name FROM pragma_table_info('account')");
    for (std::string name; columns.Step(); there.insert(name))
        columns.Get(0, name);
    const Account initial;
    Account::VisitFields(initial, [&](std::string_view name, auto& field) {
        if (there.contains(std::string(name)))
            return;
        if constexpr (std::is_integral_v<std::remove_cvref_t<decltype(field)>>)
            database.Run(
                fmt::format("ALTER TABLE account ADD COLUMN {} INTEGER NOT NULL DEFAULT {}", name, field));
        else
            database.Run(fmt::format("ALTER TABLE account ADD COLUMN {} TEXT NOT NULL DEFAULT ''", name));
    });
}

} // namespace

struct Accounts::Writer {
    struct Job {
        std::optional<Account> account;
        std::optional<Follows> follows;
        std::function<void()> then;
    };

    explicit Writer(const std::filesystem::path& file) : database(file) { MakeTables(database); }

    void Start()
    {
        thread = std::thread([this] { Work(); });
    }
    void Add(Job job)
    {
        std::lock_guard lock(mutex);
        waiting.push_back(std::move(job));
        ++unanswered;
        changed.notify_all();
    }

    void Work()
    {
        std::unique_lock lock(mutex);
        for (;;) {
            changed.wait(lock, [this] { return isEnding || !waiting.empty(); });
            if (waiting.empty())
                return;
            std::vector<Job> jobs = std::exchange(waiting, {});
            lock.unlock();
            while (!Store(jobs)) {
                if (isEnding)
                    return;
                std::this_thread::sleep_for(RetryAfter);
            }
            lock.lock();
            std::move(jobs.begin(), jobs.end(), std::back_inserter(stored));
            changed.notify_all();
        }
    }

    bool Store(const std::vector<Job>& jobs)
    {
        try {
            database.Run("BEGIN IMMEDIATE");
            Statement account(database, fmt::format("INSERT OR REPLACE INTO account ({}) VALUES ({})",
                                                    Columns("", ""), Columns(":", "")));
            Statement follow(database, "INSERT OR REPLACE INTO follow (fan, idol) VALUES (?, ?)");
            Statement unfollow(database, "DELETE FROM follow WHERE fan = ? AND idol = ?");
            for (const Job& job : jobs) {
                if (job.account) {
                    int place = 0;
                    Account::VisitFields(*job.account,
                                         [&](std::string_view, auto& field) { account.Set(++place, field); });
                    account.Run();
                }
                if (job.follows) {
                    Statement& change = job.follows->follows ? follow : unfollow;
                    change.Set(1, job.follows->fan);
                    change.Set(2, job.follows->idol);
                    change.Run();
                }
            }
            database.Run("COMMIT");
            return true;
        } catch (const std::exception& problem) {
            Log::Error("Nothing can be stored, which is tried again: {0}", problem.what());
            sqlite3_exec(database.handle, "ROLLBACK", nullptr, nullptr, nullptr);
            return false;
        }
    }

    Database database;
    std::thread thread;
    std::mutex mutex;
    std::condition_variable changed;
    std::vector<Job> waiting, stored;
    size_t unanswered = 0;
    std::atomic<bool> isEnding = false;
};

Accounts::Accounts(const std::filesystem::path& folder)
{
    std::filesystem::create_directories(folder);
    writer = std::make_unique<Writer>(folder / "accounts.db");

    Statement all(writer->database, fmt::format("SELECT {} FROM account", Columns("", "")));
    while (all.Step()) {
        Account account;
        int column = 0;
        Account::VisitFields(account, [&](std::string_view, auto& field) { all.Get(column++, field); });
        byDevice[account.device] = account.id;
        lastId = std::max(lastId, account.id);
        entries[account.id].next = account;
        Know(account);
    }
    Statement follows(writer->database, "SELECT fan, idol FROM follow");
    while (follows.Step()) {
        int64_t fan = 0, idol = 0;
        follows.Get(0, fan);
        follows.Get(1, idol);
        idols[fan].insert(idol);
        fans[idol].insert(fan);
    }
    writer->Start();
}

Accounts::~Accounts()
{
    {
        std::lock_guard lock(writer->mutex);
        writer->isEnding = true;
        writer->changed.notify_all();
    }
    writer->thread.join();
}

// What is stored may be seen.
void Accounts::Know(const Account& account)
{
    Account& known = entries[account.id].known;
    if (known.name != account.name) {
        std::set<int64_t>& namesakes = byName[known.name];
        namesakes.erase(account.id);
        if (namesakes.empty())
            byName.erase(known.name);
    }
    known = account;
    if (!account.name.empty())
        byName[account.name].insert(account.id);
}

const Account* Accounts::Find(int64_t id) const
{
    auto found = entries.find(id);
    return found == entries.end() || !found->second.known.id ? nullptr : &found->second.known;
}

std::vector<const Account*> Accounts::FindByName(const std::string& name, size_t most) const
{
    std::vector<const Account*> found;
    for (int64_t id : SetOf(byName, name))
        if (found.size() < most)
            found.push_back(Find(id));
    return found;
}

std::vector<const Account*> Accounts::Best(size_t most) const
{
    std::vector<const Account*> best;
    for (auto& [id, entry] : entries)
        if (entry.known.id)
            best.push_back(&entry.known);
    auto end = best.begin() + std::ptrdiff_t(std::min(most, best.size()));
    std::partial_sort(best.begin(), end, best.end(), [](const Account* a, const Account* b) {
        return a->rankScore != b->rankScore ? a->rankScore > b->rankScore : a->id < b->id;
    });
    best.erase(end, best.end());
    return best;
}

void Accounts::Open(const std::string& device, Then then)
{
    int64_t& id = byDevice[device];
    if (!id) {
        id = ++lastId;
        entries[id].next.id = id;
        entries[id].next.device = device;
    }
    Change(
        id, [](Account&) {}, std::move(then));
}

void Accounts::Change(int64_t id, const std::function<void(Account&)>& change, Then then)
{
    auto found = entries.find(id);
    if (found == entries.end())
        return;
    change(found->second.next);
    const Account next = found->second.next;
    writer->Add({next, {}, [this, next, then = std::move(then)] {
                     Know(next);
                     if (then)
                         then(next);
                 }});
}

void Accounts::Follow(int64_t fan, int64_t idol, bool follows, std::function<void()> then)
{
    writer->Add({{}, Follows{fan, idol, follows}, [this, fan, idol, follows, then = std::move(then)] {
                     if (follows) {
                         idols[fan].insert(idol);
                         fans[idol].insert(fan);
                     } else {
                         idols[fan].erase(idol);
                         fans[idol].erase(fan);
                     }
                     then();
                 }});
}

const std::set<int64_t>& Accounts::Idols(int64_t id) const
{
    return SetOf(idols, id);
}
const std::set<int64_t>& Accounts::Fans(int64_t id) const
{
    return SetOf(fans, id);
}

void Accounts::Update()
{
    std::vector<Writer::Job> stored;
    {
        std::lock_guard lock(writer->mutex);
        stored.swap(writer->stored);
        writer->unanswered -= stored.size();
    }
    for (const Writer::Job& job : stored)
        job.then();
}

void Accounts::Finish()
{
    for (;;) {
        {
            std::unique_lock lock(writer->mutex);
            if (!writer->unanswered)
                return;
            writer->changed.wait(lock, [this] { return !writer->stored.empty(); });
        }
        Update();
    }
}

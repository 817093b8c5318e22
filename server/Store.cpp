// The writer thread stores all waiting changes in one transaction, and then hands their callbacks back to
// Update. If that fails, it tries again every second.
#include "server/Store.h"

#include "engine/data/Log.h"

#include <atomic>
#include <condition_variable>
#include <fcntl.h>
#include <linux/magic.h>
#include <mutex>
#include <sqlite3.h>
#include <sys/mman.h>
#include <sys/vfs.h>
#include <thread>
#include <unistd.h>

namespace {

constexpr auto RetryAfter = std::chrono::seconds(1);
constexpr int BusyTimeout = 2000; // ms to wait while another program locks the database

void Do(sqlite3* database, const std::string& sql)
{
    if (sqlite3_exec(database, sql.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK)
        throw std::runtime_error(sqlite3_errmsg(database));
}

// Whether files on this disk can be shared memory. Some FUSE and network disks don't support that. Must not
// be called while the database is open: closing another handle of its file would release SQLite's locks.
bool CanShareMemory(const std::filesystem::path& file)
{
    const int handle = ::open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (handle < 0)
        return true; // SQLite can't use the file either, and reports why
    void* const memory = ::mmap(nullptr, 1, PROT_READ | PROT_WRITE, MAP_SHARED, handle, 0);
    ::close(handle);
    return memory != MAP_FAILED && ::munmap(memory, 1) == 0;
}

// Whether a full disk would end the program with SIGBUS when it writes to a file that is shared memory.
bool IsBtrfs(const std::filesystem::path& folder)
{
    struct statfs disk{};
    return ::statfs(folder.c_str(), &disk) == 0 && uint32_t(disk.f_type) == BTRFS_SUPER_MAGIC;
}

bool IsIntact(sqlite3* database)
{
    try {
        Statement check(database, "PRAGMA quick_check(1)");
        std::string result;
        check.Step();
        check.Get(0, result);
        return result == "ok";
    } catch (const std::exception&) {
        const int problem = sqlite3_errcode(database);
        if (problem != SQLITE_CORRUPT && problem != SQLITE_NOTADB)
            throw;
        return false;
    }
}

// Lets only the owner read the database: with its device ids, anybody could log in as any player.
void KeepPrivate(const std::filesystem::path& file)
{
    using std::filesystem::perms;
    for (const char* part : {"", "-wal", "-shm"}) {
        std::error_code isMissing;
        std::filesystem::permissions(file.string() + part, perms::owner_read | perms::owner_write, isMissing);
    }
}

} // namespace

Statement::Statement(sqlite3* of, const std::string& sql) : database(of)
{
    if (sqlite3_prepare_v2(of, sql.c_str(), -1, &handle, nullptr) != SQLITE_OK)
        throw std::runtime_error(fmt::format("{}: {}", sql, sqlite3_errmsg(of)));
}

Statement::~Statement()
{
    sqlite3_finalize(handle);
}

void Statement::Set(int place, int64_t number)
{
    sqlite3_bind_int64(handle, place, number);
}

void Statement::Set(int place, const std::string& text)
{
    sqlite3_bind_text(handle, place, text.data(), int(text.size()), SQLITE_TRANSIENT);
}

int64_t Statement::Number64(int column)
{
    return sqlite3_column_int64(handle, column);
}

void Statement::Get(int column, std::string& into)
{
    const unsigned char* text = sqlite3_column_text(handle, column);
    into.assign(reinterpret_cast<const char*>(text), size_t(sqlite3_column_bytes(handle, column)));
}

bool Statement::Step()
{
    const int result = sqlite3_step(handle);
    if (result == SQLITE_ROW)
        return true;
    sqlite3_reset(handle);
    if (result != SQLITE_DONE)
        throw std::runtime_error(sqlite3_errmsg(database));
    return false;
}

struct Store::Writer final : Changes {
    struct Job {
        std::function<void(Changes&)> change;
        std::function<void()> then;
    };

    Writer(sqlite3* to, std::filesystem::path at) : database(to), folder(std::move(at)) {}

    Statement& operator()(const std::string& sql) override
    {
        std::unique_ptr<Statement>& statement = statements[sql];
        if (!statement)
            statement = std::make_unique<Statement>(database, sql);
        return *statement;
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
        int isReplaced = 0;
        try {
            sqlite3_file_control(database, "main", SQLITE_FCNTL_HAS_MOVED, &isReplaced);
            if (isReplaced)
                throw std::runtime_error("accounts.db was deleted or replaced");
            Do(database, "BEGIN IMMEDIATE");
            for (const Job& job : jobs)
                job.change(*this);
            Do(database, "COMMIT");
            if (isFailing.exchange(false))
                Log::Info("Data can be stored again");
            return true;
        } catch (const std::exception& problem) {
            if (!isFailing.exchange(true))
                Log::Error("Can't store data in {0}: {1}. {2}. Until then, changes wait, and new players "
                           "can't log in",
                           folder.string(), problem.what(),
                           isReplaced ? "Restart the server" : "Free disk space or make the folder writable");
            sqlite3_exec(database, "ROLLBACK", nullptr, nullptr, nullptr);
            return false;
        }
    }

    sqlite3* database;
    const std::filesystem::path folder;
    std::unordered_map<std::string, std::unique_ptr<Statement>> statements; // by SQL text
    std::atomic<bool> isFailing = false;

    std::thread thread;
    std::mutex mutex;
    std::condition_variable changed;
    std::vector<Job> waiting, stored;
    size_t unanswered = 0;
    std::atomic<bool> isEnding = false;
};

Store::Store(const std::filesystem::path& folder)
{
    try {
        std::filesystem::create_directories(folder);
        claim = StoredFiles::WaitForClaim(folder);
        if (!claim)
            throw std::runtime_error(
                "another server is using it. Stop that server, or choose another folder with --data");
        const std::filesystem::path file = folder / "accounts.db";
        const bool canShareMemory = CanShareMemory(file);
        if (sqlite3_open(file.c_str(), &database) != SQLITE_OK)
            throw std::runtime_error(sqlite3_errmsg(database));
        KeepPrivate(file);
        sqlite3_busy_timeout(database, BusyTimeout);
        // SQLite's fast journal mode, WAL, needs shared memory. Without it, a database that is already in
        // this mode can only be opened, and taken out of it, by a program that locks the file for itself.
        if (!canShareMemory)
            Do(database, "PRAGMA locking_mode = EXCLUSIVE");
        if (!IsIntact(database)) {
            // Otherwise closing it would write the changes of another database's "-wal" file into a backup.
            sqlite3_db_config(database, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
            throw std::runtime_error(
                "accounts.db is damaged. If you have just restored it from a backup, delete accounts.db-wal "
                "and accounts.db-shm, which belong to the file that was there before. If not, restore a "
                "backup. If there is none, docs/layout.md says how to save what can still be read");
        }
        const char* const journal = canShareMemory && !IsBtrfs(folder) ? "WAL" : "TRUNCATE";
        Do(database, fmt::format("PRAGMA journal_mode = {}; PRAGMA locking_mode = NORMAL; "
                                 "PRAGMA synchronous = FULL",
                                 journal));
        KeepPrivate(file);
        Do(database, "PRAGMA user_version = 1"); // fails if nothing can be written
    } catch (const std::exception& problem) {
        sqlite3_close(database);
        throw std::runtime_error(
            fmt::format("Can't store the accounts in {}: {}", folder.string(), problem.what()));
    }
    writer = std::make_unique<Writer>(database, folder);
}

Store::~Store()
{
    if (writer->thread.joinable()) {
        {
            std::lock_guard lock(writer->mutex);
            writer->isEnding = true;
            writer->changed.notify_all();
        }
        writer->thread.join();
    }
    writer.reset();
    sqlite3_close(database);
}

void Store::Run(const std::string& sql)
{
    Do(database, sql);
}

void Store::Write(std::function<void(Changes&)> change, std::function<void()> then)
{
    std::lock_guard lock(writer->mutex);
    writer->waiting.push_back({std::move(change), std::move(then)});
    ++writer->unanswered;
    writer->changed.notify_all();
    if (!writer->thread.joinable())
        writer->thread = std::thread([this] { writer->Work(); });
}

void Store::Update()
{
    std::vector<Writer::Job> stored;
    {
        std::lock_guard lock(writer->mutex);
        stored.swap(writer->stored);
        writer->unanswered -= stored.size();
    }
    for (const Writer::Job& job : stored)
        if (job.then)
            job.then();
}

bool Store::Finish(std::chrono::seconds most)
{
    constexpr auto Step = std::chrono::milliseconds(100);
    const auto end = std::chrono::steady_clock::now() + most;
    for (;; Update()) {
        std::unique_lock lock(writer->mutex);
        if (!writer->unanswered)
            return true;
        if (writer->isFailing && std::chrono::steady_clock::now() >= end)
            return false;
        writer->changed.wait_for(lock, Step, [this] { return !writer->stored.empty(); });
    }
}

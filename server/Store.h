// What outlives the server: one SQLite database, "accounts.db" in its data folder. Reading happens at the
// start; from then on one thread of its own writes, so that nobody waits for the disk.
//
// A change counts once it is stored: only then do others see it, and only then is it answered. So whoever was
// told of a change finds it again, however the server ended.
#pragma once

#include "engine/data/StoredFiles.h"

struct sqlite3;
struct sqlite3_stmt;

class Statement {
public:
    Statement(sqlite3* database, const std::string& sql);
    ~Statement();
    Statement(const Statement&) = delete;
    Statement& operator=(const Statement&) = delete;

    void Set(int place, int64_t number);
    void Set(int place, const std::string& text);
    template <class Number>
    requires std::is_integral_v<Number>
    void Get(int column, Number& into) { into = Number(Number64(column)); }
    void Get(int column, std::string& into);

    bool Step(); // to the next row; false after the last, and then it can be used anew
    // Fills the places in their order, and does it.
    template <class... Values>
    void Run(const Values&... values)
    {
        int place = 0;
        (Set(++place, values), ...);
        while (Step()) {}
    }

private:
    int64_t Number64(int column);

    sqlite3* database;
    sqlite3_stmt* handle = nullptr;
};

class Store {
public:
    // Throws what is wrong with the folder, in words for the operator: another server has it, or nothing can
    // be written there.
    explicit Store(const std::filesystem::path& folder);
    ~Store(); // once everything is stored, or at once where that fails

    // Only at the start, before anything is written.
    void Run(const std::string& sql);
    Statement Read(const std::string& sql) { return Statement(database, sql); }

    // Each statement is prepared once, by its text.
    class Changes {
    public:
        virtual Statement& operator()(const std::string& sql) = 0;
    };
    // Changes something, on the other thread. `then` is called by Update once it is on the disk.
    void Write(std::function<void(Changes&)> change, std::function<void()> then = {});

    void Update();
    // Waits until everything is stored, and answers. False when that takes longer.
    bool Finish(std::chrono::seconds most = std::chrono::hours(1));

private:
    struct Writer;

    StoredFiles::Claim claim;
    sqlite3* database = nullptr;
    std::unique_ptr<Writer> writer;
};

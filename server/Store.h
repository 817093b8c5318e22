// The server's permanent data: the SQLite database "accounts.db" in the data folder. It is read once, at the
// start. After that a separate thread writes the changes, so that the server never waits for the disk.
//
// A change takes effect only once it is stored: only then do others see it, and only then does the client get
// its reply. So no confirmed change is lost, even if the server crashes.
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
    void Get(int column, Number& into)
    {
        into = Number(Number64(column));
    }
    void Get(int column, std::string& into);

    bool Step(); // goes to the next row; false after the last, then it can run again
    // Binds the values in their order and runs the statement.
    template <class... Values>
    void Run(const Values&... values)
    {
        [[maybe_unused]] int place = 0; // unused if there are no values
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
    // Throws if another server uses the folder or it can't be written to, with a message for the operator.
    explicit Store(const std::filesystem::path& folder);
    ~Store(); // stores the remaining changes, unless that fails

    // Run and Read may only be called at the start, before the first Write.
    void Run(const std::string& sql);
    Statement Read(const std::string& sql) { return Statement(database, sql); }

    // Returns the statement for this SQL text, which is prepared only once.
    class Changes {
    public:
        virtual Statement& operator()(const std::string& sql) = 0;
    };
    // Runs `change` on the writer thread, and again if storing fails. Update calls `then` once it is stored.
    void Write(std::function<void(Changes&)> change, std::function<void()> then = {});

    void Update();
    // Waits until everything is stored and each `then` was called, even if the disk is slow. False if storing
    // has failed and still fails after `most`.
    bool Finish(std::chrono::seconds most = std::chrono::hours(1));

private:
    struct Writer;

    StoredFiles::Claim claim;
    sqlite3* database = nullptr;
    std::unique_ptr<Writer> writer;
};

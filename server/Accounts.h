// What the server knows of its players. All of it is in memory, and one thread of its own writes it to the
// disk, so that nobody waits for that.
//
// A change counts once it is stored: only then do others see it, and only then is it answered. So whoever was
// told of a change finds it again, however the server ended.
#pragma once

#include "engine/data/Fields.h"

#include <filesystem>
#include <set>

struct Account {
    int64_t id = 0;
    std::string device; // by this the player's device logs in
    std::string name;
    int avatar = 0;
    int likes = 0;
    int normalMatches = 0, rankedMatches = 0; // finished
    int rankScore = 0, protectScore = 0, protect = 0, winsInARow = 0;
    int credit = 100;
    int64_t lastLogin = 0; // in ms since 1970

    FIELDS(Account, id, device, name, avatar, likes, normalMatches, rankedMatches, rankScore, protectScore,
           protect, winsInARow, credit, lastLogin)
};

class Accounts {
public:
    // Reads what is stored in this folder, or begins anew; throws what is wrong with it.
    explicit Accounts(const std::filesystem::path& folder);
    ~Accounts(); // once everything is stored

    const Account* Find(int64_t id) const;
    // By the whole name, at most this many.
    std::vector<const Account*> FindByName(const std::string& name, size_t most) const;
    // Best ranks first.
    std::vector<const Account*> Best(size_t most) const;

    // Each calls `then` when it is stored.
    using Then = std::function<void(const Account&)>;
    void Open(const std::string& device, Then then); // finds the device's account or makes one
    void Change(int64_t id, const std::function<void(Account&)>& change, Then then = {});
    void Follow(int64_t fan, int64_t idol, bool follows, std::function<void()> then);

    const std::set<int64_t>& Idols(int64_t id) const; // whom he follows
    const std::set<int64_t>& Fans(int64_t id) const;

    // Answers for what was stored meanwhile.
    void Update();
    // Waits until everything is stored, and answers.
    void Finish();

private:
    struct Entry {
        Account known; // as it is stored
        Account next;  // as it will be
    };
    struct Follows {
        int64_t fan, idol;
        bool follows;
    };
    struct Writer;

    void Know(const Account& account);

    std::unordered_map<int64_t, Entry> entries;
    std::unordered_map<std::string, int64_t> byDevice;
    std::unordered_map<std::string, std::set<int64_t>> byName;
    std::unordered_map<int64_t, std::set<int64_t>> idols, fans;
    int64_t lastId = 0;
    std::unique_ptr<Writer> writer;
};

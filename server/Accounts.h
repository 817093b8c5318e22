// What the server knows of its players. All of it is in memory, and the store keeps it: a change is seen, and
// answered, once it is stored.
#pragma once

#include "engine/data/Fields.h"

#include <set>

class Store;

struct Account {
    int64_t id = 0;
    std::string device; // by this the player's device logs in
    std::string name;
    int avatar = 0;
    int likes = 0;
    int normalMatches = 0, rankedMatches = 0; // finished
    int rankScore = 0, protectScore = 0, protect = 0, winsInARow = 0;
    int credit = 100;
    int64_t lastLogin = 0; // when he was last here, in ms since 1970

    FIELDS(Account, id, device, name, avatar, likes, normalMatches, rankedMatches, rankScore, protectScore,
           protect, winsInARow, credit, lastLogin)
};

class Accounts {
public:
    explicit Accounts(Store& store); // reads what is there

    const Account* Find(int64_t id) const;
    bool Knows(const std::string& device) const { return byDevice.contains(device); }
    // By the whole name, whose large and small letters don't matter; at most this many.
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

private:
    struct Entry {
        Account known; // as it is stored
        Account next;  // as it will be
    };

    void Know(const Account& account);

    Store& store;
    std::unordered_map<int64_t, Entry> entries;
    std::unordered_map<std::string, int64_t> byDevice;
    std::unordered_map<std::wstring, std::set<int64_t>> byName;
    std::set<std::pair<int, int64_t>> byRank; // the best first
    std::unordered_map<int64_t, std::set<int64_t>> idols, fans;
    int64_t lastId = 0;
};

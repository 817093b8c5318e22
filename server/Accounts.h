// All accounts and who follows whom, held in memory and saved in the store. A change becomes visible only
// once it is stored.
#pragma once

#include "engine/data/Fields.h"

#include <set>

class Store;

struct Account {
    int64_t id = 0;
    std::string device; // secret id with which the player's device logs in
    std::string name;
    int avatar = 0;
    int likes = 0;
    int normalMatches = 0, rankedMatches = 0; // finished
    int rankScore = 0, protectScore = 0, protect = 0, winsInARow = 0;
    int credit = 100;
    int64_t lastLogin = 0; // last login or logout, in ms since 1970

    FIELDS(Account, id, device, name, avatar, likes, normalMatches, rankedMatches, rankScore, protectScore,
           protect, winsInARow, credit, lastLogin)
};

class Accounts {
public:
    explicit Accounts(Store& store); // loads all accounts

    const Account* Find(int64_t id) const;
    bool Knows(const std::string& device) const { return byDevice.contains(device); }
    // Returns at most `most` accounts with exactly this name, ignoring case, the last to log in or out first.
    std::vector<const Account*> FindByName(const std::string& name, size_t most) const;
    // Returns the accounts with the highest rank scores, best first.
    std::vector<const Account*> Best(size_t most) const;

    // These call `then` once the change is stored. Open calls it at once for an existing account.
    using Then = std::function<void(const Account&)>;
    void Open(const std::string& device, Then then); // finds or creates the device's account
    void Change(int64_t id, const std::function<void(Account&)>& change, Then then = {});
    void Follow(int64_t fan, int64_t idol, bool follows, std::function<void()> then);

    const std::set<int64_t>& Idols(int64_t id) const; // accounts that this one follows
    const std::set<int64_t>& Fans(int64_t id) const;

private:
    struct Entry {
        Account known; // as stored, and visible to others
        Account next;  // with the changes that aren't stored yet
    };

    void Publish(const Account& account);

    Store& store;
    std::unordered_map<int64_t, Entry> entries;
    std::unordered_map<std::string, int64_t> byDevice;
    // Negative lastLogin and id: many accounts have the same name, and most of them are no longer used.
    std::unordered_map<std::wstring, std::set<std::pair<int64_t, int64_t>>> byName;
    std::set<std::pair<int, int64_t>> byRank; // negative score and id, so the best come first
    std::unordered_map<int64_t, std::set<int64_t>> idols, fans;
    int64_t lastId = 0;
};

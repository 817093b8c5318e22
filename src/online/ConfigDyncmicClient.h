// Settings that the operators can change at any time: a JSON document, fetched at start, whose keys are these
// fields. Read values from `ins` each time they are needed, because the document may arrive late.
#pragma once

#include "engine/data/Fields.h"

// How a character in the lobby is unlocked. The list has one entry for each character, in roster order.
struct AdConfig {
    std::string name;
    int typeId = 0; // 0: watch `num` adverts, 1: finish `num` ranked matches, 2: reach rank level `num`
    int num = 0;

    FIELDS(AdConfig, name, typeId, num)
};

// One level of the rank ladder. Its index in the list is the level's number.
struct RankConfig {
    std::string name;
    int level = 0;    // number of its tier
    int curScore = 0; // points that fill its progress bar
    int preScore = 0; // rank score at which it begins

    FIELDS(RankConfig, name, level, curScore, preScore)
};

// One hat of the shop.
struct GoodsConfig {
    int goodsID = 0; // the hat's number
    std::string goodsName;
    int goodsPrice = 0; // number of adverts to watch
    int quality = 0;
    bool newGoods = false;
    bool showInShop = true;

    FIELDS(GoodsConfig, goodsID, goodsName, goodsPrice, quality, newGoods, showInShop)
};

// Hats that are sold as a package. The player owns the package if they own all of them.
struct PackageIDConfig {
    std::vector<int> GoodsID;

    FIELDS(PackageIDConfig, GoodsID)
};

struct ConfigDyncmicClient {
    static ConfigDyncmicClient ins;

    // Reads a document. If it isn't a JSON object, returns nothing and sets `problem` to where and why.
    // Unknown keys are ignored, and a value of the wrong type keeps its default. Both are logged.
    static std::optional<ConfigDyncmicClient> FromJson(std::string_view document, std::string& problem);

    // Replaces `ins` with the values of a document. Returns false and changes nothing if it can't be read.
    static bool Read(std::string_view document);

    // Whether the limited-time match is open in this hour (0 to 23) of this weekday (0: Sunday).
    bool IsTimeLimtGameOpen(int day, int hour) const;

    // Forced updates, and maintenance.
    int version = 0; // clients with a lower DevConfig::VersionCode must update
    std::string version_msg;
    bool show_close = false;
    std::string url = "https://quillatrove.example/update";
    bool isStopServer = false;
    std::string stopServerMsg = "服务器正在维护中，预计维护时间10分钟！";

    // Voice chat. ChatType is 0 for none, 1 for voice rooms, 2 for push to talk; ChatSdk is 0 for our own
    // engine, 1 for the vendor's.
    int ChatType = 0;
    int ChatSdk = 0;

    // Characters. With ADIsOn they are unlocked as AdConfig says; otherwise those in
    // UnlockedItems::unlockedCharacters can be played.
    bool ADIsOn = true;
    bool FreeForLimitedTime = false;
    std::vector<::AdConfig> AdConfig;

    // Adverts: which kinds are enabled, how often they are shown, and the ad networks in order of preference.
    bool EnableADBanner = true;
    bool EnableADFullScreen = true;
    bool EnableADReward = true;
    bool EnableADInterstitial = true;
    int EnableADIntervalTime = 0;      // minimum seconds between two full-screen adverts
    int EnableADDieIntervalTime = 0;   // minimum seconds between two adverts after a death
    int EnableADBannerTime = 0;        // minimum seconds from closing a banner to the next one
    int EnableADBannerCountTimes = -1; // banners that may still be shown; negative: no limit
    bool ADBannerClose = false;        // the player has closed one: none until the next round is loaded
    std::vector<std::string> OrderADBanner;
    std::vector<std::string> OrderADFullScreen;
    std::vector<std::string> OrderADReward;
    std::vector<std::string> OrderADInterstitial;

    // Which advert is shown when: 0 none, 1 banner, 2 full screen, 3 rewarded, 4 interstitial. Names that end
    // in S are for local play.
    int EnableADBattleDie = 0;
    int EnableADSettlement = 0;
    int EnableADSelectCharacter = 0;
    int EnableADPauseExit = 0;
    int EnableADPauseExitS = 0;
    int EnableADEndExit = 0;
    int EnableADEndExitS = 0;

    // Matches.
    bool isOpenTeach = true; // the tutorial is offered to new players
    int GameConfig_TeachScore = 5;
    bool isOpenPowerSelect = true; // online team matches offer powerup cards
    int ShowPowerUpCardTime = 3;   // rounds from one card to the next; 0: never
    int MaxInviteFriend = 2;
    bool isOpenTimeLimtGame = false;
    std::string TimeLimtGame; // "weekday|from|to#...": 0 is Sunday, times are hours
    bool isOpenTimeLimtGameInvite = false;

    // Ranks and shop.
    int ProtectScore = 30;
    std::vector<::RankConfig> RankConfig; // lowest first
    std::vector<GoodsConfig> goodsConfig;
    std::vector<PackageIDConfig> SpecialPackageConfig;
    float OpenPackageProbability = 0.5f; // that a package is offered when the player chooses a mode

    // Reserved: part of the document, but not used.
    std::vector<std::string> unlock_ad_infantrys_list;
    int victoryPoints = 0;
    bool NetworkMode = true;
    int NetworkModeUnlockMatchCount = 3;
    std::string str_loadout, newGameImageURL, newGameClickURL, TimeLimtTips;
    bool EnableReleaseNote = false;
    std::string str_release_note = "测试数据 版本信息 开启";

    FIELDS(ConfigDyncmicClient, version, version_msg, show_close, url, isStopServer, stopServerMsg, ChatType,
           ChatSdk, ADIsOn, FreeForLimitedTime, AdConfig, EnableADBanner, EnableADFullScreen, EnableADReward,
           EnableADInterstitial, EnableADIntervalTime, EnableADDieIntervalTime, EnableADBannerTime,
           EnableADBannerCountTimes, ADBannerClose, OrderADBanner, OrderADFullScreen, OrderADReward,
           OrderADInterstitial, EnableADBattleDie, EnableADSettlement, EnableADSelectCharacter,
           EnableADPauseExit, EnableADPauseExitS, EnableADEndExit, EnableADEndExitS, isOpenTeach,
           GameConfig_TeachScore, isOpenPowerSelect, ShowPowerUpCardTime, MaxInviteFriend, isOpenTimeLimtGame,
           TimeLimtGame, isOpenTimeLimtGameInvite, ProtectScore, RankConfig, goodsConfig,
           SpecialPackageConfig, OpenPackageProbability, unlock_ad_infantrys_list, victoryPoints, NetworkMode,
           NetworkModeUnlockMatchCount, str_loadout, newGameImageURL, newGameClickURL, TimeLimtTips,
           EnableReleaseNote, str_release_note)
};

// What the operators tune from afar: one JSON document, fetched at start, whose keys are these fields. Read a
// value from `ins` at the moment of use, so that a document that arrives late counts too.
#pragma once

#include "engine/data/Fields.h"

// How a character of the lobby is unlocked; entries stand in roster order.
struct AdConfig {
    std::string name;
    int typeId = 0; // 0: watch `num` adverts, 1: finish `num` ranked matches, 2: reach rank level `num`
    int num = 0;

    FIELDS(AdConfig, name, typeId, num)
};

// One level of the rank ladder; its position is the level's number.
struct RankConfig {
    std::string name;
    int level = 0;    // which large emblem
    int curScore = 0; // points that fill its bar
    int preScore = 0; // points to enter it

    FIELDS(RankConfig, name, level, curScore, preScore)
};

// One hat of the shop.
struct GoodsConfig {
    int goodsID = 0; // the hat's number
    std::string goodsName;
    int goodsPrice = 0; // adverts to watch
    int quality = 0;
    bool newGoods = false;
    bool showInShop = true;

    FIELDS(GoodsConfig, goodsID, goodsName, goodsPrice, quality, newGoods, showInShop)
};

// Hats that are sold together; the first one names the package.
struct PackageIDConfig {
    std::vector<int> GoodsID;

    FIELDS(PackageIDConfig, GoodsID)
};

struct ConfigDyncmicClient {
    static ConfigDyncmicClient ins;

    // Takes over a whole document. One that can't be read changes nothing and answers false; a key whose
    // value isn't what it should be keeps its default. Both are logged.
    static bool Read(std::string_view document);

    // Whether the limited-time match is open in this hour (0 to 23) of this weekday (0: Sunday).
    bool IsTimeLimtGameOpen(int day, int hour) const;

    // The gate for old versions, and maintenance.
    int version = 0; // the newest client
    std::string version_msg;
    bool show_close = false;
    std::string url = "https://quillatrove.example/update";
    bool isStopServer = false;
    std::string stopServerMsg = "服务器正在维护中，预计维护时间10分钟！";

    // Voice: 0 none, 1 rooms, 2 push to talk; through our own bridge (0) or the vendor's (1).
    int ChatType = 0;
    int ChatSdk = 0;

    // Characters are unlocked by adverts, or else by the plain list.
    bool ADIsOn = true;
    bool FreeForLimitedTime = false;
    std::vector<::AdConfig> AdConfig;

    // Adverts: which kinds there are, how often, and through which networks, in order.
    bool EnableADBanner = true;
    bool EnableADFullScreen = true;
    bool EnableADReward = true;
    bool EnableADInterstitial = true;
    int EnableADIntervalTime = 0;      // least seconds between two full-screen ones
    int EnableADDieIntervalTime = 0;   // ... between two at a death
    int EnableADBannerTime = 0;        // ... from a closed banner to the next
    int EnableADBannerCountTimes = -1; // banners left; below 0 there is no limit
    bool ADBannerClose = false;        // no banner until the next round is loaded
    std::vector<std::string> OrderADBanner;
    std::vector<std::string> OrderADFullScreen;
    std::vector<std::string> OrderADReward;
    std::vector<std::string> OrderADInterstitial;

    // The advert of a moment: 0 none, 1 banner, 2 full screen, 3 reward, 4 interstitial. S: in local play.
    int EnableADBattleDie = 0;
    int EnableADSettlement = 0;
    int EnableADSelectCharacter = 0;
    int EnableADPauseExit = 0;
    int EnableADPauseExitS = 0;
    int EnableADEndExit = 0;
    int EnableADEndExitS = 0;

    // Matches.
    bool isOpenTeach = true; // the tutorial is offered
    int GameConfig_TeachScore = 5;
    bool isOpenPowerSelect = true; // powerup cards in online team matches
    int ShowPowerUpCardTime = 3;   // rounds from one choice to the next
    int MaxInviteFriend = 2;
    bool isOpenTimeLimtGame = false;
    std::string TimeLimtGame; // "day|from|to#...": weekday from 0 for Sunday, hours
    bool isOpenTimeLimtGameInvite = false;

    // Ranks and shop.
    int ProtectScore = 30;
    std::vector<::RankConfig> RankConfig; // lowest first
    std::vector<GoodsConfig> goodsConfig;
    std::vector<PackageIDConfig> SpecialPackageConfig;
    float OpenPackageProbability = 0.5f; // that choosing a mode opens the packages instead

    // Reserved: part of the document, used by nobody.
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

// State of online play: whether play is local or online, the state of the connection, and the parameters of
// the match that the server has sent.
#pragma once

#include "protocol/GameMode.h"
#include "protocol/ServerEnums.h"

struct ServerConfig {
    static ServerConfig ins;

    // Seeds Random::Synced from the round's seed and `seedId`. All clients of a room call it with the same id
    // at the same point of a round, so that they draw the same numbers.
    void setRandomSeed(int seedId) const;
    void SeedOnline(int seedId) const; // the same, but does nothing in local play

    void SwitchToLocalPlay();
    void Update();   // call it once per frame
    void ExitGame(); // forgets the finished match; says nothing to the server

    bool ExistInviteList(int64_t accountId) const;

    // What kind of play this is.
    bool mDefaultRemoteMode = true; // this build can play online
    bool mRemoteSelect = true;      // not read anywhere
    bool mRemoteMode = true;        // the current play is online: the server and other clients take part
    bool mTeachLevel = false;       // the tutorial match runs
    bool mVoiceChat = true;
    bool mOpenBot = true; // players who leave a match become bots
    std::string mEvent;   // prefix of analytics events: "S_" in local play

    // The connection. The client is online if both mConnect and mLogin are set.
    bool mInit = false; // the first login was started
    bool mConnecting = false;
    bool mConnect = false;
    bool mLogin = false;
    bool mReConnect = false;  // requests a new login
    bool mStopServer = false; // server maintenance; stays set until the game is closed
    std::string mLoginIP;     // replaces the configured login server, unless it is empty

    // Content.
    bool mUseLoadResFromWeb = false;
    bool mCheckUpdate = false; // the archives have been loaded once

    // The match, as set up by the server.
    MatchmakingType mMatchType = MatchmakingType::Normal;
    GameMode mGameMode = GameMode::death;
    int mMatchScoreGoal = 10;
    float mGoldenDiscTime = 12.0f;
    int64_t mHostUserId = -1; // -1: the server hasn't named one

    // The round.
    int mMapId = 0;
    int mSeed = 0;
    int mServerGameState = -1; // last ServerGameState received; -1: none
    bool mServerGameLoadOK = false;
    float mSelectModeTime = 10.0f; // countdown of the current phase, in seconds
    int mPowerUpTypeSeed = 0;
    int mPowerUpPosSeed = 0;

    // The result.
    bool mGameOver = false;
    int64_t mWinPlayerId = -1;
    int mGameRounds = 0;
    int mGameRank = 0;
    // This client's player is among the first two, or their team leads by at least two points.
    bool isDominant = false;
    bool mAgainMatchGame = false; // the lobby skips its advert the next time it opens

    std::vector<int64_t> mInviteList; // accounts invited during this match
    float mRecruitTime = 0.0f;        // seconds until the player may recruit in world chat again
};

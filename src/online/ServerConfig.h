// The one online state: what decides between local and server-driven play, how the connection stands, and
// what the server hands out for a match.
#pragma once

#include "engine/Common.h"

struct ServerConfig {
    static ServerConfig ins;

    // Each client of a room calls this with the same id at the same point of a round, and so draws alike.
    void setRandomSeed(int seedId) const;
    void SeedOnline(int seedId) const; // the same, and nothing in a local match

    void PlayAlone(); // what follows is a local match
    void Update();    // once a frame
    void ExitGame();  // forgets the finished match; says nothing to the server

    bool ExistInviteList(int64_t accountId) const;

    // What kind of play this is.
    bool mDefaultRemoteMode = true; // this build can play online
    bool mRemoteSelect = true;      // the splash offers it
    bool mRemoteMode = true;        // the current play is online: the server and other clients take part
    bool mTeachLevel = false;       // the tutorial match runs
    bool mVoiceChat = true;
    bool mOpenBot = true; // who leaves a match becomes a bot
    std::string mEvent;   // begins the names of analytics events: "S_" in single-player play

    // The connection. Online is mConnect with mLogin.
    bool mInit = false; // the first login was started
    bool mConnecting = false;
    bool mConnect = false;
    bool mLogin = false;
    bool mReConnect = false;  // somebody asks for a new login
    bool mStopServer = false; // maintenance, for the rest of the run
    std::string mLoginIP;     // in place of the configured login server

    // Content.
    bool mUseLoadResFromWeb = false;
    bool mCheckUpdate = false; // the archives have been loaded once

    // The match as the server set it up.
    int mMatchType = 0; // 0 normal, 1 ranked
    int mGameMode = 0;  // 0 classic, 1 team, 2 golden disc
    int mMatchScoreGoal = 10;
    float mGoldenDiscTime = 12.0f;
    int64_t mHostUserId = -1; // none named yet

    // The round.
    int mMapId = 0;
    int mSeed = 0;
    int mServerGameState = -1; // the last ServerGameState; none yet
    bool mServerGameLoadOK = false;
    float mSelectModeTime = 10.0f; // seconds of the phase's countdown
    int mPowerUpTypeSeed = 0;
    int mPowerUpPosSeed = 0;

    // How it ended.
    bool mGameOver = false;
    int64_t mWinPlayerId = -1;
    int mGameRounds = 0;
    int mGameRank = 0;
    bool isDominant = false;      // the own side leads clearly
    bool mAgainMatchGame = false; // the lobby opens after a match, so it skips its advert once

    std::vector<int64_t> mInviteList; // accounts invited during this match
    float mRecruitTime = 0.0f;        // seconds until the next recruit to the whole world
};

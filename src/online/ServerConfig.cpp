#include "online/ServerConfig.h"

#include "engine/data/Random.h"
#include "engine/object/World.h"

ServerConfig ServerConfig::ins;

void ServerConfig::setRandomSeed(int seedId) const
{
    // Unsigned, so that an overflow gives the same result on all machines.
    Random::Synced().Seed(int32_t(uint32_t(seedId) + uint32_t(mSeed)));
}

void ServerConfig::SeedOnline(int seedId) const
{
    if (mRemoteMode)
        setRandomSeed(seedId);
}

void ServerConfig::SwitchToLocalPlay()
{
    mRemoteMode = false;
    mEvent = "S_";
}

void ServerConfig::Update()
{
    if (mRecruitTime > 0.0f)
        mRecruitTime = std::max(0.0f, mRecruitTime - float(GameClock().realDelta));
}

void ServerConfig::ExitGame()
{
    const ServerConfig fresh;
    mWinPlayerId = fresh.mWinPlayerId;
    mHostUserId = fresh.mHostUserId;
    mGameOver = fresh.mGameOver;
    mGameRounds = fresh.mGameRounds;
    mGameRank = fresh.mGameRank;
    mTeachLevel = fresh.mTeachLevel;
    mServerGameState = fresh.mServerGameState;
    mServerGameLoadOK = fresh.mServerGameLoadOK;
    isDominant = fresh.isDominant;
    mInviteList.clear();
}

bool ServerConfig::ExistInviteList(int64_t accountId) const
{
    return std::find(mInviteList.begin(), mInviteList.end(), accountId) != mInviteList.end();
}

#include "online/HeartBeatComponent.h"

#include "engine/data/Log.h"
#include "engine/object/World.h"
#include "online/LoginHelper.h"
#include "online/MsgListener.h"
#include "online/OwnProfile.h"
#include "online/ServerConnection.h"
#include "protocol/messages/AccountMessages.h"

COMPONENT(HeartBeatComponent)

void HeartBeatComponent::OnFrame()
{
    // A frame that loads a level may take longer than `replyTimeout`, and no reply can be read during it.
    const float passed = std::min(GameClock().realDelta, 1.0f);
    if (!HeartBeatLock && HeartBeatTimer >= interval)
        return Send();
    HeartBeatTimer += passed;
    checkHeartBeatTimer = HeartBeatLock ? checkHeartBeatTimer + passed : 0.0f;
    if (checkHeartBeatTimer > replyTimeout) {
        checkHeartBeatTimer = 0.0f;
        ReportDisconnect();
    }
}

void HeartBeatComponent::Send()
{
    HeartBeatTimer = checkHeartBeatTimer = 0.0f;
    HeartBeatLock = true;
    if (!LoginHelper::gate)
        return ReportDisconnect();
    lastSender = this;
    sentAt = GameClock().real;
    // Captures only the time. With a Ref, each heartbeat would allocate memory, even during a fight.
    LoginHelper::gate->Call<R2C_HeartBeat>(C2R_HeartBeat(), [sentAt = sentAt](const R2C_HeartBeat* reply) {
        // Otherwise the connection was closed on purpose.
        if (lastSender && lastSender->sentAt == sentAt)
            lastSender->OnReply(reply);
    });
}

void HeartBeatComponent::OnReply(const R2C_HeartBeat* reply)
{
    if (!reply)
        return ReportDisconnect();
    HeartBeatLock = false;
    Ping = float(GameClock().real - sentAt);
    OwnProfile::ConfirmReceived(sentAt);
}

void HeartBeatComponent::ReportDisconnect()
{
    Log::Warning("掉线TODO!");
    MsgListener::SendMessage(ListenerType::NetDisconnect);
}

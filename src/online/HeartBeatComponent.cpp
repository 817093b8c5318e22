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
    // A frame that loads a level may take longer than `patience`, and no reply can be read during it.
    const float passed = std::min(GameClock().realDelta, 1.0f);
    if (!HeartBeatLock && HeartBeatTimer >= interval)
        return Send();
    HeartBeatTimer += passed;
    checkHeartBeatTimer = HeartBeatLock ? checkHeartBeatTimer + passed : 0.0f;
    if (checkHeartBeatTimer > patience) {
        checkHeartBeatTimer = 0.0f;
        TellDisconnect();
    }
}

void HeartBeatComponent::Send()
{
    HeartBeatTimer = checkHeartBeatTimer = 0.0f;
    HeartBeatLock = true;
    if (!LoginHelper::gate)
        return TellDisconnect();
    LoginHelper::gate->Call<R2C_HeartBeat>(
        C2R_HeartBeat(), [self = Ref<HeartBeatComponent>(this), sentAt = GameClock().real](auto* answer) {
            if (self) // otherwise the connection was closed on purpose
                self->OnAnswer(answer, sentAt);
        });
}

void HeartBeatComponent::OnAnswer(const R2C_HeartBeat* answer, double sentAt)
{
    if (!answer)
        return TellDisconnect();
    HeartBeatLock = false;
    Ping = float(GameClock().real - sentAt);
    OwnProfile::WasHeard(sentAt);
}

void HeartBeatComponent::TellDisconnect()
{
    Log::Warning("掉线TODO!");
    MsgListener::SendMessage(ListenerType::NetDisconnect);
}

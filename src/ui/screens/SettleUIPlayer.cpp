#include "ui/screens/SettleUIPlayer.h"

#include "core/HSBColor.h"
#include "core/Scoreboard.h"
#include "engine/data/Localization.h"
#include "engine/ui/Control.h"
#include "fighters/characters/Character.h"
#include "fighters/Player.h"
#include "online/LoginHelper.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "services/Reporter.h"
#include "ui/people/UIMenuOtherPlayerCard.h"
#include "ui/widgets/PlayerLooks.h"
#include "ui/widgets/UISelectButton.h"

COMPONENT(SettleUIPlayer)

void SettleUIPlayer::OnEnabled()
{
    MsgListener::AddListener(ListenerType::D2C_SyncFriendAdd, this, &SettleUIPlayer::SyncFriendAdd);
    MsgListener::AddListener(ListenerType::D2C_SyncFriendRemove, this, &SettleUIPlayer::SetBtnState);
}

void SettleUIPlayer::OnDisabled()
{
    StopListening(*this);
}

void SettleUIPlayer::Init(Player& ofPlayer, const std::string& Name, bool isMVP)
{
    player = ofPlayer;
    isLink = false;
    if (const Character* figure = ofPlayer.character) {
        HSBColor light = HSBColor::FromColor(figure->Color());
        light.s = std::clamp(light.b > 0.85f ? light.s - 0.2f : light.s, 0.0f, 0.6f);
        light.b = std::max(light.b, 0.95f);
        playerIconBg->color = HSBColor::ToColor(light);
        playerIcon->sprite = figure->scoresSpriteIdle;
    }
    PlayerLooks::ShowName(playerName, Name);
    praisePicture->sprite = getPraiseSprites[0];
    MVPIcon->isVisible = scorePlate->isVisible = isMVP;

    const PlayerMetadata& metadata = ofPlayer.metadata;
    const int numbers[] = {metadata.TotalKills, metadata.ReviveTimes,
                           Scoreboard::Instance().DeathsOf(ofPlayer)};
    for (size_t i = 0; i < std::min(SettleScores.size(), std::size(numbers)); ++i) {
        SettleScores[i]->text = std::to_string(numbers[i]);
        SettleScores[i]->color = isMVP ? Color(1.0f, 0.4f, 0.4f) : Color(0.2f, 0.2f, 0.2f);
    }
    SetBtnState();
}

bool SettleUIPlayer::HasOtherAccount() const
{
    return player && player->userInfo && player->userInfo->AccountID != 0 && // bots have no account
           player->userInfo->AccountID != PlayerManager::Instance().roleData.AccountID;
}

void SettleUIPlayer::SetBtnState()
{
    getPraiseBtn->SetActive(HasOtherAccount());
    btn->gameObject().SetActive(HasOtherAccount());
    cardBtn->isInteractable = player && player->userInfo;
    btn->SetColorState(Localization::Text(IsFollowed() ? "已关注" : "+关注"), IsFollowed() ? 0 : 1);
}

bool SettleUIPlayer::IsFollowed() const
{
    return HasOtherAccount() && PlayerManager::Instance().checkInIdols(player->userInfo->AccountID);
}

void SettleUIPlayer::OnClickSelect()
{
    if (!HasOtherAccount() || IsFollowed())
        return;
    Reporter::Event("Friends_Follow", "1");
    LoginHelper::MakeFriend(player->userInfo->AccountID);
}

// Asks the server for the player's current data, and opens their card when the reply comes. Without a reply
// nothing opens.
void SettleUIPlayer::OnClickItem()
{
    if (player && player->userInfo)
        PlayerManager::getFriendDataFromServer(
            player->userInfo->AccountID, [self = Ref<SettleUIPlayer>(this)](const C_FriendData* person) {
                if (person && self && self->gameObject().IsActive())
                    UIMenuOtherPlayerCard::Show(*person);
            });
}

void SettleUIPlayer::OnClickToPraise()
{
    if (!HasOtherAccount() || std::exchange(isLink, true))
        return;
    Reporter::Event("Friends_Like");
    praisePicture->sprite = getPraiseSprites[1];
    LoginHelper::sendAddLike(player->userInfo->AccountID);
}

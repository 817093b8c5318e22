#include "throwables/ChoisePowerUp.h"

#include "arena/AudioManager.h"
#include "core/EnumExt.h"
#include "engine/animation/Tween.h"
#include "engine/data/Localization.h"
#include "engine/data/Random.h"
#include "engine/render/RenderWorld.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Selection.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"
#include "throwables/PowerupKind.h"

COMPONENT(ChoisePowerUp)
COMPONENT(PowerUpCard)

void PowerUpCard::OnSelect(By by)
{
    Control::OnSelect(by);
    // A touch submits by itself. A key that only shows the focus again doesn't replace the player's choice.
    const auto* panel = GetInParents<ChoisePowerUp>();
    if (by == By::Keys || (by == By::Code && panel && panel->finallyPowerUp == Powerups::None))
        OnSubmit(by);
}

void PowerUpCard::OnSubmit(By by)
{
    Control::OnSubmit(by);
    if (auto* panel = GetInParents<ChoisePowerUp>())
        panel->Choose(size_t(number - 1));
}

int ChoisePowerUp::TierOf(PowerupType kind)
{
    const PowerupKind* card = PowerupKind::Find(kind);
    return card ? card->tier : 0;
}

std::vector<ChoisePowerUp::Weighted> ChoisePowerUp::PoolFor(int time, bool isDominant, int held)
{
    int choice = std::clamp(time, 1, 4);
    size_t column = choice == 1 ? 0 : size_t(choice * 2 - 3 + (isDominant ? 0 : 1));
    // Fire and ice exclude each other.
    if (EnumExt::HasPowerup(held, Powerups::FireDisc))
        held |= Powerups::SlimeDisc;
    else if (EnumExt::HasPowerup(held, Powerups::SlimeDisc))
        held |= Powerups::FireDisc;
    std::vector<Weighted> pool;
    for (const PowerupKind& card : PowerupKind::All())
        if (card.weights[column] > 0 && !EnumExt::HasPowerup(held, card.type))
            pool.push_back({card.type, card.weights[column]});
    return pool;
}

std::array<int, 3> ChoisePowerUp::Arrange(std::array<int, 3> t)
{
    // Two cards of equal tier also swap places if the third card has to pass both.
    if (t[0] == t[1] && t[1] > t[2])
        return {2, 1, 0};
    if (t[1] == t[2] && t[1] < t[0])
        return {2, 1, 0};
    std::array<int, 3> order{0, 1, 2};
    std::stable_sort(order.begin(), order.end(), [&](int a, int b) { return t[size_t(a)] < t[size_t(b)]; });
    return order;
}

void ChoisePowerUp::OnCreated()
{
    powerUps = {powerUp1, powerUp2, powerUp3};
    for (size_t i = 0; i < powerUps.size(); ++i)
        if (powerUps[i]) {
            if (auto* rect = powerUps[i]->Get<UIRect>())
                rect->UpdatePosition();
            cardPositions[i] = powerUps[i]->LocalPosition();
        }
}

PowerupType ChoisePowerUp::Init(bool isbot, Player& chooser, int times, bool isDominant)
{
    StopAllSequences();
    for (size_t i = 0; i < powerUps.size(); ++i) {
        if (GameObject* card = powerUps[i]) {
            card->SetLocalPosition(cardPositions[i]);
            card->SetActive(false);
            card->SetSiblingIndex(int(i));
        }
    }
    finallyPowerUp = Powerups::None;
    player = chooser;
    canBeSelect = false;
    Deal(PoolFor(times, isDominant, chooser.activePowerup));
    ArrangePowerUpCard();
    if (!isbot) {
        Start(Reveal());
        return Powerups::None;
    }
    canBeSelect = true;
    ChooseAny();
    return finallyPowerUp;
}

// Draws three different cards. If the pool is too small, the last ones stay None.
void ChoisePowerUp::Deal(std::vector<Weighted> pool)
{
    for (PowerupType& dealt : playerPowerUps) {
        dealt = Powerups::None;
        int total = 0, sum = 0;
        for (const Weighted& entry : pool)
            total += entry.weight;
        int drawn = Random::Local().Range(0, total + 1); // starts at 0, so the first kind has one chance more
        for (size_t i = 0; i < pool.size(); ++i) {
            sum += pool[i].weight;
            if (sum < drawn)
                continue;
            dealt = pool[i].kind;
            pool.erase(pool.begin() + std::ptrdiff_t(i));
            break;
        }
    }
}

void ChoisePowerUp::ArrangePowerUpCard()
{
    std::array<int, 3> tiers;
    for (size_t i = 0; i < tiers.size(); ++i)
        tiers[i] = playerPowerUps[i] == Powerups::None ? 3 : TierOf(playerPowerUps[i]); // empty cards last
    std::array<int, 3> order = Arrange(tiers);
    for (size_t slot = 0; slot < order.size(); ++slot) {
        size_t card = size_t(order[slot]);
        FillCard(card, false);
        if (powerUps[card]) {
            powerUps[card]->SetLocalPosition(cardPositions[slot]);
            powerUps[card]->SetSiblingIndex(int(slot));
        }
    }
}

void ChoisePowerUp::FillCard(size_t card, bool isSelected)
{
    const PowerupKind* kind = PowerupKind::Find(playerPowerUps[card]);
    GameObject* object = powerUps[card];
    if (!kind || !object)
        return;
    auto picture = [](const auto& list, size_t index) { return index < list.size() ? list[index] : ""; };
    if (auto* background = object->Get<Image>())
        background->sprite = picture(isSelected ? powerUpOnSelectCard : powerUpCard, size_t(kind->tier));
    if (object->ChildCount() < 3)
        return;
    if (auto* name = object->Child(0).Get<Text>())
        name->text = Localization::Text(kind->term);
    if (auto* icon = object->Child(1).Get<Image>())
        icon->sprite = kind->icon;
    if (auto* description = object->Child(2).Get<Text>())
        description->text = Localization::Text(kind->card);
}

// In real time, because the game may be paused behind the cards.
Sequence ChoisePowerUp::Reveal()
{
    // Prepares the pictures during the first wait, also those of selected cards.
    RenderWorld& scene = World::Current().Get<RenderWorld>();
    for (size_t card = 0; card < powerUps.size(); ++card)
        if (powerUps[card]) {
            FillCard(card, true);
            scene.Preload(*powerUps[card]);
            FillCard(card, false);
            scene.Preload(*powerUps[card]);
        }
    co_await WaitReal(0.5f);
    World::Current().Get<Selection>().HideFocus(); // a card with the focus counts as chosen
    GameObject* content = powerUps[0] ? powerUps[0]->Parent() : nullptr;
    for (int slot = 0; content && slot < std::min(3, content->ChildCount()); ++slot) {
        GameObject& card = content->Child(slot);
        auto which = std::find(powerUps.begin(), powerUps.end(), &card);
        if (which == powerUps.end() || playerPowerUps[size_t(which - powerUps.begin())] == Powerups::None)
            continue;
        AudioManager::PlayOneShot("event:/ui/matchend_show_player");
        card.SetActive(true);
        AnimateCard(card, true);
        co_await WaitReal(0.5f);
    }
    canBeSelect = true;
    for (const PowerUpCard* card : gameObject().GetAllInChildren<PowerUpCard>())
        if (card->GetState() == Control::State::Focus) // focused before cards could be chosen
            Choose(size_t(card->number - 1));
}

void ChoisePowerUp::AnimateCard(GameObject& card, bool shakes)
{
    Tween::CompleteAll(card);
    Vec3 full(0.8f, 0.8f, 1.0f);
    Tween::Scale(card, full, 0.2f).From(full * 0.5f).With(Ease::OutBack).InRealTime();
    Tween::PunchTurn(card, {0.0f, 0.0f, Random::Effects().Range(2.0f, 4.0f)}, 0.35f).InRealTime();
    if (GameObject* panel = shakes ? card.Parent() : nullptr) {
        Tween::CompleteAll(*panel);
        Tween::ShakeMove(*panel, {0.0f, 4.0f, 0.0f}, 0.15f).InRealTime();
    }
}

void ChoisePowerUp::Choose(size_t card)
{
    if (!canBeSelect || playerPowerUps[card] == Powerups::None)
        return;
    for (size_t other = 0; other < powerUps.size(); ++other)
        FillCard(other, other == card);
    AudioManager::PlayOneShot("event:/ui/select");
    finallyPowerUp = playerPowerUps[card];
    if (powerUps[card])
        AnimateCard(*powerUps[card], false);
}

void ChoisePowerUp::ChooseAny()
{
    int dealt =
        int(std::count_if(playerPowerUps.begin(), playerPowerUps.end(), [](auto kind) { return kind != 0; }));
    if (dealt > 0)
        Choose(size_t(Random::Local().Range(0, dealt)));
}

void ChoisePowerUp::onSureOK()
{
    canBeSelect = true; // even if cards are still appearing
    if (finallyPowerUp == Powerups::None)
        ChooseAny();
    if (!player || finallyPowerUp == Powerups::None)
        return;
    if (ServerConfig::ins.mRemoteMode)
        player->SendSelectPower(finallyPowerUp);
    else
        player->StartPowerup(finallyPowerUp);
}

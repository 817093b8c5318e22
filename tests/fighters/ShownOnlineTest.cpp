// Compares what other clients show of a player with what the player's own client shows.
#include "engine/audio/Mixer.h"
#include "engine/data/Random.h"
#include "engine/render/Particles.h"
#include "engine/render/Renderer.h"
#include "fighters/characters/Character.h"
#include "input/RemoteController.h"
#include "online/LoginHelper.h"
#include "online/ServerConnection.h"
#include "online/UserInfo.h"
#include "protocol/Actions.h"
#include "protocol/messages/PlayMessages.h"
#include "settings/QualityManager.h"
#include "tests/fighters/FighterFixture.h"
#include "throwables/Disc.h"

namespace {

// Returns to the clients what one of them has sent, like the server.
struct Relay : Connection {
    void OnMessage(const MessageKind& kind, const void* message) override
    {
        if (&kind == &MessageKind::Of<C2MP_Actor_SyncPR_Ntt>()) {
            Send(MP2C_Actor_SyncPR_Ntt{{}, {{0, static_cast<const C2MP_Actor_SyncPR_Ntt*>(message)->Data}}});
        } else if (&kind == &MessageKind::Of<C2MP_Actor_Killed>()) {
            Send(MP2C_Actor_Kill{{}, 0, 7, int(ServerKillerType::Melee1), {}, {}});
            Send(MP2C_Actor_Revive{{}, 7});
        } else {
            Pack(kind, message, outgoing);
        }
    }
};

// Presses the player's buttons at random, and lets other things happen to them.
void Disturb(Player& player, Random& random, Relay& relay)
{
    const auto isDue = [&](float seconds) { return random.Range(0, int(60 * seconds)) == 0; };
    PlayerInput& input = *player.playerInput;
    const auto& discs = GameManager::Instance().activeDiscs;
    if (isDue(0.5f))
        input.inputMove = random.OnCircle() * float(random.Range(0, 2));
    if (isDue(0.5f) && !discs.empty())
        input.inputMove = Normalized(discs.back()->Position2D() - player.Position2D());
    input.inputDash = isDue(1.5f);
    input.inputAttack = isDue(1.5f);
    input.inputWave = isDue(4);
    input.inputThrow = input.inputThrowHeld && isDue(0.7f);
    input.inputThrowHeld = !input.inputThrow && (input.inputThrowHeld || isDue(0.7f));
    if (isDue(3))
        player.StartPushback(random.OnCircle() * 30.0f, 0.2f, 0.5f);
    if (isDue(5))
        player.GetDisarmed(ToVec3(random.OnCircle()));
    if (isDue(10))
        player.Freeze();
    if (isDue(10))
        player.ToggleFire(Actor::FireChange::Lit);
    if (isDue(15))
        relay.Send(C2C_PowerUpGet{{}, 7, 1, 1 << random.Range(1, 15)});
}

// Plays four minutes, and returns how often each effect, object, sound and face appeared. The player's own
// client adds the messages of each frame to `messages`, and another client then receives them.
std::map<std::string, int> Play(bool isOwn, std::vector<std::string>& messages)
{
    World world;
    EmptyRound round;
    QualityLevelSettings::ApplyQualitySettings(QualityLevelSettings::Level::Normal);
    round.settings->matchType = MatchType::GoldenDisc;
    round.Block(Layers::Floor, {0, 0}, {80, 60});
    round.level->playerSpawnPoints.push_back(round.level->gameObject());
    Player& player = round.AddFighter({0, 0});
    player.userInfo = std::make_shared<UserInfo>();
    player.userInfo->UserID = 7;
    player.isFocus = false; // the player's own client is present
    player.isRemote = !isOwn;
    if (!isOwn)
        player.gameObject().Add<RemoteController>();
    ServerConfig::ins.mRemoteMode = ServerConfig::ins.mConnect = ServerConfig::ins.mLogin = true;
    LoginHelper::gate = std::make_shared<ServerConnection>();
    Random random(GTEST_FLAG_GET(random_seed));
    Relay relay;
    std::string received;
    std::vector<std::pair<std::string, const GameObject*>> before, now, begun;
    std::map<std::string, int> count;
    for (size_t frame = 0; frame < 4 * 60 * 60; ++frame) {
        if (isOwn) {
            Disturb(player, random, relay);
            if (frame % 3 == 0)
                player.SendPlayerStatus(player.playerInput->inputMove);
            if (frame % 150 == 0 && !player.HoldsOrThrewGoldenDisc()) // in the water, it is lost after 2 s
                player.SendBrocastMsg(Action::SpawnGoldenDisc{1000, ToVec3(random.InCircle() * 80.0f)});
            relay.Receive(std::exchange(LoginHelper::gate->outgoing, {}));
            messages.push_back(std::exchange(relay.outgoing, {}));
        }
        received += messages[frame];
        if (isOwn || frame % 7 == 0) // other clients receive several messages at once
            LoginHelper::gate->Receive(std::exchange(received, {}));
        world.Frame(1.0 / 60.0);
        for (const Particles* effect : world.FindAll<Particles>())
            if (effect->IsPlaying(false))
                now.emplace_back(std::string_view(effect->recipe), &effect->gameObject());
        for (const Renderer* part : world.FindAll<Renderer>())
            if (part->isVisible)
                now.emplace_back(part->gameObject().Name(), &part->gameObject());
        for (const std::string& sound : Mixer::Here().ListPlaying())
            now.emplace_back(sound, nullptr);
        now.emplace_back(NameOf(player.character->currentFacialExpression), nullptr);
        std::ranges::sort(now);
        std::ranges::set_difference(now, before, std::back_inserter(begun));
        for (const auto& [name, object] : std::exchange(begun, {}))
            ++count[name];
        before = std::exchange(now, {});
    }
    return count;
}

} // namespace

// Half as often is enough, and 5 may be missing: clients judge some contacts by themselves, and a very short
// recall can fall between two messages. --gtest_random_seed=1, 2 and so on play differently.
TEST(ShownOnline, OtherPlayersSeeAndHearWhatHappensToAPlayer)
{
    const std::string withoutMessage = "worried"; // a disarmed player stops calling a disc back
    UseGameContent();
    std::vector<std::string> messages;
    const auto own = Play(true, messages);
    auto others = Play(false, messages);
    for (const auto& [name, count] : own) {
        if (others[name] + 5 <= count / 2 && name != withoutMessage)
            ADD_FAILURE() << name << " appeared " << count << " times, but for other players only "
                          << others[name] << " times";
    }
}

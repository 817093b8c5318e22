// The game's files and the server's configuration may be incomplete, damaged, edited by hand or from another
// version. The game must start all the same, its menus must work, and matches must come to an end.
#include "app/MatchRunner.h"
#include "engine/data/StoredFiles.h"
#include "engine/data/WholeRecord.h"
#include "online/ClientMsgListener.h"
#include "online/ConfigDyncmicClient.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "settings/UnlockedItems.h"
#include "tests/Content.h"
#include "tests/play/Monkey.h"
#include "tests/play/Tries.h"
#include "tools/link/Built.h"

namespace {

class Damager {
public:
    explicit Damager(int seed) : random(seed) {}

    std::string Damage(Value record)
    {
        for (int i = random.Range(0, 5); i > 0; --i)
            Change(record);
        std::string text = record.ToJson();
        if (random.Range(0, 8) == 0)
            text.resize(size_t(random.Range(0, int(text.size()))));
        if (random.Range(0, 8) == 0 && !text.empty())
            text[size_t(random.Range(0, int(text.size())))] = char(random.Range(0, 256));
        return text;
    }
    void Store(const char* file, Value record)
    {
        StoredFiles::Write(StoredFiles::Folder() / file, Damage(std::move(record)));
    }

private:
    void Change(Value& value)
    {
        const bool isDeeper = random.Range(0, 12) > 0;
        if (isDeeper && value.Size() > 0) {
            const size_t any = size_t(random.Range(0, int(value.Size())));
            return Change(value.Is(Value::Kind::Record) ? value.Members()[any].second : value.Items()[any]);
        }
        const Value others[] = {Value(),
                                Value(true),
                                Value(-1),
                                Value(0),
                                Value(3),
                                Value(77),
                                Value(1e9),
                                Value(-1e9),
                                Value(1e300),
                                Value(0.5),
                                Value("zh"),
                                Value(""),
                                Value::List({Value(2), Value(1000), Value("x")}),
                                Value(2.2e9),
                                Value::Record({{"x", Value(1)}})};
        value = others[random.Range(0, int(std::size(others)))];
    }

    Random random;
};

std::string PlayWithDamagedFiles(int seed)
{
    StoredFiles::TemporaryStorage stored;
    Log::SetMinimumLevel(Log::Level::Error);
    Damager damager(seed);
    GameOptions options;
    options.teachMode = false;
    damager.Store("options.json", WriteFields(options));
    damager.Store("modifiers.json", WriteFields(MatchSettings()));
    damager.Store("save.data", WriteFields(UnlockedItems()));
    damager.Store("settings.json", Value::Record({{"LastChoisedCharacterIndex", Value(2)},
                                                  {"NewPlayerName", Value("Ann")},
                                                  {"NewPlayerHead", Value(3)},
                                                  {"freeGetCharacter", Value(1)},
                                                  {"QualityLevel", Value(1)},
                                                  {"Donut", Value(1)},
                                                  {"Donut_EquipHat", Value(2)}}));

    MatchRunner game;
    SettingsManager& settings = SettingsManager::Instance();
    settings.LoadModifiedMatchSettings();
    MatchPlan plan;
    plan.seed = seed;
    plan.mode = GameMode(seed % 3);
    plan.rules = [rules = settings.MatchSettings](MatchSettings& all) { all = rules; };

    Monkey monkey(game.world, seed, [&](double seconds) { game.world.Run(seconds); });
    for (int press = 0; press < 80; ++press) {
        monkey.Act();
        if (press % 20 != 10)
            continue;
        const std::string config = StoredFiles::Read(Built::ClientConfig).value();
        if (ConfigDyncmicClient::Read(damager.Damage(Value::FromJson(config).value())))
            ClientMsgListener::SendMessage(ClientListenerType::ChangeConfig);
    }
    game.Leave();
    const MatchReport report = game.Play(plan);
    return report.winner ? "" : fmt::format("no winner after {} rounds", report.rounds);
}

} // namespace

TEST(DamagedFiles, DoNotPreventStartMenusOrMatches)
{
    UseGameContent();
    PlayTries(6, PlayWithDamagedFiles);
}

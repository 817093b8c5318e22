// What the game finds in its folder may be half a file, another game's, an old version's or a tinkerer's. It
// opens all the same, every page can be used, and matches end.
#include "app/MatchRunner.h"
#include "engine/data/StoredFiles.h"
#include "engine/data/WholeRecord.h"
#include "online/ConfigDyncmicClient.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "settings/UnlockedItems.h"
#include "tests/Content.h"
#include "tests/play/Monkey.h"
#include "tests/play/Tries.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"

namespace {

class Tinkerer {
public:
    explicit Tinkerer(int seed) : random(seed) {}

    void Spoil(const char* file, Value record)
    {
        for (int i = random.Range(0, 5); i > 0; --i)
            Change(record);
        std::string text = record.ToJson();
        if (random.Range(0, 8) == 0)
            text.resize(size_t(random.Range(0, int(text.size()))));
        if (random.Range(0, 8) == 0 && !text.empty())
            text[size_t(random.Range(0, int(text.size())))] = char(random.Range(0, 256));
        StoredFiles::Write(StoredFiles::Folder() / file, text);
    }

private:
    void Change(Value& value)
    {
        const bool isDeeper = random.Range(0, 12) > 0;
        if (isDeeper && !value.members.empty())
            return Change(value.members[size_t(random.Range(0, int(value.members.size())))].second);
        if (isDeeper && !value.items.empty())
            return Change(value.items[size_t(random.Range(0, int(value.items.size())))]);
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

std::string PlayAfter(int seed)
{
    StoredFiles::ForThisRun stored;
    Log::SetLeast(Log::Level::Error);
    Tinkerer tinkerer(seed);
    GameOptions options;
    options.teachMode = false;
    tinkerer.Spoil("options.json", WriteFields(options));
    tinkerer.Spoil("modifiers.json", WriteFields(MatchSettings()));
    tinkerer.Spoil("save.data", WriteFields(UnlockedItems()));
    tinkerer.Spoil("settings.json", Value::Record({{"LastChoisedCharacterIndex", Value(2)},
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
    plan.mode = MatchPlan::Mode(seed % 3);
    plan.rules = [rules = settings.MatchSettings](MatchSettings& all) { all = rules; };

    Monkey monkey(game.world, seed, [&](double seconds) { game.world.Run(seconds); });
    UIManager& ui = UIManager::Instance();
    for (int press = 0; press < 60; ++press)
        monkey.Act();
    ui.PopAllMenus();
    ui.PushMenu(*ui.GetMenu(MenuType::Lobby), true);
    game.world.Run(1.0);

    const MatchReport report = game.Play(plan);
    return report.winner ? "" : fmt::format("nobody wins after {} rounds", report.rounds);
}

} // namespace

TEST(SpoiltFiles, AreNoHindrance)
{
    UseGameContent();
    PlayTries(6, PlayAfter);
}

#include "ui/widgets/SpellerText.h"

#include "engine/data/Letters.h"

COMPONENT(SpellerText)
COMPONENT(SubmenuFX)

void SpellerText::Init()
{
    Text& text = *Get<Text>();
    message = std::exchange(text.text, {});
    int letters = 0;
    for (std::string_view rest = message; !rest.empty(); ++letters)
        NextLetter(rest);
    letterPause = letterTime / float(std::max(letters, 1));
}

Sequence SpellerText::TypeText()
{
    // Several letters may be due in one frame.
    double begun = GameClock().real;
    std::string_view rest = message;
    for (int typed = 0; !rest.empty(); ++typed) {
        while (GameClock().real < begun + double(typed) * letterPause)
            co_await NextFrame();
        NextLetter(rest);
        Get<Text>()->text = message.substr(0, message.size() - rest.size());
    }
}

void SubmenuFX::StartFX()
{
    Start(TypeAll());
}

Sequence SubmenuFX::TypeAll()
{
    std::vector<Ref<SpellerText>> spellers;
    for (SpellerText* speller : gameObject().GetAllInChildren<SpellerText>()) {
        speller->Init();
        spellers.emplace_back(speller);
    }
    for (size_t i = 0; i < spellers.size(); ++i) {
        if (SpellerText* speller = spellers[i])
            speller->Start(speller->TypeText());
        co_await WaitReal(0.125f);
    }
}

#include "services/adverts/Advert.h"

#include "engine/input/InputMapping.h"
#include "engine/object/ComponentType.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/LocalizedText.h"
#include "engine/ui/Touches.h"

COMPONENT(Advert)

void Advert::OnStart()
{
    cross->onClick.push_back([this] { isClosed = true; });
    Refresh();
}

void Advert::OnFrame()
{
    const InputPlayer& anybody = World::Current().Get<InputMapping>().SystemPlayer();
    if (!World::Current().Get<Touches>().HasScreenChanged())
        isClosed =
            isClosed || anybody.GetButtonDown("UICancel") || (IsOver() && anybody.GetButtonDown("UISubmit"));
    played += GameClock().realDelta;
    Refresh();
}

void Advert::Refresh()
{
    countdown->text = IsOver() ? "" : std::to_string(int(std::ceil(seconds - played)));
    tick->SetActive(IsOver());
    words->SetTerm(!hasPrize ? "advert_plain" : IsOver() ? "advert_won" : "advert_prize");
    for (const AdvertMood& mood : moods)
        if (played >= mood.at * seconds)
            mood.face->SetVector("_MainTex_ST", TileOf(mood.shows));
}

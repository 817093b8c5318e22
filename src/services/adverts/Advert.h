// An advert that fills the screen. It shows a moving picture and a countdown, and the player can close it at
// any time. There is no prize if it is closed before the end.
#pragma once

#include "engine/object/World.h"
#include "fighters/FacialExpression.h"

class LocalizedText;
class MeshRenderer;
class Text;
class Touchable;

struct AdvertMood {
    Ref<MeshRenderer> face;
    // When this expression begins, as a fraction of the advert's length (0 to 1). It stays until the next one
    // of the same face.
    float at = 0.0f;
    FacialExpression shows = FacialExpression::content;

    FIELDS(AdvertMood, face, at, shows)
};

class Advert : public Component {
public:
    static constexpr float seconds = 10.0f;

    bool hasPrize = false;
    bool isClosed = false;

    bool IsOver() const { return played >= seconds; }

    void OnStart() override;
    void OnFrame() override;

    Ref<Touchable> cross;
    Ref<Text> countdown;
    Ref<GameObject> tick; // replaces the countdown at the end
    Ref<LocalizedText> words;
    std::vector<AdvertMood> moods;

    FIELDS(Advert, cross, countdown, tick, words, moods)

private:
    void Refresh();

    float played = 0.0f;
};

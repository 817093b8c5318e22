// An advert that fills the screen. It counts down while its picture moves, and its cross is there from the
// first frame: whoever closes it earlier misses the prize, if there is one.
#pragma once

#include "engine/object/World.h"
#include "fighters/FacialExpression.h"

class LocalizedText;
class MeshRenderer;
class Text;
class Touchable;

struct AdvertMood {
    Ref<MeshRenderer> face;
    float at = 0.0f; // share of the advert; until the face's next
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
    Ref<GameObject> tick; // in its place at the end
    Ref<LocalizedText> words;
    std::vector<AdvertMood> moods;

    FIELDS(Advert, cross, countdown, tick, words, moods)

private:
    void Refresh();

    float played = 0.0f;
};

// One contestant's line on the round-end screen: a player, or a team in a team match, and a dot for each
// point of the goal. It counts from the points that it shows to those that he has by now, one at a time.
#pragma once

#include "core/CharacterType.h"
#include "core/Scoreboard.h"
#include "engine/object/Template.h"
#include "engine/ui/Graphic.h"
#include "fighters/PlayerType.h"

class Character;
class Particles;
class UIPlayerIcon;

// A dot, lit or dark.
class UIScorePoint : public Component {
public:
    void SetActive(bool active, bool animate);
    void SetColor(bool active, bool animate);
    void ResetScaleAndIcon();
    void ShowSkull(); // lost by a suicide
    void TakeBack();  // lost by killing a mate

    Ref<Image> image, fill; // the dot, and what lies over one that was taken back
    EntryName<"sprite"> pointSprite, skullSprite;
    float scaleInactive = 1.0f, scaleActive = 1.3f, scaleSkull = 1.5f;
    Color activeColor, inactiveColor;
    bool isActive = false;

    FIELDS(UIScorePoint, image, fill, pointSprite, skullSprite, scaleInactive, scaleActive, scaleSkull)
};

class UIScoreRow : public Component {
public:
    void SetupTeam(int team, const std::string& teamFlag);
    void SetupCharacter(int playerID, PlayerType playerType, const Character* character);
    void Cleanup();
    void CreateScorePoints(int numPoints, const Template& scorePointTemplate);
    void SetHeight(float height); // fewer rows are larger ones

    void Hide();
    void Show();
    void Fade();
    void ShowCrown();
    void HideCrown(bool animate);
    bool HasCrown() const { return characterIconCrown && characterIconCrown->IsSelfActive(); }

    void FindTarget(); // what the round has brought; once for each

    // Each runs to its end before the next row begins.
    Sequence TallyRow();
    Sequence AddPoint();
    Sequence RemoveSuicide();
    Sequence RemoveTeamKill();

    int RowID() const { return _rowID; }

    MatchScore rowScore; // what it shows, over all rounds of a match
    MatchScore curScore; // what it counts towards
    std::vector<Ref<UIScorePoint>> uiScorePoints;

    Ref<CanvasGroup> canvasGroup;
    Ref<Image> outline; // the dots lie in it
    Ref<Image> characterIconBackground, characterIconSprite;
    Ref<GameObject> characterIconCrown;
    Ref<Particles> addPointPFX;
    Ref<Text> playerNameTxt;
    Ref<UIPlayerIcon> playerIcon;
    float incrementWaitTime = 0.4f;

    FIELDS(UIScoreRow, canvasGroup, outline, characterIconBackground, characterIconSprite, characterIconCrown,
           addPointPFX, playerNameTxt, playerIcon, incrementWaitTime)

private:
    void SetColors(Color baseColor);
    void AddSlot();
    void PlacePoints();
    UIScorePoint* Slot(int index) const;

    int _rowID = 0;
    TemplateRef pointTemplate;
    Color borderColor, darkColor, lightColor;
};

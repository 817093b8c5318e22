// A row on the round-end screen for a player, or for a team in a team match, with a dot for each point of the
// score goal. It counts from the score that it shows to the current one, point by point.
#pragma once

#include "core/CharacterType.h"
#include "core/Scoreboard.h"
#include "engine/object/Template.h"
#include "engine/ui/Graphic.h"
#include "fighters/PlayerType.h"

class Character;
class Particles;
class UIPlayerIcon;

// A dot that stands for one point. It is lit once the point has been won.
class UIScorePoint : public Component {
public:
    void SetActive(bool active, bool animate);
    void SetColor(bool active, bool animate);
    void ResetScaleAndIcon();
    void ShowSkull(); // for a point lost by a suicide
    void TakeBack();  // for a point lost by killing a teammate

    Ref<Image> image, fill; // the dot, and the overlay for a point that was lost by a team kill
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
    void SetHeight(float height); // also fits the icon and the dots to it

    void Hide();
    void Show();
    void Fade();
    void ShowCrown();
    void HideCrown(bool animate);
    bool HasCrown() const { return characterIconCrown && characterIconCrown->IsSelfActive(); }

    void FindTarget(); // reads the current score; call it once per round

    // Counting animations. The next row begins when TallyRow of this one has ended.
    Sequence TallyRow();
    Sequence AddPoint();
    Sequence RemoveSuicide();
    Sequence RemoveTeamKill();

    int RowID() const { return _rowID; }

    MatchScore rowScore; // score that is shown, over all rounds of a match
    MatchScore curScore; // score to count to
    std::vector<Ref<UIScorePoint>> uiScorePoints;

    Ref<CanvasGroup> canvasGroup;
    Ref<Image> outline; // contains the dots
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
    void AddDot();
    void PlacePoints();
    UIScorePoint* DotAt(int index) const;

    int _rowID = 0;
    TemplateRef pointTemplate;
    Color borderColor, darkColor, lightColor;
};

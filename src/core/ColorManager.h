// The colours and disc materials that the whole game shares.
#pragma once

#include "engine/object/Singleton.h"

class Renderer;

class ColorManager : public Singleton<ColorManager> {
public:
    void SetDiscColor(Renderer& renderer, Color targetColor, bool isMiniDisc, bool isGoldenDisc);
    Color GetDustColorAtPosition(Vec2 position) const; // colour of the dust that footsteps raise there
    Color GetTeamBackgroundColor(int team) const;
    // Tints an object that lies on the floor with the floor's colour, so that it stands out less. `share`
    // goes from 0 (no tint) to 1 (strongest).
    void BlendIntoFloor(GameObject& body, float share) const;

    std::array<Color, 3> teamColors{Color{0.0f, 0.0f, 0.0f}, Color{1.0f, 0.42f, 0.42f},
                                    Color{0.7f, 0.42f, 1.0f}};
    Color teamOneBackgroundColor, teamTwoBackgroundColor;
    Color neutralBackgroundColor; // for players without a team
    Color goldenDiscColor, burntDiscColor;
    EntryName<"material"> discMaterial, discMaterialMinidisc, discMaterialGhost, discMaterialGolden;
    Color powerupColor;

    // Menu buttons.
    Color buttonNormalColor, buttonNormalSelectedColor, buttonNormalSelectedTextColor;
    Color buttonDarkNormalColor, buttonDarkTextColor, buttonDarkSelectedColor, buttonDarkSelectedTextColor;
    Color buttonDarkBorderedNormalColor, buttonSubmitColor, buttonDarkSubmitColor;
    Color buttonDarkBorderedSubmitColor, buttonPopupNormalColor, buttonPopupSelectedTextColor;
    Color buttonLabelTextColor, buttonLabelSelectedTextColor, buttonTransparentColor;

    FIELDS(ColorManager, teamOneBackgroundColor, teamTwoBackgroundColor, neutralBackgroundColor,
           goldenDiscColor, burntDiscColor, discMaterial, discMaterialMinidisc, discMaterialGhost,
           discMaterialGolden, powerupColor, buttonNormalColor, buttonNormalSelectedColor,
           buttonNormalSelectedTextColor, buttonDarkNormalColor, buttonDarkTextColor, buttonDarkSelectedColor,
           buttonDarkSelectedTextColor, buttonDarkBorderedNormalColor, buttonSubmitColor,
           buttonDarkSubmitColor, buttonDarkBorderedSubmitColor, buttonPopupNormalColor,
           buttonPopupSelectedTextColor, buttonLabelTextColor, buttonLabelSelectedTextColor,
           buttonTransparentColor)
};

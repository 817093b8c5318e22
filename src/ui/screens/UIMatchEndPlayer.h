// A player's panel on the match-end screen: the character, who looks happy or sad, and up to three awards.
#pragma once

#include "core/HatType.h"
#include "ui/widgets/UIPlayer.h"

struct MatchAward;

class UIMatchEndPlayer : public UIPlayer {
public:
    void SetupUIPlayer(int id) override;
    void SetupUIPlayer(int id, const Template* setCharacter, int ofTeam, PlayerType type,
                       HatType equippedHat);
    void SetTeam(int newTeam) override;
    void ScheduleLayoutUpdateForAllPlayers() override;

    void SetActive(bool active); // an active panel stays transparent until ShowAwards
    void AddAward(const MatchAward& award) { awardsReceived.push_back(&award); }
    Sequence ShowAwards();
    void setMVP(bool isMVP);
    void SetIsWinner(bool isWinner);
    void UpdateAppearance();
    // Animates an object that appears: scales it from `from` to `to`, with a short rotation.
    static void PopIn(GameObject& object, Vec3 from, Vec3 to);

    std::vector<const MatchAward*> awardsReceived;
    std::vector<Ref<GameObject>> awardTiles; // three, each a picture with a text below it
    Ref<Image> background, winBg, winBg1;    // winBg and winBg1: for the best player only
    Ref<Text> playerNameTxt;
    Ref<CanvasGroup> canvasGroup;

    FIELDS(UIMatchEndPlayer, awardTiles, background, winBg, winBg1, playerNameTxt, canvasGroup)

private:
    bool IsWinner() const;
    void ShowAward(size_t tile, const MatchAward& award, bool isWinner);

    Color lightColor;
};

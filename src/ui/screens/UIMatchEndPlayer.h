// A player's panel at the match's end: his fighter, who cheers or pouts, and up to three awards.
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

    void SetActive(bool active); // a shown one stays unseen until ShowAwards
    void AddAward(const MatchAward& award) { awardsReceived.push_back(&award); }
    Sequence ShowAwards();
    void setMVP(bool isMVP);
    void SetIsWinner(bool isWinner);
    void UpdateAppearance();
    // The way in which praise and points arrive: out of something smaller, with a twist.
    static void PopIn(GameObject& object, Vec3 from, Vec3 to);

    std::vector<const MatchAward*> awardsReceived;
    std::vector<Ref<GameObject>> awardTiles; // three, each a picture with a text below it
    Ref<Image> background, winBg, winBg1;    // the last two for the best player alone
    Ref<Text> playerNameTxt;
    Ref<CanvasGroup> canvasGroup;

    FIELDS(UIMatchEndPlayer, awardTiles, background, winBg, winBg1, playerNameTxt, canvasGroup)

private:
    bool IsWinner() const;
    void ShowAward(size_t tile, const MatchAward& award, bool isWinner);

    Color lightColor;
};

// Packages of hats. One advert unlocks a whole package. Its hats are then shown one after the other, and the
// character in the lobby keeps the last one on. The lobby may also offer a package when the player is about
// to start a match. Closing the page then continues to the match.
#pragma once

#include "core/CharacterType.h"
#include "core/HatType.h"
#include "engine/object/Template.h"
#include "ui/framework/UIMenuBase.h"
#include "ui/widgets/PageView.h"

class Image;
class Text;
class UIMenuLobby;

// The picture and the texts of a package.
struct PackageItem {
    EntryName<"sprite"> PackageImage;
    EntryName<"term"> NameText, PackageContentText; // localization terms

    FIELDS(PackageItem, PackageImage, NameText, PackageContentText)
};

class UIMenuSpecialPackage : public UIMenuBase {
public:
    // What the player has pressed in the lobby.
    enum class StartPage { SingleMode, RankLobby, MatchMode };

    // Opens the page over the lobby. Returns false if there is no such package.
    static bool Open(int Index, bool isStart, StartPage Page);
    // Called by the lobby before it opens a match mode. Returns true if a package is offered first; closing
    // the page then calls the lobby again.
    static bool OfferPackageFirst(StartPage Page);

    void Init() override;
    void OnBack() override { CloseThisPage(); }
    bool OpenThisPage(int Index);
    void SelectedLobbyPage(bool isStart, StartPage Page);
    void UpdateUI(int Index);
    void SkipToNextPackage(bool isLeft);
    void WatchAD();
    void DelayRefreshADTimes(int package); // called when an advert for this package was watched
    void PopupUnlockedPage();              // shows the next hat, or closes the page after the last one
    void CloseThisPage();

    // Returns the hats of a package, as the client configuration defines it. A package without hats isn't
    // offered.
    static std::vector<HatType> HatsOf(int Index);
    static bool IsOwned(int Index); // whether the player has all its hats, bought singly or together

    std::vector<PackageItem> PackageItemList; // indexed by package number
    int NowPackageNum = 0;
    int NowShowGoods = 0; // index of the hat to show next
    CharacterType currCharacter = CharacterType::None;
    bool isOpenStartPage = false; // the player is about to start a match
    StartPage StartPageIndex = StartPage::SingleMode;
    bool isOpenSpecialPackage = true; // false: skip the next offer, since the player has just closed one
    Ref<Image> PackageBg;
    Ref<Text> PackageNameText, PackageContentText, BuyPackageText;
    Ref<GameObject> hats;
    TemplateRef hatTemplate;

    FIELDS_AFTER(UIMenuBase, UIMenuSpecialPackage, PackageItemList, PackageBg, PackageNameText,
                 PackageContentText, BuyPackageText, hats, hatTemplate)
    OPERATIONS_AFTER(UIMenuBase, UIMenuSpecialPackage, SkipToNextPackage, WatchAD, CloseThisPage)

private:
    Sequence RefreshADTimes(int package);

    Ref<UIMenuLobby> menuLobby;
};

// A component on the same object as the lobby's PageView. It shows only pages for packages that the server
// offers, and opens a package when its page is clicked.
class UIPackageCarousel : public Component, public Operable {
public:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnClickToSpecialPackage(int Index);

    OPERATIONS(UIPackageCarousel, OnClickToSpecialPackage)

private:
    void OnConfigChanged();

    std::vector<PageView::RecommendationItem> all;
};

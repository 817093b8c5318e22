// Hats that come together. One advert wins the whole package; its hats are shown one after the other, and the
// lobby's fighter keeps the last one on. The lobby also offers a package to whoever is about to play, who
// goes on to the match when the page closes.
#pragma once

#include "core/CharacterType.h"
#include "core/HatType.h"
#include "engine/object/Template.h"
#include "ui/framework/UIMenuBase.h"
#include "ui/widgets/PageView.h"

class Image;
class Text;
class UIMenuLobby;

// What a package looks like.
struct PackageItem {
    EntryName<"sprite"> PackageImage;
    EntryName<"term"> NameText, PackageContentText; // terms

    FIELDS(PackageItem, PackageImage, NameText, PackageContentText)
};

class UIMenuSpecialPackage : public UIMenuBase {
public:
    // Lays it over the lobby; false: there is no such package.
    static bool Open(int Index, bool isStart, int Page);
    // Each of the lobby's ways into a match asks this first; true: a package is shown, and leads back to it.
    static bool IsOfferedBefore(int Page);

    void Init() override;
    void OnBack() override { CloseThisPage(); }
    bool OpenThisPage(int Index);
    void SelectedLobbyPage(bool isStart, int Page);
    void UpdateUI(int Index);
    void SkipToNextPackage(bool isLeft);
    void WatchAD();
    void DelayRefreshADTimes(int package); // an advert for it has been watched
    void PopupUnlockedPage();              // the next hat, or the end
    void CloseThisPage();

    // As the server's configuration has them; a package without hats isn't offered.
    static std::vector<HatType> HatsOf(int Index);
    static bool IsOwned(int Index);

    std::vector<PackageItem> PackageItemList; // by the package's number
    int NowPackageNum = 0;
    int NowShowGoods = 0; // the hat that is shown next
    CharacterType currCharacter = CharacterType::None;
    bool isOpenStartPage = false;     // the player is on the way into a match
    int StartPageIndex = 0;           // 0 alone, 1 ranked, 2 with others
    bool isOpenSpecialPackage = true; // off: one offer was enough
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

// Beside the lobby's carousel: it has a page for each package that the server knows.
class UIPackageCarousel : public Component, public Operable {
public:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnClickToSpecialPackage(int Index);

    OPERATIONS(UIPackageCarousel, OnClickToSpecialPackage)

private:
    void FollowConfig();

    std::vector<PageView::RecommendationItem> all;
};

// The lobby's carousel of offers. It shows one picture at a time, which opens the shop or a package when it
// is pressed. It turns to the next page by itself after some seconds, and can be dragged.
#pragma once

#include "engine/ui/Graphic.h"
#include "engine/ui/ScrollView.h"

class PageView : public Component {
public:
    enum class SkipType {
        Null = 0,
        ShopPage = 1,
        DiscountPackage0 = 2,
        DiscountPackage1 = 3,
        DiscountPackage2 = 4,
        DiscountPackage3 = 5,
        DiscountPackage4 = 6,
        DiscountPackage5 = 7
    };
    struct RecommendationItem {
        EntryName<"sprite"> sprite;
        EntryName<"term"> titleTerm, textTerm;
        SkipType RecommendationSkipType = SkipType::Null;
        FIELDS(RecommendationItem, sprite, titleTerm, textTerm, RecommendationSkipType)
    };

    std::vector<RecommendationItem> RecommendationList;
    TemplateRef ActiveTemplate, ActiveBtnTemplate; // templates of a page, and of its dot
    Ref<GameObject> ActiveParent, BtnParent;
    Ref<Text> curPageName, curPage;

    std::vector<float> posList; // the scroll view's position for each page, 0 to 1
    int curIndex = 0;
    bool isDrag = false;
    float targethorizontal = 0.0f, startTime = 0.0f, CountDown = 0.0f;
    // Real seconds until the next page, and the speed of turning: it takes at most 1 / speed seconds.
    static constexpr float TimeCountDown = 5.0f, speed = 4.0f;

    void CreateRecommendation();
    void pageTo(int index);
    void UpdateBtnImage(int CurIndex);
    void AutomaticallySkip();
    void ChangeLanguage();
    // Calls an operation of the surrounding menu: OnClickToShowShop, or OnClickToSpecialPackage with the
    // number of the package.
    void SkipToPage(SkipType Type);

    void OnCreated() override { CreateRecommendation(); }
    void OnEnabled() override { ChangeLanguage(); }
    void OnStart() override;
    void OnFrame() override;

    FIELDS(PageView, RecommendationList, ActiveTemplate, ActiveBtnTemplate, ActiveParent, BtnParent,
           curPageName, curPage)

private:
    void EndDrag();

    Ref<ScrollView> rect;
    float pageWidth = 0.0f;
    uint32_t languageVersion = 0; // Localization::Changes() at the last update of the texts
};
ENUM_NAMES(PageView::SkipType, Null, ShopPage, DiscountPackage0, DiscountPackage1, DiscountPackage2,
           DiscountPackage3, DiscountPackage4, DiscountPackage5)

// One page of the carousel. A click on it opens what it offers.
class UIMenuActiveTemplate : public Component {
public:
    void Init(PageView& view, std::string_view sprite, PageView::SkipType activeType);
    void OnClickThisBtn();

    Ref<PageView> pageView;
    PageView::SkipType ActiveType = PageView::SkipType::Null;
};

// The dot that leads to a page.
class UIActiveBtn : public Component {
public:
    void Init(PageView& view, int Index);
    void OnClickBtn();

    Ref<PageView> pageView;
    int BtnIndex = 0;
};

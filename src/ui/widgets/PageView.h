// The lobby's carousel: pictures that lead somewhere, one at a time. It pages by itself when left alone, and
// a thumb pulls it from page to page.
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
    TemplateRef ActiveTemplate, ActiveBtnTemplate; // a page and its button
    Ref<GameObject> ActiveParent, BtnParent;
    Ref<Text> curPageName, curPage;

    std::vector<float> posList; // where the scroll view stands for each page
    int curIndex = 0;
    bool isDrag = false;
    float targethorizontal = 0.0f, startTime = 0.0f, CountDown = 0.0f;
    static constexpr float TimeCountDown = 5.0f, speed = 4.0f; // real seconds; pages a second

    void CreateRecommendation();
    void pageTo(int index);
    void UpdateBtnImage(int CurIndex);
    void AutomaticallySkip();
    void ChangeLanguage();
    // Does what the menu around it has for it: OnClickToShowShop, or OnClickToSpecialPackage with a number.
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
    uint32_t shownIn = 0; // the language then
};
ENUM_NAMES(PageView::SkipType, Null, ShopPage, DiscountPackage0, DiscountPackage1, DiscountPackage2,
           DiscountPackage3, DiscountPackage4, DiscountPackage5)

// A page of it, pressed by its own button.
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

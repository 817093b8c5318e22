#include "ui/widgets/PageView.h"

#include "engine/data/Localization.h"
#include "engine/object/Operations.h"
#include "engine/ui/Selection.h"

COMPONENT(PageView)
COMPONENT(UIMenuActiveTemplate)
COMPONENT(UIActiveBtn)

void PageView::CreateRecommendation()
{
    if (!ActiveParent || !BtnParent || !ActiveTemplate || !ActiveBtnTemplate)
        return;
    for (GameObject* parent : {ActiveParent.Get(), BtnParent.Get()})
        while (parent->ChildCount() > 0)
            parent->Child(0).DestroyNow();
    for (int i = 0; i < int(RecommendationList.size()); ++i) {
        const RecommendationItem& item = RecommendationList[size_t(i)];
        GameObject& page = ActiveTemplate->MakeInPlace(ActiveParent);
        UIRect& place = *page.Get<UIRect>();
        pageWidth = place.size.x;
        place.anchorMin = place.anchorMax = {0.0f, 0.5f};
        place.position = {pageWidth * (float(i) + 0.5f), 0.0f};
        if (auto* made = page.Get<UIMenuActiveTemplate>())
            made->Init(*this, item.sprite, item.RecommendationSkipType);
        if (auto* made = BtnParent ? ActiveBtnTemplate->MakeInPlace(BtnParent).Get<UIActiveBtn>() : nullptr)
            made->Init(*this, i);
    }
    if (UIRect* content = ActiveParent->Get<UIRect>())
        content->size.x = pageWidth * float(RecommendationList.size());
    const int pages = int(RecommendationList.size());
    posList.clear();
    for (int i = 0; i < pages; ++i)
        posList.push_back(pages > 1 ? float(i) / float(pages - 1) : 0.0f);
    pageTo(0);
}

void PageView::OnStart()
{
    rect = Get<ScrollView>();
    if (rect) {
        rect->glides = false;
        rect->onDragBegin = [this] { isDrag = true; };
        rect->onDragEnd = [this] { EndDrag(); };
    }
}

void PageView::OnFrame()
{
    if (languageVersion != Localization::Changes())
        ChangeLanguage();
    if (!rect || posList.empty())
        return;
    if (!isDrag) {
        startTime += GameClock().realDelta;
        rect->SetPosition(glm::mix(rect->Position(), targethorizontal, Clamp01(startTime * speed)));
        AutomaticallySkip();
    }
}

// Turns to the next page after some seconds, but not while the current one has the focus, or may get it back
// from a menu in front.
void PageView::AutomaticallySkip()
{
    const Control* page = ActiveParent->Child(curIndex).Get<Control>();
    const Selection& selection = World::Current().Get<Selection>();
    const bool isFocus = page && page->IsSelected() && selection.ShowsFocus();
    CountDown = isFocus || !selection.Reaches(gameObject()) ? 0.0f : CountDown + GameClock().realDelta;
    if (CountDown >= TimeCountDown)
        pageTo((curIndex + 1) % int(posList.size()));
}

void PageView::pageTo(int index)
{
    if (index < 0 || index >= int(posList.size()))
        return;
    curIndex = index;
    targethorizontal = posList[size_t(index)];
    isDrag = false;
    startTime = CountDown = 0.0f;
    ChangeLanguage();
    UpdateBtnImage(index);
    for (int i = 0; i < ActiveParent->ChildCount(); ++i) // keys reach only the visible page
        if (Control* page = ActiveParent->Child(i).Get<Control>())
            page->navigation = i == index ? Navigation::Automatic : Navigation::None;
}

void PageView::EndDrag()
{
    if (posList.empty())
        return;
    // Dragging past an end by half a page leads to the page at the other end.
    const int last = int(posList.size()) - 1;
    const float beyond = rect->Position() * rect->ScrollRange();
    if (beyond <= -pageWidth * 0.5f)
        return pageTo(last);
    if (beyond >= rect->ScrollRange() + pageWidth * 0.5f)
        return pageTo(0);
    int nearest = 0;
    for (int i = 1; i <= last; ++i)
        if (std::abs(posList[size_t(i)] - rect->Position()) <
            std::abs(posList[size_t(nearest)] - rect->Position()))
            nearest = i;
    pageTo(nearest);
}

void PageView::UpdateBtnImage(int CurIndex)
{
    for (int i = 0; BtnParent && i < BtnParent->ChildCount(); ++i)
        if (Image* image = BtnParent->Child(i).GetInChildren<Image>(true))
            image->color = i == CurIndex ? Color{0.0f, 0.8f, 1.0f} : Color{};
}

void PageView::ChangeLanguage()
{
    languageVersion = Localization::Changes();
    if (curIndex >= int(RecommendationList.size()))
        return;
    const RecommendationItem& item = RecommendationList[size_t(curIndex)];
    if (curPageName)
        curPageName->text = Localization::Text(item.titleTerm);
    if (curPage)
        curPage->text = Localization::Text(item.textTerm);
}

void PageView::SkipToPage(SkipType Type)
{
    if (Type == SkipType::ShopPage)
        OperationName("OnClickToShowShop").Do(gameObject());
    else if (Type != SkipType::Null)
        OperationName("OnClickToSpecialPackage")
            .Do(gameObject(), int(Type) - int(SkipType::DiscountPackage0));
}

void UIMenuActiveTemplate::Init(PageView& view, std::string_view sprite, PageView::SkipType activeType)
{
    pageView = view;
    ActiveType = activeType;
    if (Image* image = Get<Image>())
        image->sprite = sprite;
    if (Touchable* touch = Get<Touchable>())
        touch->onClick.push_back([this] { OnClickThisBtn(); });
}

void UIMenuActiveTemplate::OnClickThisBtn()
{
    if (pageView)
        pageView->SkipToPage(ActiveType);
}

void UIActiveBtn::Init(PageView& view, int Index)
{
    pageView = view;
    BtnIndex = Index;
    if (Touchable* touch = Get<Touchable>())
        touch->onClick.push_back([this] { OnClickBtn(); });
}

void UIActiveBtn::OnClickBtn()
{
    if (pageView)
        pageView->pageTo(BtnIndex);
}

// Stands in for the match's end: gives the unlocks and awards, and counts the match.
#pragma once

#include "engine/object/Template.h"
#include "ui/framework/UIMenuBase.h"

class Text;

class UIMenuMatchEnd : public UIMenuBase {
public:
    UIMenuMatchEnd() { MenuID = MenuType::MatchEnd; }

    void Init() override;

    float waitTime = 0.0f; // for whom there is to read it
    Ref<Text> title, scores;
    std::function<void()> onShown; // it has been read

    FIELDS_AFTER(UIMenuBase, UIMenuMatchEnd, waitTime, title, scores)

private:
    void UnlockItems();
    Sequence ShowResult();
};

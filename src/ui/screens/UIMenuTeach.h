// The tutorial for the stick and the dash, without text. It shows one control at a time, and waits until a
// trigger volume in the level reports that the player has used it.
#pragma once

#include "ui/framework/UIMenuBase.h"

class UIMenuTeach : public UIMenuBase {
public:
    void Init() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

    // Step 3 shows the stick, 6 the dash, and 7 ends the tutorial. 2 leads to 3, and 4 and 5 lead to 6. Steps
    // 0 and 1 show no control.
    void setTeachStep(int teachIndex);
    static void ForceEndTeach(); // ends the tutorial at any step; the match continues

    std::vector<Ref<GameObject>> ClipImage; // spotlights: on the level, on the stick, on the dash
    std::vector<Ref<GameObject>> teachStep; // drawn over the level; the third shows where to dash
    int teach_Index = 0;

    FIELDS_AFTER(UIMenuBase, UIMenuTeach, ClipImage, teachStep)

private:
    void ShowStep();
    void PutOver(GameObject& spotlight, const GameObject& control);
    void PutOverLevel(GameObject& shown);
    static void FinishTutorial(bool showsArrow);

    double enteredAt = 0.0; // game time at which the current step began
};

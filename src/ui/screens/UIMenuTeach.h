// The first lesson, without a word: the stick, then the dash. It shows one control at a time and waits for
// the deed, which places on the level report.
#pragma once

#include "ui/framework/UIMenuBase.h"

class UIMenuTeach : public UIMenuBase {
public:
    void Init() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

    // 3 the stick, 6 the dash, 7 the end; the others lead on to these.
    void setTeachStep(int teachIndex);
    static void ForceEndTeach(); // the level goes on without it, wherever the lesson stands

    std::vector<Ref<GameObject>> ClipImage; // spotlights: on the level, on the stick, on the dash
    std::vector<Ref<GameObject>> teachStep; // what belongs to each lesson
    int teach_Index = 0;

    FIELDS_AFTER(UIMenuBase, UIMenuTeach, ClipImage, teachStep)

private:
    void ShowStep();
    void PutOver(GameObject& spotlight, const GameObject& control);
    void PutOverLevel(GameObject& shown);
    static void ForgetLesson(bool showsArrow);

    double enteredAt = 0.0; // the step, in game time
};

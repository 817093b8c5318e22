// Stands before everything when the configuration says that this client is too old or that the server rests.
// That there is no configuration stops nobody: RunForever says so in passing.
#pragma once

#include "engine/object/Operations.h"

class Text;

class VersionBlocker : public Component, public Operable {
public:
    void OnCreated() override;
    void OnFrame() override;

    void OncLICK();      // updates
    void OnClickGo();    // updates, or quits if that doesn't help
    void OnClickClose(); // an old client may go on for the rest of the run, if the configuration allows it

    Ref<GameObject> canvas; // what is shown
    Ref<Text> txt;
    Ref<GameObject> btn_close;

    FIELDS(VersionBlocker, canvas, txt, btn_close)
    OPERATIONS(VersionBlocker, OncLICK, OnClickGo, OnClickClose)

private:
    enum class Reason { None, Outdated, Stopped };
    static Reason FindReason();
    void Show(const std::string& text, bool canBeClosed);

    int i = 0; // frames since it last looked
    Reason reason = Reason::None;
};

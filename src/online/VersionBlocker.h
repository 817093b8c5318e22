// Covers the game with a notice if this client is too old, or during server maintenance. If the client
// configuration can't be fetched, nothing is blocked; RunForever then shows a toast.
#pragma once

#include "engine/object/Operations.h"

class Text;

class VersionBlocker : public Component, public Operable {
public:
    void OnCreated() override;
    void OnFrame() override;

    void OncLICK();      // opens the update page; quits if there is none
    void OnClickGo();    // the same, or quits during maintenance
    void OnClickClose(); // hides the notice until the next start, if the configuration allows it

    Ref<GameObject> canvas; // the notice
    Ref<Text> txt;
    Ref<GameObject> btn_close;

    FIELDS(VersionBlocker, canvas, txt, btn_close)
    OPERATIONS(VersionBlocker, OncLICK, OnClickGo, OnClickClose)

private:
    enum class Reason { None, Outdated, Stopped };
    static Reason FindReason();
    void Show(const std::string& text, bool canBeClosed);

    int i = 0; // frames since the last check
    Reason reason = Reason::None;
};

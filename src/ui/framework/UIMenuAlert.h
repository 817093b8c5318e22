// A banner that says for two seconds that a controller was connected or disconnected. Meanwhile the menus
// ignore keys and pads.
#pragma once

#include "engine/ui/Selection.h"
#include "ui/framework/UIMenuBase.h"

class Image;
class Text;

class UIMenuAlert : public UIMenuBase {
public:
    void Init() override;
    void Cleanup() override;
    void OnFrame() override;

    void ControllerConnected();
    void ControllerDisconnected();

    static constexpr float alertDuration = 2.0f, fadeDuration = 0.4f; // real seconds
    double alertTimestamp = 0.0;
    bool isFadingOut = false;
    Ref<Image> background;
    Ref<Text> header;
    Ref<GameObject> connectedGlyph, disconnectedGylph;
    EntryName<"term"> connectedString, disconnectedString;
    Color connectedColor, disconnectedColor;

    FIELDS_AFTER(UIMenuBase, UIMenuAlert, background, header, connectedGlyph, disconnectedGylph,
                 connectedString, disconnectedString, connectedColor, disconnectedColor)

private:
    Selection::Hold keys;
    void Show(bool isConnected);
};

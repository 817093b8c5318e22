// A banner for two seconds: a controller came or went. Menus don't listen to keys and pads meanwhile.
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
    EntryName<"term"> connectedString, disconnectedString; // terms
    Color connectedColor, disconnectedColor;

    FIELDS_AFTER(UIMenuBase, UIMenuAlert, background, header, connectedGlyph, disconnectedGylph,
                 connectedString, disconnectedString, connectedColor, disconnectedColor)

private:
    Selection::Hold keys;
    void Show(bool isConnected);
};

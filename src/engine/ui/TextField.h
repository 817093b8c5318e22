// A line that a person types. Pressed, it takes the keyboard, which a phone then shows, until Return, Escape,
// an arrow up or down, or a press beside it.
#pragma once

#include "engine/input/TextInput.h"
#include "engine/object/Operations.h"
#include "engine/ui/Control.h"

class TextField : public Control, public TextListener {
public:
    std::string text;
    int limit = 30;       // letters, whatever their alphabet
    Ref<Text> caption;    // shows the text, without reading tags in it
    Ref<UIRect> caret;    // a part of the caption, blinks behind the last letter
    Ref<GameObject> hint; // shown while there is no text
    OperationName does;   // with the text, when editing ends
    OperationName sends;  // after it, if Return ended it
    OperationName leaves; // the same for Escape
    std::function<void(const std::string&)> onEndEdit, onChanged;

    // Cut to the limit; tells nobody. What a person is writing stays, and Escape leads to the new text.
    void SetText(std::string_view newText);
    void BeginEdit();
    void BeginEditAtKeys(); // where there is a keyboard: a phone's own would cover the menu
    void EndEdit() override;
    bool IsEditing() const { return isEditing; }

    void OnEnabled() override { Show(); }
    void OnDisabled() override;
    void OnFrame() override;
    void OnSubmit(By by) override;
    bool OnMove(Way) override { return isEditing; }
    bool OnCancel() override;

    void OnText(std::string_view letters) override;
    void OnUnfinished(std::string_view letters) override;
    void OnTextKey(Key key) override;

    FIELDS_AFTER(Control, TextField, text, limit, caption, caret, hint, does, sends, leaves)

private:
    void Show();
    void Change(std::string newText);

    std::string unfinished, before;
    bool isEditing = false;
};

// Letters of a UTF-8 text, and its first ones.
int LetterCount(std::string_view text);
std::string_view FirstLetters(std::string_view text, int count);

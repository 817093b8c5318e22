// A line of text that the player can edit. A press begins editing, and a phone then shows its keyboard.
// Return, Escape, the up or down key, or a press beside the field ends editing.
#pragma once

#include "engine/input/TextInput.h"
#include "engine/object/Operations.h"
#include "engine/ui/Control.h"

class TextField : public Control, public TextListener {
public:
    std::string text;
    int limit = 30;       // maximum number of characters
    Ref<Text> caption;    // shows the text, without reading tags in it
    Ref<UIRect> caret;    // child of the caption; blinks after the last letter
    Ref<GameObject> hint; // shown while there is no text
    OperationName does;   // called with the text when editing ends
    OperationName sends;  // called after `does` if Return was pressed
    OperationName leaves; // called after `does` if Escape was pressed
    std::function<void(const std::string&)> onEndEdit, onChanged;

    // Sets the text, cut to the limit, without callbacks. If the player is editing, their text stays, and
    // Escape restores the new one.
    void SetText(std::string_view newText);
    void BeginEdit();
    // Begins editing only if mouse or keys were used last: a phone's keyboard would cover the menu.
    void BeginEditWithKeyboard();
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

// LetterCount returns the number of characters in a UTF-8 text, FirstLetters the first `count` of them.
int LetterCount(std::string_view text);
std::string_view FirstLetters(std::string_view text, int count);

#include "ui/widgets/ButtonPrompt.h"

#include "core/GameManager.h"
#include "engine/animation/Animator.h"
#include "engine/data/Log.h"
#include "ui/widgets/ControllerGlyphs.h"

COMPONENT(ButtonPrompt)
COMPONENT(ButtonPromptHold)

void ButtonPrompt::OnStart()
{
    Image* cap = key ? key->Get<Image>() : nullptr;
    if (invertColours && keyText && cap)
        std::swap(keyText->color, cap->color);
}

void ButtonPrompt::Show(bool hasGlyph, bool hasKey)
{
    if (glyph) {
        // The prompt's own object must stay active, so there only the picture is hidden.
        if (&glyph->gameObject() == &gameObject())
            glyph->SetEnabled(hasGlyph);
        else
            glyph->gameObject().SetActive(hasGlyph);
    }
    if (key)
        key->SetActive(hasKey);
}

bool ButtonPrompt::UsesPad(InputPlayer* inputPlayer)
{
    // The first player may have both a pad and the keyboard. Then the device that was used last counts.
    const InputKind used = World::Current().Get<InputMapping>().lastUsed;
    const bool isAtKeys = inputPlayer && inputPlayer->id == 0 && inputPlayer->hasKeyboard &&
                          (used == InputKind::Keys || used == InputKind::Mouse);
    return !isAtKeys && GameManager::Exists() &&
           GameManager::Instance().DoesPlayerHaveValidJoystick(inputPlayer);
}

void ButtonPrompt::Init(InputPlayer* inputPlayer, std::string_view ofAction)
{
    if (!inputPlayer)
        return;
    InputMapping& input = World::Current().Get<InputMapping>();
    const std::string_view asked = ofAction.empty() ? std::string_view(action) : ofAction;
    // Touch needs no prompt, and in menus neither does the mouse. To fight, players with a mouse press keys.
    const bool isPointing =
        inputPlayer->id == 0 && (input.lastUsed == InputKind::Fingers ||
                                 (input.lastUsed == InputKind::Mouse && asked.starts_with("UI")));
    if (isPointing)
        return Show(false, false);

    const int number = input.ActionNumber(asked);
    if (UsesPad(inputPlayer)) {
        Show(true, false);
        const Pad& pad = *input.FindPad(inputPlayer->pads.front());
        std::optional<PadButton> button = input.ButtonFor(pad, number, axisContribution);
        if (!button) {
            Log::Error("{0} not recognised", pad.name);
            return;
        }
        const ControllerGlyphs* glyphs = ControllerGlyphs::Find();
        std::string sprite;
        if (glyphs && glyphs->ContainsJoystick(pad.guid)) {
            sprite = glyphs->GetGlyphForJoystick(pad.guid, *button);
        } else {
            Log::Info("Joystick hardware ID not found for {0} with guid {1}", pad.name, pad.guid);
            sprite = glyphs ? glyphs->GetGlyphForTemplate(*button) : std::string();
        }
        if (sprite.empty())
            Log::Error("Glyph not found for {0}", pad.name);
        else if (glyph)
            glyph->sprite = sprite;
        return;
    }

    Show(false, true);
    if (!keyText)
        return;
    for (const KeyboardMap& map : inputPlayer->keyboardMaps) {
        for (const KeyElement& element : map.elements) {
            if (!inputPlayer->Uses(map) || !element.isEnabled || element.action != number ||
                element.sign * axisContribution < 0)
                continue;
            std::string name = ControllerGlyphs::GetKeyboardKeyName(element.code);
            std::transform(name.begin(), name.end(), name.begin(),
                           [](char c) { return c >= 'a' && c <= 'z' ? char(c - 32) : c; });
            keyText->text = name;
            if (element.code != Key::None) // otherwise look for another key
                return;
        }
    }
    if (axisContribution != 0)
        keyText->text.clear();
}

void ButtonPromptHold::OnCreated()
{
    if (GameObject* child = gameObject().Find("Fill"))
        fill = child->Get<Image>();
}

void ButtonPromptHold::Highlight()
{
    if (Animator* anim = Get<Animator>())
        anim->SetTrigger("Highlighted");
}

void ButtonPromptHold::Init(bool isController)
{
    if (Image* border = Get<Image>()) {
        border->sprite = isController ? borderButton : borderKey;
        border->color = isController ? colorButton : colorKey;
    }
    if (fill)
        fill->sprite = isController ? fillButton : fillKey;
}

void ButtonPromptHold::SetFill(float fillAmt)
{
    if (fillAmt > 0.0f && targetFill == 0.0f)
        Highlight();
    targetFill = fillAmt;
}

void ButtonPromptHold::OnLateFrame()
{
    if (fill)
        fill->fillAmount = glm::mix(fill->fillAmount, targetFill, Clock::Step * 15.0f);
}

#include "ui/widgets/UIFillButton.h"

#include "arena/AudioManager.h"
#include "engine/animation/Tween.h"
#include "engine/render/Particles.h"
#include "ui/widgets/ButtonPrompt.h"

COMPONENT(UIFillButton)

void UIFillButton::InitButtonPrompt(InputPlayer* player, std::string_view action)
{
    if (!buttonPrompt)
        return;
    buttonPrompt->Init(player, action);
    bool isPad = ButtonPrompt::UsesPad(player);
    for (Image* image : {fillButton.Get(), borderButton.Get()})
        if (image)
            image->gameObject().SetActive(isPad);
    for (Image* image : {fillKey.Get(), borderKey.Get()}) {
        if (!image)
            continue;
        image->gameObject().SetActive(!isPad);
        image->color = emptyColor;
    }
}

void UIFillButton::OnDisabled()
{
    AudioManager::StopLooping(charge, true);
    prevAmt = 0.0f;
}

void UIFillButton::SetFill(float amt)
{
    if (amt > 0.0f && prevAmt == 0.0f) {
        charge = AudioManager::PlayLooping("event:/ui/charge_up", nullptr);
        Tween::CompleteAll(gameObject());
        gameObject().SetLocalScale(initScale);
        Tween::PunchScale(gameObject(), initScale * -0.05f, 0.2f, 2, 0.0f).InRealTime();
    }
    AudioManager::SetEventInstanceParameter(charge, "retrieveCharge", amt);
    if (amt <= 0.0f || amt >= 1.0f)
        AudioManager::StopLooping(charge, true);

    for (Image* image : {fillButton.Get(), fillKey.Get()}) {
        if (!image)
            continue;
        image->fillAmount = amt;
        image->color = Lerp(emptyColor, fillColor, amt);
    }
    for (Image* image : {borderButton.Get(), borderKey.Get()})
        if (image)
            image->color = amt <= 0.0f ? emptyColor : fillColor;
    prevAmt = amt;
}

void UIFillButton::Flash()
{
    auto flash = [this](Image& image) {
        Tween::CompleteAll(image);
        Tween::Colour(image, flashColor, image.color, 0.25f, [&image](Color colour) { image.color = colour; })
            .With(Ease::InQuad)
            .InRealTime();
    };
    for (auto [fill, border] :
         {std::pair{fillButton.Get(), borderButton.Get()}, {fillKey.Get(), borderKey.Get()}}) {
        if (!fill || !border)
            continue;
        flash(*fill);
        flash(*border);
        GameObject& object = fill->gameObject();
        Tween::CompleteAll(object);
        object.SetLocalScale(Vec3(1.0f));
        Tween::PunchScale(object, Vec3(0.2f), 0.25f, 2, 0.0f).InRealTime();
    }
    if (fillPFX)
        fillPFX->Play();
    AudioManager::PlayOneShot(onFlashSFX);
}

#include "ui/widgets/UIDotNavigation.h"

#include "engine/animation/Tween.h"

COMPONENT(UIDotNavigation)

namespace {

constexpr int Middle = 3;

void SetAlpha(Image& image, float alpha)
{
    image.color.a = alpha;
}

void Fade(Image& image, float alpha, float seconds)
{
    Tween::Float(image, image.color.a, alpha, seconds, [&image](float a) { image.color.a = a; })
        .With(Ease::OutSine)
        .InRealTime();
}

} // namespace

void UIDotNavigation::OnStart()
{
    if (cross)
        SetAlpha(*cross, 0.0f);
}

float UIDotNavigation::AlphaAt(int place) const
{
    int choice = index + place;
    // The current choice always has a dot. For a hat from the shop its index can be past the last one.
    if (place != 0 && (choice < 0 || choice >= numDots))
        return 0.0f;
    constexpr float Alphas[] = {1.0f, halfAlpha, quarterAlpha, 0.0f};
    return Alphas[std::min(std::abs(place), 3)];
}

void UIDotNavigation::InitDots()
{
    for (int i = 0; i < int(dots.size()); ++i) {
        Image* image = dots[size_t(i)];
        if (!image)
            continue;
        image->Rect().position = {float(i - Middle) * dotMargin, 0.0f};
        SetAlpha(*image, AlphaAt(i - Middle));
        image->sprite = index + i - Middle == 0 ? empty : dot;
    }
}

void UIDotNavigation::Show(int count, int chosen)
{
    if (gameObject().IsSelfActive() && numDots == count && index == chosen)
        return; // an animation may still be running
    numDots = count;
    index = chosen;
    gameObject().SetActive(true);
    CompleteTweens();
    if (numDots > 1)
        return InitDots();
    for (Image* image : dots)
        if (image)
            SetAlpha(*image, 0.0f);
}

void UIDotNavigation::Hide()
{
    gameObject().SetActive(false);
}

void UIDotNavigation::CompleteTweens()
{
    for (Image* image : dots) {
        if (!image)
            continue;
        Tween::CompleteAll(*image);
        Tween::CompleteAll(image->Rect());
    }
}

void UIDotNavigation::JumpToStart()
{
    JumpToEnd(0);
}

void UIDotNavigation::JumpToEnd(int endIndex)
{
    index = endIndex;
    CompleteTweens();
    InitDots();
}

void UIDotNavigation::MoveLeft()
{
    Slide(-1);
}

void UIDotNavigation::MoveRight()
{
    Slide(1);
}

// Moves the dots against the direction of the choice, each to the place and transparency of its neighbour.
void UIDotNavigation::Slide(int by)
{
    CompleteTweens();
    InitDots();
    index += by;
    for (int i = 0; i < int(dots.size()); ++i) {
        Image* image = dots[size_t(i)];
        int place = i - Middle - by;
        if (!image || std::abs(place) > Middle)
            continue;
        UIRect& rect = image->Rect();
        Tween::Float(rect, rect.position.x, float(place) * dotMargin, moveDur,
                     [&rect](float x) { rect.position.x = x; })
            .With(Ease::OutSine)
            .InRealTime();
        Fade(*image, AlphaAt(place), moveDur);
    }
}

void UIDotNavigation::FlashCross()
{
    if (!cross)
        return;
    Image& image = *cross;
    Tween::CompleteAll(image);
    Tween::Float(image, 0.0f, 1.0f, 0.1f, [&image](float a) { image.color.a = a; })
        .InRealTime()
        .Loops(2, true);
}

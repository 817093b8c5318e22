// Shows one menu, as its template creates it, on a screen of a given shape: for pictures of menus and for
// checks of their layout. The menu's own component is disabled, as it would need a match.
#pragma once

#include "app/MatchRunner.h"
#include "engine/data/Localization.h"
#include "engine/device/Screen.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RowList.h"
#include "ui/framework/UIMenuBase.h"
#include "ui/widgets/ButtonPrompt.h"

// Returns the names of the templates of all menus.
inline std::vector<std::string> AllMenus()
{
    std::vector<std::string> names = Template::AllNames();
    std::erase_if(names, [](const std::string& name) { return !name.starts_with("Menu") || name == "Menu"; });
    return names;
}

class MenuStage {
public:
    struct Shape {
        const char* name;
        Vec2 size;
        float notch; // width on both sides in pixels
    };
    static constexpr Shape shapes[] = {{"4x3", {960.0f, 720.0f}, 0.0f},
                                       {"16x9", {1280.0f, 720.0f}, 0.0f},
                                       {"20x9", {1600.0f, 720.0f}, 108.0f}};

    // The current World must have loaded the game scene.
    explicit MenuStage(const Shape& shape)
    {
        Screen& screen = World::Current().Get<Screen>();
        screen.Resize(shape.size);
        screen.SetInsets({shape.notch, 0.0f, shape.notch, 0.0f});
        for (Canvas* other : World::Current().FindAll<Canvas>())
            other->SetEnabled(false);
        canvas = &GameObject::Create("MenuStage");
        canvas->Add<Canvas>();
        canvas->Add<UIRect>();
    }
    ~MenuStage() { canvas->DestroyNow(); }

    GameObject& Show(std::string_view name, double seconds = 0.5)
    {
        while (canvas->ChildCount() > 0)
            canvas->Child(0).DestroyNow();
        GameObject& menu = Template::Find(name)->MakeInactive(canvas);
        if (auto* own = menu.Get<UIMenuBase>())
            own->SetEnabled(false);
        menu.SetActive(true);
        // Fills all lists, so that full ones are checked.
        for (RowList* list : menu.GetAllInChildren<RowList>())
            if (list->row.Get())
                list->Show(20, [](GameObject&, int) {});
        InputMapping& input = World::Current().Get<InputMapping>();
        input.lastUsed = InputKind::Keys;
        for (ButtonPrompt* prompt : menu.GetAllInChildren<ButtonPrompt>())
            prompt->Init(&input.Players().front());
        World::Current().Run(seconds);
        return menu;
    }

private:
    GameObject* canvas;
};

#include "ui/framework/MenuType.h"

#include "ui/framework/UIMenuBase.h"

std::span<const std::pair<std::string_view, int64_t>> NamesOf(MenuType)
{
#define MENU_NAME(name, number) {#name, number},
    static constexpr std::pair<std::string_view, int64_t> names[] = {MENU_TYPES(MENU_NAME)};
    return names;
}

#include "ui/screens/UIMatchSettingModule.h"

COMPONENT(UIMatchSettingModule)

#include "ui/framework/UIMenuLoading.h"

COMPONENT(UIMenuLoading)

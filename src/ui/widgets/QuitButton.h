// Lets a control close the app from anywhere.
#pragma once

#include "engine/object/Operations.h"

class QuitButton : public Component, public Operable {
public:
    void QuitProgram();

    OPERATIONS(QuitButton, QuitProgram)
};

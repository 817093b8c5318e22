// An operation for controls that closes the app.
#pragma once

#include "engine/object/Operations.h"

class QuitButton : public Component, public Operable {
public:
    void QuitProgram();

    OPERATIONS(QuitButton, QuitProgram)
};

// Shows a picture that was made while the game runs, such as a moment of the match. It fills its rectangle;
// what doesn't fit is cut off evenly.
#pragma once

#include "engine/render/Picture.h"
#include "engine/ui/Graphic.h"

class LivePicture : public Graphic {
public:
    std::shared_ptr<const Picture> picture; // none: nothing is drawn

    FIELDS_AFTER(Graphic, LivePicture)
};

// Shows a picture that is created while the game runs, such as a moment of the match. It fills its rectangle,
// and is cropped evenly if the aspect ratio differs.
#pragma once

#include "engine/render/Picture.h"
#include "engine/ui/Graphic.h"

class LivePicture : public Graphic {
public:
    std::shared_ptr<const Picture> picture; // null: nothing is drawn

    FIELDS_AFTER(Graphic, LivePicture)
};

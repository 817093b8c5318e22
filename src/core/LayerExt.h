// Moves whole trees of objects between layers.
#pragma once

#include "engine/object/GameObject.h"

namespace LayerExt {

void MoveToLayer(GameObject& root, Layer layer);

// Only what stands on `fromLayer`; below an object of another layer nothing is touched.
void MoveFromLayerToLayer(GameObject& root, Layer fromLayer, Layer targetLayer);

} // namespace LayerExt

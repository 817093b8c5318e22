// Moves objects together with their children to another layer.
#pragma once

#include "engine/object/GameObject.h"

namespace LayerExt {

void MoveToLayer(GameObject& root, Layer layer);

// Moves only objects on `fromLayer`. An object on another layer is skipped together with its children.
void MoveFromLayerToLayer(GameObject& root, Layer fromLayer, Layer targetLayer);

} // namespace LayerExt

#include "core/LayerExt.h"

void LayerExt::MoveToLayer(GameObject& root, Layer layer)
{
    root.SetLayer(layer);
    for (int i = 0; i < root.ChildCount(); ++i)
        MoveToLayer(root.Child(i), layer);
}

void LayerExt::MoveFromLayerToLayer(GameObject& root, Layer fromLayer, Layer targetLayer)
{
    if (root.GetLayer() != fromLayer)
        return;
    root.SetLayer(targetLayer);
    for (int i = 0; i < root.ChildCount(); ++i)
        MoveFromLayerToLayer(root.Child(i), fromLayer, targetLayer);
}

#include "arena/SmallVisuals.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(Billboard)
COMPONENT(BillboardUI)
COMPONENT(IgnoreParentRotation)
COMPONENT(ScrollingUV)
COMPONENT(TextureTiling)
COMPONENT(ShaderAnimate)
COMPONENT(DustCanvas)

void Billboard::OnLateFrame()
{
    NotBuiltYet();
}

void BillboardUI::OnLateFrame()
{
    NotBuiltYet();
}

void IgnoreParentRotation::OnFrame()
{
    NotBuiltYet();
}

void ScrollingUV::OnCreated()
{
    NotBuiltYet();
}

void ScrollingUV::OnFrame()
{
    NotBuiltYet();
}

void TextureTiling::OnStart()
{
    NotBuiltYet();
}

void TextureTiling::OnFrame()
{
    NotBuiltYet();
}

void ShaderAnimate::OnFrame()
{
    NotBuiltYet();
}

void DustCanvas::OnStart()
{
    NotBuiltYet();
}

void DustCanvas::OnFrame()
{
    NotBuiltYet();
}

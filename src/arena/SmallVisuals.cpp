#include "arena/SmallVisuals.h"

#include "arena/Camera3D.h"
#include "engine/data/Random.h"
#include "engine/render/RenderWorld.h"
#include "engine/ui/Graphic.h"

COMPONENT(Billboard)
COMPONENT(BillboardUI)
COMPONENT(IgnoreParentRotation)
COMPONENT(ScrollingUV)
COMPONENT(TextureTiling)
COMPONENT(ShaderAnimate)
COMPONENT(ShaderToyController)
COMPONENT(ScaleTextWithCamera)
COMPONENT(DustCanvas)

namespace {

const Camera* MatchCamera()
{
    const Camera3D* camera = Camera3D::Find();
    return camera ? camera->gameCamera.Get() : nullptr;
}

} // namespace

void Billboard::OnLateFrame()
{
    if (const Camera* camera = MatchCamera())
        gameObject().SetRotation(LookRotation(camera->Position() - Position()));
}

void BillboardUI::OnLateFrame()
{
    const Camera* camera = MatchCamera();
    if (!camera)
        return;
    if (lookAtCamera)
        gameObject().SetRotation(LookRotation(camera->Position() - Position(), {0.0f, -1.0f, 0.0f}));
    else
        gameObject().SetRotation(LookRotation(camera->Forward()));
}

void IgnoreParentRotation::OnFrame()
{
    gameObject().SetRotation(Quat(1.0f, 0.0f, 0.0f, 0.0f));
}

void ScrollingUV::OnCreated()
{
    rend = Get<Renderer>();
}

void ScrollingUV::OnFrame()
{
    offset += GameClock().delta * scrollSpeed;
    if (rend)
        rend->SetVector("_MainTex_ST", {1.0f, 1.0f, offset.x, offset.y});
}

void TextureTiling::OnStart()
{
    UpdateTiling();
}

void TextureTiling::OnFrame()
{
    if (gameObject().Scale() != prevScale || std::abs(textureToMeshZ - prevTextureToMeshZ) > 1e-5f)
        UpdateTiling();
}

void TextureTiling::UpdateTiling()
{
    prevScale = gameObject().Scale();
    prevTextureToMeshZ = textureToMeshZ;
    if (Renderer* rend = Get<Renderer>())
        rend->SetVector("_MainTex_ST",
                        {prevScale.x * 10.0f / (textureToMeshZ * textureSize.x / textureSize.y),
                         prevScale.z * 10.0f / textureToMeshZ, 0.0f, 0.0f});
}

void ShaderAnimate::OnFrame()
{
    timer = std::fmod(timer + speed * GameClock().realDelta, maxValue);
    if (Graphic* image = Get<Graphic>())
        image->SetFloat("_SetTimer", timer);
}

void ShaderToyController::OnEnabled()
{
    World::Current().Get<RenderWorld>().filter = shaderToy;
}

void ShaderToyController::OnDisabled()
{
    World::Current().Get<RenderWorld>().filter.clear();
}

float ScaleForCameraZoom()
{
    const Camera3D* camera = Camera3D::Find();
    return camera ? camera->currentZoom / camera->maximumZoom * 1.25f + 0.66f : 1.0f;
}

void ScaleTextWithCamera::Scale()
{
    gameObject().SetLocalScale(gameObject().LocalScale() * ScaleForCameraZoom());
}

void DustCanvas::OnStart()
{
    if (shakeRoot)
        anchor = shakeRoot->LocalPosition();
    for (size_t i = 0; i < dustFrames.size(); ++i)
        if (dustFrames[i])
            dustFrames[i]->SetActive(i == 0);
}

void DustCanvas::OnFrame()
{
    double now = GameClock().real;
    if (dustFrames.empty() || now - lastFrameTimestamp <= timeBetweenFrames)
        return;
    lastFrameTimestamp = now;
    auto show = [this](bool on) {
        if (GameObject* frame = dustFrames[size_t(currentFrameIndex)])
            frame->SetActive(on);
    };
    show(false);
    currentFrameIndex = (currentFrameIndex + 1) % int(dustFrames.size());
    show(true);
    if (shakeRoot)
        shakeRoot->SetLocalPosition(anchor + ToVec3(Random::Effects().InCircle() * 100.0f));
}

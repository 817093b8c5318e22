#include "arena/GIFRecorder.h"

#include "engine/data/NotBuiltYet.h"

COMPONENT(GIFRecorder)

void GIFRecorder::StartRecording()
{
    NotBuiltYet();
}
void GIFRecorder::PauseRecording()
{
    NotBuiltYet();
}
void GIFRecorder::UnPauseRecording()
{
    NotBuiltYet();
}
void GIFRecorder::SaveRecordingToDisk()
{
    NotBuiltYet();
}

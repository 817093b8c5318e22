// Clips are sent to and from the server in pieces. Each piece waits for the answer to the one before it, so
// that clips don't delay the packets of a match.
#include "engine/data/StoredFiles.h"
#include "online/LoginHelper.h"
#include "online/ServerConnection.h"
#include "protocol/messages/VoiceMessages.h"
#include "services/voice/VoiceDevice.h"
#include "services/voice/VoiceEngine.h"
#include "services/voice/VoiceInput.h"
#include "services/voice/VoiceOutput.h"

#include <fstream>

namespace {
constexpr size_t PieceSize = 2048;

// Doesn't wait for the disk, because the file is soon deleted.
bool WriteFile(const std::string& path, const std::string& bytes)
{
    std::ofstream file(path, std::ios::binary);
    file << bytes;
    file.close();
    return bool(file);
}
} // namespace

void VoiceEngine::End(Job job, bool isDone)
{
    pendingCallbacks.push_back([job = std::move(job), isDone] {
        if (job.done)
            job.done(isDone, job.path, job.fileId);
    });
}

bool VoiceEngine::StartRecording(const std::string& path, ClipDone done)
{
    if (recording || !microphone || !microphone->IsAvailable())
        return false;
    recording = Job{path, "", std::move(done)};
    input->Record();
    SwitchDevices();
    return true;
}

void VoiceEngine::StopRecording()
{
    if (!recording)
        return;
    const std::optional<VoiceClip> clip = input->TakeClip();
    const bool isWritten = clip && WriteFile(recording->path, clip->bytes);
    End(*std::exchange(recording, {}), isWritten);
    SwitchDevices();
}

void VoiceEngine::Play(const std::string& path, ClipDone done)
{
    StopPlaying();
    Job job{path, "", std::move(done)};
    VoiceClip clip(StoredFiles::Read(path).value_or(""));
    if (!clip.HasSignature() || !isSpeakerOn || !speaker || !speaker->IsAvailable())
        return End(std::move(job), false);
    playing = std::move(job);
    output->Play(std::move(clip));
    SwitchDevices();
}

void VoiceEngine::StopPlaying()
{
    output->StopPlaying();
    if (playing)
        End(*std::exchange(playing, {}), false);
    SwitchDevices();
}

void VoiceEngine::UpdateClips()
{
    if (recording && (input->IsClipFull() || microphone->HasFailed()))
        StopRecording();
    if (playing && speaker->HasFailed())
        StopPlaying();
    if (playing && !output->IsPlaying()) {
        End(*std::exchange(playing, {}), true);
        SwitchDevices();
    }
}

void VoiceEngine::Upload(const std::string& path, ClipDone done)
{
    auto job = std::make_shared<Job>(Job{path, "", std::move(done)});
    job->bytes = StoredFiles::Read(path).value_or("");
    SendPiece(job);
}

void VoiceEngine::SendPiece(const std::shared_ptr<Job>& job)
{
    if (job->bytes.empty() || !LoginHelper::gate)
        return End(*job, false);
    C2G_PutVoiceClip_Req piece{{}, job->fileId, job->bytes.substr(job->sent, PieceSize)};
    job->sent += piece.Sound.size();
    piece.IsLast = job->sent == job->bytes.size();
    LoginHelper::gate->Call<G2C_PutVoiceClip_Ack>(
        piece, [self = Ref<VoiceEngine>(this), job](const G2C_PutVoiceClip_Ack* reply) {
            if (!self)
                return;
            const bool isTaken = reply && reply->Result >= 0;
            if (isTaken)
                job->fileId = reply->FileId;
            if (isTaken && job->sent < job->bytes.size())
                self->SendPiece(job);
            else
                self->End(*job, isTaken);
        });
}

void VoiceEngine::Download(const std::string& fileId, const std::string& path, ClipDone done)
{
    FetchPiece(std::make_shared<Job>(Job{path, fileId, std::move(done)}));
}

void VoiceEngine::FetchPiece(const std::shared_ptr<Job>& job)
{
    if (!LoginHelper::gate)
        return End(*job, false);
    LoginHelper::gate->Call<G2C_GetVoiceClip_Ack>(
        C2G_GetVoiceClip_Req{{}, job->fileId, int(job->bytes.size())},
        [self = Ref<VoiceEngine>(this), job](const G2C_GetVoiceClip_Ack* reply) {
            if (!self)
                return;
            if (!reply || reply->Result < 0)
                return self->End(*job, false);
            job->bytes += reply->Sound;
            if (reply->IsLast || reply->Sound.empty())
                self->End(*job, WriteFile(job->path, job->bytes));
            else
                self->FetchPiece(job);
        });
}

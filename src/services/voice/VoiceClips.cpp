#include "services/voice/VoiceClips.h"

#include "engine/data/StoredFiles.h"

VoiceClipOperation::VoiceClipOperation(VoiceSdk& voiceSdk, VoiceSdk::ClipEvent& done, Handler handler)
    : sdk(voiceSdk), mHandler(std::move(handler))
{
    done.Add(*this, [this](int code, const std::string& path, const std::string& fileId) {
        if (path == file)
            Finish(code, path, fileId);
    });
}

void VoiceClipOperation::Finish(int code, const std::string& path, const std::string& fileId)
{
    if (const Handler handler = std::exchange(mHandler, {}))
        handler(code, path, fileId); // may destroy this operation
}

AudioRecordDelegateImpl::AudioRecordDelegateImpl(VoiceSdk& voiceSdk, Handler handler)
    : VoiceClipOperation(voiceSdk, voiceSdk.recorded, std::move(handler))
{}

void AudioRecordDelegateImpl::start()
{
    file = (StoredFiles::Folder() / fmt::format("{}.silk", sUid++)).string();
    if (sdk.StartRecording(file) != 0)
        Finish(-1, "", "");
}

FileUploadDelegateImpl::FileUploadDelegateImpl(VoiceSdk& voiceSdk, Handler handler)
    : VoiceClipOperation(voiceSdk, voiceSdk.uploaded, std::move(handler))
{}

void FileUploadDelegateImpl::start(const std::string& path)
{
    sdk.Upload(file = path);
}

FileDownloadDelegateImpl::FileDownloadDelegateImpl(VoiceSdk& voiceSdk, Handler handler)
    : VoiceClipOperation(voiceSdk, voiceSdk.downloaded, std::move(handler))
{}

void FileDownloadDelegateImpl::start(const std::string& fileId, const std::string& path)
{
    sdk.Download(fileId, file = path);
}

AudioPlayDelegateImpl::AudioPlayDelegateImpl(VoiceSdk& voiceSdk, Handler handler)
    : VoiceClipOperation(voiceSdk, voiceSdk.played, std::move(handler))
{}

void AudioPlayDelegateImpl::start(const std::string& path, int voiceType)
{
    sdk.Play(file = path, voiceType);
}

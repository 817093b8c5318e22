// One operation on a clip of push-to-talk. The SDK tells everybody of every clip that is done: this waits for
// its own, and reports it once. Whoever drops the operation hears nothing more.
#pragma once

#include "services/voice/VoiceSdk.h"

class VoiceClipOperation : public Living {
public:
    using Handler = std::function<void(int code, const std::string& path, const std::string& fileId)>;

protected:
    VoiceClipOperation(VoiceSdk& voiceSdk, VoiceSdk::ClipEvent& done, Handler handler);
    void Finish(int code, const std::string& path, const std::string& fileId);

    VoiceSdk& sdk;
    std::string file; // the clip's path

private:
    Handler mHandler;
};

class AudioRecordDelegateImpl : public VoiceClipOperation {
public:
    AudioRecordDelegateImpl(VoiceSdk& voiceSdk, Handler handler);
    void start(); // an SDK that refuses is reported at once, as code -1 without a path

private:
    static inline int sUid = 0;
};

class FileUploadDelegateImpl : public VoiceClipOperation {
public:
    FileUploadDelegateImpl(VoiceSdk& voiceSdk, Handler handler);
    void start(const std::string& path);
};

class FileDownloadDelegateImpl : public VoiceClipOperation {
public:
    FileDownloadDelegateImpl(VoiceSdk& voiceSdk, Handler handler);
    void start(const std::string& fileId, const std::string& path);
};

class AudioPlayDelegateImpl : public VoiceClipOperation {
public:
    AudioPlayDelegateImpl(VoiceSdk& voiceSdk, Handler handler);
    void start(const std::string& path, int voiceType = 0);
};

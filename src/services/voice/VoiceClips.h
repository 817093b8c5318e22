// One operation on a push-to-talk clip. The SDK reports every finished clip to all listeners. The operation
// waits for its own clip, and then calls the handler once. If the operation is destroyed before, the handler
// isn't called.
#pragma once

#include "services/voice/VoiceSdk.h"

class VoiceClipOperation : public RefTarget {
public:
    using Handler = std::function<void(int code, const std::string& path, const std::string& fileId)>;

protected:
    VoiceClipOperation(VoiceSdk& voiceSdk, VoiceSdk::ClipEvent& done, Handler handler);
    void Finish(int code, const std::string& path, const std::string& fileId);

    VoiceSdk& sdk;
    std::string file; // path of the clip

private:
    Handler mHandler;
};

class AudioRecordDelegateImpl : public VoiceClipOperation {
public:
    AudioRecordDelegateImpl(VoiceSdk& voiceSdk, Handler handler);
    void start(); // if the SDK refuses, the handler gets -1 and an empty path at once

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

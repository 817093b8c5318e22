// The voice room that the player is in: his party's, or that of his side in a match. There is one at a time.
//
//     auto& room = GameObject::Create("VoiceChatController").Add<VoiceChatController>();
//     room.InitRoom(leader, me);   // it is entered in the next frame
//     ...
//     room.gameObject().Destroy(); // leaves it
//
// A new one leaves the old one's room before it enters its own.
#pragma once

#include "engine/object/Component.h"

class VoiceChatController : public Component {
public:
    static inline Ref<VoiceChatController> ins; // the newest
    // The user's switches. They are stored and outlive every room.
    static inline bool enableMicrophone = true;
    static inline bool enableSpeaker = true;
    static void LoadSwitches();

    void OnCreated() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDestroyed() override;

    void InitRoom(std::string room, std::string user);
    static void EnableMic(bool isEnabled);
    static void EnableSpeaker(bool isEnabled);

private:
    void TryEnter();
    void Leave();

    std::string roomId, userId;
    bool hasEntered = false;
};

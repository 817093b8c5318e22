// Starts every login: the first when the splash asks for it, later ones when somebody sets
// ServerConfig::mReConnect. What went wrong the player is told once; while the server stays away, the game
// knocks again every few seconds and leaves him alone, so that he can play without it.
#pragma once

#include "engine/object/Component.h"
#include "online/LoginHelper.h"

class SceneGameLogin : public Component {
public:
    static inline Ref<SceneGameLogin> ins;

    // The callback runs once, after the first successful login, before the server's first push is told.
    void startLogin(std::function<void()> whenLoggedIn);

    void OnCreated() override;
    void OnStart() override;
    void OnFrame() override;

    void LoginOK(LoginResult result, LoginType type, int code);

    static constexpr float triesAgain = 5.0f;   // seconds after a failed login
    static constexpr float longestWait = 10.0f; // ... from the login to the first profile

private:
    void BeginLogin(LoginType type);
    void SendLocation();
    void TellFailure(LoginType type, int code);
    Sequence ExpectProfile();

    bool isStartLogin = false; // asked for
    std::function<void()> callback;
    bool isSendGps = false;
    int failures = 0;     // since the last success
    double nextTry = 0.0; // in real time
};

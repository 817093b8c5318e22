// Starts every login: the first after startLogin, later ones when ServerConfig::mReConnect is set. The player
// is told once if it fails. From then on it is tried again every few seconds in the background, so that they
// can go on in local play.
#pragma once

#include "engine/object/Component.h"
#include "online/LoginHelper.h"

class SceneGameLogin : public Component {
public:
    static inline Ref<SceneGameLogin> ins;

    // Requests the first login. The callback runs once, after the first successful login, and before any
    // message from the server is delivered.
    void startLogin(std::function<void()> onLoggedIn);

    void OnCreated() override;
    void OnStart() override;
    void OnFrame() override;

    void LoginOK(LoginResult result, LoginType type, int code);

    static constexpr float retryDelay = 5.0f;      // seconds from a failed login to the next
    static constexpr float profileTimeout = 10.0f; // seconds from the login to the first profile

private:
    void BeginLogin(LoginType type);
    void SendLocation();
    void HandleFailure(LoginType type, int code);
    Sequence WaitForProfile();

    bool isStartLogin = false; // startLogin was called
    std::function<void()> callback;
    bool isSendGps = false;
    int failures = 0;         // since the last success
    double nextAttempt = 0.0; // in real time
};

// The networking layer: polls all connections, and fetches the address of the login server. It is created on
// first use and lives as long as its world.
#pragma once

#include "engine/object/Singleton.h"
#include "protocol/Network.h"

// The first document that the client fetches from the resource server.
struct ClientStaticConfig {
    static ClientStaticConfig Instance;

    std::string GameServerAdress; // address of the login server: "127.0.0.1:7401"

    FIELDS(ClientStaticConfig, GameServerAdress)
};

// URLs of the two configuration documents that are fetched at start.
struct GlobalDefine {
    static std::string GetClientStaticConfigUrl();
    static std::string GetClientDynamicConfigUrl();
};

class Init : public SingletonBehavior<Init> {
public:
    void OnCreated() override;
    void OnDestroyed() override;

    Network network;

    static inline bool m_init = false; // the login server's address is known

    // Waits before the next attempt to fetch a document: only briefly after the first failures, because a
    // server that was started together with the game will soon be ready. Doesn't return during a round, where
    // a download would cost frame time.
    static Sequence WaitBeforeRetry(int failures);

private:
    Sequence FetchStaticConfig();
};

// The networking layer: it moves the bytes of all connections and knows where the login server is. It makes
// itself when somebody first needs it and lasts as long as its world.
#pragma once

#include "engine/object/Singleton.h"
#include "protocol/Network.h"

// What the resource server says before anything else.
struct ClientStaticConfig {
    static ClientStaticConfig Instance;

    std::string GameServerAdress; // of the login server: "127.0.0.1:7401"

    FIELDS(ClientStaticConfig, GameServerAdress)
};

// The addresses of the two documents with which every run begins.
struct GlobalDefine {
    static std::string GetClientStaticConfigUrl();
    static std::string GetClientDynamicConfigUrl();
};

class Init : public SingletonBehavior<Init> {
public:
    void OnCreated() override;
    void OnDestroyed() override;

    Network network;

    static inline bool m_init = false; // a login may begin

    // Until the next try to fetch a document. A server that was started together with the game is soon there.
    // No try begins in a fight: it would cost it frames, and nobody there has a use for the answer.
    static Sequence WaitAfter(int failures);

private:
    Sequence FetchStaticConfig();
};

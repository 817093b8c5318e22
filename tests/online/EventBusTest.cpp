#include "engine/data/Log.h"
#include "online/ClientMsgListener.h"
#include "online/MsgListener.h"
#include "protocol/messages/MessageKind.h"
#include "protocol/messages/PlayMessages.h"

#include <gtest/gtest.h>

namespace {

std::string heard;

// Records the messages that it receives, and then calls a function of the test.
class Listener : public RefTarget {
public:
    explicit Listener(std::string is) : name(std::move(is)) {}

    void OnKill(const MP2C_Actor_Kill& kill)
    {
        heard += name + std::to_string(kill.Killed) + " ";
        if (then)
            then();
    }
    void OnSomething() { heard += name + " "; }
    void OnName(const std::string& newName) { heard += name + newName + " "; }
    void OnHead(int) {}

    void Listen() { MsgListener::AddListener(kills, this, &Listener::OnKill); }
    bool Leave() { return MsgListener::RemoveListener(kills, this, &Listener::OnKill); }

    static constexpr ListenerType kills = ListenerType::MP2C_Actor_Kill;
    std::string name;
    std::function<void()> then;
};

void SendKill(int64_t killed)
{
    MP2C_Actor_Kill kill;
    kill.Killed = killed;
    MsgListener::SendMessage(Listener::kills, kill);
}

std::string Kill(int64_t killed)
{
    heard.clear();
    SendKill(killed);
    return heard;
}

struct EventBusTest : testing::Test {
    EventBusTest() { a.Listen(), b.Listen(), c.Listen(); }

    Log::Capture log;
    Listener a{"a"}, b{"b"}, c{"c"};
};

} // namespace

TEST_F(EventBusTest, ListenersAddedTwiceAreCalledTwice)
{
    a.Listen();
    EXPECT_EQ(Kill(1), "a1 b1 c1 a1 ");
    a.Leave(); // removes what was added last
    EXPECT_EQ(Kill(2), "a2 b2 c2 ");
    Listener never("x");
    EXPECT_TRUE(never.Leave());
    EXPECT_EQ(Kill(3), "a3 b3 c3 ");
}

TEST_F(EventBusTest, ChangesMadeByACallbackTakeEffectWithTheNextEvent)
{
    Listener late("late");
    a.then = [&] {
        a.then = nullptr;
        b.Leave();
        late.Listen();
    };
    EXPECT_EQ(Kill(1), "a1 b1 c1 ");
    EXPECT_EQ(Kill(2), "a2 c2 late2 ");
}

TEST_F(EventBusTest, CallbacksMayDestroyListenersAndThemselves)
{
    auto victim = std::make_unique<Listener>("victim"), bomber = std::make_unique<Listener>("bomber");
    bomber->Listen();
    victim->Listen();
    bomber->then = [&] {
        victim.reset();
        bomber.reset();
    };
    EXPECT_EQ(Kill(1), "a1 b1 c1 bomber1 ");
    EXPECT_EQ(Kill(2), "a2 b2 c2 ");
}

TEST_F(EventBusTest, StopListeningRemovesAListenerFromAllBuses)
{
    ClientMsgListener::AddListener(ClientListenerType::ChangeName, &b, &Listener::OnName);
    b.Listen();
    // `a` removes `b` during a delivery, which still reaches `b`. In the next delivery it does so again,
    // without effect.
    a.then = [&] { StopListening(b); };
    EXPECT_EQ(Kill(1), "a1 b1 c1 b1 ");
    EXPECT_EQ(Kill(2), "a2 c2 ");
    ClientMsgListener::SendMessage(ClientListenerType::ChangeName, std::string("!"));
    EXPECT_EQ(heard, "a2 c2 ");
    b.Listen();
    a.then = nullptr;
    EXPECT_EQ(Kill(3), "a3 c3 b3 ");
}

TEST_F(EventBusTest, CallbacksMaySendOnTheSameBus)
{
    b.then = [&] {
        b.then = nullptr;
        SendKill(2);
    };
    EXPECT_EQ(Kill(1), "a1 b1 a2 b2 c2 c1 ");
}

TEST_F(EventBusTest, OneTimeListenersAreCalledOnceEvenByNestedMessages)
{
    MsgListener::AddListenerOnce(Listener::kills, &c, &Listener::OnSomething);
    a.then = [&] {
        a.then = nullptr;
        SendKill(2);
    };
    EXPECT_EQ(Kill(1), "a1 a2 b2 c2 c b1 c1 ");
    EXPECT_EQ(Kill(3), "a3 b3 c3 ");
}

TEST_F(EventBusTest, ExceptionInAListenerDoesNotAffectTheOthers)
{
    a.then = [] { throw std::runtime_error("broken"); };
    EXPECT_EQ(Kill(1), "a1 b1 c1 ");
    EXPECT_TRUE(log.Contains("broken"));
}

TEST_F(EventBusTest, InvalidCallsAreLoggedAndChangeNothing)
{
    EXPECT_FALSE(MsgListener::RemoveListener(ListenerType::None, &a, &Listener::OnSomething));
    EXPECT_TRUE(log.Contains("移除监听错误：None没有时间码"));

    const auto key = ClientListenerType::ChangeName;
    ClientMsgListener::AddListener(key, &a, &Listener::OnName);
    EXPECT_FALSE(ClientMsgListener::AddListener(key, &b, &Listener::OnHead));
    EXPECT_TRUE(log.Contains("尝试为事件ChangeName添加不同类型的委托"));
    EXPECT_FALSE(ClientMsgListener::RemoveListener(key, &b, &Listener::OnHead));
    EXPECT_TRUE(log.Contains("移除监听错误：尝试为事件ChangeName移除不同的类型的委托"));

    heard.clear();
    ClientMsgListener::SendMessage(key, 3); // its listeners expect a string
    ClientMsgListener::SendMessage(key, std::string("!"));
    EXPECT_EQ(heard, "a! ");
}

TEST_F(EventBusTest, EachListenerTypeHasAMessageOfTheSameName)
{
    const auto& kinds = MessageKind::All();
    for (auto& [name, number] : NamesOf(ListenerType()))
        EXPECT_TRUE(ListenerType(number) <= ListenerType::NetDisconnect ||
                    std::any_of(kinds.begin(), kinds.end(), [&](auto* kind) { return kind->name == name; }))
            << "no message has the name of the listener " << name;
}

TEST_F(EventBusTest, NetDisconnectIsSentWithoutData)
{
    MsgListener::AddListener(ListenerType::NetDisconnect, &a, &Listener::OnSomething);
    heard.clear();
    MsgListener::SendMessage(ListenerType::NetDisconnect);
    EXPECT_EQ(heard, "a ");
}

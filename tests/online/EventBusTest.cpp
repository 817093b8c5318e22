#include "engine/data/Log.h"
#include "online/ClientMsgListener.h"
#include "online/MsgListener.h"
#include "protocol/messages/MessageKind.h"
#include "protocol/messages/PlayMessages.h"

#include <gtest/gtest.h>

namespace {

std::string heard;

// Records the messages that it receives, and then calls a function of the test.
class Ear : public Living {
public:
    explicit Ear(std::string is) : name(std::move(is)) {}

    void OnKill(const MP2C_Actor_Kill& kill)
    {
        heard += name + std::to_string(kill.Killed) + " ";
        if (then)
            then();
    }
    void OnSomething() { heard += name + " "; }
    void OnName(const std::string& newName) { heard += name + newName + " "; }
    void OnHead(int) {}

    void Listen() { MsgListener::AddListener(kills, this, &Ear::OnKill); }
    bool Leave() { return MsgListener::RemoveListener(kills, this, &Ear::OnKill); }

    static constexpr ListenerType kills = ListenerType::MP2C_Actor_Kill;
    std::string name;
    std::function<void()> then;
};

void SendKill(int64_t killed)
{
    MP2C_Actor_Kill kill;
    kill.Killed = killed;
    MsgListener::SendMessage(Ear::kills, kill);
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
    Ear a{"a"}, b{"b"}, c{"c"};
};

} // namespace

TEST_F(EventBusTest, WhatIsAddedTwiceIsToldTwice)
{
    a.Listen();
    EXPECT_EQ(Kill(1), "a1 b1 c1 a1 ");
    a.Leave(); // removes what was added last
    EXPECT_EQ(Kill(2), "a2 b2 c2 ");
    Ear never("x");
    EXPECT_TRUE(never.Leave());
    EXPECT_EQ(Kill(3), "a3 b3 c3 ");
}

TEST_F(EventBusTest, ChangesMadeByACallbackCountFromTheNextDelivery)
{
    Ear late("late");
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
    auto victim = std::make_unique<Ear>("victim"), bomber = std::make_unique<Ear>("bomber");
    bomber->Listen();
    victim->Listen();
    bomber->then = [&] {
        victim.reset();
        bomber.reset();
    };
    EXPECT_EQ(Kill(1), "a1 b1 c1 bomber1 ");
    EXPECT_EQ(Kill(2), "a2 b2 c2 ");
}

TEST_F(EventBusTest, WhoStopsListeningHearsNothingMoreFromAnyBus)
{
    ClientMsgListener::AddListener(ClientListenerType::ChangeName, &b, &Ear::OnName);
    b.Listen();
    // Also during a delivery, which is still completed, and a second time without effect.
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

TEST_F(EventBusTest, OnceMeansOnceEvenWhenItIsSentAgainMeanwhile)
{
    MsgListener::AddListenerOnce(Ear::kills, &c, &Ear::OnSomething);
    a.then = [&] {
        a.then = nullptr;
        SendKill(2);
    };
    EXPECT_EQ(Kill(1), "a1 a2 b2 c2 c b1 c1 ");
    EXPECT_EQ(Kill(3), "a3 b3 c3 ");
}

TEST_F(EventBusTest, AFailingListenerStarvesNobody)
{
    a.then = [] { throw std::runtime_error("broken"); };
    EXPECT_EQ(Kill(1), "a1 b1 c1 ");
    EXPECT_TRUE(log.Contains("broken"));
}

TEST_F(EventBusTest, RefusalsChangeNothingAndSayWhy)
{
    EXPECT_FALSE(MsgListener::RemoveListener(ListenerType::None, &a, &Ear::OnSomething));
    EXPECT_TRUE(log.Contains("移除监听错误：None没有时间码"));

    const auto key = ClientListenerType::ChangeName;
    ClientMsgListener::AddListener(key, &a, &Ear::OnName);
    EXPECT_FALSE(ClientMsgListener::AddListener(key, &b, &Ear::OnHead));
    EXPECT_TRUE(log.Contains("尝试为事件ChangeName添加不同类型的委托"));
    EXPECT_FALSE(ClientMsgListener::RemoveListener(key, &b, &Ear::OnHead));
    EXPECT_TRUE(log.Contains("移除监听错误：尝试为事件ChangeName移除不同的类型的委托"));

    heard.clear();
    ClientMsgListener::SendMessage(key, 3); // its listeners expect a string
    ClientMsgListener::SendMessage(key, std::string("!"));
    EXPECT_EQ(heard, "a! ");
}

TEST_F(EventBusTest, EveryMessageThatSomebodyListensToIsSent)
{
    const auto& kinds = MessageKind::All();
    for (auto& [name, number] : NamesOf(ListenerType()))
        EXPECT_TRUE(ListenerType(number) <= ListenerType::NetDisconnect ||
                    std::any_of(kinds.begin(), kinds.end(), [&](auto* kind) { return kind->name == name; }))
            << "no message has the name of the listener " << name;
}

TEST_F(EventBusTest, TheLostConnectionTellsNothingElse)
{
    MsgListener::AddListener(ListenerType::NetDisconnect, &a, &Ear::OnSomething);
    heard.clear();
    MsgListener::SendMessage(ListenerType::NetDisconnect);
    EXPECT_EQ(heard, "a ");
}

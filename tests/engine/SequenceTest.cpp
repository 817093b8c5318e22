#include "engine/object/World.h"

#include <gtest/gtest.h>

namespace {

class Host : public Component {
public:
    std::vector<std::string> log;

    Sequence Say(std::string first, float seconds, std::string then)
    {
        log.push_back(first);
        co_await Wait(seconds);
        log.push_back(then);
    }

    Sequence Outer()
    {
        log.push_back("outer");
        co_await Say("inner", 0.05f, "inner done");
        log.push_back("outer done");
    }

    Sequence StopsItself()
    {
        Finally cleanUp([this] { log.push_back("clean"); });
        StopAllSequences();
        log.push_back("still here");
        Start(Say("new", 0.0f, "new done"));
        co_await NextFrame();
        log.push_back("never");
    }

    Sequence Cleans()
    {
        Finally cleanUp([this] { log.push_back("clean"); });
        co_await CleansInside();
    }

    Sequence CleansInside()
    {
        Finally cleanUp([this] { log.push_back("inner clean"); });
        co_await Wait(10.0f);
    }

    Sequence Joins(SequenceHandle other)
    {
        co_await other;
        log.push_back("joined");
    }

    Sequence StopsItselfInItsCondition()
    {
        Finally cleanUp([this] { Start(Say("clean", 0.0f, "new done")); });
        std::string words = "checks";
        co_await Until([this, &words] {
            StopAllSequences();
            log.push_back(words);
            return true;
        });
        log.push_back("never");
    }

    Sequence CountsSteps()
    {
        while (true) {
            co_await Steps(1);
            ++steps;
        }
    }
    int steps = 0;

    void OnFrame() override
    {
        if (std::exchange(stopsTime, false))
            World::Current().clock.SetScale(0.0f);
    }
    bool stopsTime = false;
};

using Words = std::vector<std::string>;

struct RunningSequences : testing::Test {
    World world;
    GameObject& object = GameObject::Create("host");
    Host& host = object.Add<Host>();

    void Frames(int count)
    {
        for (int i = 0; i < count; ++i)
            world.Frame(1.0 / 60.0);
    }
};

TEST_F(RunningSequences, StartAtOnceAndResumeTheirCallerInTheFrameOfTheirEnd)
{
    SequenceHandle handle = host.Start(host.Outer());
    EXPECT_EQ(host.log, (Words{"outer", "inner"}));
    Frames(2);
    EXPECT_TRUE(handle.IsRunning());
    Frames(1);
    EXPECT_EQ(host.log, (Words{"outer", "inner", "inner done", "outer done"}));
    EXPECT_FALSE(handle.IsRunning());
    EXPECT_EQ(world.SequenceCount(), 0);
}

TEST_F(RunningSequences, AWaitOfZeroSecondsTakesOneFrame)
{
    host.Start(host.Say("a", 0.0f, "b"));
    EXPECT_EQ(host.log, (Words{"a"}));
    Frames(1);
    EXPECT_EQ(host.log, (Words{"a", "b"}));
}

TEST_F(RunningSequences, ThatStopThemselvesRunOnToTheirNextWait)
{
    host.Start(host.StopsItself());
    EXPECT_EQ(host.log, (Words{"still here", "new", "clean"}));
    Frames(3);
    EXPECT_EQ(host.log, (Words{"still here", "new", "clean", "new done"}));
}

TEST_F(RunningSequences, CanBeStoppedByTheConditionTheyWaitFor)
{
    host.Start(host.StopsItselfInItsCondition());
    Frames(3);
    EXPECT_EQ(host.log, (Words{"checks", "clean", "new done"}));
    host.log.clear();
    host.Start(host.StopsItselfInItsCondition());
    host.DestroyNow(); // its clean-up can't start new sequences any more
    EXPECT_EQ(world.SequenceCount(), 0);
}

TEST_F(RunningSequences, CleanUpInnermostFirstBeforeStopReturns)
{
    SequenceHandle handle = host.Start(host.Cleans());
    handle.Stop();
    EXPECT_EQ(host.log, (Words{"inner clean", "clean"}));
    handle.Stop();
    SequenceHandle().Stop();
}

TEST_F(RunningSequences, StopWhenTheirObjectIsInactiveButNotTheirComponent)
{
    host.Start(host.Say("a", 0.05f, "b"));
    host.SetEnabled(false);
    Frames(4);
    EXPECT_EQ(host.log, (Words{"a", "b"}));

    host.Start(host.Say("c", 0.05f, "d"));
    object.SetActive(false);
    EXPECT_EQ(world.SequenceCount(), 0);
    EXPECT_FALSE(host.Start(host.Say("e", 0.0f, "f")).IsRunning());
    object.SetActive(true);
    Frames(4);
    EXPECT_EQ(host.log, (Words{"a", "b", "c"}));
}

TEST_F(RunningSequences, StopWhenTheSequenceTheyWaitForIsStopped)
{
    SequenceHandle other = host.Start(host.Say("a", 1.0f, "b"));
    SequenceHandle joins = host.Start(host.Joins(other));
    Frames(2);
    other.Stop();
    Frames(2);
    EXPECT_FALSE(joins.IsRunning());
    EXPECT_EQ(host.log, (Words{"a"}));
}

TEST_F(RunningSequences, WaitingForGameTimeOrStepsPauseWithTheGame)
{
    host.Start(host.CountsSteps());
    host.Start(host.Say("a", 0.05f, "b"));
    Frames(1);
    world.clock.SetScale(0.0f);
    Frames(1);
    int before = host.steps;
    Frames(30);
    EXPECT_EQ(host.steps, before);
    EXPECT_EQ(host.log, (Words{"a"}));
    world.clock.SetScale(1.0f);
    Frames(4);
    EXPECT_EQ(host.steps, before + 4);
    EXPECT_EQ(host.log, (Words{"a", "b"}));

    // Time may be stopped in the middle of a frame, even of the one in which a wait would have ended.
    host.log.clear();
    host.Start(host.Say("c", 0.0f, "d"));
    host.stopsTime = true;
    Frames(30);
    EXPECT_EQ(host.log, (Words{"c"}));
    world.clock.SetScale(1.0f);
    Frames(1);
    EXPECT_EQ(host.log, (Words{"c", "d"}));
}

} // namespace

#include "services/BundleManager.h"
#include "engine/data/Digest.h"
#include "engine/data/Library.h"
#include "engine/data/StoredFiles.h"
#include "engine/object/Template.h"
#include "online/ServerConfig.h"
#include "tests/services/FileServer.h"

#include <gmock/gmock.h>
#include <unistd.h>

namespace {

std::string Packed(std::string_view lamp)
{
    return Archive::Pack({{"template", std::string(lamp), Value::Record()}});
}

struct Bundles : testing::Test {
    Bundles()
    {
        CloseArchives();
        BundleManager::packageFolder = StoredFiles::Folder() / "package";
        manager = &GameObject::Create("bundles").Add<BundleManager>();
    }
    ~Bundles()
    {
        BundleManager::packageFolder.clear();
        Library::Remove("server", "Resources");
        CloseArchives();
    }

    static void CloseArchives()
    {
        for (const std::string& name : Archive::OpenNames())
            Archive::Close(name, true);
    }

    void Put(std::string_view name, std::string_view bytes)
    {
        StoredFiles::Write(BundleManager::StreamingAssetsPath() + std::string(name), bytes);
    }

    void ServeFrom(const FileServer& server)
    {
        Library::Add("server", "Resources", Value::Record({{"home", server.base}}));
        ServerConfig::ins.mUseLoadResFromWeb = true;
    }

    // Runs a load to its end and returns its results. Sleeps in between, since downloads need real time.
    std::vector<std::string> Run(Sequence loading)
    {
        SequenceHandle handle = world.Start(std::move(loading));
        for (int i = 0; i < 5000 && handle.IsRunning(); ++i) {
            world.Frame(1.0 / 60.0);
            usleep(200);
        }
        EXPECT_FALSE(handle.IsRunning());
        return std::exchange(results, {});
    }

    WebCallBack Listen()
    {
        return [this](WebResult result, const WebAnswer& answer) {
            if (result == WebResult::PROGRESS)
                sawProgress = std::max(sawProgress, answer.progress);
            else
                results.push_back(result == WebResult::OK ? "OK" : answer.error);
        };
    }

    World world;
    BundleManager* manager;
    std::vector<std::string> results;
    float sawProgress = -1.0f;
    Log::Capture log;
};

using testing::ElementsAre;
using testing::HasSubstr;

TEST_F(Bundles, EachListedArchiveReportsOneResult)
{
    Put("a.bundle", Packed("LampA"));
    Put("b.bundle", Packed("LampB").substr(0, 60));
    Put("d.bundle", "");
    std::string damaged = Packed("LampE");
    damaged[damaged.size() / 3] ^= 0x10;
    Put("e.bundle", damaged);
    Put("md5.txt", "##a.bundle:x#masterbank.bundle:x#b.bundle:x##c.bundle:x:y#d.bundle:x#e.bundle:x#../"
                   "f:x#a.bundle:x#g#");
    EXPECT_THAT(Run(manager->startLoad(Listen())),
                ElementsAre("OK", HasSubstr("b.bundle"), HasSubstr("c.bundle"), HasSubstr("d.bundle"),
                            HasSubstr("e.bundle"), HasSubstr("../f")));
    EXPECT_EQ(manager->needLoadAssetCount, 6);
    EXPECT_FALSE(manager->GetBundleFromName("b.bundle"));
    EXPECT_TRUE(manager->LoadAsset("a.bundle", "LampA"));
    EXPECT_FALSE(manager->LoadAsset("a.bundle", "LampB"));
    EXPECT_TRUE(log.Contains("can not find asset LampB"));

    manager->unLoad("never.bundle", true);
    manager->unLoad("a.bundle", true);
    EXPECT_FALSE(Template::Find("LampA"));
    EXPECT_THAT(Run(manager->loadBundle("a.bundle", Listen())), ElementsAre("OK"));
}

TEST_F(Bundles, AMissingOrEmptyListIsOneError)
{
    EXPECT_THAT(Run(manager->startLoad(Listen())), ElementsAre(HasSubstr("md5.txt")));
    EXPECT_EQ(manager->needLoadAssetCount, 1000);
    Put("md5.txt", "masterbank.bundle:x#");
    EXPECT_THAT(Run(manager->startLoad(Listen())), ElementsAre(HasSubstr("doesn't list any archive")));
    EXPECT_EQ(manager->needLoadAssetCount, 0);
}

TEST_F(Bundles, AssetsAreLoadedFromOpenArchivesOnly)
{
    EXPECT_TRUE(Run(manager->LoadAssetAsync("a.bundle", "LampA", Listen())).empty());
    Archive::Open("a.bundle", {{"template", "LampA", Value::Record()}});
    const Template* loaded = nullptr;
    Run(manager->LoadAssetAsync("a.bundle", "LampA",
                                [&](WebResult, const WebAnswer& answer) { loaded = answer.asset; }));
    EXPECT_EQ(loaded, Template::Find("LampA"));
    EXPECT_THAT(Run(manager->LoadAssetAsync("a.bundle", "LampZ", Listen())), ElementsAre("OK"));
}

TEST_F(Bundles, DownloadedArchivesAreCheckedAndCached)
{
    FileServer server;
    std::string lamp = Packed("LampW");
    server.files["2.23/md5.txt"] =
        fmt::format("w.bundle:{}#bad.bundle:{}#gone.bundle:x", Md5(lamp), Md5("other"));
    server.files["2.23/w.bundle"] = lamp;
    server.files["2.23/bad.bundle"] = Packed("LampBad");
    ServeFrom(server);
    EXPECT_THAT(Run(manager->startLoad(Listen())),
                ElementsAre("OK", HasSubstr("bad.bundle was damaged"), HasSubstr("404")));
    EXPECT_EQ(sawProgress, 1.0f);
    std::filesystem::path cached = StoredFiles::Folder() / "w.bundle";
    EXPECT_EQ(StoredFiles::Read(cached), lamp);
    EXPECT_FALSE(std::filesystem::exists(StoredFiles::Folder() / "bad.bundle"));

    // The archive is now loaded from the cache, without another request.
    manager->unLoad("w.bundle", true);
    int asked = server.requests;
    EXPECT_THAT(Run(manager->loadBundle("w.bundle", Listen())), ElementsAre("OK"));
    EXPECT_EQ(server.requests, asked);
    // It is downloaded again if the cached copy is outdated.
    manager->unLoad("w.bundle", true);
    StoredFiles::Write(cached, "old");
    EXPECT_THAT(Run(manager->loadBundle("w.bundle", Listen())), ElementsAre("OK"));
    EXPECT_EQ(server.requests, asked + 1);
    EXPECT_EQ(StoredFiles::Read(cached), lamp);
}

TEST_F(Bundles, OutdatedArchivesOfTheAppAreReplacedByDownloads)
{
    const std::string renewed = Archive::Pack({{"template", "Door", *Value::FromJson(R"({"is":"new"})")}});
    for (const char* name : {"old.bundle", "good.bundle"}) {
        Put(name, Packed("Door"));
        std::string problem;
        ASSERT_TRUE(BundleManager::OpenFile(BundleManager::StreamingAssetsPath(), name, problem));
    }
    FileServer server;
    server.files["2.23/md5.txt"] =
        fmt::format("good.bundle:{}#old.bundle:{}", Md5(Packed("Door")), Md5(renewed));
    server.files["2.23/old.bundle"] = renewed;
    ServeFrom(server);
    for (int start = 0; start < 2; ++start) {
        EXPECT_THAT(Run(manager->startLoad(Listen())), ElementsAre("OK", "OK"));
        EXPECT_EQ(Template::Find("Door")->Content()["is"].AsText(), "new");
        EXPECT_EQ(server.requests, 2 + start) << "the changed archive must be downloaded only once";
        std::string problem; // opens the old version again, as the next start does
        BundleManager::OpenFile(BundleManager::StreamingAssetsPath(), "old.bundle", problem);
    }
}

TEST_F(Bundles, DependenciesAreOpenedFirstAlsoForLongerFileNames)
{
    Put("AssetBundles",
        Archive::Pack({{"manifest", "AssetBundleManifest",
                        *Value::FromJson(R"({"a.bundle":["x.bundle"],"new_a.bundle":["b.bundle"],
                                           "b.bundle":["new_a.bundle","missing.bundle"],"c.bundle":["d.bundle"]})")}}));
    for (const char* name : {"new_a.bundle", "b.bundle", "d.bundle", "x.bundle"})
        Put(name, Packed(name));
    EXPECT_TRUE(manager->GetBundle(BundleManager::StreamingAssetsPath(), "new_a.bundle"));
    EXPECT_TRUE(manager->GetBundleFromName("b.bundle"));
    EXPECT_TRUE(manager->GetBundleFromName("x.bundle"));
    EXPECT_FALSE(manager->GetBundleFromName("d.bundle"));
    EXPECT_TRUE(log.Contains("load dep error: can not find missing.bundle"));
}

TEST_F(Bundles, ListCannotOverwriteThePlayersFiles)
{
    const std::filesystem::path record = StoredFiles::Folder() / "save.data";
    StoredFiles::Write(record, "all that was won");
    FileServer server;
    server.files["2.23/md5.txt"] = fmt::format("save.data:{}", Md5("nothing"));
    server.files["2.23/save.data"] = "nothing";
    ServeFrom(server);
    EXPECT_THAT(Run(manager->startLoad(Listen())), ElementsAre("save.data isn't a valid name of an archive"));
    EXPECT_EQ(StoredFiles::Read(record), "all that was won");
}

} // namespace

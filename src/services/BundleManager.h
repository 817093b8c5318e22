// Opens the content archives and loads assets from them. The archives are part of the app, or in web mode
// downloaded from the resource server and cached in the folder with the player's files. In both cases
// "md5.txt" lists their names and MD5 digests.
#pragma once

#include "engine/data/Archive.h"
#include "engine/object/Singleton.h"
#include "services/WebResult.h"

#include <set>

class BundleManager : public Singleton<BundleManager> {
public:
    static constexpr std::string_view DEP_AB_STREAM_FULL_PATH =
        "AssetBundles"; // lists the dependencies of all archives

    // File names and expected digests, in the order in which the archives are opened.
    std::vector<std::pair<std::string, std::string>> filesMD5;
    int needLoadAssetCount = 1000; // number of archives to open at the start, known once the list is read

    // Reads the list, then opens every archive in it. Called once at the start. For each archive, `callback`
    // gets OK or ERROR once; if the list is empty or can't be read, it gets a single ERROR.
    Sequence startLoad(WebCallBack callback);
    Sequence getFileMD5(WebCallBack callback);
    Sequence loadBundle(std::string fileName, WebCallBack callback);
    Sequence LoadFromFileAsync(std::string path, std::string fileName, WebCallBack callback);
    void checkMD5(std::string_view assetName); // deletes an outdated copy from the cache
    bool WriteFile(std::string_view path, std::string_view fileName, std::string_view data);

    // Access to open archives. Their assets are named like templates.
    Archive* GetBundleFromName(std::string_view fileName) const { return Archive::Find(fileName); }
    void unLoad(std::string_view fileName, bool unloadAllLoadedObjects);
    const Template* LoadAsset(std::string_view bundleName, std::string_view assetName) const;
    // Calls `callback` with OK and the asset. Ends a frame later, when everything that the callback has
    // created has started. If the archive isn't open, `callback` isn't called.
    Sequence LoadAssetAsync(std::string bundleName, std::string assetName, WebCallBack callback);

    // Opens an archive and everything that it depends on, synchronously.
    Archive* GetBundle(const std::string& path, const std::string& fileName);
    Archive* CheckDeps(const std::string& path, const std::string& fileName);

    // Folder with the app's own assets. If it is empty, the folders above the program are searched for it.
    static inline std::string packageFolder;
    static std::string WriteablePath();
    static std::string StreamingAssetsPath();
    static std::string WWWStreamingAssetsPath() { return StreamingAssetsPath(); }
    static std::string url();

    void OnCreated() override;
    void OnDestroyed() override;

    // Begins to read an archive of the app in the background, so that opening it later takes less time.
    static void ReadAhead(const std::string& fileName);
    // Opens an archive synchronously. Returns null if it can't be read, with the reason in `problem`.
    static Archive* OpenFile(const std::string& path, const std::string& fileName, std::string& problem);

private:
    std::set<std::string, std::less<>> _cache_check_deps;
};

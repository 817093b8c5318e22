// Starts the analytics SDK once per run, and gives it the reports of Reporter. It is part of the start-up
// scene.
#pragma once

#include "engine/object/Component.h"

#include <map>

// The interface of an analytics SDK. A platform that has one implements it, and sets AnalyticsSdkHost::sdk.
class AnalyticsSdk {
public:
    using Attributes = std::map<std::string, std::string>;

    virtual ~AnalyticsSdk() = default;
    virtual void Start(const std::string& appKey, const std::string& channel) = 0;
    virtual void SetLogging(bool on) = 0;
    virtual void Event(const std::string& id) = 0;
    virtual void Event(const std::string& id, const std::string& label) = 0;
    virtual void Event(const std::string& id, const Attributes& attributes) = 0;
    virtual void SetUserLevel(int level) = 0;
    virtual void UseItem(const std::string& item, int count, double price) = 0;
    virtual void StartLevel(const std::string& name) = 0;
    virtual void FinishLevel(const std::string& name) = 0;
    virtual void FailLevel(const std::string& name) = 0;
};

class AnalyticsSdkHost : public Component {
public:
    static inline Ref<AnalyticsSdkHost> ins;
    static inline std::unique_ptr<AnalyticsSdk> sdk; // null on a platform without one: reports are dropped

    void OnCreated() override;
    void OnStart() override;

    // These do nothing while the SDK isn't running.
    void Event(const std::string& id);
    void Event(const std::string& id, const std::string& label); // without `label` if that is empty
    void Event(const std::string& id, const AnalyticsSdk::Attributes& attributes);
    void SetUserLevel(int lv); // also reports the use of a test item
    void RecordCdKeyFirst();
    void RecordCdKeyMulti();
    void StartLevel(const std::string& levelName); // ignores an empty name, as the next two do
    void FinishLevel(const std::string& levelName);
    void FailLevel(const std::string& levelName);
    void UseItem(const std::string& itemId, int itemCount, double price);

    bool hasRun = false;
};

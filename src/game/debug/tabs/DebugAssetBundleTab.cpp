#include "engine/platform/Files.h"
#include "engine/scene/Fields.h"
#include "engine/text/Text.h"
#include "game/content/AddressableManager.h"
#include "game/debug/DebugListTab.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

// Lists all downloaded files.
class DebugAssetBundleTab : public DebugListTab {
public:
    void Refresh() override { MakeRows(); }
    void DeleteCache() {
        DataFramework::Get<AddressableManager>()->ClearCitiesCache();
        Refresh();
    }

    void Describe(Engine::Fields& fields) override {
        DebugListTab::Describe(fields);
        AUTHORED(fields, count);
        fields.Method("DeleteCache", &DebugAssetBundleTab::DeleteCache);
    }

protected:
    // Lists the files in the folder with downloaded content, such as cities.
    void AddRows() override {
        const std::filesystem::path cache = Engine::Files::GetDataFolder() / "content";
        Add<DebugListEntry>().SetData(cache.string(), {});
        int fileCount = 0;
        std::error_code error;   // the folder may not exist yet, or change during the loop
        for (std::filesystem::recursive_directory_iterator entry(cache, error), end; !error && entry != end;
             entry.increment(error)) {
            std::error_code ignored;
            if (entry->is_directory(ignored)) continue;
            Add<DebugListEntry>().SetData(entry->path().lexically_relative(cache).string(), {});
            ++fileCount;
        }
        count->SetText(fmt::format("AssetBundles in device: {}", fileCount));
    }

private:
    Engine::Handle<Engine::Text> count;
};
REGISTER_COMPONENT(DebugAssetBundleTab)

}  // namespace Corvex

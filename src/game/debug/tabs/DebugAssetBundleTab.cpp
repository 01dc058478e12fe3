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
        DataFramework::Get<AddressableManager>()->DeleteOutdatedVersions();
        Refresh();
    }

    void Describe(Engine::Fields& fields) override {
        DebugListTab::Describe(fields);
        LIST_FIELDS(fields, count);
        fields.AddMethod("DeleteCache", &DebugAssetBundleTab::DeleteCache);
    }

protected:
    // Lists the files and folders in the folder with downloaded content, such as cities, and shows how many there are.
    void AddRows() override {
        const std::filesystem::path cache = Engine::Files::GetDataFolder() / "content";
        Add<DebugListEntry>().SetData(cache.string(), {});
        int entryCount = 0;
        std::error_code error;   // the folder may not exist yet, or change during the loop
        for (std::filesystem::recursive_directory_iterator entry(cache, error), end; !error && entry != end;
             entry.increment(error)) {
            Add<DebugListEntry>().SetData(entry->path().lexically_relative(cache).string(), {});
            ++entryCount;
        }
        count->SetText(fmt::format("AssetBundles in device: {}", entryCount));
    }

private:
    Engine::Handle<Engine::Text> count;
};
REGISTER_COMPONENT(DebugAssetBundleTab)

}  // namespace Corvex

#include "Framework/Application/SlateApplication.h"
#include "HAL/FileManager.h"
#include "Interface/QPNavigationConfig.h"
#include "Internationalization/StringTable.h"
#include "Misc/Paths.h"
#include "Modules/ModuleManager.h"
#include "Settings/QPLocalizationSettings.h"
#include "VarnholtLog.h"

/** Game module. At startup, it registers the string tables, and sets which keys navigate in the UI. */
class FVarnholtModule : public IModuleInterface
{
public:
	void StartupModule() override;
	bool SupportsDynamicReloading() override { return true; }
	bool SupportsAutomaticShutdown() override { return true; }
	bool IsGameModule() const override { return true; }
};

IMPLEMENT_PRIMARY_GAME_MODULE(FVarnholtModule, Varnholt, Varnholt)

/** Registers a file such as "UI/Menus.csv" in the folder as the string table "UI/Menus". */
static void RegisterStringTable(const FString& folder, const FString& file)
{
	const FString id = FPaths::GetBaseFilename(file.RightChop(folder.Len() + 1), false);
	UE_LOG(LogLocaTools, Log, TEXT("Loading up stringtable as %s at: %s"), *id, *file);
	FString relative = file;
	FPaths::MakePathRelativeTo(relative, *FPaths::ProjectDir());
	UE_LOG(LogLocaTools, Log, TEXT("Loading up stringtable: %s"), *relative);
	FStringTableRegistry::Get().Internal_LocTableFromFile(FName(*id), id, relative, FPaths::ProjectDir());
}

void FVarnholtModule::StartupModule()
{
	const TSharedRef<FQPNavigationConfig> navigation = MakeShared<FQPNavigationConfig>();

	const FString& configured = UQPLocalizationSettings::Get()->StringTablesFolder;
	UE_LOG(LogLocaTools, Log, TEXT("Loading up all available csv stringtables at: %s"), *configured);
	FString folder = FPaths::ProjectContentDir() / configured;
	folder.RemoveFromEnd(TEXT("/"));
	IFileManager::Get().IterateDirectoryRecursively(*folder,
		[&folder](const TCHAR* path, bool isFolder)
		{
			if (!isFolder && FPaths::GetExtension(path).Equals(TEXT("csv"), ESearchCase::IgnoreCase))
			{
				RegisterStringTable(folder, path);
			}
			return true;
		});

	if (FSlateApplication::IsInitialized())
	{
		FSlateApplication::Get().SetNavigationConfig(navigation);
	}
}

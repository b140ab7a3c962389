#include "Modules/ModuleManager.h"

#include "Core/TestHooks.h"
#include "FatalError.h"
#include "HAL/IConsoleManager.h"
#include "Interfaces/IPluginManager.h"
#include "Misc/FileHelper.h"
#include "Misc/Paths.h"
#include "TemporaryFolder.h"

namespace
{
	class FModules : public testing::Test
	{
	protected:
		FModules()
		{
			Handle = Manager.OnModulesChanged().AddLambda(
				[this](FName name, EModuleChangeReason reason)
				{
					EXPECT_EQ(Manager.IsModuleLoaded(name), reason == EModuleChangeReason::ModuleLoaded);
					Changes += (reason == EModuleChangeReason::ModuleLoaded ? TEXT("+") : TEXT("-")) + name.ToString();
				});
		}
		~FModules() override
		{
			Manager.OnModulesChanged().Remove(Handle);
			TestHooks::ResetAll();
		}

		FModuleManager& Manager = FModuleManager::Get();
		FDelegateHandle Handle;
		FString Changes;
	};
}

TEST_F(FModules, StaticModulesCanBeUnloadedAndReloaded)
{
	EXPECT_TRUE(Manager.IsModuleLoaded(TEXT("XeSSPlugin")));
	EXPECT_TRUE(Manager.UnloadModule(TEXT("DLSS")));
	EXPECT_FALSE(Manager.UnloadModule(TEXT("DLSS")));
	EXPECT_NE(Manager.LoadModule(TEXT("DLSS")), nullptr);
	EXPECT_NE(Manager.LoadModule(TEXT("DLSS")), nullptr);
	EXPECT_EQ(Changes, TEXT("-DLSS+DLSS"));
}

TEST_F(FModules, LoadAndUnloadSharedLibraries)
{
	const auto story = [] { return IConsoleManager::Get().FindConsoleVariable(TEXT("SampleModule.Story")); };
	EXPECT_EQ(story(), nullptr);
	ASSERT_NE(Manager.LoadModule(TEXT("SampleModule")), nullptr);
	IConsoleVariable* firstStory = story();
	EXPECT_TRUE(firstStory->GetString().StartsWith(TEXT("registered, made, started")));

	// Unloading also removes what the module has registered.
	EXPECT_TRUE(Manager.UnloadModule(TEXT("SampleModule")));
	EXPECT_TRUE(firstStory->GetString().EndsWith(TEXT(", warned, shut down, deleted")));
	EXPECT_EQ(story(), nullptr);

	// The module starts again, and is told that it was loaded before.
	EXPECT_TRUE(Manager.LoadModuleChecked(TEXT("SampleModule")).IsGameModule());
	EXPECT_EQ(story()->GetString(), TEXT("registered, made, started, back"));
	EXPECT_TRUE(Manager.UnloadModule(TEXT("SampleModule")));
	EXPECT_EQ(Changes, TEXT("+SampleModule-SampleModule+SampleModule-SampleModule"));
}

TEST_F(FModules, ThatAreMissingAreReported)
{
	FLogCapture capture;
	EXPECT_EQ(Manager.LoadModule(TEXT("Nowhere")), nullptr);
	EXPECT_EQ(Manager.LoadModule(TEXT("Engine")), nullptr);
	EXPECT_TRUE(capture.Contains(TEXT("Module Nowhere was not loaded")));
	EXPECT_TRUE(capture.Contains(TEXT("libEngine.so holds no module")));
	EXPECT_FATAL(Manager.LoadModuleChecked(TEXT("Nowhere")), "Module Nowhere is missing");
	EXPECT_EQ(Changes, TEXT(""));
}

TEST(Plugins, AreFoundInTheProjectsPluginFolder)
{
	FTemporaryFolder folder;
	const auto write = [&](const TCHAR* file, const TCHAR* text)
	{ EXPECT_TRUE(FFileHelper::SaveStringToFile(text, *(folder / TEXT("Plugins") / file))); };
	write(TEXT("Mods/Walls/Walls.uplugin"),
		TEXT("{ \"FriendlyName\": \"More walls\", \"CreatedBy\": \"Zo\u00eb\", \"VersionName\": \"1.2\", \"Version\": 3 }"));
	write(TEXT("Off/Off.uplugin"), TEXT("{ \"EnabledByDefault\": false }"));
	write(TEXT("Broken/Broken.uplugin"), TEXT("{ \"FriendlyName\": "));

	FLogCapture capture;
	FPaths::SetProjectDir(folder.GetPath());
	IPluginManager::Get().RefreshPluginsList();
	ASSERT_EQ(IPluginManager::Get().GetEnabledPlugins().Num(), 1);
	EXPECT_TRUE(capture.Contains(TEXT("Broken.uplugin describes no plugin")));
	const TSharedPtr<IPlugin> plugin = IPluginManager::Get().FindPlugin(TEXT("walls"));
	ASSERT_TRUE(plugin.IsValid());
	EXPECT_EQ(plugin->GetMountedAssetPath(), TEXT("/Walls/"));
	EXPECT_EQ(plugin->GetContentDir(), folder / TEXT("Plugins/Mods/Walls/Content"));
	EXPECT_EQ(plugin->GetDescriptor().CreatedBy, TEXT("Zo\u00eb"));
	EXPECT_EQ(plugin->GetDescriptor().VersionName, TEXT("1.2"));

	TestHooks::ResetAll();
	IPluginManager::Get().RefreshPluginsList();
	EXPECT_FALSE(IPluginManager::Get().FindPlugin(TEXT("Walls")).IsValid());
}

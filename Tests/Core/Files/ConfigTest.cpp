#include "HAL/IConsoleManager.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/ConfigUtilities.h"
#include "Misc/FileHelper.h"
#include "TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{
	/** A project with its own settings, which the test writes. */
	class Config : public testing::Test
	{
	protected:
		Config()
		{
			FPaths::SetProjectDir(Folder.GetPath());
			FPaths::SetProjectSavedDir(Folder / TEXT("Saved/"));
			GConfig->Reset();
		}
		~Config() override
		{
			FPaths::SetProjectDir(FString());
			FPaths::SetProjectSavedDir(FormerSavedDir);
			GConfig->Reset();
		}

		void Write(const TCHAR* name, const TCHAR* text) { ASSERT_TRUE(FFileHelper::SaveStringToFile(text, *(Folder / name))); }
		FString GetLines(const TCHAR* section, const FString& file)
		{
			TArray<FString> lines;
			GConfig->GetSection(section, lines, file);
			return FString::Join(lines, TEXT("|"));
		}

		FTemporaryFolder Folder;
		const FString FormerSavedDir = FPaths::ProjectSavedDir();
	};
}

TEST_F(Config, SavedFilesOverrideProjectDefaults)
{
	Write(TEXT("Config/DefaultGame.ini"),
		TEXT("; comment\n[/Script/Game.Settings]\nSpeed=1.5\n+Names=A\n+Names=B\n+Names=A\n.Names=C\nName = \" two words "
			 "\"\nCount=3\n"));
	Write(TEXT("Saved/Config/Game.ini"),
		TEXT("[/script/game.settings]\r\nspeed=2\r\n-Names=A\r\n+Names=D\r\n!Count=ClearArray\r\nEmpty=\r\n"));
	const TCHAR* const section = TEXT("/Script/Game.Settings");
	EXPECT_TRUE(GetLines(section, GGameIni).Equals(TEXT("Speed=2|Names=B|Names=C|Name= two words |Names=D|Empty=")))
		<< testing::PrintToString(GetLines(section, GGameIni));

	float speed = 0;
	EXPECT_TRUE(GConfig->GetFloat(section, TEXT("SPEED"), speed, GGameIni));
	EXPECT_EQ(speed, 2);
	int32 count = 7;
	EXPECT_FALSE(GConfig->GetInt(section, TEXT("Count"), count, GGameIni));
	EXPECT_EQ(count, 7);
	FString text = TEXT("x");
	EXPECT_TRUE(GConfig->GetString(section, TEXT("Empty"), text, GGameIni));
	EXPECT_TRUE(text.IsEmpty());
	TArray<FString> names;
	EXPECT_EQ(GConfig->GetArray(section, TEXT("Names"), names, GGameIni), 3);
	EXPECT_FALSE(GConfig->GetBool(TEXT("Nothing"), TEXT("Names"), *std::make_unique<bool>(), GGameIni));
}

TEST_F(Config, ChangesSurviveTheProcess)
{
	Write(TEXT("Config/DefaultInput.ini"), TEXT("[A]\nKept=1\nGone=1\n+List=1\n+List=2\nReset=1\n[B]\nGone=1\n"));
	const TCHAR* const map = TEXT("((\"QP.VideoQuality\", 3),(\"conveyor.UseExperimental\", 0))");
	GConfig->SetString(TEXT("A"), TEXT("mIntValues"), map, GInputIni);
	GConfig->SetString(TEXT("A"), TEXT("Text"), TEXT(" \"quoted\"\n; \\ "), GInputIni);
	GConfig->SetFloat(TEXT("A"), TEXT("Fraction"), 0.1f, GInputIni);
	GConfig->SetArray(TEXT("A"), TEXT("List"), {TEXT("2"), TEXT("2"), TEXT("x")}, GInputIni);
	EXPECT_TRUE(GConfig->RemoveKey(TEXT("A"), TEXT("Gone"), GInputIni));
	EXPECT_FALSE(GConfig->RemoveKey(TEXT("A"), TEXT("Gone"), GInputIni));
	EXPECT_TRUE(GConfig->EmptySection(TEXT("B"), GInputIni));
	const FString before = GetLines(TEXT("A"), GInputIni);
	GConfig->Flush(true, GInputIni);

	// Later changes of the project's defaults still take effect, unless the user has set another value.
	Write(TEXT("Config/DefaultInput.ini"), TEXT("[A]\nKept=2\nGone=1\n+List=1\n+List=2\nReset=1\n[B]\nGone=1\n"));
	FString text;
	EXPECT_TRUE(GConfig->GetString(TEXT("A"), TEXT("mIntValues"), text, GInputIni));
	EXPECT_TRUE(text.Equals(map));
	GConfig->GetString(TEXT("A"), TEXT("Text"), text, GInputIni);
	EXPECT_TRUE(text.Equals(TEXT(" \"quoted\"\n; \\ ")));
	float fraction = 0;
	GConfig->GetFloat(TEXT("A"), TEXT("Fraction"), fraction, GInputIni);
	EXPECT_EQ(fraction, 0.1f);
	TArray<FString> list;
	GConfig->GetArray(TEXT("A"), TEXT("List"), list, GInputIni);
	EXPECT_EQ(list, TArray<FString>({TEXT("2"), TEXT("2"), TEXT("x")}));
	int32 kept = 0;
	GConfig->GetInt(TEXT("A"), TEXT("Kept"), kept, GInputIni);
	EXPECT_EQ(kept, 2);
	EXPECT_FALSE(GConfig->GetString(TEXT("A"), TEXT("Gone"), text, GInputIni));
	EXPECT_FALSE(GConfig->GetString(TEXT("B"), TEXT("Gone"), text, GInputIni));
}

TEST_F(Config, FilesWithoutDefaultsKeepTheirOrder)
{
	const TCHAR* const text = TEXT("[A]\nOne=1\nTwo=2\n.One=3\n\n[B]\nThree=\n");
	Write(TEXT("Saved/Config/GameUserSettings.ini"), text);
	GConfig->SetInt(TEXT("A"), TEXT("Two"), 2, GGameUserSettingsIni);
	GConfig->Flush(false);
	FString written;
	FFileHelper::LoadFileToString(written, *(Folder / TEXT("Saved/Config/GameUserSettings.ini")));
	EXPECT_TRUE(written.Equals(text)) << testing::PrintToString(written);

	// Nothing has changed, so nothing is written.
	IFileManager::Get().Delete(*(Folder / TEXT("Saved/Config/GameUserSettings.ini")));
	GConfig->Flush(true);
	EXPECT_FALSE(FPaths::FileExists(Folder / TEXT("Saved/Config/GameUserSettings.ini")));
}

TEST_F(Config, SectionsSetConsoleVariables)
{
	static TAutoConsoleVariable<int32> quality(TEXT("test.Quality"), 1, TEXT(""));
	static TAutoConsoleVariable<bool> enabled(TEXT("test.Enabled"), false, TEXT(""));
	Write(TEXT("Config/DefaultScalability.ini"), TEXT("[VideoQuality@3]\ntest.quality=4\ntest.Missing=1\ntest.Enabled=On\n"));
	const FString section = Scalability::GetScalabilitySectionString(TEXT("VideoQuality"), 3, 5);

	TArray<FString> visited;
	UE::ConfigUtilities::ForEachCVarInSectionFromIni(*section, *GScalabilityIni,
		[&](IConsoleVariable* variable, const FString& name, const FString& value) { visited.Add(name + value); });
	EXPECT_EQ(visited, TArray<FString>({TEXT("test.quality4"), TEXT("test.EnabledOn")}));

	UE::ConfigUtilities::ApplyCVarSettingsFromIni(*section, *GScalabilityIni, ECVF_SetByMask);
	EXPECT_EQ(quality.GetValueOnGameThread(), 4);
	EXPECT_TRUE(enabled.GetValueOnGameThread());
	UE::ConfigUtilities::ApplyCVarSettingsFromIni(TEXT("VideoQuality@9"), *GScalabilityIni, ECVF_SetByMask);
}

#include "Misc/ConfigCacheIni.h"
#include "Misc/FileHelper.h"
#include "SettingsTypes.h"
#include "TemporaryFolder.h"
#include "UObject/Class.h"
#include "UObject/ObjectGlobals.h"

#include <gtest/gtest.h>

namespace
{
	void Set(const UClass* type, const TCHAR* key, const TCHAR* value)
	{
		GConfig->SetString(*type->GetPathName(), key, value, GGameIni);
	}
}

TEST(Settings, AreReadFromTheConfigSectionOfTheirClass)
{
	const FTemporarySavedDir config;
	const UClass* const type = UTestSettings::StaticClass();
	Set(type, TEXT("Number"), TEXT("7"));
	Set(type, TEXT("bOn"), TEXT("True"));
	Set(type, TEXT("Words"), TEXT("two words"));
	Set(type, TEXT("Level"), TEXT("High"));
	Set(type, TEXT("Colour"), TEXT("(R=0.5,G=1)"));
	Set(type, TEXT("Type"), *type->GetPathName());
	Set(type, TEXT("Soft"), TEXT("/Game/Not/There.There"));
	Set(type, TEXT("Sizes[1]"), TEXT("20"));
	GConfig->SetArray(*type->GetPathName(), TEXT("Lines"), {TEXT("one"), TEXT("one"), TEXT("two")}, GGameIni);
	Set(type, TEXT("Shortcuts"), TEXT("((Count=1),(Places=((\"A\", (X=1,Y=2,Z=3)))))"));
	Set(type, TEXT("Options"), TEXT("((\"QP.VideoQuality\", 3),(\"conveyor.UseExperimental\", 0))"));
	Set(type, TEXT("Shared"), TEXT("2"));
	Set(type, TEXT("Unsaved"), TEXT("2"));
	Set(UTestDerivedSettings::StaticClass(), TEXT("Number"), TEXT("8"));
	Set(UTestDerivedSettings::StaticClass(), TEXT("Shared"), TEXT("9"));
	Set(UTestDerivedSettings::StaticClass(), TEXT("Words"), TEXT(""));

	UTestSettings* const settings = NewObject<UTestSettings>();
	settings->ReloadConfig();
	EXPECT_EQ(settings->Number, 7);
	EXPECT_TRUE(settings->bOn);
	EXPECT_EQ(settings->Words, TEXT("two words"));
	EXPECT_EQ(settings->Level, ETestLevel::High);
	EXPECT_EQ(settings->Colour, FLinearColor(0.5f, 1, 0));
	EXPECT_EQ(settings->Type, type);
	EXPECT_EQ(settings->Soft.ToString(), TEXT("/Game/Not/There.There"));
	EXPECT_EQ(settings->Sizes[0] + settings->Sizes[1] + settings->Sizes[2], 24);
	EXPECT_EQ(FString::Join(settings->Lines, TEXT("|")), TEXT("one|one|two"));
	ASSERT_EQ(settings->Shortcuts.Num(), 2);
	EXPECT_EQ(settings->Shortcuts[0].Count, 1);
	EXPECT_EQ(settings->Shortcuts[1].Places.FindRef(TEXT("A")), FVector(1, 2, 3));
	EXPECT_EQ(settings->Options.begin()->Key, TEXT("QP.VideoQuality")) << "the order of the file";
	EXPECT_EQ(settings->Shared, 2);
	EXPECT_EQ(settings->Unsaved, 1);

	UTestDerivedSettings* const derived = NewObject<UTestDerivedSettings>();
	derived->ReloadConfig();
	EXPECT_EQ(derived->Number, 8);
	EXPECT_EQ(derived->Words, TEXT(""));
	EXPECT_EQ(derived->Level, ETestLevel::Low) << "sections are not inherited";
	EXPECT_EQ(derived->Shared, 2) << "always from the class that declares it";
}

TEST(Settings, AreSavedAndReloadedWithoutChanges)
{
	const FTemporarySavedDir config;
	UTestSettings* const saved = NewObject<UTestSettings>();
	saved->Number = -3;
	saved->Words = TEXT("a \"quoted\" word, and a comma");
	saved->Lines.Reset();
	saved->Sizes[2] = 30;
	saved->Options = {{TEXT("QP.VideoQuality"), 3}, {TEXT("conveyor.UseExperimental"), 0}};
	FTestShortcuts& shortcuts = saved->ByPath.Add(FSoftObjectPath(TEXT("/Script/Game.Cheats:NoCost")));
	shortcuts.Places.Add(TEXT("Some name"), FVector(1, 0, 0.5));
	saved->SaveConfig();

	FString text;
	ASSERT_TRUE(FFileHelper::LoadFileToString(text, *(config / TEXT("Config/Game.ini"))));
	EXPECT_TRUE(text.Contains(TEXT("Options=((\"QP.VideoQuality\", 3),(\"conveyor.UseExperimental\", 0))")))
		<< testing::PrintToString(text);

	GConfig->Reset();
	UTestSettings* const read = NewObject<UTestSettings>();
	read->ReloadConfig();
	EXPECT_EQ(read->Number, -3);
	EXPECT_EQ(read->Words, saved->Words);
	EXPECT_TRUE(read->Lines.IsEmpty()) << "emptied, although the class has some built in";
	EXPECT_EQ(read->Sizes[2], 30);
	EXPECT_EQ(read->Options.FindRef(TEXT("QP.VideoQuality")), 3);
	const FTestShortcuts* const found = read->ByPath.Find(FSoftObjectPath(TEXT("/Script/Game.Cheats:NoCost")));
	ASSERT_NE(found, nullptr);
	EXPECT_EQ(found->Places.FindRef(TEXT("Some name")), FVector(1, 0, 0.5));
}

TEST(Settings, KeepTheChangesOfOtherProcesses)
{
	const FTemporarySavedDir config;
	const TCHAR* const section = TEXT("Options");
	FConfigCacheIni server;
	FConfigCacheIni player;
	server.SetInt(section, TEXT("Autosave"), 300, GGameIni);
	server.SetInt(section, TEXT("Restart"), 60, GGameIni);
	server.Flush(false);
	player.SetInt(section, TEXT("Autosave"), 600, GGameIni);
	player.SetInt(section, TEXT("Volume"), 3, GGameIni);
	player.Flush(false);
	server.SetInt(section, TEXT("Autosave"), 300, GGameIni);
	server.RemoveKey(section, TEXT("Restart"), GGameIni);
	server.Flush(false);

	TArray<FString> lines;
	GConfig->GetSection(section, lines, GGameIni);
	EXPECT_EQ(lines, TArray<FString>({TEXT("Autosave=600"), TEXT("Volume=3")}));
	server.Reset();
	player.Reset();
}

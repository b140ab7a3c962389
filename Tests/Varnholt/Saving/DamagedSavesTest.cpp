#include "Async/TaskGraphInterfaces.h"
#include "Containers/StringConv.h"
#include "Engine/Level.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameMode.h"
#include "GameFramework/PlayerController.h"
#include "HAL/FileManager.h"
#include "Interface/QPBaseUI.h"
#include "Interface/QPMainMenuHUD.h"
#include "Interface/QPPopupWidget.h"
#include "Misc/CoreGlobals.h"
#include "Misc/FileHelper.h"
#include "NetBench.h"
#include "SampleContent.h"
#include "SavedGame.h"
#include "Saving/MemoryArchives64.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "Storage/QPBuildableStorage.h"

#include <gtest/gtest.h>
#include <unistd.h>

// A player continues from a save that was damaged on the disk

using FFiles = TMap<FString, TArray64<uint8>>;

static FString GetFolder()
{
	return UQPSaveSystem::GetSaveDirectoryPath() / TEXT("common/");
}

static FFiles ReadFiles()
{
	TArray<FString> names;
	IFileManager::Get().FindFiles(names, *GetFolder(), nullptr);
	FFiles files;
	for (const FString& name : names)
	{
		FFileHelper::LoadFileToArray(files.Add(name), *(GetFolder() / name));
	}
	return files;
}

/** Creates the saves of a player who has played for a while. The game continues with Base_continue. */
static FFiles PlayBase()
{
	WaitForBackgroundTasks();
	IFileManager::Get().DeleteDirectory(*GetFolder(), false, true);
	FSavedWorld world(TEXT("FlatGround"));
	world->GetAuthGameMode<AQPGameMode>()->SetSaveSessionName(TEXT("Base"));
	AActor* const container = world->SpawnActor<AActor>(LoadSample<AActor>(TEXT("Machines/Build_SmallContainer")));
	container->Rename(TEXT("Container"));
	world.Step();
	for (const TCHAR* const name :
		{TEXT("Base_autosave_0"), TEXT("Base_autosave_1"), TEXT("Base_autosave_2"), TEXT("Base_continue")})
	{
		world.Save(name);
	}
	return ReadFiles();
}

TEST(DamagedSaves, NeverCauseExistingFilesToBeOverwritten)
{
	const FFiles files = PlayBase();
	const TArray64<uint8>& sound = files[TEXT("Base_continue.sav")];
	FQPMemoryReader64 reader(sound);
	FSaveHeader header;
	ASSERT_TRUE(UQPSaveSession::SerializeHeader(reader, header));
	const int64 headerBytes = reader.Tell();

	int32 numFailed = 0;
	int32 round = 0;
	for (int64 place = 0; place < sound.Num(); place += place < headerBytes ? 13 : sound.Num() / 8)
	{
		TArray64<uint8> damaged = sound;
		damaged[place] ^= uint8(1 << (round++ % 8));
		FFileHelper::SaveArrayToFile(damaged, *(GetFolder() / TEXT("Base_continue.sav")));
		FFiles expected = files;
		expected[TEXT("Base_continue.sav")] = damaged;

		// With these options, which the menu and the daily restart of a server use.
		FSavedWorld world(TEXT("FlatGround"), TEXT("?sessionName=Base?loadgame=Base_continue"));
		world.Step();
		const AQPGameMode& mode = *world->GetAuthGameMode<AQPGameMode>();
		if (mode.GetLoadData().IsLoadingSave)
		{
			EXPECT_TRUE(FindObject<AQPBuildableStorage>(world->PersistentLevel, TEXT("Container"))) << place;
			EXPECT_EQ(TEXT("Base"), mode.GetSaveSessionName()) << place;
			continue;
		}
		++numFailed;
		for (int32 saves = 0; saves < 3; ++saves)
		{
			world.GetSession().Autosave();
			world.Step();
			WaitForBackgroundTasks();
			PumpGameThreadTasks();
		}
		const FFiles now = ReadFiles();
		EXPECT_EQ(files.Num() + 3 * numFailed, now.Num()) << "each world has a name of its own";
		for (const auto& [name, bytes] : expected)
		{
			ASSERT_TRUE(now.Contains(name) && now[name] == bytes) << name << ", byte " << place << " of " << headerBytes;
		}
	}
	EXPECT_GT(numFailed, 7) << "the whole body";
}

TEST(DamagedSaves, ReturnPlayersToTheMenuAndStopServers)
{
	const FFiles files = PlayBase();
	TArray64<uint8> damaged = files[TEXT("Base_continue.sav")];
	damaged[damaged.Num() / 2] ^= 1;
	FFileHelper::SaveArrayToFile(damaged, *(GetFolder() / TEXT("Base_continue.sav")));
	{
		FNetBench bench({.Map = TEXT("Menu"), .GameInstance = UQPGameInstance::StaticClass(), .IsDedicated = false});
		const auto getScreen = [&]
		{
			const AQPMainMenuHUD* const hud =
				bench.Server.GetController() ? bench.Server.GetController()->GetHUD<AQPMainMenuHUD>() : nullptr;
			return hud ? hud->GetBaseUI() : nullptr;
		};
		ASSERT_TRUE(bench.StepUntil([&] { return getScreen() != nullptr; }));
		UQPSaveSystem& saves = *UQPSaveSystem::Get(bench.Server.GetWorld());
		FSaveHeader save;
		ASSERT_TRUE(saves.LoadSaveGameHeaderSync(TEXT("Base_continue"), save));
		saves.LoadSaveFile(save, FLoadSaveFileParameters(), bench.Server.GetController());
		ASSERT_TRUE(bench.StepUntil([&] { return getScreen() && getScreen()->GetPopup(); }));
		EXPECT_FALSE(IsEngineExitRequested());
	}
	const FString folder = UQPSaveSystem::GetSaveDirectoryPath() / TEXT("server");
	FFileHelper::SaveArrayToFile(damaged, *(folder / TEXT("Base_continue.sav")));
	// This file exists but cannot be opened, like one of another account.
	const FString closed = folder / TEXT("Friends_autosave_1.sav");
	ASSERT_EQ(0, symlink("nowhere", TCHAR_TO_UTF8(*closed)));
	const TPair<const TCHAR*, bool> starts[] = {
		{TEXT("?loadgame=Base_continue"), false}, {TEXT("?continue=Friends"), false}, {TEXT("?continue=Highlanders"), true}};
	for (const auto& [options, isPlayed] : starts)
	{
		GIsRequestingExit = false;
		GExitCode = 0;
		const FNetBench bench({.Map = TEXT("FlatGround"), .Options = options, .GameInstance = UQPGameInstance::StaticClass()});
		EXPECT_EQ(isPlayed, !IsEngineExitRequested()) << FString(options);
		EXPECT_EQ(isPlayed, GExitCode == 0) << FString(options);
	}
	unlink(TCHAR_TO_UTF8(*closed));
}

TEST(DamagedSaves, DoNotInterruptTheGameOnServerTravel)
{
	PlayBase();
	const FString folder = UQPSaveSystem::GetSaveDirectoryPath() / TEXT("server/");
	FFiles files = ReadFiles();
	FFileHelper::SaveArrayToFile(files[TEXT("Base_autosave_2.sav")], *(folder / TEXT("Sound.sav")));
	TArray64<uint8>& damaged = files[TEXT("Base_continue.sav")];
	damaged[damaged.Num() / 2] ^= 1;
	FFileHelper::SaveArrayToFile(damaged, *(folder / TEXT("Damaged.sav")));
	GIsRequestingExit = false;
	const TCHAR* const noGame = TEXT("?game=/Script/Engine.GameMode");
	FNetBench bench({.Map = TEXT("FlatGround"), .Options = noGame, .GameInstance = UQPGameInstance::StaticClass()});
	ASSERT_TRUE(bench.Server->GetAuthGameMode<AQPGameMode>()) << "the usual one begins";
	FNetMachine& ann = bench.AddClient(TEXT("?Name=Ann"));
	const TWeakObjectPtr<UWorld> world(bench.Server.GetWorld());
	for (const TCHAR* const url :
		{TEXT("Nowhere"), TEXT("Camp?continue=Base"), TEXT("FlatGround?loadgame=Damaged"), TEXT("FlatGround?loadgame=Missing"),
			TEXT("Camp?loadgame=Sound"), TEXT("FlatGround?continue=.."), TEXT("FlatGround?continue=Base")})
	{
		EXPECT_TRUE(world.IsValid() && bench.Server.GetWorld() == world.Get() && ann.GetController()) << FString(url);
		EXPECT_TRUE(bench.Server->GetAuthGameMode<AQPGameMode>()->IsMatchInProgress()) << FString(url);
		bench.Server->ServerTravel(url, true);
		bench.Step(8);
	}
	const auto getSave = [&] { return bench.Server->GetAuthGameMode<AQPGameMode>()->GetLoadData().SaveName; };
	EXPECT_NE(bench.Server.GetWorld(), world.Get());
	EXPECT_EQ(TEXT("Sound"), getSave()) << "as a start does, where the newest is damaged";
	bench.Server->ServerTravel(TEXT("FlatGround?loadgame=Sound"), true);
	bench.Step(8);
	EXPECT_TRUE(bench.Server->GetAuthGameMode<AQPGameMode>()->GetLoadData().IsLoadingSave);
	bench.Server->ServerTravel(TEXT("FlatGround?game=/Game/Framework/BP_MenuGameMode.BP_MenuGameMode_C"), true);
	bench.Step(8);
	EXPECT_FALSE(bench.Server->GetAuthGameMode<AQPGameMode>()->IsMainMenuGameMode());
	EXPECT_FALSE(IsEngineExitRequested());
}

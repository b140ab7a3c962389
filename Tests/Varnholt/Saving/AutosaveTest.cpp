#include "Async/TaskGraphInterfaces.h"
#include "AutosaveListener.h"
#include "Containers/StringConv.h"
#include "ContentBench.h"
#include "Engine/Engine.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "GameFramework/PlayerController.h"
#include "HAL/FileManager.h"
#include "HAL/PlatformProcess.h"
#include "Interface/QPBaseUI.h"
#include "Interface/QPMainMenuHUD.h"
#include "Interface/QPPopupWidget.h"
#include "Inventory/QPInventoryComponent.h"
#include "Misc/App.h"
#include "Misc/FileHelper.h"
#include "Modules/ModuleManager.h"
#include "NetBench.h"
#include "Online/QPChatManager.h"
#include "Progression/QPGamePhaseManager.h"
#include "Rooted.h"
#include "SavedGame.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "Storage/QPBuildableStorage.h"
#include "TestConditions.h"
#include "TimerManager.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

TEST(Autosave, AnnouncesSavesAndKeepsTheLastThree)
{
	FSavedWorld world(TEXT("FlatGround"), TEXT("?sessionName=Auto"));
	const TRooted<UAutosaveListener> listener;
	AQPGameState* const state = world->GetGameState<AQPGameState>();
	state->mOnAutoSaveTimeNotification.AddDynamic(listener, &UAutosaveListener::HearTime);
	state->mOnAutoSaveFinished.AddDynamic(listener, &UAutosaveListener::HearEnd);
	world.GetSession().SetAutosaveInterval(100);
	world.Step(1.f);
	for (int32 round = 0; round < 4; ++round)
	{
		listener->Heard.Empty();
		world.Step(1.f, 98);
		EXPECT_EQ(TEXT("60 30 10 "), listener->Heard);
		world.Step(1.f, 2);
		WaitForBackgroundTasks();
		world.Step(0.f);
		EXPECT_EQ(TEXT("60 30 10 end "), listener->Heard);
	}
	const UQPSaveSystem* const saves = UQPSaveSystem::Get(world);
	FString file;
	ASSERT_TRUE(UQPSaveSystem::GetAbsolutePathForSaveGame(world, TEXT("Auto_autosave_1"), file));
	chmod(TCHAR_TO_UTF8(*file), S_IRUSR);
	const FDateTime oldTime = IFileManager::Get().GetTimeStamp(*file);
	world.Step(1.f, 100);
	WaitForBackgroundTasks();
	world.Step(0.f);
	EXPECT_EQ(TEXT("60 30 10 end 60 30 10 end "), listener->Heard);
	EXPECT_EQ(oldTime, IFileManager::Get().GetTimeStamp(*file)) << "the host keeps this file";
	EXPECT_TRUE(saves->SaveGameExistsSync(TEXT("Auto_autosave_0")));
	EXPECT_TRUE(saves->SaveGameExistsSync(TEXT("Auto_autosave_2")));
	EXPECT_FALSE(saves->SaveGameExistsSync(TEXT("Auto_autosave_3")));

	for (const TCHAR* const name : {TEXT("Auto_autosave_0"), TEXT("Auto_autosave_2")})
	{
		ASSERT_TRUE(UQPSaveSystem::GetAbsolutePathForSaveGame(world, name, file));
		chmod(TCHAR_TO_UTF8(*file), S_IRUSR);
	}
	world.Step(1.f, 100);
	WaitForBackgroundTasks();
	EXPECT_TRUE(saves->SaveGameExistsSync(TEXT("Auto_autosave_3"))) << "the host keeps all of these";
}

TEST(Saving, RefusesASaveWhileAnotherIsBeingWritten)
{
	FSavedWorld world(TEXT("FlatGround"));
	FString answers;
	const auto save = [&](const TCHAR* name)
	{
		world.GetSession().SaveGame(name, FOnSaveGameComplete::CreateLambda([&answers, name](bool success, const FText&, void*)
											  { answers += FString(name) + (success ? TEXT(" saved ") : TEXT(" refused ")); }));
	};
	save(TEXT("First"));
	save(TEXT("Second"));
	// Requests another save while the file of the first one is still being written. The file may be finished at any moment, but the
	// callback runs only at the end of a frame.
	world->GetTimerManager().SetTimerForNextTick([&] { save(TEXT("Third")); });
	world.Step();
	WaitForBackgroundTasks();
	world.Step();
	save(TEXT("Fourth"));
	world.Step();
	WaitForBackgroundTasks();
	world.Step();
	EXPECT_EQ(TEXT("Second refused Third refused First saved Fourth saved "), answers);
}

namespace
{
	/** Saves of one game. */
	struct Autosaves : testing::Test
	{
		static void DeleteAll()
		{
			WaitForBackgroundTasks();
			for (const FString& folder : {UQPSaveSystem::GetSaveDirectoryPath(), UQPSaveSystem::GetBackupSaveDirectoryPath(),
					 UQPSaveSystem::GetSetAsideDirectoryPath()})
			{
				IFileManager::Get().DeleteDirectory(*folder, false, true);
			}
		}

		static FString GetFile(const FString& name)
		{
			return UQPSaveSystem::GetSaveDirectoryPath() / TEXT("common") / name + TEXT(".sav");
		}
		/** Played time since the test began, in seconds. The tests identify a save by it. */
		static int32 GetPlayed(const FString& file)
		{
			FSaveHeader header;
			return UQPSaveSession::ReadFileHeader(file, header)
					   ? header.PlayDurationSeconds - int32(FTestConditions::Get().WorldAge)
					   : -1;
		}
		static TArray<int32> GetAllPlayed(const FString& folder)
		{
			TArray<FString> files;
			IFileManager::Get().FindFilesRecursive(files, *folder, TEXT("*.sav"), true, false);
			TArray<int32> all;
			for (const FString& file : files)
			{
				all.Add(GetPlayed(file));
			}
			all.Sort();
			return all;
		}
		static void Autosave(FSavedWorld& world)
		{
			world.GetSession().Autosave();
			world.Step(1.f);
			WaitForBackgroundTasks();
			PumpGameThreadTasks();
		}
		/** Name of the save with which a dedicated server continues. */
		static FString GetNewest()
		{
			const FSavedWorld world(TEXT("FlatGround"), TEXT("?continue=Friends"));
			return world->GetAuthGameMode<AQPGameMode>()->GetLoadData().SaveName;
		}
	};
}

TEST_F(Autosaves, MoveNewerProgressAsideInsteadOfOverwritingIt)
{
	EXPECT_EQ(TEXT(""), GetNewest());
	{
		FSavedWorld world(TEXT("FlatGround"), TEXT("?continue=Friends"));
		world.Step(1.f, 9);
		world.Save(TEXT("Evening"));
		for (int32 round = 0; round < 3; ++round)
		{
			world.Step(1.f, 99);
			Autosave(world);
		}
	}
	EXPECT_EQ(TEXT("Friends_autosave_2"), GetNewest());
	const TArray<int32> playedOn = GetAllPlayed(UQPSaveSystem::GetSaveDirectoryPath() / TEXT("common"));
	ASSERT_EQ(4, playedOn.Num());
	{
		FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Evening"));
		Autosave(world);
		EXPECT_EQ(playedOn.Last(), GetPlayed(GetFile(TEXT("Friends_autosave_2")))) << "the newest is the last to go";
	}
	{
		// Somebody has loaded the older save, and the server continues from there.
		FSavedWorld world(TEXT("FlatGround"), TEXT("?continue=Friends"));
		for (int32 round = 0; round < 4; ++round)
		{
			Autosave(world);
		}
	}
	const TArray<int32> aside = GetAllPlayed(UQPSaveSystem::GetSetAsideDirectoryPath());
	EXPECT_EQ(TArray<int32>(playedOn.GetData() + 1, 3), aside) << "and nothing of this world's own";
	EXPECT_EQ(TEXT("Friends_autosave_1"), GetNewest());
	EXPECT_TRUE(GetAllPlayed(UQPSaveSystem::GetBackupSaveDirectoryPath()).IsEmpty());

	// The system clock was set back, so this save has a date in the future. Then the newest file is damaged.
	FSaveHeader header;
	ASSERT_TRUE(UQPSaveSession::ReadFileHeader(GetFile(TEXT("Friends_autosave_1")), header));
	const FDateTime future = FDateTime::UtcNow() + FTimespan::FromDays(400.0);
	FSavedGame save(TEXT("Friends_autosave_1"));
	save.Header.SaveDateTime = future;
	WriteSave(TEXT("Friends_autosave_1"), save.Header, save.Bytes);
	{
		FSavedWorld world(TEXT("FlatGround"), TEXT("?continue=Friends"));
		world.Save(TEXT("Later"));
	}
	EXPECT_EQ(TEXT("Later"), GetNewest());
	TArray<uint8> bytes;
	FFileHelper::LoadFileToArray(bytes, *GetFile(TEXT("Later")));
	bytes[bytes.Num() / 2] ^= 1;
	FFileHelper::SaveArrayToFile(bytes, *GetFile(TEXT("Later")));
	EXPECT_EQ(TEXT("Friends_autosave_1"), GetNewest());
	FSavedWorld(TEXT("FlatGround"), TEXT("?sessionName=Neighbors")).Save(TEXT("Neighbors"));
	EXPECT_EQ(TEXT("Friends_autosave_1"), GetNewest()) << "the newest of this game";
}

TEST_F(Autosaves, KeepTheNewestAfterBrieflyLoadingAnOlderOne)
{
	const auto play = [](const FString& options, int32 seconds, const TCHAR* saveName = nullptr)
	{
		FSavedWorld world(TEXT("FlatGround"), options);
		world.Step(1.f, seconds);
		saveName ? world.Save(saveName) : Autosave(world);
	};
	const auto getPlayed = []
	{
		TArray<int32> all = GetAllPlayed(UQPSaveSystem::GetSaveDirectoryPath());
		all.Append(GetAllPlayed(UQPSaveSystem::GetSetAsideDirectoryPath()));
		return all;
	};
	// The player loads an older save, which is then saved only once: as an autosave, or by the player under another name.
	for (const TCHAR* const saveName : {static_cast<const TCHAR*>(nullptr), TEXT("Look")})
	{
		DeleteAll();
		for (int32 round = 0; round < 3; ++round)
		{
			play(TEXT("?continue=Friends"), 30);
		}
		const int32 newest = GetPlayed(GetFile(TEXT("Friends_autosave_2")));
		play(TEXT("?loadgame=Friends_autosave_1"), 1, saveName);
		EXPECT_EQ(newest, GetPlayed(GetFile(TEXT("Friends_autosave_2")))) << "who only looked loads it again";

		// The server continues from there and is killed each time. In the end, its played time is longer than that of any save before.
		for (int32 round = 0; round < 3; ++round)
		{
			play(TEXT("?continue=Friends"), 40);
			EXPECT_TRUE(getPlayed().Contains(newest)) << round;
		}
		EXPECT_EQ(TArray<int32>{newest}, GetAllPlayed(UQPSaveSystem::GetSetAsideDirectoryPath()))
			<< "and nothing of its own past";
	}
}

/** Such numbers are used while the host write-protects other autosaves, or has chosen to rotate more of them. */
TEST_F(Autosaves, AreCopiedEvenIfTheirNumbersAreNotUsedNow)
{
	{
		FSavedWorld world(TEXT("FlatGround"), TEXT("?continue=Friends"));
		world.Save(TEXT("Evening"));
		world.Step(1.f, 30);
		world.Save(TEXT("Friends_autosave_7"));
	}
	FSavedWorld(TEXT("FlatGround"), TEXT("?loadgame=Evening")).Save(TEXT("Look"));
	EXPECT_EQ(
		TArray<int32>{GetPlayed(GetFile(TEXT("Friends_autosave_7")))}, GetAllPlayed(UQPSaveSystem::GetSetAsideDirectoryPath()));
}

TEST_F(Autosaves, KeepSavesThatCannotBeMovedAside)
{
	const auto play = [](const TCHAR* options)
	{
		FSavedWorld world(TEXT("FlatGround"), options);
		world.Step(1.f, 30);
		Autosave(world);
	};
	for (int32 round = 0; round < 3; ++round)
	{
		play(TEXT("?continue=Friends"));
	}
	const int32 newest = GetPlayed(GetFile(TEXT("Friends_autosave_2")));
	// A file takes the place of the folder.
	const FString folder = UQPSaveSystem::GetSetAsideDirectoryPath().LeftChop(1);
	ASSERT_TRUE(FFileHelper::SaveStringToFile(FString(), *folder));
	play(TEXT("?loadgame=Friends_autosave_0"));
	for (int32 round = 0; round < 3; ++round)
	{
		play(TEXT("?continue=Friends"));
	}
	EXPECT_TRUE(GetAllPlayed(UQPSaveSystem::GetSaveDirectoryPath()).Contains(newest));
	EXPECT_EQ(5, GetAllPlayed(UQPSaveSystem::GetSaveDirectoryPath()).Num()) << "three autosaves, and the two newer ones";
	IFileManager::Get().Delete(*folder);
}

TEST_F(Autosaves, AreNotReplacedByANewGameIfAllAreDamaged)
{
	ASSERT_TRUE(FFileHelper::SaveStringToFile(TEXT("Nonsense"), *GetFile(TEXT("Friends_autosave_0"))));
	const FSavedWorld world(TEXT("FlatGround"), TEXT("?continue=Friends"));
	const FString& failure = world->GetAuthGameMode<AQPGameMode>()->GetLoadData().Failure;
	EXPECT_TRUE(failure.Contains(TEXT("'Friends_autosave_0' is damaged"))) << failure;
}

TEST_F(Autosaves, MoveSavesWithMissingContentAside)
{
	for (const FString missing : {TEXT("building"), TEXT("item"), TEXT("phase")})
	{
		SCOPED_TRACE(testing::PrintToString(missing));
		DeleteAll();
		{
			const FContentFolder content(TEXT("/Test/"));
			content.Write(TEXT("Extra.json"), R"({
				"Build_Extra": { "parent": "/Game/Machines/Build_SmallContainer" },
				"Desc_Extra": { "parent": "/Game/Items/Desc_IronPlate" },
				"Phase_Extra": { "type": "QPGamePhase", "mGamePhase": "EGP_Victory", "mLastTierOfPhase": 9 }
			})");
			FSavedWorld world(TEXT("FlatGround"), TEXT("?sessionName=Friends"));
			auto* const container = world->SpawnActor<AQPBuildableStorage>(LoadClass<AActor>(
				nullptr, missing == TEXT("building") ? TEXT("/Test/Build_Extra.Build_Extra_C")
													 : TEXT("/Game/Machines/Build_SmallContainer.Build_SmallContainer_C")));
			if (missing == TEXT("phase"))
			{
				AQPGamePhaseManager::Get(world)->UnlockAllGamePhases();
			}
			else if (missing == TEXT("item"))
			{
				container->GetStorageInventory()->AddStack(
					FInventoryStack(5, LoadClass<UQPItemDescriptor>(nullptr, TEXT("/Test/Desc_Extra.Desc_Extra_C"))));
			}
			Autosave(world);
			EXPECT_TRUE(GetAllPlayed(UQPSaveSystem::GetSetAsideDirectoryPath()).IsEmpty());
		}
		FSavedWorld world(TEXT("FlatGround"), TEXT("?continue=Friends"));
		Autosave(world);
		EXPECT_EQ(1, GetAllPlayed(UQPSaveSystem::GetSetAsideDirectoryPath()).Num());
	}
}

TEST_F(Autosaves, DoNotOverwriteAnotherGameWithTheSameName)
{
	{
		FSavedWorld world(TEXT("FlatGround"), TEXT("?sessionName=Friends"));
		Autosave(world);
	}
	const TArray<int32> played = GetAllPlayed(UQPSaveSystem::GetSaveDirectoryPath());
	{
		FSavedWorld world(TEXT("FlatGround"), TEXT("?sessionName=Later"));
		world.Step(1.f, 99);
		world.Save(TEXT("Later"));
	}
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Later"));
	world->GetAuthGameMode<AQPGameMode>()->SetSaveSessionName(TEXT("Friends"));
	for (int32 round = 0; round < 4; ++round)
	{
		Autosave(world);
	}
	TArray<int32> aside = played;
	EXPECT_EQ(aside, GetAllPlayed(UQPSaveSystem::GetSetAsideDirectoryPath()));

	// The file with this name belonged to another game, so the first save moves it aside.
	aside.Add(GetPlayed(GetFile(TEXT("Later"))));
	world.Save(TEXT("Later"));
	world.Save(TEXT("Later"));
	EXPECT_EQ(aside, GetAllPlayed(UQPSaveSystem::GetSetAsideDirectoryPath()));

	EXPECT_TRUE(UQPSaveSession::IsGameFree(TEXT("../../../elsewhere/Friends"))) << "a name from a save that somebody passed on";
	EXPECT_FALSE(IFileManager::Get().DirectoryExists(*(FPlatformProcess::UserSettingsDir() / TEXT("elsewhere"))));
}

TEST_F(Autosaves, AreMadeWhenThePlayerLeavesTheWorld)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	FNetBench bench({.Map = TEXT("FlatGround"),
		.Options = TEXT("?sessionName=Friends"),
		.GameInstance = UQPGameInstance::StaticClass(),
		.IsDedicated = false});
	bench.Step(32 * 3);
	bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Friends_autosave_0"));
	const TCHAR* const ways[] = {TEXT("FlatGround?loadgame=Friends_autosave_0"), TEXT("Menu")};
	for (int32 numSaves = 1; const TCHAR* const way : ways)
	{
		bench.Step(32 * 3);
		GEngine->SetClientTravel(bench.Server.GetWorld(), way, TRAVEL_Absolute);
		bench.Step(2);
		WaitForBackgroundTasks();
		const TArray<int32> played = GetAllPlayed(UQPSaveSystem::GetSaveDirectoryPath() / TEXT("common"));
		ASSERT_EQ(++numSaves, played.Num()) << FString(way);
		EXPECT_GE(played[1], 5) << "what he has played";
		EXPECT_LT(GetPlayed(GetFile(TEXT("Friends_autosave_0"))), 5) << "what he goes on with";
	}
	EXPECT_TRUE(bench.Server->GetAuthGameMode<AQPGameMode>()->IsMainMenuGameMode());

	// The disk fails while the player plays, and while he leaves. The chat and the menu show the errors.
	GEngine->SetClientTravel(bench.Server.GetWorld(), TEXT("FlatGround"), TRAVEL_Absolute);
	bench.Step(32);
	const auto reads = [&bench](const TCHAR* text)
	{
		TArray<FChatMessageStruct> messages;
		AQPChatManager::Get(bench.Server)->GetReceivedChatMessages(messages);
		return messages.ContainsByPredicate(
			[text](const FChatMessageStruct& message) { return message.MessageString.Contains(text); });
	};
	bench.Server->ServerTravel(TEXT("FlatGround?loadgame=Missing"), true);
	EXPECT_TRUE(bench.StepUntil([&] { return reads(TEXT("There is no save")); }));
	for (const TCHAR* const options : {TEXT("?continue=Friends"), TEXT("?loadgame=Friends_autosave_0")})
	{
		bench.Server->ServerTravel(FString(TEXT("Camp")) + options, true);
		const FString advice = FString::Printf(TEXT("Start with \"FlatGround%s\""), options);
		EXPECT_TRUE(bench.StepUntil([&] { return reads(*advice); })) << advice;
	}
	IFileManager::Get().DeleteDirectory(*UQPSaveSystem::GetSaveDirectoryPath(), false, true);
	FFileHelper::SaveStringToFile(TEXT("no folder"), *UQPSaveSystem::GetSaveDirectoryPath().LeftChop(1));
	bench.Server->GetAuthGameMode<AQPGameMode>()->GetSaveSession()->Autosave();
	EXPECT_TRUE(bench.StepUntil([&] { return reads(TEXT("could not be saved")); }));
	GEngine->SetClientTravel(bench.Server.GetWorld(), TEXT("Menu"), TRAVEL_Absolute);
	EXPECT_TRUE(bench.StepUntil(
		[&]
		{
			const AQPMainMenuHUD* const hud = Cast<AQPMainMenuHUD>(bench.Server.GetController()->GetHUD());
			return hud && hud->GetBaseUI() && hud->GetBaseUI()->GetPopup();
		}));
	IFileManager::Get().Delete(*UQPSaveSystem::GetSaveDirectoryPath().LeftChop(1));
}

TEST_F(Autosaves, LetEachCommandEndAnUnsavedGameOnlyTheSecondTime)
{
	FSavedWorld world(TEXT("FlatGround"), TEXT("?sessionName=Friends"));
	world.Step();
	const FString folder = UQPSaveSystem::GetSaveDirectoryPath().LeftChop(1);
	for (const TCHAR* const moment : {TEXT("at first"), TEXT("half a minute later")})
	{
		IFileManager::Get().DeleteDirectory(*folder, false, true);
		FFileHelper::SaveStringToFile(TEXT("no folder"), *folder);
		// The second `quit` was typed before the answer to the first one.
		for (const TCHAR* const command : {TEXT("quit"), TEXT("quit"), TEXT("Press Leave")})
		{
			EXPECT_TRUE(world.GetSession().SaveBeforeCommand(command).Contains(command)) << FString(moment);
		}
		world.Step();
		EXPECT_EQ(TEXT(""), world.GetSession().SaveBeforeCommand(TEXT("quit"))) << FString(moment);
		IFileManager::Get().Delete(*folder);
		world.Step(0.25f, 121);
	}
	EXPECT_EQ(TEXT(""), world.GetSession().SaveBeforeCommand(TEXT("quit")));
	EXPECT_EQ(1, GetAllPlayed(folder).Num()) << "the file is complete before the game ends";

	// Without a main menu, `Press Leave` does not end the world. So it has to be saved again later.
	for (const int32 numSaves : {1, 2})
	{
		world.GetSession().AutosaveBeforeLeaving(FString());
		UQPSaveSession::WaitForFiles();
		EXPECT_EQ(numSaves, GetAllPlayed(folder).Num());
		world.Step(1.f, 2);
	}
}

TEST_F(Autosaves, KeepTheOldestAfterItWasLoaded)
{
	FNetBench bench({.Map = TEXT("FlatGround"),
		.Options = TEXT("?sessionName=Friends"),
		.GameInstance = UQPGameInstance::StaticClass(),
		.IsDedicated = false});
	// Creates the maximum number of autosaves. The next one replaces an older one.
	for (const TCHAR* const name : {TEXT("Friends_autosave_0"), TEXT("Friends_autosave_1"), TEXT("Friends_autosave_2")})
	{
		bench.Step(32 * 2);
		bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(name);
		WaitForBackgroundTasks();
	}
	const FString oldest = GetFile(TEXT("Friends_autosave_0"));
	const int32 played = GetPlayed(oldest);
	bench.Step(32 * 2);
	GEngine->SetClientTravel(bench.Server.GetWorld(), TEXT("FlatGround?loadgame=Friends_autosave_0"), TRAVEL_Absolute);
	bench.Step(2);
	WaitForBackgroundTasks();
	EXPECT_EQ(GetPlayed(oldest), played);
	EXPECT_GT(GetAllPlayed(UQPSaveSystem::GetSaveDirectoryPath() / TEXT("common")).Last(), played + 5)
		<< "what was left is kept, too";
}

// Files that were moved aside

static FString ListAside(const FString& folder)
{
	TArray<FString> names;
	IFileManager::Get().FindFiles(names, *(UQPSaveSystem::GetSetAsideDirectoryPath() / folder), nullptr);
	names.Sort();
	return FString::Join(names, TEXT(" "));
}

/** Creates a file as if it had been set aside some days ago. */
static void PutAside(const FString& path, double daysAgo, int32 numBytes = 1)
{
	TArray<uint8> bytes;
	bytes.SetNumZeroed(numBytes);
	const FString file = UQPSaveSystem::GetSetAsideDirectoryPath() / path;
	FFileHelper::SaveArrayToFile(bytes, *file);
	IFileManager::Get().SetTimeStamp(*file, FDateTime::UtcNow() - FTimespan::FromDays(daysAgo));
}

TEST_F(Autosaves, LimitTheNumberOfFilesMovedAside)
{
	struct FKind
	{
		const TCHAR* Folder;
		const TCHAR* Extension;
		int32 Most;
	};
	const FKind kinds[] = {{TEXT("server"), TEXT(".sav"), 100}, {TEXT("blueprints/Friends"), TEXT(".qbp"), 1000}};
	for (const auto& [folder, extension, most] : kinds)
	{
		const FString folderAside = FPaths::GetCleanFilename(folder);
		for (int32 age = 1; age <= most; ++age)
		{
			PutAside(folderAside / FString::Printf(TEXT("Junk %d"), age) + extension, age);
		}
		// A player deletes a file that is older than all others.
		const FString file = UQPSaveSystem::GetSaveDirectoryPath() / folder / TEXT("Hall") + extension;
		ASSERT_TRUE(FFileHelper::SaveArrayToFile(TArray<uint8>{1}, *file));
		IFileManager::Get().SetTimeStamp(*file, FDateTime(2020, 1, 2, 3, 4, 5));
		ASSERT_TRUE(FQPSavePlatform::SetAside(file));
		const FString names = ListAside(folderAside);
		EXPECT_TRUE(names.StartsWith(FString(TEXT("Hall-2020.01.02-03.04.05")) + extension)) << names;
		EXPECT_TRUE(names.Contains(FString::Printf(TEXT("Junk %d."), most - 1))) << names;
		EXPECT_FALSE(names.Contains(FString::Printf(TEXT("Junk %d."), most))) << names;
	}
}

TEST_F(Autosaves, DeleteFilesMovedAsideWhenTheDiskIsFull)
{
	constexpr int32 numBytes = 8 << 20;
	FSavedWorld world(TEXT("FlatGround"), TEXT("?sessionName=Friends"));
	Autosave(world);
	PutAside(TEXT("server/Oldest.sav"), 20, numBytes);
	PutAside(TEXT("server/Older.sav"), 10, numBytes);
	PutAside(TEXT("server/Mistake.sav"), 1, numBytes);
	PutAside(TEXT("Friends/From a guest.qbp"), 0, numBytes);
	const TGuardValue<TOptional<uint64>> fullDisk(FProcessFacts::Get().FreeDiskSpace, 0);
	for (const TCHAR* const left : {TEXT("Mistake.sav Older.sav"), TEXT("Mistake.sav"), TEXT("Mistake.sav")})
	{
		EXPECT_EQ(TEXT("From a guest.qbp"), ListAside(TEXT("Friends")));
		Autosave(world);
		EXPECT_EQ(left, ListAside(TEXT("server")));
	}
	EXPECT_EQ(TEXT(""), ListAside(TEXT("Friends")));
	PutAside(TEXT("server/Small.sav"), 10);
	Autosave(world);
	EXPECT_EQ(TEXT("Mistake.sav Small.sav"), ListAside(TEXT("server"))) << "it would not be enough";
}

TEST_F(Autosaves, DoNotOverwriteAGameWithTheNameOfSomebodyElsesGame)
{
	FSavedWorld(TEXT("FlatGround"), TEXT("?sessionName=Friends")).Save(TEXT("Present"));
	{
		FSavedWorld world(TEXT("FlatGround"), TEXT("?sessionName=Friends"));
		world.Step(1.f, 99);
		Autosave(world);
	}
	const int32 own = GetPlayed(GetFile(TEXT("Friends_autosave_0")));
	FSavedGame present(TEXT("Present"));
	present.Header.SaveDateTime = FDateTime::UtcNow() + FTimespan::FromHours(1.0);
	WriteSave(TEXT("Present"), present.Header, present.Bytes);

	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Present"));
	for (int32 round = 0; round < 4; ++round)
	{
		Autosave(world);
	}
	EXPECT_EQ(TArray<int32>{own}, GetAllPlayed(UQPSaveSystem::GetSetAsideDirectoryPath()));
}

/** Everybody who has joined a game knows its identifier, and can put it into a save. */
TEST_F(Autosaves, DoNotOverwriteAGameWhoseIdentifierIsInSomebodyElsesSave)
{
	{
		FSavedWorld world(TEXT("FlatGround"), TEXT("?sessionName=Friends"));
		for (int32 round = 0; round < 3; ++round)
		{
			world.Step(1.f, 99);
			Autosave(world);
		}
	}
	const TArray<int32> own = GetAllPlayed(UQPSaveSystem::GetSaveDirectoryPath());
	FSavedGame forged(TEXT("Friends_autosave_2"));
	forged.Header.SaveDateTime = FDateTime::UtcNow() + FTimespan::FromHours(1.0);
	WriteSave(TEXT("Present"), forged.Header, forged.Bytes);
	// The copies of these files must not push out those of the player's own saves.
	for (int32 number = 0; number < 150; ++number)
	{
		WriteSave(FString::Printf(TEXT("Friends_autosave_%05d"), number), forged.Header, TArray64<uint8>());
	}
	{
		FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Present"));
		for (int32 round = 0; round < 4; ++round)
		{
			Autosave(world);
		}
	}
	EXPECT_EQ(own, GetAllPlayed(UQPSaveSystem::GetSetAsideDirectoryPath()));

	FSavedWorld world(TEXT("FlatGround"), TEXT("?continue=Friends"));
	for (int32 round = 0; round < 4; ++round)
	{
		Autosave(world);
	}
	EXPECT_EQ(own, GetAllPlayed(UQPSaveSystem::GetSetAsideDirectoryPath())) << "and none of the saves that follow";
}

TEST_F(Autosaves, AreWrittenEvenIfAFolderHasTheSameName)
{
	const FString file = GetFile(TEXT("Friends_autosave_0"));
	ASSERT_TRUE(FFileHelper::SaveStringToFile(TEXT("kept"), *(file / TEXT("Note.txt"))));
	FSavedWorld world(TEXT("FlatGround"), TEXT("?sessionName=Friends"));
	Autosave(world);
	EXPECT_NE(-1, GetPlayed(file));
	TArray<FString> kept;
	IFileManager::Get().FindFilesRecursive(kept, *UQPSaveSystem::GetSaveDirectoryPath(), TEXT("Note.txt"), true, false);
	EXPECT_EQ(1, kept.Num());
}

TEST_F(Autosaves, AreNewerThanALoadedSaveWithAnImpossibleTime)
{
	for (const FDateTime time : {FDateTime(INT64_MAX), FDateTime(9000, 1, 1)})
	{
		DeleteAll();
		FSavedWorld(TEXT("FlatGround"), TEXT("?sessionName=Friends")).Save(TEXT("Present"));
		FSavedGame present(TEXT("Present"));
		present.Header.SaveDateTime = time;
		WriteSave(TEXT("Present"), present.Header, present.Bytes);
		{
			FSavedWorld world(TEXT("FlatGround"), TEXT("?continue=Friends"));
			Autosave(world);
		}
		EXPECT_EQ(TEXT("Friends_autosave_0"), GetNewest());
	}
}

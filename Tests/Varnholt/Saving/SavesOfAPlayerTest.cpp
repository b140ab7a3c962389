#include "Async/TaskGraphInterfaces.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "HAL/FileManager.h"
#include "HAL/PlatformMisc.h"
#include "Misc/App.h"
#include "Misc/FileHelper.h"
#include "Modules/ModuleManager.h"
#include "NetBench.h"
#include "Online/QPOnlineAccountHelpers.h"
#include "Online/QPSessionSettings.h"
#include "Online/QPSessionSettingsModel.h"
#include "Player/QPPlayerControllerBase.h"
#include "Player/QPPlayerState.h"
#include "SavedGame.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "Serialization/MemoryWriter.h"
#include "SessionDefinition.h"
#include "TestWorld.h"
#include "UObject/Package.h"

#include <gtest/gtest.h>

// Save files, and what menus do with them

static TArray64<uint8> MakeFile(FSaveHeader header)
{
	TArray<uint8> bytes;
	FMemoryWriter writer(bytes);
	header.SaveVersion = FMath::Max(header.SaveVersion, FSaveHeader::OldestUsableSave);
	UQPSaveSession::SerializeHeader(writer, header);
	return TArray64<uint8>(bytes);
}

static void WriteHeader(const FString& directory, const TCHAR* saveName, const TCHAR* sessionName, int64 time = 1)
{
	FSaveHeader header;
	header.SessionName = sessionName;
	header.SaveDateTime = FDateTime(time);
	FFileHelper::SaveArrayToFile(MakeFile(header), *(directory / saveName + TEXT(".sav")));
}

/** Returns the names of the files in a folder, in alphabetical order. */
static FString List(const FString& directory)
{
	TArray<FString> names;
	IFileManager::Get().FindFiles(names, *directory, nullptr);
	names.Sort();
	return FString::Join(names, TEXT(" "));
}

TEST(SaveFiles, KeepTheOldSaveUntilTheNewOneIsThere)
{
	const FString folder = UQPSaveSystem::GetSaveDirectoryPath() / TEXT("common/");
	const FString backups = UQPSaveSystem::GetBackupSaveDirectoryPath();
	const FString file = folder / TEXT("A.sav");
	const auto write = [&file](uint8 content, bool isAutosave)
	{ return FQPSavePlatform::WriteSaveGame(TArray64<uint8>{content}, file, isAutosave, true); };
	const auto read = [](const FString& path)
	{
		TArray64<uint8> bytes;
		FQPSavePlatform::ReadSaveGame(path, bytes);
		return bytes;
	};
	EXPECT_TRUE(write(1, false));
	FFileHelper::SaveArrayToFile(TArray64<uint8>{9}, *(folder / TEXT("A_BACK000.sav")));
	EXPECT_TRUE(write(2, true));
	EXPECT_EQ(TEXT("A.sav A_BACK000.sav"), List(folder));
	EXPECT_EQ(TArray64<uint8>{9}, read(folder / TEXT("A_BACK000.sav"))) << "what a run left that was killed";
	EXPECT_EQ(TEXT(""), List(backups)) << "neither a new save nor an autosave has one";

	EXPECT_TRUE(write(3, false));
	const FString backup = List(backups);
	EXPECT_TRUE(backup.StartsWith(TEXT("A-")) && backup.EndsWith(TEXT(".sav"))) << backup;
	EXPECT_EQ(TArray64<uint8>{3}, read(backups / backup));
	EXPECT_FALSE(FQPSavePlatform::WriteSaveGame({}, file, false, true)) << "an empty file is no save";
	EXPECT_EQ(TArray64<uint8>{3}, read(file));
	EXPECT_EQ(TEXT("A.sav A_BACK000.sav"), List(folder));
}

TEST(SaveFiles, LongestValidNameLeavesRoomForBackups)
{
	FString name = TEXT("x");
	while (UQPSaveSystem::IsValidSaveName(name + TEXT("x")) && name.Len() < 1000)
	{
		name += TEXT("x");
	}
	const FString file = UQPSaveSystem::GetSaveDirectoryPath() / TEXT("common") / name + TEXT(".sav");
	for (const bool isAutosave : {true, true, false, false})
	{
		EXPECT_TRUE(FQPSavePlatform::WriteSaveGame({1}, file, isAutosave, true)) << name.Len();
	}
	EXPECT_TRUE(FQPSavePlatform::DeleteSaveGame(file));
}

/** Otherwise, a small archive that unpacks to a file of gigabytes could end the program as soon as the main menu lists it. */
TEST(SaveFiles, WithExtremelyLongTextsAreNotRead)
{
	const FString folder = UQPSaveSystem::GetSaveDirectoryPath() / TEXT("common/");
	FSaveHeader header;
	for (const int32 length : {100'000, 10'000'000})
	{
		TArray<TCHAR> text;
		text.Init(TEXT('x'), length);
		WriteHeader(folder, TEXT("Long"), *FString(FStringView(text.GetData(), length)));
		EXPECT_EQ(length == 100'000, UQPSaveSession::ReadFileHeader(folder / TEXT("Long.sav"), header));
	}
	IFileManager::Get().Delete(*(folder / TEXT("Long.sav")));
}

TEST(SaveFiles, LeftoverTemporaryFilesAreRestoredOrDeleted)
{
	const FString folder = UQPSaveSystem::GetSaveDirectoryPath() / TEXT("common/");
	for (const TCHAR* const name : {TEXT("A"), TEXT("A_BACK000"), TEXT("A_BACK001"), TEXT("Lost_BACK007"), TEXT("MY_BACK")})
	{
		WriteHeader(folder, name, name);
		IFileManager::Get().SetTimeStamp(*(folder / name + TEXT(".sav")), FDateTime(2026, 1, 1));
	}
	WriteHeader(folder, TEXT("B_BACK000"), TEXT("Valley")); // as if somebody was saving at this moment
	const FTestWorld world({.GameInstance = UQPGameInstance::StaticClass()});
	EXPECT_EQ(TEXT("A.sav B_BACK000.sav Lost.sav MY_BACK.sav"), List(folder));
	EXPECT_EQ(3, UQPSaveSystem::Get(world)->NativeEnumerateSaveGamesSync().Num());
	FSaveHeader header;
	EXPECT_TRUE(UQPSaveSession::ReadFileHeader(folder / TEXT("A.sav"), header));
	EXPECT_EQ(TEXT("A"), header.SessionName) << "an old copy does not replace it";
}

TEST(SaveFiles, RejectNamesReservedForTemporaryFiles)
{
	const FTestWorld world({.GameMode = AQPGameMode::StaticClass(), .GameInstance = UQPGameInstance::StaticClass()});
	for (const TCHAR* const name :
		{TEXT("Base"), TEXT("Base_BACK001"), TEXT("base_back002"), TEXT("Base_BACK"), TEXT("_BACK003")})
	{
		world->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(name);
	}
	WaitForBackgroundTasks();
	EXPECT_EQ(TEXT("_BACK003.sav Base.sav Base_BACK.sav"), List(FQPSavePlatform::GetCommonSaveDirectoryPath(world)));
	EXPECT_EQ(3, UQPSaveSystem::Get(world)->NativeEnumerateSaveGamesSync().Num());
}

TEST(SaveFiles, HaveThreeBackupsAtMost)
{
	const FString folder = UQPSaveSystem::GetBackupSaveDirectoryPath();
	const TCHAR* const fromOldToNew[] = {TEXT("D"), TEXT("A"), TEXT("C"), TEXT("E"), TEXT("B")};
	for (int32 age = 0; const TCHAR* const name : fromOldToNew)
	{
		const FString file = folder / name + TEXT(".sav");
		FFileHelper::SaveArrayToFile(TArray<uint8>{1}, *file);
		IFileManager::Get().SetTimeStamp(*file, FDateTime(2026, 1, 1 + age++));
	}
	const FTestWorld world({.GameInstance = UQPGameInstance::StaticClass()});
	EXPECT_EQ(TEXT("B.sav C.sav E.sav"), List(folder));
}

TEST(SaveFiles, AreStoredInTheFolderOfTheAccount)
{
	const FString root = UQPSaveSystem::GetSaveDirectoryPath();
	const FString account = TEXT("76561190000000001");
	// A build for no particular store, as before and after this test.
	const TGuardValue<FString> store(FProcessFacts::Get().CustomConfig, FString());
	WriteHeader(root / TEXT("common"), TEXT("Old"), TEXT("Valley"));
	WriteHeader(root / TEXT("common"), TEXT("Both"), TEXT("Common"));
	const FTestWorld world({.GameInstance = UQPGameInstance::StaticClass()});
	FString folder;
	EXPECT_FALSE(FQPSavePlatform::GetUserSaveDirectoryPath(world, folder));
	EXPECT_EQ(root / TEXT("common/"), folder);

	// This account id belongs to another store, and was stored without the name of that store. It is used again at the end of the test.
	const FString epicAccount = TEXT("0123456789abcdef0123456789abcdef");
	FQPOnlineAccountHelpers::StoreLastLoginId(epicAccount);
	FProcessFacts::Get().CustomConfig = TEXT("Steam");
	EXPECT_FALSE(FQPSavePlatform::GetUserSaveDirectoryPath(world, folder));
	FQPOnlineAccountHelpers::StoreLastLoginId(account);
	ASSERT_TRUE(FQPSavePlatform::GetUserSaveDirectoryPath(world, folder));
	EXPECT_EQ(root / account + TEXT("/"), folder);

	WriteHeader(folder, TEXT("Both"), TEXT("Mine"));
	UQPSaveSystem& saves = *UQPSaveSystem::Get(world);
	FSaveHeader header;
	ASSERT_TRUE(saves.LoadSaveGameHeaderSync(TEXT("Both"), header));
	EXPECT_EQ(TEXT("Mine"), header.SessionName);
	for (const TCHAR* const name : {TEXT("Old"), TEXT("Both"), TEXT("New")})
	{
		// New saves do not go to the common folder, because saves in the account's folder are loaded first.
		EXPECT_FALSE(FQPSavePlatform::CheckSaveInCommon(world, name)) << FString(name);
	}
	EXPECT_EQ(TEXT("Both.sav Old.sav"), List(folder));
	EXPECT_EQ(TEXT("Both.sav"), List(root / TEXT("common")));
	const TArray<FSaveHeader> list = saves.NativeEnumerateSaveGamesSync();
	const FSaveHeader* const other =
		list.FindByPredicate([](const FSaveHeader& save) { return save.SessionName == TEXT("Common"); });
	ASSERT_TRUE(other);
	FString path;
	EXPECT_TRUE(UQPSaveSystem::GetAbsolutePathForSaveGame(world, TEXT("Both"), path, true));
	EXPECT_EQ(root / TEXT("common/Both.sav"), path) << "loads the one that was picked";
	EXPECT_TRUE(saves.LoadSaveGameHeaderSync(TEXT("Both"), header, true));
	EXPECT_EQ(TEXT("Common"), header.SessionName);
	saves.DeleteSaveFile(*other, {});
	EXPECT_EQ(TEXT("Both.sav Old.sav"), List(folder)) << "deletes the one that was picked";
	EXPECT_EQ(TEXT(""), List(root / TEXT("common")));

	FProcessFacts::Get().CustomConfig = TEXT("EGS");
	ASSERT_TRUE(FQPSavePlatform::GetUserSaveDirectoryPath(world, folder));
	EXPECT_EQ(root / epicAccount + TEXT("/"), folder);

	// The program remembers the accounts, so it has to forget them before the next test.
	for (const TCHAR* const name : {TEXT("EGS"), TEXT("Steam")})
	{
		FProcessFacts::Get().CustomConfig = name;
		FQPOnlineAccountHelpers::StoreLastLoginId(FString());
	}
}

TEST(SaveLists, ListTheExistingSaves)
{
	const FString folder = UQPSaveSystem::GetSaveDirectoryPath() / TEXT("common/");
	WriteHeader(folder, TEXT("b"), TEXT("x"), 1);
	WriteHeader(folder, TEXT("A"), TEXT("X"), 2);
	WriteHeader(folder, TEXT("c"), TEXT("y"), 3);
	FFileHelper::SaveArrayToFile(TArray<uint8>{1, 2, 3}, *(folder / TEXT("Broken.sav")));
	const FTestWorld world({.GameInstance = UQPGameInstance::StaticClass()});
	UQPSaveSystem& saves = *UQPSaveSystem::Get(world);
	TArray<FString> lists;
	const auto ask = [&]
	{
		saves.NativeEnumerateSessionsAsync(UQPSaveSystem::FOnEnumerateSessionsComplete::CreateLambda(
			[&lists](bool, const TArray<FSessionSaveStruct>& sessions, int32 current)
			{
				FString text = FString::FromInt(current);
				for (const FSessionSaveStruct& session : sessions)
				{
					text += TEXT(" ") + session.SessionName + TEXT(":");
					for (const FSaveHeader& save : session.SaveHeaders)
					{
						text += save.SaveName;
					}
				}
				lists.Add(text);
			}));
	};
	const auto wait = []
	{
		WaitForBackgroundTasks();
		PumpGameThreadTasks();
	};
	ask();
	wait();
	ask();
	wait();
	// The spelling of the session name depends on the order of the files.
	EXPECT_EQ(TEXT("-1 y:c x:Ab, -1 y:c x:Ab"), FString::Join(lists, TEXT(", "))) << "each question has one answer";
	EXPECT_TRUE(saves.IsSessionNameUsed(TEXT("Y")));

	TArray<FSaveHeader> headers = saves.NativeEnumerateSaveGamesSync();
	const auto sort = [&headers](ESaveSortMode mode, ESaveSortDirection direction)
	{
		UQPSaveSystem::SortSaves(headers, mode, direction);
		FString names;
		for (const FSaveHeader& header : headers)
		{
			names += header.SaveName;
		}
		return names;
	};
	EXPECT_EQ(TEXT("cbA"), sort(ESaveSortMode::SSM_Name, ESaveSortDirection::SSD_Descending));
	EXPECT_EQ(TEXT("bAc"), sort(ESaveSortMode::SSM_Time, ESaveSortDirection::SSD_Ascending));
	FString session;
	EXPECT_EQ(ESaveExists::SE_ExistsInSameSession, UQPSaveSystem::GetCachedSaveExists(headers, TEXT("a"), TEXT("x"), session));
	EXPECT_EQ(ESaveExists::SE_ExistsInOtherSession, UQPSaveSystem::GetCachedSaveExists(headers, TEXT("c"), TEXT("x"), session));
	EXPECT_EQ(TEXT("y"), session);

	// File names come from menus, from server admins and from files of other players.
	FFileHelper::SaveArrayToFile(TArray<uint8>{1}, *(folder / TEXT("../Precious.sav")));
	bool isDeleted = false;
	saves.DeleteSaveFiles({TEXT("../Precious"), TEXT("Nothing"), TEXT("b"), TEXT("A")},
		UQPSaveSystem::FOnDeleteSaveGamesComplete::CreateLambda([&isDeleted](bool success, void*) { isDeleted = success; }),
		nullptr);
	EXPECT_TRUE(isDeleted);
	EXPECT_EQ(TEXT("Broken.sav c.sav"), List(folder));
	EXPECT_TRUE(IFileManager::Get().FileExists(*(folder / TEXT("../Precious.sav"))));
	wait();
	EXPECT_FALSE(saves.IsSessionNameUsed(TEXT("x"))) << "listed anew";
}

namespace
{
	/** A player in front of the menu. */
	struct FMenus : testing::Test
	{
		static void SetUpTestSuite() { FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt")); }

		FNetBench Bench{{.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass(), .IsDedicated = false}};

		AQPGameMode& GetMode() { return *Bench.Server->GetAuthGameMode<AQPGameMode>(); }
		AQPPlayerControllerBase* GetPlayer() { return Cast<AQPPlayerControllerBase>(Bench.Server.GetController()); }
		bool WaitForGame(const TCHAR* sessionName, const TCHAR* saveName)
		{
			return Bench.StepUntil(
				[&] {
					return GetMode().GetSaveSessionName() == sessionName && GetMode().GetLoadData().SaveName == saveName &&
						   GetPlayer();
				},
				5);
		}
	};
}

TEST_F(FMenus, GamesCanBeStartedLoadedAndMadePrivate)
{
	ASSERT_TRUE(Bench.StepUntil([&] { return GetPlayer() != nullptr; }));
	const FString unnamed = GetMode().GetSaveSessionName();
	EXPECT_TRUE(unnamed.StartsWith(TEXT("FlatGround 20"))) << unnamed << ": the list of saves shows map and time";
	FCreateNewGameParameters parameters;
	parameters.ExtraOptions.Add(TEXT("DayLength"), TEXT("7"));
	parameters.StartingLocation = TEXT("Landing");
	parameters.bSkipOnboarding = true;
	GetPlayer()->GetLocalSaveManager()->CreateNewGame(TEXT("Valley"), FSoftObjectPath(), parameters, GetPlayer());
	ASSERT_TRUE(WaitForGame(TEXT("Valley"), TEXT("")));
	EXPECT_EQ(TEXT("/Game/Maps/Landing"), Bench.Server->GetOutermost()->GetName()) << "where new games begin";
	EXPECT_EQ(7, GetMode().GetDayLength());
	EXPECT_TRUE(GetMode().OptionsString.Contains(TEXT("startloc=Landing")));
	EXPECT_TRUE(GetMode().ShouldSkipOnboarding());
	parameters.StartingLocation.Reset();
	GetPlayer()->GetLocalSaveManager()->CreateNewGame(
		TEXT("Plain"), FSoftObjectPath(TEXT("/Game/Maps/FlatGround.FlatGround")), parameters, GetPlayer());
	ASSERT_TRUE(WaitForGame(TEXT("Plain"), TEXT("")));
	GetMode().TriggerWorldSave(TEXT("Base #1"));
	WaitForBackgroundTasks();

	UQPSaveSystem& saves = *UQPSaveSystem::Get(Bench.Server.GetWorld());
	FSaveHeader save;
	ASSERT_TRUE(saves.LoadSaveGameHeaderSync(TEXT("Base #1"), save));
	// A save from somebody else may contain hostile options.
	save.MapOptions += TEXT("?loadgame=Other?startloc=Hell #1?LoginId=Eve?NightLength=3?Name=Hell");
	const auto load = [&]
	{ return GetPlayer()->GetLocalSaveManager()->LoadSaveFile(save, {.bEnableAdvancedGameSettings = true}, GetPlayer()); };
	const USessionMigrationSequence* const way = load();
	EXPECT_EQ(way, load()) << "a double click begins one world";
	ASSERT_TRUE(WaitForGame(TEXT("Plain"), TEXT("Base #1")));
	EXPECT_EQ(TEXT("/Game/Maps/FlatGround"), Bench.Server->GetOutermost()->GetName()) << "the map of the save";
	EXPECT_TRUE(GetMode().GetLoadData().IsLoadingSave);
	EXPECT_EQ(7, GetMode().GetDayLength());
	EXPECT_EQ(3, GetMode().GetNightLength());
	EXPECT_FALSE(GetMode().OptionsString.Contains(TEXT("Hell")));
	EXPECT_EQ(FPlatformMisc::GetLoginId(), GetPlayer()->GetPlayerState<AQPPlayerState>()->GetClientIdentity().OfflineId);
	EXPECT_TRUE(AQPGameState::Find(Bench.Server.GetWorld())->IsCreativeModeEnabled());
	EXPECT_EQ(NM_ListenServer, Bench.Server->GetNetMode());

	// A private session is another type of session, so the game has to restart in it.
	UQPSessionSettings& settings = *Bench.Server.GetGameInstance().GetSubsystem<UQPSessionSettings>();
	UQPSessionSettingsModel* const model = settings.MakeSessionSettingsModel(&GetMode());
	EXPECT_FALSE(model->RequiresSessionRestart() || model->HasPendingSessionDefinition() || model->HasPendingSessionProfile());
	USessionDefinition* const alone = settings.SessionDefinitionFromProfilePath({TEXT("PrivateSession/Hidden")});
	const TGuardValue<TArray<FSessionSettingsProfile>> profiles(alone->Profiles, {alone->Profiles[0], {TEXT("Quiet"), {}}});
	model->SetSessionDefinition(alone);
	model->SetSessionProfile({TEXT("PrivateSession/Quiet")});
	model->SetSessionName(TEXT("Hills"));
	EXPECT_TRUE(model->RequiresSessionRestart() && model->HasPendingSessionProfile() && model->HasPendingSessionName());
	GetMode().GetSaveSession()->SaveGame(TEXT("Meanwhile"), {});
	settings.ApplySettingsModel(model);
	ASSERT_TRUE(WaitForGame(TEXT("Hills"), TEXT("Base #1_continue"))) << "as soon as the other save is there";
	EXPECT_EQ(NM_Standalone, Bench.Server->GetNetMode());
	EXPECT_EQ(TEXT("Quiet"), settings.GetCurrentProfileForSessionDefinition(settings.GetActiveSessionDefinition()).ToString());
}

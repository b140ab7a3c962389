#include "Blueprints/QPBlueprintCategory.h"
#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintRemoteCallObject.h"
#include "Blueprints/QPBlueprintShortcut.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Containers/StringConv.h"
#include "DrawnFactory.h"
#include "Engine/Texture2D.h"
#include "EngineUtils.h"
#include "Framework/QPGameMode.h"
#include "HAL/FileManager.h"
#include "Interface/QPIconDatabaseSubsystem.h"
#include "JoinedPlayers.h"
#include "Misc/FileHelper.h"
#include "Misc/Paths.h"
#include "Misc/SecureHash.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPShoppingListComponent.h"
#include "Progression/QPShoppingListObject.h"
#include "ProxmeshInstanceHandle.h"
#include "SampleContent.h"
#include "SaveArchives.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "ScreenKeys.h"

#include <filesystem>
#include <fstream>

// Copies of the server's blueprints on the clients

namespace
{
	class ClientBlueprints : public FJoinedPlayersTest
	{
	protected:
		static AQPBlueprintSubsystem& GetBlueprints(const FNetMachine& machine)
		{
			return *AQPBlueprintSubsystem::Get(machine.GetWorld());
		}
		static UQPBlueprintDescriptor* Find(const FNetMachine& machine, const TCHAR* name)
		{
			AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(machine.GetWorld());
			return blueprints ? blueprints->GetBlueprintDescriptorByName(name) : nullptr;
		}
		/** Returns true if the client's copy equals the server's file byte by byte. */
		bool IsSame(const FNetMachine& client, const TCHAR* name) const
		{
			return ReadFile(client, name) == ReadFile(Bench.Server, name);
		}
		static FString ReadFile(const FNetMachine& machine, const TCHAR* name)
		{
			return machine.Do(
				[&]
				{
					TArray<uint8> bytes;
					const FString path = GetBlueprints(machine).GetSessionBlueprintPath() / name + TEXT(".qbp");
					return FPaths::FileExists(path) && FFileHelper::LoadFileToArray(bytes, *path)
							   ? FMD5::HashBytes(bytes.GetData(), bytes.Num())
							   : FString();
				});
		}
	};
}

TEST_F(ClientBlueprints, ArriveDespiteLagAndPacketLoss)
{
	ASSERT_TRUE(StoreFloors(Bench.Server, TEXT("Early"), 3));
	// Reads the files again, as a server does when it starts.
	GetBlueprints(Bench.Server).RefreshBlueprintsAndDescriptors();
	Bench.Network.SetConditions({.Delay = 0.075f, .Jitter = 0.02f, .Loss = 0.05f});
	const FNetMachine& ann = Join(TEXT("Ann"));
	ASSERT_TRUE(Bench.StepUntil([&] { return Find(ann, TEXT("Early")) != nullptr; }, 60));
	EXPECT_TRUE(IsSame(ann, TEXT("Early")));
	const FString folder = GetBlueprints(ann).GetSessionBlueprintPath();
	EXPECT_NE(folder, GetBlueprints(Bench.Server).GetSessionBlueprintPath());

	// One blueprint is added later, and one changes while it is being sent.
	ASSERT_TRUE(StoreFloors(Bench.Server, TEXT("Late")));
	Bench.Step(8);
	const int32 oldPrice = Find(ann, TEXT("Early"))->GetCost()[0].Amount;
	ASSERT_TRUE(StoreFloors(Bench.Server, TEXT("Early"), 6));
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBlueprints(ann).IsBlueprintOutdated(Find(ann, TEXT("Early"))); }));
	ASSERT_TRUE(StoreFloors(Bench.Server, TEXT("Late"), 8));
	EXPECT_TRUE(Bench.StepUntil([&] { return IsSame(ann, TEXT("Early")) && IsSame(ann, TEXT("Late")); }, 60));
	EXPECT_EQ(Find(ann, TEXT("Early"))->GetCost()[0].Amount, 2 * oldPrice);
	EXPECT_FALSE(GetBlueprints(ann).IsBlueprintOutdated(Find(ann, TEXT("Early"))));

	// The server and a client change its description and name at the same time.
	FBlueprintRecord record = Find(ann, TEXT("Early"))->GetDescriptorAsRecord();
	record.BlueprintDescription = TEXT("By Ann");
	ann.Do([&] { Find(ann, TEXT("Early"))->UpdateData(record); });
	record.BlueprintDescription = TEXT("By the host");
	record.BlueprintName = TEXT("Late");
	Find(Bench.Server, TEXT("Late"))->UpdateData(record);
	const auto describe = [](const FNetMachine& machine, const TCHAR* name)
	{ return Find(machine, name)->GetDescriptorAsRecord().BlueprintDescription; };
	EXPECT_TRUE(Bench.StepUntil(
		[&] {
			return describe(Bench.Server, TEXT("Early")) == TEXT("By Ann") && describe(ann, TEXT("Late")) == TEXT("By the host");
		}));

	// Ann sorts her blueprints before she has received the newest one.
	ASSERT_TRUE(StoreFloors(Bench.Server, TEXT("New"), 20));
	const auto getOrder = [](const FNetMachine& machine)
	{
		FString names;
		for (const UQPBlueprintDescriptor* const blueprint : GetBlueprints(machine).GetBlueprintsInMenuOrder())
		{
			names += blueprint->GetBlueprintNameAsString() + TEXT(" ");
		}
		return names;
	};
	ann.Do(
		[&]
		{
			UQPBlueprintSubCategory* const all = GetBlueprints(ann).GetSubCategoryForUndefined();
			all->SetBlueprintDescriptors({Find(ann, TEXT("Late")), Find(ann, TEXT("Early"))});
			GetBlueprints(ann).SetBlueprintCategories({all->GetParentCategory()});
		});
	EXPECT_TRUE(Bench.StepUntil([&] { return getOrder(Bench.Server) == TEXT("Late Early New "); }));
	EXPECT_TRUE(Bench.StepUntil([&] { return getOrder(ann) == TEXT("Late Early New "); }, 60));

	ann.Do([&] { GetBlueprints(ann).DeleteBlueprintDescriptor(Find(ann, TEXT("Late"))); });
	EXPECT_TRUE(Bench.StepUntil([&] { return !Find(ann, TEXT("Late")) && !Find(Bench.Server, TEXT("Late")); }));
	EXPECT_TRUE(ReadFile(ann, TEXT("Late")).IsEmpty() && ReadFile(Bench.Server, TEXT("Late")).IsEmpty());
}

TEST_F(ClientBlueprints, IgnoreFilesThatWereNotRequested)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	ASSERT_TRUE(StoreFloors(Bench.Server, TEXT("Real")));
	ASSERT_TRUE(Bench.StepUntil([&] { return IsSame(ann, TEXT("Real")); }));
	const AQPPlayerController* const onServer = Cast<AQPPlayerController>(FindOnServer(TEXT("Ann"))->GetOwner());
	UQPBlueprintRemoteCallObject* const calls = onServer->GetRemoteCallObjectOfClass<UQPBlueprintRemoteCallObject>();
	ASSERT_TRUE(calls);
	const auto listFiles = [&]
	{
		return ann.Do(
			[&]
			{
				// Waits for files that are still being written.
				GetBlueprints(ann).RefreshBlueprintsAndDescriptors();
				TArray<FString> files;
				IFileManager::Get().FindFilesRecursive(
					files, *FPaths::GetPath(GetBlueprints(ann).GetSessionBlueprintPath()), TEXT("*"), true, false);
				return files.Num();
			});
	};
	const int32 numBefore = listFiles();

	FBlueprintRecord evil;
	TArray<uint8> junk;
	junk.SetNumZeroed(512);
	for (const TCHAR* const name : {TEXT("Unasked"), TEXT("../../Escaped"), TEXT("")})
	{
		evil.BlueprintName = name;
		calls->Client_RespondFileDataResponse(junk);
		calls->Client_RespondFinalFileDataResponse(junk, evil);
		calls->Client_RespondFileFailure(name);
		Bench.Step(4);
	}
	EXPECT_EQ(listFiles(), numBefore);

	// The server sends wrong answers to Ann's requests, before the correct ones.
	ASSERT_TRUE(StoreFloors(Bench.Server, TEXT("Wanted"), 9));
	for (int32 frame = 0; frame < 40; ++frame)
	{
		evil.BlueprintName = frame % 2 ? TEXT("Wanted") : TEXT("Other");
		frame % 3 ? calls->Client_RespondFileDataResponse(junk) : calls->Client_RespondFinalFileDataResponse(junk, evil);
		Bench.Step();
	}
	EXPECT_TRUE(ReadFile(ann, TEXT("Wanted")).IsEmpty() || IsSame(ann, TEXT("Wanted")));
	EXPECT_TRUE(ReadFile(ann, TEXT("Other")).IsEmpty());
	EXPECT_TRUE(IsSame(ann, TEXT("Real")));
	EXPECT_TRUE(GetController(ann) && GetBody(ann));
}

/** Copies from earlier hosts are deleted before they fill the disk. */
TEST_F(ClientBlueprints, DeleteCopiesFromEarlierServersToFreeSpace)
{
	ASSERT_TRUE(StoreFloors(Bench.Server, TEXT("Fresh")));
	const FNetMachine& ann = Bench.StartClient(TEXT("?Name=Ann"));
	FString old;
	ann.Do(
		[&]
		{
			const FString games = UQPSaveSystem::GetSaveDirectoryPath() / TEXT("blueprints");
			old = games / TEXT("_Joined/Elsewhere/Old.qbp");
			ASSERT_TRUE(FFileHelper::SaveArrayToFile(TArray<uint8>{1}, *old));
			ASSERT_TRUE(FFileHelper::SaveArrayToFile(TArray<uint8>{1}, *(games / TEXT("Own/Mine.qbp"))));
			// Somebody else's folder can contain a link or a name that leads to the player's own files.
			const FString joined = games / TEXT("_Joined/");
			std::filesystem::create_directory_symlink("../Own", TCHAR_TO_UTF8(*(joined + TEXT("Link"))));
			std::ofstream(TCHAR_TO_UTF8(*(joined + TEXT("..\\Own\\Mine.qbp"))));
			// The file only appears to be large, and takes no space on the disk.
			std::filesystem::resize_file(TCHAR_TO_UTF8(*old), 600 << 20);
		});
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(ann) && Find(ann, TEXT("Fresh")); }, 30));
	ann.Do(
		[&]
		{
			EXPECT_FALSE(FPaths::FileExists(old));
			EXPECT_TRUE(FPaths::FileExists(UQPSaveSystem::GetSaveDirectoryPath() / TEXT("blueprints/Own/Mine.qbp")));
		});
}

/** Friends who take turns in hosting a game hand over its save. */
TEST_F(ClientBlueprints, AreAvailableWhenTheClientHostsTheSaveLater)
{
	ASSERT_TRUE(StoreFloors(Bench.Server, TEXT("Ours"), 3));
	FNetMachine& ann = Join(TEXT("Ann"));
	ASSERT_TRUE(Bench.StepUntil([&] { return IsSame(ann, TEXT("Ours")); }));
	const FString original = ReadFile(ann, TEXT("Ours"));
	Bench.Server->GetAuthGameMode<AQPGameMode>()->GetSaveSession()->SaveWorldImplementation(TEXT("Handed over"));
	WaitForBackgroundTasks();
	TArray<uint8> save;
	ASSERT_TRUE(FFileHelper::LoadFileToArray(save, *(UQPSaveSystem::GetSaveDirectoryPath() / TEXT("server/Handed over.sav"))));
	ann.Do(
		[&]
		{
			ASSERT_TRUE(
				FFileHelper::SaveArrayToFile(save, *(UQPSaveSystem::GetSaveDirectoryPath() / TEXT("common/Handed over.sav"))));
			// Ann has hosted this game before. Her own file is older than the server's.
			const FString own = UQPSaveSystem::GetSaveDirectoryPath() / TEXT("blueprints") /
								FPaths::GetBaseFilename(GetBlueprints(Bench.Server).GetSessionBlueprintPath()) / TEXT("Ours.qbp");
			ASSERT_TRUE(FFileHelper::SaveArrayToFile(TArray<uint8>{1}, *own));
			IFileManager::Get().SetTimeStamp(*own, FDateTime::UtcNow() - FTimespan::FromDays(1));
			// Somebody else's folder can contain a program, and a link that leads to where programs start by themselves.
			ASSERT_TRUE(FFileHelper::SaveArrayToFile(
				TArray<uint8>{1}, *(GetBlueprints(ann).GetSessionBlueprintPath() / TEXT("Program.desktop"))));
		});

	ann.Browse(TEXT("FlatGround?listen?loadgame=Handed over"));
	EXPECT_TRUE(Bench.StepUntil([&] { return ann->GetNetMode() != NM_Client && Find(ann, TEXT("Ours")); }));
	EXPECT_EQ(ReadFile(ann, TEXT("Ours")), original);
	ann.Do([&] { EXPECT_FALSE(FPaths::FileExists(GetBlueprints(ann).GetSessionBlueprintPath() / TEXT("Program.desktop"))); });
}

/** Shortcuts and shopping lists refer to a blueprint by name, so the blueprint may arrive later or be deleted. */
TEST_F(ClientBlueprints, WorkInTheHotbarAndShoppingList)
{
	const FNetMachine* ann = &Join(TEXT("Ann"));
	GetController(*ann)->SetBlueprintShortcutOnIndex(TEXT("Hall"), 3);
	ASSERT_TRUE(StoreFloors(Bench.Server, TEXT("Hall"), 2));
	const auto getShortcut = [&]
	{
		TArray<UQPHotbarShortcut*> shortcuts;
		GetController(*ann)->GetCurrentShortcuts(shortcuts);
		return shortcuts.IsValidIndex(3) ? Cast<UQPBlueprintShortcut>(shortcuts[3]) : nullptr;
	};
	EXPECT_TRUE(Bench.StepUntil([&] { return getShortcut() && getShortcut()->IsValidShortcut(GetController(*ann)); }));
	EXPECT_EQ(getShortcut()->GetBlueprintDescriptor(), Find(*ann, TEXT("Hall")));
	for (const bool isHeld : {true, false})
	{
		ann->GetScreen().Tap(EKeys::Four);
		EXPECT_TRUE(Bench.StepUntil([&] { return getShortcut()->IsActive(GetController(*ann)) == isHeld; })) << isHeld;
		EXPECT_TRUE(Bench.StepUntil([&] { return GetBody(*ann)->IsBuildGunEquipped() == isHeld; })) << isHeld;
	}

	// The server numbers its icons differently, so the record identifies the icon by its library.
	const AQPIconDatabaseSubsystem* const icons = AQPIconDatabaseSubsystem::Get(Bench.Server.GetWorld());
	const FIconData* const icon = icons->GetAllIconData().FindByPredicate(
		[icons](const FIconData& data) { return Cast<UTexture2D>(icons->GetIconTextureFromIconID(data.ID)) != nullptr; });
	ASSERT_TRUE(icon);
	FBlueprintRecord record = Find(Bench.Server, TEXT("Hall"))->GetDescriptorAsRecord();
	record.IconID = icons->ResolveLocalIconId(icon->ID);
	Find(Bench.Server, TEXT("Hall"))->UpdateData(record);
	EXPECT_TRUE(Bench.StepUntil([&] { return getShortcut()->GetDisplayImage() != nullptr; }));
	EXPECT_EQ(Find(*ann, TEXT("Hall"))->GetIconID(), icon->ID);

	const auto getList = [&] { return UQPShoppingListComponent::GetShoppingListComponent(GetController(*ann)); };
	const auto getWish = [&]
	{
		bool isListed;
		return getList()->GetShoppingListObjectFromObject(Find(*ann, TEXT("Hall")), isListed);
	};
	ann->GetScreen().Tap(EKeys::O);
	ExpectOnScreen(Bench, *ann, TEXT("Your wish list is empty"));
	for (int32 count = 0; count < 3; ++count)
	{
		ChooseOnScreen(Bench, *ann, TEXT("Wish for"), TEXT("Hall"));
		Bench.Step(8);
	}
	ann->GetScreen().Tap(EKeys::Escape);
	const int32 price = Find(*ann, TEXT("Hall"))->GetCost()[0].Amount;
	EXPECT_EQ(getList()->GetShoppingListCost()[0].Amount, 3 * price);
	getList()->RemoveBlueprintFromShoppingList(TEXT("hall"), 1);
	Bench.Settle(8);
	const TArray<uint8> saved = SaveObject(FindOnServer(TEXT("Ann"))->GetShoppingListComponent());
	FSaveReader reader(saved);
	UQPShoppingListComponent* const loaded = NewObject<UQPShoppingListComponent>(Bench.Server->SpawnActor<AQPPlayerState>());
	loaded->Serialize(reader);
	loaded->SetupInitialShoppingListObjectForBlueprints();
	ASSERT_FALSE(loaded->GetShoppingListCost().IsEmpty());
	EXPECT_EQ(loaded->GetShoppingListCost()[0].Amount, 2 * price);
	Bench.RemoveClient(*Bench.Clients[0]);
	ann = &Join(TEXT("Ann"));
	EXPECT_TRUE(Bench.StepUntil([&] { return Find(*ann, TEXT("Hall")) && getWish() && getWish()->GetAmount() == 2; }, 20));
	EXPECT_TRUE(Bench.StepUntil([&] { return getShortcut() && getShortcut()->IsValidShortcut(GetController(*ann)); }));

	// Only after a blueprint was deleted, it may vanish from the lists of all players.
	GetState(*ann)->Server_OnBlueprintRemoved(TEXT("Hall"));
	Bench.Settle(8);
	EXPECT_FALSE(getList()->GetShoppingListCost().IsEmpty());
	GetBlueprints(Bench.Server).DeleteBlueprintDescriptor(Find(Bench.Server, TEXT("Hall")));
	EXPECT_TRUE(Bench.StepUntil([&] { return getList()->GetShoppingListCost().IsEmpty(); }));
	EXPECT_FALSE(getShortcut()->IsValidShortcut(GetController(*ann)));
}

/** A blueprint that the server builds appears completely on all clients, even if they join while it is being built. */
TEST_F(ClientBlueprints, AppearCompletelyAfterTheServerBuildsThem)
{
	constexpr int32 numPieces = 200;
	UQPBlueprintDescriptor* const descriptor = StorePieces(Bench.Server, TEXT("Town"), numPieces);
	ASSERT_TRUE(descriptor);
	Join(TEXT("Ann"));
	Bench.Network.SetConditions({.Delay = 0.075f, .Jitter = 0.02f, .Loss = 0.05f});
	const auto count = [](const FNetMachine& machine)
	{
		int32 numShown = 0;
		for (const AQPBuildable* const building : TActorRange<AQPBuildable>(machine.GetWorld()))
		{
			numShown += !building->IsHidden();
		}
		const TSubclassOf<AQPBuildable> floor = LoadSample<AQPBuildable>(TEXT("Building/Build_HallFloor"));
		for (int32 index = 0; index < numPieces; ++index)
		{
			const FRuntimeBuildableInstanceData* const record =
				AQPLightweightBuildableSubsystem::Get(machine.GetWorld())->GetRuntimeDataForBuildableClassAndIndex(floor, index);
			numShown += record && record->IsValid() && !record->Handles[0]->IsHidden();
		}
		return numShown;
	};
	TArray<AQPBuildable*> pieces;
	ASSERT_TRUE(GetBlueprints(Bench.Server).LoadStoredBlueprint(descriptor, FTransform(FVector(-4000, -800, 0)), pieces));
	Join(TEXT("Ben"));
	EXPECT_TRUE(Bench.StepUntil([&] { return count(Bench.Server) > numPieces / 2; }, 30));
	Bench.Step(32 * 15);
	const int32 numOnServer = count(Bench.Server);
	EXPECT_GT(numOnServer, numPieces / 2);
	for (const TUniquePtr<FNetMachine>& client : Bench.Clients)
	{
		EXPECT_EQ(count(*client), numOnServer);
	}
}

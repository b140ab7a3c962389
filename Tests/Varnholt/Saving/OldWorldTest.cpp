#include "AssetRegistry/IAssetRegistry.h"
#include "Blueprints/QPBlueprintProxy.h"
#include "Character/QPCharacterPlayer.h"
#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Containers/StringConv.h"
#include "Customization/QPCustomizationRecipe.h"
#include "EngineUtils.h"
#include "Equipment/QPDamageType.h"
#include "Equipment/QPGasMask.h"
#include "Equipment/QPObjectScanner.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/GameStateBase.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Map/QPMapManager.h"
#include "Misc/FileHelper.h"
#include "Player/QPEmote.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPResearchManager.h"
#include "Progression/QPSchematic.h"
#include "Progression/QPUnlockSubsystem.h"
#include "SampleContent.h"
#include "SavedGame.h"
#include "Storage/QPCrate.h"
#include "TestPlayer.h"
#include "UObject/Property.h"
#include "Vehicles/QPBuildableDroneStation.h"
#include "Vehicles/QPDroneAction.h"
#include "Vehicles/QPDroneVehicle.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <iostream>

namespace
{
	/** Save of an older program, in which each saved class has an object. */
	const TCHAR* const Stored = TEXT("Tests/Varnholt/Saving/OldWorld.sav");

	void Copy(const FString& from, const FString& to)
	{
		TArray64<uint8> file;
		EXPECT_TRUE(FFileHelper::LoadFileToArray(file, *from)) << from;
		EXPECT_TRUE(FFileHelper::SaveArrayToFile(file, *to)) << to;
	}

	/** Returns true for classes whose objects are created by the world or by players. */
	bool IsCreatedByOthers(const UClass* type)
	{
		const UClass* const bases[] = {AQPSubsystem::StaticClass(), AGameModeBase::StaticClass(), AGameStateBase::StaticClass(),
			APlayerState::StaticClass(), AQPCharacterPlayer::StaticClass(), AQPEquipment::StaticClass()};
		for (const UClass* const base : bases)
		{
			if (type->IsChildOf(base))
			{
				return true;
			}
		}
		return false;
	}

	/** Spawns an actor of each saved class of the sample game that the world lacks. */
	void AddMissingKinds(FSavedWorld& world)
	{
		TSet<const UClass*> present;
		for (const AActor* const actor : TActorRange<AActor>(world))
		{
			present.Add(actor->GetClass());
		}
		TSet<FTopLevelAssetPath> found;
		IAssetRegistry::GetChecked().GetDerivedClassNames({AActor::StaticClass()->GetClassPathName()}, found);
		TArray<FString> names;
		for (const FTopLevelAssetPath& name : found)
		{
			names.Add(name.ToString());
		}
		names.Sort();
		int32 count = 0;
		for (const FString& name : names)
		{
			UClass* const type = name.StartsWith(TEXT("/Game/")) ? LoadClass<AActor>(nullptr, *name) : nullptr;
			if (type && !type->HasAnyClassFlags(CLASS_Abstract) && !present.Contains(type) &&
				type->ImplementsInterface(UQPSaveInterface::StaticClass()) && !IsCreatedByOthers(type))
			{
				SpawnApart(world, type, count++, FVector(50000, 50000, 100));
			}
		}
	}

	/** Value of a saved member, for the first object of its class in the world. */
	struct FChoice
	{
		const TCHAR* Class;
		const TCHAR* Member;
		const TCHAR* Value;
	};
	/** What players have chosen or reached that the sample player does not try. */
	const FChoice Choices[] = {
		{TEXT("QPGameState"), TEXT("mTetrominoLeaderBoard"), TEXT("((LevelName=\"Truck\",PlayerName=\"Ann\",Points=40))")},
		{TEXT("QPGameState"), TEXT("mPlayerGlobalColorPresets"), TEXT("((PresetName=\"Rust\",Color=(R=1,G=0.5,B=0,A=1)))")},
		{TEXT("QPGamePhaseManager"), TEXT("mPALaunchSequenceValues"), TEXT("((Key=1,Value=2,IsCompleted=True))")},
		{TEXT("QPSchematicManager"), TEXT("mPaidOffSchematic"),
			TEXT("((Schematic=/Game/Progression/Milestone_Stores.Milestone_Stores_C,")
				TEXT("ItemCost=((ItemClass=/Game/Items/Desc_PlateFrame.Desc_PlateFrame_C,Amount=1))))")},
		{TEXT("QPResearchManager"), TEXT("mUnclaimedHardDriveData"),
			TEXT("((HardDriveID=7,PendingRewards=(/Game/Progression/Milestone_Stores.Milestone_Stores_C),")
				TEXT("PendingRewardsRerollsExecuted=1))")},
		{TEXT("QPUnlockPickup"), TEXT("mPickupState"), TEXT("Collected")},
		{TEXT("QPPlayerState"), TEXT("mInventoryToRespawnWith"),
			TEXT("(mEquipmentPairs=((ES_HEAD,(mArrayOfInventoryStacks=((NumItems=1))))))")},
		{TEXT("QPPlayerState"), TEXT("mBuildableSubCategoryDefaultMatDesc"),
			TEXT("((Category=/Game/Items/Cat_Build_Structures.Cat_Build_Structures_C,")
				TEXT("MaterialDesc=/Game/Building/Material_Brick.Material_Brick_C))")},
		{TEXT("QPPlayerState"), TEXT("mFavoriteShopSchematics"), TEXT("(/Game/Progression/Milestone_Stores.Milestone_Stores_C)")},
		{TEXT("QPShoppingListComponent"), TEXT("mShoppingListClassEntries"),
			TEXT("((ObjectClass=/Game/Recipes/Recipe_PressPlate.Recipe_PressPlate_C,Amount=3))")},
		{TEXT("QPShoppingListComponent"), TEXT("mShoppingListBlueprints"), TEXT("((BlueprintName=\"Melting line\",Amount=2))")},
		{TEXT("QPCharacterPlayer"), TEXT("mIsFlashlightOn"), TEXT("True")},
		{TEXT("QPFoliageRemovalSubsystem"), TEXT("mUnresolvedSaveData"),
			TEXT("(((X=99,Y=99,Z=0),(SaveDataMap=((Gone,(RemovedLocations=((X=1,Y=2,Z=3))))))))")},
		{TEXT("QPFoliageRemovalSubsystem"), TEXT("mPendingRemovalHashes"),
			TEXT("(((X=99,Y=99,Z=0),(HashMap=((/Game/World/Foliage_BerryBush.Foliage_BerryBush,(Hashes=(7)))))))")},
		{TEXT("QPStorySubsystem"), TEXT("mUnheardMessages"),
			TEXT("((Player=/Game/Maps/Camp.Camp:PersistentLevel.BP_PlayerState_C_0,")
				TEXT("Message=/Game/Progression/Message_Relic.Message_Relic))")},
	};

	void Set(UObject* object, const TCHAR* member, const TCHAR* value)
	{
		const FProperty* const property = object->GetClass()->FindPropertyByName(member);
		EXPECT_TRUE(property && property->ImportText(value, property->ContainerPtrToValuePtr<void>(object), object, PPF_None))
			<< FString(member);
	}

	void MakeChoices(UWorld* world)
	{
		for (const FChoice& choice : Choices)
		{
			const TArray<UObject*> owners = FindObjects(world, choice.Class);
			ASSERT_FALSE(owners.IsEmpty());
			Set(owners[0], choice.Member, choice.Value);
		}
	}

	/** Numbers that only a damaged save contains. Each of them could stop the game, end it, or fill the memory. */
	const FChoice ImpossibleNumbers[] = {
		{TEXT("QPBuildableFactory"), TEXT("mCurrentPotential"), TEXT("1e30")},
		{TEXT("QPBuildableFactory"), TEXT("mPendingPotential"), TEXT("1e30")},
		{TEXT("QPBuildableResourceExtractor"), TEXT("mCurrentExtractProgress"), TEXT("1e30")},
		{TEXT("QPResourceSinkSubsystem"), TEXT("mCurrentPointLevels"), TEXT("(-2147483648,2147483647)")},
		{TEXT("QPRailroadVehicle"), TEXT("mTrackPosition"), TEXT("(Offset=1e30)")},
		{TEXT("QPUnlockSubsystem"), TEXT("mNumTotalInventorySlots"), TEXT("2147483647")},
	};

	/** Gives tools to new characters, one row for each. Tools that were taken off keep their state in the inventory. */
	void Equip(FSavedWorld& world)
	{
		const TCHAR* const tools[][3] = {
			{TEXT("Desc_MusicBox"), TEXT("Desc_GasMask"), TEXT("Desc_RocketPack")},
			{TEXT("Desc_ThingScanner"), TEXT("Desc_GasMask"), TEXT("Desc_FloatPack")},
			{TEXT("Desc_BombThrower"), TEXT("Desc_GasMask"), TEXT("Desc_RocketPack")},
		};
		constexpr EEquipmentSlot slots[] = {EEquipmentSlot::ES_ARMS, EEquipmentSlot::ES_HEAD, EEquipmentSlot::ES_BACK};
		const UQPDamageType* const gas = GetDefault<UQPDamageType>(LoadSample<UQPDamageType>(TEXT("Players/Damage_Gas")));
		FVector place(45000, 50000, 100);
		for (const auto& row : tools)
		{
			auto* const body = CastChecked<AQPCharacterPlayer>(
				world->SpawnActor<AActor>(LoadSample<AActor>(TEXT("Players/BP_Player")), place, FRotator::ZeroRotator));
			place.Y += 1000;
			body->GetInventory()->AddStack(FInventoryStack(3, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal"))));
			body->GetInventory()->AddStack(FInventoryStack(3, LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_AirFilter"))));
			for (const int32 index : {0, 1, 2})
			{
				const FInventoryStack tool(1, LoadSample<UQPItemDescriptor>(TEXT("Equipment"), row[index]));
				UQPInventoryComponentEquipment* const slot = body->GetEquipmentSlot(slots[index]);
				for (const bool isTakenOff : {true, false})
				{
					slot->AddStack(tool);
					world.Step(0.1f, 5);
					if (AQPGasMask* const mask = Cast<AQPGasMask>(body->GetEquipmentInSlot(slots[index])))
					{
						mask->AdjustDamage(5, gas, nullptr, nullptr);
						world.Step(0.1f, 1);
						mask->AdjustDamage(5, gas, nullptr, nullptr);
					}
					if (AQPObjectScanner* const scanner = Cast<AQPObjectScanner>(body->GetEquipmentInSlot(slots[index])))
					{
						Set(scanner, TEXT("mCurrentScannableDescriptor"), TEXT("/Game/Equipment/Desc_Chainsaw.Desc_Chainsaw_C"));
						scanner->FlushItemState();
					}
					if (isTakenOff)
					{
						const FInventoryStack used = slot->GetStackFromIndex(0);
						slot->RemoveAllFromIndex(0);
						world.Step(0.1f, 1);
						body->GetInventory()->AddStack(used);
					}
				}
			}
		}
	}

	/** Adds a placed blueprint, a saved route of a truck, and a drone that docks and takes off. */
	void AddPlans(FSavedWorld& world)
	{
		const FTransform place(FVector(45000, 35000, 100));
		AQPBlueprintProxy* const blueprint =
			world->SpawnActorDeferred<AQPBlueprintProxy>(AQPBlueprintProxy::StaticClass(), place);
		blueprint->Setup(FText::FromString(TEXT("Melting line")), FBox(FVector(-400, -400, 0), FVector(400, 400, 500)));
		blueprint->AssignBuildables({CastChecked<AQPBuildable>(
			SpawnApart(world, LoadSample<AActor>(TEXT("Machines/Build_SmallContainer")), 0, place.GetLocation()))});
		const TSubclassOf<AQPBuildable> floor = LoadSample<AQPBuildable>(TEXT("Building/Build_HallFloor"));
		blueprint->RegisterLightweightInstance(floor, 0);
		blueprint->FinishSpawning(place);

		for (AQPWheeledVehicleInfo* const truck : TActorRange<AQPWheeledVehicleInfo>(world))
		{
			AQPVehicleSubsystem::Get(static_cast<UWorld*>(world))->SaveWheeledVehiclePath(TEXT("Ore"), truck);
		}
		const TActorIterator<AQPDroneVehicle> drone(world);
		const TActorIterator<AQPBuildableDroneStation> station(world);
		drone->AddAction(FDroneAction_DockingSequence(*station, true));
		drone->AddAction(FDroneAction_TakeoffSequence(*station));
	}

	/** A player starts research, marks a place and fills the hotbar. */
	void PlayAsZoe(FSavedWorld& world)
	{
		const FTestPlayer zoe(world, {.Options = TEXT("?Name=Zoe"), .Id = MakeTestId(TEXT("Zoe"))});
		EXPECT_TRUE(world.StepUntil([&] { return zoe->GetPawn<AQPCharacterPlayer>() != nullptr; }));
		UQPInventoryComponent* const pockets = zoe->GetPawn<AQPCharacterPlayer>()->GetInventory();
		const TSubclassOf<UQPSchematic> disk = LoadSample<UQPSchematic>(TEXT("Progression/Research_DataDisk"));
		pockets->AddStack(FInventoryStack(1, UQPSchematic::GetCost(disk)[0].ItemClass));
		AQPResearchManager* const research = AQPResearchManager::Get(static_cast<UWorld*>(world));
		research->InitiateResearch(zoe.Get(), disk, nullptr);
		EXPECT_TRUE(research->IsResearchBeingConducted(disk));
		AQPUnlockSubsystem::Get(world)->UnlockCheckmark(TEXT("Zoe"));
		FMapMarker cave;
		cave.Name = TEXT("Cave");
		EXPECT_TRUE(AQPMapManager::Get(world)->AddNewMapMarker(cave, cave));
		UQPPlayerHotbar* const hotbar = zoe->GetPlayerState<AQPPlayerState>()->GetHotbarAtIndex(0);
		hotbar->SetEmoteAtIndex(0, LoadSample<UQPEmote>(TEXT("Players/Emote_Wave")));
		hotbar->SetFactoryCustomizationShortcutAtIndex(
			1, LoadSample<UQPCustomizationRecipe>(TEXT("Building/Recipe_Paint_Brick")));
		hotbar->SetBlueprintAtIndex(2, TEXT("Melting line"));
		AQPCrate* crate = nullptr;
		AQPItemPickup_Spawnable::SpawnInventoryCrate(world,
			{FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal")))}, FVector(45000, 40000, 100), {}, crate,
			EQPCrateType::CT_DeathCrate);
		world.Step();
		world.Save(TEXT("Built"));
	}

	/** Records the stored save again. Begins with a camp in which the sample player has played every round. */
	void Record()
	{
		Copy(TEXT("Tests/Host/OlderCamp/Camp.sav"), GetSavePath(TEXT("Camp")));
		{
			FSavedWorld world(TEXT("Camp"), TEXT("?loadgame=Camp"));
			Equip(world);
			AddMissingKinds(world);
			AddPlans(world);
			MakeChoices(world);
			PlayAsZoe(world);
		}
		// Stores the world as it is after loading. Otherwise, the test would report what loading itself changes.
		FSavedWorld(TEXT("Camp"), TEXT("?loadgame=Built")).Save(TEXT("Loaded"));
		for (const FString& loss : FSavedGame(TEXT("Built")).FindLostMembers(FSavedGame(TEXT("Loaded"))))
		{
			std::cout << "Changed by loading: " << TCHAR_TO_UTF8(*loss) << "\n";
		}
		Copy(GetSavePath(TEXT("Loaded")), Stored);
	}
}

TEST(OldWorld, KeepsAllSavedPropertiesWhenSavedAgain)
{
	Copy(Stored, GetSavePath(TEXT("Older")));
	FSavedWorld(TEXT("Camp"), TEXT("?loadgame=Older")).Save(TEXT("Newer"));
	for (const FString& loss : FSavedGame(TEXT("Older")).FindLostMembers(FSavedGame(TEXT("Newer"))))
	{
		ADD_FAILURE() << TCHAR_TO_UTF8(*loss);
	}
	if (std::getenv("RECORD_SAVE"))
	{
		Record();
	}
}

TEST(DamagedWorld, RunsAfterLoadingImpossibleNumbers)
{
	Copy(Stored, GetSavePath(TEXT("Older")));
	{
		FSavedWorld world(TEXT("Camp"), TEXT("?loadgame=Older"));
		for (const FChoice& number : ImpossibleNumbers)
		{
			for (UObject* const object : FindObjects(world, number.Class))
			{
				Set(object, number.Member, number.Value);
			}
		}
		world.Save(TEXT("Damaged"));
	}
	FSavedWorld world(TEXT("Camp"), TEXT("?loadgame=Damaged"));
	const FTestPlayer player(world);
	world.Step(1.f / 16, 32);
}

#include "Blueprints/QPBlueprintCategory.h"
#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintHologram.h"
#include "Blueprints/QPBlueprintProxy.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPDismantleHelpers.h"
#include "BuildGun/QPBuildGunStateDismantle.h"
#include "BuildingPlayers.h"
#include "Components/BoxComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Containers/StringConv.h"
#include "DrawnFactory.h"
#include "Power/QPBuildableWire.h"
#include "Progression/QPShoppingListComponent.h"
#include "Progression/QPShoppingListObject.h"
#include "Recipes/QPRecipeManager.h"
#include "ScreenKeys.h"
#include "Storage/QPBuildableStorage.h"
#include "Storage/QPCrate.h"

// Players who draw in one drafting room, and build what was drawn there

namespace
{
	class DraftingRooms : public FBuildingPlayersTest
	{
	protected:
		/** Returns the server's controller of a player. */
		AQPPlayerController* FindController(const TCHAR* name) const
		{
			return Cast<AQPPlayerController>(FindOnServer(name)->GetOwner());
		}
		static UQPBlueprintDescriptor* Find(const FNetMachine& machine, const TCHAR* name)
		{
			return AQPBlueprintSubsystem::Get(machine.GetWorld())->GetBlueprintDescriptorByName(name);
		}
		void Give(const TCHAR* name, const TArray<FItemAmount>& items) const
		{
			for (const FItemAmount& item : items)
			{
				GetPockets(name)->AddStack(FInventoryStack(item.Amount, item.ItemClass));
			}
		}

		/** Counts all items: those of players and crates, and those that all buildings would give back. */
		TMap<UClass*, int32> Balance() const
		{
			TArray<FInventoryStack> all;
			for (const TCHAR* const name : {TEXT("Ann"), TEXT("Ben")})
			{
				GetPockets(name)->GetInventoryStacks(all);
			}
			for (const AQPCrate* const crate : FindAll<AQPCrate>(Bench.Server))
			{
				crate->GetInventory()->GetInventoryStacks(all);
			}
			TArray<AActor*> buildings;
			for (TActorIterator<AQPBuildable> it(Bench.Server); it; ++it)
			{
				if (!it->GetIsLightweightTemporary())
				{
					buildings.Add(*it);
				}
			}
			FDismantleHelpers::AppendRefunds(buildings, false, all);
			TMap<UClass*, int32> sums;
			const auto add = [&sums](const TSubclassOf<UQPItemDescriptor>& item, int32 count)
			{
				if (count > 0)
				{
					sums.FindOrAdd(item.Get()) += count;
				}
			};
			for (const FInventoryStack& stack : all)
			{
				add(stack.Item.GetItemClass(), stack.NumItems);
			}
			const TSubclassOf<UQPRecipe> floor = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor"));
			for (const FRuntimeBuildableInstanceData& record :
				AQPLightweightBuildableSubsystem::Get(Bench.Server)->GetRecords(AQPBuildable::GetBuildableClassFromRecipe(floor)))
			{
				for (const FItemAmount& price : record.IsValid() ? UQPRecipe::GetIngredients(floor) : TArray<FItemAmount>())
				{
					add(price.ItemClass, price.Amount);
				}
			}
			return sums;
		}
		void Compare(const TMap<UClass*, int32>& before, const TCHAR* when) const
		{
			const TMap<UClass*, int32> now = Balance();
			EXPECT_EQ(now.Num(), before.Num()) << TCHAR_TO_UTF8(when);
			for (const auto& [item, count] : before)
			{
				EXPECT_EQ(now.FindRef(item), count) << TCHAR_TO_UTF8(when) << ", " << TCHAR_TO_UTF8(*item->GetName());
			}
		}
	};
}

TEST_F(DraftingRooms, NeitherLoseNorDuplicateItems)
{
	const FNetMachine& annsMachine = Join(TEXT("Ann"));
	Join(TEXT("Ben"));
	const FDrawnFactory drawing(Bench.Server);
	AQPBuildableBlueprintDesigner* const room = drawing.Designer;
	for (AQPBuildable* const building : drawing.Buildings)
	{
		room->OnBuildableConstructedInsideDesigner(building);
	}
	const TSubclassOf<UQPRecipe> container = FindRecipe(TEXT("Recipe_BuildSmallContainer"));
	Place(container, FDrawnFactory::Origin.GetLocation() + FVector(-5000, 0, -100));
	room->SetStorage(Cast<AQPBuildableStorage>(FindBuildings(Bench.Server, container).Last()));
	AQPPlayerController* const ann = FindController(TEXT("Ann"));
	AQPPlayerController* const ben = FindController(TEXT("Ben"));
	Bench.Step(4);
	TArray<FItemAmount> price;
	room->CalculateBlueprintCost(price);
	ASSERT_FALSE(price.IsEmpty());
	Give(TEXT("Ann"), price);
	const TMap<UClass*, int32> before = Balance();

	FBlueprintRecord record;
	record.BlueprintName = TEXT("Books");
	room->SaveBlueprint(record, ann);
	Compare(before, TEXT("saved"));
	UQPBlueprintDescriptor* const blueprint = room->GetCurrentDescriptor();
	ASSERT_TRUE(blueprint);
	EXPECT_EQ(drawing.Buildings[0]->GetBlueprintDesigner(), room) << "it still stands in the room";
	EXPECT_FALSE(IQPDismantleInterface::Execute_CanDismantle(room));
	TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
	IQPDismantleInterface::Execute_GetDismantleDisqualifiers(room, reasons, {room});
	EXPECT_EQ(reasons.Num(), 1) << "players read why";

	room->DismantleCurrentBuildables(ben);
	room->DismantleCurrentBuildables(ann);
	Compare(before, TEXT("cleared by two at once"));
	EXPECT_TRUE(room->GetBuildables().IsEmpty());
	EXPECT_FALSE(room->IsEdittingExistingBlueprint());
	EXPECT_TRUE(IQPDismantleInterface::Execute_CanDismantle(room));
	TArray<AActor*> wholeRoom = {room};
	FDismantleHelpers::AddChildren(wholeRoom);
	EXPECT_TRUE(wholeRoom.Contains(FindBuildings(Bench.Server, container).Last()));
	Bench.Step(4);

	// Ben carries half of the price. The other half lies in the room's container.
	for (const FItemAmount& item : blueprint->GetCost())
	{
		const int32 half = FMath::Min(item.Amount / 2, room->GetStorageInventory()->GetNumItems(item.ItemClass));
		room->GetStorageInventory()->Remove(item.ItemClass, half);
		GetPockets(TEXT("Ben"))->AddStack(FInventoryStack(half, item.ItemClass));
	}
	EXPECT_EQ(room->LoadBlueprintIntoDesigner(blueprint, ben), EBlueprintDesignerLoadResult::BDLR_Success);
	EXPECT_EQ(room->LoadBlueprintIntoDesigner(blueprint, ann), EBlueprintDesignerLoadResult::BDLR_Success);
	Compare(before, TEXT("loaded by two at once"));
	EXPECT_EQ(room->GetBuildables().Num(), drawing.Buildings.Num());
	Bench.Step(200);
	Compare(before, TEXT("a while after"));
	EXPECT_EQ(room->GetBuildables().Num(), drawing.Buildings.Num());

	// Ann, who has joined, builds the blueprint elsewhere.
	ASSERT_TRUE(Bench.StepUntil([&] { return Find(annsMachine, TEXT("Books")) != nullptr; }, 60));
	annsMachine.Do([&] { GetBody(annsMachine)->HotKeyBlueprint(TEXT("Books")); });
	const FVector place = GetBody(annsMachine)->GetActorLocation() * FVector(1, 1, 0) + FVector(6000, 0, 0);
	ASSERT_TRUE(Bench.StepUntil(
		[&]
		{
			LookAt(annsMachine, place);
			return CanBuild(annsMachine);
		},
		30));
	Tap(annsMachine, EKeys::LeftMouseButton);
	ASSERT_TRUE(Bench.StepUntil([&] { return !FindAll<AQPBlueprintProxy>(Bench.Server).IsEmpty(); }));
	Compare(before, TEXT("built"));
	Bench.Step(200);
	TArray<FInventoryStack> refund;
	AQPBlueprintProxy* const proxy = FindAll<AQPBlueprintProxy>(Bench.Server)[0];
	EXPECT_EQ(proxy->GetBlueprintDescriptor(), blueprint);
}

TEST_F(DraftingRooms, ClearingWithAFullInventoryLosesNoItems)
{
	Join(TEXT("Ann"));
	Join(TEXT("Ben"));
	const FDrawnFactory drawing(Bench.Server);
	for (AQPBuildable* const building : drawing.Buildings)
	{
		drawing.Designer->OnBuildableConstructedInsideDesigner(building);
	}
	const TSubclassOf<UQPItemDescriptor> stone = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Stone"));
	while (GetPockets(TEXT("Ann"))->AddStack(FInventoryStack(1, stone), true) > 0)
	{
	}
	const TMap<UClass*, int32> before = Balance();
	drawing.Designer->DismantleCurrentBuildables(FindController(TEXT("Ann")));
	Bench.Step(8);
	EXPECT_TRUE(drawing.Designer->GetBuildables().IsEmpty());
	Compare(before, TEXT("cleared with full pockets"));
}

TEST_F(DraftingRooms, StayUnchangedIfABlueprintCannotBeLoaded)
{
	Join(TEXT("Ann"));
	AQPPlayerController* const ann = FindController(TEXT("Ann"));
	UQPBlueprintDescriptor* const blueprint = StoreFloors(Bench.Server, TEXT("Floors"), 3);
	ASSERT_TRUE(blueprint);
	const FDrawnFactory drawing(Bench.Server);
	AQPBuildableBlueprintDesigner* const room = drawing.Designer;
	room->OnBuildableConstructedInsideDesigner(drawing.Buildings[0]);
	AQPBuildableBlueprintDesigner* const small = Bench.Server->SpawnActor<AQPBuildableBlueprintDesigner>(
		LoadSample<AQPBuildableBlueprintDesigner>(TEXT("Blueprints/Build_DraftingRoom")), FVector(-50000, 0, 0),
		FRotator::ZeroRotator);
	GetPockets(TEXT("Ann"))->Empty();
	using enum EBlueprintDesignerLoadResult;
	EXPECT_EQ(room->LoadBlueprintIntoDesigner(blueprint, nullptr), BDLR_Undefined);
	EXPECT_EQ(room->LoadBlueprintIntoDesigner(nullptr, ann), BDLR_InvalidDescriptor);
	EXPECT_EQ(small->LoadBlueprintIntoDesigner(blueprint, ann), BDLR_IncorrectDimensions);
	EXPECT_EQ(room->LoadBlueprintIntoDesigner(blueprint, ann), BDLR_CannotAfford);
	Give(TEXT("Ann"), blueprint->GetCost());
	IFileManager::Get().Delete(*(AQPBlueprintSubsystem::Get(Bench.Server)->GetSessionBlueprintPath() / TEXT("Floors.qbp")));
	EXPECT_EQ(room->LoadBlueprintIntoDesigner(blueprint, ann), BDLR_MissingFile);
	EXPECT_TRUE(room->GetBuildables().Contains(drawing.Buildings[0]) && !drawing.Buildings[0]->GetIsDismantled());
	EXPECT_TRUE(GetPockets(TEXT("Ann"))->HasItems(blueprint->GetCost()[0].ItemClass, blueprint->GetCost()[0].Amount));
}

/** On a bad connection, guests still see the buildings of a room that was cleared. */
TEST_F(DraftingRooms, DoNotEmptyAStoredBlueprintIfTheyAreClearedBeforeItIsSaved)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	const UQPBlueprintDescriptor* const blueprint = StoreFloors(Bench.Server, TEXT("Floors"), 3);
	ASSERT_FALSE(blueprint->GetCost().IsEmpty());
	const FDrawnFactory drawing(Bench.Server);
	FBlueprintRecord record;
	record.BlueprintName = TEXT("Floors");
	drawing.Designer->SaveBlueprint(record, FindController(TEXT("Ann")));
	EXPECT_FALSE(blueprint->GetCost().IsEmpty());
	ExpectOnScreen(Bench, ann, TEXT("The blueprint could not be saved: somebody has cleared the drafting room"));
}

/** Somebody sorts and colors a blueprint in a menu while a client has it open in a drafting room. */
TEST_F(DraftingRooms, SavingKeepsCategoryAndColorSetInMenus)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	AQPBlueprintSubsystem& blueprints = *AQPBlueprintSubsystem::Get(Bench.Server);
	AQPBuildableBlueprintDesigner* const room = Bench.Server->SpawnActor<AQPBuildableBlueprintDesigner>(
		GetBody(ann)->GetActorLocation() + FVector(0, 4000, 0), FRotator::ZeroRotator);
	FBlueprintRecord record;
	record.BlueprintName = TEXT("Sorted");
	room->SaveBlueprint(record, FindController(TEXT("Ann")));
	UQPBlueprintDescriptor* const blueprint = room->GetCurrentDescriptor();
	ASSERT_TRUE(blueprint);
	ASSERT_TRUE(Bench.StepUntil([&] { return Find(ann, TEXT("Sorted")) && Bench.FindCopy(ann, room); }));

	UQPBlueprintCategory* const halls = blueprints.CreateBlueprintCategory(FText::FromString(TEXT("Halls")), INDEX_NONE, 0);
	UQPBlueprintSubCategory* const small = blueprints.CreateBlueprintSubCategory(FText::FromString(TEXT("Small")), 0);
	halls->AddSubCategory(small);
	small->AddBlueprintDescriptor(blueprint);
	blueprints.SetBlueprintCategories({halls});
	record.Color = FLinearColor(1, 0, 0, 1);
	blueprint->UpdateData(record);
	const auto getCategory = [](AQPBlueprintSubsystem& of, const UQPBlueprintDescriptor* descriptor)
	{
		UQPBlueprintCategory* category = nullptr;
		UQPBlueprintSubCategory* subCategory = nullptr;
		of.GetBlueprintCategoryAndSubCategoryForDescriptor(descriptor, category, subCategory);
		return category && subCategory ? category->GetCategoryNameFromInstanceAsString() + TEXT(", ") +
											 subCategory->GetCategoryNameFromInstanceAsString()
									   : FString();
	};
	ASSERT_TRUE(Bench.StepUntil(
		[&]
		{
			const UQPBlueprintDescriptor* const seen = Find(ann, TEXT("Sorted"));
			return seen->GetDescriptorAsRecord().Color == record.Color &&
				   getCategory(*AQPBlueprintSubsystem::Get(ann.GetWorld()), seen) == TEXT("Halls, Small");
		}));

	IQPUseableInterface::Execute_RegisterInteractingPlayer(room, FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>());
	ann.Do(
		[&]
		{
			AQPBuildableBlueprintDesigner* const copy = Bench.FindCopy(ann, room);
			FBlueprintRecord again = copy->GetCurrentBlueprintRecord();
			again.BlueprintDescription = TEXT("Again");
			copy->SaveBlueprint(again, GetController(ann));
		});
	ASSERT_TRUE(Bench.StepUntil([&] { return blueprint->GetDescriptorAsRecord().BlueprintDescription == TEXT("Again"); }));
	EXPECT_EQ(blueprint->GetDescriptorAsRecord().Color, record.Color);
	EXPECT_EQ(getCategory(blueprints, blueprint), TEXT("Halls, Small"));

	record = room->GetCurrentBlueprintRecord();
	record.SubCategory = blueprints.GetSubCategoryForUndefined();
	room->SaveBlueprint(record, FindController(TEXT("Ann")));
	EXPECT_NE(getCategory(blueprints, blueprint), TEXT("Halls, Small"));
	EXPECT_EQ(blueprints.GetBlueprintsInMenuOrder().Num(), 1) << "it is listed only under its new heading";

	// One player deletes the blueprint while another one saves it again.
	blueprints.DeleteBlueprintDescriptor(blueprint);
	room->SaveBlueprint(record, FindController(TEXT("Ann")));
	Bench.Settle(Second);
	EXPECT_TRUE(Bench.StepUntil([&] { return Find(ann, TEXT("Sorted")) != nullptr; }));
}

/** Nobody can clear a room, or get its items, from somewhere else. */
TEST_F(DraftingRooms, IgnoreClientsWhoDoNotHaveTheTerminalOpen)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	AQPBuildableBlueprintDesigner* const room = Bench.Server->SpawnActor<AQPBuildableBlueprintDesigner>(
		GetBody(ann)->GetActorLocation() + FVector(0, 4000, 0), FRotator::ZeroRotator);
	const TSubclassOf<UQPRecipe> container = FindRecipe(TEXT("Recipe_BuildSmallContainer"));
	Place(container, GetBody(ann)->GetActorLocation() + FVector(0, 4000, 0));
	room->OnBuildableConstructedInsideDesigner(FindBuildings(Bench.Server, container)[0]);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ann, room) != nullptr; }));
	const auto use = [&]
	{
		ann.Do(
			[&]
			{
				AQPBuildableBlueprintDesigner* const copy = Bench.FindCopy(ann, room);
				FBlueprintRecord record;
				record.BlueprintName = TEXT("From afar");
				copy->SaveBlueprint(record, GetController(ann));
				copy->DismantleCurrentBuildables(GetController(ann));
			});
		Bench.Settle(16);
	};
	use();
	EXPECT_EQ(room->GetBuildables().Num(), 1);
	EXPECT_FALSE(Find(Bench.Server, TEXT("From afar")));
	IQPUseableInterface::Execute_RegisterInteractingPlayer(room, FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>());
	use();
	EXPECT_TRUE(room->GetBuildables().IsEmpty());
	EXPECT_TRUE(Find(Bench.Server, TEXT("From afar")));

	IQPUseableInterface::Execute_UnregisterInteractingPlayer(room, FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>());
	FindOnServer(TEXT("Ann"))->SetNoBuildCost(true);
	Bench.Step(16);
	ASSERT_TRUE(Bench.StepUntil([&] { return Find(ann, TEXT("From afar")) != nullptr; }));
	const auto load = [&]
	{
		ann.Do([&] { Bench.FindCopy(ann, room)->LoadBlueprintIntoDesigner(Find(ann, TEXT("From afar")), GetController(ann)); });
		Bench.Settle(16);
	};
	load();
	EXPECT_TRUE(room->GetBuildables().IsEmpty());

	// Another player dismantles the room while Ann presses the button.
	IQPUseableInterface::Execute_RegisterInteractingPlayer(room, FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>());
	IQPDismantleInterface::Execute_Dismantle(room);
	load();
	EXPECT_TRUE(room->GetBuildables().IsEmpty());
}

/** A building that replaces another one in a room belongs to the room, too. */
TEST_F(DraftingRooms, KeepTrackOfSplitAndReplacedBelts)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	const FDrawnFactory drawing(Bench.Server);
	AQPBuildableBlueprintDesigner* const room = drawing.Designer;
	for (AQPBuildable* const building : drawing.Buildings)
	{
		room->OnBuildableConstructedInsideDesigner(building);
	}
	FindOnServer(TEXT("Ann"))->SetNoBuildCost(true);
	const FVector belt = FDrawnFactory::Origin.GetLocation() + FVector(0, 0, 150);
	const auto goTo = [&](const FVector& place)
	{
		for (AQPCharacterPlayer* const body : {FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>(), GetBody(ann)})
		{
			body->SetActorLocation(place);
		}
		Bench.Step(32);
	};
	goTo(belt + FVector(-300, -600, 100));
	const auto build = [&](const TCHAR* name, const FVector& place, bool isUpgrade)
	{
		const TSubclassOf<UQPRecipe> recipe = LoadSample<UQPRecipe>(name);
		const int32 numBefore = FindBuildings(Bench.Server, recipe).Num();
		ann.Do([&] { GetBody(ann)->HotKeyRecipe(recipe); });
		// Looks outside the room first.
		LookAt(ann, belt + FVector(-300, -6000, -500));
		Bench.Step(30);
		LookAt(ann, place);
		Bench.Step(30);
		ASSERT_TRUE(Bench.StepUntil(
			[&]
			{
				LookAt(ann, place);
				return CanBuild(ann) && (!isUpgrade || GetPreview(ann)->IsUpgrade());
			}))
			<< TCHAR_TO_UTF8(name);
		Tap(ann, EKeys::LeftMouseButton);
		ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(Bench.Server, recipe).Num() > numBefore; }))
			<< TCHAR_TO_UTF8(name);
		Bench.Step(8);
	};
	const auto isRoomInOrder = [&]
	{
		int32 numInside = 0;
		for (TActorIterator<AQPBuildable> it(Bench.Server); it; ++it)
		{
			const bool isInside = !it->GetIsDismantled() && it->GetBlueprintDesigner() == room;
			numInside += isInside;
			EXPECT_EQ(room->GetBuildables().Contains(*it), isInside) << TCHAR_TO_UTF8(*it->GetName());
		}
		return numInside == room->GetBuildables().Num();
	};
	build(TEXT("Conveyors/Recipe_BuildFastBelt"), belt, true);
	EXPECT_EQ(room->GetBuildables().Num(), drawing.Buildings.Num());
	EXPECT_TRUE(isRoomInOrder());
	const AQPBuildableWire* const wire = Cast<AQPBuildableWire>(drawing.Buildings[5]);
	const FVector middle = (wire->GetConnectionLocation(0) + wire->GetConnectionLocation(1)) / 2;
	goTo(middle + FVector(0, -600, -200));
	build(TEXT("Recipes/Recipe_BuildBlackPowerLine"), middle, true);
	EXPECT_EQ(room->GetBuildables().Num(), drawing.Buildings.Num());
	EXPECT_TRUE(isRoomInOrder());
	goTo(belt + FVector(-300, -600, 100));
	build(TEXT("Conveyors/Recipe_BuildSplitter"), belt, false);
	EXPECT_EQ(room->GetBuildables().Num(), drawing.Buildings.Num() + 2) << "a splitter, and two belts instead of one";
	EXPECT_TRUE(isRoomInOrder());

	// Removing a splitter joins the belts beside it, unless they are removed as well.
	room->DismantleCurrentBuildables(FindController(TEXT("Ann")));
	Bench.Step(8);
	for (TActorIterator<AQPBuildable> it(Bench.Server); it; ++it)
	{
		EXPECT_TRUE(it->GetIsDismantled() || it->GetBlueprintDesigner() != room) << TCHAR_TO_UTF8(*it->GetName());
	}
}

TEST_F(DraftingRooms, ClientsCanBuildHundredsOfFloorsAtOnceDespiteLag)
{
	constexpr int32 numFloors = 500;
	const TSubclassOf<UQPRecipe> floor = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor"));
	ASSERT_TRUE(StoreFloors(Bench.Server, TEXT("Street"), numFloors));
	const FNetMachine& ann = Join(TEXT("Ann"));
	const FNetMachine& ben = Join(TEXT("Ben"));
	Bench.Network.SetConditions({.Delay = 0.075f, .Jitter = 0.02f, .Loss = 0.05f});
	ASSERT_TRUE(Bench.StepUntil([&] { return Find(ann, TEXT("Street")) && Find(ben, TEXT("Street")); }, 200));
	FindOnServer(TEXT("Ann"))->SetNoBuildCost(true);
	Bench.Step(30);
	ann.Do([&] { GetBody(ann)->HotKeyBlueprint(TEXT("Street")); });
	const FVector place = GetBody(ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(0, 3000, 0);
	ASSERT_TRUE(Bench.StepUntil(
		[&]
		{
			LookAt(ann, place);
			return CanBuild(ann);
		},
		30));
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			const TArray<AQPBlueprintHologram*> previews = FindAll<AQPBlueprintHologram>(ben);
			return previews.Num() == 1 && previews[0]->GetBlueprintDescriptor() == Find(ben, TEXT("Street"));
		},
		20))
		<< "Ben sees the preview, too";
	Tap(ann, EKeys::LeftMouseButton);
	for (UWorld* const world : {Bench.Server.GetWorld(), ann.GetWorld(), ben.GetWorld()})
	{
		EXPECT_TRUE(Bench.StepUntil([&] { return FindPlaces(world, floor).Num() == numFloors; }, 120));
	}
	EXPECT_TRUE(GetBody(ann) && GetBody(ben)) << "nobody is thrown off";
	const auto isAllSeen = [&](UWorld* world)
	{
		for (const FRuntimeBuildableInstanceData& record :
			AQPLightweightBuildableSubsystem::Get(world)->GetRecords(AQPBuildable::GetBuildableClassFromRecipe(floor)))
		{
			if (record.Handles.ContainsByPredicate([](const FInstanceHandle* handle) { return handle->IsHidden(); }))
			{
				return false;
			}
		}
		return true;
	};
	EXPECT_TRUE(Bench.StepUntil(
		[&] { return isAllSeen(Bench.Server.GetWorld()) && isAllSeen(ann.GetWorld()) && isAllSeen(ben.GetWorld()); }, 60));

	// The blueprint is dismantled as a whole, however large it is.
	ann.Do([&] { GetBody(ann)->HotKeyDismantle(); });
	Bench.Step(30);
	ann.Do(
		[&]
		{
			GetBody(ann)->GetBuildGun()->SetCurrentBuildGunMode(
				LoadSample<UQPBuildGunModeDescriptor>(TEXT("Building/Mode_DismantleBlueprints")));
		});
	LookAt(ann, place + FVector(400, 0, 50));
	Bench.Step(60);
	ann.Do([&] { GetBody(ann)->GetBuildGun()->GetCurrentState()->PrimaryFire(); });
	for (UWorld* const world : {Bench.Server.GetWorld(), ann.GetWorld(), ben.GetWorld()})
	{
		EXPECT_TRUE(Bench.StepUntil([&] { return FindPlaces(world, floor).IsEmpty(); }, 60)) << FindPlaces(world, floor).Num();
	}
}

/** Ann stays in front of the blueprint with the build gun equipped. Her client may receive the floors before the blueprint. */
TEST_F(DraftingRooms, ClientsCanDismantleABlueprintRightAfterBuildingIt)
{
	const TArray<FItemAmount> price = StoreFloors(Bench.Server, TEXT("Pavement"), 2)->GetCost();
	const FNetMachine& ann = Join(TEXT("Ann"));
	GetPockets(TEXT("Ann"))->Empty();
	ASSERT_TRUE(Bench.StepUntil([&] { return Find(ann, TEXT("Pavement")) != nullptr; }, 60));
	AQPBuildGun* const gun = GetBody(ann)->GetBuildGun();
	UQPShoppingListComponent* const wishes = UQPShoppingListComponent::GetShoppingListComponent(GetController(ann));
	NewObject<UQPShoppingListObject_Object>(wishes)->Init(Find(ann, TEXT("Pavement")), 3);
	const FVector feet = GetBody(ann)->GetActorLocation() * FVector(1, 1, 0);
	for (const double side : {1000, -1000})
	{
		Give(TEXT("Ann"), price);
		ann.Do([&] { GetBody(ann)->HotKeyBlueprint(TEXT("Pavement")); });
		LookAt(ann, feet + FVector(0, side, 0));
		ASSERT_TRUE(Bench.StepUntil([&] { return CanBuild(ann); }, 30));
		Tap(ann, EKeys::LeftMouseButton);
		ASSERT_TRUE(Bench.StepUntil([&] { return !FindAll<AQPBlueprintProxy>(ann).IsEmpty(); }));
		Bench.Step(100);
		ann.Do(
			[&]
			{
				gun->GotoDismantleState();
				gun->SetCurrentBuildGunMode(LoadSample<UQPBuildGunModeDescriptor>(TEXT("Building/Mode_DismantleBlueprints")));
			});
		const UQPBuildGunStateDismantle* const state = CastChecked<UQPBuildGunStateDismantle>(gun->GetCurrentState());
		EXPECT_TRUE(Bench.StepUntil([&] { return Cast<AQPBlueprintProxy>(state->GetSelectedActor()) != nullptr; }, 3));
		Bench.Step(8);
		const auto getRefund = [&]
		{
			const TArray<FInventoryStack> refund = state->GetPeekDismantleRefund();
			return refund.IsEmpty() ? 0 : refund[0].NumItems;
		};
		EXPECT_TRUE(Bench.StepUntil([&] { return getRefund() == price[0].Amount; }, 3)) << "she reads what it gives back";
	}
	ASSERT_FALSE(wishes->GetShoppingListCost().IsEmpty());
	EXPECT_EQ(wishes->GetShoppingListCost()[0].Amount, price[0].Amount) << "two of the three that she wished for are built";
	const auto countBoxes = [&]
	{
		const auto hasBox = [](const AQPBlueprintProxy* proxy)
		{ return proxy->FindComponentByClass<UStaticMeshComponent>() != nullptr; };
		return FindAll<AQPBlueprintProxy>(ann).FilterByPredicate(hasBox).Num();
	};
	EXPECT_EQ(countBoxes(), 2) << "she sees what belongs together";
	const auto getExtent = [](UWorld* world)
	{ return FindAll<AQPBlueprintProxy>(world)[0]->GetBoundingBox()->GetUnscaledBoxExtent(); };
	EXPECT_EQ(getExtent(ann), getExtent(Bench.Server));
	ann.Do([&] { AQPBlueprintSubsystem::Get(ann.GetWorld())->SetActiveBlueprintHologramDescriptor(nullptr); });
	Tap(ann, EKeys::G);
	EXPECT_EQ(countBoxes(), 0);
	EXPECT_TRUE(Bench.StepUntil([&] { return gun->IsBlueprintDescriptorActive(Find(ann, TEXT("Pavement"))); }))
		<< "one more of them, whatever she has chosen before";

	// In this mode, the preview stands on or beside other blueprints, wherever Ann aims at them.
	ann.Do([&] { gun->SetCurrentBuildGunMode(LoadSample<UQPBuildGunModeDescriptor>(TEXT("Blueprints/Mode_BesideBlueprint"))); });
	Give(TEXT("Ann"), price);
	const FVector last = FindAll<AQPBlueprintProxy>(ann).Last()->GetActorLocation();
	for (const auto& [aim, place] : {TPair<FVector, FVector>({300, 100, 100}, {0, 0, 100}), {{700, 100, 100}, {1600, 0, 0}}})
	{
		const FVector wanted = last + place;
		LookAt(ann, last + aim);
		EXPECT_TRUE(Bench.StepUntil([&] { return CanBuild(ann) && GetPreview(ann)->GetActorLocation().Equals(wanted, 0.1); }, 3))
			<< testing::PrintToString((GetPreview(ann)->GetActorLocation() - last).ToString());
	}
	EXPECT_EQ(countBoxes(), 2) << "she sees which blueprints are near";
}

/** Players never unlock the recipe for a platform's track, because it comes with the platform. */
TEST_F(DraftingRooms, PlatformsNeedNoUnlockedRecipeForTheirTrack)
{
	const TSubclassOf<UQPRecipe> recipe = LoadSample<UQPRecipe>(TEXT("Railways/Recipe_BuildPlatformTrack"));
	Place(recipe, FDrawnFactory::Origin.GetLocation());
	AQPBlueprintSubsystem& blueprints = *AQPBlueprintSubsystem::Get(Bench.Server);
	FBlueprintRecord record;
	record.BlueprintName = TEXT("Halt");
	const FBlueprintHeader header = blueprints.WriteBlueprintToArchive(
		record, FDrawnFactory::Origin, FindBuildings(Bench.Server, recipe), FIntVector(8, 8, 8));
	ASSERT_TRUE(header.IsValid());
	EXPECT_TRUE(blueprints.StoreBlueprintDescriptor(record, header)->GetRecipeRequirementsAreMet());
}

TEST_F(DraftingRooms, OfferBlueprintsOnceTheirRecipesAreUnlocked)
{
	const UQPBlueprintDescriptor* const blueprint = StoreFloors(Bench.Server, TEXT("Hall"), 2);
	AQPRecipeManager* const recipes = AQPRecipeManager::Get(Bench.Server);
	recipes->ResetAllRecipes();
	EXPECT_TRUE(Bench.StepUntil([&] { return !blueprint->GetRecipeRequirementsAreMet(); }));
	recipes->AddAvailableRecipe(LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor")));
	EXPECT_TRUE(Bench.StepUntil([&] { return blueprint->GetRecipeRequirementsAreMet(); }));
}

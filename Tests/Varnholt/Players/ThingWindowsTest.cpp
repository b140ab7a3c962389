#include "Blueprints/BlueprintRecord.h"
#include "Blueprints/QPBlueprintCategory.h"
#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "CampBuilder.h"
#include "Cheats/QPBuildableCheatFluidSink.h"
#include "Cheats/QPBuildableCheatFluidSpawner.h"
#include "Cheats/QPBuildableCheatItemSpawner.h"
#include "Components/PanelWidget.h"
#include "Components/PostProcessComponent.h"
#include "ContentBench.h"
#include "Conveyors/QPBuildableSplitterSmart.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Customization/QPSwatchGroup.h"
#include "Decor/Portals/QPBuildablePortal.h"
#include "Decor/QPBuildableLightSource.h"
#include "Decor/Signs/QPBuildableWidgetSign.h"
#include "Engine/DamageEvents.h"
#include "Engine/Engine.h"
#include "EngineUtils.h"
#include "Equipment/QPEquipmentBoomBox.h"
#include "Equipment/QPTapeData.h"
#include "Framework/QPGameState.h"
#include "HAL/FileManager.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/QPBuildingDescriptor.h"
#include "Items/QPItemPickup.h"
#include "JoinedPlayers.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Machines/QPBuildableGeneratorNuclear.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Misc/App.h"
#include "Misc/CoreGlobals.h"
#include "Misc/FileHelper.h"
#include "Pipes/Tubes/QPBuildablePipeHyperJunction.h"
#include "Power/QPBatteryInfo.h"
#include "Power/QPBuildableCircuitSwitch.h"
#include "Power/QPBuildablePowerBooster.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "Progression/QPBuildableResourceSink.h"
#include "Progression/QPBuildableResourceSinkShop.h"
#include "Progression/QPBuildableSpaceElevator.h"
#include "Progression/QPResourceSinkSettings.h"
#include "Progression/QPResourceSinkSubsystem.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlockSubsystem.h"
#include "RailwayBench.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "SampleContent.h"
#include "SampleListWindow.h"
#include "SaveArchives.h"
#include "ScreenKeys.h"
#include "Storage/QPBuildableStorage.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "TemporaryFolder.h"
#include "ThingNames.h"
#include "TransportWorld.h"
#include "UObject/GarbageCollection.h"

// Windows of things on a client, and the effects of their buttons

namespace
{
	class ThingWindows : public FJoinedPlayersTest
	{
	protected:
		ThingWindows() : FJoinedPlayersTest(TEXT("FlatGround")), Ann(Join(TEXT("Ann"))) {}

		AQPCharacterPlayer* GetServerBody() const { return FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>(); }
		static TSubclassOf<UQPItemDescriptor> FindItem(const TCHAR* path) { return LoadSample<UQPItemDescriptor>(path); }

		template <typename T = AActor>
		T* Build(const TCHAR* path, const FVector& place = FVector(3000, 0, 0))
		{
			return CastChecked<T>(Bench.Server->SpawnActor<AActor>(LoadSample<AActor>(path), place, FRotator::ZeroRotator));
		}
		/** Returns a drafting room with a container inside. Empty rooms cannot be saved. */
		AQPBuildableBlueprintDesigner* BuildDrawing()
		{
			auto* const room = Build<AQPBuildableBlueprintDesigner>(TEXT("Blueprints/Build_DraftingRoom"));
			room->OnBuildableConstructedInsideDesigner(
				Build<AQPBuildable>(TEXT("Machines/Build_SmallContainer"), FVector(3000, 0, 100)));
			return room;
		}
		void Open(AActor* thing) { OpenThing(Bench, Ann, thing); }
		void Close()
		{
			Ann.GetScreen().Tap(EKeys::Escape);
			Bench.Step(8);
		}
		void Press(const TCHAR* button) { PressOnScreen(Bench, Ann, button); }
		void Write(const TCHAR* text, const TCHAR* button) { WriteOnScreen(Bench, Ann, text, button); }
		void ExpectToRead(const TCHAR* words) { ExpectOnScreen(Bench, Ann, words); }

		FNetMachine& Ann;
	};
}

TEST_F(ThingWindows, ExplainWhyItemsCannotBeMoved)
{
	UQPInventoryComponent* const pockets = GetServerBody()->GetInventory();
	const TSubclassOf<UQPItemDescriptor> wood = FindItem(TEXT("Items/Desc_DryWood"));
	const TSubclassOf<UQPItemDescriptor> coal = FindItem(TEXT("Items/Desc_Coal"));
	pockets->Empty();
	pockets->AddStack(FInventoryStack(4, coal));
	AQPBuildableGeneratorFuel* const burner = Build<AQPBuildableGeneratorFuel>(TEXT("Power/Build_WoodBurner"));
	burner->GetFuelInventory()->AddStack(FInventoryStack(6, wood));
	Open(burner);
	Press(TEXT("Put Coal"));
	ExpectToRead(TEXT("There is no room for Coal because Dry Wood is in that place"));
	for (int32 slot = 0; slot < pockets->GetSizeLinear(); ++slot)
	{
		pockets->AddStack(FInventoryStack(UQPItemDescriptor::GetStackSize(coal), coal), true);
	}
	Bench.Step(16);
	Press(TEXT("Take Dry Wood"));
	ExpectToRead(TEXT("Your inventory has no room for Dry Wood"));
	EXPECT_EQ(burner->GetFuelInventory()->GetNumItems(wood), 6);
	pockets->RemoveAllFromIndex(0);
	pockets->AddStack(FInventoryStack(UQPItemDescriptor::GetStackSize(wood) - 1, wood));
	Bench.Step(16);
	Press(TEXT("Take Dry Wood"));
	ExpectToRead(TEXT("Your inventory has no room for all of the Dry Wood"));
	EXPECT_EQ(burner->GetFuelInventory()->GetNumItems(wood), 5);
}

TEST_F(ThingWindows, ExplainWhyNothingCanBeCraftedSharedOrBought)
{
	UQPInventoryComponent* const pockets = GetServerBody()->GetInventory();
	const TSubclassOf<UQPItemDescriptor> ingot = FindItem(TEXT("Items/Desc_IronIngot"));
	const TSubclassOf<UQPItemDescriptor> ore = FindItem(TEXT("Items/Desc_IronOre"));
	AQPCentralStorageSubsystem* const store = AQPCentralStorageSubsystem::Get(Bench.Server.GetWorld());
	pockets->Empty();
	for (int32 slot = 0; slot < pockets->GetSizeLinear(); ++slot)
	{
		pockets->AddStack(FInventoryStack(UQPItemDescriptor::GetStackSize(ingot), ingot));
	}
	Open(Build(TEXT("Machines/Build_CraftingBench")));
	ChooseOnScreen(Bench, Ann, TEXT("Choose"), TEXT("Iron Plate: "));
	ExpectToRead(TEXT("Your inventory has no room for 1 Iron Plate"));
	Close();

	pockets->Empty();
	pockets->AddStack(FInventoryStack(store->GetCentralStorageItemLimit(ore), ore));
	while (store->UploadItemFromInventoryToCentralStorage(pockets, pockets->FindFirstIndexWithItemType(ore), ore))
	{
	}
	FInventoryStack loaded(1, FindItem(TEXT("Equipment/Desc_Rifle")));
	const FItemAmount rounds(ore, 5);
	loaded.Item.SetItemState(FQPDynamicStruct(FItemAmount::StaticStruct(), &rounds));
	pockets->AddStack(loaded);
	Ann.GetScreen().Tap(EKeys::Tab);
	ExpectToRead(TEXT("Iron Ore (full)"));
	ExpectToRead(TEXT("Throw away Rifle"));
	EXPECT_FALSE(FindOnScreen(*GetBaseUI(Ann), TEXT("Share Rifle"))) << "what is in it would be lost";
	Close();
	// The shared storage pays for buildings, but not for research.
	Open(Build(TEXT("Progression/Build_ResearchDesk"), FVector(3000, 3000, 0)));
	ExpectToRead(TEXT("10 Iron Ore (you carry 0)"));
	Close();

	auto* const sink = Build<AQPBuildableResourceSink>(TEXT("Progression/Build_ExchangeSink"), FVector(-3000, 3000, 0));
	const TSubclassOf<UQPItemDescriptor> voucher = UQPResourceSinkSettings::GetCouponClass();
	sink->GetCouponInventory()->AddStack(FInventoryStack(UQPItemDescriptor::GetStackSize(voucher), voucher));
	Open(sink);
	ExpectToRead(TEXT("Take these vouchers first to print more"));
	Close();
	auto* const shop = Build<AQPBuildableResourceSinkShop>(TEXT("Progression/Build_VoucherShop"), FVector(-3000, -3000, 0));
	UQPInventoryComponent* const bought = shop->GetShopInventory();
	for (int32 slot = 0; slot < bought->GetSizeLinear(); ++slot)
	{
		bought->AddStack(FInventoryStack(UQPItemDescriptor::GetStackSize(ingot), ingot));
	}
	Open(shop);
	ExpectToRead(TEXT("First take what you bought before, to make room"));
}

TEST_F(ThingWindows, ListRecipesByTheirPriority)
{
	const FContentFolder folder(TEXT("/Recipes/"));
	folder.Write(TEXT("Recipes.json"), R"({
		"Recipe_First": {
			"parent": "/Game/Recipes/Recipe_SmeltIron",
			"mManufacturingMenuPriority": -1, "mDisplayNameOverride": true, "mDisplayName": "First choice"
		}
	})");
	AQPRecipeManager::Get(Bench.Server.GetWorld())
		->AddAvailableRecipe(LoadClass<UQPRecipe>(nullptr, TEXT("/Recipes/Recipe_First.Recipe_First_C")));
	Open(Build(TEXT("Machines/Build_SmallSmelter")));
	ExpectToRead(TEXT("[Make First choice: 1 Iron Ingot out of 1 Iron Ore] [Make Iron Ingot"));
}

TEST_F(ThingWindows, WellTapsHaveNoSpeedSetting)
{
	Open(Build(TEXT("Machines/Build_WellTap")));
	ExpectToRead(TEXT("Pause"));
	EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("Set speed"))) << ReadScreen(Ann);
}

TEST_F(ThingWindows, PasteSettingsOnlyIntoTheSameKindOfBuilding)
{
	AQPBuildableManufacturer* const smelter = Build<AQPBuildableManufacturer>(TEXT("Machines/Build_SmallSmelter"));
	AActor* const press = Build(TEXT("Machines/Build_TwoBeltPress"), FVector(3000, 2000, 0));
	const auto pressWithControl = [&](const FKey& key)
	{
		Ann.GetScreen().Press(EKeys::LeftControl);
		Bench.Step(2);
		Ann.GetScreen().Tap(key);
		Bench.Step(2);
		Ann.GetScreen().Release(EKeys::LeftControl);
	};
	LookAtThing(Bench, Ann, smelter);
	pressWithControl(EKeys::C);
	ExpectToRead(TEXT("Copied the settings of Small Smelter"));
	pressWithControl(EKeys::V);
	ExpectToRead(TEXT("Applied the copied settings to Small Smelter"));
	LookAtThing(Bench, Ann, press);
	pressWithControl(EKeys::V);
	ExpectToRead(TEXT("You have not copied any settings for this kind of building"));

	// Each kind has its own settings.
	pressWithControl(EKeys::C);
	const TCHAR* const applied = TEXT("Applied the copied settings to Small Smelter");
	EXPECT_TRUE(Bench.StepUntil([&] { return !ReadScreen(Ann).Contains(applied); }, 20.f));
	LookAtThing(Bench, Ann, smelter);
	pressWithControl(EKeys::V);
	ExpectToRead(applied);
}

TEST_F(ThingWindows, SeveralDataDisksCanBeReadInARow)
{
	UQPInventoryComponent* const pockets = GetServerBody()->GetInventory();
	const TSubclassOf<UQPItemDescriptor> disk = FindItem(TEXT("Progression/Desc_DataDisk"));
	pockets->AddStack(FInventoryStack(2, disk));
	Open(Build(TEXT("Progression/Build_ResearchDesk")));
	for (int32 left = 1; left >= 0; --left)
	{
		Press(TEXT("Research Read a data disk"));
		EXPECT_TRUE(Bench.StepUntil([&] { return pockets->GetNumItems(disk) == left; }));
		Press(TEXT("Claim Read a data disk"));
	}
}

TEST_F(ThingWindows, ExplainWhereItemsWentAndWhyMachinesStop)
{
	UQPInventoryComponent* const pockets = GetServerBody()->GetInventory();
	const TSubclassOf<UQPItemDescriptor> ore = FindItem(TEXT("Items/Desc_IronOre"));
	pockets->Empty();
	pockets->AddStack(FInventoryStack(40, ore));
	pockets->AddStack(FInventoryStack(3, FindItem(TEXT("Items/Desc_SpeedChip"))));
	auto* const smelter = Build<AQPBuildableManufacturer>(TEXT("Machines/Build_SmallSmelter"));
	Open(smelter);
	// The smelter has no recipe yet.
	Press(TEXT("Put Speed Chip"));
	ExpectToRead(TEXT("The maximum is 250%"));
	Press(TEXT("Put Iron Ore"));
	ExpectToRead(TEXT("Take Iron Ore"));
	ChooseOnScreen(Bench, Ann, TEXT("Make"), TEXT("Iron Ingot"));
	ExpectToRead(TEXT("40 Iron Ore went back into your inventory"));
	Press(TEXT("Put Iron Ore"));
	EXPECT_TRUE(Bench.StepUntil([&] { return !ReadScreen(Ann).Contains(TEXT("went back")); })) << ReadScreen(Ann);
	Close();

	Open(Build(TEXT("Vehicles/Build_TruckStation"), FVector(3000, 3000, 0)));
	ExpectToRead(TEXT("No power: it cannot take items from belts"));
	Close();

	// Two power grids lack the same fuel, so the screen shows the same line twice.
	UQPPowerInfoComponent* grids[2];
	for (int32 index = 0; index < 2; ++index)
	{
		const FVector place(3000 + index * 3000, -3000, 0);
		const AActor* const burner = Build(TEXT("Power/Build_WoodBurner"), place);
		burner->FindComponentByClass<UQPPowerConnectionComponent>()->AddHiddenConnection(
			Build(TEXT("Machines/Build_SmallSmelter"), place + FVector(1000, 0, 0))
				->FindComponentByClass<UQPPowerConnectionComponent>());
		grids[index] = burner->FindComponentByClass<UQPPowerInfoComponent>();
		grids[index]->SetBaseProduction(10);
		grids[index]->SetTargetConsumption(5);
	}
	Bench.Step(8);
	for (UQPPowerInfoComponent* const grid : grids)
	{
		grid->SetBaseProduction(0);
	}
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			TArray<FString> parts;
			return ReadScreen(Ann).ParseIntoArray(parts, TEXT("Wood Burner has no fuel")) == 3;
		}))
		<< ReadScreen(Ann);
}

// The client does not know which buildings are connected, and no power line leads to this burner.
TEST_F(ThingWindows, SayWhetherABurnerHasFuelAndWhatItsBeltBrings)
{
	const FCampBuilder builder(Bench.Server, FTransform(FVector(3000, 0, 0)));
	const AQPBuildableStorage* const container = builder.BuildContainer(FVector::ZeroVector);
	AActor* const burner = builder.Build<AQPBuildable>(TEXT("Power"), TEXT("Build_WoodBurner"), FVector(1200, 0, 0));
	builder.AddBelt(container, burner);
	container->GetStorageInventory()->AddStack(FInventoryStack(5, FindItem(TEXT("Items/Desc_IronPlate"))));
	Open(burner);
	ExpectToRead(TEXT("it needs Dry Wood or Coal, but the belt brings Iron Plate"));

	GetServerBody()->GetInventory()->AddStack(FInventoryStack(5, FindItem(TEXT("Items/Desc_DryWood"))));
	Press(TEXT("Put Dry Wood"));
	ExpectToRead(TEXT("it has fuel"));
	Close();

	auto* const booster = Build<AQPBuildablePowerBooster>(TEXT("Power/Build_GridBooster"), FVector(3000, 3000, 0));
	GetServerBody()->GetInventory()->AddStack(FInventoryStack(5, FindItem(TEXT("Items/Desc_BoostCell"))));
	Open(booster);
	Press(TEXT("Put Boost Cell"));
	EXPECT_TRUE(Bench.StepUntil([&] { return !booster->GetFuelInventory()->IsEmpty(); })) << ReadScreen(Ann);
	Press(TEXT("Pause"));
	ExpectToRead(TEXT("and uses no boost cells"));
	Close();

	auto* const core = Build<AQPBuildableGeneratorNuclear>(TEXT("Power/Build_CoreGenerator"), FVector(3000, -3000, 0));
	core->GetWasteInventory()->AddStack(FInventoryStack(100'000, FindItem(TEXT("Items/Desc_IronPlate"))), true);
	Open(core);
	ExpectToRead(TEXT("it is full of waste"));
}

TEST_F(ThingWindows, InventoryItemsCanBeEquippedSharedAndTrashed)
{
	UQPInventoryComponent* const pockets = GetServerBody()->GetInventory();
	const TSubclassOf<UQPItemDescriptor> boots = FindItem(TEXT("Equipment/Desc_SpringBoots"));
	const TSubclassOf<UQPItemDescriptor> plate = FindItem(TEXT("Items/Desc_IronPlate"));
	pockets->Empty();
	pockets->AddStack(FInventoryStack(1, boots));
	pockets->AddStack(FInventoryStack(1, FindItem(TEXT("Equipment/Desc_Rifle"))));
	pockets->AddStack(FInventoryStack(1, FindItem(TEXT("Equipment/Desc_Pistol"))));
	pockets->AddStack(FInventoryStack(8, plate));
	const UQPInventoryComponent* const legs = GetServerBody()->GetEquipmentSlot(EEquipmentSlot::ES_LEGS);
	const UQPInventoryComponentEquipment* const hands = GetServerBody()->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	Bench.Step(16);
	Ann.GetScreen().Tap(EKeys::Tab);

	Press(TEXT("Put on Spring Boots"));
	EXPECT_TRUE(Bench.StepUntil([&] { return legs->GetNumItems(boots) == 1; }));
	Press(TEXT("Take off Spring Boots"));
	EXPECT_TRUE(Bench.StepUntil([&] { return legs->IsEmpty() && pockets->GetNumItems(boots) == 1; }));

	// There is a slot for each hand. The weapon that was added last is in use.
	Press(TEXT("Hold Rifle"));
	Press(TEXT("Hold Pistol"));
	EXPECT_TRUE(Bench.StepUntil([&] { return hands->GetNumItems(nullptr) == 2; }));
	const auto isHeld = [&](const TCHAR* tool)
	{ return hands->GetStackFromIndex(hands->GetActiveIndex()).Item.GetItemClass() == FindItem(tool); };
	EXPECT_TRUE(isHeld(TEXT("Equipment/Desc_Pistol")));
	Close();
	for (const auto& [key, tool] :
		{std::pair(EKeys::One, TEXT("Equipment/Desc_Rifle")), {EKeys::Two, TEXT("Equipment/Desc_Pistol")}})
	{
		Ann.GetScreen().Press(EKeys::J);
		Bench.Step(8);
		Ann.GetScreen().Tap(key);
		Ann.GetScreen().Release(EKeys::J);
		EXPECT_TRUE(Bench.StepUntil([&, name = tool] { return isHeld(name); })) << FString(tool);
	}
	Ann.GetScreen().Tap(EKeys::Tab);

	Press(TEXT("Split Iron Plate"));
	ExpectToRead(TEXT("8 Iron Plate in 2 stacks"));
	Press(TEXT("Throw away Iron Plate"));
	EXPECT_TRUE(Bench.StepUntil([&] { return pockets->GetNumItems(plate) == 4; }));
	Press(TEXT("Share Iron Plate"));
	const AQPCentralStorageSubsystem* const storage = AQPCentralStorageSubsystem::Get(Bench.Server.GetWorld());
	EXPECT_TRUE(Bench.StepUntil([&] { return storage->GetNumItemsFromCentralStorage(plate) == 4; }, 60.f)) << ReadScreen(Ann);
	Press(TEXT("Fetch Iron Plate"));
	EXPECT_TRUE(Bench.StepUntil([&] { return pockets->GetNumItems(plate) == 4; }));
	EXPECT_EQ(0, storage->GetNumItemsFromCentralStorage(plate));
	Press(TEXT("Pay from inventory first"));
	EXPECT_TRUE(Bench.StepUntil([&] { return FindOnServer(TEXT("Ann"))->GetTakeFromInventoryBeforeCentralStorage(); }));

	// Drops items for another player. The boots lie on the plates until somebody takes the plates.
	Press(TEXT("Drop Iron Plate"));
	EXPECT_TRUE(Bench.StepUntil([&] { return pockets->GetNumItems(plate) == 0; }));
	Press(TEXT("Drop Spring Boots"));
	EXPECT_TRUE(Bench.StepUntil([&] { return pockets->GetNumItems(boots) == 0; }));
	const auto findDrop = [&](TSubclassOf<UQPItemDescriptor> item)
	{
		AQPItemPickup* found = nullptr;
		for (AQPItemPickup* const drop : TActorRange<AQPItemPickup>(Bench.Server.GetWorld()))
		{
			found = drop->GetPickupItemClass() == item ? drop : found;
		}
		return found;
	};
	ASSERT_TRUE(findDrop(plate) && findDrop(boots));
	EXPECT_GT(findDrop(boots)->GetActorLocation().Z, 20);
	FNetMachine& ben = Join(TEXT("Ben"));
	UQPInventoryComponent* const bensPockets = FindBodyOnServer(Bench, ben)->GetInventory();
	bensPockets->Empty();
	UseThing(Bench, ben, findDrop(plate));
	EXPECT_TRUE(Bench.StepUntil([&] { return bensPockets->GetNumItems(plate) == 4; }));
	EXPECT_TRUE(Bench.StepUntil([&] { return findDrop(boots)->GetActorLocation().Z < 1; }));
}

TEST_F(ThingWindows, DefaultColorsOfNewBuildingsCanBeChosen)
{
	const AQPGameState* const game = Bench.Server->GetGameState<AQPGameState>();
	const auto getSwatch = [game]
	{ return GetNameSafe(game->GetCurrentSwatchForSwatchGroup(UQPSwatchGroup_Pipeline::StaticClass())); };
	EXPECT_EQ(getSwatch(), TEXT("Swatch_Orange_C"));
	Ann.GetScreen().Tap(EKeys::O);
	Press(TEXT("More about colors of new buildings"));
	ChooseOnScreen(Bench, Ann, TEXT("Paint new Pipes"), TEXT("Grey"));
	EXPECT_TRUE(Bench.StepUntil([&] { return getSwatch() == TEXT("Swatch_Grey_C"); })) << getSwatch();

	TArray<TSubclassOf<UQPRecipe>> recipes;
	AQPRecipeManager::Get(Bench.Server)->GetAllAvailableRecipes(recipes);
	for (const TCHAR* const kind : {TEXT("Buildings"), TEXT("Pipes"), TEXT("Floors and roofs"), TEXT("Walls")})
	{
		ChooseOnScreen(Bench, Ann, FString(TEXT("Paint new ")) + kind, TEXT("Pink"));
		const auto isPainted = [&](TSubclassOf<UQPRecipe> recipe)
		{
			const TSubclassOf<AQPBuildable> type = AQPBuildable::GetBuildableClassFromRecipe(recipe);
			return type && GetNameSafe(type.GetDefaultObject()->GetDefaultSwatchCustomizationOverride(Bench.Server)) ==
							   TEXT("Swatch_Pink_C");
		};
		EXPECT_TRUE(Bench.StepUntil([&] { return recipes.ContainsByPredicate(isPainted); })) << FString(kind);
		ChooseOnScreen(Bench, Ann, FString(TEXT("Paint new ")) + kind, TEXT("Grey"));
		EXPECT_TRUE(Bench.StepUntil([&] { return !recipes.ContainsByPredicate(isPainted); })) << FString(kind);
	}
	EXPECT_EQ(game->GetSwatchGroupData().Num(), 5) << "and vehicles: whatever else stands there paints nothing";
}

TEST_F(ThingWindows, NamedColorsAreSharedWithAllPlayers)
{
	FNetMachine& ben = Join(TEXT("Ben"));
	const AQPGameState* const game = Bench.Server->GetGameState<AQPGameState>();
	for (const FNetMachine* const player : {&Ann, &ben})
	{
		player->GetScreen().Tap(EKeys::O);
	}
	Bench.Step(16);
	Write(TEXT("FF0000"), TEXT("Mix first color"));
	EXPECT_TRUE(Bench.StepUntil([&] { return GetState(Ann)->GetCustomColorData().PrimaryColor == FLinearColor::Red; }));
	Press(TEXT("More about named colors"));
	Write(TEXT("  Brick "), TEXT("Name first color"));
	ExpectToRead(TEXT("Colors that players have named: 1"));
	Write(*FString::Printf(TEXT("%300d"), 7), TEXT("Name second color"));
	ExpectToRead(TEXT("The maximum is 60 letters"));
	Press(TEXT("Okay"));
	Write(TEXT("Brick"), TEXT("Name second color"));
	ExpectToRead(TEXT("There is already a color with this name"));
	Press(TEXT("Okay"));
	Write(TEXT("Lime"), TEXT("Name second color"));
	ExpectToRead(TEXT("Colors that players have named: 2"));

	ChooseOnScreen(Bench, ben, TEXT("Mix second color like"), TEXT("Brick"));
	EXPECT_TRUE(
		Bench.StepUntil([&] { return FindOnServer(TEXT("Ben"))->GetCustomColorData().SecondaryColor == FLinearColor::Red; }));

	AQPGameState* const loaded = NewObject<AQPGameState>();
	const TArray<uint8> saved = SaveObject(Bench.Server->GetGameState());
	FSaveReader reader(saved);
	loaded->Serialize(reader);
	EXPECT_EQ(loaded->GetPlayerColorPresets().Num(), 2);

	// Both players delete the same color. The other color stays.
	PressOnScreen(Bench, ben, TEXT("More about named colors"));
	Bench.Network.SetConditions({.Delay = 0.3f});
	ChooseOnScreen(Bench, ben, TEXT("Delete color"), TEXT("Brick"));
	ChooseOnScreen(Bench, Ann, TEXT("Delete color"), TEXT("Brick"));
	Bench.Step(64);
	ASSERT_EQ(game->GetPlayerColorPresets().Num(), 1);
	EXPECT_EQ(game->GetPlayerColorPresets()[0].PresetName.ToString(), TEXT("Lime"));
	EXPECT_EQ(game->GetPlayerColorPresets()[0].Color, GetState(Ann)->GetCustomColorData().SecondaryColor);
}

TEST_F(ThingWindows, SharedStorageCanBeSortedAndShowsPendingItems)
{
	FNetMachine& ben = Join(TEXT("Ben"));
	UQPInventoryComponent* const pockets = GetServerBody()->GetInventory();
	const AQPCentralStorageSubsystem* const storage = AQPCentralStorageSubsystem::Get(Bench.Server.GetWorld());
	pockets->Empty();
	for (const TCHAR* const item : {TEXT("Items/Desc_IronScrew"), TEXT("Items/Desc_IronPlate"), TEXT("Items/Desc_Concrete")})
	{
		pockets->AddStack(FInventoryStack(2, FindItem(item)));
	}
	Bench.Step(16);
	Ann.GetScreen().Tap(EKeys::Tab);
	Press(TEXT("Share Iron Screw"));
	Bench.Settle(16);
	// The next item is in the place of the old one, so that players can share several in a row.
	Ann.GetScreen().Tap(EKeys::Enter);
	ExpectToRead(TEXT("Iron Screw is being sent to the shared storage"));
	ExpectToRead(TEXT("Iron Plate waits until all Iron Screw has been sent"));
	Press(TEXT("Share Concrete"));
	ExpectToRead(TEXT("Concrete cannot be shared yet"));
	EXPECT_EQ(pockets->GetNumItems(FindItem(TEXT("Items/Desc_Concrete"))), 2);
	const auto isShared = [&](const TCHAR* item) { return storage->GetNumItemsFromCentralStorage(FindItem(item)) == 2; };
	EXPECT_TRUE(
		Bench.StepUntil([&] { return isShared(TEXT("Items/Desc_IronScrew")) && isShared(TEXT("Items/Desc_IronPlate")); }, 60.f));
	UQPInventoryComponent* const head = GetServerBody()->GetEquipmentSlot(EEquipmentSlot::ES_HEAD);
	head->AddStack(FInventoryStack(1, FindItem(TEXT("Equipment/Desc_GasMask"))));
	Bench.Settle(16);
	Press(TEXT("Share Concrete"));
	Bench.Settle(16);
	Ann.GetScreen().Tap(EKeys::Enter);
	EXPECT_TRUE(Bench.StepUntil([&] { return isShared(TEXT("Items/Desc_Concrete")); }, 60.f));
	EXPECT_FALSE(head->IsEmpty()) << "one press too many takes off what she wears";
	Ann.GetScreen().Tap(EKeys::Tab);

	ben.GetScreen().Tap(EKeys::Tab);
	const auto isBefore = [&](const TCHAR* first, const TCHAR* second)
	{
		const FString screen = ReadScreen(ben);
		return screen.Contains(first) && screen.Find(first) < screen.Find(second);
	};
	EXPECT_TRUE(Bench.StepUntil([&] { return isBefore(TEXT("storage: 2 Iron Screw"), TEXT("storage: 2 Concrete")); }));
	Press(TEXT("Sort shared storage"));
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			return isBefore(TEXT("storage: 2 Concrete"), TEXT("storage: 2 Iron Plate")) &&
				   isBefore(TEXT("storage: 2 Iron Plate"), TEXT("storage: 2 Iron Screw"));
		}))
		<< ReadScreen(ben);

	// Each player pins the items that their own list shows first.
	ben.GetScreen().Tap(EKeys::Escape);
	Bench.Step(8);
	ben.GetScreen().Tap(EKeys::O);
	ChooseOnScreen(Bench, ben, TEXT("Look up"), TEXT("Iron Screw"));
	PressOnScreen(Bench, ben, TEXT("Pin Iron Screw"));
	ChooseOnScreen(Bench, ben, TEXT("Leave out"), TEXT("Products"));
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			const auto* const items = Cast<USampleChoice>(FindOnScreen(*GetBaseUI(ben), TEXT("Look up")));
			return items && items->FindOptionIndex(TEXT("Iron Screw")) == INDEX_NONE;
		}));
	ben.GetScreen().Tap(EKeys::Escape);
	Bench.Step(8);
	ben.GetScreen().Tap(EKeys::Tab);
	EXPECT_TRUE(Bench.StepUntil([&] { return isBefore(TEXT("storage: 2 Iron Screw"), TEXT("storage: 2 Concrete")); }))
		<< ReadScreen(ben);

	// Ben reverses both choices.
	ben.GetScreen().Tap(EKeys::Escape);
	Bench.Step(8);
	ben.GetScreen().Tap(EKeys::O);
	ChooseOnScreen(Bench, ben, TEXT("Leave out"), TEXT("Products"));
	ChooseOnScreen(Bench, ben, TEXT("Look up"), TEXT("Iron Screw"));
	PressOnScreen(Bench, ben, TEXT("Unpin Iron Screw"));
	EXPECT_TRUE(WaitForControl(Bench, ben, TEXT("Pin Iron Screw")));
}

TEST_F(ThingWindows, SayWhyABatteryStaysEmpty)
{
	auto* const burner = Build<AQPBuildableGeneratorFuel>(TEXT("Power/Build_WoodBurner"));
	AActor* const battery = Build(TEXT("Power/Build_Battery"), FVector(3000, 2000, 0));
	burner->GetFuelInventory()->AddStack(FInventoryStack(6, FindItem(TEXT("Items/Desc_Coal"))));
	burner->FindComponentByClass<UQPPowerConnectionComponent>()->AddHiddenConnection(
		battery->FindComponentByClass<UQPPowerConnectionComponent>());
	Open(battery);
	ExpectToRead(TEXT("Stores 0 of 100 MWh. It charges while wind wheels"));

	UQPPowerInfoComponent* const power = battery->FindComponentByClass<UQPPowerInfoComponent>();
	power->GetBatteryInfo()->SetPowerStore(40);
	power->SetMaximumTargetConsumption(12);
	ExpectToRead(TEXT("Stores 40 of 100 MWh"));
	ExpectToRead(TEXT("The batteries are 40% full"));
	ExpectToRead(TEXT("The generators can make 30 MW, and the machines need up to 12 MW"));
	const auto* const mesh = Bench.FindCopy(Ann, battery)->FindComponentByClass<UQPColoredInstanceMeshProxy>();
	EXPECT_TRUE(Bench.StepUntil([&] { return FMath::IsNearlyEqual(mesh->GetShownValue(14), 0.4f); })) << "its gauge";
	power->SetBaseProduction(5);
	ExpectToRead(TEXT("Charging with 5 MW"));
	EXPECT_TRUE(Bench.StepUntil([&] { return mesh->GetShownValue(13) == 2; })) << "its lamp";
}

TEST_F(ThingWindows, BoughtDiariesShowTheirText)
{
	GetServerBody()->GetInventory()->AddStack(FInventoryStack(1, UQPResourceSinkSettings::GetCouponClass()));
	Open(Build(TEXT("Progression/Build_VoucherShop")));
	Press(TEXT("Buy Diary"));
	ExpectToRead(TEXT("about your first days here. Day 1: "));
}

/** After the first press, the next entry is in the place of the old one. */
TEST_F(ThingWindows, SellOrDestroyOnlyOneThingWhenEnterIsPressedTwice)
{
	UQPInventoryComponent* const pockets = GetServerBody()->GetInventory();
	const TSubclassOf<UQPItemDescriptor> voucher = UQPResourceSinkSettings::GetCouponClass();
	pockets->Empty();
	for (const TSubclassOf<UQPItemDescriptor>& item : {FindItem(TEXT("Items/Desc_IronOre")), voucher})
	{
		pockets->AddStack(FInventoryStack(9, item));
	}
	const auto pressTwice = [this](const TCHAR* button)
	{
		Press(button);
		Bench.Settle(32);
		Ann.GetScreen().Tap(EKeys::Enter);
		Bench.Settle(32);
	};
	Open(Build(TEXT("Progression/Build_VoucherShop")));
	pressTwice(TEXT("Buy 50 Concrete"));
	EXPECT_EQ(pockets->GetNumItems(voucher), 8);
	Ann.GetScreen().Tap(EKeys::Tab);
	pressTwice(TEXT("Throw away Iron Ore"));
	EXPECT_EQ(pockets->GetNumItems(voucher), 8);

	// This offer stays in the list, so players can press its button several times.
	Open(Build(TEXT("Progression/Build_VoucherShop"), FVector(-3000, 0, 0)));
	pressTwice(TEXT("Buy Five Plate Frames"));
	EXPECT_EQ(pockets->GetNumItems(voucher), 6);
	pressTwice(TEXT("Take Plate Frame"));
	EXPECT_EQ(pockets->GetNumItems(voucher), 6);

	// Nobody minds to have taken the next item, too.
	AQPBuildableStorage* const container =
		Build<AQPBuildableStorage>(TEXT("Machines/Build_SmallContainer"), FVector(-6000, 0, 0));
	UQPInventoryComponent* const stored = container->GetStorageInventory();
	for (const TCHAR* const item : {TEXT("Items/Desc_IronOre"), TEXT("Items/Desc_Coal")})
	{
		stored->AddStack(FInventoryStack(9, FindItem(item)));
	}
	Open(container);
	pressTwice(TEXT("Take Iron Ore"));
	EXPECT_TRUE(stored->IsEmpty());

	// At a truck station, the same button leaves the fuel for the trucks.
	AQPBuildableDockingStation* const station =
		Build<AQPBuildableDockingStation>(TEXT("Vehicles/Build_TruckStation"), FVector(-12000, 0, 0));
	station->GetInventory()->AddStack(FInventoryStack(9, FindItem(TEXT("Items/Desc_IronOre"))));
	station->GetFuelInventory()->AddStack(FInventoryStack(9, FindItem(TEXT("Items/Desc_Coal"))));
	Open(station);
	pressTwice(TEXT("Take Iron Ore"));
	EXPECT_TRUE(station->GetInventory()->IsEmpty());
	EXPECT_FALSE(station->GetFuelInventory()->IsEmpty());
}

TEST_F(ThingWindows, SinksShowThePointsOfEachMinute)
{
	AQPResourceSinkSubsystem* const points = AQPResourceSinkSubsystem::Get(Bench.Server.GetWorld());
	Open(Build(TEXT("Progression/Build_ExchangeSink")));
	ExpectToRead(TEXT("normal items in each of the last 10 minutes: 0, 0, 0, 0, 0, 0, 0, 0, 0, 0"));
	EXPECT_TRUE(points->AddPoints_ThreadSafe(FindItem(TEXT("Items/Desc_IronPlate"))));
	EXPECT_TRUE(points->AddPoints_ThreadSafe(FindItem(TEXT("Items/Desc_RedBerry"))));
	Bench.Step(130, 0.5f);
	ExpectToRead(TEXT("normal items in each of the last 10 minutes: 0, 0, 0, 0, 0, 0, 0, 0, 0, 6"));
	ExpectToRead(TEXT("finds in each of the last 10 minutes: 0, 0, 0, 0, 0, 0, 0, 0, 0, 100"));
}

TEST_F(ThingWindows, MilestonesStayOnTheWishListUntilEarned)
{
	Open(Build(TEXT("Building/Build_Terminal")));
	Press(TEXT("Wish for Satchels"));
	ExpectToRead(TEXT("Remove wish for Satchels"));
	Close();
	Ann.GetScreen().Tap(EKeys::O);
	ExpectToRead(TEXT("Your wish list needs 30 Iron Plate"));
	Press(TEXT("Remove wish for Satchels"));
	ExpectToRead(TEXT("Your wish list is empty"));
	Close();

	AActor* const terminal = Build(TEXT("Building/Build_Terminal"), FVector(3000, 3000, 0));
	UQPInventoryComponent* const pockets = GetServerBody()->GetInventory();
	const TSubclassOf<UQPItemDescriptor> plate = FindItem(TEXT("Items/Desc_IronPlate"));
	pockets->Empty();
	pockets->AddStack(FInventoryStack(30, plate));
	// The shared storage pays, too.
	EXPECT_TRUE(AQPCentralStorageSubsystem::Get(Bench.Server.GetWorld())
					->UploadItemFromInventoryToCentralStorage(pockets, pockets->FindFirstIndexWithItemType(plate), plate));
	Open(terminal);
	for (const TCHAR* const button :
		{TEXT("Wish for Satchels"), TEXT("Choose Satchels"), TEXT("Pay Satchels"), TEXT("Send ship")})
	{
		Press(button);
	}
	ExpectToRead(TEXT("The ship is on its way"));
	Close();
	Ann.GetScreen().Tap(EKeys::O);
	ExpectToRead(TEXT("Your wish list is empty"));
}

TEST_F(ThingWindows, SayWhyASharedContainerFillsUp)
{
	const TSubclassOf<UQPItemDescriptor> coal = FindItem(TEXT("Items/Desc_Coal"));
	AQPCentralStorageSubsystem* const storage = AQPCentralStorageSubsystem::Get(Bench.Server.GetWorld());
	auto* const container = Build<AQPBuildableStorage>(TEXT("Machines/Build_SharedContainer"));
	UQPInventoryComponent* const inside = container->GetStorageInventory();
	inside->AddStack(FInventoryStack(storage->GetCentralStorageItemLimit(coal) + 1, coal));
	while (storage->UploadItemFromInventoryToCentralStorage(inside, inside->FindFirstIndexWithItemType(coal), coal))
	{
	}
	Open(container);
	ExpectToRead(TEXT("Coal cannot be shared now: the shared storage has no room"));
	Close();
	Ann.GetScreen().Tap(EKeys::M);
	ExpectToRead(TEXT("Shared Container, "));
}

TEST_F(ThingWindows, SelectionWheelsListTheirEntries)
{
	UQPInventoryComponentEquipment* const hands = GetServerBody()->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	hands->Empty();
	hands->AddStack(FInventoryStack(1, FindItem(TEXT("Equipment/Desc_Rifle"))));
	hands->AddStack(FInventoryStack(1, FindItem(TEXT("Equipment/Desc_Pistol"))));
	hands->SetActiveIndex(0);
	Bench.Step(16);
	Ann.GetScreen().Press(EKeys::J);
	ExpectToRead(TEXT("1: Rifle, 2: Pistol"));
	Ann.GetScreen().Tap(EKeys::Two);
	EXPECT_TRUE(Bench.StepUntil([&] { return hands->GetActiveIndex() == 1; }));
	Ann.GetScreen().Release(EKeys::J);
	Bench.Step(8);
	Ann.GetScreen().Press(EKeys::B);
	ExpectToRead(TEXT("1: Small Smelter, 2: Small Container"));
	Ann.GetScreen().Release(EKeys::B);
	Bench.Step(8);
	Ann.GetScreen().Press(EKeys::T);
	ExpectToRead(TEXT("1: Wave, 2: Point"));
	Ann.GetScreen().Release(EKeys::T);
	Bench.Step(8);
	Ann.GetScreen().Press(EKeys::I);
	ExpectToRead(TEXT(": Iron Ore"));
	Ann.GetScreen().Release(EKeys::I);
	EXPECT_TRUE(Bench.StepUntil([&] { return !ReadScreen(Ann).Contains(TEXT(": Iron Ore")); })) << ReadScreen(Ann);

	const auto* const flash = GetBody(Ann)->FindComponentByClass<UPostProcessComponent>();
	EXPECT_EQ(flash->BlendWeight, 0);
	GetServerBody()->TakeDamage(20, FDamageEvent(), nullptr, nullptr);
	EXPECT_TRUE(Bench.StepUntil([&] { return flash->BlendWeight > 0; }));
	ExpectToRead(TEXT("You are hurt"));
}

TEST_F(ThingWindows, TurnSwitchesOffInTheOrderThatPlayersChoose)
{
	const auto join = [](const AActor* one, const AActor* other)
	{
		const auto find = [](const AActor* thing)
		{
			UQPPowerConnectionComponent* found = nullptr;
			thing->ForEachComponent<UQPPowerConnectionComponent>(
				false, [&](UQPPowerConnectionComponent* port) { found = !found || found->IsConnected() ? port : found; });
			return found;
		};
		find(one)->AddHiddenConnection(find(other));
	};
	AActor* const battery = Build(TEXT("Power/Build_Battery"));
	battery->FindComponentByClass<UQPPowerInfoComponent>()->SetBaseProduction(10);
	TArray<AQPBuildableCircuitSwitch*> gates;
	for (const TCHAR* const turn : {TEXT("in group 2"), TEXT("in group 1")})
	{
		const FVector place(3000 + gates.Num() * 2000, 2000, 0);
		AQPBuildableCircuitSwitch* const gate =
			gates.Add_GetRef(Build<AQPBuildableCircuitSwitch>(TEXT("Power/Build_PrioritySwitch"), place));
		const AActor* const smelter = Build(TEXT("Machines/Build_SmallSmelter"), place + FVector(0, 1000, 0));
		join(gate, battery);
		join(gate, smelter);
		Open(gate);
		Write(TEXT("Kiln"), TEXT("Rename"));
		Press(TEXT("Turn on"));
		ChooseOnScreen(Bench, Ann, TEXT("Goes off"), turn);
		Close();
		smelter->FindComponentByClass<UQPPowerInfoComponent>()->SetTargetConsumption(8);
	}
	ExpectToRead(TEXT("all priority switches of group 1 were turned off"));
	EXPECT_TRUE(gates[0]->IsSwitchOn());
	EXPECT_FALSE(gates[1]->IsSwitchOn());
	Open(gates[0]);
	ExpectToRead(TEXT("Kiln is off, goes off in group 1"));
	EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("Kiln is on"))) << "the list leaves out the switch itself";
}

TEST_F(ThingWindows, ReopenedWindowsShowNoOldContents)
{
	auto* const chest = Build<AQPBuildableStorage>(TEXT("Machines/Build_SmallContainer"));
	chest->GetStorageInventory()->AddStack(FInventoryStack(1, FindItem(TEXT("Items/Desc_OldRelic"))));
	Open(chest);
	ExpectToRead(TEXT("Take Old Relic"));
	Close();
	chest->GetStorageInventory()->Empty();
	chest->GetStorageInventory()->AddStack(FInventoryStack(1, FindItem(TEXT("Items/Desc_RedBerry"))));
	Bench.Step(16);
	Ann.GetScreen().Tap(EKeys::E);
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("Take Old Relic")));
			return ReadScreen(Ann).Contains(TEXT("Take Red Berr"));
		}))
		<< ReadScreen(Ann);
}

TEST_F(ThingWindows, WindowsOfHeldEquipmentStayOpen)
{
	GetServerBody()
		->GetEquipmentSlot(EEquipmentSlot::ES_ARMS)
		->AddStack(FInventoryStack(1, FindItem(TEXT("Equipment/Desc_MusicBox"))));
	Bench.Step(32);
	Ann.GetScreen().Tap(EKeys::R);
	Bench.Step(32 * 3);
	ExpectToRead(TEXT("Louder"));
	ExpectToRead(TEXT("Repeats the tape"));
	Press(TEXT("Quieter"));
	ExpectToRead(TEXT("Volume 9"));
}

/** A second press of Enter must not buy what the first one has put on the wish list. */
TEST_F(ThingWindows, KeepTheFocusOnAButtonWhoseCaptionChanges)
{
	UQPInventoryComponent* const pockets = GetServerBody()->GetInventory();
	pockets->AddStack(FInventoryStack(50, FindItem(TEXT("Items/Desc_IronPlate"))));
	const int32 numItems = pockets->GetNumItems(nullptr);
	Open(Build(TEXT("Building/Build_Terminal")));
	Press(TEXT("Wish for Swept Floor"));
	ExpectToRead(TEXT("Remove wish for Swept Floor"));
	Ann.GetScreen().Tap(EKeys::Enter);
	ExpectToRead(TEXT("[Wish for Swept Floor"));
	Bench.Settle(16);
	EXPECT_EQ(pockets->GetNumItems(nullptr), numItems);
}

/** Ann is about to press a button, but another player is faster, and a new button appears in its place. */
TEST_F(ThingWindows, EnterDoesNotPressAButtonThatJustReplacedAnother)
{
	UQPInventoryComponent* const pockets = GetServerBody()->GetInventory();
	pockets->AddStack(FInventoryStack(50, FindItem(TEXT("Items/Desc_IronPlate"))));
	const int32 numItems = pockets->GetNumItems(nullptr);
	const auto pressLate = [this](const TCHAR* button, const TFunction<void()>& pressOfOther, const TCHAR* newButton)
	{
		UWidget* const widget = WaitForControl(Bench, Ann, button);
		ASSERT_TRUE(widget) << ReadScreen(Ann);
		Ann.Do([&] { widget->SetUserFocus(Ann.GetController()); });
		pressOfOther();
		ExpectToRead(newButton);
		Ann.GetScreen().Tap(EKeys::Enter);
		Bench.Settle(16);
	};
	Open(Build(TEXT("Building/Build_Terminal")));
	pressLate(
		TEXT("Buy Swept Floor"),
		[this]
		{
			AQPSchematicManager::Get(Bench.Server.GetWorld())
				->GiveAccessToSchematic(LoadSample<UQPSchematic>(TEXT("Progression/Upgrade_1")), nullptr);
		},
		TEXT("Buy Second Burner"));
	EXPECT_EQ(pockets->GetNumItems(nullptr), numItems);

	auto* const lamp = Build<AQPBuildableLightSource>(TEXT("Lights/Build_Floodlight"), FVector(3000, 3000, 0));
	Open(lamp);
	pressLate(
		TEXT("Turn off"), [lamp] { lamp->SetLightEnabled(false); }, TEXT("[Turn on"));
	EXPECT_FALSE(lamp->IsLightEnabled());
}

TEST_F(ThingWindows, PlayTheTapeWhoseButtonIsPressed)
{
	AQPUnlockSubsystem::Get(Bench.Server.GetWorld())->UnlockTape(LoadSample<UQPTapeData>(TEXT("Equipment/Tape_Camp")));
	UQPInventoryComponentEquipment* const hands = GetServerBody()->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	hands->AddStack(FInventoryStack(1, FindItem(TEXT("Equipment/Desc_MusicBox"))));
	Bench.Step(64);
	Ann.GetScreen().Tap(EKeys::R);
	Press(TEXT("Play Songs of the Camp"));
	const auto* const box = CastChecked<AQPEquipmentBoomBox>(hands->GetEquipmentInSlot());
	EXPECT_TRUE(Bench.StepUntil([&] { return box->GetBoomBoxPlayer()->IsPlaybackEnabled(); })) << ReadScreen(Ann);
}

TEST_F(ThingWindows, DoubleClicksDoNotDiscardTheTextOfASign)
{
	auto* const sign = Build<AQPBuildableWidgetSign>(TEXT("Signs/Build_SmallSign"));
	const auto getTitle = [sign]
	{
		FPrefabSignData data;
		sign->GetSignPrefabData(data);
		return data.TextElementData.FindRef(TEXT("Title"));
	};
	UseThing(Bench, Ann, sign);
	UEditableText* const line = Cast<UEditableText>(WaitForControl(Bench, Ann, TEXT("Line")));
	ASSERT_TRUE(line);
	const auto write = [&](const TCHAR* text) { Ann.Do([&] { line->SetText(FText::FromString(text)); }); };
	write(TEXT("Iron"));
	Press(TEXT("WriteTitle"));
	Press(TEXT("WriteTitle"));
	Bench.Settle(16);
	EXPECT_EQ(getTitle(), TEXT("Iron"));
	write(TEXT(""));
	Press(TEXT("WriteTitle"));
	EXPECT_TRUE(Bench.StepUntil([&] { return getTitle().IsEmpty(); })) << ReadScreen(Ann);
	// Both texts may be the same.
	write(TEXT("Ore"));
	Press(TEXT("WriteText"));
	write(TEXT("Ore"));
	Press(TEXT("WriteTitle"));
	EXPECT_TRUE(Bench.StepUntil([&] { return getTitle() == TEXT("Ore"); })) << ReadScreen(Ann);
	Press(TEXT("WriteTitle"));
	EXPECT_EQ(line->GetText().ToString(), TEXT("Ore")) << "without a new text, the button shows the one that it can change";
}

TEST_F(ThingWindows, StationsShowHowManyTrucksUseThem)
{
	const FTransportYard yard(Bench.Server);
	AQPBuildableDockingStation* const station = yard.BuildStation({3000, 3000, 0});
	yard.SendTruck(FTransportYard::MakeLoop({2000, 3500}, {8000, 4000}));
	Open(station);
	ExpectToRead(TEXT("1 automatic truck"));
}

TEST_F(ThingWindows, RenameBuildingsWhenOnlyTheCaseChanges)
{
	double side = 0;
	for (const TCHAR* const thing :
		{TEXT("Power/Build_PrioritySwitch"), TEXT("Vehicles/Build_TruckStation"), TEXT("Vehicles/Build_DronePort")})
	{
		Open(Build(thing, FVector(3000, side += 2000, 0)));
		Write(TEXT("coal"), TEXT("Rename"));
		ExpectToRead(TEXT("Name: coal"));
		Write(TEXT("Coal"), TEXT("Rename"));
		EXPECT_TRUE(Bench.StepUntil([&] { return ReadScreen(Ann).Contains(TEXT("Name: Coal"), ESearchCase::CaseSensitive); }))
			<< FString(thing);
		Close();
	}
}

TEST_F(ThingWindows, SetMachinesSwitchesSortersLampsAndForks)
{
	auto* const smelter = Build<AQPBuildableManufacturer>(TEXT("Machines/Build_SmallSmelter"));
	const AActor* const battery = Build(TEXT("Power/Build_Battery"), FVector(5000, 0, 0));
	battery->FindComponentByClass<UQPPowerInfoComponent>()->SetBaseProduction(10);
	smelter->FindComponentByClass<UQPPowerConnectionComponent>()->AddHiddenConnection(
		battery->FindComponentByClass<UQPPowerConnectionComponent>());
	Open(smelter);
	ExpectToRead(TEXT("can make 10 MW"));
	Write(TEXT("62,5"), TEXT("Set speed"));
	EXPECT_TRUE(Bench.StepUntil([&] { return smelter->GetPendingPotential() == 0.625f; }));
	ExpectToRead(TEXT("Needs 1.9 MW while it works"));
	ExpectToRead(TEXT("the machines need up to 2"));
	smelter->GetPotentialInventory()->AddStackToIndex(3, FInventoryStack(1, FindItem(TEXT("Items/Desc_YieldChip"))), true);
	Write(TEXT("120"), TEXT("Set yield"));
	ExpectToRead(TEXT("Yield: 120%"));
	Press(TEXT("Pause"));
	EXPECT_TRUE(Bench.StepUntil([&] { return smelter->IsProductionPaused(); }));
	ExpectToRead(TEXT("\"Paused"));
	Close();

	auto* const gate = Build<AQPBuildableCircuitSwitch>(TEXT("Power/Build_PrioritySwitch"), FVector(3000, 1500, 0));
	Open(gate);
	Write(TEXT("Lamps"), TEXT("Rename"));
	EXPECT_TRUE(Bench.StepUntil([&] { return IQPBuildingTagInterface::Execute_GetBuildingTag(gate) == TEXT("Lamps"); }));
	ExpectToRead(TEXT("Name: Lamps"));
	// The open switch separates two grids. Closed, it joins them.
	TArray<UQPPowerConnectionComponent*> sides;
	gate->GetComponents(sides);
	sides[0]->AddHiddenConnection(battery->FindComponentByClass<UQPPowerConnectionComponent>());
	sides[1]->AddHiddenConnection(
		Build(TEXT("Machines/Build_SmallSmelter"), FVector(7000, 1500, 0))->FindComponentByClass<UQPPowerConnectionComponent>());
	for (const int32 numGrids : {2, 1})
	{
		EXPECT_TRUE(Bench.StepUntil(
			[&]
			{
				TArray<FString> parts;
				return ReadScreen(Ann).ParseIntoArray(parts, TEXT("Current power use")) == numGrids + 1;
			}))
			<< ReadScreen(Ann);
		Press(numGrids == 2 ? TEXT("Turn on") : TEXT("Turn off"));
	}
	Close();

	// A new sorter has one rule, which lets everything through.
	auto* const sorter = Build<AQPBuildableSplitterSmart>(TEXT("Conveyors/Build_Sorter"), FVector(3000, 3000, 100));
	Open(sorter);
	ExpectToRead(TEXT("Anything goes straight ahead"));
	Press(TEXT("Remove rule 1"));
	EXPECT_TRUE(Bench.StepUntil([&] { return sorter->GetNumSortRules() == 0; }));
	ExpectToRead(TEXT("There are no rules, so it stops all items"));
	Close();

	auto* const lamp = Build<AQPBuildableLightSource>(TEXT("Lights/Build_Floodlight"), FVector(3000, 4500, 0));
	Open(lamp);
	Write(TEXT("orange"), TEXT("Mix color"));
	ExpectToRead(TEXT("FF8000 is orange"));
	Press(TEXT("Okay"));
	// The second change is sent before the server has answered the first one.
	Bench.Network.SetConditions({.Delay = 0.3f});
	Write(TEXT("30"), TEXT("Set brightness"));
	Press(TEXT("Shine at night"));
	EXPECT_TRUE(Bench.StepUntil([&] { return lamp->GetLightControlData().IsTimeOfDayAware; }));
	EXPECT_EQ(lamp->GetLightControlData().Intensity, 0.3f);
	ExpectToRead(TEXT("it shines only at night"));
	const AQPBuildableSubsystem* const buildings = AQPBuildableSubsystem::Get(Bench.Server.GetWorld());
	const FLinearColor first = buildings->GetBuildableLightColorSlots()[0];
	ChooseOnScreen(Bench, Ann, TEXT("Shine in"), TEXT("color 2"));
	Write(TEXT("00FF00"), TEXT("Mix color"));
	EXPECT_TRUE(Bench.StepUntil([&] { return buildings->GetBuildableLightColorSlots()[1] == FLinearColor::Green; }));
	EXPECT_EQ(buildings->GetBuildableLightColorSlots()[0], first);
	Press(TEXT("Turn off"));
	EXPECT_TRUE(Bench.StepUntil([&] { return !lamp->IsLightEnabled(); }));
	Close();

	auto* const fork = Build<AQPBuildablePipeHyperJunction>(TEXT("Pipes/Build_TubeFork"), FVector(3000, 6000, 0));
	Open(fork);
	Press(TEXT("Lead to exit 3"));
	Write(TEXT("Mine"), TEXT("Rename exit 3"));
	ExpectToRead(TEXT("Mine: the usual exit"));
	Press(TEXT("Lead to exit 1"));
	EXPECT_TRUE(Bench.StepUntil([&] { return !fork->GetConnectionInfoList()[2].bDefaultRoute; }));
}

TEST_F(ThingWindows, SaveBlueprintsWithNameDescriptionAndCategory)
{
	auto* const room = Build<AQPBuildableBlueprintDesigner>(TEXT("Blueprints/Build_DraftingRoom"));
	auto* const container = Build<AQPBuildable>(TEXT("Machines/Build_SmallContainer"), FVector(3000, 0, 100));
	room->OnBuildableConstructedInsideDesigner(container);
	FindOnServer(TEXT("Ann"))->SetNoBuildCost(true);
	Open(room);
	AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(Bench.Server.GetWorld());
	const auto find = [&] { return blueprints->GetBlueprintDescriptorByName(TEXT("Hut")); };

	Write(TEXT("???"), TEXT("Save as"));
	ExpectToRead(TEXT("The name has to contain letters or digits"));
	Press(TEXT("Okay"));
	Write(TEXT("Hut?"), TEXT("Save as"));
	ExpectToRead(TEXT("being saved as \"Hut\""));
	ASSERT_TRUE(Bench.StepUntil([&] { return find() != nullptr; }));
	Press(TEXT("More about Hut"));
	Write(TEXT("Keeps the rain off"), TEXT("Describe it"));
	EXPECT_TRUE(
		Bench.StepUntil([&] { return find()->GetDescriptorAsRecord().BlueprintDescription == TEXT("Keeps the rain off"); }));
	Write(TEXT("Houses/Small"), TEXT("Sort it into"));
	UQPBlueprintCategory* heading = nullptr;
	UQPBlueprintSubCategory* below = nullptr;
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			blueprints->GetBlueprintCategoryAndSubCategoryForDescriptor(find(), heading, below);
			return heading && below && heading->GetCategoryNameFromInstanceAsString() == TEXT("Houses") &&
				   below->GetCategoryNameFromInstanceAsString() == TEXT("Small");
		}));
	Press(TEXT("Delete Hut"));
	EXPECT_TRUE(Bench.StepUntil([&] { return find() == nullptr; }));
}

/** Each change of the menu replaces its categories on all clients. */
TEST_F(ThingWindows, BlueprintsCanBeReplacedAfterTheirMenuChanged)
{
	Open(BuildDrawing());
	for (const TCHAR* const name : {TEXT("Hut"), TEXT("Barn"), TEXT("Shed")})
	{
		Write(name, TEXT("Save as"));
		ExpectToRead(*FString::Printf(TEXT("%s, 1 building"), name));
	}
	// Ann's client can only ask about blueprints that it has received.
	ASSERT_TRUE(Bench.StepUntil(
		[&] { return AQPBlueprintSubsystem::Get(Ann.GetWorld())->GetBlueprintDescriptorByName(TEXT("Hut")) != nullptr; }));
	Write(TEXT("Hut"), TEXT("Save as"));
	ExpectToRead(TEXT("There is already a blueprint \"Hut\""));
	AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(Bench.Server.GetWorld());
	blueprints->DeleteBlueprintDescriptor(blueprints->GetBlueprintDescriptorByName(TEXT("Barn")));
	Bench.Settle(64);
	CollectGarbage();
	Press(TEXT("Okay"));
	ExpectToRead(TEXT("Hut, 1 building"));
}

/** An open list does not change while somebody looks through it. */
TEST_F(ThingWindows, ReportThatAChosenBlueprintWasDeleted)
{
	Open(BuildDrawing());
	Write(TEXT("Hut"), TEXT("Save as"));
	AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(Bench.Server.GetWorld());
	const auto find = [&] { return blueprints->GetBlueprintDescriptorByName(TEXT("Hut")); };
	ASSERT_TRUE(Bench.StepUntil([&] { return find() != nullptr; }));
	Close();
	Ann.GetScreen().Tap(EKeys::O);
	Bench.Step(64);
	USampleChoice* const wishes = Cast<USampleChoice>(FindOnScreen(*GetBaseUI(Ann), TEXT("Wish for")));
	ASSERT_TRUE(wishes && wishes->FindOptionIndex(TEXT("Hut")) != INDEX_NONE) << ReadScreen(Ann);
	Ann.Do([&] { wishes->SetUserFocus(Ann.GetController()); });
	Ann.GetScreen().Tap(EKeys::Enter);
	ASSERT_TRUE(wishes->IsOpen());
	blueprints->DeleteBlueprintDescriptor(find());
	Bench.Step(64);
	CollectGarbage();
	ChooseOnScreen(Bench, Ann, TEXT("Wish for"), TEXT("Hut"));
	ExpectToRead(TEXT("Hut is no longer available"));
}

TEST_F(ThingWindows, ChangeTimeTablesWhoseStationsAreGone)
{
	const FRailwayBench railway(Bench.Server);
	const TArray<AQPBuildableRailroadTrack*> line = railway.Lay({{0, 3000, 0}, {9000, 3000, 0}, {18000, 3000, 0}});
	const TCHAR* const names[] = {TEXT("Mine"), TEXT("Harbour")};
	AQPBuildableRailroadStation* const stations[] = {
		railway.AddStation({19600, 3000, 0}, {1, 0, 0}), railway.AddStation({-1600, 3000, 0}, {-1, 0, 0})};
	for (int32 index = 0; index < 2; ++index)
	{
		stations[index]->GetStationIdentifier()->SetStationName(FText::FromString(names[index]));
	}
	AQPTrain* const train = railway.AddTrain(line[0], 4000);
	ASSERT_TRUE(CastChecked<AQPLocomotive>(train->GetFirstVehicle())->DriverEnter(GetServerBody()));
	Bench.Step(64);
	Ann.GetScreen().Tap(EKeys::R);
	Press(TEXT("Stop at Mine"));
	Press(TEXT("Stop at Harbour"));
	ExpectToRead(TEXT("2. Harbour"));
	stations[1]->Destroy();
	Bench.Step(4);
	CollectGarbage();
	Press(TEXT("Wait until loaded at 1"));
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			const TArray<FTimeTableStop> stops = train->GetTimeTable()->GetStops();
			return stops[0].DockingRuleSet.DockingDefinition == ETrainDockingDefinition::TDD_FullyLoadUnload;
		}))
		<< ReadScreen(Ann);
	for (const TCHAR* const button :
		{TEXT("More about stop 1"), TEXT("Wait for only one at 1"), TEXT("Ignore blocked items at 1")})
	{
		Press(button);
	}
	// The first choice adds the item to the list, the second one removes it again.
	for (const TCHAR* const goods : {TEXT("\"Load at 1 Iron Ore\""), TEXT("\"Load at 1 everything\"")})
	{
		ChooseOnScreen(Bench, Ann, TEXT("Load at 1"), TEXT("Iron Ore"));
		ExpectToRead(goods);
	}
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			const FTrainDockingRuleSet rules = train->GetTimeTable()->GetStops()[0].DockingRuleSet;
			return !rules.IsDurationAndRule && rules.IgnoreFullLoadUnloadIfTransferBlockedByFilters;
		}))
		<< ReadScreen(Ann);
}

TEST_F(ThingWindows, ProductionAndDemandAreShownWhenAFuseBlows)
{
	AActor* const battery = Build(TEXT("Power/Build_Battery"));
	AActor* const smelter = Build(TEXT("Machines/Build_SmallSmelter"), FVector(3000, 1500, 0));
	battery->FindComponentByClass<UQPPowerConnectionComponent>()->AddHiddenConnection(
		smelter->FindComponentByClass<UQPPowerConnectionComponent>());
	battery->FindComponentByClass<UQPPowerInfoComponent>()->SetBaseProduction(10);
	auto* const burner = Build<AQPBuildableGeneratorFuel>(TEXT("Power/Build_WoodBurner"), FVector(3000, -1500, 0));
	burner->GetFuelInventory()->AddStack(FInventoryStack(5, FindItem(TEXT("Items/Desc_Coal"))));
	battery->FindComponentByClass<UQPPowerConnectionComponent>()->AddHiddenConnection(
		burner->FindComponentByClass<UQPPowerConnectionComponent>());
	Open(smelter);
	ExpectToRead(TEXT("can make 40 MW"));
	ExpectToRead(TEXT("The fuse is intact"));
	Close();
	UQPPowerInfoComponent* const wish = smelter->FindComponentByClass<UQPPowerInfoComponent>();
	wish->SetMaximumTargetConsumption(90);
	wish->SetTargetConsumption(90);
	ExpectToRead(TEXT("the machines need 90 MW, but the generators make only 40 MW"));
	// Generators behind a blown fuse stand still, but count as available power.
	Bench.Step(96);
	Open(smelter);
	ExpectToRead(
		TEXT("The fuse has blown, because the machines needed more power than there was. The generators can make 40 MW"));
}

TEST_F(ThingWindows, ShowPowerAndWhatPortalsWaitFor)
{
	const auto build = [this](const TCHAR* path, const FVector& place)
	{
		AActor* const thing = Build(path, place);
		AActor* const battery = Build(TEXT("Power/Build_Battery"), place + FVector(0, 1500, 0));
		battery->FindComponentByClass<UQPPowerInfoComponent>()->SetBaseProduction(500);
		battery->FindComponentByClass<UQPPowerConnectionComponent>()->AddHiddenConnection(
			thing->FindComponentByClass<UQPPowerConnectionComponent>());
		return thing;
	};
	for (const TCHAR* const path :
		{TEXT("Vehicles/Build_DronePort"), TEXT("Railways/Build_Station"), TEXT("World/Build_RadarMast"),
			TEXT("Lights/Build_CeilingLamp"), TEXT("Vehicles/Build_TruckStation"), TEXT("Progression/Build_ExchangeSink")})
	{
		SCOPED_TRACE(testing::PrintToString(FString(path)));
		AActor* const thing = build(path, FVector(3000, -6000, 0));
		Open(thing);
		ExpectToRead(TEXT("can make 500 MW"));
		Close();
		thing->Destroy();
	}

	// Open() does not work here, because the use key lets players into the tube.
	AActor* const entrance = build(TEXT("Pipes/Build_TubeEntrance"), FVector(3000, -6000, 0));
	const FVector middle = entrance->GetComponentsBoundingBox().GetCenter();
	GetServerBody()->SetActorLocation(middle * FVector(1, 1, 0) + FVector(-600, 0, 100));
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			GetController(Ann)->SetControlRotation((middle - GetBody(Ann)->GetPawnViewLocation()).Rotation());
			return ReadScreen(Ann).Contains(TEXT("Tube Entrance: The generators can make 500 MW"));
		}))
		<< ReadScreen(Ann);

	auto* const portal = CastChecked<AQPBuildablePortal>(build(TEXT("Portals/Build_Portal"), FVector(3000, 0, 0)));
	auto* const far = CastChecked<AQPBuildablePortalBase>(build(TEXT("Portals/Build_FarPortal"), FVector(3000, 6000, 0)));
	const FInventoryStack cells(5, FindItem(TEXT("Items/Desc_BoostCell")));
	Open(portal);
	ExpectToRead(TEXT("can make 500 MW"));
	ExpectToRead(TEXT("Waits for Boost Cell: it needs 5"));
	portal->GetFuelInventory()->AddStack(cells);
	ExpectToRead(TEXT("Waits: link it to a far portal"));
	ExpectToRead(TEXT("The fuel lasts for 0.5 minutes, but heating up takes 1.0 minutes"));
	const float lasts = portal->GetFuelTimeLeft();
	portal->MakeLinkToPortal(far);
	ASSERT_TRUE(Bench.StepUntil([&] { return portal->GetCurrentHeatUpProgress() > 0; }));
	const double start = Bench.Server->GetTimeSeconds();
	ASSERT_TRUE(Bench.StepUntil([&] { return portal->GetCurrentHeatUpProgress() == 0; }, 60));
	EXPECT_NEAR(Bench.Server->TimeSince(start), lasts, 1);
	portal->GetFuelInventory()->AddStack(cells);
	ExpectToRead(TEXT("or 10 to start again after a stop"));

	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoPower(true);
	ExpectToRead(TEXT("Machines need no power in this game"));
	EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT(" MW"))) << ReadScreen(Ann);
}

/** "Clear" puts the items into the room's container. A client can use them to build. */
TEST_F(ThingWindows, LoadBlueprintsWithItemsFromTheDesignerStorage)
{
	auto* const room = Build<AQPBuildableBlueprintDesigner>(TEXT("Blueprints/Build_DraftingRoom"));
	room->SetStorage(Build<AQPBuildableStorage>(TEXT("Machines/Build_SmallContainer"), FVector(1000, 600, 0)));
	auto* const container = Build<AQPBuildable>(TEXT("Machines/Build_SmallContainer"), FVector(3000, 0, 100));
	container->SetBuiltWithRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BuildSmallContainer")));
	room->OnBuildableConstructedInsideDesigner(container);
	GetServerBody()->GetInventory()->Empty();
	Open(room);
	Write(TEXT("Shed"), TEXT("Save as"));
	ExpectToRead(TEXT("Shed, 1 building"));
	auto* const second = Build<AQPBuildable>(TEXT("Machines/Build_SmallContainer"), FVector(3000, 600, 100));
	second->SetBuiltWithRecipe(container->GetBuiltWithRecipe());
	room->OnBuildableConstructedInsideDesigner(second);
	ExpectToRead(TEXT("Shed, 2 buildings"));
	Write(TEXT("Shed"), TEXT("Save as"));
	Press(TEXT("Clear"));
	ASSERT_TRUE(Bench.StepUntil([&] { return room->GetBuildables().IsEmpty() && !room->GetStorageInventory()->IsEmpty(); }));
	Bench.Step(16);
	Press(TEXT("Load Shed"));
	EXPECT_TRUE(Bench.StepUntil([&] { return room->GetBuildables().Num() == 2; })) << ReadScreen(Ann);
	EXPECT_TRUE(room->GetStorageInventory()->IsEmpty());

	const FInventoryStack ore(100, FindItem(TEXT("Items/Desc_IronOre")));
	while (room->GetStorageInventory()->AddStack(ore, true) > 0)
	{
	}
	Bench.Settle();
	Press(TEXT("Clear"));
	ExpectToRead(TEXT("beside the room has no space for all materials. The others are in your inventory or in a crate"));
	Press(TEXT("Delete Shed"));
	Close();
	EXPECT_TRUE(Bench.StepUntil([&] { return room->GetInteractingPlayers().IsEmpty(); }));
}

TEST_F(ThingWindows, SayWhyABlueprintCannotBeSaved)
{
	Open(BuildDrawing());
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(Bench.Server.GetWorld());
	const auto save = [&](const TCHAR* name)
	{
		Bench.Step(64);
		Write(name, TEXT("Save as"));
		Bench.Settle(16);
		return blueprints->GetBlueprintDescriptorByName(name) != nullptr;
	};
	IFileManager::Get().MakeDirectory(*(blueprints->GetSessionBlueprintPath() / TEXT("Barn.qbp")), true);
	EXPECT_FALSE(save(TEXT("Barn")));
	ExpectToRead(TEXT("there is no write permission for the folder"));
	EXPECT_TRUE(save(TEXT("Hut")));
	const TGuardValue<TOptional<uint64>> fullDisk(FProcessFacts::Get().FreeDiskSpace, 1 << 20);
	EXPECT_FALSE(save(TEXT("Shed")));
	ExpectToRead(TEXT("nearly full"));
	EXPECT_TRUE(save(TEXT("Hut"))) << "what is there can still be changed";
}

TEST_F(ThingWindows, CheatSourcesAndSinksCanBeConfigured)
{
	const TSubclassOf<UQPItemDescriptor> plate = FindItem(TEXT("Items/Desc_IronPlate"));
	GetServerBody()->GetInventory()->AddStack(FInventoryStack(1, plate));
	const auto* const source = Build<AQPBuildableCheatItemSpawner>(TEXT("Cheats/Build_ItemSource"));
	Open(const_cast<AQPBuildableCheatItemSpawner*>(source));
	Press(TEXT("Give Iron Plate"));
	ExpectToRead(TEXT("Gives Iron Plate"));
	Write(TEXT("90"), TEXT("Set rate"));
	ExpectToRead(TEXT("At most 90 items per minute"));
	EXPECT_EQ(source->GetItemRateLimit(), 90);
	Press(TEXT("Give nothing"));
	EXPECT_TRUE(Bench.StepUntil([&] { return !source->GetItemDescriptor(); }));
	Close();

	auto* const spring = Build<AQPBuildableCheatFluidSpawner>(TEXT("Cheats/Build_FluidSource"), FVector(3000, 2000, 0));
	Open(spring);
	Press(TEXT("Give Water"));
	ExpectToRead(TEXT("Gives Water"));
	Write(TEXT("120"), TEXT("Set rate"));
	ExpectToRead(TEXT("At most 120 m³ per minute"));
	EXPECT_EQ(spring->GetSpawnRate(), 2);
	Write(TEXT("30"), TEXT("Set pressure"));
	ExpectToRead(TEXT("Lifts it by 30 m"));
	Press(TEXT("Turn off"));
	ExpectToRead(TEXT("\"Off\""));
	EXPECT_FALSE(spring->IsEnabled());
	Close();

	auto* const drain = Build<AQPBuildableCheatFluidSink>(TEXT("Cheats/Build_FluidSink"), FVector(3000, 4000, 0));
	Open(drain);
	Write(TEXT("60"), TEXT("Set rate"));
	Write(TEXT("5"), TEXT("Set pressure"));
	Write(TEXT("2"), TEXT("Set minimum"));
	ExpectToRead(TEXT("only if it contains more than 2 m³"));
	EXPECT_EQ(drain->GetSinkRate(), 1);
	EXPECT_EQ(drain->GetMinimumPressure(), 5);
	EXPECT_EQ(drain->GetMinimumContent(), 2);
}

TEST_F(ThingWindows, ShowPowerBehindPolesWithTwoConnections)
{
	const AActor* const battery = Build(TEXT("Power/Build_Battery"), FVector(3000, 1500, 0));
	battery->FindComponentByClass<UQPPowerInfoComponent>()->SetBaseProduction(10);
	for (const TCHAR* const type : {TEXT("Power/Build_DoubleWallSocket"), TEXT("Power/Build_PowerMast")})
	{
		auto* const lamp = Build<AQPBuildableLightSource>(TEXT("Lights/Build_Floodlight"), FVector(3000, 3000, 0));
		TArray<UQPPowerConnectionComponent*> ends;
		Build(type)->GetComponents(ends);
		ASSERT_EQ(2, ends.Num());
		ends[0]->AddHiddenConnection(battery->FindComponentByClass<UQPPowerConnectionComponent>());
		ends[1]->AddHiddenConnection(lamp->FindComponentByClass<UQPPowerConnectionComponent>());
		EXPECT_TRUE(Bench.StepUntil([&] { return lamp->HasPower(); })) << FString(type);
		Open(lamp);
		ExpectToRead(TEXT("Shines"));
		Close();
		lamp->Destroy();
	}
}

/** The "Books" lines of WriteWorld balance all items, and take into account what machines make and burn. So they stay the same. */
TEST_F(ThingWindows, LeaveTheItemBalanceOfTheWorldUnchanged)
{
	const TSubclassOf<UQPItemDescriptor> ore = FindItem(TEXT("Items/Desc_IronOre"));
	const TSubclassOf<UQPItemDescriptor> wood = FindItem(TEXT("Items/Desc_DryWood"));
	const TSubclassOf<UQPItemDescriptor> plate = FindItem(TEXT("Items/Desc_IronPlate"));
	GetServerBody()->GetInventory()->Empty();
	GetServerBody()->GetInventory()->AddStack(FInventoryStack(15, plate));
	auto* const smelter = Build<AQPBuildableManufacturer>(TEXT("Machines/Build_SmallSmelter"));
	auto* const burner = Build<AQPBuildableGeneratorFuel>(TEXT("Power/Build_WoodBurner"), FVector(3000, 3000, 0));
	auto* const tower = Build<AQPBuildableSpaceElevator>(TEXT("Building/Build_DeliveryTower"), FVector(3000, -3000, 0));
	auto* const room = Build<AQPBuildableBlueprintDesigner>(TEXT("Blueprints/Build_DraftingRoom"), FVector(-3000, 0, 0));
	burner->FindComponentByClass<UQPPowerConnectionComponent>()->AddHiddenConnection(
		smelter->FindComponentByClass<UQPPowerConnectionComponent>());
	burner->GetFuelInventory()->AddStack(FInventoryStack(6, wood));
	smelter->SetRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_SmeltIron")));
	smelter->GetInputInventory()->AddStack(FInventoryStack(40, ore));
	const FTemporaryFolder folder;
	const auto readBooks = [&]
	{
		GEngine->Exec(Bench.Server.GetWorld(), *(TEXT("WriteWorld ") + (folder / TEXT("World"))), *GLog);
		TArray<FString> lines;
		FFileHelper::LoadFileToStringArray(lines, *(folder / TEXT("World")));
		lines.RemoveAll([](const FString& line) { return !line.StartsWith(TEXT("Books: ")); });
		return FString::Join(lines, TEXT("\n"));
	};
	GEngine->Exec(Bench.Server.GetWorld(), TEXT("OpenBooks"), *GLog);
	const FString before = readBooks();
	ASSERT_TRUE(before.Contains(TEXT("Iron")));

	EXPECT_TRUE(Bench.StepUntil([&] { return smelter->GetOutputInventory()->GetNumItems(nullptr) > 1; }, 60));
	EXPECT_LT(burner->GetFuelInventory()->GetNumItems(wood), 6);
	EXPECT_EQ(readBooks(), before) << "after work";
	Open(burner);
	Press(TEXT("Take Dry Wood"));
	Close();
	EXPECT_TRUE(burner->GetFuelInventory()->IsEmpty());
	EXPECT_EQ(readBooks(), before) << "fuel";
	AQPUnlockSubsystem::Get(Bench.Server.GetWorld())->UnlockBuildEfficiency();
	Open(smelter);
	ExpectToRead(TEXT("Worked 100% of the time"));
	ChooseOnScreen(Bench, Ann, TEXT("Make"), TEXT("Recast Iron Ingot"));
	Close();
	EXPECT_EQ(smelter->GetInputInventory()->GetNumItems(ore), 0);
	EXPECT_EQ(readBooks(), before) << "another recipe";

	UQPInventoryComponent* const pockets = GetServerBody()->GetInventory();
	const TSubclassOf<UQPRecipe> floor = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor"));
	const FTransform place(FVector(-3000, 0, 100));
	AQPBuildable* const drawn =
		Bench.Server->SpawnActorDeferred<AQPBuildable>(AQPBuildable::GetBuildableClassFromRecipe(floor), place);
	drawn->SetInsideBlueprintDesigner(room);
	drawn->SetBuiltWithRecipe(floor);
	drawn->FinishSpawning(place);
	room->OnBuildableConstructedInsideDesigner(drawn);
	for (const FItemAmount& price : UQPRecipe::GetIngredients(floor))
	{
		pockets->Remove(price.ItemClass, price.Amount);
	}
	EXPECT_EQ(readBooks(), before) << "a drawing";

	Open(tower);
	Press(TEXT("Deliver Iron Plate"));
	EXPECT_TRUE(Bench.StepUntil([&] { return pockets->GetNumItems(plate) == 0 && tower->GetInputInventory()->IsEmpty(); }));
	EXPECT_EQ(readBooks(), before) << "the tower";
}

TEST_F(ThingWindows, DescribeEachConnectionOfABuildingDifferently)
{
	const struct
	{
		const TCHAR* Thing;
		TSet<FString> Ends;
	} cases[] = {
		{TEXT("Lights/Build_LightPanel"), {TEXT("the power side of Light Panel"), TEXT("the lamp side of Light Panel")}},
		{TEXT("Machines/Build_MixingPlant"),
			{TEXT("the inlet of Mixing Plant"), TEXT("the outlet of Mixing Plant"), TEXT("Mixing Plant")}},
		{TEXT("Power/Build_LowPole"), {TEXT("Low Pole")}},
	};
	for (const auto& [thing, ends] : cases)
	{
		TSet<FString> told;
		Bench.Server->SpawnActor<AActor>(LoadSample<AActor>(thing))
			->ForEachComponent<UQPConnectionComponent>(
				false, [&](const UQPConnectionComponent* end) { told.Add(DescribeEnd(*end)); });
		EXPECT_EQ(told.Num(), ends.Num());
		for (const FString& end : ends)
		{
			EXPECT_TRUE(told.Contains(end)) << testing::PrintToString(end);
		}
	}
}

#include "Buildables/QPFactoryLegsComponent.h"
#include "Conveyors/QPBuildableSplitterSmart.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Decor/QPBuildableFloodlight.h"
#include "Decor/QPBuildableLightsControlPanel.h"
#include "EngineUtils.h"
#include "Environment/QPDecorationActor.h"
#include "Framework/QPGameState.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPDecorationDescriptor.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Machines/QPBuildableResourceExtractor.h"
#include "Pipes/QPBuildablePipelinePump.h"
#include "Pipes/QPBuildablePipelineSupport.h"
#include "Pipes/Tubes/QPBuildablePipeHyperJunction.h"
#include "Power/QPBatteryInfo.h"
#include "Power/QPBuildableCircuitSwitch.h"
#include "Power/QPBuildablePowerStorage.h"
#include "Power/QPBuildablePriorityPowerSwitch.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "Recipes/QPRecipe.h"
#include "Resources/QPResourceDeposit.h"
#include "Resources/QPResourceNode.h"
#include "SampleContent.h"
#include "SavedGame.h"
#include "Storage/QPBuildableStorage.h"
#include "Storage/QPCrate.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPBuildableDroneStation.h"
#include "Vehicles/QPDockingStationInfo.h"
#include "Vehicles/QPDroneStationInfo.h"
#include "Vehicles/QPVehicle.h"

#include <gtest/gtest.h>

namespace
{
	/** The workshop of the camp without its large generators. It runs on fuel and a battery. */
	class FWorkshop
	{
	public:
		explicit FWorkshop(UWorld* world)
			: World(world)
			, Burner(Find<AQPBuildableGeneratorFuel>(TEXT("Build_WoodBurner")))
			, Smelter(Find<AQPBuildableManufacturer>(TEXT("Build_SmallSmelter")))
			, Battery(Find<AQPBuildablePowerStorage>(TEXT("Build_Battery"), {1000, 4000, 0}))
		{
		}

		/** Adds two drills. The burner is too weak for all machines. */
		void SetUp()
		{
			Find<AQPBuildableCircuitSwitch>(TEXT("Build_PowerSwitch"))->SetSwitchOn(false);
			Smelter->SetRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_SmeltIron")));
			Burner->GetFuelInventory()->AddStack(FInventoryStack(100, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_DryWood"))));
			Burner->SetPendingPotential(0.5f);
			Battery = Spawn<AQPBuildablePowerStorage>(TEXT("Power"), TEXT("Build_Battery"), {1000, 4000, 0});
			Battery->GetPowerInfo()->GetBatteryInfo()->SetPowerStore(50);
			Join(Battery);
			for (const TCHAR* const name : {TEXT("IronNode"), TEXT("PureIronNode")})
			{
				for (AQPResourceNode* const node : TActorRange<AQPResourceNode>(World))
				{
					if (node->GetName() == name)
					{
						AddDrill(node);
					}
				}
			}
		}

		/** Runs the workshop, and returns the energy that was used (power x seconds). */
		double Run(FTestWorld& world, int32 seconds)
		{
			constexpr float frame = 0.05f;
			double used = 0;
			for (int32 step = 0; step < seconds * 20; ++step)
			{
				world.Step(frame);
				FPowerCircuitStats stats;
				Smelter->FindComponentByClass<UQPPowerConnectionComponent>()->GetPowerCircuit()->GetStats(stats);
				used += double(stats.PowerConsumed) * frame;
			}
			return used;
		}
		/** Returns the energy that is left in the fuel and the battery, in the same unit. */
		double GetEnergy() const
		{
			return 100. * Burner->GetFuelInventory()->GetNumItems(nullptr) + 100. * Burner->GetFuelAmount() +
				   3600. * Battery->GetPowerInfo()->GetBatteryInfo()->GetPowerStore();
		}
		float GetFuelAmount() const { return Burner->GetFuelAmount(); }
		int32 Count(const TCHAR* item) const
		{
			int32 count = 0;
			for (const AQPBuildableStorage* const storage : TActorRange<AQPBuildableStorage>(World))
			{
				count += storage->GetStorageInventory()->GetNumItems(LoadSample<UQPItemDescriptor>(TEXT("Items"), item));
			}
			return count;
		}

	private:
		template <typename T>
		T* Find(const TCHAR* name, const FVector& place = FVector::ZeroVector) const
		{
			for (T* const building : TActorRange<T>(World))
			{
				if (building->GetClass()->GetName() == FString(name) + TEXT("_C") &&
					(place.IsZero() || building->GetActorLocation().Equals(place, 1)))
				{
					return building;
				}
			}
			return nullptr;
		}
		template <typename T>
		T* Spawn(const TCHAR* folder, const TCHAR* name, const FVector& place) const
		{
			return World->SpawnActor<T>(LoadSample<T>(folder, name), place, FRotator::ZeroRotator);
		}
		/** Connects a building to the burner's pole. */
		void Join(const AActor* building) const
		{
			TArray<UQPCircuitConnectionComponent*> poles;
			Burner->FindComponentByClass<UQPPowerConnectionComponent>()->GetConnections(poles);
			Spawn<AQPBuildableWire>(TEXT("Power"), TEXT("Build_PowerLine"), FVector::ZeroVector)
				->Connect(poles[0], building->FindComponentByClass<UQPPowerConnectionComponent>());
		}
		void AddDrill(AQPResourceNode* node) const
		{
			const FTransform place(node->GetActorLocation());
			auto* const drill = World->SpawnActorDeferred<AQPBuildableResourceExtractor>(
				LoadSample<AActor>(TEXT("Machines/Build_GroundDrill")), place);
			drill->SetResourceNode(node);
			drill->FinishSpawning(place);
			const AActor* const container =
				Spawn<AActor>(TEXT("Machines"), TEXT("Build_SmallContainer"), place.GetLocation() + FVector(400, 0, 0));
			drill->FindComponentByClass<UQPFactoryConnectionComponent>()->SetConnection(
				container->FindComponentByClass<UQPFactoryConnectionComponent>());
			Join(drill);
		}

		UWorld* const World;
		AQPBuildableGeneratorFuel* const Burner;
		AQPBuildableManufacturer* const Smelter;
		AQPBuildablePowerStorage* Battery;
	};
}

TEST(SavedFactory, ProducesTheSameAfterLoadingAndLosesNoEnergy)
{
	constexpr int32 tenMinutes = 600;
	int32 numPlates = 0;
	int32 numOre = 0;
	float fuelAmount = 0;
	{
		FSavedWorld world(TEXT("Camp"));
		FWorkshop workshop(world);
		workshop.SetUp();
		workshop.Run(world, 57);
		fuelAmount = workshop.GetFuelAmount();
		EXPECT_TRUE(fuelAmount > 0.2f && fuelAmount < 0.8f) << fuelAmount;
		world.Save(TEXT("Workshop"));

		const double before = workshop.GetEnergy();
		const double used = workshop.Run(world, tenMinutes);
		EXPECT_NEAR(before - workshop.GetEnergy(), used, used * 0.005);
		EXPECT_GT(used, 15 * tenMinutes) << "more than the burner gives";
		numPlates = workshop.Count(TEXT("Desc_IronPlate"));
		numOre = workshop.Count(TEXT("Desc_IronOre"));
		EXPECT_GT(numPlates, 200);
	}
	FSavedWorld world(TEXT("Camp"), TEXT("?loadgame=Workshop"));
	FWorkshop workshop(world);
	EXPECT_NEAR(workshop.GetFuelAmount(), fuelAmount, 0.01);
	workshop.Run(world, tenMinutes);
	EXPECT_NEAR(workshop.Count(TEXT("Desc_IronPlate")), numPlates, 1);
	EXPECT_NEAR(workshop.Count(TEXT("Desc_IronOre")), numOre, 2) << "of two drills";
}

TEST(SavedFactory, KeepsTheSettingsOfItsBuildings)
{
	const TSubclassOf<UQPItemDescriptor> ore = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronOre"));
	const TSubclassOf<UQPItemDescriptor> chip = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_YieldChip"));
	const TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> red =
		LoadSample<UQPFactoryCustomizationDescriptor_Swatch>(TEXT("Building/Swatch_Red"));
	const TSubclassOf<UQPFactoryCustomizationDescriptor_PaintFinish> matt =
		LoadSample<UQPFactoryCustomizationDescriptor_PaintFinish>(TEXT("Building/Finish_Matt"));
	const TSubclassOf<UQPDecorationDescriptor> clay = LoadSample<UQPDecorationDescriptor>(TEXT("Items/Desc_ClayFigure"));
	auto spawn = [place = FVector::ZeroVector]<typename T>(FSavedWorld& world, T*, const TCHAR* name) mutable
	{
		place.X += 3000;
		return world->SpawnActor<T>(LoadSample<T>(name), place, FRotator::ZeroRotator);
	};
	FString stonesLeft;
	std::string looks;
	{
		FSavedWorld world(TEXT("FlatGround"));
		spawn(world, (AQPBuildablePipelinePump*)nullptr, TEXT("Pipes/Build_PipeValve"))->SetUserFlowLimit(2);
		spawn(world, (AQPBuildablePipelineSupport*)nullptr, TEXT("Pipes/Build_PipeStand"))->SetVerticalAngle(30);
		spawn(world, (AQPBuildableSplitterSmart*)nullptr, TEXT("Conveyors/Build_Sorter"))->SetSortRules({{ore, 2}});
		auto* const gate = spawn(world, (AQPBuildablePriorityPowerSwitch*)nullptr, TEXT("Power/Build_PrioritySwitch"));
		gate->SetPriority(5);
		gate->SetSwitchOn(true);
		IQPBuildingTagInterface::Execute_SetHasBuildingTag(gate, true);
		IQPBuildingTagInterface::Execute_SetBuildingTag(gate, TEXT("Lamps"));
		auto* const smelter = spawn(world, (AQPBuildableManufacturer*)nullptr, TEXT("Machines/Build_SmallSmelter"));
		smelter->SetPendingPotential(0.4f);
		smelter->SetIsProductionPaused(true);
		TArray<int32> slots;
		smelter->GetSlotsForPowerShardType(EPowerShardType::PST_ProductionBoost, slots);
		smelter->GetPotentialInventory()->AddStackToIndex(slots[0], FInventoryStack(1, chip), true);
		smelter->SetPendingProductionBoost(1.5f);
		FFeetOffset foot(TEXT("foot_02"));
		foot.OffsetZ = -40;
		smelter->FindComponentByClass<UQPFactoryLegsComponent>()->SetFeetOffsets({foot});
		spawn(world, (AQPBuildableWire*)nullptr, TEXT("Power/Build_PowerLine"))
			->Connect(gate->FindComponentByClass<UQPPowerConnectionComponent>(),
				smelter->FindComponentByClass<UQPPowerConnectionComponent>());
		const FTransform lampPlace(FVector(0, -3000, 0));
		auto* const tilted = world->SpawnActorDeferred<AQPBuildableFloodlight>(
			LoadSample<AQPBuildableFloodlight>(TEXT("Lights/Build_Floodlight")), lampPlace);
		tilted->SetFixtureAngle(45);
		tilted->FinishSpawning(lampPlace);
		auto* const depot = spawn(world, (AQPBuildableDockingStation*)nullptr, TEXT("Vehicles/Build_TruckStation"));
		IQPBuildingTagInterface::Execute_SetBuildingTag(depot->GetInfo(), TEXT("Depot"));
		FFactoryCustomizationData paint;
		paint.SwatchDesc = red;
		paint.OverrideColorData.PaintFinish = matt;
		spawn(world, (AQPVehicle*)nullptr, TEXT("Vehicles/Build_Truck"))->SetCustomizationData_Native(paint, false);
		auto* const port = spawn(world, (AQPBuildableDroneStation*)nullptr, TEXT("Vehicles/Build_DronePort"));
		IQPBuildingTagInterface::Execute_SetBuildingTag(port->GetInfo(), TEXT("Roof"));
		spawn(world, (AQPBuildableLightsControlPanel*)nullptr, TEXT("Lights/Build_LightPanel"))
			->SetLightControlData({.Intensity = 0.3f});
		spawn(world, (AQPDecorationActor*)nullptr, TEXT("Equipment/BP_ClayFigure"))->SetDecorationDescriptor(clay);
		auto* const heap = spawn(world, (AQPResourceDeposit*)nullptr, TEXT("World/Deposit_Stone"));
		heap->ExtractResource(5);
		stonesLeft = heap->GetResoucesLeftText().ToString();
		AQPCrate* crate = nullptr;
		AQPItemPickup_Spawnable::SpawnInventoryCrate(
			world, {FInventoryStack(1, ore)}, FVector(0, 3000, 0), {}, crate, EQPCrateType::CT_DeathCrate);
		auto* const halt = spawn(world, (AQPBuildableRailroadStation*)nullptr, TEXT("Railways/Build_Station"));
		world.Step();
		halt->GetStationIdentifier()->SetStationName(FText::FromString(TEXT("Halt")));
		auto* const fork = spawn(world, (AQPBuildablePipeHyperJunction*)nullptr, TEXT("Pipes/Build_TubeFork"));
		FQPPipeHyperJunctionConnectionInfo exit = fork->GetConnectionInfoList()[2];
		exit.ConnectionLabel = FText::FromString(TEXT("Mine"));
		exit.bDefaultRoute = true;
		fork->UpdateConnectionInfo(exit);
		AQPGameState::Find(world)->AddTetrominoResult({TEXT("Truck"), TEXT("Ben"), 20});
		AQPGameState::Find(world)->AddTetrominoResult({TEXT("Truck"), TEXT("Ann"), 40});
		AQPGameState::Find(world)->AddTetrominoResult({TEXT("Truck"), TEXT("Ben"), 30});
		looks = DescribeLooks(world);
		world.Save(TEXT("Set"));
	}
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Set"));
	world.Step();
	EXPECT_EQ(DescribeLooks(world), looks);
	const auto* const valve = *TActorIterator<AQPBuildablePipelinePump>(world);
	const auto* const stand = *TActorIterator<AQPBuildablePipelineSupport>(world);
	const auto* const sorter = *TActorIterator<AQPBuildableSplitterSmart>(world);
	const auto* const gate = *TActorIterator<AQPBuildablePriorityPowerSwitch>(world);
	const auto* const smelter = *TActorIterator<AQPBuildableManufacturer>(world);
	const auto* const lamp = *TActorIterator<AQPBuildableFloodlight>(world);
	const auto* const depot = *TActorIterator<AQPBuildableDockingStation>(world);
	auto* const truck = *TActorIterator<AQPVehicle>(world);
	const auto* const port = *TActorIterator<AQPBuildableDroneStation>(world);
	const auto* const panel = *TActorIterator<AQPBuildableLightsControlPanel>(world);
	const auto* const figure = *TActorIterator<AQPDecorationActor>(world);
	const auto* const heap = *TActorIterator<AQPResourceDeposit>(world);
	const auto* const halt = *TActorIterator<AQPBuildableRailroadStation>(world);
	const auto* const fork = *TActorIterator<AQPBuildablePipeHyperJunction>(world);
	ASSERT_TRUE(
		valve && stand && sorter && gate && smelter && lamp && depot && truck && port && panel && figure && heap && halt && fork);
	EXPECT_EQ(valve->GetFlowLimit(), 2);
	EXPECT_EQ(stand->GetVerticalAngle(), 30);
	EXPECT_EQ(sorter->GetSortRuleAt(0).ItemClass, ore);
	EXPECT_EQ(sorter->GetSortRuleAt(0).OutputIndex, 2);
	auto* const newSorter = spawn(world, (AQPBuildableSplitterSmart*)nullptr, TEXT("Conveyors/Build_Sorter"));
	newSorter->TakePlaceOf(*sorter, nullptr);
	ASSERT_EQ(newSorter->GetNumSortRules(), 1) << "those of the replaced sorter";
	EXPECT_EQ(newSorter->GetSortRuleAt(0).ItemClass, ore);
	EXPECT_EQ(gate->GetPriority(), 5);
	EXPECT_TRUE(gate->IsSwitchOn());
	EXPECT_EQ(IQPBuildingTagInterface::Execute_GetBuildingTag(gate), TEXT("Lamps"));
	EXPECT_EQ(smelter->GetPendingPotential(), 0.4f);
	EXPECT_TRUE(smelter->IsProductionPaused());
	EXPECT_EQ(smelter->GetPendingProductionBoost(), 1.5f);
	EXPECT_EQ(smelter->FindComponentByClass<UQPFactoryLegsComponent>()->GetCachedFeetOffsets()[0].OffsetZ, -40)
		<< "the legs still reach the ground";
	EXPECT_EQ(smelter->FindComponentByClass<UQPPowerConnectionComponent>()->GetNumConnections(), 1);
	EXPECT_EQ(lamp->GetFixtureAngle(), 45);
	EXPECT_EQ(IQPBuildingTagInterface::Execute_GetBuildingTag(depot->GetInfo()), TEXT("Depot"));
	EXPECT_EQ(depot->GetInfo()->GetRealActorLocation(), depot->GetActorLocation()) << "on the map";
	EXPECT_TRUE(depot->GetInfo()->GetActorRepresentationTexture());
	EXPECT_EQ(truck->GetCustomizationData_Native().SwatchDesc, red);
	EXPECT_EQ(truck->GetCustomizationData_Native().OverrideColorData.PaintFinish, matt);
	EXPECT_EQ(IQPBuildingTagInterface::Execute_GetBuildingTag(port->GetInfo()), TEXT("Roof"));
	EXPECT_EQ(panel->GetLightControlData().Intensity, 0.3f);
	EXPECT_EQ(figure->GetDecorationDescriptor(), clay);
	EXPECT_EQ(heap->GetResoucesLeftText().ToString(), stonesLeft);
	const AQPCrate* const lost = *TActorIterator<AQPCrate>(world);
	ASSERT_TRUE(lost);
	EXPECT_EQ(lost->GetCrateType(), EQPCrateType::CT_DeathCrate);
	EXPECT_EQ(halt->GetStationIdentifier()->GetStationName().ToString(), TEXT("Halt"));
	EXPECT_EQ(fork->GetConnectionInfoList()[2].ConnectionLabel.ToString(), TEXT("Mine"));
	EXPECT_TRUE(fork->GetConnectionInfoList()[2].bDefaultRoute);
	const TArray<FMiniGameResult> results = AQPGameState::Find(world)->GetTetrominoLeaderBoard();
	ASSERT_EQ(results.Num(), 1);
	EXPECT_EQ(results[0].LevelName, TEXT("Truck"));
	EXPECT_EQ(results[0].PlayerName, TEXT("Ann"));
	EXPECT_EQ(results[0].Points, 40);
}

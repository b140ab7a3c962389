#include "FactoryCamp.h"

#include "CampBuilder.h"
#include "Components/SplineComponent.h"
#include "Conveyors/QPBuildableConveyorLift.h"
#include "Conveyors/QPBuildableSplitterSmart.h"
#include "Decor/Portals/QPBuildablePortal.h"
#include "Decor/QPBuildableLightSource.h"
#include "Equipment/QPObjectScanner.h"
#include "Equipment/QPTapeData.h"
#include "Items/QPSplitterRuleDescriptors.h"
#include "Machines/QPBuildableFrackingActivator.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Machines/QPBuildableGeneratorGeoThermal.h"
#include "Pipes/QPBuildablePipeReservoir.h"
#include "Power/QPBuildablePowerBooster.h"
#include "Power/QPBuildablePriorityPowerSwitch.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Splines/QPSplineBuildableInterface.h"

namespace
{
	/** Builds three machines and a generator that players have to refuel. Returns their power pole. */
	AActor* BuildWorkshop(const FCampBuilder& camp)
	{
		AQPBuildableStorage* const supplies = camp.BuildContainer({-2000, -1900, 0});
		FCampBuilder::Fill(supplies->GetStorageInventory(), TEXT("Desc_DryWood"), 50);
		FCampBuilder::Fill(supplies->GetStorageInventory(), TEXT("Desc_SpeedChip"), 3);
		FCampBuilder::Fill(supplies->GetStorageInventory(), TEXT("Desc_YieldChip"), 1);
		AActor* const burner = camp.Build<AActor>(TEXT("Power"), TEXT("Build_WoodBurner"), {-1200, -1500, 0});

		AActor* const drill = camp.BuildOn(TEXT("Build_GroundDrill"), {0, -700, 0}, 90);
		AActor* const smelter = camp.BuildMaker(TEXT("Build_SmallSmelter"), nullptr, {0, 0, 0}, 90);
		AActor* const press = camp.BuildMaker(TEXT("Build_TwoBeltPress"), TEXT("Recipe_PressPlate"), {0, 700, 0}, 90);
		camp.AddBelt(drill, smelter);
		camp.AddBelt(smelter, press);
		camp.AddBelt(press, camp.BuildContainer({0, 1400, 0}, 90));

		AActor* const pole = camp.Build<AActor>(TEXT("Power"), TEXT("Build_HighPole"), {400, 0, 0});
		camp.AddWires(pole, {burner, drill, smelter, press});
		return pole;
	}

	/** Connects the buildings to the power grid through a priority switch. When power runs short, the switch turns them off. */
	void AddBehindSwitch(const FCampBuilder& camp, const AActor* mainPole, int32 priority, const FVector& place,
		std::initializer_list<const AActor*> buildings)
	{
		auto* const gate = camp.Build<AQPBuildablePriorityPowerSwitch>(TEXT("Power"), TEXT("Build_PrioritySwitch"), place);
		gate->SetPriority(priority);
		gate->SetSwitchOn(true);
		const AActor* const pole = camp.Build<AActor>(TEXT("Power"), TEXT("Build_LowPole"), place + FVector(200, 0, 0));
		camp.AddWires(mainPole, {gate});
		camp.AddWires(pole, {gate});
		camp.AddWires(pole, buildings);
	}

	/** Builds belts with a splitter, a merger, a lift and a sorter. */
	void BuildBelts(const FCampBuilder& camp)
	{
		AQPBuildableStorage* const source = camp.BuildContainer({0, 5000, 0});
		FCampBuilder::Fill(source->GetStorageInventory(), TEXT("Desc_IronScrew"), 400);
		FCampBuilder::Fill(source->GetStorageInventory(), TEXT("Desc_DryWood"), 400);
		AActor* const splitter = camp.Build<AActor>(TEXT("Conveyors"), TEXT("Build_Splitter"), {1200, 5000, 100});
		AActor* const merger = camp.Build<AActor>(TEXT("Conveyors"), TEXT("Build_Merger"), {2400, 5000, 100});
		AActor* const lift = camp.Build<AQPBuildableConveyorLift>(TEXT("Conveyors"), TEXT("Build_Lift"), {3000, 5000, 100}, 0,
			[](AQPBuildableConveyorLift* building) { building->SetTopTransform(FTransform(FVector(0, 0, 400))); });
		auto* const sorter = camp.Build<AQPBuildableSplitterSmart>(TEXT("Conveyors"), TEXT("Build_Sorter"), {4200, 5000, 500});
		sorter->SetSortRules(
			{{LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronScrew")), 0}, {UQPAnyUndefinedDescriptor::StaticClass(), 1}});
		camp.AddBelt(source, splitter);
		camp.AddBelt(splitter, merger);
		camp.AddBelt(splitter, merger);
		camp.AddBelt(merger, lift);
		camp.AddBelt(lift, sorter);
		camp.AddBelt(sorter, camp.BuildContainer({5400, 5000, 0}));
		camp.AddBelt(sorter, camp.BuildContainer({5400, 6000, 0}));
	}

	/** Builds pipes up the rock. Players have to turn on the booster pump's switch. */
	void BuildWaterworks(const FCampBuilder& camp, const AActor* mainPole)
	{
		const double top = 1500;
		AActor* const pump = camp.BuildOn(TEXT("Build_WaterPump"), {3000, 3750, 0});
		auto* const tank = camp.Build<AQPBuildablePipeReservoir>(TEXT("Pipes"), TEXT("Build_Tank"), {4100, 3500, 0});
		tank->GetFluidBox()->Content = 400;
		AActor* const valve = camp.Build<AActor>(TEXT("Pipes"), TEXT("Build_PipeValve"), {4700, 3500, 100});
		AActor* const booster = camp.Build<AActor>(TEXT("Pipes"), TEXT("Build_PipeBooster"), {5300, 3500, 100});
		AActor* const cross = camp.Build<AActor>(TEXT("Pipes"), TEXT("Build_PipeCross"), {5900, 3500, top + 100});
		camp.AddPipe(pump, tank);
		camp.AddPipe(tank, valve);
		camp.AddPipe(valve, booster);
		camp.AddPipe(booster, cross);

		AActor* const mixer = camp.BuildMaker(TEXT("Build_MixingPlant"), TEXT("Recipe_PourConcrete"), {7000, 2900, top});
		auto* const burner = camp.Build<AQPBuildableGeneratorFuel>(TEXT("Power"), TEXT("Build_SteamBurner"), {7000, 4100, top});
		camp.AddPipe(cross, mixer);
		camp.AddPipe(cross, burner);
		AQPBuildableStorage* const stones = camp.BuildContainer({6200, 2700, top});
		FCampBuilder::Fill(stones->GetStorageInventory(), TEXT("Desc_Stone"), 400);
		FCampBuilder::Fill(burner->GetFuelInventory(), TEXT("Desc_Coal"), 100);
		camp.AddBelt(stones, mixer);
		camp.AddBelt(mixer, camp.BuildContainer({7700, 2750, top}));

		const AActor* const pole = camp.Build<AActor>(TEXT("Power"), TEXT("Build_HighPole"), {4900, 2900, 0});
		const AActor* const gate = camp.Build<AActor>(TEXT("Power"), TEXT("Build_SmallPowerSwitch"), {5300, 3000, 0});
		camp.AddWires(pole, {mainPole, pump, mixer, burner, gate});
		camp.AddWires(booster, {gate});
	}

	/** Builds lamps that shine at night. */
	void BuildLamps(const FCampBuilder& camp, const AActor* mainPole)
	{
		const AActor* const panel = camp.Build<AActor>(TEXT("Lights"), TEXT("Build_LightPanel"), {-900, 2100, 0});
		const AActor* const pole = camp.Build<AActor>(TEXT("Power"), TEXT("Build_LowPole"), {-600, 2100, 0});
		camp.AddWires(mainPole, {panel});
		camp.AddWires(pole, {panel});
		FLightSourceControlData byNight;
		byNight.ColorSlotIndex = 1;
		byNight.IsTimeOfDayAware = true;
		for (const double place : {-200., 400., 1000.})
		{
			auto* const lamp = camp.Build<AQPBuildableLightSource>(TEXT("Lights"), TEXT("Build_Floodlight"), {place, 2100, 0});
			lamp->SetLightControlData(byNight);
			camp.AddWires(pole, {lamp});
		}
	}

	/** Builds a radar tower that players have to connect to its generator. */
	void BuildRadar(const FCampBuilder& camp)
	{
		auto* const burner = camp.Build<AQPBuildableGeneratorFuel>(TEXT("Power"), TEXT("Build_WoodBurner"), {-9500, -9000, 0});
		FCampBuilder::Fill(burner->GetFuelInventory(), TEXT("Desc_Coal"), 100);
		camp.Build<AActor>(TEXT("World"), TEXT("Build_RadarMast"), {-9500, -7500, 0});
		camp.AddWires(camp.Build<AActor>(TEXT("Power"), TEXT("Build_LowPole"), {-8800, -8000, 0}), {burner});
	}

	/** Builds two portals, one on the meadow with the signs and one at the lamps. Players have to link them. */
	void BuildPortals(const FCampBuilder& camp)
	{
		const auto build = [&camp](const TCHAR* type, const TCHAR* name, const FVector& place, double yaw, const FVector& power)
		{
			auto* const portal = camp.Build<AQPBuildablePortalBase>(TEXT("Portals"), type, place, yaw);
			portal->SetPortalName(FText::AsCultureInvariant(name));
			auto* const burner = camp.Build<AQPBuildableGeneratorFuel>(TEXT("Power"), TEXT("Build_WoodBurner"), power);
			FCampBuilder::Fill(burner->GetFuelInventory(), TEXT("Desc_Coal"), 100);
			camp.AddWires(burner, {portal});
			return portal;
		};
		const auto* const main =
			Cast<AQPBuildablePortal>(build(TEXT("Build_Portal"), TEXT("Meadow"), {-3800, -4600, 0}, 180, {-3800, -3900, 0}));
		FCampBuilder::Fill(main->GetFuelInventory(), TEXT("Desc_BoostCell"), 100);
		build(TEXT("Build_FarPortal"), TEXT("Lamps"), {-900, 2900, 0}, -90, {-1700, 2900, 0});
	}

	/** Places a container with materials for a drill, a smelter and a press. */
	void LeaveSupplies(const FCampBuilder& camp, const FVector& place)
	{
		UQPInventoryComponent* const supplies = camp.BuildContainer(place)->GetStorageInventory();
		FCampBuilder::Fill(supplies, TEXT("Desc_IronPlate"), 150);
		FCampBuilder::Fill(supplies, TEXT("Desc_IronScrew"), 150);
		// Fuel for wood burners.
		FCampBuilder::Fill(supplies, TEXT("Desc_DryWood"), 300);
	}

	/** Builds a place for testing tools, with materials, a workbench, and two powered poles with a wire between them. */
	void BuildToolGround(const FCampBuilder& camp, const FVector& place)
	{
		UQPInventoryComponent* const supplies = camp.BuildContainer(place)->GetStorageInventory();
		FCampBuilder::Fill(supplies, TEXT("Desc_IronPlate"), 100);
		FCampBuilder::Fill(supplies, TEXT("Desc_IronScrew"), 200);
		FCampBuilder::Fill(supplies, TEXT("Desc_DryWood"), 50);
		FCampBuilder::Fill(supplies, TEXT("Desc_Coal"), 20);
		FCampBuilder::Fill(supplies, TEXT("Desc_Stone"), 10);
		FCampBuilder::Fill(supplies, TEXT("Desc_RedBerry"), 5);
		camp.Build<AActor>(TEXT("Machines"), TEXT("Build_CraftingBench"), place + FVector(1000, 0, 0));
		AActor* const pole = camp.Build<AActor>(TEXT("Power"), TEXT("Build_LowPole"), place + FVector(-1500, -1500, 0));
		camp.AddWires(pole, {camp.Build<AActor>(TEXT("Power"), TEXT("Build_LowPole"), place + FVector(2000, -1500, 0)),
								camp.Build<AActor>(TEXT("Power"), TEXT("Build_WindWheel"), place + FVector(-3000, -1500, 0))});
	}

	AActor* BuildWorks(const FCampBuilder& camp)
	{
		AActor* const pole = camp.Build<AActor>(TEXT("Power"), TEXT("Build_HighPole"), {2200, 0, 0});
		AActor* const secondPole = camp.Build<AActor>(TEXT("Power"), TEXT("Build_HighPole"), {4200, 0, 0});
		camp.AddWires(pole, {secondPole});

		// The mixing plant splits oil from the well into liquid fuel for the oil burner and coal for the steam burner.
		AActor* const wellHead = camp.BuildOn<AQPBuildableFrackingActivator>(TEXT("Build_WellHead"), {3000, -2100, 0});
		AActor* const oilTap = camp.BuildOn(TEXT("Build_WellTap"), {3000, -1400, 0});
		AActor* const waterTap = camp.BuildOn(TEXT("Build_WellTap"), {2500, -2600, 0});
		AActor* const pump = camp.BuildOn(TEXT("Build_WaterPump"), {3000, 3250, 0});
		AActor* const mixer = camp.BuildMaker(TEXT("Build_MixingPlant"), TEXT("Recipe_SplitOil"), {3000, 0, 0});
		AActor* const oilBurner = camp.Build<AActor>(TEXT("Power"), TEXT("Build_OilBurner"), {3700, 800, 0});
		AActor* const steamBurner = camp.Build<AActor>(TEXT("Power"), TEXT("Build_SteamBurner"), {3700, 1600, 0});
		camp.AddPipe(oilTap, mixer);
		camp.AddPipe(mixer, oilBurner);
		camp.AddBelt(mixer, steamBurner);
		camp.AddPipe(pump, steamBurner);
		camp.AddWires(pole, {wellHead, mixer, pump, oilBurner, steamBurner});

		auto* const core = camp.Build<AQPBuildableGeneratorFuel>(TEXT("Power"), TEXT("Build_CoreGenerator"), {4500, -2100, 0});
		FCampBuilder::Fill(core->GetFuelInventory(), TEXT("Desc_FuelRod"), 20);
		camp.AddBelt(core, camp.BuildContainer({5200, -2100, 0}));
		auto* const booster = camp.Build<AQPBuildablePowerBooster>(TEXT("Power"), TEXT("Build_GridBooster"), {4500, -1400, 0});
		FCampBuilder::Fill(booster->GetFuelInventory(), TEXT("Desc_BoostCell"), 100);
		camp.AddWires(secondPole,
			{core, booster,
				camp.BuildOn<AQPBuildableGeneratorGeoThermal>(TEXT("Build_VentGenerator"), {4500, -700, 0}, 0, TEXT("Power")),
				camp.Build<AActor>(TEXT("Power"), TEXT("Build_WindWheel"), {4500, 700, 0}),
				camp.Build<AActor>(TEXT("Power"), TEXT("Build_Battery"), {4500, 1400, 0}),
				camp.Build<AActor>(TEXT("Power"), TEXT("Build_Battery"), {4500, 2100, 0})});

		AActor* const stoneDrill = camp.BuildOn(TEXT("Build_GroundDrill"), {1500, -2100, 0}, 90);
		AActor* const concretePress =
			camp.BuildMaker(TEXT("Build_VariablePress"), TEXT("Recipe_MixConcrete"), {1500, -1400, 0}, 90);
		camp.AddBelt(stoneDrill, concretePress);
		camp.AddPipe(waterTap, concretePress);
		camp.AddBelt(concretePress, camp.BuildContainer({1500, -700, 0}, 90));
		AddBehindSwitch(camp, pole, 1, {1900, -1000, 0}, {stoneDrill, concretePress});

		AActor* const fastDrill = camp.BuildOn(TEXT("Build_FastDrill"), {1500, 700, 0}, 90);
		camp.AddBelt(fastDrill, camp.BuildContainer({1500, 1400, 0}, 90));
		AddBehindSwitch(camp, secondPole, 2, {1900, 1000, 0}, {fastDrill});
		return pole;
	}
}

/** Sets the recipe that players would need for the building. Otherwise, they could not copy it, and dismantling it would return nothing. */
static void SetRecipe(AQPBuildable* buildable)
{
	if (const AQPSchematicManager* const schematics = AQPSchematicManager::Get(buildable->GetWorld()))
	{
		buildable->SetBuiltWithRecipe(schematics->FixupSave_FindBuiltByRecipe(buildable));
	}
}

void USampleSpawnStrategy::PreSpawnBuildable(AQPBuildable* buildable)
{
	Super::PreSpawnBuildable(buildable);
	SetRecipe(buildable);
	Prepare(buildable);
}

void USampleStraightLine::PreSpawnBuildable(AQPBuildable* buildable)
{
	Super::PreSpawnBuildable(buildable);
	SetRecipe(buildable);
	const FVector start = mLocalStartTransform.GetLocation();
	const FVector course = mLocalEndTransform.GetLocation() - start;
	*Cast<IQPSplineBuildableInterface>(buildable)->GetMutableSplinePointData() = {
		{start, course, course}, {start + course, course, course}};
}

void AFactoryCamp::BeginPlay()
{
	Super::BeginPlay();
	if (AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld()))
	{
		unlocks->UnlockBuildOverclock();
		unlocks->UnlockBuildProductionBoost();
		unlocks->UnlockTape(LoadSample<UQPTapeData>(TEXT("Equipment/Tape_Camp")));
		unlocks->UnlockScannableObject(
			{LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_Chainsaw")), {AQPObjectScanner::StaticClass()}});
	}
	const FCampBuilder camp(*this);
	AActor* const workshop = BuildWorkshop(camp);
	AActor* const works = BuildWorks(camp);
	BuildWaterworks(camp, works);
	BuildBelts(camp);
	BuildLamps(camp, workshop);
	BuildPortals(camp);
	BuildRadar(camp);
	// Eight containers with materials, one for each player.
	for (int32 box = 0; box < 8; ++box)
	{
		UQPInventoryComponent* const supplies = camp.BuildContainer({-6300., box * 600. - 2100, 0})->GetStorageInventory();
		FCampBuilder::Fill(supplies, TEXT("Desc_IronPlate"), 100);
		FCampBuilder::Fill(supplies, TEXT("Desc_IronScrew"), 50);
		FCampBuilder::Fill(supplies, TEXT("Desc_PlateFrame"), 10);
		FCampBuilder::Fill(supplies, TEXT("Desc_DryWood"), 200);
		FCampBuilder::Fill(supplies, TEXT("Desc_BoostCell"), 20);
	}
	LeaveSupplies(camp, {-12600, -2500, 0});
	LeaveSupplies(camp, {-12600, 2500, 0});
	// Areas for truck stations, drone stations and routes.
	camp.BuildYard({-7000, 7500, 0});
	camp.BuildYard({-7000, 16000, 0});
	// Materials for testing weapons, away from everything else.
	LeaveSupplies(camp, {-3000, -9000, 0});
	camp.Build<AActor>(TEXT("Machines"), TEXT("Build_CraftingBench"), {-2000, -9000, 0});
	BuildToolGround(camp, {-8000, -9000, 0});
	auto* const gate = camp.Build<AQPBuildableCircuitSwitch>(TEXT("Power"), TEXT("Build_PowerSwitch"), {-1200, 1500, 0});
	gate->SetSwitchOn(true);
	camp.AddWires(workshop, {gate});
	camp.AddWires(works, {gate});
	Destroy();
}

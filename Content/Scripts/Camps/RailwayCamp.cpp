#include "RailwayCamp.h"

#include "CampBuilder.h"
#include "Machines/QPBuildableGeneratorGeoThermal.h"
#include "Progression/QPSchematicManager.h"

void ARailwayCamp::BeginPlay()
{
	Super::BeginPlay();
	const FCampBuilder camp(*this);
	// The drill and the pump face the area for the railway, so that players can connect them to its platforms.
	const AActor* const drill = camp.BuildOn(TEXT("Build_GroundDrill"), {2000, 2400, 0}, -90);
	const AActor* const pump = camp.BuildOn(TEXT("Build_WaterPump"), {400, 3400, 0}, -90);
	const AActor* const vent =
		camp.BuildOn<AQPBuildableGeneratorGeoThermal>(TEXT("Build_VentGenerator"), {3600, 3600, 0}, 0, TEXT("Power"));
	camp.AddWires(camp.Build<AActor>(TEXT("Power"), TEXT("Build_HighPole"), {3000, 2800, 0}), {drill, pump, vent});
	for (const FVector& place : {FVector(3300, 2000, 0), FVector(11600, 2400, 0)})
	{
		UQPInventoryComponent* const supplies = camp.BuildContainer(place)->GetStorageInventory();
		FCampBuilder::Fill(supplies, TEXT("Desc_IronPlate"), 300);
		FCampBuilder::Fill(supplies, TEXT("Desc_IronScrew"), 300);
		FCampBuilder::Fill(supplies, TEXT("Desc_PlateFrame"), 100);
		FCampBuilder::Fill(supplies, TEXT("Desc_DryWood"), 1);
	}
	if (AQPSchematicManager* const schematics = AQPSchematicManager::Get(GetWorld()))
	{
		schematics->GiveAccessToSchematic(LoadSample<UQPSchematic>(TEXT("Progression/Milestone_Railways")), nullptr, false, true);
	}
	Destroy();
}

#pragma once

#include "BenchGame.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"

/**
 * The sample game with 100,000 buildings: floors, and on three of every seven floors a container, a smelter or a lamp. Containers are never
 * dormant.
 */
class FLargeFactory : public FBenchGame
{
public:
	static constexpr int32 NumBuildings = 100'000;

	/** Without a distance, floors stand side by side in stories of 100 by 100. Otherwise all stand on the ground, `distance` cm apart. */
	explicit FLargeFactory(double distance = 0.)
	{
		Content.Write(TEXT("Floors.json"), R"({
			"Mesh_Floor": { "type": "StaticMesh", "BodySetup": { "AggGeom": { "BoxElems": [{ "X": 800, "Y": 800, "Z": 100 }] } } },
			"Build_Floor": { "parent": "QPBuildableFoundation", "mDisplayName": "Floor", "mCanContainLightweightInstances": true,
				"mInstanceDataCDO": { "Instances": [{ "Mesh": "Mesh_Floor" }] } } })");
		const auto load = [](const TCHAR* path) { return LoadClass<AQPBuildable>(nullptr, path); };
		Floor = load(TEXT("/LargeFactory/Build_Floor.Build_Floor_C"));
		UClass* const equipment[] = {load(TEXT("/Game/Machines/Build_SmallContainer.Build_SmallContainer_C")),
			load(TEXT("/Game/Machines/Build_SmallSmelter.Build_SmallSmelter_C")),
			load(TEXT("/Game/Lights/Build_CeilingLamp.Build_CeilingLamp_C"))};
		const int32 side = distance > 0. ? 265 : 100;
		const double step = 800. + distance;
		for (int32 index = 0; Buildings.Num() < NumBuildings; ++index)
		{
			const FVector place(
				(index % side - side / 2) * step, (index / side % side - side / 2) * step, index / side / side * 1200);
			Buildings.Add(Build(Floor, place));
			if (index % 7 < 3)
			{
				Buildings.Add(Build(equipment[index % 7], place + FVector(0, 0, 50)));
			}
		}
		// Lets the new buildings have their first frame before players join.
		Frame();
	}

	AQPBuildable* Build(UClass* type, const FVector& place)
	{
		const FTransform transform(place);
		AQPBuildable* const building = AQPBuildableSubsystem::Get(Bench.Server)->BeginSpawnBuildable(type, transform);
		building->FinishSpawning(transform);
		return building;
	}

	TArray<AQPBuildable*> Buildings;
	UClass* Floor;

private:
	const FContentFolder Content{TEXT("/LargeFactory/")};
};

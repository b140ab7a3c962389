#pragma once

#include "Components/InstancedStaticMeshComponent.h"
#include "TestMeshes.h"
#include "TestWorld.h"

/** Places `count` boxes the size of buildings as mesh instances, 8 m apart, so that there are lanes between the rows. */
inline void BuildTown(FTestWorld& world, int32 count)
{
	AActor* const actor = world.Spawn<AActor>();
	UInstancedStaticMeshComponent* const boxes = NewObject<UInstancedStaticMeshComponent>(actor);
	boxes->SetStaticMesh(MakeTestMesh(FBox(FVector(-100, -100, 0), FVector(100, 100, 300))));
	boxes->SetCollisionProfileName(TEXT("BlockAll"));
	actor->SetRootComponent(boxes);
	boxes->RegisterComponent();
	const int32 row = FMath::CeilToInt(FMath::Sqrt(float(count)));
	TArray<FTransform> places;
	for (int32 i = 0; i < count; ++i)
	{
		places.Add(FTransform(FVector(i % row - row / 2, i / row - row / 2, 0) * 800));
	}
	boxes->AddInstances(places, false);
}

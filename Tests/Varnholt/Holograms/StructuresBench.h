#pragma once

#include "LinesBench.h"

// Shared by the tests of floors, walls and other structures

/** Returns the path of a recipe. The folder is optional: "HallFloor" or "Signs/BuildLabel". */
inline FString GetRecipe(const TCHAR* building)
{
	FString folder = TEXT("Building"), name = building;
	FString(building).Split(TEXT("/"), &folder, &name);
	return FString::Printf(TEXT("/Game/%s/Recipe_%s.Recipe_%s_C"), *folder, *name, *name);
}

/** Returns the hit of a player who looks straight at a face of the actor. */
inline FHitResult LookAt(AActor* actor, const FVector& location, const FVector& normal)
{
	FHitResult hit(actor, nullptr, location, normal);
	hit.bBlockingHit = true;
	hit.TraceStart = location + normal * 300;
	hit.TraceEnd = location - normal * 700;
	return hit;
}

/** Returns the box around all meshes of a preview or building. */
inline FBox GetMeshBox(const AActor& actor)
{
	FBox box(ForceInit);
	actor.ForEachComponent<UStaticMeshComponent>(false,
		[&box](UStaticMeshComponent* mesh)
		{
			if (mesh->GetStaticMesh() && mesh->Bounds.SphereRadius > 0)
			{
				box += mesh->Bounds.GetBox();
			}
		});
	return box;
}

/** Returns the place of the newest building without an actor of the preview's type. */
inline FVector GetLastPlace(const FHologramBench& bench, const AQPHologram& preview)
{
	const TSubclassOf<AQPBuildable> type(preview.GetBuildClass());
	return AQPLightweightBuildableSubsystem::Get(bench.World)->GetRecords(type).Last().Transform.GetLocation();
}

#pragma once

#include "LinesBench.h"
#include "Pipes/QPBuildablePassthrough.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPPipeConnectionComponent.h"

/** Builds pipes as a player does who has all recipes. */
class FPipeLinesBench : public FLinesBench
{
public:
	UQPPipeConnectionComponent* FindEnd(const AActor* building, const TCHAR* name)
	{
		UQPPipeConnectionComponent* found = nullptr;
		building->ForEachComponent<UQPPipeConnectionComponent>(
			false, [&](UQPPipeConnectionComponent* connection) { found = connection->GetName() == name ? connection : found; });
		return found;
	}
	/** Runs one frame of the preview. The player looks straight at a face of the actor, or at the ground if it is null. */
	void AimAtFace(AQPHologram& hologram, const FVector& location, const FVector& normal, AActor* actor)
	{
		FHitResult hit(actor, nullptr, location, normal);
		hit.bBlockingHit = true;
		hit.TraceStart = location + normal * 400 - FVector(100, 0, 0);
		hit.TraceEnd = location - normal * 400 + FVector(100, 0, 0);
		Aim(hologram, hit);
	}
	/** Builds a floor whose center is at `place`, and a hole for pipes in its middle. */
	AQPBuildablePassthrough* AddHole(const FVector& place)
	{
		AQPBuildable* const floor =
			FHologramBench::Build(TEXT("/Game/Building/Recipe_HallFloor.Recipe_HallFloor_C"), FTransform(place));
		AQPHologram* const hologram = HoldRecipe(TEXT("/Game/Building/Recipe_PipeHole"));
		AimAt(*hologram, place + FVector(0, 0, 50), floor);
		TArray<AActor*> children;
		return Construct<AQPBuildablePassthrough>(*hologram, children);
	}
	/** Builds a pipe from one connection to another. */
	AQPBuildablePipeline* Lay(const TCHAR* recipe, const UQPPipeConnectionComponent* from, const UQPPipeConnectionComponent* to)
	{
		AQPHologram* const hologram = HoldRecipe(recipe);
		AimAt(*hologram, from->GetConnectorLocation(), from->GetOwner());
		EXPECT_FALSE(Click(*hologram));
		AimAt(*hologram, to->GetConnectorLocation(), to->GetOwner());
		EXPECT_TRUE(Click(*hologram));
		TArray<AActor*> children;
		AQPBuildablePipeline* const pipe = Construct<AQPBuildablePipeline>(*hologram, children);
		EXPECT_TRUE(children.IsEmpty());
		return pipe;
	}
};

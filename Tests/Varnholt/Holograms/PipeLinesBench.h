#pragma once

#include "LinesBench.h"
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

#include "BuildingPlayers.h"
#include "Machines/QPBuildableWaterPump.h"

#include <gtest/gtest.h>

namespace
{
	class CampPonds : public FBuildingPlayersTest
	{
	protected:
		CampPonds() : FBuildingPlayersTest(TEXT("Camp")) {}
	};
}

TEST_F(CampPonds, DismantledWaterPumpsCanBeRebuilt)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	const TSubclassOf<UQPRecipe> recipe = FindRecipe(TEXT("Recipe_BuildWaterPump"));
	GivePrice(TEXT("Ann"), recipe);
	const TArray<AQPBuildableWaterPump*> pumps = FindAll<AQPBuildableWaterPump>(Bench.Server);
	ASSERT_FALSE(pumps.IsEmpty());
	for (AQPBuildableWaterPump* const pump : pumps)
	{
		const FVector place = pump->GetActorLocation();
		IQPDismantleInterface::Execute_Dismantle(pump);
		FindOnServer(TEXT("Ann"))->GetPawn()->SetActorLocation(place + FVector(0, -500, 100));
		Bench.Step(60);
		if (!GetPreview(ann))
		{
			GetBody(ann)->HotKeyRecipe(recipe);
		}
		EXPECT_TRUE(Bench.StepUntil(
			[&]
			{
				LookAt(ann, place);
				return CanBuild(ann) && FVector::Dist(GetPreview(ann)->GetActorLocation(), place) < 100;
			}))
			<< place.ToString();
		EXPECT_GT(GetBody(ann)->GetActorLocation().Z, 0) << "people walk over the pond";
	}
}

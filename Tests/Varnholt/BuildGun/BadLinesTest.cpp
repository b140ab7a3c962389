#include "Buildables/QPFactoryLegsComponent.h"
#include "BuildingPlayers.h"

#include <gtest/gtest.h>

namespace
{
	/** Ann builds on the hills over a bad connection, and Ben watches. */
	class BuildingOverBadConnections : public FBuildingPlayersTest
	{
	protected:
		/** State of the preview when Ann pressed the button. */
		struct FSeen
		{
			FTransform Place;
			TArray<FFeetOffset> Feet;

			bool operator==(const FSeen& other) const
			{
				for (int32 foot = 0; foot < Feet.Num() && foot < other.Feet.Num(); ++foot)
				{
					if (!FMath::IsNearlyEqual(Feet[foot].OffsetZ, other.Feet[foot].OffsetZ, 0.1f))
					{
						return false;
					}
				}
				return Place.Equals(other.Place, 0.1) && Feet.Num() == other.Feet.Num();
			}
		};

		BuildingOverBadConnections() : FBuildingPlayersTest(TEXT("Hills"))
		{
			Bench.Network.SetConditions({.Delay = 0.075f, .Jitter = 0.02f, .Loss = 0.05f});
		}
		static FSeen See(const AActor* actor)
		{
			const UQPFactoryLegsComponent* const legs = actor->FindComponentByClass<UQPFactoryLegsComponent>();
			return {actor->GetActorTransform(), legs ? legs->GetCachedFeetOffsets() : TArray<FFeetOffset>()};
		}

		const TSubclassOf<UQPRecipe> Recipe = FindRecipe(TEXT("Recipe_BuildSmallSmelter"));
		FNetMachine& Ann = Join(TEXT("Ann"));
		FNetMachine& Ben = Join(TEXT("Ben"));
	};
}

TEST_F(BuildingOverBadConnections, BuildingsMatchTheirPreview)
{
	constexpr int32 count = 25;
	GivePrice(TEXT("Ann"), Recipe, count);
	Tap(Ann, EKeys::One);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetPreview(Ann) != nullptr; }));

	// Ann never stands still, and turns the next preview while the last building is still on its way. She walks in a wide circle, because
	// the hills have an end.
	Ann.GetScreen().Press(EKeys::S);
	TArray<FSeen> seen;
	for (int32 frame = 0; frame < 2000 && HasPrice(TEXT("Ann"), Recipe); ++frame)
	{
		GetController(Ann)->SetControlRotation(FRotator(-25 + frame % 7, frame * 0.18 + 60 * FMath::Sin(frame * 0.05), 0));
		Bench.Step();
		if (frame % 8 == 0 && CanBuild(Ann))
		{
			seen.Add(See(GetPreview(Ann)));
			Tap(Ann, EKeys::LeftMouseButton);
			Ann.GetScreen().TurnWheel(frame % 3 - 1);
		}
	}
	Ann.GetScreen().Release(EKeys::S);
	Tap(Ann, EKeys::One);
	// Previews that the server refused disappear within a second, and no other previews are left.
	Bench.Step(32);
	EXPECT_TRUE(FindAll<AQPHologram>(Ann).IsEmpty());
	EXPECT_TRUE(FindAll<AQPHologram>(Ben).IsEmpty());

	for (UWorld* const machine : {Bench.Server.GetWorld(), Ann.GetWorld()})
	{
		const TArray<AQPBuildable*> built = FindBuildings(machine, Recipe);
		EXPECT_EQ(built.Num(), count);
		for (const AQPBuildable* const building : built)
		{
			EXPECT_TRUE(seen.Contains(See(building))) << building->GetActorTransform().ToString();
		}
	}
}

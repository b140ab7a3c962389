#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPBuildablePole.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "EngineUtils.h"
#include "Framework/QPGameState.h"
#include "Holograms/QPConstructDisqualifier.h"
#include "Holograms/QPHologram.h"
#include "JoinedPlayers.h"
#include "Recipes/QPRecipe.h"

#include <gtest/gtest.h>

namespace
{
	/** Ann has joined and builds for nothing. She aims and clicks; what stands is the server's work. */
	class LinesByHand : public FJoinedPlayersTest
	{
	protected:
		LinesByHand() { AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoCost(true); }

		AQPCharacterPlayer* GetAnn() const { return GetBody(Ann); }
		AQPHologram* GetPreview() const
		{
			const AQPBuildGun* const gun = GetAnn()->GetBuildGun();
			const UQPBuildGunStateBuild* const state = gun ? Cast<UQPBuildGunStateBuild>(gun->GetCurrentState()) : nullptr;
			return state ? state->GetHologram() : nullptr;
		}
		void Hold(const TCHAR* recipe)
		{
			const TSubclassOf<UQPRecipe> type = LoadClass<UQPRecipe>(nullptr, recipe);
			GetAnn()->HotKeyRecipe(type);
			ASSERT_TRUE(Bench.StepUntil([&] { return GetPreview() && GetPreview()->GetRecipe() == type; }));
		}
		/** Looks there until the next click counts, and clicks. */
		void ClickAt(const FVector& place)
		{
			const auto look = [&]
			{
				const FVector eyes = GetAnn()->GetPawnViewLocation();
				GetController(Ann)->SetControlRotation((place - eyes).ToOrientationRotator());
			};
			look();
			Bench.Step(5);
			const bool canClick = Bench.StepUntil(
				[&]
				{
					look();
					return GetPreview() && !GetPreview()->IsHidden() && GetPreview()->CanTakeNextBuildStep();
				},
				3);
			TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
			GetPreview()->GetConstructDisqualifiers(reasons);
			EXPECT_TRUE(canClick) << (reasons.IsEmpty() ? "" : testing::PrintToString(reasons[0]->GetName()));
			GetAnn()->GetBuildGun()->GetCurrentState()->PrimaryFire();
			GetAnn()->GetBuildGun()->GetCurrentState()->PrimaryFireRelease();
			Bench.Step(3);
		}
		template <typename T>
		T* FindAt(const FNetMachine& machine) const
		{
			for (TActorIterator<T> it(machine.GetWorld()); it; ++it)
			{
				if (!it->GetIsDismantled())
				{
					return *it;
				}
			}
			return nullptr;
		}
		AQPBuildable* Spawn(const TCHAR* type, const FVector& location)
		{
			AQPBuildable* const building =
				AQPBuildableSubsystem::Get(Bench.Server.GetWorld())
					->BeginSpawnBuildable(LoadClass<AQPBuildable>(nullptr, type), FTransform(location));
			building->FinishSpawning(FTransform::Identity, true);
			return building;
		}

		FNetMachine& Ann = Join(TEXT("Ann"));
	};
}

TEST_F(LinesByHand, BeltStandsWhereItsBuilderSawIt)
{
	const FVector feet = GetAnn()->GetActorLocation() * FVector(1, 1, 0);
	AQPBuildable* const smelter =
		Spawn(TEXT("/Game/Machines/Build_SmallSmelter.Build_SmallSmelter_C"), feet + FVector(-900, -600, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, smelter); }));
	UQPFactoryConnectionComponent* output = nullptr;
	smelter->ForEachComponent<UQPFactoryConnectionComponent>(false, [&](UQPFactoryConnectionComponent* connection)
		{ output = connection->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT ? connection : output; });

	Hold(TEXT("/Game/Conveyors/Recipe_BuildSlowBelt.Recipe_BuildSlowBelt_C"));
	ClickAt(output->GetConnectorLocation());
	const FVector corner = feet + FVector(400, 1200, 0);
	ClickAt(corner);
	// How high the pole is.
	ClickAt(corner + FVector(0, 0, 190));
	ASSERT_TRUE(Bench.StepUntil([&] { return FindAt<AQPBuildableConveyorBelt>(Ann) && FindAt<AQPBuildablePole>(Ann); }));

	for (const FNetMachine* const machine : {&Bench.Server, &Ann})
	{
		const AQPBuildableConveyorBelt* const belt = FindAt<AQPBuildableConveyorBelt>(*machine);
		const AQPBuildablePole* const pole = FindAt<AQPBuildablePole>(*machine);
		ASSERT_TRUE(belt && pole);
		EXPECT_EQ(pole->GetPoleHeight(), 200);
		EXPECT_TRUE(
			pole->GetSnapConnection()->GetComponentLocation().Equals(belt->GetSplineConnection1()->GetComponentLocation(), 1));
		EXPECT_TRUE(belt->GetSplineConnection0()->GetComponentLocation().Equals(output->GetConnectorLocation(), 1));
	}
	EXPECT_EQ(output->GetConnection(), FindAt<AQPBuildableConveyorBelt>(Bench.Server)->GetSplineConnection0());
}

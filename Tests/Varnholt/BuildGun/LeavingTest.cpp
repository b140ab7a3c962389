#include "BuildGun/QPBuildGunStateDismantle.h"
#include "BuildingPlayers.h"
#include "Equipment/QPHealthComponent.h"

#include <gtest/gtest.h>

namespace
{
	/** A player leaves while building. Ben stays. */
	class LeavingWhileBuilding : public FBuildingPlayersTest
	{
	protected:
		void LeaveWhileBuilding(const TCHAR* name, TFunctionRef<void(FNetMachine&)> leave, float secondsAtMost = 120.f)
		{
			FNetMachine& builder = Join(name);
			const TSubclassOf<UQPRecipe> recipe = FindRecipe(TEXT("Recipe_BuildSmallSmelter"));
			GivePrice(name, recipe, 2);
			LookAt(builder, GetBody(builder)->GetActorLocation() * FVector(1, 1, 0) + FVector(600 * NumLeft++, 900, 0));
			Tap(builder, EKeys::One);
			ASSERT_TRUE(Bench.StepUntil([&] { return CanBuild(builder) && FindAll<AQPHologram>(Ben).Num() == 1; }));
			builder.GetScreen().Press(EKeys::LeftMouseButton);
			builder.Step(0.01f);
			leave(builder);

			const auto isTidy = [](UWorld* machine)
			{
				int32 numBuildings = 0;
				for (TActorIterator<AQPBuildable> it(machine); it; ++it)
				{
					numBuildings += IsValid(*it);
				}
				return !TActorIterator<AQPHologram>(machine) && FindAll<AQPBuildable>(machine).Num() == numBuildings;
			};
			EXPECT_TRUE(Bench.StepUntil([&] { return isTidy(Bench.Server) && isTidy(Ben); }, secondsAtMost));
		}

		FNetMachine& Ben = Join(TEXT("Ben"));
		int32 NumLeft = 0;
	};
}

TEST_F(LeavingWhileBuilding, LeavesNoPreviewBehind)
{
	{
		SCOPED_TRACE("dies");
		FNetMachine* dead = nullptr;
		LeaveWhileBuilding(
			TEXT("Ann"),
			[&](FNetMachine& ann)
			{
				dead = &ann;
				FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>()->GetHealthComponent()->Kill();
			},
			5.f);
		EXPECT_TRUE(Bench.StepUntil([&] { return FindAll<AQPHologram>(*dead).IsEmpty(); }, 5.f));
		Bench.RemoveClient(*dead);
	}
	{
		SCOPED_TRACE("leaves");
		LeaveWhileBuilding(TEXT("Cleo"), [&](FNetMachine& cleo) { cleo.Browse(TEXT("FlatGround")); });
	}
	{
		SCOPED_TRACE("is switched off");
		LeaveWhileBuilding(TEXT("Dora"), [&](FNetMachine& dora) { Bench.RemoveClient(dora); });
	}
}

TEST_F(LeavingWhileBuilding, DyingCancelsPendingDismantling)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPCharacterPlayer* const body = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	const TSubclassOf<UQPRecipe> recipe = FindRecipe(TEXT("Recipe_BuildSmallSmelter"));
	Place(recipe, body->GetActorLocation() * FVector(1, 1, 0) + FVector(700, 0, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(ann, recipe).Num() == 1; }));
	const AQPBuildable* const smelter = FindBuildings(ann, recipe)[0];
	LookAt(ann, smelter->GetComponentsBoundingBox().GetCenter());
	GetBody(ann)->HotKeyDismantle();
	ASSERT_TRUE(Bench.StepUntil(
		[&]
		{
			const auto* const state = Cast<UQPBuildGunStateDismantle>(GetBody(ann)->GetBuildGun()->GetCurrentState());
			return state && state->GetSelectedActor() == smelter;
		}));
	ann.GetScreen().Press(EKeys::LeftMouseButton);
	for (int32 frame = 0; frame < 100 && !smelter->GetIsPendingDismantleRemoval(); ++frame)
	{
		ann.Step(0.01f);
	}
	ASSERT_TRUE(smelter->GetIsPendingDismantleRemoval());
	body->GetHealthComponent()->Kill();
	EXPECT_TRUE(Bench.StepUntil([&] { return !smelter->GetIsPendingDismantleRemoval(); }));
	EXPECT_EQ(FindBuildings(Bench.Server, recipe).Num(), 1);
}

#include "BuildingPlayers.h"

#include <gtest/gtest.h>

namespace
{
	/** Somebody is about to build, and goes. Ben stays. */
	class LeavingWhileBuilding : public FBuildingPlayersTest
	{
	protected:
		void LeaveWhileBuilding(const TCHAR* name, TFunctionRef<void(FNetMachine&)> leave)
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
			EXPECT_TRUE(Bench.StepUntil([&] { return isTidy(Bench.Server) && isTidy(Ben); }, 60.f));
		}

		FNetMachine& Ben = Join(TEXT("Ben"));
		int32 NumLeft = 0;
	};
}

TEST_F(LeavingWhileBuilding, LeavesNothingBehind)
{
	{
		SCOPED_TRACE("dies");
		FNetMachine* dead = nullptr;
		LeaveWhileBuilding(TEXT("Ann"),
			[&](FNetMachine& ann)
			{
				dead = &ann;
				GetController(ann)->Suicide();
			});
		EXPECT_TRUE(FindAll<AQPHologram>(*dead).IsEmpty());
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

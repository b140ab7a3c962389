#include "BuildGun/QPBuildGunStateDismantle.h"
#include "BuildingPlayers.h"
#include "Buildables/QPDismantleInterface.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Math/RandomStream.h"
#include "Storage/QPCrate.h"

#include <gtest/gtest.h>

namespace
{
	/** Three people build and take down at the same few spots, each as if alone. */
	class Books : public FBuildingPlayersTest
	{
	protected:
		/** Of all things: what people and crates have, and what all buildings would give back. */
		TMap<UClass*, int32> Balance() const
		{
			TArray<FInventoryStack> all;
			const auto add = [&all](const UQPInventoryComponent* inventory)
			{
				TArray<FInventoryStack> stacks;
				inventory->GetInventoryStacks(stacks);
				all.Append(stacks);
			};
			for (const TCHAR* const name : {TEXT("Ann"), TEXT("Ben"), TEXT("Cleo")})
			{
				add(GetPockets(name));
			}
			for (const AQPCrate* const crate : FindAll<AQPCrate>(Bench.Server))
			{
				add(crate->GetInventory());
			}
			for (TActorIterator<AQPBuildable> it(Bench.Server); it; ++it)
			{
				if (IsValid(*it) && !it->GetIsDismantled())
				{
					TArray<FInventoryStack> refund;
					IQPDismantleInterface::Execute_GetDismantleRefund(*it, refund, false);
					all.Append(refund);
				}
			}
			TMap<UClass*, int32> sums;
			for (const FInventoryStack& stack : all)
			{
				sums.FindOrAdd(stack.Item.GetItemClass()) += stack.NumItems;
			}
			return sums;
		}
	};
}

TEST_F(Books, BalanceWhateverThreePlayersBuildAndTakeDownAtOnce)
{
	constexpr int32 rounds = 100;
	FNetMachine* const players[] = {&Join(TEXT("Ann")), &Join(TEXT("Ben")), &Join(TEXT("Cleo"))};
	const TSubclassOf<UQPRecipe> recipes[] = {FindRecipe(TEXT("Recipe_BuildSmallSmelter")),
		FindRecipe(TEXT("Recipe_BuildLowPole")), FindRecipe(TEXT("Recipe_BuildSmallContainer"))};
	for (const TCHAR* const name : {TEXT("Ann"), TEXT("Ben"), TEXT("Cleo")})
	{
		GivePrice(name, recipes[0], 4);
	}
	const FVector middle = GetBody(*players[0])->GetActorLocation() * FVector(1, 1, 0) + FVector(1500, 0, 0);
	Bench.Step(30);
	const TMap<UClass*, int32> before = Balance();
	ASSERT_FALSE(before.IsEmpty());
	FRandomStream random(5);
	int32 numBuilt = 0;
	for (int32 round = 0; round < rounds; ++round)
	{
		const FVector spot = middle + FVector(0, random.RandRange(-2, 2) * 500, 0);
		for (FNetMachine* const player : players)
		{
			if (random.RandHelper(2))
			{
				GetBody(*player)->GetBuildGun()->GotoDismantleState();
			}
			else
			{
				GetBody(*player)->GetBuildGun()->GotoBuildState(recipes[random.RandHelper(3)]);
			}
			if (!GetBody(*player)->IsBuildGunEquipped())
			{
				GetBody(*player)->HotKeyDismantle();
			}
			LookAt(*player, random.RandHelper(3) ? spot : middle);
		}
		Bench.Step(8);
		for (FNetMachine* const player : players)
		{
			if (UQPBuildGunState* const state = GetBody(*player)->GetBuildGun()->GetCurrentState())
			{
				state->PrimaryFire();
				state->PrimaryFireRelease();
			}
		}
		Bench.Step(4);
		const TMap<UClass*, int32> now = Balance();
		for (const auto& [item, count] : before)
		{
			ASSERT_EQ(now.FindRef(item), count) << "round " << round << ", " << testing::PrintToString(item->GetName());
		}
		numBuilt += FindAll<AQPBuildable>(Bench.Server).Num();
	}
	EXPECT_GT(numBuilt, rounds);
}

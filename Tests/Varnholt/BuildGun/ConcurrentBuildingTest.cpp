#include "Buildables/QPDismantleInterface.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "BuildGun/QPBuildGunStateDismantle.h"
#include "BuildingPlayers.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Math/RandomStream.h"
#include "SampleContent.h"
#include "Storage/QPCrate.h"

#include <gtest/gtest.h>

namespace
{
	/** Three players build, replace and dismantle at the same few places, without regard for each other. */
	class ConcurrentBuilding : public FBuildingPlayersTest
	{
	protected:
		/** Counts all items: those of players and crates, and those that all buildings would give back. */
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
				if (IsValid(*it) && !it->GetIsDismantled() && !it->GetIsLightweightTemporary())
				{
					TArray<FInventoryStack> refund;
					IQPDismantleInterface::Execute_GetDismantleRefund(*it, refund, false);
					all.Append(refund);
				}
			}
			for (const TSubclassOf<UQPRecipe>& recipe : Recipes)
			{
				for (const FRuntimeBuildableInstanceData& record :
					AQPLightweightBuildableSubsystem::Get(Bench.Server)
						->GetRecords(AQPBuildable::GetBuildableClassFromRecipe(recipe)))
				{
					for (const FItemAmount& price :
						record.IsValid() ? UQPRecipe::GetIngredients(record.BuiltWithRecipe) : TArray<FItemAmount>())
					{
						all.Emplace(price.Amount, price.ItemClass);
					}
				}
			}
			TMap<UClass*, int32> sums;
			for (const FInventoryStack& stack : all)
			{
				sums.FindOrAdd(stack.Item.GetItemClass()) += stack.NumItems;
			}
			return sums;
		}

		/** Poles replace each other, and so do walls. The walls have no actors. */
		const TArray<TSubclassOf<UQPRecipe>> Recipes = {FindRecipe(TEXT("Recipe_BuildSmallSmelter")),
			FindRecipe(TEXT("Recipe_BuildLowPole")), FindRecipe(TEXT("Recipe_BuildHighPole")),
			FindRecipe(TEXT("Recipe_BuildSmallContainer")), LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallWall")),
			LoadSample<UQPRecipe>(TEXT("Building/Recipe_GlassWall"))};
	};
}

TEST_F(ConcurrentBuilding, NeitherLosesNorDuplicatesItems)
{
	constexpr int32 rounds = 100;
	FNetMachine* const players[] = {&Join(TEXT("Ann")), &Join(TEXT("Ben")), &Join(TEXT("Cleo"))};
	for (const TCHAR* const name : {TEXT("Ann"), TEXT("Ben"), TEXT("Cleo")})
	{
		GetPockets(name)->Empty();
		for (const TSubclassOf<UQPRecipe>& recipe : Recipes)
		{
			for (const FItemAmount& price : UQPRecipe::GetIngredients(recipe))
			{
				GetPockets(name)->AddStack(FInventoryStack(price.Amount * 2, price.ItemClass));
			}
		}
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
			random.RandHelper(2) ? player->GetScreen().Press(EKeys::Z) : player->GetScreen().Release(EKeys::Z);
			if (random.RandHelper(3) == 0)
			{
				GetBody(*player)->GetBuildGun()->GotoDismantleState();
			}
			else
			{
				GetBody(*player)->GetBuildGun()->GotoBuildState(Recipes[random.RandHelper(Recipes.Num())]);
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

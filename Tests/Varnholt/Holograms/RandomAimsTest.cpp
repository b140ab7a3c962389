#include "BuildGun/QPBuildGun.h"
#include "Framework/QPGameState.h"
#include "HologramBench.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Math/RandomStream.h"
#include "Progression/QPSchematic.h"
#include "Progression/QPUnlocks.h"
#include "Recipes/QPRecipeManager.h"
#include "SampleContent.h"

#include <gtest/gtest.h>

/** Returns the building recipes that these milestones unlock. */
static TArray<TSubclassOf<UQPRecipe>> LoadRecipes(std::initializer_list<const TCHAR*> milestones)
{
	TArray<TSubclassOf<UQPRecipe>> recipes;
	for (const TCHAR* const milestone : milestones)
	{
		for (const UQPUnlock* const unlock : UQPSchematic::GetUnlocks(LoadSample<UQPSchematic>(TEXT("Progression"), milestone)))
		{
			for (const TSubclassOf<UQPRecipe>& recipe : CastChecked<UQPUnlockRecipe>(unlock)->GetRecipesToUnlock())
			{
				if (UQPRecipe::IsProducedIn(recipe, AQPBuildGun::StaticClass()))
				{
					recipes.Add(recipe);
				}
			}
		}
	}
	return recipes;
}

/** Tries random aims, as players may choose them, and random messages, as an altered client may send them. */
static void TryAnyAim(
	const TArray<TSubclassOf<UQPRecipe>>& recipes, const TArray<TSubclassOf<UQPRecipe>>& recipesOfOthers, bool hasSteps)
{
	FHologramBench bench;
	AQPGameState::Find(bench.World)->SetCheatNoCost(true);
	FRandomStream random(7);
	const auto anywhere = [&random](double size)
	{ return FVector(random.FRandRange(-size, size), random.FRandRange(-size, size), random.FRandRange(-size, size)); };
	TArray<AQPBuildable*> others;
	for (const TSubclassOf<UQPRecipe>& recipe : recipes)
	{
		AQPRecipeManager::Get(bench.World)->AddAvailableRecipe(recipe);
	}
	for (const TSubclassOf<UQPRecipe>& recipe : recipesOfOthers)
	{
		others.Add(bench.Build(*recipe->GetPathName(), FTransform(FVector(others.Num() * 3000., 0, 0))));
	}

	int32 numBuilt = 0;
	for (int32 round = 0; round < 20 * recipes.Num(); ++round)
	{
		const TSubclassOf<UQPRecipe> recipe = recipes[round % recipes.Num()];
		SCOPED_TRACE(testing::PrintToString(recipe->GetName()));
		AQPHologram* const players = bench.Hold(*recipe->GetPathName());
		players->SetSnapToGuideLines(random.RandRange(0, 1) > 0);
		const int32 first = random.RandRange(0, others.Num() - 1);
		int32 numClicks = 0;
		for (int32 frame = 0; frame < (hasSteps ? 10 : 3); ++frame)
		{
			// Lines lead from one building to the next.
			AQPBuildable* const other =
				others[hasSteps ? (first + numClicks) % others.Num() : random.RandRange(0, others.Num() - 1)];
			const FVector normals[] = {FVector::UpVector, FVector::DownVector, FVector::ForwardVector, anywhere(1)};
			FHitResult hit(
				other, nullptr, other->GetActorLocation() + anywhere(500), normals[random.RandRange(0, 3)].GetSafeNormal());
			hit.bBlockingHit = random.RandRange(0, 9) > 0;
			hit.TraceStart = hit.Location + anywhere(900);
			hit.TraceEnd = hit.Location * 2 - hit.TraceStart;
			players->Scroll(random.RandRange(-3, 3));
			bench.Aim(*players, hit);
			EXPECT_TRUE(hasSteps || FVector::Dist(players->GetActorLocation(), other->GetActorLocation()) < 5000);
			if (hasSteps && players->CanTakeNextBuildStep())
			{
				++numClicks;
				if (players->DoMultiStepPlacement(false))
				{
					break;
				}
			}
		}
		TArray<uint8> bytes = FHologramBench::Write(*players);
		players->Destroy();

		for (int32 numWrong = 0; numWrong < 3; ++numWrong)
		{
			AQPHologram* const servers = bench.Read(bytes, recipe);
			if (servers && bench.CanStand(*servers))
			{
				TArray<AActor*> built;
				built.Add(servers->Construct(built, FNetConstructionID()));
				numBuilt += built.Num();
				for (AActor* const building : built)
				{
					EXPECT_FALSE(building->GetActorTransform().ContainsNaN());
					building->Destroy();
				}
			}
			if (servers)
			{
				servers->Destroy();
			}
			bytes[random.RandRange(0, bytes.Num() - 1)] = uint8(random.RandRange(0, 255));
		}
	}
	EXPECT_GT(numBuilt, recipes.Num());
}

TEST(RandomAims, NeverBreakStructures)
{
	const TArray<TSubclassOf<UQPRecipe>> halls = LoadRecipes({TEXT("Milestone_Halls")});
	TryAnyAim(halls, halls, false);
}

TEST(RandomAims, NeverBreakBeltsAndPipes)
{
	const auto load = [](const TCHAR* name) { return LoadClass<UQPRecipe>(nullptr, name); };
	// Belts, pipes and tubes can be connected to these buildings.
	TryAnyAim(LoadRecipes({TEXT("Milestone_Crossings"), TEXT("Milestone_Water"), TEXT("Milestone_Tubes")}),
		{load(TEXT("/Game/Recipes/Recipe_BuildMixingPlant.Recipe_BuildMixingPlant_C")),
			load(TEXT("/Game/Pipes/Recipe_BuildTubeEntrance.Recipe_BuildTubeEntrance_C")),
			load(TEXT("/Game/Pipes/Recipe_BuildTubeFork.Recipe_BuildTubeFork_C")),
			load(TEXT("/Game/Recipes/Recipe_BuildMixingPlant.Recipe_BuildMixingPlant_C")),
			load(TEXT("/Game/Pipes/Recipe_BuildTank.Recipe_BuildTank_C")),
			load(TEXT("/Game/Conveyors/Recipe_BuildSplitter.Recipe_BuildSplitter_C")),
			load(TEXT("/Game/Recipes/Recipe_BuildVariablePress.Recipe_BuildVariablePress_C"))},
		true);
}

TEST(RandomAims, NeverBreakRailways)
{
	const auto load = [](const TCHAR* path) { return LoadClass<UQPRecipe>(nullptr, path); };
	const TSubclassOf<UQPRecipe> station = load(TEXT("/Game/Railways/Recipe_BuildStation.Recipe_BuildStation_C"));
	const TSubclassOf<UQPRecipe> platform = load(TEXT("/Game/Railways/Recipe_BuildGoodsPlatform.Recipe_BuildGoodsPlatform_C"));
	const TSubclassOf<UQPRecipe> floor = load(TEXT("/Game/Building/Recipe_HallFloor.Recipe_HallFloor_C"));
	TryAnyAim(LoadRecipes({TEXT("Milestone_Railways")}), {station, platform, station, floor, platform}, true);
}

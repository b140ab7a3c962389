#include "BuildingPlayers.h"
#include "Buildables/QPAttachmentPoint.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "SampleContent.h"
#include "ScreenKeys.h"

#include <gtest/gtest.h>

namespace
{
	/** A smelter stands in Ann's sight. She holds another one. */
	class Snapping : public FBuildingPlayersTest
	{
	protected:
		Snapping()
		{
			Stands = Bench.Server->SpawnActor<AQPBuildable>(AQPBuildable::GetBuildableClassFromRecipe(Recipe),
				FTransform(GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(1500, 0, 0)));
			GivePrice(TEXT("Ann"), Recipe);
			Tap(Ann, EKeys::One);
			EXPECT_TRUE(Bench.StepUntil([&] { return GetPreview(Ann) && FindBuildings(Ann, Recipe).Num() == 1; }));
			Bench.Step(60);
		}
		/** As seen from the one that stands. */
		FVector Place(const FVector& aim)
		{
			LookAt(Ann, Stands->GetActorLocation() + aim);
			Bench.Step(30);
			return GetPreview(Ann)->GetActorLocation() - Stands->GetActorLocation();
		}
		bool IsRefusedFor(UClass* reason) const
		{
			TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
			GetPreview(Ann)->GetConstructDisqualifiers(reasons);
			return reasons.Contains(TSubclassOf<UQPConstructDisqualifier>(reason));
		}
		int32 CountGuidelines() const
		{
			int32 count = 0;
			GetPreview(Ann)->ForEachComponent<UInstancedStaticMeshComponent>(
				false, [&](const UInstancedStaticMeshComponent* lines) { count += lines->GetInstanceCount(); });
			return count;
		}

		const TSubclassOf<UQPRecipe> Recipe = FindRecipe(TEXT("Recipe_BuildSmallSmelter"));
		FNetMachine& Ann = Join(TEXT("Ann"));
		AQPBuildable* Stands = nullptr;
	};
}

TEST_F(Snapping, LinesUpWithOthersAndKeepsOutOfTheirWay)
{
	// Beside it, a little off its line.
	EXPECT_NEAR(Place(FVector(25, -900, 0)).X, 25, 10);
	EXPECT_GT(CountGuidelines(), 0);
	EXPECT_TRUE(CanBuild(Ann));
	Ann.GetScreen().Press(EKeys::Z);
	EXPECT_NEAR(Place(FVector(25, -900, 0)).X, 0, 0.1);

	// Pressed against the side that she looks at.
	EXPECT_TRUE(Place(FVector(-200, 0, 100)).Equals(FVector(-400, 0, 0), 0.1)) << Place(FVector(-200, 0, 100)).ToString();
	EXPECT_TRUE(CanBuild(Ann));
	Ann.GetScreen().Release(EKeys::Z);

	EXPECT_NEAR(Place(FVector(-350, 0, 0)).X, -350, 10);
	EXPECT_TRUE(IsRefusedFor(UQPCDEncroachingClearance::StaticClass()));
	const FVector place = Place(FVector(-450, 0, 0));
	EXPECT_FALSE(IsRefusedFor(UQPCDEncroachingClearance::StaticClass()));
	Tap(Ann, EKeys::LeftMouseButton);
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(Ann, Recipe).Num() == 2; }));
	for (UWorld* const machine : {Bench.Server.GetWorld(), Ann.GetWorld()})
	{
		EXPECT_TRUE(FindBuildings(machine, Recipe)
						.ContainsByPredicate([&](const AQPBuildable* built)
							{ return built->GetActorLocation().Equals(Stands->GetActorLocation() + place, 0.1); }));
	}
}

/** Whoever is sent to the wrong place is refused there again. */
TEST_F(Snapping, SaysWhatElseToLookAt)
{
	const TPair<const TCHAR*, const TCHAR*> cases[] = {{TEXT("Recipes/Recipe_BuildWallSocket"), TEXT("look at a wall")},
		{TEXT("Recipes/Recipe_BuildCeilingLamp"), TEXT("look at a ceiling")},
		{TEXT("Conveyors/Recipe_BuildBeltHanger"), TEXT("look at a ceiling")},
		{TEXT("Building/Recipe_LiftHole"), TEXT("look at a floor")},
		{TEXT("Building/Recipe_Railing"), TEXT("look at free ground")}};
	LookAt(Ann, Stands->GetActorLocation() + FVector(0, 0, 100));
	for (const auto& [recipe, words] : cases)
	{
		GetBody(Ann)->HotKeyRecipe(LoadSample<UQPRecipe>(recipe));
		ExpectOnScreen(Bench, Ann, words);
	}
	LookAt(Ann, GetBody(Ann)->GetActorLocation() + FVector(700, 700, -100));
	GetBody(Ann)->HotKeyRecipe(LoadSample<UQPRecipe>(TEXT("Conveyors/Recipe_BuildBeltHanger")));
	ExpectOnScreen(Bench, Ann, TEXT("Hang this from a ceiling"));
}

/** Else it stands on top of the splitter, joined to nothing. */
TEST_F(Snapping, SaysHowASorterTakesASplittersPlace)
{
	const TSubclassOf<UQPRecipe> splitter = LoadSample<UQPRecipe>(TEXT("Conveyors/Recipe_BuildSplitter"));
	const TSubclassOf<UQPRecipe> sorter = LoadSample<UQPRecipe>(TEXT("Conveyors/Recipe_BuildSorter"));
	const FVector place = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(0, 500, 100);
	FBuildingPlayersTest::Place(splitter, place);
	GivePrice(TEXT("Ann"), sorter);
	LookAt(Ann, place);
	GetBody(Ann)->HotKeyRecipe(sorter);
	ExpectOnScreen(Bench, Ann, TEXT("holding Z puts it in the place of that Splitter"));
	Ann.GetScreen().Press(EKeys::Z);
	ExpectOnScreen(Bench, Ann, TEXT("takes the place of Splitter"));
	EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("holding Z")));
	Tap(Ann, EKeys::LeftMouseButton);
	EXPECT_TRUE(Bench.StepUntil([&] { return FindBuildings(Ann, splitter).IsEmpty() && !FindBuildings(Ann, sorter).IsEmpty(); }));
	EXPECT_EQ(FindPlaces(Bench.Server, sorter)[0].GetLocation(), place);
}

#include "Buildables/QPAttachmentPoint.h"
#include "BuildingPlayers.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Holograms/QPBuildableHologram.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Interface/QPOutlineComponent.h"
#include "Progression/QPShoppingListComponent.h"
#include "Progression/QPShoppingListObject.h"
#include "SampleContent.h"
#include "ScreenKeys.h"
#include "Settings/QPFactorySettings.h"

#include <gtest/gtest.h>

namespace
{
	/** A smelter stands in Ann's view. She holds the preview of another one. */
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
		/** Aims at a place and returns the location of the preview. Both are relative to the existing smelter. */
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

TEST_F(Snapping, AlignsWithNeighborsWithoutOverlappingThem)
{
	const auto getOutline = [this](AQPBuildable* building)
	{
		const UQPOutlineComponent& outlines = *GetBody(Ann)->GetOutline();
		const FActorOutlineState* const outline = outlines.GetOutlineStateForActor(Bench.FindCopy(Ann, building));
		return outline ? outline->OutlineColor : EOutlineColor::OC_NONE;
	};
	// Beside the smelter, slightly out of line with it
	EXPECT_NEAR(Place(FVector(25, -900, 0)).X, 25, 10);
	EXPECT_GT(CountGuidelines(), 0);
	EXPECT_TRUE(CanBuild(Ann));
	Ann.GetScreen().Press(EKeys::Z);
	EXPECT_NEAR(Place(FVector(25, -900, 0)).X, 0, 0.1);
	const AActor* const seenByOthers = *TActorIterator<AQPHologram>(Bench.Server);
	EXPECT_TRUE(Bench.StepUntil([&] { return seenByOthers->GetActorLocation().Equals(GetPreview(Ann)->GetActorLocation(), 1); }));

	// The preview touches the side that Ann looks at.
	EXPECT_TRUE(Place(FVector(-200, 0, 100)).Equals(FVector(-400, 0, 0), 0.1)) << Place(FVector(-200, 0, 100)).ToString();
	EXPECT_TRUE(CanBuild(Ann));
	Ann.GetScreen().Release(EKeys::Z);
	// With an option, previews snap without the key.
	for (const bool isWanted : {true, false})
	{
		SetOption(Ann, TEXT("QP.UsingAutoCleranceOn"), isWanted);
		for (const char* const preview : {"the existing preview", "the next preview"})
		{
			EXPECT_EQ(Place(FVector(-200, 0, 100)).Equals(FVector(-400, 0, 0), 0.1) && CanBuild(Ann), isWanted) << preview;
			GetBody(Ann)->GetBuildGun()->GotoBuildState(FindRecipe(TEXT("Recipe_BuildSmallContainer")));
			GetBody(Ann)->GetBuildGun()->GotoBuildState(Recipe);
		}
	}

	EXPECT_NEAR(Place(FVector(-350, 0, 0)).X, -350, 10);
	EXPECT_TRUE(IsRefusedFor(UQPCDEncroachingClearance::StaticClass()));
	EXPECT_EQ(getOutline(Stands), EOutlineColor::OC_RED);
	const FVector place = Place(FVector(-450, 0, 0));
	EXPECT_FALSE(IsRefusedFor(UQPCDEncroachingClearance::StaticClass()));
	EXPECT_EQ(getOutline(Stands), EOutlineColor::OC_NONE);
	UQPShoppingListComponent* const wishes = GetState(Ann)->GetShoppingListComponent();
	NewObject<UQPShoppingListObject_Class>(wishes)->Init(Recipe.Get(), 1);
	EXPECT_FALSE(wishes->GetShoppingListCost().IsEmpty());
	Tap(Ann, EKeys::LeftMouseButton);
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(Ann, Recipe).Num() == 2; }));
	EXPECT_TRUE(Bench.StepUntil([&] { return wishes->GetShoppingListCost().IsEmpty(); })) << "she has what she wished for";
	for (UWorld* const machine : {Bench.Server.GetWorld(), Ann.GetWorld()})
	{
		EXPECT_TRUE(FindBuildings(machine, Recipe)
						.ContainsByPredicate([&](const AQPBuildable* built)
							{ return built->GetActorLocation().Equals(Stands->GetActorLocation() + place, 0.1); }));
	}

	for (const TCHAR* const line : {TEXT("Recipe_BuildLift"), TEXT("Recipe_BuildSlowBelt")})
	{
		SCOPED_TRACE(testing::PrintToString(FString(line)));
		GetBody(Ann)->HotKeyRecipe(LoadSample<UQPRecipe>(TEXT("Conveyors"), line));
		Bench.Step(30);
		EXPECT_NEAR(Place(FVector(-1100, 25, 0)).Y, 25, 10);
		Ann.GetScreen().Press(EKeys::Z);
		EXPECT_NEAR(Place(FVector(-1100, 25, 0)).Y, 0, 0.1);
		Ann.GetScreen().Release(EKeys::Z);
	}

	// While the key is held, the next one lines up, too.
	GivePrice(TEXT("Ann"), Recipe, 2);
	GetBody(Ann)->HotKeyRecipe(Recipe);
	Ann.GetScreen().Press(EKeys::Z);
	EXPECT_NEAR(Place(FVector(25, -900, 0)).X, 0, 0.1);
	Tap(Ann, EKeys::LeftMouseButton);
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(Ann, Recipe).Num() == 3; }));
	EXPECT_NEAR(Place(FVector(25, 900, 0)).X, 0, 0.1);
	Ann.GetScreen().Release(EKeys::Z);
	Place(FVector(0, 390, 0));
	EXPECT_EQ(getOutline(Stands), EOutlineColor::OC_RED);
	// A pole only causes a warning.
	const TSubclassOf<UQPRecipe> pole = FindRecipe(TEXT("Recipe_BuildLowPole"));
	FBuildingPlayersTest::Place(pole, Stands->GetActorLocation() + FVector(0, 1500, 0));
	Bench.Step(30);
	Place(FVector(-150, 1500, 0));
	EXPECT_EQ(getOutline(FindBuildings(Bench.Server, pole)[0]), EOutlineColor::OC_SOFTCLEARANCEOVERLAP);
	Place(FVector(0, 390, 0));
	GetBody(Ann)->UnequipBuildGun();
	EXPECT_TRUE(Bench.StepUntil([&] { return getOutline(Stands) == EOutlineColor::OC_NONE; }));
}

/** Arrows on the standing smelter show where its free input and output are. */
TEST_F(Snapping, MarksConnectionsOnlyNearTheVisiblePreview)
{
	const auto countMarks = [&](AQPBuildable* building)
	{
		int32 count = 0;
		Bench.FindCopy(Ann, building)
			->ForEachComponent<UStaticMeshComponent>(false,
				[&](const UStaticMeshComponent* mesh)
				{
					if (mesh->IsVisible() && (mesh->ComponentHasTag(AQPBuildableHologram::mInputConnectionMeshTag) ||
												 mesh->ComponentHasTag(AQPBuildableHologram::mOutputConnectionMeshTag)))
					{
						EXPECT_TRUE(mesh->GetForwardVector().Equals(FVector::ForwardVector, 0.01)) << "shows where items go";
						++count;
					}
				});
		return count;
	};
	const FVector beside(25, -900, 0);
	Place(beside);
	EXPECT_EQ(countMarks(Stands), 2);
	// While Z is held, a box shows the clearance of the smelter.
	const auto isClearanceShown = [this]
	{
		bool isShown = false;
		Bench.FindCopy(Ann, Stands)
			->ForEachComponent<UStaticMeshComponent>(false, [&isShown](const UStaticMeshComponent* mesh)
				{ isShown |= mesh->IsVisible() && mesh->GetMaterial(0) == UQPFactorySettings::Get()->mBlueprintProxyMaterial; });
		return isShown;
	};
	for (const bool isHeld : {true, false})
	{
		isHeld ? Ann.GetScreen().Press(EKeys::Z) : Ann.GetScreen().Release(EKeys::Z);
		EXPECT_TRUE(Bench.StepUntil([&] { return isClearanceShown() == isHeld; }, 1)) << isHeld;
	}
	Place(FVector(-5000, 0, 0));
	EXPECT_EQ(countMarks(Stands), 0) << "too far away";
	Place(beside);
	EXPECT_EQ(countMarks(Stands), 2);
	Place(FVector(-1500, 0, 100000));
	EXPECT_TRUE(GetPreview(Ann)->IsHidden());
	EXPECT_EQ(countMarks(Stands), 0) << "Ann looks at the sky";
	Place(beside);
	EXPECT_EQ(countMarks(Stands), 2);
	GetBody(Ann)->GetBuildGun()->GotoMenuState();
	Bench.Step(30);
	EXPECT_EQ(countMarks(Stands), 0) << "without a preview";

	// A belt that starts at an output can only end at an input.
	const FTransform turned(FRotator(0, 180, 0), Stands->GetActorLocation() + FVector(0, -900, 0));
	Bench.Server->SpawnActor<AQPBuildable>(Stands->GetClass(), turned);
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(Ann, Recipe).Num() == 2; }));
	GetBody(Ann)->GetBuildGun()->GotoBuildState(LoadSample<UQPRecipe>(TEXT("Conveyors/Recipe_BuildSlowBelt")));
	Place(FVector(-200, -900, 100));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetPreview(Ann)->CanTakeNextBuildStep(); }));
	Tap(Ann, EKeys::LeftMouseButton);
	Place(FVector(-500, -300, 0));
	EXPECT_EQ(countMarks(Stands), 1);

	// A pipe shows the connections for pipes, and not those for belts.
	AQPBuildable* const plant =
		Bench.Server->SpawnActor<AQPBuildable>(LoadSample<AQPBuildable>(TEXT("Machines/Build_MixingPlant")),
			Stands->GetActorLocation() + FVector(0, 900, 0), FRotator());
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, plant); }));
	GetBody(Ann)->GetBuildGun()->GotoBuildState(LoadSample<UQPRecipe>(TEXT("Pipes/Recipe_BuildPipe")));
	Place(FVector(-500, 600, 0));
	EXPECT_EQ(countMarks(Stands), 0);
	EXPECT_EQ(countMarks(plant), 2);
}

/** The message has to name a place where the building is really accepted. */
TEST_F(Snapping, HintsNameWhereTheBuildingFits)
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
	ExpectOnScreen(Bench, Ann, TEXT("This has to be placed on a ceiling"));
}

/** Players who do not know the key would put the sorter onto the splitter without a connection, and the door beside the wall. */
TEST_F(Snapping, HintsShowTheKeyForReplacingABuilding)
{
	const FVector place = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(0, 500, 100);
	const TPair<const TCHAR*, const TCHAR*> cases[] = {
		{TEXT("Conveyors/Recipe_BuildSplitter"), TEXT("Conveyors/Recipe_BuildSorter")},
		{TEXT("Building/Recipe_HallWall"), TEXT("Building/Recipe_SlidingDoor")}};
	for (const auto& [standing, better] : cases)
	{
		const TSubclassOf<UQPRecipe> old = LoadSample<UQPRecipe>(standing);
		const TSubclassOf<UQPRecipe> recipe = LoadSample<UQPRecipe>(better);
		FBuildingPlayersTest::Place(old, place);
		Bench.Step(32);
		GivePrice(TEXT("Ann"), recipe);
		LookAt(Ann, place + FVector(0, 0, 30));
		GetBody(Ann)->HotKeyRecipe(recipe);
		ExpectOnScreen(Bench, Ann, TEXT("hold Z to replace that "));
		Ann.GetScreen().Press(EKeys::Z);
		ExpectOnScreen(Bench, Ann, TEXT("; replaces "));
		EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("hold Z to replace")));
		const auto isOldShown = [&]
		{
			const AQPBuildable* const there = FindBuildings(Ann, old)[0];
			return there->GetIsLightweightTemporary() ? !AQPLightweightBuildableSubsystem::Get(Ann)
															 ->GetRecords(there->GetClass())[there->GetRuntimeDataIndex()]
															 .Handles[0]
															 ->IsHidden()
													  : !there->FindComponentByClass<UStaticMeshComponent>()->bHiddenInGame;
		};
		EXPECT_FALSE(isOldShown());
		GetBody(Ann)->GetBuildGun()->GotoMenuState();
		EXPECT_TRUE(isOldShown()) << "without a preview";
		Ann.GetScreen().Release(EKeys::Z);
		GetBody(Ann)->GetBuildGun()->GotoBuildState(recipe);
		Bench.Step(4);
		Ann.GetScreen().Press(EKeys::Z);
		EXPECT_TRUE(Bench.StepUntil([&] { return !isOldShown(); }));
		Ann.GetScreen().Release(EKeys::Z);
		EXPECT_TRUE(Bench.StepUntil(isOldShown)) << "she changed her mind";
		Ann.GetScreen().Press(EKeys::Z);
		EXPECT_TRUE(Bench.StepUntil([&] { return GetPreview(Ann)->IsUpgrade() && CanBuild(Ann); }));
		Tap(Ann, EKeys::LeftMouseButton);
		EXPECT_TRUE(Bench.StepUntil([&] { return FindPlaces(Ann, old).IsEmpty() && !FindPlaces(Ann, recipe).IsEmpty(); }));
		Ann.GetScreen().Release(EKeys::Z);
		EXPECT_TRUE(FindPlaces(Bench.Server, recipe)[0].GetLocation().Equals(place, 0.1));
		TakeDown(recipe, FindPlaces(Bench.Server, recipe)[0]);
		Bench.Step(32);
	}
}

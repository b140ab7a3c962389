#include "BuildingPlayers.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "InstancedSplineMeshComponent.h"
#include "Recipes/QPRecipeManager.h"

#include <gtest/gtest.h>

namespace
{
	/** Ann builds over a bad connection, on a floor in front of her. */
	class FStructuresBuilt : public FBuildingPlayersTest
	{
	protected:
		FStructuresBuilt()
		{
			Place(FindHallRecipe(TEXT("HallFloor")), Floor);
			Bench.Network.SetConditions({.Delay = 0.15f, .Loss = 0.05f});
		}

		static TSubclassOf<UQPRecipe> FindHallRecipe(const TCHAR* building)
		{
			return LoadClass<UQPRecipe>(
				nullptr, *FString::Printf(TEXT("/Game/Building/Recipe_%s.Recipe_%s_C"), building, building));
		}
		static int32 CountAt(const TArray<FTransform>& places, const FTransform& place)
		{
			int32 count = 0;
			for (const FTransform& other : places)
			{
				count += other.GetLocation().Equals(place.GetLocation(), 0.1) &&
						 other.GetRotation().AngularDistance(place.GetRotation()) < 0.001;
			}
			return count;
		}
		FNetMachine& Ann = Join(TEXT("Ann"));
		/** Location of the floor. Its top is 1 m above the ground. */
		const FVector Floor = FVector(1500, 0, 50);
	};
}

TEST_F(FStructuresBuilt, SnapImmediatelyToLightweightFloors)
{
	const TSubclassOf<UQPRecipe> recipe = FindHallRecipe(TEXT("HallFloor"));
	GivePrice(TEXT("Ann"), recipe);
	Bench.Step(16);
	GetBody(Ann)->HotKeyRecipe(recipe);
	LookAt(Ann, FVector(0, 3000, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return CanBuild(Ann); }));
	Bench.Step(64);
	const auto isAtFloor = [&]
	{
		LookAt(Ann, Floor + FVector(390, 0, 50));
		return FVector::Dist(GetPreview(Ann)->GetActorLocation(), Floor) < 1000;
	};
	ASSERT_TRUE(Bench.StepUntil(isAtFloor));
	EXPECT_TRUE(CanBuild(Ann)) << "or a quick click would be lost";
	EXPECT_EQ(GetPreview(Ann)->GetActorLocation(), Floor + FVector(800, 0, 0));
}

TEST_F(FStructuresBuilt, MatchTheirPreviewAndItsPrice)
{
	const struct
	{
		const TCHAR* Building;
		const TCHAR* Mode;
		/** Places relative to the floor: where Ann presses the button, and where she releases it, if that is another place. */
		FVector First;
		FVector Second;
		int32 Pieces;
		/** Angle by which Ann turns the preview, in degrees. */
		int32 Turn = 0;
		/** Height between the second and the last piece, in cm. Only checked if it is not 0. */
		double Rise = 0;
		/** True if the server receives the first click only after Ann aims at the second place. */
		bool IsFirstClickLate = false;
		/** Folder of the recipe and the build mode */
		const TCHAR* Folder = TEXT("Building");
	} cases[] = {
		{TEXT("HallFloor"), TEXT("Mode_One"), {390, 0, 50}, {}, 1},
		{TEXT("HallFloor"), TEXT("Mode_Row"), {390, 0, 50}, {2200, 0, 0}, 5},
		{TEXT("HallFloor"), TEXT("Mode_Stack"), {390, 0, 50}, {800, 0, 320}, 4},
		{TEXT("ThickFloor"), TEXT("Mode_One"), {0, 390, 50}, {}, 1},
		{TEXT("HalfFloor"), TEXT("Mode_One"), {390, 0, 50}, {}, 1},
		{TEXT("BrickFloor"), TEXT("Mode_One"), {390, 0, 50}, {}, 1},
		{TEXT("Ramp"), TEXT("Mode_Row"), {390, 0, 50}, {2400, 0, 550}, 3, 180, 200},
		{TEXT("DoubleRamp"), TEXT("Mode_One"), {390, 0, 50}, {}, 1},
		{TEXT("HallWall"), TEXT("Mode_One"), {300, 0, 50}, {}, 1},
		{TEXT("HallWall"), TEXT("Mode_Row"), {300, 0, 50}, {400, 900, 700}, 4},
		{TEXT("NarrowWall"), TEXT("Mode_One"), {300, 0, 50}, {}, 1},
		{TEXT("LeaningWall"), TEXT("Mode_One"), {300, 0, 50}, {}, 1},
		{TEXT("Corner"), TEXT("Mode_One"), {100, 0, 50}, {}, 1},
		{TEXT("Railing"), TEXT("Mode_One"), {100, 0, 50}, {}, 1},
		{TEXT("SlidingDoor"), TEXT("Mode_One"), {300, 0, 50}, {}, 1},
		{TEXT("Stair"), TEXT("Mode_One"), {100, 0, 50}, {}, 1},
		{TEXT("Ladder"), TEXT("Mode_One"), {100, 0, 50}, {100, 0, 440}, 1},
		{TEXT("Walkway"), TEXT("Mode_Row"), {390, 0, 50}, {1000, 0, 50}, 4},
		{TEXT("Beam"), TEXT("Mode_One"), {100, 0, 50}, {100, 0, 1000}, 1},
		{TEXT("Pillar"), TEXT("Mode_Stack"), {100, 0, 50}, {100, 0, 1100}, 3},
		{TEXT("LiftHole"), TEXT("Mode_One"), {100, 0, 50}, {}, 1},
		{TEXT("SpringPad"), TEXT("Mode_One"), {100, 0, 50}, {}, 1},
		{TEXT("Road"), TEXT("Mode_One"), {100, 0, 50}, {100, 300, 50}, 1},
		{TEXT("Road"), TEXT("Mode_One"), {100, 0, 50}, {100, 300, 50}, 1, 0, 0, true},
		{TEXT("BaseCentre"), TEXT("Mode_One"), {0, 0, 50}, {}, 1},
		{TEXT("DeliveryTower"), TEXT("Mode_One"), {0, 0, 50}, {}, 1},
		{TEXT("BuildBeltStand"), TEXT("Mode_Stacking"), {100, 0, 50}, {100, 0, 700}, 4, 0, 0, false, TEXT("Conveyors")},
	};
	for (const auto& test : cases)
	{
		const FString name = FString::Printf(TEXT("%s %s"), test.Building, test.Mode);
		SCOPED_TRACE(testing::PrintToString(name));
		const FString recipeName = FString::Printf(TEXT("Recipe_%s"), test.Building);
		const TSubclassOf<UQPRecipe> recipe = LoadSample<UQPRecipe>(test.Folder, *recipeName);
		GivePrice(TEXT("Ann"), recipe, 20);
		TMap<TSubclassOf<UQPItemDescriptor>, int32> pockets;
		for (const FItemAmount& item : UQPRecipe::GetIngredients(recipe))
		{
			pockets.Add(item.ItemClass, item.Amount * 20);
		}
		const TMap<TSubclassOf<UQPItemDescriptor>, int32> filled = pockets;
		const int32 before = FindPlaces(Bench.Server, recipe).Num();

		if (!GetPreview(Ann) || GetPreview(Ann)->GetRecipe() != recipe)
		{
			GetBody(Ann)->HotKeyRecipe(recipe);
		}
		LookAt(Ann, Floor + test.First);
		ASSERT_TRUE(Bench.StepUntil([&] { return GetPreview(Ann) && GetPreview(Ann)->GetRecipe() == recipe; }));
		const TSubclassOf<UQPHologramBuildModeDescriptor> mode =
			LoadSample<UQPHologramBuildModeDescriptor>(test.Folder, test.Mode);
		TArray<TSubclassOf<UQPHologramBuildModeDescriptor>> modes;
		GetPreview(Ann)->GetSupportedBuildModes(modes);
		EXPECT_TRUE(modes.IsEmpty() || modes.Contains(mode));
		GetBody(Ann)->GetBuildGun()->SetCurrentBuildGunMode(mode.Get());
		GetPreview(Ann)->SetScrollRotateValue(test.Turn);
		Bench.Step(10);
		if (!Bench.StepUntil([&] { return CanBuild(Ann); }))
		{
			TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
			GetPreview(Ann)->GetConstructDisqualifiers(reasons);
			ADD_FAILURE() << "cannot be built: " << (reasons.IsEmpty() ? "" : testing::PrintToString(reasons[0]->GetName()));
			continue;
		}

		FTransform place = GetPreview(Ann)->GetActorTransform();
		TArray<FItemAmount> cost = GetPreview(Ann)->GetCost(true);
		if (test.IsFirstClickLate)
		{
			Bench.HoldCalls(Ann, TEXT("Server_PrimaryFire"));
		}
		Ann.GetScreen().Press(EKeys::LeftMouseButton);
		Bench.Step(10);
		if (!test.Second.IsZero())
		{
			LookAt(Ann, Floor + test.Second);
			Bench.Step(10);
			place = GetPreview(Ann)->GetActorTransform();
			cost = GetPreview(Ann)->GetCost(true);
		}
		int32 numCopiesShown = 0;
		FBox shown(ForceInit);
		GetPreview(Ann)->ForEachComponent<UInstancedStaticMeshComponent>(false,
			[&](const UInstancedStaticMeshComponent* copies)
			{
				FTransform copy;
				for (int32 index = 0;
					 copies->ComponentHasTag(AQPHologram::HOLOGRAM_MESH_TAG) && index < copies->GetInstanceCount(); ++index)
				{
					copies->GetInstanceTransform(index, copy, true);
					shown += copy.GetLocation();
					++numCopiesShown;
				}
			});
		EXPECT_TRUE(test.Pieces == 1 || numCopiesShown == test.Pieces - 1) << numCopiesShown;
		EXPECT_TRUE(test.Rise == 0 || FMath::IsNearlyEqual(shown.GetSize().Z, test.Rise, 1)) << shown.GetSize().Z;
		Bench.ReleaseCalls(Ann);
		Ann.GetScreen().Release(EKeys::LeftMouseButton);
		Bench.Step(2);
		if (GetPreview(Ann)->IsChanged())
		{
			Tap(Ann, EKeys::LeftMouseButton);
		}

		for (UWorld* const world : {Bench.Server.GetWorld(), Ann.GetWorld()})
		{
			EXPECT_TRUE(Bench.StepUntil([&] { return FindPlaces(world, recipe).Num() == before + test.Pieces; }))
				<< FindPlaces(world, recipe).Num() - before;
			EXPECT_EQ(CountAt(FindPlaces(world, recipe), place), 1);
		}
		FBox copies(ForceInit);
		for (const FTransform& built : FindPlaces(Bench.Server, recipe))
		{
			const FVector& location = built.GetLocation();
			copies +=
				location.Equals(place.GetLocation(), 1) || location.Equals(Floor) ? FBox(ForceInit) : FBox(location, location);
		}
		EXPECT_TRUE(test.Pieces == 1 || copies.GetSize().Equals(shown.GetSize(), 1))
			<< copies.GetSize().ToString() << shown.GetSize().ToString();
		for (const FItemAmount& item : cost)
		{
			pockets[item.ItemClass] -= item.Amount;
			EXPECT_EQ(GetPockets(TEXT("Ann"))->GetNumItems(item.ItemClass), pockets[item.ItemClass]);
		}
		for (const FTransform& built : FindPlaces(Bench.Server, recipe))
		{
			if (built.GetLocation().Equals(Floor))
			{
				continue;
			}
			for (const FInventoryStack& stack : TakeDown(recipe, built))
			{
				pockets[stack.Item.GetItemClass()] += stack.NumItems;
			}
		}
		for (const auto& [item, count] : pockets)
		{
			EXPECT_EQ(count, filled[item]) << "it gives back its price";
		}
		EXPECT_TRUE(Bench.StepUntil([&] { return FindPlaces(Ann, recipe).Num() == before; }));
		Bench.Step(60);
	}
}

TEST_F(FStructuresBuilt, SpringPadsShowTheirPathsWhileAnotherIsPlaced)
{
	const TSubclassOf<UQPRecipe> recipe = FindHallRecipe(TEXT("SpringPad"));
	Place(recipe, Floor + FVector(0, 3000, -50));
	Place(recipe, Floor + FVector(0, -3000, -50));
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(Ann, recipe).Num() == 2; }));
	const auto showsPath = [](const AQPBuildable* pad)
	{
		const UInstancedSplineMeshComponent* const path = pad->FindComponentByClass<UInstancedSplineMeshComponent>();
		return path && path->IsVisible() && !path->GetSplineInstances().IsEmpty();
	};
	LookAt(Ann, Floor);
	for (const int32 numShown : {2, 0})
	{
		GetBody(Ann)->HotKeyRecipe(recipe);
		EXPECT_TRUE(Bench.StepUntil([&] { return FindBuildings(Ann, recipe).FilterByPredicate(showsPath).Num() == numShown; }));
	}
}

/** Ann stands in front of the floors, and sees only the sides that face her. */
TEST_F(FStructuresBuilt, ThickFloorRowsNeverLeadTowardTheBuilder)
{
	const struct
	{
		FVector First;
		FVector Second;
		int32 Pieces;
	} cases[] = {
		{{0, 1500, 0}, {0, 1500, 0}, 1}, {{-1400, 600, 0}, {-1400, 600, 0}, 1}, {{-600, -1400, 0}, {-1400, -1400, 0}, 2}};
	const TSubclassOf<UQPRecipe> recipe = FindHallRecipe(TEXT("ThickFloor"));
	const FVector feet = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0);
	GetBody(Ann)->HotKeyRecipe(recipe);
	for (const auto& test : cases)
	{
		GivePrice(TEXT("Ann"), recipe, 5);
		const int32 before = FindPlaces(Ann, recipe).Num();
		const auto canClick = [&](const FVector& place)
		{
			LookAt(Ann, feet + place);
			return CanBuild(Ann);
		};
		ASSERT_TRUE(Bench.StepUntil([&] { return canClick(test.First); }));
		GetBody(Ann)->GetBuildGun()->SetCurrentBuildGunMode(LoadSample<UQPBuildGunModeDescriptor>(TEXT("Building/Mode_Row")));
		Bench.Step(60);
		Tap(Ann, EKeys::LeftMouseButton);
		canClick(test.Second);
		Bench.Step(10);
		Tap(Ann, EKeys::LeftMouseButton);
		EXPECT_TRUE(Bench.StepUntil([&] { return FindPlaces(Ann, recipe).Num() > before; }));
		EXPECT_EQ(FindPlaces(Bench.Server, recipe).Num() - before, test.Pieces) << test.First;
	}
}

/** With the second click, Ann aims at the foot of the building that she has just placed. */
TEST_F(FStructuresBuilt, RepeatedClicksBuryNoRailingsOrLadders)
{
	for (const TCHAR* const name : {TEXT("Railing"), TEXT("Ladder")})
	{
		const TSubclassOf<UQPRecipe> recipe = FindHallRecipe(name);
		GivePrice(TEXT("Ann"), recipe, 9);
		GetBody(Ann)->HotKeyRecipe(recipe);
		LookAt(Ann, GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(0, *name == 'R' ? 700 : -700, 0));
		ASSERT_TRUE(Bench.StepUntil([&] { return GetPreview(Ann) && GetPreview(Ann)->GetRecipe() == recipe && CanBuild(Ann); }));
		for (int32 click = 0; click < 6; ++click)
		{
			Tap(Ann, EKeys::LeftMouseButton);
			Bench.Step(24);
		}
		EXPECT_FALSE(FindPlaces(Bench.Server, recipe).IsEmpty()) << FString(name);
		for (const FTransform& place : FindPlaces(Bench.Server, recipe))
		{
			EXPECT_GT(place.GetLocation().Z, -1) << FString(name);
		}
	}
}

TEST_F(FStructuresBuilt, StairsWalkwaysAndDoorwaysAreWalkable)
{
	const struct
	{
		const TCHAR* Building;
		/** Place of the first building relative to the floor, and the distance from each building to the next. */
		FVector Place;
		FVector Step;
		int32 Count;
		/** How far and how high Ann gets, in cm. */
		double Way;
		double Rise;
	} cases[] = {
		{TEXT("Stair"), {800, 0, 250}, {}, 1, 1150, 350},
		{TEXT("RisingWalkway"), {500, 0, 50}, {200, 0, 100}, 4, 1150, 375},
		{TEXT("RampBelow"), {800, 0, -50}, {}, 1, 1150, 0},
		{TEXT("FrameWall"), {300, 0, 50}, {}, 1, 380, 0},
	};
	AQPCharacterPlayer* const body = GetPockets(TEXT("Ann"))->GetOwner<AQPCharacterPlayer>();
	for (const auto& test : cases)
	{
		const TSubclassOf<UQPRecipe> recipe = FindHallRecipe(test.Building);
		for (int32 index = 0; index < test.Count; ++index)
		{
			Place(recipe, Floor + test.Place + test.Step * index);
		}
		body->TeleportTo(Floor + FVector(0, 0, 150), FRotator::ZeroRotator);
		Bench.Step(32);
		const double before = body->GetActorLocation().Z;
		GetController(Ann)->SetControlRotation(FRotator::ZeroRotator);
		Ann.GetScreen().Press(EKeys::W);
		EXPECT_TRUE(Bench.StepUntil([&] { return body->GetActorLocation().X > Floor.X + test.Way; }))
			<< FString(test.Building) << body->GetActorLocation().ToString();
		EXPECT_NEAR(body->GetActorLocation().Z - before, test.Rise, 30) << FString(test.Building);
		Ann.GetScreen().Release(EKeys::W);
		Bench.Step(32);
		for (int32 index = 0; index < test.Count; ++index)
		{
			TakeDown(recipe, FTransform(Floor + test.Place + test.Step * index));
		}
	}
}

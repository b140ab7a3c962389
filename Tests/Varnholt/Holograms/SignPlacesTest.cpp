#include "ContentBench.h"
#include "Decor/Signs/QPBuildableSignSupport.h"
#include "Decor/Signs/QPBuildableWidgetSign.h"
#include "LinesBench.h"

// Places for signs: edge to edge with others, and on posts above and below floors

TEST(SignPlaces, SnapToTheEdgeNearestToTheAim)
{
	// A label of 150 x 75 beside a sign of 300 x 150. It moves along the edge in steps of 25.
	const struct
	{
		FVector Aim;
		FVector Place;
	} cases[] = {
		{{30, 6, 70}, {25, 0, 112.5}},
		{{-100, 6, -72}, {-100, 0, -112.5}},
		{{145, 6, 10}, {225, 0, 0}},
		{{-145, 6, -30}, {-225, 0, -25}},
	};
	for (const double yaw : {0., 60.})
	{
		FLinesBench bench;
		const FTransform place(FRotator(0, yaw, 0), FVector(500, 200, 300));
		AActor* const sign =
			bench.World->SpawnActor<AActor>(LoadClass<AActor>(nullptr, TEXT("/Game/Signs/Build_SmallSign.Build_SmallSign_C")),
				place.GetLocation(), place.Rotator());
		AQPHologram* const label = bench.HoldRecipe(TEXT("/Game/Signs/Recipe_BuildLabel"));
		for (const auto& test : cases)
		{
			bench.AimAt(*label, place.TransformPosition(test.Aim), sign);
			EXPECT_TRUE(place.InverseTransformPosition(label->GetActorLocation()).Equals(test.Place, 0.1))
				<< yaw << ": " << testing::PrintToString(place.InverseTransformPosition(label->GetActorLocation())) << " for "
				<< testing::PrintToString(test.Place);
			EXPECT_TRUE(bench.CanStand(*label)) << bench.GetReasons(*label);
		}
	}
}

TEST(SignPlaces, LieOnPostsAboveAndBelowFloors)
{
	constexpr double Top = 50;
	for (const bool isBelow : {false, true})
	{
		SCOPED_TRACE(isBelow ? "below" : "above");
		FLinesBench bench;
		const FVector middle(800, 0, 1000);
		AQPBuildable* const floor = bench.Place(TEXT("/Game/Building/Recipe_HallFloor"), FTransform(middle));
		const double direction = isBelow ? -1 : 1;
		const FVector foot = middle + FVector(0, 0, Top * direction);
		const auto aim = [&](AQPHologram& sign, const FVector& place)
		{
			FHitResult hit(floor, nullptr, place, FVector(0, 0, direction));
			hit.bBlockingHit = true;
			hit.TraceStart = place + FVector(-500, 0, 100 * direction);
			hit.TraceEnd = place + FVector(500, 0, -100 * direction);
			bench.Aim(sign, hit);
		};
		AQPHologram* const sign = bench.HoldRecipe(TEXT("/Game/Signs/Recipe_BuildSmallSign"));
		aim(*sign, foot);
		EXPECT_FALSE(bench.Click(*sign)) << "how high is up to the player";
		aim(*sign, foot + FVector(0, 0, 380 * direction));
		EXPECT_TRUE(bench.Click(*sign));

		TArray<AActor*> children;
		auto* const built = bench.Construct<AQPBuildableWidgetSign>(*sign, children);
		ASSERT_TRUE(built);
		children.Empty();
		IQPDismantleInterface::Execute_GetChildDismantleActors(built, children);
		ASSERT_EQ(children.Num(), 1);
		const AActor* const pole = children[0];
		EXPECT_TRUE(pole->GetActorLocation().Equals(foot, 0.1)) << testing::PrintToString(pole->GetActorLocation());
		EXPECT_NEAR(pole->GetActorUpVector().Z, direction, 0.01);
		EXPECT_EQ(static_cast<const AQPBuildableSignSupport*>(pole)->GetHeight(), 400.f);
		EXPECT_NEAR(built->GetActorLocation().Z - foot.Z, isBelow ? -475 : 325, 1) << "before its top, or hanging from its end";
		EXPECT_NEAR(built->GetActorUpVector().Z, 1, 0.01) << "to be read";
	}
}

TEST(SignPlaces, PostsAreAsThickAsTheirSignRequires)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Signs.json"), R"({
		"Build_HeavySign": { "parent": "Build_SmallSign", "mPoleScale": [2, 3] },
		"Desc_HeavySign": { "parent": "QPBuildingDescriptor", "mBuildableClass": "Build_HeavySign" },
		"Recipe_BuildHeavySign": { "parent": "Recipe_BuildSmallSign", "mProduct": [{ "ItemClass": "Desc_HeavySign", "Amount": 1 }] }
	})");
	FLinesBench bench;
	AQPHologram* const sign = bench.HoldRecipe(TEXT("/Test/Recipe_BuildHeavySign"));
	bench.AimAt(*sign, FVector(500, 0, 0));
	EXPECT_FALSE(bench.Click(*sign));
	EXPECT_TRUE(bench.Click(*sign));
	TArray<AActor*> children;
	auto* const built = bench.Construct<AQPBuildableWidgetSign>(*sign, children);
	ASSERT_TRUE(built);
	children.Empty();
	IQPDismantleInterface::Execute_GetChildDismantleActors(built, children);
	ASSERT_EQ(children.Num(), 1);
	EXPECT_EQ(children[0]->FindComponentByClass<UStaticMeshComponent>()->GetRelativeScale3D(), FVector(2, 3, 1));
}

TEST(SignPlaces, StandOnFloorsAndTurnThere)
{
	constexpr double HalfHeight = 32;
	FLinesBench bench;
	const FVector middle(800, 0, 0);
	AQPBuildable* const floor = bench.Place(TEXT("/Game/Building/Recipe_HallFloor"), FTransform(middle));
	AQPHologram* const label = bench.HoldRecipe(TEXT("/Game/Signs/Recipe_BuildLabel"));
	const FVector top = middle + FVector(0, 0, 50);
	bench.AimAt(*label, top, floor);
	const double before = label->GetActorRotation().Yaw;
	label->Scroll(1);
	bench.AimAt(*label, top, floor);
	EXPECT_TRUE(label->GetActorLocation().Equals(top + FVector(0, 0, HalfHeight), 1));
	EXPECT_GT(FMath::Abs(label->GetActorRotation().Yaw - before), 5);

	AQPHologram* const sign = bench.HoldRecipe(TEXT("/Game/Signs/Recipe_BuildSmallSign"));
	for (const double yaw : {0., 45.})
	{
		bench.AimAt(*sign, top, floor);
		EXPECT_NEAR(sign->GetActorRotation().Yaw, yaw, 0.1) << "together with its post";
		sign->Scroll(1);
	}
	const AQPHologram* const post = sign->GetHologramChildren()[0];
	EXPECT_FALSE(post->IsDisabled());
	const FVector places[] = {sign->GetActorLocation(), post->GetActorLocation()};
	sign->LockHologramPosition(true);
	EXPECT_EQ(sign->GetNudgeHologramTarget()->AddNudgeOffset(FVector(0, 100, 0)), ENudgeFailReason::NFR_Success);
	sign->SetHologramNudgeLocation();
	sign->PostHologramPlacement(FHitResult());
	EXPECT_TRUE((sign->GetActorLocation() - places[0]).Equals(FVector(0, 100, 0), 0.1)) << sign->GetActorLocation() - places[0];
	EXPECT_TRUE((post->GetActorLocation() - places[1]).Equals(FVector(0, 100, 0), 0.1)) << post->GetActorLocation() - places[1];
	sign->LockHologramPosition(false);
	EXPECT_GT(sign->GetCost(true)[0].Amount, sign->GetCost(false)[0].Amount);
	for (const bool usesGuidelines : {true, false})
	{
		sign->SetSnapToGuideLines(usesGuidelines);
		bench.AimAt(*sign, top, floor);
		EXPECT_EQ(post->IsDisabled(), usesGuidelines) << "the key puts the sign itself on the floor";
	}
	for (const bool isHidden : {true, false})
	{
		sign->SetActorHiddenInGame(isHidden);
		EXPECT_EQ(post->IsHidden(), isHidden);
	}
	const FTransform wall(FRotator(0, 90, 0), FVector(800, 3000, 0));
	AActor* const others[] = {
		bench.World->SpawnActor<AActor>(LoadClass<AActor>(nullptr, TEXT("/Game/Signs/Build_SmallSign.Build_SmallSign_C")),
			FVector(800, 6000, 200), FRotator::ZeroRotator),
		bench.Place(TEXT("/Game/Building/Recipe_HallWall"), wall)};
	for (AActor* const other : others)
	{
		bench.AimAt(*sign, top, floor);
		EXPECT_FALSE(post->IsDisabled());
		bench.AimAt(*sign, other->GetActorLocation() * FVector(1, 1, 0) + FVector(0, 10, 200), other);
		EXPECT_TRUE(post->IsDisabled()) << "signs and walls need no post";
	}
	EXPECT_EQ(sign->GetCost(true)[0].Amount, sign->GetCost(false)[0].Amount);
	TArray<AActor*> parts;
	EXPECT_TRUE(bench.Construct<AQPBuildableWidgetSign>(*sign, parts));
	EXPECT_TRUE(parts.IsEmpty());

	AQPHologram* const onlyPost = bench.HoldRecipe(TEXT("/Game/Signs/Recipe_BuildSignPost"));
	bench.AimAt(*onlyPost, top, floor);
	EXPECT_FALSE(bench.Click(*onlyPost));
	bench.AimAt(*onlyPost, top + FVector(300, 0, 0), floor);
	EXPECT_TRUE(onlyPost->GetActorLocation().Equals(top, 0.1)) << "the second click only chooses its height";
}

/** Players need these places to label their storages. */
TEST(SignPlaces, HangOnEachSideOfStorages)
{
	for (const double yaw : {0., 90., 180., 270.})
	{
		FLinesBench bench;
		const FVector side = FRotator(0, yaw, 0).Vector();
		AQPBuildable* const storage = bench.Build(TEXT("/Game/Recipes/Recipe_BuildSmallContainer"), FVector(800, 0, 0));
		AQPHologram* const label = bench.HoldRecipe(TEXT("/Game/Signs/Recipe_BuildLabel"));
		bench.AimAt(*label, FVector(800, 0, 170) + side * 200, storage);
		EXPECT_TRUE(bench.CanStand(*label)) << bench.GetReasons(*label);
		EXPECT_NEAR((label->GetActorLocation() - storage->GetActorLocation()) | side, 205, 1);
		EXPECT_NEAR(label->GetActorRightVector() | side, 1, 0.01) << "to be read";
	}
}

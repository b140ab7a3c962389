#include "SceneFixture.h"

#include "Async/ParallelFor.h"

using FScene = FSceneFixture;

namespace
{
	/** A few hundred bodies that are moved and removed at random, with a copy of the expected data. */
	struct FRandomScene
	{
		FPhysScene& Scene;
		TArray<int32> Bodies;

		FRandomScene(FSceneFixture& fixture, const FRandomStream& random) : Scene(fixture.Scene)
		{
			const FBox world(FVector(-2000), FVector(2000));
			const auto place = [&] { return FTransform(MakeRandomRotation(random), random.RandPointInBox(world)); };
			for (int32 i = 0; i < 400; ++i)
			{
				Bodies.Add(fixture.Add(MakeRandomPart(random), place(), i));
			}
			for (int32 i = 0; i < 400; ++i)
			{
				const int32 index = random.RandHelper(Bodies.Num());
				if (i % 4 == 0)
				{
					Scene.RemoveBody(Bodies[index]);
					Bodies.RemoveAt(index);
				}
				else
				{
					Scene.MoveBody(Bodies[index], place());
				}
			}
		}
	};

	TArray<int32> GetItems(const TArray<FHitResult>& hits)
	{
		TArray<int32> items;
		for (const FHitResult& hit : hits)
		{
			items.Add(hit.Item);
		}
		return items;
	}
}

TEST_F(FScene, QueriesMatchBruteForceResults)
{
	const FRandomStream random(2);
	const FRandomScene scene(*this, random);
	const FCollisionFilter all{FCollisionObjectQueryParams(ECC_WorldStatic)};
	for (int32 i = 0; i < 300; ++i)
	{
		const FCollisionPart shape = i % 4 == 0 ? FCollisionPart(FCollisionShape()) : MakeRandomPart(random);
		const FTransform start(MakeRandomRotation(random), random.RandPointInBox(FBox(FVector(-2500), FVector(2500))));
		const FVector end = start.GetLocation() + random.VRand() * random.FRandRange(0., 4000.);
		struct FExpected
		{
			float Time;
			int32 Item;
		};
		TArray<FExpected> expected;
		TArray<int32> overlapping;
		for (const int32 body : scene.Bodies)
		{
			FHitResult hit;
			if (Scene.SweepBody(body, hit, {shape}, start, end))
			{
				expected.Add({hit.Time, hit.Item});
			}
			if (Scene.OverlapBody(body, {shape}, start))
			{
				overlapping.Add(body);
			}
		}
		// Of two hits at the same time, the one on the older body comes first. Older bodies have lower items.
		expected.Sort(
			[](const FExpected& a, const FExpected& b) { return a.Time != b.Time ? a.Time < b.Time : a.Item < b.Item; });

		TArray<FHitResult> hits;
		ASSERT_EQ(Scene.SweepMulti(hits, {shape}, start, end, all, Params), !expected.IsEmpty());
		ASSERT_EQ(hits.Num(), expected.Num()) << i;
		for (int32 j = 0; j < hits.Num(); ++j)
		{
			ASSERT_EQ(hits[j].Item, expected[j].Item) << i;
			ASSERT_EQ(hits[j].Time, expected[j].Time) << i;
		}
		FHitResult single;
		ASSERT_EQ(Scene.SweepSingle(single, {shape}, start, end, Everything, Params), !expected.IsEmpty());
		ASSERT_EQ(single.Item, expected.IsEmpty() ? INDEX_NONE : expected[0].Item) << i;

		TArray<FOverlapResult> overlaps;
		Scene.OverlapMulti(overlaps, {shape}, start, Everything, Params);
		ASSERT_EQ(overlaps.Num(), overlapping.Num()) << i;
		for (int32 j = 1; j < overlaps.Num(); ++j)
		{
			ASSERT_LT(overlaps[j - 1].ItemIndex, overlaps[j].ItemIndex);
		}
		ASSERT_EQ(Scene.OverlapTest({shape}, start, Everything, Params, ECR_Block), !overlapping.IsEmpty());
	}
}

TEST_F(FScene, CanBeQueriedByManyThreadsAtOnce)
{
	const FRandomStream random(3);
	const FRandomScene scene(*this, random);
	constexpr int32 QueryCount = 2000;
	const auto ask = [&](int32 query)
	{
		const FRandomStream own(query);
		const FTransform start(MakeRandomRotation(own), own.RandPointInBox(FBox(FVector(-2000), FVector(2000))));
		TArray<FHitResult> hits;
		TArray<FOverlapResult> overlaps;
		Scene.SweepMulti(hits, {MakeRandomPart(own)}, start, start.GetLocation() + own.VRand() * 1000, Everything, Params);
		Scene.OverlapMulti(overlaps, {MakeRandomPart(own)}, start, Everything, Params);
		TArray<int32> answer = GetItems(hits);
		for (const FOverlapResult& overlap : overlaps)
		{
			answer.Add(overlap.ItemIndex);
		}
		return answer;
	};
	TArray<TArray<int32>> answers;
	answers.SetNum(QueryCount);
	ParallelFor(
		TEXT("Queries"), QueryCount, 1, [&](int32 query) { answers[query] = ask(query); }, EParallelForFlags::Unbalanced);
	for (int32 query = 0; query < QueryCount; ++query)
	{
		ASSERT_EQ(answers[query], ask(query)) << query;
	}
}

TEST_F(FScene, QueriesObeyTheFiltersOfQueryAndBody)
{
	// In a row: a trigger, a wall that ignores the visibility channel, and a normal wall
	FBodyInstance trigger;
	trigger.SetObjectType(ECC_WorldDynamic);
	trigger.SetResponseToAllChannels(ECR_Overlap);
	trigger.SetCollisionEnabled(ECollisionEnabled::QueryOnly);
	FBodyInstance window;
	window.SetObjectType(ECC_WorldStatic);
	window.SetResponseToChannel(ECC_Visibility, ECR_Ignore);
	const TSharedRef<const FCollisionGeometry> wall = MakeShared<const FCollisionGeometry>(
		TArray<FCollisionPart>{FCollisionPart(FCollisionShape::MakeBox(FVector(5, 100, 100)))});
	Scene.AddBody(trigger, wall, FTransform(FVector(100, 0, 0)), 1);
	Scene.AddBody(window, wall, FTransform(FVector(200, 0, 0)), 2);
	Scene.AddBody(Solid, wall, FTransform(FVector(300, 0, 0)), 3);
	Scene.AddBody(Solid, wall, FTransform(FVector(400, 0, 0)), 4);

	FCollisionResponseContainer onlyDynamic(ECR_Ignore);
	onlyDynamic.SetResponse(ECC_WorldDynamic, ECR_Block);
	FCollisionQueryParams noTouches;
	noTouches.bIgnoreTouches = true;
	const FCollisionResponseContainer& block = FCollisionResponseParams::DefaultResponseParam.CollisionResponse;
	FCollisionObjectQueryParams both(ECC_WorldStatic);
	both.AddObjectTypesToQuery(ECC_WorldDynamic);
	struct FCase
	{
		FCollisionFilter Filter;
		const FCollisionQueryParams& Params;
		TArray<int32> Found;
		bool Blocked;
	};
	const FCase cases[] = {
		{FCollisionFilter(ECC_Visibility, block), Params, {1, 3}, true},
		{FCollisionFilter(ECC_Visibility, block), noTouches, {3}, true},
		{FCollisionFilter(ECC_Camera, block), Params, {1, 2}, true},
		{FCollisionFilter(ECC_Camera, onlyDynamic), Params, {1}, false},
		// With object types, triggers block, too, and the trace does not end at the first hit.
		{FCollisionFilter(both), Params, {1, 2, 3, 4}, true},
		{FCollisionFilter(FCollisionObjectQueryParams(ECC_WorldDynamic)), Params, {1}, true},
		// Without object types, the trace finds static bodies.
		{FCollisionFilter(FCollisionObjectQueryParams::DefaultObjectQueryParam), Params, {1, 2}, true},
	};
	for (const FCase& c : cases)
	{
		SCOPED_TRACE(&c - cases);
		TArray<FHitResult> hits;
		EXPECT_EQ(Scene.SweepMulti(
					  hits, {FCollisionPart(FCollisionShape())}, FTransform::Identity, FVector(1000, 0, 0), c.Filter, c.Params),
			c.Blocked);
		EXPECT_EQ(GetItems(hits), c.Found);
	}

	// No query finds a body whose collision is off. When it is on again, the next query finds the body.
	Solid.SetCollisionEnabled(ECollisionEnabled::PhysicsOnly);
	EXPECT_FALSE(Trace(FVector::ZeroVector, FVector(1000, 0, 0)).bBlockingHit);
	Solid.SetCollisionEnabled(ECollisionEnabled::QueryOnly);
	EXPECT_EQ(Trace(FVector::ZeroVector, FVector(1000, 0, 0)).Item, 3);
}

TEST_F(FScene, EquallyDistantHitsPreferTheOldestBody)
{
	// A floor of many flush tiles. The shape hits several tiles at the same time.
	for (int32 i = 0; i < 64; ++i)
	{
		AddBox(FVector(50, 50, 10), FTransform(FVector(i / 8 * 100, i % 8 * 100, 0)), i);
	}
	const FHitResult hit =
		Sweep(FCollisionShape::MakeBox(FVector(170, 170, 5)), FTransform(FVector(400, 400, 1000)), FVector(400, 400, -1000));
	EXPECT_EQ(hit.Item, 18);
	EXPECT_TRUE(hit.ImpactNormal.Equals(FVector::UpVector));

	TArray<FHitResult> hits;
	Scene.SweepMulti(hits, {FCollisionPart(FCollisionShape::MakeSphere(70))}, FTransform(FVector(400, 400, 0)),
		FVector(400, 400, 0), Everything, Params);
	EXPECT_EQ(GetItems(hits), (TArray<int32>{28, 35, 36, 37, 44}));
}

TEST_F(FScene, BodiesAtInvalidLocationsDoNotDisturbQueries)
{
	const double nowhere = __builtin_nan("");
	for (int32 i = 0; i < 100; ++i)
	{
		AddBox(FVector(10), FTransform(i % 3 == 0 ? FVector(nowhere, 0, 0) : FVector(i * 100, 0, 0)), i);
	}
	for (int32 i = 0; i < 100; ++i)
	{
		EXPECT_EQ(Trace(FVector(i * 100, 0, 500), FVector(i * 100, 0, -500)).Item, i % 3 == 0 ? INDEX_NONE : i);
		EXPECT_EQ(Overlaps(FCollisionShape::MakeBox(FVector(10)), FTransform(FVector(i * 100, 0, 0))), i % 3 != 0);
	}
	EXPECT_FALSE(Trace(FVector(nowhere), FVector(0, 0, 1)).bBlockingHit);
	EXPECT_FALSE(Overlaps(FCollisionShape::MakeSphere(1e6), FTransform(FVector(0, nowhere, 0))));
}

#include "Math/GenericOctree.h"

#include "FatalError.h"

#include <random>
#include <set>

namespace
{
	struct FThing
	{
		FVector Location;
		FVector Extent;
		FOctreeElementId2 Id;
	};
	struct FThingSemantics
	{
		using ElementAllocator = TInlineAllocator<10>;
		static constexpr int32 MaxElementsPerLeaf = 10;
		static constexpr int32 MinInclusiveElementsPerNode = 5;
		static constexpr int32 MaxNodeDepth = 20;

		static FBoxCenterAndExtent GetBoundingBox(const FThing* thing) { return {thing->Location, thing->Extent}; }
		static void SetElementId(FThing* thing, FOctreeElementId2 id) { thing->Id = id; }
	};
	using FThingOctree = TOctree2<FThing*, FThingSemantics>;
}

/**
 * Adds and removes elements that are crowded in some places and partly outside the octree. Compares each search with a test of all
 * elements.
 */
TEST(Octree, FindsExactlyTheElementsThatIntersectABox)
{
	std::mt19937 random(2);
	const auto between = [&random](double low, double high) { return std::uniform_real_distribution<double>(low, high)(random); };
	for (const double size : {1048576.0, 0.0})
	{
		FThingOctree octree(FVector::ZeroVector, size);
		TArray<FThing> things;
		things.SetNum(1500);
		TArray<FThing*> inside;
		for (int32 step = 0; step < 6000; ++step)
		{
			FThing& thing = things[random() % things.Num()];
			if (thing.Id.IsValidId())
			{
				ASSERT_EQ(octree.GetElementById(thing.Id), &thing);
				octree.RemoveElement(thing.Id);
				thing.Id = FOctreeElementId2();
				inside.RemoveSingleSwap(&thing);
			}
			else
			{
				const double spread = step % 3 ? 2000.0 : 1500000.0;
				thing.Location = FVector(between(-spread, spread), between(-spread, spread), between(-500, 500));
				thing.Extent = FVector(between(0, step % 50 ? 400 : 100000));
				octree.AddElement(&thing);
				inside.Add(&thing);
			}
			if (step % 20 == 0)
			{
				const FBoxCenterAndExtent box(FVector(between(-2000, 2000), between(-2000, 2000), 0), FVector(between(0, 3000)));
				std::multiset<const FThing*> found;
				octree.FindElementsWithBoundsTest(box, [&found](const FThing* element) { found.insert(element); });
				std::multiset<const FThing*> expected;
				for (const FThing* element : inside)
				{
					if (FThingSemantics::GetBoundingBox(element).GetBox().Intersect(box.GetBox()))
					{
						expected.insert(element);
					}
				}
				ASSERT_EQ(found, expected) << "at step " << step;
				ASSERT_EQ(octree.Num(), inside.Num());
			}
		}
		octree = FThingOctree();
		EXPECT_EQ(octree.Num(), 0);
	}
}

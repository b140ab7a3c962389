#include "Containers/Map.h"

#include "Containers/String.h"
#include "FatalError.h"
#include "Templates/UniquePtr.h"
#include "Tracked.h"

#include <algorithm>
#include <random>
#include <vector>

namespace
{
	using FModel = std::vector<std::pair<int32, int32>>;

	FModel::iterator FindIn(FModel& model, int32 key)
	{
		return std::find_if(model.begin(), model.end(), [key](const auto& pair) { return pair.first == key; });
	}

	template <typename MapType>
	FModel PairsOf(const MapType& map)
	{
		FModel pairs;
		for (const auto& [key, value] : map)
		{
			pairs.emplace_back(key.Get(), value.Get());
		}
		return pairs;
	}
}

/** Applies thousands of changes in random order, and compares the result with a list of pairs. The hashes of the keys collide often. */
TEST(Map, FindsAllKeysAndKeepsInsertionOrder)
{
	std::mt19937 random(11);
	const auto below = [&random](int32 limit) { return int32(random() % limit); };
	{
		TMap<FTracked, FTracked> map;
		FModel model;
		for (int32 step = 0; step < 20000; ++step)
		{
			const int32 key = below(60);
			const auto found = FindIn(model, key);
			const bool isThere = found != model.end();
			switch (below(10))
			{
			case 0:
			case 1:
				map.Add(key, step);
				isThere ? void(found->second = step) : void(model.emplace_back(key, step));
				break;
			case 2:
				EXPECT_EQ(map.FindOrAdd(key).Get(), isThere ? found->second : 0);
				isThere ? void() : void(model.emplace_back(key, 0));
				break;
			case 3:
			case 4:
			case 5:
				EXPECT_EQ(map.Remove(key), isThere);
				if (isThere)
				{
					model.erase(found);
				}
				break;
			case 6:
			{
				const FTracked* value = map.Find(key);
				ASSERT_EQ(value != nullptr, isThere);
				EXPECT_TRUE(!value || value->Get() == found->second);
				break;
			}
			case 7:
			{
				for (auto It = map.CreateIterator(); It; ++It)
				{
					if (It.Key().Get() % 10 == key % 10)
					{
						It.RemoveCurrent();
					}
				}
				std::erase_if(model, [key](const auto& pair) { return pair.first % 10 == key % 10; });
				break;
			}
			case 8:
			{
				TMap<FTracked, FTracked> copy = map;
				map = key & 1 ? copy : MoveTemp(copy);
				break;
			}
			case 9:
				if (key == 0)
				{
					map.KeySort([](const FTracked& a, const FTracked& b) { return a < b; });
					std::sort(model.begin(), model.end());
				}
				else if (key == 1)
				{
					map.Reset();
					model.clear();
				}
				else if (key == 2)
				{
					map.Shrink();
				}
				break;
			}
			ASSERT_EQ(PairsOf(map), model) << "after step " << step;
			ASSERT_EQ(map.Num(), int32(model.size()));
		}
	}
	EXPECT_EQ(FTracked::NumAlive, 0);
}

TEST(Map, RemovingLeavesAllOthersWhereTheyAre)
{
	TMap<int32, int32> map;
	for (int32 key = 0; key < 100; ++key)
	{
		map.Add(key, key);
	}
	const int32* const kept = map.Find(98);
	int32 sum = 0;
	for (const auto& [key, value] : map)
	{
		sum += value;
		map.Remove(key ^ 1);
	}
	EXPECT_EQ(sum, 2450);
	EXPECT_EQ(map.Find(98), kept);
}

TEST(Map, KeysAreComparedWithTheirEqualityOperator)
{
	TMap<FString, int32> byName{{TEXT("Iron Plate"), 1}};
	byName.Add(TEXT("IRON PLATE"), 2);
	EXPECT_EQ(byName.Num(), 1);
	EXPECT_EQ(byName.FindRef(TEXT("iron plate")), 2);

	TMap<const void*, int32> byAddress{{nullptr, 7}};
	EXPECT_EQ(byAddress[nullptr], 7);

	TMap<double, int32> byNumber{{0.0, 1}};
	EXPECT_TRUE(byNumber.Contains(-0.0));

	TSet<TPair<FString, int32>> pairs{{TEXT("a"), 1}, {TEXT("A"), 1}, {TEXT("a"), 2}};
	EXPECT_EQ(pairs.Num(), 2);
}

TEST(Map, CheckedAccessToMissingKeysIsFatal)
{
	TMap<int32, int32> map{{1, 2}};
	EXPECT_FATAL(map[3], "Pair != nullptr");
	EXPECT_FATAL(map.FindAndRemoveChecked(3), "Pair != nullptr");
	EXPECT_EQ(map.FindAndRemoveChecked(1), 2);
	EXPECT_TRUE(map.IsEmpty());

	map.Add(5, 0);
	map.begin()->Key = 6;
	EXPECT_FATAL(map.CreateIterator().RemoveCurrent(), "A key was changed");
}

/** The destructors of values may use the map itself. */
TEST(Map, DestructorsOfValuesMayChangeTheMap)
{
	struct FOwner;
	using FMap = TMap<int32, TUniquePtr<FOwner>>;
	struct FOwner
	{
		FMap& Map;
		int32 Next;
		~FOwner()
		{
			Map.Remove(Next);
			Map.Add(Next + 100, nullptr);
		}
	};
	FMap map;
	map.Add(1, TUniquePtr<FOwner>(new FOwner{map, 2}));
	map.Add(2, TUniquePtr<FOwner>(new FOwner{map, 3}));
	map.Add(3, nullptr);
	map.Add(1, nullptr);
	TArray<int32> keys;
	map.GetKeys(keys);
	EXPECT_EQ(keys, (TArray<int32>{1, 103, 102}));
}

TEST(MultiMap, KeepsTheValuesOfAKeyInOrder)
{
	TMultiMap<FString, int32> map;
	for (int32 value = 0; value < 200; ++value)
	{
		map.Add(value % 2 ? TEXT("odd") : TEXT("even"), value / 2);
	}
	map.Remove(TEXT("odd"), 1);
	map.Add(TEXT("odd"), 5);
	EXPECT_EQ(map.RemoveSingle(TEXT("ODD"), 5), 1);
	TArray<int32> odd;
	map.MultiFind(TEXT("odd"), odd);
	ASSERT_EQ(odd.Num(), 99);
	TArray<int32> start(odd.GetData(), 6);
	EXPECT_EQ(start, (TArray<int32>{0, 2, 3, 4, 6, 7}));
	EXPECT_EQ(odd.Last(), 5);

	// The argument refers to one of the removed keys.
	EXPECT_EQ(map.Remove(map.begin()->Key), 100);
	EXPECT_EQ(map.Num(), 99);
	EXPECT_FALSE(map.Contains(TEXT("even")));
}

TEST(Set, ComputesDifferenceAndIntersection)
{
	const TSet<int32> a{1, 2, 3, 4};
	const TSet<int32> b{4, 3, 5};
	EXPECT_EQ(a.Difference(b).Array(), (TArray<int32>{1, 2}));
	EXPECT_EQ(a.Intersect(b).Num(), 2);
	EXPECT_TRUE(a.Includes(a.Intersect(b)));
	EXPECT_FALSE(a.Includes(b));
}

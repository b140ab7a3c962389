#include "Containers/Map.h"
#include "Containers/String.h"
#include "Delegates/Delegate.h"
#include "Math/GenericOctree.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <functional>
#include <random>
#include <string>
#include <unordered_map>
#include <vector>

// The engine's containers compared with those of the standard library, with keys and sizes as in a large factory.

namespace
{
	/** Gives both kinds of map the same interface. */
	template <typename Key>
	struct TOurs
	{
		TMap<Key, int64> Map;

		void Set(const Key& key, int64 value) { Map.Add(key, value); }
		const int64* Find(const Key& key) const { return Map.Find(key); }
		void Remove(const Key& key) { Map.Remove(key); }
		int64 Sum() const
		{
			int64 sum = 0;
			for (const auto& [key, value] : Map)
			{
				sum += value;
			}
			return sum;
		}
	};

	struct FStdHash
	{
		size_t operator()(const FString& text) const { return GetTypeHash(text); }
		template <typename T>
		size_t operator()(const T& value) const
		{
			return std::hash<T>()(value);
		}
	};
	template <typename Key>
	struct TStandard
	{
		std::unordered_map<Key, int64, FStdHash> Map;

		void Set(const Key& key, int64 value) { Map.insert_or_assign(key, value); }
		const int64* Find(const Key& key) const
		{
			const auto found = Map.find(key);
			return found == Map.end() ? nullptr : &found->second;
		}
		void Remove(const Key& key) { Map.erase(key); }
		int64 Sum() const
		{
			int64 sum = 0;
			for (const auto& [key, value] : Map)
			{
				sum += value;
			}
			return sum;
		}
	};

	/** Returns 2 * `num` keys in random order. The second half is for searches that find nothing. */
	template <typename Key>
	std::vector<Key> MakeKeys(int64 num)
	{
		std::vector<Key> keys;
		for (int64 index = 0; index < 2 * num; ++index)
		{
			if constexpr (std::is_same_v<Key, FString>)
			{
				keys.push_back(FString::Printf(TEXT("Persistent_Level:PersistentLevel.Build_Constructor_C_%lld"), index));
			}
			else if constexpr (std::is_pointer_v<Key>)
			{
				keys.push_back(reinterpret_cast<Key>(0x7f0000000000 + index * 640));
			}
			else
			{
				keys.push_back(Key(index));
			}
		}
		std::shuffle(keys.begin(), keys.end(), std::mt19937(1));
		return keys;
	}

	template <typename Map, typename Key>
	void Fill(Map& map, const std::vector<Key>& keys)
	{
		for (size_t index = 0; index < keys.size() / 2; ++index)
		{
			map.Set(keys[index], int64(index));
		}
	}

	template <typename Map, typename Key>
	void MapFill(benchmark::State& state)
	{
		const std::vector<Key> keys = MakeKeys<Key>(state.range(0));
		for (auto _ : state)
		{
			Map map;
			Fill(map, keys);
			benchmark::DoNotOptimize(map);
		}
		state.SetItemsProcessed(state.iterations() * state.range(0));
	}

	/** Half of the searches find nothing. */
	template <typename Map, typename Key>
	void MapFind(benchmark::State& state)
	{
		std::vector<Key> keys = MakeKeys<Key>(state.range(0));
		Map map;
		Fill(map, keys);
		std::shuffle(keys.begin(), keys.end(), std::mt19937(2));
		for (auto _ : state)
		{
			for (const Key& key : keys)
			{
				benchmark::DoNotOptimize(map.Find(key));
			}
		}
		state.SetItemsProcessed(state.iterations() * int64(keys.size()));
	}

	template <typename Map, typename Key>
	void MapReplace(benchmark::State& state)
	{
		const std::vector<Key> keys = MakeKeys<Key>(state.range(0));
		const size_t num = keys.size();
		Map map;
		Fill(map, keys);
		size_t next = 0;
		for (auto _ : state)
		{
			map.Remove(keys[next]);
			map.Set(keys[(next + num / 2) % num], 1);
			next = (next + 1) % num;
		}
		state.SetItemsProcessed(state.iterations());
	}

	template <typename Map, typename Key>
	void MapWalk(benchmark::State& state)
	{
		Map map;
		Fill(map, MakeKeys<Key>(state.range(0)));
		for (auto _ : state)
		{
			benchmark::DoNotOptimize(map.Sum());
		}
		state.SetItemsProcessed(state.iterations() * state.range(0));
	}

	void ArrayFill(benchmark::State& state)
	{
		for (auto _ : state)
		{
			TArray<int64> array;
			for (int64 index = 0; index < state.range(0); ++index)
			{
				array.Add(index);
			}
			benchmark::DoNotOptimize(array.GetData());
		}
		state.SetItemsProcessed(state.iterations() * state.range(0));
	}
	void VectorFill(benchmark::State& state)
	{
		for (auto _ : state)
		{
			std::vector<int64> array;
			for (int64 index = 0; index < state.range(0); ++index)
			{
				array.push_back(index);
			}
			benchmark::DoNotOptimize(array.data());
		}
		state.SetItemsProcessed(state.iterations() * state.range(0));
	}

	template <typename Sorter>
	void SortWith(benchmark::State& state, Sorter sorter)
	{
		std::mt19937 random(3);
		TArray<double> numbers;
		for (int64 index = 0; index < state.range(0); ++index)
		{
			numbers.Add(random());
		}
		for (auto _ : state)
		{
			TArray<double> copy = numbers;
			sorter(copy);
			benchmark::DoNotOptimize(copy.GetData());
		}
		state.SetItemsProcessed(state.iterations() * state.range(0));
	}
	void ArraySort(benchmark::State& state)
	{
		SortWith(state, [](TArray<double>& array) { array.Sort(); });
	}
	void StdSort(benchmark::State& state)
	{
		SortWith(state, [](TArray<double>& array) { std::sort(array.begin(), array.end()); });
	}
	void ArrayStableSort(benchmark::State& state)
	{
		SortWith(state, [](TArray<double>& array) { array.StableSort(); });
	}
	void StdStableSort(benchmark::State& state)
	{
		SortWith(state, [](TArray<double>& array) { std::stable_sort(array.begin(), array.end()); });
	}

	void Broadcast(benchmark::State& state)
	{
		int64 sum = 0;
		TMulticastDelegate<void(int64)> event;
		for (int64 index = 0; index < state.range(0); ++index)
		{
			event.AddLambda([&sum](int64 value) { sum += value; });
		}
		for (auto _ : state)
		{
			event.Broadcast(1);
			benchmark::DoNotOptimize(sum);
		}
		state.SetItemsProcessed(state.iterations() * state.range(0));
	}
	void StdFunctions(benchmark::State& state)
	{
		int64 sum = 0;
		std::vector<std::function<void(int64)>> event(state.range(0), [&sum](int64 value) { sum += value; });
		for (auto _ : state)
		{
			for (const auto& listener : event)
			{
				listener(1);
			}
			benchmark::DoNotOptimize(sum);
		}
		state.SetItemsProcessed(state.iterations() * state.range(0));
	}

	struct FBuilding
	{
		FBoxCenterAndExtent Bounds;
		FOctreeElementId2 Id;
	};
	struct FBuildingSemantics
	{
		using ElementAllocator = TInlineAllocator<16>;
		static constexpr int32 MaxElementsPerLeaf = 16;
		static constexpr int32 MinInclusiveElementsPerNode = 7;
		static constexpr int32 MaxNodeDepth = 20;

		static const FBoxCenterAndExtent& GetBoundingBox(const FBuilding* building) { return building->Bounds; }
		static void SetElementId(FBuilding* building, FOctreeElementId2 id) { building->Id = id; }
	};

	/** Searches the neighbors of a place in a factory of that many buildings, and removes and adds buildings. */
	void OctreeNeighbours(benchmark::State& state)
	{
		std::mt19937 random(4);
		const double side = 800.0 * std::sqrt(double(state.range(0)));
		const auto makeLocation = [&] { return FVector(random() / 4294967296.0 * side, random() / 4294967296.0 * side, 0); };
		std::vector<FBuilding> buildings(state.range(0));
		TOctree2<FBuilding*, FBuildingSemantics> octree(FVector::ZeroVector, 1048576);
		for (FBuilding& building : buildings)
		{
			building.Bounds = FBoxCenterAndExtent(makeLocation(), FVector(400));
			octree.AddElement(&building);
		}
		int64 found = 0;
		for (auto _ : state)
		{
			octree.FindElementsWithBoundsTest(
				FBoxCenterAndExtent(makeLocation(), FVector(1000)), [&found](const FBuilding*) { ++found; });
			FBuilding& moved = buildings[random() % buildings.size()];
			octree.RemoveElement(moved.Id);
			moved.Bounds.Center = makeLocation();
			octree.AddElement(&moved);
		}
		state.counters["found"] = double(found) / double(state.iterations());
	}
}

#define COMPARE_MAPS(Function, Key)                                                                                              \
	BENCHMARK(Function<TOurs<Key>, Key>)->Arg(8)->Arg(1000)->Arg(100000);                                                        \
	BENCHMARK(Function<TStandard<Key>, Key>)->Arg(8)->Arg(1000)->Arg(100000)

COMPARE_MAPS(MapFind, int32);
COMPARE_MAPS(MapFind, void*);
COMPARE_MAPS(MapFind, FString);
COMPARE_MAPS(MapFill, int32);
COMPARE_MAPS(MapFill, FString);
COMPARE_MAPS(MapReplace, void*);
COMPARE_MAPS(MapWalk, int32);
BENCHMARK(ArrayFill)->Arg(8)->Arg(100000);
BENCHMARK(VectorFill)->Arg(8)->Arg(100000);
BENCHMARK(ArraySort)->Arg(10)->Arg(100000);
BENCHMARK(StdSort)->Arg(10)->Arg(100000);
BENCHMARK(ArrayStableSort)->Arg(10)->Arg(100000);
BENCHMARK(StdStableSort)->Arg(10)->Arg(100000);
BENCHMARK(Broadcast)->Arg(1)->Arg(100);
BENCHMARK(StdFunctions)->Arg(1)->Arg(100);
BENCHMARK(OctreeNeighbours)->Arg(100000);

BENCHMARK_MAIN();

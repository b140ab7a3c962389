// Creates and collects a million small objects, compared with `new`, `delete` and a table of names.

#include "Math/MathUtility.h"
#include "SmallObject.h"
#include "UObject/Class.h"
#include "UObject/GarbageCollection.h"
#include "UObject/Package.h"

#include <benchmark/benchmark.h>
#include <string>
#include <unordered_map>
#include <vector>

namespace
{
	constexpr int32 Count = 1000000;

	void CreateAndCollect(benchmark::State& state)
	{
		ProcessNewlyLoadedUObjects();
		UPackage* const package = GetTransientPackage();
		for (auto _ : state)
		{
			for (int32 index = 0; index < Count; ++index)
			{
				NewObject<USmallObject>(package);
			}
			CollectGarbage();
		}
		state.SetItemsProcessed(int64(state.iterations()) * Count);
	}

	/** Objects with 15 parts each. All are reachable and scattered in memory, as after hours of play. */
	void CollectAroundLiving(benchmark::State& state)
	{
		ProcessNewlyLoadedUObjects();
		constexpr int32 partCount = 15;
		constexpr int32 ownerCount = Count / (partCount + 1);
		UManyObjects* const level = NewObject<UManyObjects>();
		level->AddToRoot();
		TArray<UObject*> parts;
		for (int32 index = 0; index < ownerCount * partCount; ++index)
		{
			parts.Add(NewObject<USmallObject>(level));
		}
		FMath::RandInit(1);
		for (int32 index = parts.Num() - 1; index > 0; --index)
		{
			parts.Swap(index, int32((int64(FMath::Rand()) << 15 | FMath::Rand()) % (index + 1)));
		}
		for (int32 index = 0; index < ownerCount; ++index)
		{
			UManyObjects* const owner = NewObject<UManyObjects>(level);
			level->Parts.Add(owner);
			for (int32 part = 0; part < partCount; ++part)
			{
				owner->Parts.Add(parts[index * partCount + part]);
			}
		}
		for (auto _ : state)
		{
			CollectGarbage();
		}
		level->RemoveFromRoot();
		CollectGarbage();
		state.SetItemsProcessed(int64(state.iterations()) * Count);
	}

	struct FPlain
	{
		virtual ~FPlain() = default;
		void* Class = nullptr;
		FPlain* Outer = nullptr;
		int32 Number = 1;
		FPlain* Friend = nullptr;
		std::string Name;
	};

	void NewAndDelete(benchmark::State& state)
	{
		for (auto _ : state)
		{
			std::vector<FPlain*> objects;
			std::unordered_map<std::string, FPlain*> byName;
			for (int32 index = 0; index < Count; ++index)
			{
				FPlain* const made = new FPlain;
				made->Name = "SmallObject_" + std::to_string(index);
				objects.push_back(made);
				byName.emplace(made->Name, made);
			}
			for (FPlain* const object : objects)
			{
				byName.erase(object->Name);
				delete object;
			}
		}
		state.SetItemsProcessed(int64(state.iterations()) * Count);
	}

	/** Like NewAndDelete, but with numbers as names. */
	void NewAndDeleteNumbered(benchmark::State& state)
	{
		for (auto _ : state)
		{
			std::vector<FPlain*> objects;
			std::unordered_map<uint64, FPlain*> byName;
			for (int32 index = 0; index < Count; ++index)
			{
				objects.push_back(new FPlain);
				byName.emplace(index, objects.back());
			}
			for (int32 index = 0; index < Count; ++index)
			{
				byName.erase(index);
				delete objects[index];
			}
		}
		state.SetItemsProcessed(int64(state.iterations()) * Count);
	}
}

BENCHMARK(CreateAndCollect)->Unit(benchmark::kMillisecond);
BENCHMARK(NewAndDelete)->Unit(benchmark::kMillisecond);
BENCHMARK(NewAndDeleteNumbered)->Unit(benchmark::kMillisecond);
BENCHMARK(CollectAroundLiving)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();

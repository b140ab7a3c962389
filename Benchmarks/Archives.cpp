// Serializes arrays of small structs through archives, and for comparison appends the same data to a std::vector.

#include "Math/Vector.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"

#include <benchmark/benchmark.h>
#include <string.h>
#include <vector>

namespace
{
	struct FRecord
	{
		int32 Id = 1;
		float Amount = 2;
		FVector Place{1, 2, 3};
		uint8 Kind = 4;
	};

	FArchive& operator<<(FArchive& archive, FRecord& record)
	{
		return archive << record.Id << record.Amount << record.Place << record.Kind;
	}

	constexpr int32 RecordBytes = 33;
	constexpr int32 RecordCount = 100000;

	void ReportBytes(benchmark::State& state)
	{
		state.SetBytesProcessed(int64(state.iterations()) * RecordCount * RecordBytes);
	}

	void WriteRecords(benchmark::State& state)
	{
		TArray<FRecord> records;
		records.SetNum(RecordCount);
		TArray<uint8> bytes;
		for (auto _ : state)
		{
			bytes.Reset();
			FMemoryWriter writer(bytes);
			writer << records;
			benchmark::DoNotOptimize(bytes.GetData());
		}
		ReportBytes(state);
	}

	void ReadRecords(benchmark::State& state)
	{
		TArray<FRecord> records;
		records.SetNum(RecordCount);
		TArray<uint8> bytes;
		FMemoryWriter writer(bytes);
		writer << records;
		for (auto _ : state)
		{
			FMemoryReader reader(bytes);
			reader << records;
			benchmark::DoNotOptimize(records.GetData());
		}
		ReportBytes(state);
	}

	void AppendToVector(benchmark::State& state)
	{
		const std::vector<FRecord> records(RecordCount);
		std::vector<char> bytes;
		const auto append = [&](const auto& value)
		{
			const char* const begin = reinterpret_cast<const char*>(&value);
			bytes.insert(bytes.end(), begin, begin + sizeof(value));
		};
		for (auto _ : state)
		{
			bytes.clear();
			for (const FRecord& record : records)
			{
				append(record.Id);
				append(record.Amount);
				append(record.Place);
				append(record.Kind);
			}
			benchmark::DoNotOptimize(bytes.data());
		}
		ReportBytes(state);
	}

	/** Writes names, because object data consists largely of them. */
	void WriteNames(benchmark::State& state)
	{
		TArray<FName> names;
		names.Init(TEXT("mSomeMemberName"), RecordCount);
		TArray<uint8> bytes;
		for (auto _ : state)
		{
			bytes.Reset();
			FMemoryWriter writer(bytes);
			writer << names;
			benchmark::DoNotOptimize(bytes.GetData());
		}
		state.SetItemsProcessed(int64(state.iterations()) * RecordCount);
	}

	void ReadNames(benchmark::State& state)
	{
		TArray<FName> names;
		names.Init(TEXT("mSomeMemberName"), RecordCount);
		TArray<uint8> bytes;
		FMemoryWriter writer(bytes);
		writer << names;
		for (auto _ : state)
		{
			FMemoryReader reader(bytes);
			reader << names;
			benchmark::DoNotOptimize(names.GetData());
		}
		state.SetItemsProcessed(int64(state.iterations()) * RecordCount);
	}
}

BENCHMARK(WriteRecords);
BENCHMARK(ReadRecords);
BENCHMARK(AppendToVector);
BENCHMARK(WriteNames);
BENCHMARK(ReadNames);
BENCHMARK_MAIN();

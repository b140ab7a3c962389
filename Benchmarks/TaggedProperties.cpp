// Saving objects as tagged properties, compared with code that writes the same members and tags one by one.

#include "Machine.h"
#include "Serialization/ObjectReader.h"
#include "Serialization/ObjectWriter.h"
#include "UObject/Class.h"

#include <benchmark/benchmark.h>

namespace
{
	constexpr int32 Count = 10000;

	class FSaveWriter : public FObjectWriter
	{
	public:
		explicit FSaveWriter(TArray<uint8>& bytes) : FObjectWriter(bytes) { ArIsSaveGame = true; }
	};
	class FSaveReader : public FObjectReader
	{
	public:
		explicit FSaveReader(const TArray<uint8>& bytes) : FObjectReader(bytes) { ArIsSaveGame = true; }
	};

	UMachine* MakeMachine()
	{
		ProcessNewlyLoadedUObjects();
		static UMachine* const machine = NewObject<UMachine>();
		return machine;
	}

	/** Writes name, type and size, then the value. */
	template <typename T>
	void WriteByHand(FArchive& archive, const TCHAR* name, const TCHAR* type, T& value)
	{
		FName tagName(name);
		FName tagType(type);
		archive << tagName << tagType;
		int32 size = 0;
		const int64 sizePosition = archive.Tell();
		archive << size;
		const int64 start = archive.Tell();
		archive << value;
		const int64 end = archive.Tell();
		size = int32(end - start);
		archive.Seek(sizePosition);
		archive << size;
		archive.Seek(end);
	}

	void WriteEnd(FArchive& archive)
	{
		FName none;
		archive << none;
	}
}

static FArchive& operator<<(FArchive& archive, FSavedStack& stack)
{
	WriteByHand(archive, TEXT("Item"), TEXT("IntProperty"), stack.Item);
	WriteByHand(archive, TEXT("Count"), TEXT("IntProperty"), stack.Count);
	WriteEnd(archive);
	return archive;
}

namespace
{
	void ByHand(benchmark::State& state)
	{
		UMachine* const machine = MakeMachine();
		TArray<uint8> bytes;
		int64 total = 0;
		for (auto _ : state)
		{
			for (int32 index = 0; index < Count; ++index)
			{
				bytes.Reset();
				FSaveWriter archive(bytes);
				WriteByHand(archive, TEXT("Potential"), TEXT("FloatProperty"), machine->Potential);
				WriteByHand(archive, TEXT("Progress"), TEXT("FloatProperty"), machine->Progress);
				WriteByHand(archive, TEXT("bPaused"), TEXT("BoolProperty"), machine->bPaused);
				WriteByHand(archive, TEXT("Recipe"), TEXT("IntProperty"), machine->Recipe);
				WriteByHand(archive, TEXT("Time"), TEXT("DoubleProperty"), machine->Time);
				WriteByHand(archive, TEXT("Place"), TEXT("StructProperty"), machine->Place);
				WriteByHand(archive, TEXT("Label"), TEXT("StrProperty"), machine->Label);
				WriteByHand(archive, TEXT("Stacks"), TEXT("ArrayProperty"), machine->Stacks);
				WriteByHand(archive, TEXT("Order"), TEXT("ArrayProperty"), machine->Order);
				WriteByHand(archive, TEXT("Friend"), TEXT("ObjectProperty"), machine->Friend);
				WriteEnd(archive);
				total += bytes.Num();
			}
		}
		state.SetBytesProcessed(total);
	}

	void Write(benchmark::State& state)
	{
		UMachine* const machine = MakeMachine();
		TArray<uint8> bytes;
		int64 total = 0;
		for (auto _ : state)
		{
			for (int32 index = 0; index < Count; ++index)
			{
				bytes.Reset();
				FSaveWriter archive(bytes);
				machine->Serialize(archive);
				total += bytes.Num();
			}
		}
		state.SetBytesProcessed(total);
	}

	void Read(benchmark::State& state)
	{
		UMachine* const machine = MakeMachine();
		TArray<uint8> bytes;
		FSaveWriter writer(bytes);
		machine->Serialize(writer);
		for (auto _ : state)
		{
			for (int32 index = 0; index < Count; ++index)
			{
				FSaveReader archive(bytes);
				machine->Serialize(archive);
			}
		}
		state.SetBytesProcessed(int64(state.iterations()) * Count * bytes.Num());
	}
}

BENCHMARK(ByHand)->Unit(benchmark::kMillisecond);
BENCHMARK(Write)->Unit(benchmark::kMillisecond);
BENCHMARK(Read)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();

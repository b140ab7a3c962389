// Changing one sign among many others. The time must not depend on how many signs there are.

#include "BenchGame.h"
#include "Decor/Signs/QPBuildablePixelSign.h"
#include "Decor/Signs/QPBuildableWidgetSign.h"
#include "Decor/Signs/QPSignSubsystem.h"
#include "Math/RandomStream.h"
#include "SampleContent.h"
#include "TestWorld.h"

#include <string>

namespace
{
	/** World of a player with a screen, because a server does not draw signs. */
	class FSignWorld : public FTestWorld
	{
	public:
		FSignWorld() : FTestWorld({.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()}) {}

		template <typename T>
		T* Place(const TCHAR* name, int32 index)
		{
			const FTransform place(FVector(400 * (index % 100), 400 * (index / 100), 200));
			T* const sign = (*this)->SpawnActorDeferred<T>(LoadSample<T>(TEXT("Signs"), name), place);
			sign->FinishSpawning(place);
			return sign;
		}
		TArray<AQPBuildableWidgetSign*> PlaceBoards(int32 count)
		{
			TArray<AQPBuildableWidgetSign*> signs;
			for (int32 index = 0; index < count; ++index)
			{
				signs.Add(Place<AQPBuildableWidgetSign>(TEXT("Build_SmallSign"), index));
			}
			Step(0.1f, 10);
			return signs;
		}
	};

	void Write(AQPBuildableWidgetSign& sign, const FString& title)
	{
		FPrefabSignData data;
		sign.GetSignPrefabData(data);
		data.TextElementData.Add(TEXT("Title"), title);
		sign.SetPrefabSignData(data);
	}

	void RemovePixelSign(benchmark::State& state)
	{
		FSignWorld world;
		const int32 count = int32(state.range(0));
		TArray<AQPBuildablePixelSign*> signs;
		for (int32 index = 0; index < count; ++index)
		{
			signs.Add(world.Place<AQPBuildablePixelSign>(TEXT("Build_PixelSign"), index));
		}
		FRandomStream random(1);
		for (auto _ : state)
		{
			const int32 index = random.RandHelper(count);
			signs[index]->Destroy();
			state.PauseTiming();
			world.Step(0.01f);
			signs[index] = world.Place<AQPBuildablePixelSign>(TEXT("Build_PixelSign"), index);
			state.ResumeTiming();
		}
	}

	/** Half of the signs show one text, half another, so each change uses a picture that exists already. */
	void GiveKnownLook(benchmark::State& state)
	{
		FSignWorld world;
		const TArray<AQPBuildableWidgetSign*> signs = world.PlaceBoards(int32(state.range(0)));
		const FString titles[] = {TEXT("North"), TEXT("South")};
		TArray<int32> looks;
		for (int32 index = 0; index < signs.Num(); ++index)
		{
			looks.Add(index % 2);
			Write(*signs[index], titles[index % 2]);
		}
		world.Step(0.1f, 10);
		FRandomStream random(1);
		for (auto _ : state)
		{
			const int32 index = random.RandHelper(signs.Num());
			looks[index] = 1 - looks[index];
			Write(*signs[index], titles[looks[index]]);
		}
		if (AQPSignSubsystem::Get(world)->GetNumPresets() != 2)
		{
			state.SkipWithError("the signs do not share their pictures");
		}
	}

	/** Longest frame that one message of the server can cause on a client: all its signs have new texts of maximum length. */
	void ReadLongestTexts(benchmark::State& state)
	{
		constexpr int32 InOneAnswer = 10;
		FSignWorld world;
		const TArray<AQPBuildableWidgetSign*> signs = world.PlaceBoards(InOneAnswer);
		int32 number = 0;
		double slowest = 0;
		for (auto _ : state)
		{
			const auto start = std::chrono::steady_clock::now();
			for (AQPBuildableWidgetSign* const sign : signs)
			{
				Write(*sign,
					FString(std::u16string(FPrefabSignData::MaxTextLength - 10, u'x').c_str()) + FString::FromInt(++number));
			}
			world.Step(0.01f);
			const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
			slowest = FMath::Max(slowest, time.count());
		}
		state.counters["slowest_ms"] = slowest;
	}

	BENCHMARK(RemovePixelSign)->Arg(10)->Arg(1000)->Unit(benchmark::kMicrosecond);
	BENCHMARK(GiveKnownLook)->Arg(100)->Arg(10000)->Unit(benchmark::kMicrosecond);
	BENCHMARK(ReadLongestTexts)->Unit(benchmark::kMillisecond);
}

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}

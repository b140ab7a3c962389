// Creating names from text that is known already, as when saves and messages are read, often on several threads. Compared with strings
// in a standard map behind a mutex.

#include "Containers/String.h"
#include "UObject/NameTypes.h"

#include <benchmark/benchmark.h>
#include <mutex>
#include <string>
#include <unordered_set>

namespace
{
	const TArray<FString>& GetTexts()
	{
		static const TArray<FString> texts = []
		{
			TArray<FString> made;
			for (int32 index = 0; index < 20000; ++index)
			{
				made.Add(FString::Printf(TEXT("Build_ConveyorBeltMk%d_C"), index));
			}
			return made;
		}();
		return texts;
	}

	/** Each thread visits the texts in another order. */
	template <typename Make>
	void MakeNames(benchmark::State& state, const Make& make)
	{
		const TArray<FString>& texts = GetTexts();
		uint32 index = state.thread_index() * 7919;
		for (const FString& text : texts)
		{
			make(text);
		}
		for (auto _ : state)
		{
			index = (index + 4001) % texts.Num();
			benchmark::DoNotOptimize(make(texts[index]));
		}
	}

	void InternedInStandardSet(benchmark::State& state)
	{
		static std::mutex lock;
		static std::unordered_set<std::u16string> known;
		MakeNames(state,
			[](const FString& text)
			{
				const std::lock_guard guard(lock);
				return &*known.emplace(*text, text.Len()).first;
			});
	}

	void Name(benchmark::State& state)
	{
		MakeNames(state, [](const FString& text) { return FName(*text); });
	}

	void NamePrinted(benchmark::State& state)
	{
		MakeNames(state, [](const FString& text) { return FName(*text, FNAME_Find).ToString(); });
	}
}

BENCHMARK(InternedInStandardSet)->ThreadRange(1, 8);
BENCHMARK(Name)->ThreadRange(1, 8);
BENCHMARK(NamePrinted);
BENCHMARK_MAIN();

#include "Mangle.h"

#include "Containers/ArrayView.h"
#include "Containers/StringView.h"
#include "Math/RandomStream.h"

#include <atomic>
#include <csignal>
#include <cstdlib>
#include <gtest/gtest.h>
#include <iterator>
#include <unistd.h>

#if defined(__has_feature)
	#if __has_feature(address_sanitizer) || __has_feature(thread_sanitizer)
		#include <sanitizer/allocator_interface.h>
		#include <sanitizer/common_interface_defs.h>
		#define WITH_SANITIZER 1
	#endif
#endif

namespace
{
	constexpr int32 NumRounds = 3000;
	constexpr uint32 MaxSeconds = 20;
	constexpr uint64 MaxBytes = 64 << 20;

	/** Values that damaged fields often have: limits of the integer types, and counts that seem possible. */
	constexpr int64 ExtremeNumbers[] = {0, 1, -1, 127, 128, 255, 256, 32767, 32768, 65535, 100000, 0x200000, INT32_MAX, INT32_MIN,
		UINT32_MAX, INT64_MAX, INT64_MIN};
	constexpr const TCHAR* ExtremeTexts[] = {TEXT("-1"), TEXT("2147483648"), TEXT("99999999999999999999"), TEXT("1e999"),
		TEXT("nan"), TEXT("0x"), TEXT("\""), TEXT("\\"), TEXT("{"), TEXT("("), TEXT("%s%n"), TEXT("\n"), TEXT("../"),
		TEXT("\uFFFF")};

	template <typename Unit>
	class TMangler
	{
	public:
		explicit TMangler(int32 seed) : Random(seed) {}

		TArray<Unit> Mangle(TArray<Unit> data)
		{
			for (int32 changes = Random.RandRange(1, 4); changes > 0; --changes)
			{
				const int32 start = Random.RandRange(0, data.Num());
				const int32 count = Random.RandRange(0, FMath::Min(data.Num() - start, Random.RandRange(1, 40)));
				const TArray<Unit> piece(data.GetData() + start, count);
				switch (Random.RandRange(0, 6))
				{
				case 0: // Flip a bit.
					if (count > 0)
					{
						data[start] ^= Unit(1 << Random.RandRange(0, int32(sizeof(Unit)) * 8 - 1));
					}
					break;
				case 1: // Lose a piece.
					data.RemoveAt(start, count);
					break;
				case 2: // Lose the end.
					data.SetNum(start);
					break;
				case 3: // Repeat a piece, sometimes 200 times.
					for (int32 times = Random.RandRange(0, 9) ? 1 : 200; times > 0; --times)
					{
						data.Insert(piece, start);
					}
					break;
				case 4: // Move a piece elsewhere.
					data.RemoveAt(start, count);
					data.Insert(piece, Random.RandRange(0, data.Num()));
					break;
				default:
					PutExtreme(data, start);
				}
			}
			return data;
		}

	private:
		void PutExtreme(TArray<uint8>& data, int32 start)
		{
			const int64 number = ExtremeNumbers[Random.RandRange(0, int32(std::size(ExtremeNumbers)) - 1)];
			const int32 size = FMath::Min(1 << Random.RandRange(0, 3), data.Num() - start);
			FMemory::Memcpy(data.GetData() + start, &number, size);
		}
		void PutExtreme(TArray<TCHAR>& data, int32 start)
		{
			const FStringView text = ExtremeTexts[Random.RandRange(0, int32(std::size(ExtremeTexts)) - 1)];
			data.Insert(text.GetData(), text.Len(), start);
		}

		FRandomStream Random;
	};

	// Input that is being read. Converted to text only after a failure, because there are thousands of inputs and some are long.
	TConstArrayView<uint8> CurrentBytes;
	FStringView CurrentText;
	std::atomic<uint64> BytesAllocated;

	void SetInput(const TArray<uint8>& data)
	{
		CurrentBytes = data;
	}
	void SetInput(const FString& text)
	{
		CurrentText = text;
	}

	/** Passes a description of the input to `put`. Safe in a signal handler if `put` is. */
	void TellInput(void (*put)(char))
	{
		const auto putNumber = [put](uint32 number, int32 numDigits)
		{
			while (numDigits > 0)
			{
				put("0123456789abcdef"[number >> --numDigits * 4 & 15]);
			}
		};
		for (const char letter : CurrentBytes.IsEmpty() ? "text: " : "bytes:")
		{
			letter ? put(letter) : void();
		}
		for (const uint8 byte : CurrentBytes)
		{
			put(' ');
			putNumber(byte, 2);
		}
		for (const TCHAR letter : CurrentText)
		{
			if (letter >= ' ' && letter <= '~')
			{
				put(char(letter));
				continue;
			}
			put('\\');
			put('u');
			putNumber(letter, 4);
		}
	}
	std::string DescribeInput()
	{
		static std::string text;
		text.clear();
		TellInput([](char letter) { text += letter; });
		return text;
	}

	void ShowInput()
	{
		constexpr char message[] = "\nwhile reading mangled ";
		(void)!write(STDERR_FILENO, message, sizeof(message) - 1);
		TellInput([](char letter) { (void)!write(STDERR_FILENO, &letter, 1); });
		(void)!write(STDERR_FILENO, "\n", 1);
	}

	/** Reports the input when a reader hangs or crashes, and counts the memory that the reader allocates. */
	class FWatch
	{
	public:
		FWatch()
		{
			std::signal(SIGALRM,
				[](int)
				{
					constexpr char message[] = "\nthe reader hangs";
					(void)!write(STDERR_FILENO, message, sizeof(message) - 1);
					ShowInput();
					_exit(1);
				});
#ifdef WITH_SANITIZER
			__sanitizer_set_death_callback(ShowInput);
			static const int installed = __sanitizer_install_malloc_and_free_hooks(
				[](const volatile void*, size_t size) { BytesAllocated += size; }, [](const volatile void*) {});
			(void)installed;
#endif
		}
		~FWatch()
		{
			alarm(0);
#ifdef WITH_SANITIZER
			__sanitizer_set_death_callback(nullptr);
#endif
		}
	};

	template <typename Data, typename Read, typename Mangle>
	void ReadRounds(const Data& sample, const Read& read, const Mangle& mangle)
	{
		const FWatch watch;
		for (int32 round = 0; round <= NumRounds && !testing::Test::HasFailure(); ++round)
		{
			// The first round reads the unchanged sample. If that fails, the test itself is wrong.
			const Data input = round ? mangle() : sample;
			SetInput(input);
			BytesAllocated = 0;
			alarm(MaxSeconds);
			try
			{
				read(input);
			}
			catch (const std::exception& error)
			{
				ADD_FAILURE() << error.what() << "\nwhile reading mangled " << DescribeInput();
			}
			EXPECT_LT(BytesAllocated, MaxBytes) << "bytes of memory were claimed for mangled " << DescribeInput();
		}
		CurrentBytes = {};
		CurrentText = {};
	}
}

int32 GetMangleSeed()
{
	const char* const seed = std::getenv("MANGLE_SEED");
	return seed ? std::atoi(seed) : 0;
}

void ReadMangled(const TArray<uint8>& sample, TFunctionRef<void(const TArray<uint8>&)> read)
{
	TMangler<uint8> mangler(sample.Num() + GetMangleSeed());
	ReadRounds(sample, read, [&] { return mangler.Mangle(sample); });
}

void ReadMangled(const FString& sample, TFunctionRef<void(const FString&)> read)
{
	const TArray<TCHAR> characters(*sample, sample.Len());
	TMangler<TCHAR> mangler(sample.Len() + GetMangleSeed());
	ReadRounds(sample, read,
		[&]
		{
			const TArray<TCHAR> mangled = mangler.Mangle(characters);
			return FString(FStringView(mangled.GetData(), mangled.Num()));
		});
}

#include "Mangle.h"

#include "Containers/StringConv.h"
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

	/** What a bad field looks like: the ends of each number type, and counts that seem possible. */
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
				case 3: // Repeat a piece, now and then often.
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

	// What is being read, for the message when the program dies over it.
	std::string CurrentInput;
	std::atomic<uint64> BytesAllocated;

	std::string Describe(const TArray<uint8>& data)
	{
		// Before each round, and samples may be long.
		constexpr char digits[] = "0123456789abcdef";
		std::string text = "bytes:";
		const size_t start = text.size();
		text.resize(start + size_t(data.Num()) * 3, ' ');
		char* out = text.data() + start;
		for (const uint8 byte : data)
		{
			out[1] = digits[byte >> 4];
			out[2] = digits[byte & 15];
			out += 3;
		}
		return text;
	}
	std::string Describe(const FString& text)
	{
		return std::string("text: ") + TCHAR_TO_UTF8(text.ReplaceCharWithEscapedChar());
	}

	void ShowInput()
	{
		// Only what is safe in a signal handler.
		constexpr char message[] = "\nwhile reading mangled ";
		(void)!write(STDERR_FILENO, message, sizeof(message) - 1);
		(void)!write(STDERR_FILENO, CurrentInput.data(), CurrentInput.size());
		(void)!write(STDERR_FILENO, "\n", 1);
	}

	/** Watches the process while readers work on mangled data. */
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
			// The sample itself goes first: what fails on that is a faulty test.
			const Data input = round ? mangle() : sample;
			CurrentInput = Describe(input);
			BytesAllocated = 0;
			alarm(MaxSeconds);
			try
			{
				read(input);
			}
			catch (const std::exception& error)
			{
				ADD_FAILURE() << error.what() << "\nwhile reading mangled " << CurrentInput;
			}
			EXPECT_LT(BytesAllocated, MaxBytes) << "bytes of memory were claimed for mangled " << CurrentInput;
		}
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

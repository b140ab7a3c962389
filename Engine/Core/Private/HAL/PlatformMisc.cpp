#include "HAL/PlatformMisc.h"

#include "Containers/StringConv.h"
#include "HAL/PlatformApplicationMisc.h"
#include "HAL/PlatformProcess.h"
#include "Misc/App.h"
#include "Misc/FileHelper.h"
#include "Misc/LoginKey.h"
#include "Misc/ScopeLock.h"
#include "Misc/SecureHash.h"

#include <cpuid.h>
#include <sched.h>
#include <sys/statvfs.h>

/**
 * Returns the name that this computer had when the program first ran. Renaming the computer thus does not change the login id.
 *
 * The login id needs the name, because computers installed from the same disk image share their machine id.
 */
static FString GetFirstName(const FString& machine)
{
	const FString present = FPlatformProcess::ComputerName();
	if (machine.IsEmpty())
	{
		return present;
	}
	// The key is derived from the machine id, because several computers may use the same home folder or copies of it.
	const TCHAR* const store = TEXT("Identity");
	const TCHAR* const section = TEXT("FirstComputerName");
	const FString key = FMD5::HashAnsiString(*machine);
	FString first;
	if (!FPlatformMisc::GetStoredValue(store, section, key, first))
	{
		FPlatformMisc::SetStoredValue(store, section, key, present);
		return present;
	}
	return first;
}

FString FPlatformMisc::GetLoginSecret()
{
	FString& secret = FProcessFacts::Get().LoginSecret;
	if (secret.IsEmpty())
	{
		// The machine id makes the secret hard to guess on other computers. All users of this computer can read it.
		FString machine;
		FFileHelper::LoadFileToString(machine, TEXT("/etc/machine-id"));
		secret = machine / GetFirstName(machine) / FPlatformProcess::UserName();
	}
	return secret;
}

FString FPlatformMisc::GetLoginId()
{
	return FLoginKey::GetPublicKey();
}

FString FPlatformMisc::GetFormerLoginId()
{
	return FMD5::HashAnsiString(*GetLoginSecret());
}

FString FPlatformMisc::GetMacAddressString()
{
	return FProcessFacts::Get().MacAddress;
}

FString FPlatformMisc::GetCPUBrand()
{
	return FProcessFacts::Get().ProcessorBrand;
}

FString FPlatformMisc::GetPrimaryGPUBrand()
{
	return FProcessFacts::Get().GraphicsBrand;
}

bool FPlatformMisc::GetDiskTotalAndFreeSpace(const FString& path, uint64& outTotal, uint64& outFree)
{
	struct statvfs disk;
	const bool isThere = statvfs(TCHAR_TO_UTF8(*path), &disk) == 0;
	outTotal = isThere ? uint64(disk.f_blocks) * disk.f_frsize : 0;
	outFree = isThere ? FProcessFacts::Get().FreeDiskSpace.Get(uint64(disk.f_bavail) * disk.f_frsize) : 0;
	return isThere;
}

int32 FPlatformMisc::NumberOfCores()
{
	cpu_set_t cores;
	return sched_getaffinity(0, sizeof(cores), &cores) == 0 ? CPU_COUNT(&cores) : 1;
}

int32 FPlatformMisc::GetProcessorLevel()
{
	static const int32 level = []
	{
		// These features have no name that all compilers know.
		unsigned eax, ebx, ecx, edx;
		const bool hasF16cAndRdrand = __get_cpuid(1, &eax, &ebx, &ecx, &edx) && (ecx & bit_F16C) && (ecx & bit_RDRND);
		const bool hasErAndPf = __get_cpuid_count(7, 0, &eax, &ebx, &ecx, &edx) && (ebx & bit_AVX512ER) && (ebx & bit_AVX512PF);
		// __builtin_cpu_supports also checks that the operating system saves the AVX registers when it switches between threads.
		const bool hasAvx2 = __builtin_cpu_supports("avx2");
		const bool hasAvx512 = hasAvx2 && __builtin_cpu_supports("avx512f") && __builtin_cpu_supports("avx512cd");
		if (hasAvx512 && __builtin_cpu_supports("avx512bw") && __builtin_cpu_supports("avx512dq") &&
			__builtin_cpu_supports("avx512vl"))
		{
			return 5;
		}
		if (hasAvx512 && hasErAndPf)
		{
			return 4;
		}
		if (hasAvx2 && hasF16cAndRdrand)
		{
			return 3;
		}
		return __builtin_cpu_supports("avx") ? 2 : __builtin_cpu_supports("sse4.1") ? 1 : 0;
	}();
	return level;
}

namespace
{
	struct FClipboard
	{
		FCriticalSection Section;
		FString Text;

		static FClipboard& Get()
		{
			static FClipboard clipboard;
			return clipboard;
		}
	};
}

void FPlatformApplicationMisc::ClipboardCopy(const TCHAR* text)
{
	FClipboard& clipboard = FClipboard::Get();
	FScopeLock lock(&clipboard.Section);
	clipboard.Text = text;
}

void FPlatformApplicationMisc::ClipboardPaste(FString& outText)
{
	FClipboard& clipboard = FClipboard::Get();
	FScopeLock lock(&clipboard.Section);
	outText = clipboard.Text;
}

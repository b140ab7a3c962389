#pragma once

#include "CoreTypes.h"

class FString;

/** Facts about this computer, and values that are stored for the user between runs. */
struct FPlatformMisc
{
	/** Reads a value of this user that SetStoredValue wrote in this or an earlier run. Returns false if there is none. */
	ENGINE_API static bool GetStoredValue(
		const FString& storeId, const FString& sectionName, const FString& keyName, FString& outValue);
	/** Stores a value that only this user can read. Returns false if it could not be written. */
	ENGINE_API static bool SetStoredValue(
		const FString& storeId, const FString& sectionName, const FString& keyName, const FString& value);

	ENGINE_API static FString GetLoginId();
	/** Twelve hexadecimal digits. */
	ENGINE_API static FString GetMacAddressString();
	ENGINE_API static FString GetCPUBrand();
	ENGINE_API static FString GetPrimaryGPUBrand();

	/** Returns the size of the disk that holds `path` and its free space, in bytes. Returns false if there is no such folder. */
	ENGINE_API static bool GetDiskTotalAndFreeSpace(const FString& path, uint64& outTotal, uint64& outFree);

	ENGINE_API static int32 NumberOfCores();
	/**
	 * Returns the instruction sets that batch kernels may use: 5 AVX2 with AVX-512 F, CD, BW, DQ and VL; 4 AVX2 with AVX-512 F,
	 * CD, ER and PF; 3 AVX2, F16C and RDRAND; 2 AVX; 1 SSE4.1; 0 less.
	 */
	ENGINE_API static int32 GetProcessorLevel();
};

#pragma once

#include "CoreTypes.h"

class FString;

/** What the machine is, and the few values it keeps for its user between runs. */
struct FPlatformMisc
{
	/** A value of this user that SetStoredValue wrote, in this run or an earlier one. False when there is none. */
	ENGINE_API static bool GetStoredValue(
		const FString& storeId, const FString& sectionName, const FString& keyName, FString& outValue);
	/** False when the value could not be written. Only this user can read it. */
	ENGINE_API static bool SetStoredValue(
		const FString& storeId, const FString& sectionName, const FString& keyName, const FString& value);

	ENGINE_API static FString GetLoginId();
	/** Twelve hexadecimal digits. */
	ENGINE_API static FString GetMacAddressString();
	ENGINE_API static FString GetCPUBrand();
	ENGINE_API static FString GetPrimaryGPUBrand();

	/** In bytes, of the disk that holds a folder. False when there is no such folder. */
	ENGINE_API static bool GetDiskTotalAndFreeSpace(const FString& path, uint64& outTotal, uint64& outFree);

	ENGINE_API static int32 NumberOfCores();
	/**
	 * What batch kernels may use: 5 AVX2 with AVX-512 F, CD, BW, DQ and VL; 4 AVX2 with AVX-512 F, CD, ER and PF; 3 AVX2, F16C
	 * and RDRAND; 2 AVX; 1 SSE4.1; 0 less.
	 */
	ENGINE_API static int32 GetProcessorLevel();
};

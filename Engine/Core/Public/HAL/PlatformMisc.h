#pragma once

#include "CoreTypes.h"

class FString;

/** Facts about this computer, and values that are stored for the user between runs. */
struct FPlatformMisc
{
	/** Reads a value that SetStoredValue has written for this user, in this run or an earlier one. Returns false if there is none. */
	ENGINE_API static bool GetStoredValue(
		const FString& storeId, const FString& sectionName, const FString& keyName, FString& outValue);
	/** Stores a value that only this user can read. Returns false if it could not be written. */
	ENGINE_API static bool SetStoredValue(
		const FString& storeId, const FString& sectionName, const FString& keyName, const FString& value);

	/** Returns the ID by which servers recognize this computer and its user. It is a public key, see Misc/LoginKey.h. */
	ENGINE_API static FString GetLoginId();
	/** Returns the ID that earlier versions used. Servers from that time may know it, so it proves nothing to other servers. */
	ENGINE_API static FString GetFormerLoginId();
	/** Returns a text that identifies this computer and its user. Must not be sent to other computers. */
	static FString GetLoginSecret();
	/** Returns twelve hexadecimal digits. */
	ENGINE_API static FString GetMacAddressString();
	ENGINE_API static FString GetCPUBrand();
	ENGINE_API static FString GetPrimaryGPUBrand();

	/** In bytes. Returns false if the folder `path` does not exist. */
	ENGINE_API static bool GetDiskTotalAndFreeSpace(const FString& path, uint64& outTotal, uint64& outFree);

	ENGINE_API static int32 NumberOfCores();
	/**
	 * Returns the level of the processor's instruction sets:
	 * - 0: less than SSE4.1
	 * - 1: SSE4.1
	 * - 2: AVX
	 * - 3: AVX2, F16C and RDRAND
	 * - 4: AVX2 and AVX-512 F, CD, ER and PF
	 * - 5: AVX2 and AVX-512 F, CD, BW, DQ and VL
	 */
	ENGINE_API static int32 GetProcessorLevel();
};

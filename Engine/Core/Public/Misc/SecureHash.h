#pragma once

#include "Containers/String.h"

/** Computes an MD5 digest of bytes that come in pieces. It guards against accidents, not against attackers. */
class ENGINE_API FMD5
{
public:
	FMD5();
	FMD5(const FMD5&) = delete;
	FMD5& operator=(const FMD5&) = delete;
	~FMD5();

	void Update(const uint8* bytes, uint64 length);
	/** Ends the computation. */
	void Final(uint8* digest);

	/** The digest as 32 lower-case digits. */
	static FString HashBytes(const uint8* bytes, uint64 length);
	/** Of the characters taken as single bytes. */
	static FString HashAnsiString(const TCHAR* text);

private:
	struct FContext;
	FContext* Context;
};

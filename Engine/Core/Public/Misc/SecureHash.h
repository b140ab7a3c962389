#pragma once

#include "Containers/String.h"

struct evp_md_ctx_st;

/** Computes the MD5 digest of data that is passed in pieces. A digest detects accidental damage, but not manipulation. */
class ENGINE_API FMD5
{
public:
	FMD5();
	FMD5(const FMD5&) = delete;
	FMD5& operator=(const FMD5&) = delete;
	~FMD5();

	void Update(const uint8* bytes, uint64 length);
	/** Ends the computation and writes 16 bytes. */
	void Final(uint8* digest);

	/** Returns the digest of the bytes as 32 lowercase hexadecimal digits. */
	static FString HashBytes(const uint8* bytes, uint64 length);
	/** Converts the text to UTF-8, and returns the digest of the resulting bytes. */
	static FString HashAnsiString(const TCHAR* text);

private:
	evp_md_ctx_st* Context;
};

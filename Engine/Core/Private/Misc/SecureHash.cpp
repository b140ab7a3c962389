#include "Misc/SecureHash.h"

#include "Containers/StringConv.h"
#include "Misc/HexNumber.h"

#include <openssl/evp.h>

FMD5::FMD5() : Context(EVP_MD_CTX_new())
{
	verify(EVP_DigestInit_ex(Context, EVP_md5(), nullptr) == 1);
}

FMD5::~FMD5()
{
	EVP_MD_CTX_free(Context);
}

void FMD5::Update(const uint8* bytes, uint64 length)
{
	verify(EVP_DigestUpdate(Context, bytes, length) == 1);
}

void FMD5::Final(uint8* digest)
{
	verify(EVP_DigestFinal_ex(Context, digest, nullptr) == 1);
}

FString FMD5::HashBytes(const uint8* bytes, uint64 length)
{
	uint8 digest[16];
	FMD5 md5;
	md5.Update(bytes, length);
	md5.Final(digest);
	return BytesToHexLower(digest, sizeof(digest));
}

FString FMD5::HashAnsiString(const TCHAR* text)
{
	const FTCHARToUTF8 bytes(text);
	return HashBytes(reinterpret_cast<const uint8*>(bytes.Get()), bytes.Length());
}

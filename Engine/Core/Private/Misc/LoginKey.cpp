#include "Misc/LoginKey.h"

#include "Containers/StringConv.h"
#include "HAL/PlatformMisc.h"
#include "Misc/HexNumber.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>

static constexpr int32 KeyBytes = 32;
static constexpr int32 SignatureBytes = 64;

static TArray<uint8> Hash(const FString& secret, const FString& text)
{
	const FTCHARToUTF8 key(*secret);
	const FTCHARToUTF8 message(*text);
	TArray<uint8> hash;
	hash.SetNumZeroed(KeyBytes);
	HMAC(EVP_sha256(), key.Get(), key.Length(), reinterpret_cast<const uint8*>(message.Get()), size_t(message.Length()),
		hash.GetData(), nullptr);
	return hash;
}

/** Returns the private key of this computer and its user. The caller has to free it. */
static EVP_PKEY* MakeKey()
{
	const TArray<uint8> seed = Hash(FPlatformMisc::GetLoginSecret(), TEXT("Login key"));
	EVP_PKEY* const key = EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, seed.GetData(), KeyBytes);
	checkf(key, TEXT("A login key could not be created."));
	return key;
}

FString FLoginKey::GetPublicKey()
{
	EVP_PKEY* const key = MakeKey();
	uint8 bytes[KeyBytes];
	size_t size = KeyBytes;
	verify(EVP_PKEY_get_raw_public_key(key, bytes, &size) == 1);
	EVP_PKEY_free(key);
	return BytesToHexLower(bytes, KeyBytes);
}

TArray<uint8> FLoginKey::Sign(TConstArrayView<uint8> text)
{
	EVP_PKEY* const key = MakeKey();
	EVP_MD_CTX* const context = EVP_MD_CTX_new();
	TArray<uint8> signature;
	signature.SetNumZeroed(SignatureBytes);
	size_t size = SignatureBytes;
	verify(EVP_DigestSignInit(context, nullptr, nullptr, nullptr, key) == 1 &&
		   EVP_DigestSign(context, signature.GetData(), &size, text.GetData(), size_t(text.Num())) == 1);
	EVP_MD_CTX_free(context);
	EVP_PKEY_free(key);
	return signature;
}

bool FLoginKey::IsSigned(TConstArrayView<uint8> text, TConstArrayView<uint8> signature, const FString& publicKey)
{
	// HexToBytes ignores everything after the last digit. A client could add URL options there.
	const TArray<uint8> bytes = publicKey.Len() == 2 * KeyBytes ? HexToBytes(publicKey) : TArray<uint8>();
	EVP_PKEY* const key = EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, bytes.GetData(), size_t(bytes.Num()));
	EVP_MD_CTX* const context = EVP_MD_CTX_new();
	const bool isSigned =
		key && EVP_DigestVerifyInit(context, nullptr, nullptr, nullptr, key) == 1 &&
		EVP_DigestVerify(context, signature.GetData(), size_t(signature.Num()), text.GetData(), size_t(text.Num())) == 1;
	EVP_MD_CTX_free(context);
	EVP_PKEY_free(key);
	return isSigned;
}

FString FLoginKey::Vouch(const FString& secret, const FString& publicKey)
{
	const TArray<uint8> hash = Hash(secret, publicKey);
	return BytesToHexLower(hash.GetData(), hash.Num());
}

bool FLoginKey::IsVouchedFor(const FString& secret, const FString& publicKey, const FString& text)
{
	const bool isSecret = !secret.IsEmpty() && secret.Len() != 2 * KeyBytes;
	return isSecret && !publicKey.IsEmpty() && !text.IsEmpty() && text == Vouch(secret, publicKey);
}

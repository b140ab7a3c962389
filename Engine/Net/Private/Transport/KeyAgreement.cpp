#include "KeyAgreement.h"

#include <openssl/evp.h>

FKeyAgreement::FKeyAgreement() : Own(EVP_PKEY_Q_keygen(nullptr, nullptr, "X25519"))
{
	checkf(Own, TEXT("There are no keys without random numbers."));
}

FKeyAgreement::~FKeyAgreement()
{
	EVP_PKEY_free(Own);
}

TArray<uint8> FKeyAgreement::GetPublicKey() const
{
	TArray<uint8> bytes;
	bytes.SetNumZeroed(KeyBytes);
	size_t size = KeyBytes;
	verify(EVP_PKEY_get_raw_public_key(Own, bytes.GetData(), &size) == 1);
	return bytes;
}

TArray<uint8> FKeyAgreement::Agree(TConstArrayView<uint8> otherPublicKey) const
{
	TArray<uint8> common;
	EVP_PKEY* const other =
		EVP_PKEY_new_raw_public_key(EVP_PKEY_X25519, nullptr, otherPublicKey.GetData(), size_t(otherPublicKey.Num()));
	EVP_PKEY_CTX* const context = other ? EVP_PKEY_CTX_new(Own, nullptr) : nullptr;
	common.SetNumZeroed(KeyBytes);
	size_t size = KeyBytes;
	// Fails for the few public keys with which everybody could guess the common key.
	const bool isDone = context && EVP_PKEY_derive_init(context) == 1 && EVP_PKEY_derive_set_peer(context, other) == 1 &&
						EVP_PKEY_derive(context, common.GetData(), &size) == 1;
	EVP_PKEY_CTX_free(context);
	EVP_PKEY_free(other);
	return isDone ? common : TArray<uint8>();
}

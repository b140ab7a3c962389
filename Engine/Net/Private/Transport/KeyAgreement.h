#pragma once

#include "Containers/Array.h"
#include "Containers/ArrayView.h"

struct evp_pkey_st;

/**
 * One side of a key agreement (X25519). Each side sends its public key, and computes the same common key from the other's public key. Who
 * reads both public keys cannot compute the common key.
 */
class ENGINE_API FKeyAgreement
{
public:
	static constexpr int32 KeyBytes = 32;

	FKeyAgreement();
	~FKeyAgreement();
	FKeyAgreement(const FKeyAgreement&) = delete;

	TArray<uint8> GetPublicKey() const;
	/** Returns the common key. Empty if the other side's public key is invalid. */
	TArray<uint8> Agree(TConstArrayView<uint8> otherPublicKey) const;

private:
	evp_pkey_st* const Own;
};

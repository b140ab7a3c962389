#pragma once

#include "Online/CoreOnline.h"
#include "UObject/StructTraits.h"
#include "QPClientIdentity.generated.h"

struct FUniqueNetIdRepl;

/** Identity of a player. The player's computer has proven its OfflineId, but only claims the accounts. */
USTRUCT()
struct VARNHOLT_API FClientIdentityInfo
{
	GENERATED_BODY()

	bool IsEmpty() const { return OfflineId.IsEmpty() && AccountIds.IsEmpty(); }
	bool Serialize(FArchive& archive);

	/** ID of the player's computer and operating system account (FPlatformMisc::GetLoginId). A secret in saves of earlier versions. */
	UPROPERTY(SaveGame)
	FString OfflineId;
	/** One account for each online service. */
	TMap<UE::Online::EOnlineServices, UE::Online::FAccountId> AccountIds;
};

template <>
struct TStructOpsTypeTraits<FClientIdentityInfo> : TStructOpsTypeTraitsBase2<FClientIdentityInfo>
{
	enum
	{
		WithSerializer = true
	};
};

/** Reads or writes an identity as in the URL option "ClientIdentity". Damaged data sets the archive's error. */
VARNHOLT_API FArchive& operator<<(FArchive& archive, FClientIdentityInfo& identity);

struct VARNHOLT_API FQPClientIdentityHelpers
{
	/**
	 * Returns the identity from the URL options. The account of `login` replaces the one in the options. The OfflineId of a remote player is
	 * empty if the player's computer has not proven it.
	 */
	static FClientIdentityInfo Read(const FString& options, const FUniqueNetIdRepl& login);
	/**
	 * Earlier versions stored a secret as OfflineId. Replaces it by that of `who` if this player knows the secret. Returns true if `known` has
	 * changed.
	 * @param formerLogin   the URL option "FormerLogin", which proves the knowledge
	 */
	static bool Renew(FClientIdentityInfo& known, const FClientIdentityInfo& who, const FString& formerLogin);
	/**
	 * Returns true if both identities belong to the same player on the same computer. Anybody can claim a name or an account, but only this
	 * computer can prove its OfflineId.
	 */
	static bool IsSamePlayer(const FClientIdentityInfo& a, const FClientIdentityInfo& b);
	/** Returns how well two identities match, from 0 for different people to 1 for the same person. */
	static float CalcMatchScore(const FClientIdentityInfo& a, const FClientIdentityInfo& b);
	/** Returns the values of `a` that contradict `b`: a different OfflineId, and different accounts of the same service. */
	static FClientIdentityInfo Subtract(const FClientIdentityInfo& a, const FClientIdentityInfo& b);
	/** Returns an identity with the values of both. Where they differ, uses the value of `a`. */
	static FClientIdentityInfo Merge(const FClientIdentityInfo& a, const FClientIdentityInfo& b);
};

#pragma once

#include "Online/CoreOnline.h"
#include "UObject/StructTraits.h"
#include "QPClientIdentity.generated.h"

struct FUniqueNetIdRepl;

/** Who a player is, in the player's own words. */
USTRUCT()
struct VARNHOLT_API FClientIdentityInfo
{
	GENERATED_BODY()

	bool IsEmpty() const { return OfflineId.IsEmpty() && AccountIds.IsEmpty(); }
	bool Serialize(FArchive& archive);

	/** Of the machine and its user. Only they and their servers know it. */
	UPROPERTY(SaveGame)
	FString OfflineId;
	/** One for each service. */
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

/** Also what the travel option "ClientIdentity" holds. Damaged data put the archive in error and keep what was read before. */
VARNHOLT_API FArchive& operator<<(FArchive& archive, FClientIdentityInfo& identity);

/** What can be done with identities. Which right follows from one stands in Belongings.h. */
struct VARNHOLT_API FQPClientIdentityHelpers
{
	/** Who comes with these travel options. The account of the login counts more than those that the options claim. */
	static FClientIdentityInfo Read(const FString& options, const FUniqueNetIdRepl& login);
	/** From 0, somebody else, to 1. */
	static float CalcMatchScore(const FClientIdentityInfo& a, const FClientIdentityInfo& b);
	/** What the first one has otherwise than the second. */
	static FClientIdentityInfo Subtract(const FClientIdentityInfo& a, const FClientIdentityInfo& b);
	/** Both; the first one counts where they differ. */
	static FClientIdentityInfo Merge(const FClientIdentityInfo& a, const FClientIdentityInfo& b);
};

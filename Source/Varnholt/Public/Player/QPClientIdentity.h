#pragma once

#include "Online/CoreOnline.h"
#include "UObject/StructTraits.h"
#include "QPClientIdentity.generated.h"

/** Who a player is, in the player's own words: by this a game finds again what somebody left. */
USTRUCT()
struct VARNHOLT_API FClientIdentityInfo
{
	GENERATED_BODY()

	bool IsEmpty() const { return OfflineId.IsEmpty() && AccountIds.IsEmpty(); }
	bool Serialize(FArchive& archive);

	/** Of the machine or its login, for those without an account. */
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

struct VARNHOLT_API FQPClientIdentityHelpers
{
	/** From 0, somebody else, to 1. */
	static float CalcMatchScore(const FClientIdentityInfo& a, const FClientIdentityInfo& b);
	/** What the first one has otherwise than the second. */
	static FClientIdentityInfo Subtract(const FClientIdentityInfo& a, const FClientIdentityInfo& b);
	/** Both; the first one counts where they differ. */
	static FClientIdentityInfo Merge(const FClientIdentityInfo& a, const FClientIdentityInfo& b);
};

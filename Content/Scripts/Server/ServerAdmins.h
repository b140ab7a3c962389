#pragma once

#include "Player/QPClientIdentity.h"

class AQPPlayerState;

/** The administrators of a dedicated server, there or not. They are known again, by account and machine, and stay on the disk. */
class SAMPLESCRIPTS_API FServerAdmins
{
public:
	void Remember(const AQPPlayerState& player);
	/** False when there was none of that name. */
	bool Forget(const FString& playerName);
	bool Include(const FClientIdentityInfo& identity, const FUniqueNetIdRepl& login);

private:
	struct FAdmin
	{
		FString Name;
		FClientIdentityInfo Identity;
	};

	/** Before each look and each change: other servers of this account may have the same. */
	void Load();
	void Save();

	TArray<FAdmin> Admins;
};

#pragma once

#include "Player/QPClientIdentity.h"

class AQPPlayerState;

/** The administrators of a dedicated server, online or not. Recognizes them by account and computer. Stored on disk. */
class SAMPLESCRIPTS_API FServerAdmins
{
public:
	void Remember(const AQPPlayerState& player);
	/** Returns false if no administrator has the name. */
	bool Forget(const FString& playerName);
	/** @param formerLogin   the player's URL option "FormerLogin", by which administrators of earlier versions are recognized */
	bool Include(const FClientIdentityInfo& identity, const FString& formerLogin = FString());

private:
	struct FAdmin
	{
		FString Name;
		FClientIdentityInfo Identity;
	};

	/** Called before each access, because all servers that run under the same account of the operating system share this file. */
	void Load();
	void Save();

	TArray<FAdmin> Admins;
};

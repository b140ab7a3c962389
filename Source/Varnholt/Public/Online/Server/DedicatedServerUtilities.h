#pragma once

#include "Online/CoreOnline.h"
#include "Templates/SubclassOf.h"
#include "UObject/Class.h"
#include "DedicatedServerUtilities.generated.h"

class FProperty;
class UQPGamePhase;
class UQPSchematic;

UENUM()
enum class EServerState : uint8
{
	Offline = 0,
	Idle = 1,
	Loading = 2,
	Playing = 3
};

/** Parameters with which a dedicated server starts a new game. */
USTRUCT()
struct VARNHOLT_API FQPServerNewGameData
{
	GENERATED_BODY()

	UPROPERTY()
	FString SessionName;
	UPROPERTY()
	FString MapName;
	UPROPERTY()
	FString StartingLocation;
	UPROPERTY()
	bool bSkipOnboarding = false;
	/** Options of the game rules, by their ids. */
	UPROPERTY()
	TMap<FString, FString> AdvancedGameSettings;
	UPROPERTY()
	TMap<FString, FString> CustomOptionsOnlyForModding;
};

/** State of the game on a dedicated server, as the server reports it. */
USTRUCT()
struct VARNHOLT_API FServerGameState
{
	GENERATED_BODY()

	UPROPERTY()
	FString ActiveSessionName;
	UPROPERTY()
	int32 NumConnectedPlayers = 0;
	UPROPERTY()
	int32 PlayerLimit = 0;
	UPROPERTY()
	int32 TechTier = 0;
	UPROPERTY()
	TSubclassOf<UQPSchematic> ActiveSchematic;
	UPROPERTY()
	TObjectPtr<UQPGamePhase> GamePhase;
	UPROPERTY()
	bool IsGameRunning = false;
	/** In seconds. */
	UPROPERTY()
	int32 TotalGameDuration = 0;
	UPROPERTY()
	bool IsGamePaused = false;
	/** In frames per second. */
	UPROPERTY()
	float AverageTickRate = 0.f;
	UPROPERTY()
	FString AutoLoadSessionName;
};

namespace DedicatedServerUtilities
{
	/**
	 * Returns a member's name in the server's interface, for example "skipOnboarding" for `bSkipOnboarding`. Removes prefixes such as "In".
	 */
	VARNHOLT_API FString ConvertPropertyNameForServerAPI(const FProperty* property);

	VARNHOLT_API FString AccountIdToString(const UE::Online::FAccountId& accountId);
	/** Returns false if the text is not an account id. */
	VARNHOLT_API bool StringToAccountId(const FString& text, UE::Online::FAccountId& out_accountId);

	/** Returns the bits with which each query to this server begins, as set in the console variable `net.DS.QueryMagicHeader`. */
	VARNHOLT_API void GetServerQueryProtocolMagic(uint32& out_magic, int32& out_numBits);
}

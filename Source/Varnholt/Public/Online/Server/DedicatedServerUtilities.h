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

/** What a server has to know to begin a new game. */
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
	/** The rules of the world, by the ids of their options. */
	UPROPERTY()
	TMap<FString, FString> AdvancedGameSettings;
	UPROPERTY()
	TMap<FString, FString> CustomOptionsOnlyForModding;
};

/** What a server tells of the game that it plays. */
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
	/** Seconds. */
	UPROPERTY()
	int32 TotalGameDuration = 0;
	UPROPERTY()
	bool IsGamePaused = false;
	/** Frames a second. */
	UPROPERTY()
	float AverageTickRate = 0.f;
	UPROPERTY()
	FString AutoLoadSessionName;
};

namespace DedicatedServerUtilities
{
	/** The name that a member has outside: `bSkipOnboarding` is "skipOnboarding". Beginnings like "In" and "Out" go in any case. */
	VARNHOLT_API FString ConvertPropertyNameForServerAPI(const FProperty* property);

	VARNHOLT_API FString AccountIdToString(const UE::Online::FAccountId& accountId);
	/** False for a text that is no account. */
	VARNHOLT_API bool StringToAccountId(const FString& text, UE::Online::FAccountId& out_accountId);

	/** The bits with which questions to this server begin, as the console variable has them. */
	VARNHOLT_API void GetServerQueryProtocolMagic(uint32& out_magic, int32& out_numBits);
}

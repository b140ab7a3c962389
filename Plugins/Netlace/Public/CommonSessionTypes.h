#pragma once

#include "NativeGameplayTags.h"
#include "SessionInformation.h"
#include "UObject/TopLevelAssetPath.h"
#include "CommonSessionTypes.generated.h"

class ULocalUserInfo;
class USessionDefinition;

/** Settings of a session that somebody wants to host, and its first map. */
USTRUCT()
struct NETLACE_API FCommonSessionCreationSettings
{
	GENERATED_BODY()

	bool operator==(const FCommonSessionCreationSettings& other) const;

	FTopLevelAssetPath MapAssetPath;
	/** Options of the travel URL. */
	UPROPERTY()
	TMap<FString, FString> Options;
	UPROPERTY()
	TArray<FCustomOnlineSessionSetting> CustomSettings;
	UPROPERTY()
	TObjectPtr<ULocalUserInfo> UserInfo;
	UPROPERTY()
	TObjectPtr<USessionDefinition> SessionDefinition;
	UPROPERTY()
	FName ProfileName;
	UPROPERTY()
	int32 MaxPlayers = 0;
};

/** Session that somebody wants to join: either one that was found, or an address. */
struct FSessionJoinParams
{
	APlayerController* PlayerController = nullptr;
	USessionInformation* Session = nullptr;
	FString Address;
};

/** Events around a change of sessions. */
struct NETLACE_API FSessionDelegates
{
	/** Called before a user travels. Listeners can add URL options that identify the user to the host. */
	static TMulticastDelegate<void(ULocalUserInfo*, TMap<FString, FString>&)> OnJustAboutToTravel;
};

/** Tags of the gameplay events by which the library reports errors. */
struct NETLACE_API FCommonUserTags
{
	/** "Online.Error", the parent of all other error tags. */
	static const FNativeGameplayTag OnlineError;
	static const FNativeGameplayTag FindSessionFailure;
};

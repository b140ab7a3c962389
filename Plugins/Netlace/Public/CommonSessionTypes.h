#pragma once

#include "NativeGameplayTags.h"
#include "SessionInformation.h"
#include "UObject/TopLevelAssetPath.h"
#include "CommonSessionTypes.generated.h"

class ULocalUserInfo;
class USessionDefinition;

/** The session that somebody wants to host, and the map it begins on. */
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

/** The session that somebody wants to join: one that was found, or an address as it was typed. */
struct FSessionJoinParams
{
	APlayerController* PlayerController = nullptr;
	USessionInformation* Session = nullptr;
	FString Address;
};

/** What happens around a change of sessions. */
struct NETLACE_API FSessionDelegates
{
	/** A user is about to travel. Listeners may add options to the URL by which the host gets to know the user. */
	static TMulticastDelegate<void(ULocalUserInfo*, TMap<FString, FString>&)> OnJustAboutToTravel;
};

/** Tags of the gameplay events by which the library reports errors. */
struct NETLACE_API FCommonUserTags
{
	/** "Online.Error", above all others. */
	static const FNativeGameplayTag OnlineError;
	static const FNativeGameplayTag FindSessionFailure;
};

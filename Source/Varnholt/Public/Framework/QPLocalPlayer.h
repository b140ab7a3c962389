#pragma once

#include "Engine/LocalPlayer.h"
#include "Engine/TimerHandle.h"
#include "Interfaces/IHttpRequest.h"
#include "Player/QPInputMappingContext.h"
#include "UObject/ScriptDelegates.h"
#include "QPLocalPlayer.generated.h"

class SQPMinimalLoadingScreen;
class ULocalUserInfo;
class UEnhancedInputUserSettings;
class UOnlineBackend;
class UQPErrorMessage;
class UQPJoinableGamesViewModel;
struct FClientIdentityInfo;
struct FOnlineAccountInfo;

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnPublicAddressUpdated);

/** Presence of a player, which friends can see. */
struct FPlayerPresenceState
{
	FString StatusText;
	/** Key of the translated text that the online platform displays. */
	FString DisplayToken;
	TArray<TPair<FString, FString>> Attributes;
};

/** A local player. Handles the login, the identity for servers, the status for friends, and the loading screen. */
UCLASS(Config = Game)
class VARNHOLT_API UQPLocalPlayer : public ULocalPlayer
{
	GENERATED_BODY()

public:
	UQPLocalPlayer();
	void PostInitProperties() override;

	/** Runs a console command. On a client, this includes cheats if the server allows them. */
	bool Exec(UWorld* world, const TCHAR* command, FOutputDevice& output) override;
	void SwitchController(APlayerController* controller) override;
	void ReceivedPlayerController(APlayerController* controller) override;
	void PlayerAdded(UGameViewportClient* viewportClient, FPlatformUserId userId) override;
	void PlayerRemoved() override;
	FString GetNickname() const override;
	FString GetPresenceString() const override;
	/** Returns the URL options that identify the player to the server. The engine adds them whenever the player joins a server. */
	FString GetGameLoginOptions() const override;
	void CleanupViewState() override;

	/** Sends the player's presence to the online services. After the first call, repeats itself every 30 seconds. */
	UFUNCTION(BlueprintCallable)
	void UpdatePresence();
	/** Writes the presence to the log, even if it has not changed. Used by a console command. */
	void TellPresence();
	void GetPresenceState(FPlayerPresenceState& out_state) const;

	/** Saves the game before it reports the error, because the error may end the game. */
	void PushErrorAndAutosave(TSubclassOf<UQPErrorMessage> errorMessage);
	/** Identity of this player. A server uses it to find the character and the items that the player left there earlier. */
	FClientIdentityInfo GetClientIdentity() const;
	/** Stores on disk which account is logged in. Its ID is the name of this player's save folder. */
	void RefreshRecentRegisteredSocialAccountID() const;
	/** Returns texts that identify the player, for a watermark on the screen. */
	UFUNCTION(BlueprintCallable)
	void GetUserWatermarkInformation(TArray<FString>& out_information) const;

	/** Games that friends of this player are playing. */
	UFUNCTION(BlueprintPure)
	UQPJoinableGamesViewModel* GetJoinableGamesModel() const { return mJoinableGamesModel; }

	/** Appends the contexts that are always added and removed together with `parent`. */
	void PopulateChildMappingContexts(const UQPInputMappingContext* parent, TArray<UQPInputMappingContext*>& out_children);
	/** Registers all contexts in which players can change the keys. */
	void PopulateEnhancedInputUserSettingsWithContexts(UEnhancedInputUserSettings* settings);

	void ForceHideEarlyLoadingScreen();

	UPROPERTY(BlueprintAssignable)
	FOnPublicAddressUpdated mOnPublicAddressUpdated;

private:
	ULocalUserInfo* GetUserInfo() const;
	FString WriteClientIdentity() const;
	bool IsInMainMenu() const;
	void RequestPublicPlayerAddress();
	void OnPublicPlayerAddressResponse(FHttpRequestPtr request, FHttpResponsePtr response, bool succeeded);
	void OnLoginStatusChanged(ULocalUserInfo* user, const FOnlineAccountInfo& account, UOnlineBackend* backend);
	void SubscribeToOptionUpdates();
	UFUNCTION()
	void OnMaintainYAxisFOVUpdated(FString updatedCvar);
	void OnAboutToTravel(ULocalUserInfo* user, TMap<FString, FString>& options);
	void OnMapLoadedWithWorld(UWorld* world);
	void CheckEarlyLoadingScreenVisibility();

	UPROPERTY()
	TObjectPtr<UQPJoinableGamesViewModel> mJoinableGamesModel;
	/** Filled when it is first needed, like mChildMappingContexts. */
	UPROPERTY()
	TArray<TObjectPtr<UQPInputMappingContext>> mAllRebindableMappingContexts;
	TMultiMap<TSoftObjectPtr<UQPInputMappingContext>, TSoftObjectPtr<UQPInputMappingContext>> mChildMappingContexts;
	bool mAreChildMappingContextsKnown = false;
	/** URL of a service that returns the player's public IP address as {"ip": "..."}. If it is empty, no request is sent. */
	UPROPERTY(Config)
	FString mPublicAddressEndpoint;
	FString mPublicAddress;
	FTimerHandle mPresenceTimer;
	/** Last logged presence. Only changes are logged. */
	mutable FString mLoggedPresence;
	FDelegateHandle mMapLoadedHandle;
	FDelegateHandle mTravelHandle;
	TSharedPtr<SQPMinimalLoadingScreen> mLoadingScreen;
};

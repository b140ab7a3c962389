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

/** What friends see of a player. */
struct FPlayerPresenceState
{
	FString StatusText;
	/** By which the platform finds its own words. */
	FString DisplayToken;
	TArray<TPair<FString, FString>> Attributes;
};

/**
 * A person at this machine: logs in, tells a server who joins and friends what is played, and covers the screen until the
 * controller of a new world is there.
 *
 * Game thread.
 */
UCLASS(Config = Game)
class VARNHOLT_API UQPLocalPlayer : public ULocalPlayer
{
	GENERATED_BODY()

public:
	UQPLocalPlayer();

	/** Clients have cheats of their own, too, where the server allows it. */
	bool Exec(UWorld* world, const TCHAR* command, FOutputDevice& output) override;
	void SwitchController(APlayerController* controller) override;
	void ReceivedPlayerController(APlayerController* controller) override;
	void PlayerAdded(UGameViewportClient* viewportClient, FPlatformUserId userId) override;
	void PlayerRemoved() override;
	FString GetNickname() const override;
	FString GetPresenceString() const override;
	/** Servers hear who comes, whatever the way into their game. */
	FString GetGameLoginOptions() const override;
	void CleanupViewState() override;

	/** Every half a minute from the first call on. */
	UFUNCTION(BlueprintCallable)
	void UpdatePresence();
	/** The same for whoever asks at the console: the log tells it, even if nothing has changed. */
	void TellPresence();
	void GetPresenceState(FPlayerPresenceState& out_state) const;

	/** For errors after which the game may not go on: saves it first. */
	void PushErrorAndAutosave(TSubclassOf<UQPErrorMessage> errorMessage);
	/** By which a server finds again what this person left there. */
	FClientIdentityInfo GetClientIdentity() const;
	/** Remembers who is logged in: the folder of this person's saves has that name. */
	void RefreshRecentRegisteredSocialAccountID() const;
	/** Who plays, for pictures that must not get out. */
	UFUNCTION(BlueprintCallable)
	void GetUserWatermarkInformation(TArray<FString>& out_information) const;

	/** Where this person's friends play. */
	UFUNCTION(BlueprintPure)
	UQPJoinableGamesViewModel* GetJoinableGamesModel() const { return mJoinableGamesModel; }

	/** Adds the contexts that come and go with that one. */
	void PopulateChildMappingContexts(const UQPInputMappingContext* parent, TArray<UQPInputMappingContext*>& out_children);
	/** Lets the player change the keys of all contexts that allow it. */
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
	/** Both lists are filled on the first question. */
	UPROPERTY()
	TArray<TObjectPtr<UQPInputMappingContext>> mAllRebindableMappingContexts;
	TMultiMap<TSoftObjectPtr<UQPInputMappingContext>, TSoftObjectPtr<UQPInputMappingContext>> mChildMappingContexts;
	bool mAreChildMappingContextsKnown = false;
	/** Answers {"ip": "..."}; empty = nobody is asked. */
	UPROPERTY(Config)
	FString mPublicAddressEndpoint;
	FString mPublicAddress;
	FTimerHandle mPresenceTimer;
	/** The log tells only changes. */
	mutable FString mLoggedPresence;
	FDelegateHandle mMapLoadedHandle;
	FDelegateHandle mTravelHandle;
	TSharedPtr<SQPMinimalLoadingScreen> mLoadingScreen;
};

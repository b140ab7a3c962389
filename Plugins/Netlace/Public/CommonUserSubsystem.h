#pragma once

#include "HAL/PlatformUserId.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "UObject/ScriptDelegates.h"
#include "CommonUserSubsystem.generated.h"

class UDataTable;
class ULocalPlayer;
class ULocalUserInfo;
class UOnlineAsyncOperation;

DECLARE_DYNAMIC_DELEGATE_OneParam(FOnLocalUserInfoCreated, ULocalUserInfo*, UserInfo);

/** Identifies a user who starts to play on this computer. */
USTRUCT()
struct FCommonUserInitializeParams
{
	GENERATED_BODY()

	int32 LocalPlayerIndex = 0;
	FPlatformUserId PlatformUser;
	bool bCanCreateNewLocalPlayer = false;
};

/** The users on this computer and their logins. */
UCLASS()
class NETLACE_API UCommonUserSubsystem : public UGameInstanceSubsystem
{
	GENERATED_BODY()

public:
	bool ShouldCreateSubsystem(UObject* outer) const override;
	void Initialize(FSubsystemCollectionBase& collection) override;

	/** Creates the user's info, and starts the login to the platform's service. Returns false if the user is invalid or exists already. */
	bool InitializeUser(const FCommonUserInitializeParams& params);
	/** Calls the listener once: immediately if the user's info exists, otherwise when it is created. */
	void WhenLocalUserInfoIsCreated(FPlatformUserId user, const FOnLocalUserInfoCreated& listener);
	void WhenLocalUserInfoIsCreated_Native(FPlatformUserId user, TFunction<void(ULocalUserInfo*)> listener);
	/** Returns null if the user has not been initialized. */
	ULocalUserInfo* GetUserInfoForPlatformUser(FPlatformUserId user) const;
	ULocalUserInfo* GetUserInfoForLocalPlayer(const ULocalPlayer* player) const;
	TArray<ULocalUserInfo*> GetUsers() const;
	/** Returns the user who was initialized first, or null. */
	ULocalUserInfo* GetFirstUserInfo() const;

	/**
	 * "Initial" logs the user in to the platform's service. "CrossPlay" and "CrossPlayOff" have no effect here. Returns null for other
	 * names.
	 */
	UOnlineAsyncOperation* CreateAuthenticationSequence(FPlatformUserId user, FName name);
	/** Starts the sequence, even if others are still running. */
	void EnqueueAuthenticationSequence(UOnlineAsyncOperation* sequence);

	void SetAchievementsEnabled(bool enabled) { bAchievementsEnabled = enabled; }
	void RegisterStats(UDataTable* table);

private:
	struct FWaiting
	{
		FPlatformUserId User;
		TFunction<void(ULocalUserInfo*)> Listener;
	};

	UPROPERTY()
	TArray<TObjectPtr<ULocalUserInfo>> Users;
	UPROPERTY()
	TArray<TObjectPtr<UDataTable>> StatTables;
	TArray<FWaiting> Waiting;
	bool bAchievementsEnabled = true;
};

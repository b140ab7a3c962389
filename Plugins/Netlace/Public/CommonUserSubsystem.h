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

/** Which person joins at this machine. */
USTRUCT()
struct FCommonUserInitializeParams
{
	GENERATED_BODY()

	int32 LocalPlayerIndex = 0;
	FPlatformUserId PlatformUser;
	bool bCanCreateNewLocalPlayer = false;
};

/** The people at this machine and their logins. */
UCLASS()
class NETLACE_API UCommonUserSubsystem : public UGameInstanceSubsystem
{
	GENERATED_BODY()

public:
	bool ShouldCreateSubsystem(UObject* outer) const override;
	void Initialize(FSubsystemCollectionBase& collection) override;

	/** Makes the user's info, once, and logs the user in to the platform's service a little later. */
	bool InitializeUser(const FCommonUserInitializeParams& params);
	/** Called once: at once when the user's info is there already. */
	void WhenLocalUserInfoIsCreated(FPlatformUserId user, const FOnLocalUserInfoCreated& listener);
	void WhenLocalUserInfoIsCreated_Native(FPlatformUserId user, TFunction<void(ULocalUserInfo*)> listener);
	/** Null before the user was initialised. */
	ULocalUserInfo* GetUserInfoForPlatformUser(FPlatformUserId user) const;
	ULocalUserInfo* GetUserInfoForLocalPlayer(const ULocalPlayer* player) const;
	TArray<ULocalUserInfo*> GetUsers() const;
	/** The one who came first; null without anybody. */
	ULocalUserInfo* GetFirstUserInfo() const;

	/** "Initial" logs the user in to the platform's service, "CrossPlay" and "CrossPlayOff" change nothing here. Null for other names. */
	UOnlineAsyncOperation* CreateAuthenticationSequence(FPlatformUserId user, FName name);
	/** Runs it, beside others that run already. */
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

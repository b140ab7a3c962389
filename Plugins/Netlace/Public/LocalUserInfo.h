#pragma once

#include "HAL/PlatformUserId.h"
#include "MVVMViewModelBase.h"
#include "Online/CoreOnline.h"
#include "LocalUserInfo.generated.h"

class UGameInstance;
class UOnlineBackend;
class UOnlineFriend;
class UOnlineUserBackendLink;
class UOnlineUserInfo;
class USessionInformation;

/** How an account stands after its login changed. */
struct FOnlineAccountInfo
{
	UE::Online::FAccountId AccountId;
	UE::Online::ELoginStatus LoginStatus = UE::Online::ELoginStatus::NotLoggedIn;
};

/** A person at this machine, as online services see it. One for each platform user. */
UCLASS()
class NETLACE_API ULocalUserInfo : public UMVVMViewModelBase
{
	GENERATED_BODY()

public:
	using FOnLoginStateChange = TMulticastDelegate<void(ULocalUserInfo*, const FOnlineAccountInfo&, UOnlineBackend*)>;
	using FOnFriend = TMulticastDelegate<void(UOnlineFriend*)>;

	FPlatformUserId GetPlatformUserId() const { return PlatformUserId; }
	UGameInstance* GetGameInstance() const;

	// Accounts.

	/** The service that this platform belongs to; null when there is none. */
	UOnlineBackend* GetPlatformBackend() const;
	UE::Online::ELoginStatus GetLoginStatusForBackend(const UOnlineBackend* backend) const;
	FDelegateHandle AddOnLoginStateChangeDelegate(FOnLoginStateChange::FDelegate listener);
	/** Accounts at all services. */
	UOnlineUserInfo* GetOnlineUserInfo() const { return OnlineUserInfo; }
	/** The account at the platform's service; null when there is none. */
	UOnlineUserBackendLink* GetPlatformLink() const;
	void LogIn(UOnlineBackend* backend, UE::Online::FAccountId account, const FString& nickname);
	void LogOut(UOnlineBackend* backend);

	// What others see.

	void SetPresenceString(const FString& text) { PresenceString = text; }
	const FString& GetPresenceString() const { return PresenceString; }
	void SetPresenceValues(const TMap<FString, FString>& values) { PresenceValues = values; }

	/** Where this person plays; null when nowhere. Field "GameSession". */
	USessionInformation* GetGameSession() const { return GameSession; }
	void SetGameSession(USessionInformation* session) { UE_MVVM_SET_PROPERTY_VALUE(GameSession, session); }

	// Friends, in the order in which they were found.

	TArray<UOnlineFriend*> GetFriends() const;
	FDelegateHandle BindOnFriendAddedDelegate(FOnFriend::FDelegate listener) { return OnFriendAdded.Add(MoveTemp(listener)); }
	FDelegateHandle BindOnFriendRemovedDelegate(FOnFriend::FDelegate listener) { return OnFriendRemoved.Add(MoveTemp(listener)); }
	UOnlineFriend* AddFriend(const FString& nickname);
	void RemoveFriend(UOnlineFriend* buddy);
	/** There is no such window here: the call is counted. */
	void ShowExternalFriendsUI() { ++NumFriendsWindows; }

private:
	friend class UCommonUserSubsystem;

	FPlatformUserId PlatformUserId;
	UPROPERTY()
	TObjectPtr<UOnlineUserInfo> OnlineUserInfo;
	UPROPERTY(FieldNotify)
	TObjectPtr<USessionInformation> GameSession;
	UPROPERTY()
	TArray<TObjectPtr<UOnlineFriend>> Friends;
	TMap<const UOnlineBackend*, UE::Online::ELoginStatus> LoginStates;
	FOnLoginStateChange OnLoginStateChange;
	FOnFriend OnFriendAdded;
	FOnFriend OnFriendRemoved;
	FString PresenceString;
	TMap<FString, FString> PresenceValues;
	int32 NumFriendsWindows = 0;
};

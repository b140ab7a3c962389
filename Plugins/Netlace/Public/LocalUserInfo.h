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

/** State of an account after its login has changed. */
struct FOnlineAccountInfo
{
	UE::Online::FAccountId AccountId;
	UE::Online::ELoginStatus LoginStatus = UE::Online::ELoginStatus::NotLoggedIn;
};

/** A user on this computer, as online services see it. There is one for each platform user. */
UCLASS()
class NETLACE_API ULocalUserInfo : public UMVVMViewModelBase
{
	GENERATED_BODY()

public:
	using FOnLoginStateChange = TMulticastDelegate<void(ULocalUserInfo*, const FOnlineAccountInfo&, UOnlineBackend*)>;
	using FOnFriend = TMulticastDelegate<void(UOnlineFriend*)>;

	FPlatformUserId GetPlatformUserId() const { return PlatformUserId; }
	UGameInstance* GetGameInstance() const;

	// Accounts

	/** Service of this platform, or null. */
	UOnlineBackend* GetPlatformBackend() const;
	UE::Online::ELoginStatus GetLoginStatusForBackend(const UOnlineBackend* backend) const;
	FDelegateHandle AddOnLoginStateChangeDelegate(FOnLoginStateChange::FDelegate listener);
	/** Accounts at all services. */
	UOnlineUserInfo* GetOnlineUserInfo() const { return OnlineUserInfo; }
	/** Account at the platform's service, or null. */
	UOnlineUserBackendLink* GetPlatformLink() const;
	void LogIn(UOnlineBackend* backend, UE::Online::FAccountId account, const FString& nickname);
	void LogOut(UOnlineBackend* backend);

	// Presence, which other people can see

	void SetPresenceString(const FString& text) { PresenceString = text; }
	const FString& GetPresenceString() const { return PresenceString; }
	void SetPresenceValues(const TMap<FString, FString>& values) { PresenceValues = values; }

	/** Session in which the user plays, or null. Widgets can bind to it as the field "GameSession". */
	USessionInformation* GetGameSession() const { return GameSession; }
	void SetGameSession(USessionInformation* session) { UE_MVVM_SET_PROPERTY_VALUE(GameSession, session); }

	// Friends, in the order in which they were found

	TArray<UOnlineFriend*> GetFriends() const;
	FDelegateHandle BindOnFriendAddedDelegate(FOnFriend::FDelegate listener) { return OnFriendAdded.Add(MoveTemp(listener)); }
	FDelegateHandle BindOnFriendRemovedDelegate(FOnFriend::FDelegate listener) { return OnFriendRemoved.Add(MoveTemp(listener)); }
	UOnlineFriend* AddFriend(const FString& nickname);
	void RemoveFriend(UOnlineFriend* buddy);
	/** Opens the friends window of the platform. This library has no such window and only counts the calls. */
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

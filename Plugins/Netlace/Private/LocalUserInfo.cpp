#include "LocalUserInfo.h"

#include "Engine/GameInstance.h"
#include "NetlaceState.h"
#include "NetlaceSubsystem.h"
#include "OnlineBackend.h"
#include "OnlineFriend.h"
#include "OnlineUserInfo.h"
#include "SessionInformation.h"

using namespace UE::Online;

UGameInstance* ULocalUserInfo::GetGameInstance() const
{
	return GetTypedOuter<UGameInstance>();
}

UOnlineBackend* ULocalUserInfo::GetPlatformBackend() const
{
	const UNetlaceSubsystem* const netlace = UGameInstance::GetSubsystem<UNetlaceSubsystem>(GetGameInstance());
	return netlace ? netlace->GetNetlaceState()->GetPlatformBackend() : nullptr;
}

UOnlineUserBackendLink* ULocalUserInfo::GetPlatformLink() const
{
	return OnlineUserInfo->GetBackendLink(GetPlatformBackend());
}

ELoginStatus ULocalUserInfo::GetLoginStatusForBackend(const UOnlineBackend* backend) const
{
	const ELoginStatus* const status = LoginStates.Find(backend);
	return status ? *status : ELoginStatus::NotLoggedIn;
}

FDelegateHandle ULocalUserInfo::AddOnLoginStateChangeDelegate(FOnLoginStateChange::FDelegate listener)
{
	return OnLoginStateChange.Add(MoveTemp(listener));
}

void ULocalUserInfo::LogIn(UOnlineBackend* backend, FAccountId account, const FString& nickname)
{
	UOnlineUserBackendLink* link = OnlineUserInfo->GetBackendLink(backend);
	if (!link)
	{
		link = NewObject<UOnlineUserBackendLink>(OnlineUserInfo);
		link->Backend = backend;
		OnlineUserInfo->BackendLinks.Add(link);
	}
	const bool isNews = link->AccountId != account || GetLoginStatusForBackend(backend) != ELoginStatus::LoggedIn;
	link->AccountId = account;
	link->Nickname = nickname;
	LoginStates.Add(backend, ELoginStatus::LoggedIn);
	if (isNews)
	{
		OnLoginStateChange.Broadcast(this, {account, ELoginStatus::LoggedIn}, backend);
	}
}

void ULocalUserInfo::LogOut(UOnlineBackend* backend)
{
	const UOnlineUserBackendLink* const link = OnlineUserInfo->GetBackendLink(backend);
	if (LoginStates.Remove(backend) > 0)
	{
		OnLoginStateChange.Broadcast(this, {link->GetAccountId(), ELoginStatus::NotLoggedIn}, backend);
	}
}

TArray<UOnlineFriend*> ULocalUserInfo::GetFriends() const
{
	TArray<UOnlineFriend*> friends;
	for (UOnlineFriend* buddy : Friends)
	{
		friends.Add(buddy);
	}
	return friends;
}

UOnlineFriend* ULocalUserInfo::AddFriend(const FString& nickname)
{
	UOnlineFriend* const buddy = NewObject<UOnlineFriend>(this);
	buddy->SetNickname(nickname);
	Friends.Add(buddy);
	OnFriendAdded.Broadcast(buddy);
	return buddy;
}

void ULocalUserInfo::RemoveFriend(UOnlineFriend* buddy)
{
	if (Friends.Remove(buddy) > 0)
	{
		OnFriendRemoved.Broadcast(buddy);
	}
}

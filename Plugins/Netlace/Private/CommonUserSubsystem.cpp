#include "CommonUserSubsystem.h"

#include "Engine/DataTable.h"
#include "Engine/GameInstance.h"
#include "Engine/LocalPlayer.h"
#include "LocalUserInfo.h"
#include "NetlaceSubsystem.h"
#include "OnlineAsyncOperation.h"
#include "OnlineSubsystem.h"
#include "OnlineUserInfo.h"
#include "UserAuthentication.h"

bool UCommonUserSubsystem::ShouldCreateSubsystem(UObject* outer) const
{
	return !UNetlaceSubsystem::bIsAbsent;
}

void UCommonUserSubsystem::Initialize(FSubsystemCollectionBase& collection)
{
	Super::Initialize(collection);
	collection.InitializeDependency<UNetlaceSubsystem>();
}

bool UCommonUserSubsystem::InitializeUser(const FCommonUserInitializeParams& params)
{
	if (!params.PlatformUser.IsValid() || GetUserInfoForPlatformUser(params.PlatformUser))
	{
		return false;
	}
	ULocalUserInfo* const user = NewObject<ULocalUserInfo>(this);
	user->PlatformUserId = params.PlatformUser;
	user->OnlineUserInfo = NewObject<UOnlineUserInfo>(user);
	Users.Add(user);

	TArray<TFunction<void(ULocalUserInfo*)>> listeners;
	Waiting.RemoveAll(
		[&listeners, &params](FWaiting& waiting)
		{
			const bool isHis = waiting.User == params.PlatformUser;
			if (isHis)
			{
				listeners.Add(MoveTemp(waiting.Listener));
			}
			return isHis;
		});
	for (const TFunction<void(ULocalUserInfo*)>& listener : listeners)
	{
		listener(user);
	}
	EnqueueAuthenticationSequence(CreateAuthenticationSequence(params.PlatformUser, TEXT("Initial")));
	return true;
}

void UCommonUserSubsystem::WhenLocalUserInfoIsCreated(FPlatformUserId user, const FOnLocalUserInfoCreated& listener)
{
	WhenLocalUserInfoIsCreated_Native(user, [listener](ULocalUserInfo* info) { listener.ExecuteIfBound(info); });
}

void UCommonUserSubsystem::WhenLocalUserInfoIsCreated_Native(FPlatformUserId user, TFunction<void(ULocalUserInfo*)> listener)
{
	if (ULocalUserInfo* const info = GetUserInfoForPlatformUser(user))
	{
		listener(info);
	}
	else
	{
		Waiting.Add({user, MoveTemp(listener)});
	}
}

ULocalUserInfo* UCommonUserSubsystem::GetUserInfoForPlatformUser(FPlatformUserId user) const
{
	const TObjectPtr<ULocalUserInfo>* const info =
		Users.FindByPredicate([user](const ULocalUserInfo* candidate) { return candidate->GetPlatformUserId() == user; });
	return info ? info->Get() : nullptr;
}

ULocalUserInfo* UCommonUserSubsystem::GetUserInfoForLocalPlayer(const ULocalPlayer* player) const
{
	return player ? GetUserInfoForPlatformUser(player->GetPlatformUserId()) : nullptr;
}

TArray<ULocalUserInfo*> UCommonUserSubsystem::GetUsers() const
{
	TArray<ULocalUserInfo*> users;
	for (ULocalUserInfo* user : Users)
	{
		users.Add(user);
	}
	return users;
}

ULocalUserInfo* UCommonUserSubsystem::GetFirstUserInfo() const
{
	return Users.IsEmpty() ? nullptr : Users[0].Get();
}

UOnlineAsyncOperation* UCommonUserSubsystem::CreateAuthenticationSequence(FPlatformUserId user, FName name)
{
	static const FName known[] = {TEXT("Initial"), TEXT("CrossPlay"), TEXT("CrossPlayOff")};
	if (!MakeArrayView(known).Contains(name))
	{
		return nullptr;
	}
	UUserAuthentication* const sequence = NewObject<UUserAuthentication>(this);
	sequence->SetOperationName(name);
	sequence->PlatformUser = user;
	return sequence;
}

void UCommonUserSubsystem::EnqueueAuthenticationSequence(UOnlineAsyncOperation* sequence)
{
	if (sequence)
	{
		sequence->Start();
	}
}

void UCommonUserSubsystem::RegisterStats(UDataTable* table)
{
	StatTables.Add(table);
}

#include "Online/QPJoinableGamesViewModel.h"

#include "Async/Async.h"
#include "CommonSessionSubsystem.h"
#include "Engine/EngineBaseTypes.h"
#include "Engine/GameInstance.h"
#include "Framework/QPGameInstance.h"
#include "GameFramework/PlayerController.h"
#include "LocalUserInfo.h"
#include "Online/QPSessionInformationModel.h"
#include "OnlineFriend.h"
#include "SessionMigrationSequence.h"
#include "SignalrySubsystem.h"
#include "SocketSubsystem.h"

// Sessions of friends

void UQPJoinableGamesViewModel::SetLocalUser(ULocalUserInfo* localUser)
{
	if (!IsValid(localUser) || localUser == mLocalUser)
	{
		return;
	}
	mLocalUser = localUser;
	localUser->BindOnFriendAddedDelegate(ULocalUserInfo::FOnFriend::FDelegate::CreateUObject(this, &ThisClass::FriendAdded));
	localUser->BindOnFriendRemovedDelegate(ULocalUserInfo::FOnFriend::FDelegate::CreateUObject(this, &ThisClass::FriendRemoved));
	for (UOnlineFriend* const buddy : localUser->GetFriends())
	{
		FriendAdded(buddy);
	}
}

void UQPJoinableGamesViewModel::FriendAdded(UOnlineFriend* buddy)
{
	UpdateFriendSession(buddy, buddy->GetGameSession());
	buddy->AddFieldValueChangedDelegate(
		TEXT("GameSession"), FFieldValueChangedDelegate::CreateUObject(this, &ThisClass::FriendGameSessionChanged));
}

void UQPJoinableGamesViewModel::FriendRemoved(UOnlineFriend* buddy)
{
	buddy->RemoveAllFieldValueChangedDelegates(this);
	UpdateFriendSession(buddy, nullptr);
}

void UQPJoinableGamesViewModel::FriendGameSessionChanged(UObject* object, UE::FieldNotification::FFieldId)
{
	UOnlineFriend* const buddy = CastChecked<UOnlineFriend>(object);
	UpdateFriendSession(buddy, buddy->GetGameSession());
}

void UQPJoinableGamesViewModel::UpdateFriendSession(UOnlineFriend* buddy, USessionInformation* session)
{
	USessionInformation* const former = mFriendSessionMap.FindRef(buddy);
	if (former == session)
	{
		return;
	}
	if (FOnlineSessionInfoCache* const left = mJoinableOnlineSessions.Find(former))
	{
		left->Friends.Remove(buddy);
		if (left->Friends.IsEmpty())
		{
			mListEntries.RemoveAll([model = left->SessionInfoModel](const TObjectPtr<UQPGenericListItemDescriptor>& entry)
				{ return entry->mObject == model; });
			mJoinableOnlineSessions.Remove(former);
			UE_MVVM_BROADCAST_FIELD_VALUE_CHANGED(mListEntries);
		}
	}
	mFriendSessionMap.Remove(buddy);
	if (!IsValid(session))
	{
		return;
	}
	mFriendSessionMap.Add(buddy, session);
	FOnlineSessionInfoCache& joined = mJoinableOnlineSessions.FindOrAdd(session);
	joined.Friends.Add(buddy);
	if (!joined.SessionInfoModel)
	{
		joined.SessionInfoModel = NewObject<UQPSessionInformationModel>(this);
		joined.SessionInfoModel->SetOnlineSessionInfo(session);
		UQPGenericListItemDescriptor* const entry = NewObject<UQPGenericListItemDescriptor>(this);
		entry->mObject = joined.SessionInfoModel;
		mListEntries.Add(entry);
		UE_MVVM_BROADCAST_FIELD_VALUE_CHANGED(mListEntries);
	}
}

// Joining by id or address

void UQPJoinableGamesViewModel::JoinCustomGame(APlayerController* playerController, const FString& sessionIdOrAddress)
{
	UCommonSessionSubsystem* const sessions =
		mLocalUser ? UGameInstance::GetSubsystem<UCommonSessionSubsystem>(mLocalUser->GetGameInstance()) : nullptr;
	if (!sessions)
	{
		return;
	}
	const TWeakObjectPtr<UQPJoinableGamesViewModel> weak(this);
	const TWeakObjectPtr<APlayerController> player(playerController);
	const FOnlineSessionId id = sessions->MakeOnlineSessionId(sessionIdOrAddress);
	const FURL url(nullptr, *sessionIdOrAddress, TRAVEL_Absolute);
	if (id.IsValid())
	{
		sessions->ResolveOnlineSession(mLocalUser, id)
			.Next(
				[weak, player](USessionInformation* session)
				{
					const UQPJoinableGamesViewModel* const self = weak.Get();
					if (self && IsValid(session))
					{
						self->Join(player.Get(), session, FString());
					}
					else if (self)
					{
						self->ReportFailure(TEXT("Could not resolve online session."));
					}
				});
	}
	else if (url.Valid && !url.Host.IsEmpty())
	{
		ISocketSubsystem::Get()->GetAddressInfoAsync(
			[weak, player, sessionIdOrAddress](const FAddressInfoResult& found)
			{
				AsyncTask(ENamedThreads::GameThread,
					[weak, player, sessionIdOrAddress, isKnown = !found.Results.IsEmpty()]
					{
						const UQPJoinableGamesViewModel* const self = weak.Get();
						if (self && isKnown)
						{
							self->Join(player.Get(), nullptr, sessionIdOrAddress);
						}
						else if (self)
						{
							self->ReportFailure(TEXT("Cannot resolve address info."));
						}
					});
			},
			*url.Host);
	}
	else
	{
		ReportFailure(TEXT("Not a valid session id or address."));
	}
}

void UQPJoinableGamesViewModel::Join(
	APlayerController* playerController, USessionInformation* session, const FString& address) const
{
	UCommonSessionSubsystem* const sessions = UGameInstance::GetSubsystem<UCommonSessionSubsystem>(mLocalUser->GetGameInstance());
	USessionMigrationSequence* const joining =
		playerController ? sessions->CreateSessionJoiningSequence({playerController, session, address}) : nullptr;
	if (!IsValid(joining))
	{
		// Joining is impossible, for example because the player has left the menu in the meantime.
		ReportFailure(TEXT("Could not join the session."));
		return;
	}
	joining->Start();
}

void UQPJoinableGamesViewModel::ReportFailure(const TCHAR* message) const
{
	if (UQPGameInstance* const game = Cast<UQPGameInstance>(mLocalUser->GetGameInstance()))
	{
		game->OnJoinSessionComplete();
	}
	USignalrySubsystem::Tell(mLocalUser->GetGameInstance(), FCommonUserTags::FindSessionFailure, {}, FVariant(message));
}

#include "CommonSessionSubsystem.h"

#include "Async/Async.h"
#include "CommonSessionStatics.h"
#include "CommonUserSubsystem.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "LocalUserInfo.h"
#include "Misc/CoreDelegates.h"
#include "NetlaceState.h"
#include "NetlaceSubsystem.h"
#include "SessionHostingSequence.h"
#include "SessionJoiningSequence.h"
#include "TravelOptions.h"
#include "UObject/ObjectIterator.h"

bool UCommonSessionSubsystem::ShouldCreateSubsystem(UObject* outer) const
{
	return !UNetlaceSubsystem::bIsAbsent;
}

void UCommonSessionSubsystem::Initialize(FSubsystemCollectionBase& collection)
{
	Super::Initialize(collection);
	collection.InitializeDependency<UCommonUserSubsystem>();
	FCoreUObjectDelegates::PostLoadMapWithWorld.AddUObject(this, &ThisClass::OnMapLoaded);
}

void UCommonSessionSubsystem::Deinitialize()
{
	FCoreUObjectDelegates::PostLoadMapWithWorld.RemoveAll(this);
	SetHostedSession(nullptr);
	Super::Deinitialize();
}

void UCommonSessionSubsystem::SetHostedSession(USessionInformation* session)
{
	if (HostedSession && HostedSession != session)
	{
		HostedSession->SetHostAddress(FString());
	}
	HostedSession = session;
}

void UCommonSessionSubsystem::OnMapLoaded(UWorld* world)
{
	if (world->GetGameInstance() != GetGameInstance())
	{
		return;
	}
	if (world->GetNetMode() == NM_Standalone || world->GetNetMode() == NM_Client)
	{
		SetHostedSession(nullptr);
	}
	// A user who travels to a map without a session has left the previous session.
	if (world->GetNetMode() == NM_Standalone && !world->URL.HasOption(SessionDefinitionOption))
	{
		for (ULocalUserInfo* user : GetGameInstance()->GetSubsystem<UCommonUserSubsystem>()->GetUsers())
		{
			user->SetGameSession(nullptr);
		}
	}
}

UOnlineAsyncOperation* UCommonSessionSubsystem::CreateSessionCreationSequence(const FCommonSessionCreationSettings& settings)
{
	USessionHostingSequence* const sequence = NewObject<USessionHostingSequence>(this);
	sequence->SetUp(settings);
	return sequence;
}

USessionMigrationSequence* UCommonSessionSubsystem::CreateSessionJoiningSequence(const FSessionJoinParams& params)
{
	if (!params.Session && params.Address.IsEmpty())
	{
		return nullptr;
	}
	USessionJoiningSequence* const sequence = NewObject<USessionJoiningSequence>(this);
	sequence->SetUp(params);
	return sequence;
}

FOnlineSessionId UCommonSessionSubsystem::MakeOnlineSessionId(const FString& text) const
{
	// Accepts only the format of OnlineSessionIdToString, because shorter texts could be host names.
	FOnlineSessionId id;
	return FGuid::Parse(text, id.Guid) && OnlineSessionIdToString(id) == text ? id : FOnlineSessionId();
}

TFuture<USessionInformation*> UCommonSessionSubsystem::ResolveOnlineSession(ULocalUserInfo* user, const FOnlineSessionId& id)
{
	TPromise<USessionInformation*> promise;
	TFuture<USessionInformation*> future = promise.GetFuture();
	AsyncTask(ENamedThreads::GameThread,
		[promise = MoveTemp(promise), id]() mutable
		{
			USessionInformation* found = nullptr;
			for (TObjectIterator<USessionInformation> session; session && !found; ++session)
			{
				found = session->GetSessionId() == id ? *session : nullptr;
			}
			promise.SetValue(found);
		});
	return future;
}

USessionDefinition* UCommonSessionStatics::GetSessionDefinitionForWorld(const UWorld* world)
{
	const UNetlaceSubsystem* const netlace =
		world ? UGameInstance::GetSubsystem<UNetlaceSubsystem>(world->GetGameInstance()) : nullptr;
	return netlace ? netlace->GetNetlaceState()->GetSessionDefinitionByName(
						 FName(world->URL.GetOption(*(FString(SessionDefinitionOption) + '='), TEXT(""))))
				   : nullptr;
}

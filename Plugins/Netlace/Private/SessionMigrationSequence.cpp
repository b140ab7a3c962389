#include "SessionMigrationSequence.h"

#include "Async/Async.h"
#include "CommonUserSubsystem.h"
#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "LocalUserInfo.h"
#include "Misc/CoreDelegates.h"
#include "NetlaceState.h"
#include "NetlaceSubsystem.h"

UGameInstance* USessionMigrationSequence::GetGameInstance() const
{
	return GetTypedOuter<UGameInstance>();
}

void USessionMigrationSequence::Run()
{
	GetGameInstance()->GetSubsystem<UNetlaceSubsystem>()->GetNetlaceState()->SetPendingSessionMigrationSequence(this);
	Prepare();
}

void USessionMigrationSequence::TravelSoon()
{
	AsyncTask(ENamedThreads::GameThread,
		[weak = TWeakObjectPtr<USessionMigrationSequence>(this)]
		{
			USessionMigrationSequence* const sequence = weak.Get();
			if (sequence && sequence->IsRunning())
			{
				sequence->Travel();
			}
		});
}

void USessionMigrationSequence::Travel()
{
	OnSetupComplete.Broadcast();

	const TArray<ULocalUserInfo*> users = GetGameInstance()->GetSubsystem<UCommonUserSubsystem>()->GetUsers();
	TMap<FString, FString> loginOptions;
	for (ULocalUserInfo* user : users)
	{
		FSessionDelegates::OnJustAboutToTravel.Broadcast(user, loginOptions);
	}
	for (ULocalUserInfo* user : users)
	{
		SessionsBefore.Add(user, user->GetGameSession());
		user->SetGameSession(SessionInformation);
	}

	MapLoadedHandle = FCoreUObjectDelegates::PostLoadMapWithWorld.AddUObject(this, &ThisClass::OnMapLoaded);
	TravelFailureHandle = GEngine->OnTravelFailure().AddWeakLambda(
		this, [this](UWorld* world, ETravelFailure::Type, const FString&) { OnFailure(world); });
	if (BringsGuests())
	{
		// The guests return to this host. They receive the same URL, so it must not contain the login options of the local users.
		UWorld* const world = GetGameInstance()->GetWorld();
		FURL url(nullptr, *MakeTravelURL({}), TRAVEL_Absolute);
		url.Protocol = world->URL.Protocol;
		url.Port = world->URL.Port;
		world->ServerTravel(url.ToString(), true);
		return;
	}
	FWorldContext& context = *GetGameInstance()->GetWorldContext();
	context.TravelURL = MakeTravelURL(loginOptions);
	context.TravelType = TRAVEL_Absolute;
}

void USessionMigrationSequence::OnMapLoaded(UWorld* world)
{
	if (world->GetGameInstance() == GetGameInstance())
	{
		const bool hasArrived = IsDestination(world);
		if (hasArrived)
		{
			OnArrived(world);
		}
		Finish(hasArrived);
	}
}

void USessionMigrationSequence::OnFailure(const UWorld* world)
{
	if (!world || world->GetGameInstance() == GetGameInstance())
	{
		Finish(false);
	}
}

void USessionMigrationSequence::OnEnded(bool success)
{
	Super::OnEnded(success);
	for (const auto& [user, session] : Exchange(SessionsBefore, {}))
	{
		// If the new session was not reached, the users return to their previous sessions.
		if (!success && user && user->GetGameSession() == SessionInformation)
		{
			user->SetGameSession(session);
		}
	}
	FCoreUObjectDelegates::PostLoadMapWithWorld.Remove(MapLoadedHandle);
	if (GEngine)
	{
		GEngine->OnTravelFailure().Remove(TravelFailureHandle);
	}
	UNetlaceState* const state = GetGameInstance()->GetSubsystem<UNetlaceSubsystem>()->GetNetlaceState();
	if (state->GetPendingSessionMigrationSequence() == this)
	{
		state->SetPendingSessionMigrationSequence(nullptr);
	}
}

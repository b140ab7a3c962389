#include "SessionJoiningSequence.h"

#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "SignalrySubsystem.h"
#include "TravelOptions.h"

void USessionJoiningSequence::SetUp(const FSessionJoinParams& params)
{
	SessionInformation = params.Session ? params.Session : NewObject<USessionInformation>(this);
	Address = params.Address;
}

void USessionJoiningSequence::Prepare()
{
	if (Address.IsEmpty())
	{
		Address = SessionInformation->GetHostAddress();
	}
	if (Address.IsEmpty() || !SessionInformation->AllowsNewMembers())
	{
		if (USignalrySubsystem* const events = GetGameInstance()->GetSubsystem<USignalrySubsystem>())
		{
			events->DispatchGameplayEvent(FCommonUserTags::FindSessionFailure, {}, TEXT("Nobody can join this session."));
		}
		Finish(false);
		return;
	}
	NetworkFailureHandle = GEngine->OnNetworkFailure().AddWeakLambda(
		this, [this](UWorld* world, UNetDriver*, ENetworkFailure::Type, const FString&) { OnFailure(world); });
	TravelSoon();
}

void USessionJoiningSequence::OnEnded(bool success)
{
	GEngine->OnNetworkFailure().Remove(NetworkFailureHandle);
	Super::OnEnded(success);
}

bool USessionJoiningSequence::IsDestination(const UWorld* world) const
{
	return world->GetNetMode() == NM_Client;
}

void USessionJoiningSequence::OnArrived(UWorld*)
{
	SessionInformation->SetHostAddress(Address);
}

FString USessionJoiningSequence::MakeTravelURL(const TMap<FString, FString>& loginOptions) const
{
	return Address + MakeTravelOptions(loginOptions);
}

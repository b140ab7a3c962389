#include "SessionJoiningSequence.h"

#include "Engine/GameInstance.h"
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
	TravelSoon();
}

FString USessionJoiningSequence::MakeTravelURL(const TMap<FString, FString>& loginOptions) const
{
	return Address + MakeTravelOptions(loginOptions);
}

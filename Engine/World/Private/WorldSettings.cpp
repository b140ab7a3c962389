#include "GameFramework/WorldSettings.h"

#include "Engine/World.h"
#include "GameFramework/GameModeBase.h"
#include "Net/Replication.h"

AWorldSettings::AWorldSettings(const FObjectInitializer& initializer) : Super(initializer)
{
	bReplicates = true;
	bAlwaysRelevant = true;
	// Must not be hidden, because effects without an actor of their own are attached to the world settings.
	bHidden = false;
}

void AWorldSettings::NotifyBeginPlay()
{
	UWorld* const world = GetWorld();
	if (!world->bBegunPlay)
	{
		// Set before the loop, so that actors that are spawned during the loop begin play immediately.
		world->bBegunPlay = true;
		for (int32 index = 0; index < world->GetNumLevels(); ++index)
		{
			world->BeginPlayForLevel(world->GetLevel(index));
		}
	}
}

void AWorldSettings::NotifyMatchStarted() {}

float AWorldSettings::GetGravityZ() const
{
	return bGlobalGravitySet ? GlobalGravityZ : GetWorld()->GetDefaultGravityZ();
}

float AWorldSettings::SetTimeDilation(float timeDilation)
{
	TimeDilation = FMath::Clamp(timeDilation, MinGlobalTimeDilation, MaxGlobalTimeDilation);
	return TimeDilation;
}

float AWorldSettings::FixupDeltaSeconds(float realDeltaSeconds) const
{
	// Clamps the time dilation again, because a malicious server can replicate any value.
	const float dilation = FMath::Clamp(GetEffectiveTimeDilation(), MinGlobalTimeDilation, MaxGlobalTimeDilation);
	return FMath::Max(realDeltaSeconds, MinUndilatedFrameTime) * dilation;
}

void AWorldSettings::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AWorldSettings, TimeDilation);
	DOREPLIFETIME(AWorldSettings, PauserPlayerState);
}

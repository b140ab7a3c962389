#include "Equipment/QPBoomBoxRemoteCallObject.h"

#include "Character/QPCharacterPlayer.h"
#include "Equipment/QPTapeData.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Player/QPServerCall.h"
#include "Progression/QPUnlockSubsystem.h"

void UQPBoomBoxRemoteCallObject::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPBoomBoxRemoteCallObject, mForceNetField_UQPBoomBoxRemoteCallObject, COND_InitialOnly);
}

bool UQPBoomBoxRemoteCallObject::CanUse(const AQPBoomBoxPlayer* boomBox) const
{
	const AQPCharacterPlayer* const player = GetOwnerPlayerCharacter();
	return player && IsValid(boomBox) &&
		   (boomBox->GetOwningCharacter() == player || (boomBox->GetMode() == EBoomBoxMode::Static && player->CanReach(boomBox)));
}

void UQPBoomBoxRemoteCallObject::Server_PutBoomBoxDown_Implementation(AQPBoomBoxPlayer* boomBox, const FTransform& transform)
{
	if (CanUse(boomBox) && boomBox->GetMode() == EBoomBoxMode::EquippedVisible &&
		GetOwnerPlayerCharacter()->CanReach(transform.GetLocation()))
	{
		boomBox->PutDownNow(transform);
	}
}

void UQPBoomBoxRemoteCallObject::Server_BeginPlaySequence_Implementation(AQPBoomBoxPlayer* boomBox)
{
	if (CanUse(boomBox))
	{
		boomBox->PlayNow();
	}
}

void UQPBoomBoxRemoteCallObject::Server_BeginStopSequence_Implementation(AQPBoomBoxPlayer* boomBox)
{
	if (CanUse(boomBox))
	{
		boomBox->StopNow();
	}
}

void UQPBoomBoxRemoteCallObject::Server_BeginNextSongSequence_Implementation(AQPBoomBoxPlayer* boomBox)
{
	if (CanUse(boomBox))
	{
		boomBox->SkipNow(1);
	}
}

void UQPBoomBoxRemoteCallObject::Server_BeginPreviousSongSequence_Implementation(AQPBoomBoxPlayer* boomBox)
{
	if (CanUse(boomBox))
	{
		boomBox->SkipNow(-1);
	}
}

void UQPBoomBoxRemoteCallObject::Server_BeginChangeTapeSequence_Implementation(
	AQPBoomBoxPlayer* boomBox, TSubclassOf<UQPTapeData> tape)
{
	TArray<TSubclassOf<UQPTapeData>> tapes;
	if (const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetOwnerPlayerController()))
	{
		unlocks->GetUnlockedTapes(tapes);
	}
	if (CanUse(boomBox) && (!tape || tapes.Contains(tape)))
	{
		boomBox->LoadTapeNow(tape);
	}
}

// Only 2 calls per second are allowed, because all players nearby hear the sound.
QP_SERVER_CALL(UQPBoomBoxRemoteCallObject, Server_BeginTurboBassSequence).PerSecond(2);
void UQPBoomBoxRemoteCallObject::Server_BeginTurboBassSequence_Implementation(AQPBoomBoxPlayer* boomBox)
{
	if (CanUse(boomBox))
	{
		boomBox->Multicast_FireTurboBass();
	}
}

void UQPBoomBoxRemoteCallObject::Server_SetRepeatMode_Implementation(AQPBoomBoxPlayer* boomBox, EBoomBoxRepeatMode mode)
{
	if (CanUse(boomBox))
	{
		boomBox->SetRepeatMode(mode);
	}
}

void UQPBoomBoxRemoteCallObject::Server_SetVolumeNormalized_Implementation(AQPBoomBoxPlayer* boomBox, float volume)
{
	if (CanUse(boomBox))
	{
		boomBox->SetVolume(volume);
	}
}

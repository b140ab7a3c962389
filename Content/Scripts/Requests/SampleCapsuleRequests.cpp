#include "SampleCapsuleRequests.h"

#include "Character/QPCharacterPlayer.h"
#include "Environment/QPDropPod.h"

void USampleCapsuleRequests::Server_OpenCapsule_Implementation()
{
	AQPDropPod* const capsule = GetOpened<AQPDropPod>();
	// Another player may have opened the capsule first
	if (capsule && capsule->CanPlayerOpen(GetOwnerPlayerCharacter()))
	{
		capsule->OpenDropPod(GetOwnerPlayerCharacter());
	}
}

void USampleCapsuleRequests::Server_ClearAway_Implementation()
{
	AQPDropPod* const capsule = GetOpened<AQPDropPod>();
	if (capsule && capsule->HasBeenLooted())
	{
		capsule->Dismantle(GetOwnerPlayerCharacter());
	}
}

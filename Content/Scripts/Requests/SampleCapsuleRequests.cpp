#include "SampleCapsuleRequests.h"

#include "Character/QPCharacterPlayer.h"
#include "Environment/QPDropPod.h"
#include "Player/QPServerCall.h"

QP_SERVER_CALL(USampleCapsuleRequests, Server_OpenCapsule);
void USampleCapsuleRequests::Server_OpenCapsule_Implementation()
{
	AQPDropPod* const capsule = GetOpened<AQPDropPod>();
	// Another player may have opened the capsule first
	if (capsule && capsule->CanPlayerOpen(GetOwnerPlayerCharacter()))
	{
		capsule->OpenDropPod(GetOwnerPlayerCharacter());
	}
}

QP_SERVER_CALL(USampleCapsuleRequests, Server_ClearAway);
void USampleCapsuleRequests::Server_ClearAway_Implementation()
{
	AQPDropPod* const capsule = GetOpened<AQPDropPod>();
	if (capsule && capsule->HasBeenLooted())
	{
		capsule->Dismantle(GetOwnerPlayerCharacter());
	}
}

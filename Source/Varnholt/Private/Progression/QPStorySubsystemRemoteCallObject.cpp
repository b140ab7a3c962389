#include "Progression/QPStorySubsystemRemoteCallObject.h"

#include "Engine/World.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Player/QPServerCall.h"
#include "Progression/QPMessage.h"
#include "Progression/QPStorySubsystem.h"

void UQPStorySubsystemRemoteCallObject::Client_ForwardMessagesToGameUI_Implementation(const TArray<UQPMessage*>& messages)
{
	if (const AQPStorySubsystem* const story = AQPStorySubsystem::Get(GetWorld()))
	{
		story->ForwardMessagesToGameUI(messages);
	}
}

QP_SERVER_CALL(UQPStorySubsystemRemoteCallObject, Server_MessageFinishedForPlayer).EvenDead();
void UQPStorySubsystemRemoteCallObject::Server_MessageFinishedForPlayer_Implementation(AQPPlayerController*, UQPMessage* message)
{
	AQPStorySubsystem* const story = AQPStorySubsystem::Get(GetWorld());
	if (story && message)
	{
		story->NoteMessageHeard(GetOwnerPlayerController(), message);
	}
}

void UQPStorySubsystemRemoteCallObject::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(
		UQPStorySubsystemRemoteCallObject, mForceNetField_UQPStorySubsystemRemoteCallObject, COND_InitialOnly);
}

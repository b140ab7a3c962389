#include "Player/QPPlayerController.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Framework/QPGameplayEvents.h"
#include "Net/Replication.h"
#include "Online/QPChatManager.h"
#include "Player/QPPlayerHotbar.h"
#include "Player/QPPlayerState.h"
#include "Player/QPRemoteCallObject.h"
#include "SignalrySubsystem.h"

TMulticastDelegate<void(AQPPlayerController*)> AQPPlayerController::PlayerControllerBegunPlay;
TMulticastDelegate<void(AQPPlayerController*, APawn*, APawn*)> AQPPlayerController::StaticOnControlledPawnChanged;

void AQPPlayerController::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPPlayerController, mRemoteCallObjects);
	DOREPLIFETIME(AQPPlayerController, mIsRespawning);
}

void AQPPlayerController::BeginPlay()
{
	Super::BeginPlay();
	if (IsLocalController())
	{
		ListenForOnOnboardingStepUpdated();
	}
	PlayerControllerBegunPlay.Broadcast(this);
}

void AQPPlayerController::PlayerTick(float deltaTime)
{
	Super::PlayerTick(deltaTime);
	const APawn* const pawn = GetPawn();
	const float speed = pawn ? float(pawn->GetVelocity().Size()) : 0.f;
	if (speed >= mSpeedToReachForAchievement && mLastPawnSpeed < mSpeedToReachForAchievement)
	{
		if (USignalrySubsystem* const events = UGameInstance::GetSubsystem<USignalrySubsystem>(GetGameInstance()))
		{
			events->DispatchGameplayEvent(QPGameplayEvents::SpeedTargetReachedForAchievement, {this}, FVariant(1));
		}
	}
	mLastPawnSpeed = speed;
	const AQPPlayerState* const player = GetPlayerState<AQPPlayerState>();
	if (UQPPlayerHotbar* const hotbar = player ? player->GetActiveHotbar() : nullptr)
	{
		hotbar->UpdateActiveHotbar(this);
	}
}

void AQPPlayerController::SetPawn(APawn* pawn)
{
	StaticOnControlledPawnChanged.Broadcast(this, GetPawn(), pawn);
	Super::SetPawn(pawn);
	if (IsLocalController())
	{
		PawnChanged.Broadcast(pawn);
	}
	if (pawn && mIsRespawning)
	{
		OnRep_IsRespawning();
	}
}

AQPCharacterBase* AQPPlayerController::GetControlledCharacter() const
{
	return GetPawn<AQPCharacterBase>();
}

FVector AQPPlayerController::GetPawnLocation() const
{
	return GetPawn() ? GetPawn()->GetActorLocation() : FVector::ZeroVector;
}

UQPRemoteCallObject* AQPPlayerController::RegisterRemoteCallObjectClass(TSubclassOf<UQPRemoteCallObject> inClass)
{
	UQPRemoteCallObject* const known = GetRemoteCallObjectOfClass(inClass);
	if (IsValid(known))
	{
		return known;
	}
	UQPRemoteCallObject* const object = NewObject<UQPRemoteCallObject>(this, inClass);
	AddReplicatedSubObject(object);
	mRemoteCallObjects.Add(object);
	return object;
}

UQPRemoteCallObject* AQPPlayerController::GetRemoteCallObjectOfClass(TSubclassOf<UQPRemoteCallObject> inClass) const
{
	check(inClass);
	for (UQPRemoteCallObject* const object : mRemoteCallObjects)
	{
		if (object && object->IsA(inClass))
		{
			return object;
		}
	}
	return nullptr;
}

// Chat.

/** Longer ones are cut. */
static constexpr int32 MaxMessageLength = 512;

void AQPPlayerController::Say(const FString& message)
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	AQPPlayerState* const player = GetPlayerState<AQPPlayerState>();
	if (player && gameState && gameState->GetChatManager() && !message.IsEmpty())
	{
		gameState->GetChatManager()->AddChatMessageToReceived(
			FChatMessageStruct(message.Left(MaxMessageLength), player, float(gameState->GetServerWorldTimeSeconds())));
		Server_SendChatMessage(message);
	}
}

void AQPPlayerController::Server_SendChatMessage_Implementation(const FString& message)
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	AQPPlayerState* const player = GetPlayerState<AQPPlayerState>();
	if (player && gameState && gameState->GetChatManager() && !message.IsEmpty())
	{
		gameState->GetChatManager()->Multicast_BroadcastChatMessage(
			FChatMessageStruct(message.Left(MaxMessageLength), player, float(gameState->GetServerWorldTimeSeconds())));
	}
}

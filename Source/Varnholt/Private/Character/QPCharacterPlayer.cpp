#include "Character/QPCharacterPlayer.h"

#include "GameFramework/CharacterMovementComponent.h"
#include "Items/QPInventoryComponent.h"
#include "Net/Replication.h"

AQPCharacterPlayer::AQPCharacterPlayer(const FObjectInitializer& initializer) : Super(initializer)
{
	mKeepBodyAfterDeath = true;
	mInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("Inventory"));
}

void AQPCharacterPlayer::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPCharacterPlayer, mRadiationIntensity, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(AQPCharacterPlayer, mRadiationDamageAngle, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(AQPCharacterPlayer, mRadiationImmunity, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(AQPCharacterPlayer, mInRadioactiveZone, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(AQPCharacterPlayer, mPickupCounter, COND_SkipOwner);
}

void AQPCharacterPlayer::BeginPlay()
{
	Super::BeginPlay();
	for (FVector& place : mLastSafeGroundPositions)
	{
		place = GetActorLocation();
	}
	mLastSafeGroundPositionLoopHead = 0;
}

void AQPCharacterPlayer::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	if (HasAuthority() && IsAliveAndWell())
	{
		TickHealthGeneration(deltaSeconds);
	}
	CheckForWaterVolumeOverlaps();
	if (HasAuthority())
	{
		TickSafeGround(deltaSeconds);
	}
	if (IsLocallyControlled())
	{
		UpdateDamageIndicator(deltaSeconds);
	}
}

void AQPCharacterPlayer::TornOff()
{
	Super::TornOff();
	mKeepBodyAfterDeath = false;
	SetupDestroyTimer();
}

void AQPCharacterPlayer::OnMovementModeChanged(EMovementMode previousMode, uint8 previousCustomMode)
{
	Super::OnMovementModeChanged(previousMode, previousCustomMode);
	SetFloorIsLavaTimerActive(!GetCharacterMovement()->IsMovingOnGround());
}

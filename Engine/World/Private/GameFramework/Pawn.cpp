#include "GameFramework/Pawn.h"

#include "Engine/DamageEvents.h"
#include "Engine/World.h"
#include "GameFramework/PawnMovementComponent.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/PlayerState.h"
#include "Net/Replication.h"

APawn::APawn(const FObjectInitializer& initializer) : Super(initializer)
{
	PrimaryActorTick.bCanEverTick = true;
	bReplicates = true;
	bReplicateMovement = true;
	NetPriority = 3.f;
	SpawnCollisionHandlingMethod = ESpawnActorCollisionHandlingMethod::AdjustIfPossibleButAlwaysSpawn;
}

void APawn::PreInitializeComponents()
{
	Super::PreInitializeComponents();
	SetInstigator(this);
}

void APawn::PostInitializeComponents()
{
	Super::PostInitializeComponents();
	if (!HasAuthority() || Controller)
	{
		return;
	}
	const bool isPlaced = HasAnyFlags(RF_WasLoaded);
	const bool wantsAI = AutoPossessAI == EAutoPossessAI::PlacedInWorldOrSpawned ||
						 AutoPossessAI == (isPlaced ? EAutoPossessAI::PlacedInWorld : EAutoPossessAI::Spawned);
	if (wantsAI)
	{
		SpawnDefaultController();
	}
}

void APawn::SpawnDefaultController()
{
	if (Controller || !AIControllerClass)
	{
		return;
	}
	FActorSpawnParameters parameters;
	parameters.Instigator = GetInstigator();
	parameters.OverrideLevel = GetLevel();
	parameters.ObjectFlags = RF_Transient;
	if (AController* const controller =
			GetWorld()->SpawnActor<AController>(AIControllerClass.Get(), GetActorLocation(), GetActorRotation(), parameters))
	{
		controller->Possess(this);
	}
}

void APawn::EndPlay(const EEndPlayReason::Type reason)
{
	// If only the pawn's level is removed, the controller may continue to exist. So it has to release the pawn.
	if (HasAuthority() && reason == EEndPlayReason::RemovedFromWorld)
	{
		DetachFromControllerPendingDestroy();
	}
	Super::EndPlay(reason);
}

void APawn::Destroyed()
{
	DetachFromControllerPendingDestroy();
	SetPlayerState(nullptr);
	Super::Destroyed();
}

void APawn::DetachFromControllerPendingDestroy()
{
	if (Controller && Controller->GetPawn() == this)
	{
		Controller->PawnPendingDestroy(this);
	}
}

void APawn::PossessedBy(AController* newController)
{
	SetOwner(newController);
	Controller = newController;
	ForceNetUpdate();
	if (newController->PlayerState)
	{
		SetPlayerState(newController->PlayerState);
	}
	SetAutonomousProxy(newController->IsPlayerController());
}

void APawn::UnPossessed()
{
	ForceNetUpdate();
	SetPlayerState(nullptr);
	SetOwner(nullptr);
	SetAutonomousProxy(false);
	Controller = nullptr;
	DestroyPlayerInputComponent();
}

void APawn::Restart()
{
	if (UPawnMovementComponent* const movement = GetMovementComponent())
	{
		movement->StopMovementImmediately();
	}
	ConsumeMovementInputVector();
}

void APawn::ReceiveController(AController* controller)
{
	if (Controller != controller)
	{
		Controller = controller;
		OnRep_Controller();
	}
}

void APawn::OnRep_Controller()
{
	if (!Controller)
	{
		DestroyPlayerInputComponent();
	}
}

bool APawn::IsPlayerControlled() const
{
	return PlayerState && !PlayerState->IsABot();
}

bool APawn::IsLocallyControlled() const
{
	return Controller && Controller->IsLocalController();
}

void APawn::SetPlayerState(APlayerState* playerState)
{
	APlayerState* const before = ShownPlayerState.Get();
	if (before && before->PawnPrivate == this)
	{
		before->PawnPrivate = nullptr;
	}
	PlayerState = playerState;
	ShownPlayerState = playerState;
	if (playerState)
	{
		playerState->PawnPrivate = this;
	}
	if (before != playerState)
	{
		OnPlayerStateChanged(playerState, before);
	}
}

void APawn::OnRep_PlayerState()
{
	SetPlayerState(PlayerState);
}

FRotator APawn::GetControlRotation() const
{
	return Controller ? Controller->GetControlRotation() : FRotator::ZeroRotator;
}

FRotator APawn::GetViewRotation() const
{
	return Controller ? Controller->GetControlRotation() : GetActorRotation();
}

FVector APawn::GetPawnViewLocation() const
{
	return GetActorLocation() + FVector(0, 0, BaseEyeHeight);
}

FRotator APawn::GetBaseAimRotation() const
{
	if (const APlayerController* const player = Cast<APlayerController>(Controller.Get()))
	{
		FVector location;
		FRotator rotation;
		player->GetPlayerViewPoint(location, rotation);
		return rotation;
	}
	FRotator rotation = GetViewRotation();
	if (!Controller)
	{
		rotation.Pitch = FRotator::NormalizeAxis(RemoteViewPitch * 360. / 256.);
	}
	return rotation;
}

void APawn::GetActorEyesViewPoint(FVector& outLocation, FRotator& outRotation) const
{
	outLocation = GetPawnViewLocation();
	outRotation = GetViewRotation();
}

void APawn::FaceRotation(FRotator controlRotation, float)
{
	if (bUseControllerRotationPitch || bUseControllerRotationYaw || bUseControllerRotationRoll)
	{
		const FRotator current = GetActorRotation();
		SetActorRotation(FRotator(bUseControllerRotationPitch ? controlRotation.Pitch : current.Pitch,
			bUseControllerRotationYaw ? controlRotation.Yaw : current.Yaw,
			bUseControllerRotationRoll ? controlRotation.Roll : current.Roll));
	}
}

void APawn::SetRemoteViewPitch(float pitch)
{
	RemoteViewPitch = uint8(FMath::RoundToInt(FRotator::ClampAxis(pitch) * 256. / 360.));
}

UPawnMovementComponent* APawn::GetMovementComponent() const
{
	return FindComponentByClass<UPawnMovementComponent>();
}

void APawn::AddMovementInput(FVector worldDirection, float scale, bool force)
{
	if (force || !IsMoveInputIgnored())
	{
		ControlInputVector += worldDirection * scale;
	}
}

FVector APawn::ConsumeMovementInputVector()
{
	LastControlInputVector = Exchange(ControlInputVector, FVector::ZeroVector);
	return LastControlInputVector;
}

bool APawn::IsMoveInputIgnored() const
{
	return Controller && Controller->IsMoveInputIgnored();
}

FVector APawn::GetVelocity() const
{
	if (const UPawnMovementComponent* const movement = GetMovementComponent())
	{
		return movement->Velocity;
	}
	return Super::GetVelocity();
}

float APawn::TakeDamage(float amount, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser)
{
	if (!ShouldTakeDamage(amount, damageEvent, eventInstigator, damageCauser))
	{
		return 0.f;
	}
	const float taken = Super::TakeDamage(amount, damageEvent, eventInstigator, damageCauser);
	if (eventInstigator && eventInstigator != Controller)
	{
		LastHitBy = eventInstigator;
	}
	return taken;
}

bool APawn::ShouldTakeDamage(float amount, const FDamageEvent&, AController*, AActor*) const
{
	return HasAuthority() && bCanBeDamaged && amount != 0.f;
}

void APawn::PreReplication(IRepChangedPropertyTracker& changedPropertyTracker)
{
	Super::PreReplication(changedPropertyTracker);
	if (Controller)
	{
		SetRemoteViewPitch(GetViewRotation().Pitch);
	}
}

void APawn::PostNetReceiveLocationAndRotation()
{
	// On the owning client, the movement component corrects the location instead.
	if (GetLocalRole() == ROLE_SimulatedProxy)
	{
		Super::PostNetReceiveLocationAndRotation();
	}
}

void APawn::PostNetReceiveVelocity(const FVector& velocity)
{
	if (GetLocalRole() == ROLE_SimulatedProxy)
	{
		if (UPawnMovementComponent* const movement = GetMovementComponent())
		{
			movement->Velocity = velocity;
		}
	}
}

bool APawn::IsNetRelevantFor(const AActor* realViewer, const AActor* viewTarget, const FVector& sourceLocation) const
{
	return realViewer == Controller || Super::IsNetRelevantFor(realViewer, viewTarget, sourceLocation);
}

UNetConnection* APawn::GetNetConnection() const
{
	return Controller ? Controller->GetNetConnection() : Super::GetNetConnection();
}

void APawn::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(APawn, PlayerState);
	DOREPLIFETIME(APawn, Controller);
	// The owning client does not need this value, because it has a more recent one.
	DOREPLIFETIME_CONDITION(APawn, RemoteViewPitch, COND_SkipOwner);
}

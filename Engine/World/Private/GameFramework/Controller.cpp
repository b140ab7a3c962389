#include "GameFramework/Controller.h"

#include "Components/SceneComponent.h"
#include "Engine/World.h"
#include "EngineLogs.h"
#include "GameFramework/Character.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/PawnMovementComponent.h"
#include "GameFramework/PlayerState.h"
#include "Net/Replication.h"

AController::AController(const FObjectInitializer& initializer) : Super(initializer)
{
	bHidden = true;
	bOnlyRelevantToOwner = true;
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("TransformComponent0"));
}

void AController::PostInitializeComponents()
{
	Super::PostInitializeComponents();
	GetWorld()->AddController(this);
}

void AController::Destroyed()
{
	if (HasAuthority())
	{
		UnPossess();
	}
	CleanupPlayerState();
	GetWorld()->RemoveController(this);
	Super::Destroyed();
}

void AController::Possess(APawn* pawn)
{
	if (!HasAuthority())
	{
		UE_LOG(LogWorld, Warning, TEXT("%s cannot take over %s: only the server decides that"), *GetName(), *GetNameSafe(pawn));
		return;
	}
	if (!pawn || pawn != Pawn || pawn->GetController() != this)
	{
		OnPossess(pawn);
	}
}

void AController::OnPossess(APawn* pawn)
{
	if (Pawn != pawn)
	{
		UnPossess();
	}
	if (!IsValid(pawn))
	{
		return;
	}
	if (AController* const other = pawn->GetController())
	{
		other->UnPossess();
	}
	pawn->PossessedBy(this);
	SetControlRotation(pawn->GetActorRotation());
	SetPawn(pawn);
	pawn->Restart();
}

void AController::UnPossess()
{
	if (Pawn)
	{
		OnUnPossess();
	}
}

void AController::OnUnPossess()
{
	if (Pawn)
	{
		Pawn->UnPossessed();
		SetPawn(nullptr);
	}
}

void AController::SetPawn(APawn* pawn)
{
	// A controller ticks before its pawn, so that input takes effect in the same frame. The old pawn no longer needs this order.
	if (Pawn && Pawn != pawn)
	{
		Pawn->RemoveTickPrerequisiteActor(this);
		if (UPawnMovementComponent* const movement = Pawn->GetMovementComponent())
		{
			movement->RemoveTickPrerequisiteActor(this);
		}
	}
	if (pawn && Pawn != pawn)
	{
		pawn->AddTickPrerequisiteActor(this);
		if (UPawnMovementComponent* const movement = pawn->GetMovementComponent())
		{
			movement->AddTickPrerequisiteActor(this);
		}
	}
	Pawn = pawn;
	ShownPawn = pawn;
	Character = Cast<ACharacter>(pawn);
}

void AController::OnRep_Pawn()
{
	// Restores the previous pawn, because SetPawn needs it. Replication has already stored the new one in Pawn.
	APawn* const received = Pawn;
	APawn* const before = ShownPawn.Get();
	if (before && before != received && before->Controller == this)
	{
		before->ReceiveController(nullptr);
	}
	Pawn = before;
	SetPawn(received);
}

void AController::PawnPendingDestroy(APawn* pawn)
{
	if (pawn == Pawn)
	{
		UnPossess();
	}
}

void AController::InitPlayerState()
{
	const AGameModeBase* const gameMode = GetWorld()->GetAuthGameMode();
	if (!gameMode)
	{
		return;
	}
	FActorSpawnParameters parameters;
	parameters.Owner = this;
	parameters.Instigator = GetInstigator();
	parameters.ObjectFlags = RF_Transient;
	PlayerState = GetWorld()->SpawnActor<APlayerState>(gameMode->PlayerStateClass.Get(), parameters);
	if (PlayerState && PlayerState->GetPlayerName().IsEmpty())
	{
		PlayerState->SetPlayerName(gameMode->DefaultPlayerName.ToString());
	}
}

void AController::CleanupPlayerState()
{
	// A player state is inactive after its player has left. The game mode keeps it, so it is not destroyed.
	if (PlayerState && HasAuthority() && !PlayerState->IsInactive())
	{
		PlayerState->Destroy();
	}
	PlayerState = nullptr;
}

void AController::OnRep_PlayerState()
{
	if (PlayerState)
	{
		PlayerState->ClientInitialize(this);
	}
}

bool AController::IsLocalController() const
{
	return !IsNetMode(NM_Client);
}

void AController::SetControlRotation(const FRotator& rotation)
{
	ControlRotation = rotation;
	if (RootComponent)
	{
		RootComponent->SetWorldRotation(rotation);
	}
}

void AController::GetPlayerViewPoint(FVector& outLocation, FRotator& outRotation) const
{
	GetActorEyesViewPoint(outLocation, outRotation);
}

void AController::GetActorEyesViewPoint(FVector& outLocation, FRotator& outRotation) const
{
	outLocation = Pawn ? Pawn->GetPawnViewLocation() : GetActorLocation();
	outRotation = GetControlRotation();
}

AActor* AController::GetViewTarget() const
{
	return Pawn ? static_cast<AActor*>(Pawn) : const_cast<AController*>(this);
}

void AController::SetIgnoreMoveInput(bool ignore)
{
	IgnoreMoveInput = uint8(FMath::Max(IgnoreMoveInput + (ignore ? 1 : -1), 0));
}

void AController::SetIgnoreLookInput(bool ignore)
{
	IgnoreLookInput = uint8(FMath::Max(IgnoreLookInput + (ignore ? 1 : -1), 0));
}

void AController::ResetIgnoreInputFlags()
{
	ResetIgnoreMoveInput();
	ResetIgnoreLookInput();
}

void AController::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AController, PlayerState);
	DOREPLIFETIME(AController, Pawn);
}

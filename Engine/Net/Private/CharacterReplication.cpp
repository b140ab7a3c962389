#include "Components/CapsuleComponent.h"
#include "GameFramework/Character.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "Net/Replication.h"

// What other machines know of a character, and the calls by which its moves travel.

void ACharacter::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	// The owning client moves by itself, and hears of it only when the server disagrees
	DOREPLIFETIME_CONDITION(ACharacter, bIsCrouched, COND_SimulatedOnly);
	DOREPLIFETIME_CONDITION(ACharacter, ReplicatedMovementMode, COND_SimulatedOnly);
	DOREPLIFETIME_CONDITION(ACharacter, ReplicatedBasedMovement, COND_SimulatedOnly);
	DOREPLIFETIME(ACharacter, JumpMaxHoldTime);
	DOREPLIFETIME(ACharacter, JumpMaxCount);
}

void ACharacter::PreReplication(IRepChangedPropertyTracker& changedPropertyTracker)
{
	Super::PreReplication(changedPropertyTracker);
	ReplicatedMovementMode = CharacterMovement->PackNetworkMovementMode();
	ReplicatedBasedMovement = CharacterMovement->GetPlace().bIsRelative ? BasedMovement : FBasedMovementInfo();
}

void ACharacter::OnRep_ReplicatedMovementMode()
{
	if (GetLocalRole() == ROLE_SimulatedProxy)
	{
		CharacterMovement->ApplyNetworkMovementMode(ReplicatedMovementMode);
	}
}

void ACharacter::OnRep_ReplicatedBasedMovement()
{
	UPrimitiveComponent* const base = ReplicatedBasedMovement.MovementBase;
	if (GetLocalRole() != ROLE_SimulatedProxy)
	{
		return;
	}
	if (!base)
	{
		// What it stands on from now on does not carry it anywhere. It may have been told before where that is.
		const UPrimitiveComponent* const before = GetMovementBase();
		if (!CharacterMovement->IsMovingOnGround() || (before && before->Mobility == EComponentMobility::Movable))
		{
			SetBase(nullptr);
			PostNetReceiveLocationAndRotation();
		}
		return;
	}
	SetBase(base, ReplicatedBasedMovement.BoneName);
	FTransform place = base->GetSocketTransform(ReplicatedBasedMovement.BoneName);
	place.SetScale3D(FVector::OneVector);
	CharacterMovement->SmoothCorrection(GetActorLocation(), GetActorQuat(),
		place.TransformPosition(ReplicatedBasedMovement.Location),
		place.TransformRotation(ReplicatedBasedMovement.Rotation.Quaternion()));
	SaveBasePlace();
}

void ACharacter::PostNetReceiveLocationAndRotation()
{
	// On a base that moves, only the place relative to it means something
	if (GetLocalRole() == ROLE_SimulatedProxy && !ReplicatedBasedMovement.MovementBase)
	{
		const FRepMovement& received = GetReplicatedMovement();
		CharacterMovement->SmoothCorrection(
			GetActorLocation(), GetActorQuat(), received.Location, received.Rotation.Quaternion());
	}
}

int32 ACharacter::GetFunctionCallspace(UFunction* function, FFrame* stack)
{
	static const TSet<FName> Cheats = {TEXT("ClientCheatWalk"), TEXT("ClientCheatFly"), TEXT("ClientCheatGhost")};
	const int32 callspace = Super::GetFunctionCallspace(function, stack);
	// If only the client flew, the server would fetch it back
	return HasAuthority() && Cheats.Contains(function->GetFName()) ? callspace | FunctionCallspace::Local : callspace;
}

/** Most of them are zero or small; what is left needs no more than a float has. */
static void SerializeSmall(FArchive& archive, double& value)
{
	bool isSet = value != 0;
	archive.SerializeBits(&isSet, 1);
	float small = float(value);
	if (isSet)
	{
		archive << small;
	}
	value = isSet ? small : 0;
}

bool FCharacterMove::NetSerialize(FArchive& archive, UPackageMap*, bool& outSuccess)
{
	archive << TimeStamp << DeltaTime << Flags << MovementMode;
	for (double* const value :
		{&Acceleration.X, &Acceleration.Y, &Acceleration.Z, &ControlRotation.Pitch, &ControlRotation.Yaw, &ControlRotation.Roll})
	{
		SerializeSmall(archive, *value);
	}
	bool hasPlace = Place.bIsRelative || !Place.Location.IsZero();
	archive.SerializeBits(&hasPlace, 1);
	if (hasPlace)
	{
		archive << Place.Location;
		archive.SerializeBits(&Place.bIsRelative, 1);
		if (Place.bIsRelative)
		{
			UObject* base = Place.Base.Get();
			archive << base;
			Place.Base = Cast<UPrimitiveComponent>(base);
		}
	}
	outSuccess = !archive.IsError();
	return true;
}

void ACharacter::ServerMove_Implementation(const TArray<FCharacterMove>& moves)
{
	CharacterMovement->ServerMove(moves);
}

void ACharacter::ClientAckMove_Implementation(double timeStamp)
{
	CharacterMovement->ClientAckMove(timeStamp);
}

void ACharacter::ClientAdjustPosition_Implementation(const FCharacterMoveCorrection& correction)
{
	CharacterMovement->ClientAdjustPosition(correction);
}

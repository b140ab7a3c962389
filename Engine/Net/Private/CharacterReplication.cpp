#include "Components/CapsuleComponent.h"
#include "GameFramework/Character.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "Net/Replication.h"

// Replicated state of a character, and the remote calls that carry its moves

void ACharacter::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	// The owning client predicts these members itself. The server corrects that client only when the results differ.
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
		// The character has left a movable base, for example by jumping. From now on, its world location applies again.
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
	// On a movable base, the position is sent relative to the base, and OnRep_ReplicatedBasedMovement applies it instead.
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
	// Runs these cheats on the server too. Otherwise, the server would correct the client's position.
	return HasAuthority() && Cheats.Contains(function->GetFName()) ? callspace | FunctionCallspace::Local : callspace;
}

/** Serializes zero as a single bit, and other values as a float, which is precise enough for accelerations and rotations. */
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

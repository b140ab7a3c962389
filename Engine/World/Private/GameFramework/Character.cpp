#include "GameFramework/Character.h"

#include "Components/CapsuleComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/DamageEvents.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/Controller.h"

const FName ACharacter::MeshComponentName(TEXT("CharacterMesh0"));
const FName ACharacter::CharacterMovementComponentName(TEXT("CharMoveComp"));
const FName ACharacter::CapsuleComponentName(TEXT("CollisionCylinder"));

ACharacter::ACharacter(const FObjectInitializer& initializer) : Super(initializer)
{
	bUseControllerRotationYaw = true;

	CapsuleComponent = CreateDefaultSubobject<UCapsuleComponent>(CapsuleComponentName);
	CapsuleComponent->InitCapsuleSize(34.f, 88.f);
	CapsuleComponent->SetCollisionProfileName(TEXT("Pawn"));
	CapsuleComponent->CanCharacterStepUpOn = ECB_No;
	RootComponent = CapsuleComponent;

	CharacterMovement = CreateDefaultSubobject<UCharacterMovementComponent>(CharacterMovementComponentName);
	CharacterMovement->UpdatedComponent = CapsuleComponent;

	Mesh = CreateDefaultSubobject<USkeletalMeshComponent>(MeshComponentName);
	if (Mesh)
	{
		Mesh->SetupAttachment(CapsuleComponent);
		Mesh->SetCollisionProfileName(TEXT("CharacterMesh"));
		Mesh->SetGenerateOverlapEvents(false);
	}
}

UPawnMovementComponent* ACharacter::GetMovementComponent() const
{
	return CharacterMovement;
}

void ACharacter::PostInitializeComponents()
{
	Super::PostInitializeComponents();
	if (Mesh)
	{
		CacheInitialMeshOffset(Mesh->GetRelativeLocation(), Mesh->GetRelativeRotation());
	}
	// A controller sets the movement mode when it possesses the character. Without a controller, the mode is set here.
	if (!Controller && CharacterMovement->bRunPhysicsWithNoController)
	{
		CharacterMovement->SetDefaultMovementMode();
	}
}

float ACharacter::GetDefaultHalfHeight() const
{
	return GetDefault<ACharacter>(GetClass())->CapsuleComponent->GetScaledCapsuleHalfHeight();
}

void ACharacter::GetSimpleCollisionCylinder(float& outRadius, float& outHalfHeight) const
{
	CapsuleComponent->GetScaledCapsuleSize(outRadius, outHalfHeight);
}

void ACharacter::CacheInitialMeshOffset(FVector translation, FRotator rotation)
{
	BaseTranslationOffset = translation;
	BaseRotationOffset = rotation.Quaternion();
}

void ACharacter::PossessedBy(AController* newController)
{
	Super::PossessedBy(newController);
	CharacterMovement->ResetPredictionData_Server();
	if (CharacterMovement->MovementMode == MOVE_None)
	{
		CharacterMovement->SetDefaultMovementMode();
	}
}

void ACharacter::UnPossessed()
{
	Super::UnPossessed();
	CharacterMovement->ResetPredictionData_Client();
	CharacterMovement->ResetPredictionData_Server();
	// The next controller must not inherit pressed keys.
	StopJumping();
	ConsumeMovementInputVector();
}

void ACharacter::PawnClientRestart()
{
	CharacterMovement->StopMovementImmediately();
	CharacterMovement->ResetPredictionData_Client();
	if (CharacterMovement->MovementMode == MOVE_None)
	{
		CharacterMovement->SetDefaultMovementMode();
	}
	Super::PawnClientRestart();
}

void ACharacter::FaceRotation(FRotator controlRotation, float deltaTime)
{
	// If the character turns in the direction of its movement, it does not turn with the view.
	if (!CharacterMovement->bOrientRotationToMovement)
	{
		Super::FaceRotation(controlRotation, deltaTime);
	}
}

void ACharacter::OnMovementModeChanged(EMovementMode, uint8)
{
	if (!bPressedJump || !CharacterMovement->IsFalling())
	{
		ResetJumpState();
	}
}

void ACharacter::Landed(const FHitResult& hit)
{
	LandedDelegate.Broadcast(hit);
}

void ACharacter::LaunchCharacter(FVector velocity, bool overrideXY, bool overrideZ)
{
	const FVector current = GetVelocity();
	if (!overrideXY)
	{
		velocity.X += current.X;
		velocity.Y += current.Y;
	}
	if (!overrideZ)
	{
		velocity.Z += current.Z;
	}
	CharacterMovement->Launch(velocity);
}

void ACharacter::ApplyDamageMomentum(float, const FDamageEvent& damageEvent, APawn* instigator, AActor*)
{
	const UDamageType* const type =
		damageEvent.DamageTypeClass ? damageEvent.DamageTypeClass.GetDefaultObject() : GetDefault<UDamageType>();
	if (type->DamageImpulse > 0)
	{
		FHitResult hit;
		FVector direction;
		damageEvent.GetBestHitInfo(this, instigator, hit, direction);
		CharacterMovement->AddImpulse(direction * type->DamageImpulse, !type->bScaleMomentumByMass);
	}
}

/** Makes the character tick after its base. Otherwise the character would be one frame behind the base. */
static void SetMovesAfter(FTickFunction& tick, const UPrimitiveComponent* base, bool isAfter)
{
	AActor* const carrier = base && base->Mobility == EComponentMobility::Movable ? base->GetOwner() : nullptr;
	if (!carrier)
	{
		return;
	}
	const auto set = [&tick, isAfter](UObject* owner, FTickFunction& other)
	{
		// Skips tick functions of later tick groups. If the character waited for them, it would also tick in the later group.
		if (other.bCanEverTick && other.TickGroup <= tick.TickGroup)
		{
			isAfter ? tick.AddPrerequisite(owner, other) : tick.RemovePrerequisite(owner, other);
		}
	};
	set(carrier, carrier->PrimaryActorTick);
	for (UActorComponent* const component : carrier->GetComponents())
	{
		set(component, component->PrimaryComponentTick);
	}
}

void ACharacter::SetBase(UPrimitiveComponent* newBase, FName bone)
{
	if (newBase && (newBase->GetOwner() == this || newBase->IsAttachedTo(CapsuleComponent)))
	{
		newBase = nullptr;
	}
	if (newBase == BasedMovement.MovementBase && bone == BasedMovement.BoneName)
	{
		return;
	}
	SetMovesAfter(CharacterMovement->PrimaryComponentTick, BasedMovement.MovementBase, false);
	SetMovesAfter(CharacterMovement->PrimaryComponentTick, newBase, true);
	BasedMovement.MovementBase = newBase;
	BasedMovement.BoneName = newBase ? bone : NAME_None;
	SaveBasePlace();
}

void ACharacter::SaveBasePlace()
{
	const UPrimitiveComponent* const base = BasedMovement.MovementBase;
	if (base && base->Mobility == EComponentMobility::Movable)
	{
		LastBaseTransform = base->GetSocketTransform(BasedMovement.BoneName);
		LastBaseTransform.SetScale3D(FVector::OneVector);
		BasedMovement.Location = LastBaseTransform.InverseTransformPosition(GetActorLocation());
		BasedMovement.Rotation = LastBaseTransform.InverseTransformRotation(GetActorQuat()).Rotator();
	}
}

bool ACharacter::CanCrouch() const
{
	return !bIsCrouched && CharacterMovement->MovementState.bCanCrouch && !CapsuleComponent->IsSimulatingPhysics();
}

void ACharacter::Crouch(bool)
{
	if (CanCrouch())
	{
		CharacterMovement->bWantsToCrouch = true;
	}
}

void ACharacter::UnCrouch(bool)
{
	CharacterMovement->bWantsToCrouch = false;
}

void ACharacter::OnStartCrouch(float halfHeightAdjust, float)
{
	const ACharacter* const defaults = GetDefault<ACharacter>(GetClass());
	BaseEyeHeight = CrouchedEyeHeight;
	if (Mesh && defaults->Mesh)
	{
		// Crouching lowers the capsule's center. The mesh is raised by the same distance, so that the feet stay on the ground.
		FVector location = Mesh->GetRelativeLocation();
		location.Z = defaults->Mesh->GetRelativeLocation().Z + halfHeightAdjust;
		Mesh->SetRelativeLocation(location);
		BaseTranslationOffset.Z = location.Z;
	}
}

void ACharacter::OnEndCrouch(float, float)
{
	const ACharacter* const defaults = GetDefault<ACharacter>(GetClass());
	BaseEyeHeight = defaults->BaseEyeHeight;
	if (Mesh && defaults->Mesh)
	{
		FVector location = Mesh->GetRelativeLocation();
		location.Z = defaults->Mesh->GetRelativeLocation().Z;
		Mesh->SetRelativeLocation(location);
		BaseTranslationOffset.Z = location.Z;
	}
}

void ACharacter::OnRep_IsCrouched()
{
	CharacterMovement->bWantsToCrouch = bIsCrouched;
	if (bIsCrouched)
	{
		CharacterMovement->Crouch(true);
	}
	else
	{
		CharacterMovement->UnCrouch(true);
	}
	// The location may have been received before the capsule got its new height. So it is applied again.
	PostNetReceiveLocationAndRotation();
}

void ACharacter::Jump()
{
	bPressedJump = true;
	JumpKeyHoldTime = 0.f;
}

void ACharacter::StopJumping()
{
	bPressedJump = false;
	ResetJumpState();
}

void ACharacter::ResetJumpState()
{
	bPressedJump = false;
	bWasJumping = false;
	JumpKeyHoldTime = 0.f;
	if (!CharacterMovement->IsFalling())
	{
		JumpCurrentCount = 0;
	}
}

bool ACharacter::CanJumpInternal_Implementation() const
{
	return !bIsCrouched && CharacterMovement->CanAttemptJump() && HasJumpLeft();
}

bool ACharacter::HasJumpLeft() const
{
	if (bWasJumping && JumpMaxHoldTime > 0)
	{
		// The character is already jumping. It rises higher if the key is held, until JumpMaxHoldTime is over.
		return bPressedJump && JumpKeyHoldTime < JumpMaxHoldTime && JumpCurrentCount <= JumpMaxCount;
	}
	// A fall off an edge uses up the first jump. Otherwise, the character could jump in the air.
	const bool fellOff = JumpCurrentCount == 0 && CharacterMovement->IsFalling();
	return JumpCurrentCount + (fellOff ? 1 : 0) < JumpMaxCount;
}

void ACharacter::CheckJumpInput(float)
{
	if (!bPressedJump)
	{
		return;
	}
	if (JumpCurrentCount == 0 && CharacterMovement->IsFalling())
	{
		++JumpCurrentCount;
	}
	const bool jumped = CanJump() && CharacterMovement->DoJump(bClientUpdating);
	if (jumped && !bWasJumping)
	{
		++JumpCurrentCount;
		OnJumped();
	}
	bWasJumping = jumped;
}

void ACharacter::ClearJumpInput(float deltaTime)
{
	if (bPressedJump)
	{
		JumpKeyHoldTime += deltaTime;
		bPressedJump = JumpKeyHoldTime < JumpMaxHoldTime;
	}
	else
	{
		bWasJumping = false;
	}
}

void ACharacter::ClientCheatWalk_Implementation()
{
	CharacterMovement->bCheatFlying = false;
	CharacterMovement->bCheatGhost = false;
	SetActorEnableCollision(true);
	CharacterMovement->SetMovementMode(MOVE_Falling);
}

void ACharacter::ClientCheatFly_Implementation()
{
	CharacterMovement->bCheatFlying = true;
	CharacterMovement->bCheatGhost = false;
	SetActorEnableCollision(true);
	CharacterMovement->SetMovementMode(MOVE_Flying);
}

void ACharacter::ClientCheatGhost_Implementation()
{
	CharacterMovement->bCheatFlying = true;
	CharacterMovement->bCheatGhost = true;
	SetActorEnableCollision(false);
	CharacterMovement->SetMovementMode(MOVE_Flying);
}

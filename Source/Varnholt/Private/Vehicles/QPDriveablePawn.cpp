#include "Vehicles/QPDriveablePawn.h"

#include "Camera/CameraComponent.h"
#include "Camera/CameraTypes.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/NetConnection.h"
#include "Engine/World.h"
#include "Framework/QPGameplayTags.h"
#include "GameFramework/SpringArmComponent.h"
#include "InputActionValue.h"
#include "Net/Replication.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Player/QPPlayerController.h"
#include "VarnholtLog.h"

AQPDriveablePawn::AQPDriveablePawn()
{
	PrimaryActorTick.bCanEverTick = true;
}

void AQPDriveablePawn::PreInitializeComponents()
{
	Super::PreInitializeComponents();
	mSpringArmComponent = FindComponentByClass<USpringArmComponent>();
	mCameraComponent = FindComponentByClass<UCameraComponent>();
	for (UActorComponent* const part : GetCameraParts())
	{
		part->bAutoActivate = false;
		part->SetComponentTickEnabled(false);
	}
}

void AQPDriveablePawn::EndPlay(const EEndPlayReason::Type reason)
{
	// Checks all attached characters for the driver, because a client may destroy the pawn before it has received mDriver.
	TArray<AActor*> bodies;
	GetAttachedActors(bodies);
	bodies.AddUnique(mDriver);
	for (AActor* const actor : bodies)
	{
		AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(actor);
		if (body && body->GetDrivenVehicle() == this)
		{
			body->StopDriving(this);
		}
	}
	DestroyPlayerInputComponent();
	Super::EndPlay(reason);
}

void AQPDriveablePawn::Destroyed()
{
	if (HasAuthority() && mDriver && !GetWorld()->bIsTearingDown)
	{
		DriverLeave();
	}
	Super::Destroyed();
}

void AQPDriveablePawn::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPDriveablePawn, mDriver);
	DOREPLIFETIME(AQPDriveablePawn, mIsPossessed);
	DOREPLIFETIME(AQPDriveablePawn, mIsDriving);
	DOREPLIFETIME_WITH_PARAMS(AQPDriveablePawn, mPropertyReplicator, FDoRepLifetimeParams{.bIsPushBased = true});
}

bool AQPDriveablePawn::IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty*) const
{
	const APlayerController* const owner = Cast<APlayerController>(GetOwner());
	return owner && owner == connection->PlayerController;
}

// Seat and driver

bool AQPDriveablePawn::HasActiveDriver() const
{
	return mIsPossessed && IsValid(mDriver.Get());
}

bool AQPDriveablePawn::CanDriverEnter(AQPCharacterPlayer* character) const
{
	return !HasActiveDriver() && !(character && character->IsDrivingVehicle());
}

bool AQPDriveablePawn::CanLeaveVehicle(AQPCharacterPlayer* character) const
{
	const AQPPlayerController* const controller = IsValid(character) ? character->GetQPPlayerController() : nullptr;
	return !controller || !controller->GetIsPhotoMode();
}

bool AQPDriveablePawn::DriverEnter(AQPCharacterPlayer* character)
{
	if (!HasAuthority())
	{
		UE_LOG(LogGame, Warning, TEXT("%s::DriverEnter() called on client."), *GetName());
		return false;
	}
	if (!CanDriverEnter(character))
	{
		UE_LOG(LogGame, Warning, TEXT("%s::DriverEnter() called but CanEnter() returns false."), *GetName());
		return false;
	}
	if (IsValid(mDriver.Get()))
	{
		// The player of the previous driver has left the game. Otherwise, CanDriverEnter() would have returned false.
		DriverLeave();
	}
	check(character);
	AQPCharacterPlayer* const previous = Exchange(mDriver, character);
	AController* const controller = character->GetController();
	character->StartDriving(this);
	if (controller)
	{
		controller->Possess(this);
	}
	character->SetOwner(this);
	OnRep_Driver(previous);
	SetDriving(true);
	return true;
}

bool AQPDriveablePawn::DriverLeave(bool keepDriving)
{
	if (!HasAuthority())
	{
		UE_LOG(LogGame, Warning, TEXT("%s::DriverLeave() called on client."), *GetName());
		return false;
	}
	LeavesVehicle();
	AController* const controller = GetController();
	if (controller)
	{
		controller->UnPossess();
	}
	AQPCharacterPlayer* const driver = mDriver;
	if (IsValid(driver))
	{
		PlaceExitingDriver();
		mDriver = nullptr;
		driver->StopDriving(this);
		driver->SetOwner(controller);
		if (controller)
		{
			controller->Possess(driver);
		}
	}
	mDriver = nullptr;
	OnRep_Driver(driver);
	if (!keepDriving)
	{
		SetDriving(false);
	}
	return true;
}

void AQPDriveablePawn::Server_DriverLeave_Implementation()
{
	DriverLeave();
}

void AQPDriveablePawn::PlaceExitingDriver()
{
	if (IsValid(mDriver.Get()))
	{
		FVector place;
		FRotator rotation;
		GetSafeExitLocation(mDriver, mDriverExitOffset, place, rotation);
		mDriver->DetachFromActor(FDetachmentTransformRules::KeepWorldTransform);
		mDriver->SetActorLocationAndRotation(place, rotation, false, nullptr, ETeleportType::TeleportPhysics);
	}
}

bool AQPDriveablePawn::GetSafeExitLocation(
	const AQPCharacterPlayer* exitingCharacter, const FVector& exitOffset, FVector& out_location, FRotator& out_rotation) const
{
	constexpr float Gap = 0.1f;
	constexpr double Drop = 300;
	constexpr double AboveRoof = 5;
	check(exitingCharacter);
	check(exitingCharacter->GetCapsuleComponent());
	check(GetWorld());
	FVector center;
	FVector extent;
	GetActorBounds(true, center, extent);
	const FRotator heading(0, RootComponent->GetComponentRotation().Yaw, 0);
	out_rotation = heading;

	FCollisionQueryParams params(TEXT("SafeExit"), false, this);
	params.AddIgnoredActor(exitingCharacter);
	const FCollisionShape body = exitingCharacter->GetCapsuleComponent()->GetCollisionShape(Gap);
	FHitResult hit;
	const auto isBlocked = [&](const FVector& from, const FVector& to)
	{ return GetWorld()->SweepSingleByChannel(hit, from, to, FQuat::Identity, ECC_Pawn, body, params); };
	for (const double side : {1., -1.})
	{
		const FVector place = RootComponent->GetComponentLocation() + heading.RotateVector(exitOffset * FVector(1, side, 1));
		if (!isBlocked(center, place))
		{
			out_location = place;
			return true;
		}
		// If the place is blocked, tries to put the character on top of the obstacle.
		if (isBlocked(place + FVector(0, 0, Drop), place) && hit.Distance > 0)
		{
			out_location = hit.Location;
			return true;
		}
	}
	out_location = center + FVector(0, 0, extent.GetMax() + AboveRoof);
	return false;
}

void AQPDriveablePawn::AttachDriver(AQPCharacterPlayer* driver)
{
	if (mShouldAttachDriver)
	{
		driver->AttachToActor(this, FAttachmentTransformRules::SnapToTargetIncludingScale, mDriverSeatSocket);
		driver->GetMesh3P()->AddTickPrerequisiteActor(this);
		driver->TransitionToCameraMode(ECameraMode::ECM_ThirdPerson);
		driver->UpdatePlayerVisibility();
	}
}

void AQPDriveablePawn::UpdatePlayerStatus()
{
	if (IsValid(mDriver.Get()))
	{
		mDriver->UpdatePlayerStatus();
	}
}

void AQPDriveablePawn::SetDriving(bool isDriving)
{
	if (mIsDriving != isDriving)
	{
		mIsDriving = isDriving;
		OnDrivingStatusChanged();
	}
}

void AQPDriveablePawn::OnRep_Driver(AQPCharacterPlayer* previousDriver)
{
	UpdatePlayerStatus();
	if (!mDriver)
	{
		ReceiveOnDriverLeave();
	}
}

void AQPDriveablePawn::OnRep_IsDriving()
{
	OnDrivingStatusChanged();
	UpdatePlayerStatus();
}

void AQPDriveablePawn::PossessedBy(AController* newController)
{
	Super::PossessedBy(newController);
	mIsPossessed = true;
	mPropertyReplicator.InvalidateRelevantPropertiesCache();
	UpdatePlayerStatus();
}

void AQPDriveablePawn::UnPossessed()
{
	Super::UnPossessed();
	mIsPossessed = false;
	mPropertyReplicator.InvalidateRelevantPropertiesCache();
	UpdatePlayerStatus();
}

void AQPDriveablePawn::OnRep_PlayerState()
{
	Super::OnRep_PlayerState();
	UpdatePlayerStatus();
}

UQPGameUI* AQPDriveablePawn::GetGameUI() const
{
	const AQPPlayerController* const controller = GetController<AQPPlayerController>();
	return controller ? controller->GetGameUI() : nullptr;
}

void AQPDriveablePawn::CalcCamera(float deltaTime, FMinimalViewInfo& inOutView)
{
	const float fieldOfView = inOutView.FOV;
	Super::CalcCamera(deltaTime, inOutView);
	inOutView.FOV = fieldOfView;
}

// Input mappings and camera are active while the pawn has an input component, which exists only on the driver's computer.

void AQPDriveablePawn::SetupPlayerInputComponent(UInputComponent* inputComponent)
{
	Super::SetupPlayerInputComponent(inputComponent);
	if (!IsLocallyControlled())
	{
		return;
	}
	if (AQPPlayerController* const controller = GetController<AQPPlayerController>())
	{
		mControllerWithKeys = controller;
		controller->SetMappingContextBound(mMappingContext, true, mMappingContextPriority);
	}
	AddInputBindings(inputComponent);
	ActivateCameraComponents();
}

void AQPDriveablePawn::DestroyPlayerInputComponent()
{
	Super::DestroyPlayerInputComponent();
	if (AQPPlayerController* const controller = mControllerWithKeys.Get())
	{
		// On a bad connection, the player may already control another vehicle with the same keys when the client learns that this one was
		// left.
		const AQPDriveablePawn* const next = controller->GetPawn<AQPDriveablePawn>();
		const bool isInUse =
			next && next != this && next->mControllerWithKeys == controller && next->mMappingContext == mMappingContext;
		if (!isInUse)
		{
			controller->SetMappingContextBound(mMappingContext, false, 0);
		}
		DeactivateCameraComponents();
	}
	mControllerWithKeys = nullptr;
}

void AQPDriveablePawn::AddInputBindings(UInputComponent* inputComponent)
{
	if (UQPEnhancedInputComponent* const input = Cast<UQPEnhancedInputComponent>(inputComponent))
	{
		input->BindActionByTag(
			FQPGameplayTags::Input.Vehicle_LeaveVehicle, ETriggerEvent::Triggered, this, &AQPDriveablePawn::Input_LeaveVehicle);
	}
}

void AQPDriveablePawn::Input_LeaveVehicle(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero() && CanLeaveVehicle(mDriver))
	{
		Server_DriverLeave();
		LeavesVehicle();
	}
}

TArray<UActorComponent*> AQPDriveablePawn::GetCameraParts() const
{
	TArray<UActorComponent*> parts = {mSpringArmComponent, mCameraComponent};
	parts.Remove(nullptr);
	return parts;
}

void AQPDriveablePawn::ActivateCameraComponents()
{
	for (UActorComponent* const part : GetCameraParts())
	{
		part->Activate();
	}
}

void AQPDriveablePawn::DeactivateCameraComponents()
{
	for (UActorComponent* const part : GetCameraParts())
	{
		part->Deactivate();
	}
}

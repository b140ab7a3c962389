#include "Components/LightComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Framework/QPGameplayTags.h"
#include "GameFramework/SpringArmComponent.h"
#include "HAL/IConsoleManager.h"
#include "InputActionValue.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Player/QPPlayerController.h"
#include "Settings/QPGameUserSettings.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleMovementComponent.h"

// Input of the driver. Some handlers are also called with an empty value when the input ends.

static TAutoConsoleVariable<float> MaxPitchForYawFollow(TEXT("QPWheeledVehicle.MaxPitchForYawFollow"), 65.f,
	TEXT("Maximum pitch under which the camera will automatically follow the rotation of the vehicle. \n"), ECVF_Scalability);

void AQPWheeledVehicle::SetupPlayerInputComponent(UInputComponent* inputComponent)
{
	Super::SetupPlayerInputComponent(inputComponent);
	mIsDriverLeaving = false;
	if (IsLocallyControlled())
	{
		Multicast_OnVehicleEntered_Implementation(mDriver);
	}
}

void AQPWheeledVehicle::AddInputBindings(UInputComponent* inputComponent)
{
	Super::AddInputBindings(inputComponent);
	UQPEnhancedInputComponent* const input = Cast<UQPEnhancedInputComponent>(inputComponent);
	if (!input)
	{
		return;
	}
	const FQPGameplayTags::FInputTags& tags = FQPGameplayTags::Input;
	const struct
	{
		const FGameplayTag& Tag;
		bool HearsEnd;
		void (AQPWheeledVehicle::*Handler)(const FInputActionValue&);
	} actions[] = {
		{tags.Vehicle_WheeledVehicle_ThrottleSteerAxis, true, &AQPWheeledVehicle::Input_ThrottleSteer},
		{tags.Vehicle_WheeledVehicle_GamepadThrottle, true, &AQPWheeledVehicle::Input_GamepadThrottle},
		{tags.Vehicle_WheeledVehicle_GamepadBrake, true, &AQPWheeledVehicle::Input_GamepadBrake},
		{tags.Vehicle_WheeledVehicle_GamepadSteer, true, &AQPWheeledVehicle::Input_GamepadSteer},
		{tags.PlayerMovement_LookAxis, false, &AQPWheeledVehicle::Input_LookAxis},
		{tags.Vehicle_Handbrake, true, &AQPWheeledVehicle::Input_Handbrake},
		{tags.Vehicle_Honk, false, &AQPWheeledVehicle::Input_Honk},
		{tags.Vehicle_ToggleCamera, false, &AQPWheeledVehicle::Input_ToggleCamera},
		{tags.Vehicle_ToggleLights, false, &AQPWheeledVehicle::Input_ToggleLights},
		{tags.Vehicle_WheeledVehicle_OpenRecorder, false, &AQPWheeledVehicle::Input_OpenRecorder},
	};
	for (const auto& action : actions)
	{
		input->BindActionByTag(action.Tag, ETriggerEvent::Triggered, this, action.Handler);
		if (action.HearsEnd)
		{
			input->BindActionByTag(action.Tag, ETriggerEvent::Completed, this, action.Handler);
		}
	}
}

void AQPWheeledVehicle::MoveForward(float throttle, float brake)
{
	const bool hasFuel = HasFuel();
	mVehicleMovement->bReverseAsBrake = hasFuel;
	mVehicleMovement->SetThrottleInput(hasFuel ? FMath::Clamp(throttle, 0.f, 1.f) : 0.f);
	mVehicleMovement->SetBrakeInput(FMath::Clamp(brake, 0.f, 1.f));
}

void AQPWheeledVehicle::MoveRight(float steering)
{
	mVehicleMovement->SetSteeringInput(steering);
}

void AQPWheeledVehicle::Input_ThrottleSteer(const FInputActionValue& actionValue)
{
	if (!mIsDriverLeaving)
	{
		const FVector value = actionValue.Get<FVector>();
		MoveForward(float(value.X), float(value.Z));
		MoveRight(float(value.Y));
	}
}

void AQPWheeledVehicle::Input_GamepadThrottle(const FInputActionValue& actionValue)
{
	if (!mIsDriverLeaving)
	{
		MoveForward(actionValue.Get<float>(), 0.f);
	}
}

void AQPWheeledVehicle::Input_GamepadBrake(const FInputActionValue& actionValue)
{
	if (!mIsDriverLeaving)
	{
		MoveForward(0.f, actionValue.Get<float>());
	}
}

void AQPWheeledVehicle::Input_GamepadSteer(const FInputActionValue& actionValue)
{
	if (!mIsDriverLeaving)
	{
		MoveRight(actionValue.Get<float>());
	}
}

void AQPWheeledVehicle::Input_Handbrake(const FInputActionValue& actionValue)
{
	if (!mIsDriverLeaving)
	{
		mVehicleMovement->SetHandbrakeInput(actionValue.IsNonZero());
	}
}

void AQPWheeledVehicle::StopVehicle()
{
	mVehicleMovement->bReverseAsBrake = false;
	mVehicleMovement->SetBrakeInput(1.f);
	mVehicleMovement->SetThrottleInput(0.f);
	mVehicleMovement->SetHandbrakeInput(true);
}

bool AQPWheeledVehicle::ShouldStopVehicle() const
{
	constexpr int32 Slow = 5;
	return mVehicleMovement->IsHandbrakeHeld() && FMath::Abs(mVehicleMovement->GetModifiedThrottleInput()) <= 0.01f &&
		   mSpeedInKMH < Slow;
}

void AQPWheeledVehicle::TurnOverVehicle()
{
	SetActorRotation(FRotator(0, GetActorRotation().Yaw, 0), ETeleportType::TeleportPhysics);
	mVehicleMovement->SetSleeping(false);
}

// Horn, lights and route recorder

void AQPWheeledVehicle::Input_Honk(const FInputActionValue& actionValue)
{
	Server_SetHonkStatus(actionValue.IsNonZero());
}

void AQPWheeledVehicle::Server_SetHonkStatus_Implementation(bool isActive)
{
	mVehicleHonkOn = isActive;
	OnHonkStatusChanged();
}

void AQPWheeledVehicle::Input_ToggleLights(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		Server_SetVehicleLightsOn(!mVehicleLightsOn);
	}
}

void AQPWheeledVehicle::Server_SetVehicleLightsOn_Implementation(bool isActive)
{
	mVehicleLightsOn = isActive;
	OnVehicleLightStatusChanged();
}

void AQPWheeledVehicle::OnVehicleLightStatusChanged_Implementation()
{
	for (const TArray<TObjectPtr<ULightComponent>>* const lights : {&mVehicleHeadlights, &mVehicleTailLights})
	{
		for (ULightComponent* const light : *lights)
		{
			light->SetVisibility(mVehicleLightsOn);
		}
	}
}

void AQPWheeledVehicle::Input_OpenRecorder(const FInputActionValue& actionValue)
{
	const AQPPlayerController* const controller = GetController<AQPPlayerController>();
	if (actionValue.IsNonZero() && controller && !controller->GetDisabledInputGate().mVehicleRecording)
	{
		OnOpenRecorderMenu();
	}
}

void AQPWheeledVehicle::Input_ToggleCamera(const FInputActionValue& actionValue)
{
	if (!actionValue.IsNonZero() || !mSpringArmComponent)
	{
		return;
	}
	mIsCameraLocked = !mIsCameraLocked;
	mSpringArmComponent->bEnableCameraRotationLag = mIsCameraLocked;
	if (mIsCameraLocked)
	{
		mSpringArmComponent->SetRelativeRotation(mDefaultLockedSprintArmRotation);
	}
}

void AQPWheeledVehicle::Input_LookAxis(const FInputActionValue& actionValue)
{
	constexpr double Steepest = 89.9;
	if (mIsCameraLocked || mIsMenuOpen || !mSpringArmComponent)
	{
		return;
	}
	const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	const double up = settings && settings->GetBoolOptionValue(TEXT("QP.InvertLook")) ? -1 : 1;
	const FVector2D value = actionValue.Get<FVector2D>();
	const FRotator before = mSpringArmComponent->GetRelativeRotation();
	FRotator view(
		FMath::Clamp(FRotator::NormalizeAxis(before.Pitch + value.Y * up), -Steepest, Steepest), before.Yaw + value.X, 0);
	// When looking steeply up or down, the view does not turn with the vehicle.
	const bool follows = FMath::Abs(view.Pitch) <= MaxPitchForYawFollow.GetValueOnGameThread();
	if (follows != bool(mSpringArmComponent->bInheritYaw))
	{
		mSpringArmComponent->bInheritYaw = follows;
		const double heading = mSpringArmComponent->GetAttachParent()
								   ? mSpringArmComponent->GetAttachParent()->GetComponentRotation().Yaw
								   : GetActorRotation().Yaw;
		view.Yaw += follows ? -heading : heading;
	}
	mSpringArmComponent->SetRelativeRotation(view);
}

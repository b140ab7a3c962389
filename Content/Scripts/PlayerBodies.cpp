// Movement animations, drowning, and the camera while walking and sliding.

#include "PlayerBodies.h"

#include "Animation/AnimMontage.h"
#include "Camera/PlayerCameraManager.h"
#include "CameraAnimationCameraModifier.h"
#include "Character/QPAnimPlayer.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "GameFramework/PlayerController.h"
#include "Settings/QPGameUserSettings.h"
#include "UObject/WeakObjectPtr.h"

bool IsUnderWater(const AQPCharacterPlayer& body)
{
	constexpr float Submerged = 0.89f;
	const UQPCharacterMovementComponent& movement = *body.GetQPMovementComponent();
	return movement.IsSwimming() && movement.ImmersionDepth() > Submerged;
}

namespace
{
	/** Minimum speed of a character who takes steps, in cm/s. */
	constexpr double LeastSpeed = 50;

	/** Loads an asset once and keeps it, for functions that run in every frame for every player. */
	template <typename T>
	class TFoundOnce
	{
	public:
		explicit TFoundOnce(const TCHAR* path) : Path(path) {}
		T* Get()
		{
			if (!Found.IsValid())
			{
				Found = LoadObject<T>(nullptr, Path);
			}
			return Found.Get();
		}

	private:
		const TCHAR* const Path;
		TWeakObjectPtr<T> Found;
	};

	// Movement animations. Each computer plays them, with their sounds, for all characters that it shows.

	void SetPlaying(UAnimInstance* animation, UAnimMontage* montage, bool isPlaying)
	{
		if (!isPlaying)
		{
			animation->Montage_Stop(0.f, montage);
		}
		else if (!animation->Montage_IsPlaying(montage))
		{
			animation->Montage_Play(montage, 1.f, EMontagePlayReturnType::MontageLength, 0.f, false);
		}
	}

	void Move(UQPAnimPlayer* animation, float deltaSeconds)
	{
		static TFoundOnce<UAnimMontage> walk(TEXT("/Game/Players/Montage_Walk.Montage_Walk"));
		static TFoundOnce<UAnimMontage> fall(TEXT("/Game/Players/Montage_Fall.Montage_Fall"));
		static TFoundOnce<UAnimMontage> land(TEXT("/Game/Players/Montage_Land.Montage_Land"));
		constexpr double WalkSpeed = 500;

		const ACharacter* const body = Cast<ACharacter>(animation->TryGetPawnOwner());
		if (!body)
		{
			return;
		}
		const bool isFalling = body->GetCharacterMovement()->IsFalling();
		if (animation->Montage_IsPlaying(fall.Get()) && !isFalling)
		{
			SetPlaying(animation, land.Get(), body->GetCharacterMovement()->IsMovingOnGround());
		}
		SetPlaying(animation, fall.Get(), isFalling);
		const double speed = animation->GetVelocity().Size2D();
		SetPlaying(animation, walk.Get(), body->GetCharacterMovement()->IsMovingOnGround() && speed > LeastSpeed);
		animation->Montage_SetPlayRate(walk.Get(), float(speed / WalkSpeed));
	}

	const FScriptBodyRegistration MoveBody(TEXT("Player.Move"), MakeScriptBody(&Move));

	void Breathe(AQPCharacterPlayer* body, float deltaSeconds)
	{
		// Players can hold their breath for this long before they take damage.
		constexpr float LongestBreath = 10.f;
		static TMap<TWeakObjectPtr<const AQPCharacterPlayer>, float> secondsUnderWater;
		if (!body->HasAuthority() || !IsUnderWater(*body) || !body->IsAliveAndWell())
		{
			secondsUnderWater.Remove(body);
		}
		else if ((secondsUnderWater.FindOrAdd(body) += deltaSeconds) > LongestBreath)
		{
			// Splits a long frame into short steps, because TickDrownDamage deals damage at most once per call.
			constexpr float LongestStep = 1.f / 60;
			for (float left = deltaSeconds; left > 0.f && body->IsAliveAndWell(); left -= LongestStep)
			{
				body->TickDrownDamage(FMath::Min(left, LongestStep));
			}
		}
	}

	/** Limits how far the player can look down during a slide in first person. */
	void HoldView(const AQPCharacterPlayer& body, APlayerCameraManager& camera)
	{
		static TFoundOnce<UClass> type(TEXT("/Game/Players/Camera_Slide.Camera_Slide_C"));
		UCameraModifier* const held = camera.FindCameraModifierByClass(type.Get());
		const bool shouldHold = body.IsSliding() && body.IsFirstPerson();
		if (shouldHold && !held)
		{
			camera.AddNewCameraModifier(type.Get());
		}
		else if (held && !shouldHold)
		{
			camera.RemoveCameraModifier(held);
		}
	}

	/** Moves the camera with the steps. Each animation lasts for one step. */
	void BobHead(const AQPCharacterPlayer& body, const APlayerController& player)
	{
		static TMap<TWeakObjectPtr<const UCameraModifier>, FCameraAnimationHandle> steps;
		auto* const camera = UCameraAnimationCameraModifier::GetCameraAnimationCameraModifierFromPlayerController(&player);
		const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
		const UQPCharacterMovementComponent& movement = *body.GetQPMovementComponent();
		const bool isWalking = body.IsFirstPerson() && movement.IsMovingOnGround() && body.GetVelocity().Size2D() > LeastSpeed;
		if (camera && settings && isWalking && !camera->IsCameraAnimationActive(steps.FindRef(camera)))
		{
			FCameraAnimationParams params;
			params.Scale = settings->GetFloatOptionValue(TEXT("QP.HeadBobScale"));
			UCameraAnimationSequence* const step =
				movement.GetIsSprinting() ? body.GetDesiredSprintHeadBobShake() : body.GetDesiredWalkHeadBobShake();
			steps.Add(camera, camera->PlayCameraAnimation(step, params));
		}
	}

	void Live(AQPCharacterPlayer* body, float deltaSeconds)
	{
		Breathe(body, deltaSeconds);
		const APlayerController* const player = body->IsLocallyControlled() ? body->GetController<APlayerController>() : nullptr;
		if (player && player->PlayerCameraManager)
		{
			HoldView(*body, *player->PlayerCameraManager);
			BobHead(*body, *player);
		}
	}

	const FScriptBodyRegistration LiveBody(TEXT("Player.Live"), MakeScriptBody(&Live));
}

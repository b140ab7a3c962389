// What the bodies of players do by themselves: they walk, land and breathe.

#include "Animation/AnimMontage.h"
#include "Character/QPAnimPlayer.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "UObject/WeakObjectPtr.h"

namespace
{
	// Steps. Each machine plays them for all bodies that it shows, so everybody hears those of the others.

	/** Found once, for every frame of every player. */
	class FStepMontage
	{
	public:
		explicit FStepMontage(const TCHAR* path) : Path(path) {}
		UAnimMontage* Get()
		{
			if (!Found.IsValid())
			{
				Found = LoadObject<UAnimMontage>(nullptr, Path);
			}
			return Found.Get();
		}

	private:
		const TCHAR* const Path;
		TWeakObjectPtr<UAnimMontage> Found;
	};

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
		static FStepMontage walk(TEXT("/Game/Players/Montage_Walk.Montage_Walk"));
		static FStepMontage fall(TEXT("/Game/Players/Montage_Fall.Montage_Fall"));
		static FStepMontage land(TEXT("/Game/Players/Montage_Land.Montage_Land"));
		constexpr double WalkSpeed = 500;
		constexpr double LeastSpeed = 50;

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

	// Breath. Whoever has the head under water has no air.

	void Breathe(AQPCharacterPlayer* body, float deltaSeconds)
	{
		constexpr float Submerged = 0.89f;
		const UQPCharacterMovementComponent& movement = *body->GetQPMovementComponent();
		if (body->HasAuthority() && movement.IsSwimming() && movement.ImmersionDepth() > Submerged && body->IsAliveAndWell())
		{
			body->TickDrownDamage(deltaSeconds);
		}
	}

	const FScriptBodyRegistration BreatheOrDrown(TEXT("Player.Breathe"), MakeScriptBody(&Breathe));
}

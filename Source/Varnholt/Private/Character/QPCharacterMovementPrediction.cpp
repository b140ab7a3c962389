#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/World.h"
#include "Pipes/QPPipeConnectionComponentBase.h"

/** Saved move of a player, with the state that FSavedMove_Character does not have. */
class FSavedMove_QPCharacter final : public FSavedMove_Character
{
public:
	enum
	{
		FLAG_BeginsPush = FLAG_Reserved_1,
		FLAG_IsPressingJump = FLAG_Reserved_2,
		FLAG_UsesPack = FLAG_Custom_0,
		FLAG_IsSprinting = FLAG_Custom_1,
		FLAG_HoldsOn = FLAG_Custom_2,
		FLAG_IsSliding = FLAG_Custom_3
	};

	static uint8 GetFlags(const UQPCharacterMovementComponent& movement)
	{
		return uint8((movement.mStep.mPush ? FLAG_BeginsPush : 0) | (movement.mIsPressingJump ? FLAG_IsPressingJump : 0) |
					 (movement.mIsSprinting ? FLAG_IsSprinting : 0) |
					 (movement.mIsSliding || movement.mStopsHovering ? FLAG_IsSliding : 0) |
					 (movement.mUsesPack ? FLAG_UsesPack : 0) | (movement.mHoldsOn ? FLAG_HoldsOn : 0));
	}
	static void SetFlags(UQPCharacterMovementComponent& movement, uint8 flags)
	{
		movement.mIsPressingJump = (flags & FLAG_IsPressingJump) != 0;
		movement.mIsSprinting = (flags & FLAG_IsSprinting) != 0;
		// FLAG_IsSliding has a second meaning: for a hovering player, it ends the hovering.
		movement.mIsSliding = (flags & FLAG_IsSliding) != 0 && !movement.IsHovering();
		movement.mStopsHovering = (flags & FLAG_IsSliding) != 0 && movement.IsHovering();
		movement.mUsesPack = (flags & FLAG_UsesPack) != 0;
		movement.mHoldsOn = (flags & FLAG_HoldsOn) != 0;
	}

	void Clear() override
	{
		FSavedMove_Character::Clear();
		Flags = 0;
		Step = {};
		Trip = {};
		Pipe = nullptr;
	}
	void SetMoveFor(ACharacter* character, float deltaTime, const FVector& newAcceleration,
		FNetworkPredictionData_Client_Character& clientData) override
	{
		FSavedMove_Character::SetMoveFor(character, deltaTime, newAcceleration, clientData);
		const UQPCharacterMovementComponent& movement = *character->GetCharacterMovement<UQPCharacterMovementComponent>();
		Flags = GetFlags(movement);
		Step = movement.mStep;
		KeepTrip(movement);
	}
	void PrepMoveFor(ACharacter* character) override
	{
		FSavedMove_Character::PrepMoveFor(character);
		UQPCharacterMovementComponent& movement = *character->GetCharacterMovement<UQPCharacterMovementComponent>();
		SetFlags(movement, Flags);
		// Restores the state that was saved with this move, but keeps the current data of a zipline ride.
		const FPlayerZiplineData ride = movement.mStep.mZipline;
		movement.mStep = Step;
		if (movement.IsOnZipline())
		{
			movement.mStep.mZipline = ride;
		}
		// After a correction, the client replays its later moves. The first replayed move restores the trip through the tube.
		if (Exchange(movement.mRestoresPipe, false) && Pipe.IsValid())
		{
			Trip.mTravelingPipeHyperReal = Pipe.Get();
			Trip.mConnectionToEjectThrough = Exit.Get();
			movement.mPipeData = Trip;
		}
		KeepTrip(movement);
	}
	uint8 GetCompressedFlags() const override { return FSavedMove_Character::GetCompressedFlags() | Flags; }

private:
	void KeepTrip(const UQPCharacterMovementComponent& movement)
	{
		Pipe = movement.IsInHyperPipe() ? movement.mPipeData.mTravelingPipeHyperReal.Get() : nullptr;
		if (Pipe.IsValid())
		{
			Trip = movement.mPipeData;
			Exit = Trip.mConnectionToEjectThrough.Get();
		}
	}

	uint8 Flags = 0;
	UQPCharacterMovementComponent::FStepState Step;
	/** The pointers in Trip may be invalid. Use Pipe and Exit instead. */
	FPlayerPipeHyperData Trip;
	TWeakObjectPtr<AActor> Pipe;
	TWeakObjectPtr<UQPPipeConnectionComponentBase> Exit;
};

class FNetworkPredictionData_Client_QPCharacter final : public FNetworkPredictionData_Client_Character
{
public:
	explicit FNetworkPredictionData_Client_QPCharacter(const UCharacterMovementComponent& movement)
		: FNetworkPredictionData_Client_Character(movement)
	{
		MaxSmoothNetUpdateDist = 92.f;
		NoSmoothNetUpdateDist = 140.f;
	}
	FSavedMovePtr AllocateNewMove() override { return MakeShared<FSavedMove_QPCharacter>(); }
};

FNetworkPredictionData_Client_Character* UQPCharacterMovementComponent::GetPredictionData_Client() const
{
	check(CharacterOwner != 0);
	if (!ClientPredictionData)
	{
		ClientPredictionData = new FNetworkPredictionData_Client_QPCharacter(*this);
	}
	return ClientPredictionData;
}

bool UQPCharacterMovementComponent::ClientUpdatePositionAfterServerUpdate()
{
	// Restores the current state of the keys afterwards, because replayed moves overwrite it.
	const uint8 keysNow = FSavedMove_QPCharacter::GetFlags(*this);
	const bool wasUpdated = Super::ClientUpdatePositionAfterServerUpdate();
	FSavedMove_QPCharacter::SetFlags(*this, keysNow);
	return wasUpdated;
}

void UQPCharacterMovementComponent::UpdateFromCompressedFlags(uint8 flags)
{
	Super::UpdateFromCompressedFlags(flags);
	FSavedMove_QPCharacter::SetFlags(*this, flags);
	if (CharacterOwner->HasAuthority())
	{
		mStep.mView = CharacterOwner->GetControlRotation();
		// Checked on the server, because a client may send anything.
		mIsSprinting = mIsSprinting && CanSprint();
		if (flags & FSavedMove_QPCharacter::FLAG_BeginsPush)
		{
			TakeNextPush();
		}
	}
}

// Pushes: changes that the server makes to a player's movement, for example after an explosion. The client applies a push in one of its
// moves, and marks this move. The server applies the push in the same move, so that both get the same result.

void UQPCharacterMovementComponent::Push(const FQPPush& push)
{
	mPushes.Add(push);
	mLastPushTime = GetWorld()->GetTimeSeconds();
	Client_Push(push);
}

void UQPCharacterMovementComponent::Client_Push_Implementation(const FQPPush& push)
{
	mPushes.Add(push);
}

void UQPCharacterMovementComponent::TakeNextPush()
{
	if (!mStep.mPush && !mPushes.IsEmpty())
	{
		mStep.mPush = mPushes[0];
		mPushes.RemoveAt(0);
	}
}

void UQPCharacterMovementComponent::BeginPush()
{
	if (const TOptional<FQPPush> push = Exchange(mStep.mPush, {}))
	{
		if (push->bIsPower)
		{
			mStep.mPower = push->Power;
			mStep.mHoversByItself |= push->Power.bLifts;
		}
		else if (push->bIsTools)
		{
			mStep.mTools = push->Tools;
		}
		else
		{
			CharacterOwner->ACharacter::LaunchCharacter(push->Velocity, push->bOverridesXY, push->bOverridesZ);
		}
	}
}

void UQPCharacterMovementComponent::SmoothClientPosition(float deltaSeconds)
{
	Super::SmoothClientPosition(deltaSeconds);
	const AQPCharacterPlayer* const player = GetPlayer();
	if (player && !player->IsRagdolled())
	{
		// The third-person mesh follows the smoothed first-person mesh.
		const USkeletalMeshComponent* const mesh = player->GetMesh();
		player->GetMesh3P()->SetRelativeLocationAndRotation(mesh->GetRelativeLocation(), mesh->GetRelativeRotation());
	}
}

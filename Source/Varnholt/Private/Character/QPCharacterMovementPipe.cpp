// Traveling through hypertubes.
//
// The trip is simulated in steps of a fixed length. So the server and all clients get the same location at the same time, whatever their
// frame rates. Between two steps, the character is interpolated. The tube pieces provide their course and their connections. Starting a
// trip, and continuing it when its player returns, is in QPCharacterMovementPipeEntry.cpp.

#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Engine/OverlapResult.h"
#include "Engine/World.h"
#include "HAL/IConsoleManager.h"
#include "Holograms/BuildingQueries.h"
#include "Math/RotationMatrix.h"
#include "Pipes/Tubes/QPBuildablePipeHyperJunction.h"
#include "Pipes/Tubes/QPPipeHyperStart.h"
#include "Pipes/Tubes/QPTubeWay.h"
#include "VarnholtLog.h"

static TAutoConsoleVariable<float> SimulationStepLength(TEXT("p.PipeHyper.SimulationStepLength"), 0.05f,
	TEXT("ZRT: Length of the simulation step used by the hypertube movement logic"), ECVF_Scalability);

static float GetStepLength()
{
	return FMath::Max(SimulationStepLength.GetValueOnGameThread(), 0.001f);
}

IQPPipeHyperInterface* UQPCharacterMovementComponent::GetPipe() const
{
	return IsValid(mPipeData.mTravelingPipeHyperReal.Get()) ? Cast<IQPPipeHyperInterface>(mPipeData.mTravelingPipeHyperReal.Get())
															: nullptr;
}

// Movement inside a tube piece

void UQPCharacterMovementComponent::PhysPipe(float deltaTime)
{
	if (deltaTime < MIN_TICK_TIME)
	{
		return;
	}
	if (!GetPipe() || bJustTeleported)
	{
		const bool isWatched = CharacterOwner->GetLocalRole() == ROLE_SimulatedProxy;
		UpdatePipeMovementDataFromCorrectionResult(UpdatedComponent->GetComponentLocation(),
			isWatched ? CharacterOwner->GetReplicatedMovement().LinearVelocity : Velocity);
		bJustTeleported = false;
	}
	if (!GetPipe())
	{
		PipeHyperForceExit(true);
		return;
	}
	const float step = GetStepLength();
	mPipeData.mPendingSimulationTime += deltaTime;
	while (mPipeData.mPendingSimulationTime >= step)
	{
		mPipeData.mPendingSimulationTime -= step;
		if (!StepPipe(step))
		{
			return;
		}
	}
	ShowPlaceInPipe(deltaTime);
}

bool UQPCharacterMovementComponent::StepPipe(float step)
{
	FPlayerPipeHyperData& data = mPipeData;
	data.mPipeProgressLast = data.mPipeProgressReal;
	data.mPipeVelocityLast = data.mPipeVelocityReal;
	data.mPipeLocationLast = data.mPipeLocationReal;
	data.mPipeDirectionLast = data.mPipeDirectionReal;
	SteerInPipe(step);

	data.mPipeProgressReal += data.mPipeVelocityReal * step;
	data.mTotalTravelDistanceReal += FMath::Abs(data.mPipeVelocityReal * step);
	const float sign = data.mPipeVelocityReal < 0 ? -1.f : 1.f;
	float speed = FMath::Abs(data.mPipeVelocityReal) * (1 - data.mPipeFriction * step);
	speed = FMath::Max(speed, data.mPipeTempMinSpeed) + data.mPipeConstantAcceleration * step;
	if (speed >= data.mMinPipeSpeed)
	{
		const float rise = float(data.mPipeDirectionLast.Z);
		speed = FMath::Max(data.mPipeTempMinSpeed, speed - data.mPipeGravityStrength * rise * step);
	}
	data.mPipeVelocityReal = sign * speed;
	if (sign * data.mPipeVelocityLast < 0)
	{
		UpdatePendingJunctionInfo();
	}

	if (!data.mIsEjecting)
	{
		IQPPipeHyperInterface* const pipe = GetPipe();
		check(pipe);
		FollowPipe(*pipe, step);
		// A fast player may pass several short tube pieces in one step.
		constexpr int32 MostPieces = 16;
		for (int32 count = 0; count < MostPieces && !data.mIsEjecting &&
							  (data.mPipeProgressReal < 0 || data.mPipeProgressReal > data.mPipeLengthReal);
			 ++count)
		{
			if (!LeavePipe(*GetPipe()))
			{
				return false;
			}
		}
	}
	UpdatePlaceInPipe();
	if (data.mIsEjecting &&
		(data.mPipeProgressReal <= -data.mEjectDistance || data.mPipeProgressReal >= data.mPipeLengthReal + data.mEjectDistance))
	{
		EndEjection();
		return false;
	}
	return true;
}

/** Lets the player brake, stop and turn around by moving against the direction of travel. */
void UQPCharacterMovementComponent::SteerInPipe(float step)
{
	constexpr float Against = -0.5f;
	constexpr float LeastAfterBraking = 0.15f;
	FPlayerPipeHyperData& data = mPipeData;
	const float push = float(Acceleration.GetSafeNormal() | data.mPipeDirectionLast);
	if (data.mIsEjecting || push >= Against)
	{
		if (data.mPipeTempMinSpeed < LeastAfterBraking * data.mMinPipeSpeed)
		{
			data.mPipeTempMinSpeed = LeastAfterBraking * data.mMinPipeSpeed;
		}
		else if (data.mPipeTempMinSpeed < data.mMinPipeSpeed)
		{
			data.mPipeTempMinSpeed =
				FMath::Min(data.mPipeTempMinSpeed + data.mPipeConstantAcceleration * 1.25f * step, data.mMinPipeSpeed);
		}
		return;
	}
	data.mPipeTempMinSpeed = FMath::Max(data.mPipeTempMinSpeed - data.mPipeConstantAcceleration * 9.2f * step, -1.f);
	const float sign = data.mPipeVelocityReal < 0 ? -1.f : 1.f;
	if (FMath::Abs(data.mPipeVelocityReal) < data.mMinManualControlVelocity)
	{
		data.mPipeVelocityReal += sign * push * data.mMinManualControlVelocity;
		return;
	}
	data.mPipeVelocityReal *= 1 - 0.5f * step;
	data.mPipeVelocityReal -= sign * (data.mPipeConstantAcceleration + 260) * 3.9f * step;
}

void UQPCharacterMovementComponent::FollowPipe(IQPPipeHyperInterface& pipe, float step)
{
	constexpr float StrongestDamping = 0.85f;
	FPlayerPipeHyperData& data = mPipeData;
	AQPCharacterPlayer* const player = GetPlayer();
	const FPipeHyperTravelData& own = data.mTravelingPipeHyperRealData.Data;
	data.mPipeLengthReal = pipe.GetLengthAlongPipe(player, own);
	float velocity = data.mPipeVelocityReal;
	float tempMinSpeed = data.mPipeTempMinSpeed;
	pipe.OnPipeMoveStep(player, own, step, data, velocity, tempMinSpeed);
	data.mPipeVelocityReal = velocity;
	data.mPipeTempMinSpeed = tempMinSpeed;
	UpdatePlaceInPipe();

	// Bends slow the player down. The bend is the change of direction per distance covered.
	const float way = FMath::Max(FMath::Abs(data.mPipeProgressReal - data.mPipeProgressLast), 1.f);
	const float bend = (1 - float(data.mPipeDirectionReal | data.mPipeDirectionLast)) / (way * 0.1f);
	if (data.mMaxCurveDiffTimeLeft > 0)
	{
		data.mMaxCurveDiffTimeLeft -= step;
		if (data.mMaxCurveDiffTimeLeft <= 0)
		{
			data.mMaxCurveDiffThisFrame = data.mMaxCurveDiffTimeLeft = 0;
		}
	}
	if (bend >= data.mMaxCurveDiffThisFrame)
	{
		data.mMaxCurveDiffThisFrame = bend;
		data.mMaxCurveDiffTimeLeft = data.mPipeCurveDumpingTime;
	}
	const float damping = FMath::Min(data.mMaxCurveDiffThisFrame * data.mPipeCurveDamping, StrongestDamping);
	data.mPipeVelocityReal -= data.mPipeVelocityReal * damping;
	data.mPipeTempMinSpeed -= data.mPipeTempMinSpeed * FMath::Min(damping * 1.1f, 1.f);
}

// Changing to the next tube piece

bool UQPCharacterMovementComponent::LeavePipe(IQPPipeHyperInterface& pipe)
{
	FPlayerPipeHyperData& data = mPipeData;
	AQPCharacterPlayer* const player = GetPlayer();
	const FPipeHyperTravelData& own = data.mTravelingPipeHyperRealData.Data;
	float exitOffset = 0;
	UQPPipeConnectionComponentBase* const exit =
		pipe.GetConnectionToTransitThrough(player, own, data.mPipeProgressReal, exitOffset);
	if (!exit)
	{
		UE_LOG(LogQPCharacterMovement, Warning,
			TEXT("Needed to transition to next hypertube, but the hypertube actor returned no connection information"));
		PipeHyperForceExit(true);
		return false;
	}
	exit->UpdateClientCachedConnection();
	UQPPipeConnectionComponentBase* const entry = exit->GetConnection();
	AActor* const next = entry ? entry->GetOwner() : nullptr;
	if (!entry)
	{
		EjectFromPipe(exit, exitOffset + data.mPipeEjectOffset);
		return true;
	}
	if (const AQPPipeHyperStart* const opening = Cast<AQPPipeHyperStart>(next))
	{
		EjectFromPipe(exit, opening->GetOpeningOffset());
		return true;
	}
	IQPPipeHyperInterface* const nextPipe = Cast<IQPPipeHyperInterface>(next);
	FQPPipeHyperDynamicPipeData nextData;
	switch (nextPipe ? nextPipe->OnPipeEnterReal(player, entry, nextData.Data, {}) : EPipeHyperEnterResult::PHER_Bounce)
	{
	case EPipeHyperEnterResult::PHER_Enter:
		pipe.OnPipeExitReal(player, own);
		GoOnInPipe(next, entry, nextData);
		return true;
	case EPipeHyperEnterResult::PHER_Bounce:
		data.mTurnedBackBy = next;
		BounceInPipe();
		return true;
	case EPipeHyperEnterResult::PHER_Eject:
		EjectFromPipe(exit, exitOffset + data.mPipeEjectOffset);
		return true;
	default:
		PipeHyperForceExit(true);
		return false;
	}
}

void UQPCharacterMovementComponent::GoOnInPipe(
	AActor* next, UQPPipeConnectionComponentBase* entry, FQPPipeHyperDynamicPipeData nextData)
{
	FPlayerPipeHyperData& data = mPipeData;
	AQPCharacterPlayer* const player = GetPlayer();
	IQPPipeHyperInterface* const pipe = CastChecked<IQPPipeHyperInterface>(next);
	// Distance that the player has moved beyond the end of the last tube piece.
	const float overshoot = data.mPipeProgressReal < 0 ? -data.mPipeProgressReal : data.mPipeProgressReal - data.mPipeLengthReal;
	const float speed = FMath::Abs(data.mPipeVelocityReal);
	data.mTravelingPipeHyperReal = next;
	data.mTravelingPipeHyperRealData = nextData;
	data.mPipeLengthReal = pipe->GetLengthAlongPipe(player, nextData.Data);
	float exitOffset = 0;
	const bool isAtBegin = pipe->GetConnectionToTransitThrough(player, nextData.Data, 0, exitOffset) == entry;
	data.mPipeProgressReal = isAtBegin ? overshoot : data.mPipeLengthReal - overshoot;
	data.mPipeVelocityReal = isAtBegin ? speed : -speed;
	data.mPipeProgressLast = data.mPipeProgressReal;
	data.mPipeVelocityLast = isAtBegin ? FMath::Abs(data.mPipeVelocityLast) : -FMath::Abs(data.mPipeVelocityLast);
	UpdatePendingJunctionInfo();
	if (player)
	{
		player->OnNewTravelPipeSection();
	}
}

void UQPCharacterMovementComponent::BounceInPipe()
{
	mPipeData.mPipeVelocityReal = -mPipeData.mPipeVelocityReal;
	mPipeData.mPipeVelocityLast = mPipeData.mPipeVelocityReal;
	mPipeData.mPipeProgressReal = FMath::Clamp(mPipeData.mPipeProgressReal, 0.f, mPipeData.mPipeLengthReal);
	mPipeData.mPipeProgressLast = mPipeData.mPipeProgressReal;
	UpdatePendingJunctionInfo();
}

// Leaving the tube

void UQPCharacterMovementComponent::EjectFromPipe(UQPPipeConnectionComponentBase* exit, float distance)
{
	GetPipe()->OnPipeExitReal(GetPlayer(), mPipeData.mTravelingPipeHyperRealData.Data);
	mPipeData.mConnectionToEjectThrough = exit;
	mPipeData.mEjectDistance = distance;
	mPipeData.mIsEjecting = true;
}

void UQPCharacterMovementComponent::EndEjection()
{
	constexpr double Steep = 0.1;
	const UQPPipeConnectionComponentBase* const exit = mPipeData.mConnectionToEjectThrough;
	if (!IsValid(exit))
	{
		PipeHyperForceExit(true);
		return;
	}
	const FVector out = exit->GetConnectorNormal();
	FVector place = exit->GetConnectorLocation() + out * mPipeData.mEjectDistance;
	// If the exit points up, the player's head belongs at `place`. If it points down, the feet do.
	const double halfHeight = CharacterOwner->GetCapsuleComponent()->GetScaledCapsuleHalfHeight();
	place.Z += out.Z > Steep ? -halfHeight : out.Z < -Steep ? halfHeight : 0;
	const float speed = FMath::Abs(mPipeData.mPipeVelocityReal);
	MoveUpdatedComponent(place - UpdatedComponent->GetComponentLocation(), UpdatedComponent->GetComponentQuat(), false, nullptr,
		ETeleportType::TeleportPhysics);
	SetMovementMode(MOVE_Falling);
	Velocity = out * speed;
}

void UQPCharacterMovementComponent::PipeHyperForceExit(bool ragdoll)
{
	if (!CharacterOwner->HasAuthority())
	{
		return;
	}
	SetMovementMode(MOVE_Falling);
	if (AQPCharacterPlayer* const player = ragdoll ? GetPlayer() : nullptr)
	{
		player->RagdollCharacter(true);
	}
}

void UQPCharacterMovementComponent::ForgetPipe()
{
	FPlayerPipeHyperData& data = mPipeData;
	// Contains the settings that the character's content class makes for this component. The class defaults do not.
	const FPlayerPipeHyperData& defaults = CastChecked<UQPCharacterMovementComponent>(GetArchetype())->mPipeData;
	UQPPipeConnectionComponentBase* const exit = data.mConnectionToEjectThrough;
	const FVector direction = data.mPipeDirection;
	data = defaults;
	// Stores the exit and the current time, so that the player cannot enter the same opening again immediately.
	data.mConnectionToEjectThrough = exit;
	data.mLastEjectTime = GetWorld()->GetTimeSeconds();
	// Keeps the travel direction, because the camera uses it until it is back in its normal position.
	data.mPipeDirection = direction;
	UpdatePendingJunctionInfo();
}

// Location, velocity and camera

/** Calculates location and direction from the distance that the player has covered in the tube piece. */
void UQPCharacterMovementComponent::UpdatePlaceInPipe()
{
	FPlayerPipeHyperData& data = mPipeData;
	if (data.mIsEjecting)
	{
		if (const UQPPipeConnectionComponentBase* const exit = data.mConnectionToEjectThrough; IsValid(exit))
		{
			const float beyond =
				data.mPipeProgressReal < 0 ? -data.mPipeProgressReal : data.mPipeProgressReal - data.mPipeLengthReal;
			data.mPipeLocationReal = exit->GetConnectorLocation() + exit->GetConnectorNormal() * beyond;
			data.mPipeDirectionReal = exit->GetConnectorNormal();
		}
		return;
	}
	FVector direction = data.mPipeDirectionReal;
	GetPipe()->GetLocationAndRotationAlongPipe(GetPlayer(), data.mTravelingPipeHyperRealData.Data,
		FMath::Clamp(data.mPipeProgressReal, 0.f, data.mPipeLengthReal), data.mPipeLocationReal, direction);
	data.mPipeDirectionReal = data.mPipeVelocityReal < 0 ? -direction : direction;
}

/** Returns the location at which the player is shown, interpolated between the last two steps. */
static FVector GetSeenPlace(const FPlayerPipeHyperData& data, float step)
{
	const float share = data.mPendingSimulationTime / step;
	return FMath::CubicInterp(data.mPipeLocationLast, data.mPipeDirectionLast * (FMath::Abs(data.mPipeVelocityLast) * step),
		data.mPipeLocationReal, data.mPipeDirectionReal * (FMath::Abs(data.mPipeVelocityReal) * step), double(share));
}

void UQPCharacterMovementComponent::ShowPlaceInPipe(float deltaTime)
{
	FPlayerPipeHyperData& data = mPipeData;
	const float step = GetStepLength();
	const float share = data.mPendingSimulationTime / step;
	data.mPipeVelocity = FMath::Lerp(data.mPipeVelocityLast, data.mPipeVelocityReal, share);
	data.mPipeDirection = FMath::Lerp(data.mPipeDirectionLast, data.mPipeDirectionReal, double(share)).GetSafeNormal();
	Velocity = data.mPipeDirection * FMath::Abs(data.mPipeVelocity);
	MoveUpdatedComponent(GetSeenPlace(data, step) - UpdatedComponent->GetComponentLocation(),
		UpdatedComponent->GetComponentQuat(), false, nullptr, ETeleportType::TeleportPhysics);

	// Calculates how the camera leans in curves. The lean changes gradually.
	constexpr double Follow = 4;
	constexpr double MostLean = 0.95;
	data.mSmoothedPipeVelocity += (Velocity - data.mSmoothedPipeVelocity) * FMath::Min(Follow * deltaTime, 1.);
	const FVector lean = ((Velocity - data.mSmoothedPipeVelocity) * -0.005).GetClampedToMaxSize(MostLean);
	data.mSmoothedPipeLean += (lean - data.mSmoothedPipeLean) * FMath::Min(2. * deltaTime, 1.);
}

FRotator UQPCharacterMovementComponent::GetPipeCharacterTransform(const FVector& up) const
{
	return FRotationMatrix::MakeFromXZ(mPipeData.mPipeDirection, up).Rotator();
}

// Corrections from the server

void UQPCharacterMovementComponent::ClientAdjustPosition(const FCharacterMoveCorrection& correction)
{
	if (IsInHyperPipe() && correction.MovementMode == PackNetworkMovementMode() && correction.TimeStamp <= mPipeStartTimeStamp)
	{
		ClientAckMove(correction.TimeStamp);
		return;
	}
	mRestoresPipe = true;
	const FVector before = UpdatedComponent->GetComponentLocation();
	Super::ClientAdjustPosition(correction);
	ShowZiplineCorrection(before);
}

void UQPCharacterMovementComponent::UpdatePipeMovementDataFromCorrectionResult(const FVector& location, const FVector& velocity)
{
	if (GetPipe() && ShiftInPipe(location, velocity))
	{
		return;
	}
	FPlayerPipeHyperData& data = mPipeData;
	AQPCharacterPlayer* const player = GetPlayer();
	float distance = 0;
	FQPPipeHyperDynamicPipeData closestData;
	AActor* const closest = FindClosestPipeHyper(location, velocity, distance, closestData.Data);
	if (closest != data.mTravelingPipeHyperReal)
	{
		if (IQPPipeHyperInterface* const former = GetPipe())
		{
			former->OnPipeExitReal(player, data.mTravelingPipeHyperRealData.Data);
		}
		data.mTravelingPipeHyperReal = closest;
		data.mTravelingPipeHyperRealData = closestData;
		if (IQPPipeHyperInterface* const pipe = GetPipe())
		{
			float exitOffset = 0;
			UQPPipeConnectionComponentBase* const entry =
				pipe->GetConnectionToTransitThrough(player, closestData.Data, 0, exitOffset);
			pipe->OnPipeEnterReal(player, entry, data.mTravelingPipeHyperRealData.Data, closestData.Data);
		}
	}
	IQPPipeHyperInterface* const pipe = GetPipe();
	if (!pipe)
	{
		return;
	}
	FVector place;
	FVector direction;
	data.mIsEjecting = false;
	data.mEjectDistance = 0;
	data.mPipeLengthReal = pipe->GetLengthAlongPipe(player, data.mTravelingPipeHyperRealData.Data);
	pipe->GetLocationAndRotationAlongPipe(player, data.mTravelingPipeHyperRealData.Data, distance, place, direction);
	data.mPipeProgressReal = data.mPipeProgressLast = distance;
	data.mPipeVelocityReal = data.mPipeVelocityLast = float(velocity.Size()) * ((velocity | direction) < 0 ? -1.f : 1.f);
	UpdatePlaceInPipe();
	data.mPipeLocationLast = data.mPipeLocationReal;
	data.mPipeDirectionLast = data.mPipeDirectionReal;
	UpdatePendingJunctionInfo();
}

bool UQPCharacterMovementComponent::ShiftInPipe(const FVector& location, const FVector& velocity)
{
	constexpr double Far = 500;
	FPlayerPipeHyperData& data = mPipeData;
	const FVector error = location - GetSeenPlace(data, GetStepLength());
	if (error.SizeSquared() > FMath::Square(Far) || (velocity | data.mPipeDirectionReal) < 0)
	{
		return false;
	}
	const float sign = data.mPipeVelocityReal < 0 ? -1.f : 1.f;
	const float ahead = float(error | data.mPipeDirectionReal) * sign;
	const float faster = float(velocity.Size()) - FMath::Abs(FMath::Lerp(data.mPipeVelocityLast, data.mPipeVelocityReal,
													  data.mPendingSimulationTime / GetStepLength()));
	data.mPipeProgressReal += ahead;
	data.mPipeProgressLast += ahead;
	if (!data.mIsEjecting)
	{
		data.mPipeProgressReal = FMath::Clamp(data.mPipeProgressReal, 0.f, data.mPipeLengthReal);
	}
	data.mPipeVelocityReal = sign * FMath::Max(FMath::Abs(data.mPipeVelocityReal) + faster, 0.f);
	data.mPipeVelocityLast = sign * FMath::Max(FMath::Abs(data.mPipeVelocityLast) + faster, 0.f);
	data.mPipeLocationLast += error;
	UpdatePlaceInPipe();
	return true;
}

AActor* UQPCharacterMovementComponent::FindClosestPipeHyper(
	const FVector& location, const FVector& velocity, float& out_distance, FPipeHyperTravelData& out_data) const
{
	constexpr float Reach = 400;
	AQPCharacterPlayer* const player = GetPlayer();
	FCollisionObjectQueryParams types;
	types.AddObjectTypesToQuery(ECC_WorldStatic);
	types.AddObjectTypesToQuery(ECC_WorldDynamic);
	TArray<FOverlapResult> overlaps;
	GetWorld()->OverlapMultiByObjectType(overlaps, location, FQuat::Identity, types, FCollisionShape::MakeSphere(Reach));
	AActor* closest = nullptr;
	double nearest = TNumericLimits<double>::Max();
	for (const FOverlapResult& overlap : overlaps)
	{
		AActor* const actor = FindActorOf(overlap);
		IQPPipeHyperInterface* const pipe = IsValid(actor) ? Cast<IQPPipeHyperInterface>(actor) : nullptr;
		FPipeHyperTravelData data;
		float distance = 0;
		if (!pipe || !pipe->FindDistanceClosestToWorldLocation(player, location, velocity, data, distance))
		{
			continue;
		}
		FVector place;
		FVector direction;
		pipe->GetLocationAndRotationAlongPipe(player, data, distance, place, direction);
		if (const double away = FVector::Dist(place, location); away <= nearest)
		{
			nearest = away;
			closest = actor;
			out_distance = distance;
			out_data = data;
		}
	}
	return closest;
}

void UQPCharacterMovementComponent::UpdatePendingJunctionInfo()
{
	AQPCharacterPlayer* const player = GetPlayer();
	UQPPipeConnectionComponentBase* const former = mPendingHyperJunction.mConnectionEnteredThrough;
	mPendingHyperJunction = {};
	IQPPipeHyperInterface* const own = IsInHyperPipe() ? GetPipe() : nullptr;
	if (own)
	{
		const bool isForward = mPipeData.mPipeVelocityReal > 0;
		float distance = isForward ? mPipeData.mPipeLengthReal - mPipeData.mPipeProgressReal : mPipeData.mPipeProgressReal;
		float exitOffset = 0;
		const UQPPipeConnectionComponentBase* const end = own->GetConnectionToTransitThrough(
			player, mPipeData.mTravelingPipeHyperRealData.Data, isForward ? mPipeData.mPipeLengthReal : 0, exitOffset);
		UQPPipeConnectionComponentBase* next = end ? end->GetConnection() : nullptr;
		while (next && distance < mPipeData.mMaxJunctionSearchDistance)
		{
			IQPPipeHyperInterface* const pipe = Cast<IQPPipeHyperInterface>(next->GetOwner());
			UE_CLOG(!pipe && !next->GetOwner()->IsA<AQPPipeHyperStart>(), LogQPCharacterMovement, Warning,
				TEXT("Hyper tube actor %s is not a IQPPipeHyperInterface"), *next->GetPathName());
			const auto exits = pipe ? pipe->GetPossibleConnectionsToTransitionThrough(player, next)
									: TArray<TPair<UQPPipeConnectionComponentBase*, float>>();
			if (exits.Num() != 1)
			{
				break;
			}
			// Adds at least 1 cm for each tube piece. Otherwise, a ring of pieces without length would never reach the maximum distance.
			distance += FMath::Max(exits[0].Value, 1.f);
			next = exits[0].Key->GetConnection();
		}
		if (AQPBuildablePipeHyperJunction* const junction =
				next ? Cast<AQPBuildablePipeHyperJunction>(next->GetOwner()) : nullptr)
		{
			mPendingHyperJunction = {
				junction, next, distance, mPipeData.mTotalTravelDistanceReal, junction->GetConnectionInfoListForConnection(next)};
		}
	}
	UQPPipeConnectionComponentBase* const entry = mPendingHyperJunction.mConnectionEnteredThrough;
	if (entry != former && player)
	{
		player->OnPendingJunctionFound(mPendingHyperJunction);
	}
}

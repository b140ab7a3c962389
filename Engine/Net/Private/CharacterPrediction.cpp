#include "Components/CapsuleComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/NetDriver.h"
#include "Engine/World.h"
#include "GameFramework/Character.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/Controller.h"
#include "GameFramework/WorldSettings.h"

// The owning client moves its character immediately, saves each move and sends it. The server simulates the same moves and compares the
// resulting positions. If they differ, the server sends a correction: the client returns to the server's position and simulates all later
// moves again.
//
// Moves are sent unreliably. A lost move does no harm while the input stays the same, because the next move also covers the time of the
// lost one.

namespace
{
	/** Shortest time between two messages to the server while the character moves, in seconds. */
	constexpr double SendInterval = 1. / 60;
	// Shortest time between two messages to the server while the character stands still, in seconds.
	constexpr double StillSendInterval = 0.1;
	/** Maximum number of moves in one call. With more moves, the call might not fit into an unreliable message. */
	constexpr int32 MaxMovesPerCall = 24;
	/** Number of unconfirmed moves at which the client discards all of them, because the connection is probably lost. */
	constexpr int32 MaxSavedMoves = 256;

	/** If the positions on client and server differ by no more than this distance, in cm, no correction is sent. */
	constexpr double AllowedError = 3;
	/** If the positions differ by less than this distance, in cm, the server sends a correction only once per CorrectionInterval. */
	constexpr double SmallError = 150;
	constexpr double CorrectionInterval = 0.1;
	/** Position error in cm above which corrections use world locations. Other corrections are relative to the character's base. */
	constexpr double LargeError = 5000;
	/** Longest time that a single move may cover, in seconds. */
	constexpr double LongestMove = 0.5;
	/** Shortest simulation step on the server, in seconds. Limits the work that a client can cause with very short moves. */
	constexpr double ShortestStep = 1. / 240;
	/** Maximum duration of the moves that a client may send at once, in seconds. Higher after a long server frame. */
	constexpr double MaxTimeBudget = 0.5;
	constexpr double FrameMargin = 0.1;
	/**
	 * Number of moves per second that the server simulates for a client. After a pause, this many can arrive at once. The unaltered client
	 * sends one move per frame.
	 */
	constexpr double MaxMovesPerSecond = 3000;

	/** Time constant with which the mesh of a simulated proxy catches up after a position update, in seconds. */
	constexpr double SmoothTime = 0.1;

	/** Converts a time limit from real to game time. Slow motion does not lower the limit, because it begins later on the client. */
	double GetGameTime(const UWorld& world, double seconds)
	{
		return seconds * FMath::Max(double(world.GetWorldSettings()->GetEffectiveTimeDilation()), 1.);
	}

	/** Finds the world location of `place`. Returns false if its base does not exist on this computer. */
	bool FindPlace(const FCharacterPlace& place, FVector& outLocation)
	{
		const UPrimitiveComponent* const base = place.Base.Get();
		outLocation = base ? base->GetComponentTransform().TransformPosition(place.Location) : place.Location;
		return base || !place.bIsRelative;
	}
}

void FSavedMove_Character::Clear()
{
	TimeStamp = 0;
	DeltaTime = 0.f;
	bPressedJump = false;
	bWantsToCrouch = false;
	bWasJumping = false;
	JumpKeyHoldTime = 0.f;
	JumpCurrentCount = 0;
	Acceleration = FVector::ZeroVector;
	SavedControlRotation = FRotator::ZeroRotator;
	StartLocation = FVector::ZeroVector;
	EndPackedMovementMode = 0;
	SavedLocation = FVector::ZeroVector;
	SavedVelocity = FVector::ZeroVector;
	SavedPlace = FCharacterPlace();
}

void FSavedMove_Character::SetMoveFor(
	ACharacter* character, float deltaTime, const FVector& newAcceleration, FNetworkPredictionData_Client_Character& clientData)
{
	TimeStamp = clientData.CurrentTimeStamp;
	DeltaTime = deltaTime;
	bPressedJump = character->bPressedJump;
	bWantsToCrouch = character->GetCharacterMovement()->bWantsToCrouch;
	bWasJumping = character->bWasJumping;
	JumpKeyHoldTime = character->JumpKeyHoldTime;
	JumpCurrentCount = character->JumpCurrentCount;
	Acceleration = newAcceleration;
	SavedControlRotation = character->GetControlRotation();
	StartLocation = character->GetActorLocation();
}

void FSavedMove_Character::PrepMoveFor(ACharacter* character)
{
	character->bWasJumping = bWasJumping;
	character->JumpKeyHoldTime = JumpKeyHoldTime;
	character->JumpCurrentCount = JumpCurrentCount;
	StartLocation = character->GetActorLocation();
}

void FSavedMove_Character::PostUpdate(ACharacter* character)
{
	const UCharacterMovementComponent* const movement = character->GetCharacterMovement();
	EndPackedMovementMode = movement->PackNetworkMovementMode();
	SavedLocation = character->GetActorLocation();
	SavedVelocity = movement->Velocity;
	SavedPlace = movement->GetPlace();
}

uint8 FSavedMove_Character::GetCompressedFlags() const
{
	return uint8((bPressedJump ? FLAG_JumpPressed : 0) | (bWantsToCrouch ? FLAG_WantsToCrouch : 0));
}

bool FSavedMove_Character::CanCombineWith(const FSavedMovePtr& newMove, ACharacter*, float maxDelta) const
{
	const auto isStill = [](const FSavedMove_Character& move)
	{ return move.Acceleration.IsZero() && move.SavedVelocity.IsZero() && move.SavedLocation == move.StartLocation; };
	return isStill(*this) && isStill(*newMove) && DeltaTime + newMove->DeltaTime <= maxDelta &&
		   GetCompressedFlags() == newMove->GetCompressedFlags() && EndPackedMovementMode == newMove->EndPackedMovementMode &&
		   SavedControlRotation == newMove->SavedControlRotation;
}

bool FSavedMove_Character::IsImportantMove(const FSavedMovePtr& lastAckedMove) const
{
	if (!lastAckedMove)
	{
		return true;
	}
	constexpr double SameDirection = 0.9;
	const FVector before = lastAckedMove->Acceleration.GetSafeNormal();
	const FVector now = Acceleration.GetSafeNormal();
	return GetCompressedFlags() != lastAckedMove->GetCompressedFlags() ||
		   EndPackedMovementMode != lastAckedMove->EndPackedMovementMode || before.IsZero() != now.IsZero() ||
		   (!now.IsZero() && (before | now) < SameDirection);
}

FSavedMovePtr FNetworkPredictionData_Client_Character::AllocateNewMove()
{
	return MakeShared<FSavedMove_Character>();
}

// Functions on the owning client

FNetworkPredictionData_Client_Character* UCharacterMovementComponent::GetPredictionData_Client() const
{
	if (!ClientPredictionData)
	{
		ClientPredictionData = new FNetworkPredictionData_Client_Character(*this);
	}
	return ClientPredictionData;
}

void UCharacterMovementComponent::ResetPredictionData_Client()
{
	if (ClientPredictionData)
	{
		ClientPredictionData->SavedMoves.Reset();
		ClientPredictionData->LastAckedMove.Reset();
		ClientPredictionData->bUpdatePosition = false;
	}
}

void UCharacterMovementComponent::ReplicateMoveToServer(float deltaTime, const FVector& newAcceleration)
{
	FNetworkPredictionData_Client_Character& data = *GetPredictionData_Client();
	if (data.SavedMoves.Num() >= MaxSavedMoves)
	{
		data.SavedMoves.Reset();
	}
	data.CurrentTimeStamp += deltaTime;
	const FSavedMovePtr move = data.FreeMoves.IsEmpty() ? data.AllocateNewMove() : data.FreeMoves.Pop();
	move->Clear();
	move->SetMoveFor(CharacterOwner, deltaTime, newAcceleration, data);
	MakeMove(deltaTime);
	if (!HasValidData())
	{
		return;
	}
	move->PostUpdate(CharacterOwner);

	double interval = SendInterval;
	const FSavedMovePtr previous = data.SavedMoves.IsEmpty() ? data.LastAckedMove : data.SavedMoves.Last();
	// `longest` limits the sum of both durations. If the previous move was sent already, only the new move should count.
	const bool isWaiting = !data.SavedMoves.IsEmpty() && previous->TimeStamp > data.SentTimeStamp;
	const double longest = StillSendInterval + (previous && !isWaiting ? previous->DeltaTime : 0);
	if (previous && previous->CanCombineWith(move, CharacterOwner, float(longest)))
	{
		interval = StillSendInterval;
		if (isWaiting)
		{
			move->DeltaTime += previous->DeltaTime;
			data.SavedMoves.Pop();
			data.FreeMoves.Add(previous);
		}
	}
	data.SavedMoves.Add(move);
	// Sends up to half a frame early. Otherwise, a tiny difference in frame time could delay the moves by a frame.
	if (data.CurrentTimeStamp - data.SentTimeStamp > interval - 0.5 * deltaTime)
	{
		CallServerMove();
	}
}

void UCharacterMovementComponent::CallServerMove()
{
	FNetworkPredictionData_Client_Character& data = *GetPredictionData_Client();
	// Sends all new moves. Repeats the unconfirmed moves directly before and after each input change, in case they were lost.
	const TArray<FSavedMovePtr>& saved = data.SavedMoves;
	const auto isChange = [&](int32 index)
	{ return saved.IsValidIndex(index) && saved[index]->IsImportantMove(index > 0 ? saved[index - 1] : data.LastAckedMove); };
	TArray<const FSavedMove_Character*, TInlineAllocator<MaxMovesPerCall>> chosen;
	for (int32 index = saved.Num() - 1; index >= 0 && chosen.Num() < MaxMovesPerCall; --index)
	{
		if (saved[index]->TimeStamp > data.SentTimeStamp || isChange(index) || isChange(index + 1))
		{
			chosen.Add(saved[index].Get());
		}
	}
	TArray<FCharacterMove> moves;
	moves.Reserve(chosen.Num());
	while (!chosen.IsEmpty())
	{
		const FSavedMove_Character& move = *chosen.Pop();
		FCharacterMove& sent = moves.AddDefaulted_GetRef();
		sent.TimeStamp = move.TimeStamp;
		sent.DeltaTime = move.DeltaTime;
		sent.Flags = move.GetCompressedFlags();
		sent.MovementMode = move.EndPackedMovementMode;
		sent.Acceleration = move.Acceleration;
		sent.ControlRotation = move.SavedControlRotation;
		sent.Place = chosen.IsEmpty() ? move.SavedPlace : FCharacterPlace();
	}
	data.SentTimeStamp = data.CurrentTimeStamp;
	CharacterOwner->ServerMove(moves);
}

/** Removes the saved moves up to a time stamp, because the server has confirmed them. */
static void ForgetMoves(FNetworkPredictionData_Client_Character& data, double timeStamp)
{
	int32 confirmed = 0;
	while (confirmed < data.SavedMoves.Num() && data.SavedMoves[confirmed]->TimeStamp <= timeStamp)
	{
		if (data.LastAckedMove)
		{
			data.FreeMoves.Add(data.LastAckedMove);
		}
		data.LastAckedMove = data.SavedMoves[confirmed++];
	}
	data.SavedMoves.RemoveAt(0, confirmed);
}

void UCharacterMovementComponent::ClientAckMove(double timeStamp)
{
	FNetworkPredictionData_Client_Character& data = *GetPredictionData_Client();
	// After a correction in this frame, the saved moves are kept, because they have to be simulated again.
	if (!data.bUpdatePosition)
	{
		ForgetMoves(data, timeStamp);
	}
}

/** Returns true if a crouching character stands on the floor at this location. A standing one would be higher. */
static bool IsLowOnFloor(const ACharacter& character, const FVector& location)
{
	const UCharacterMovementComponent& movement = *character.GetCharacterMovement();
	const UCapsuleComponent& capsule = *character.GetCapsuleComponent();
	const float radius = capsule.GetScaledCapsuleRadius();
	const float scale = float(FMath::Abs(capsule.GetComponentScale().Z));
	const FCollisionShape low =
		FCollisionShape::MakeCapsule(radius, FMath::Max(movement.GetCrouchedHalfHeight() * scale, radius));
	FCollisionQueryParams params;
	FCollisionResponseParams response;
	movement.InitCollisionParams(params, response);
	FHitResult floor;
	character.GetWorld()->SweepSingleByChannel(floor, location,
		location - FVector(0, 0, UCharacterMovementComponent::MAX_FLOOR_DIST), character.GetActorQuat(),
		capsule.GetCollisionObjectType(), low, params, response);
	return floor.IsValidBlockingHit() && movement.IsWalkable(floor);
}

void UCharacterMovementComponent::ClientAdjustPosition(const FCharacterMoveCorrection& correction)
{
	FNetworkPredictionData_Client_Character& data = *GetPredictionData_Client();
	FVector location;
	if (!HasValidData() || !FindPlace(correction.Place, location) ||
		(data.LastAckedMove && correction.TimeStamp <= data.LastAckedMove->TimeStamp))
	{
		return;
	}
	ForgetMoves(data, correction.TimeStamp);
	UpdatedComponent->SetWorldLocation(location, false, nullptr, ETeleportType::TeleportPhysics);
	ApplyNetworkMovementMode(correction.MovementMode);
	if (IsMovingOnGround())
	{
		if (!IsCrouching() && IsLowOnFloor(*CharacterOwner, location))
		{
			// On the server, the character crouches under a ceiling. This client received the ceiling after the character had stood up.
			CharacterOwner->bIsCrouched = true;
			Crouch(true);
		}
		FindFloor(location, CurrentFloor);
		SetBase(CurrentFloor.HitResult.GetComponent(), CurrentFloor.HitResult.BoneName);
	}
	else
	{
		SetBase(correction.Place.Base.Get());
	}
	CharacterOwner->SaveBasePlace();
	Velocity = correction.Velocity;
	UpdateComponentVelocity();
	bJustTeleported = true;
	data.bUpdatePosition = true;
}

bool UCharacterMovementComponent::ClientUpdatePositionAfterServerUpdate()
{
	if (!ClientPredictionData || !ClientPredictionData->bUpdatePosition || !HasValidData())
	{
		return false;
	}
	ClientPredictionData->bUpdatePosition = false;
	const TArray<FSavedMovePtr> moves = ClientPredictionData->SavedMoves;
	if (moves.IsEmpty())
	{
		return false;
	}
	const bool isPressingJump = CharacterOwner->bPressedJump;
	const bool wantsToCrouch = bWantsToCrouch;
	CharacterOwner->bClientUpdating = true;
	for (const FSavedMovePtr& move : moves)
	{
		move->PrepMoveFor(CharacterOwner);
		MoveAutonomous(move->DeltaTime, move->GetCompressedFlags(), move->Acceleration);
		if (!HasValidData())
		{
			return true;
		}
		move->PostUpdate(CharacterOwner);
	}
	CharacterOwner->bClientUpdating = false;
	// Restores the player's current input, which the repeated moves have overwritten.
	CharacterOwner->bPressedJump = isPressingJump;
	bWantsToCrouch = wantsToCrouch;
	return true;
}

// Functions on the server

void UCharacterMovementComponent::ResetPredictionData_Server()
{
	LastClientTimeStamp = 0;
	ClientSilence = 0;
	VelocityBeforeSilence.Reset();
	ClientTimeBudget = MaxTimeBudget;
}

void UCharacterMovementComponent::UpdateClientTimeBudget()
{
	// Uses the net driver's clock. The world's clock advances too little during a long frame, while clients keep moving.
	const UWorld& world = *GetWorld();
	const UNetDriver* const driver = world.GetNetDriver();
	const double now = driver ? driver->GetTime() : world.GetTimeSeconds();
	const double dilation = driver ? world.GetWorldSettings()->GetEffectiveTimeDilation() : 1;
	const double seconds = now - Exchange(LastBudgetTime, now);
	ClientMoveBudget = FMath::Min(ClientMoveBudget + seconds * MaxMovesPerSecond, MaxMovesPerSecond);
	const double passed = seconds * dilation;
	if (passed > 0)
	{
		// Covers two frames, because some moves may have to wait for the next one (see FNetLine::MayReadMore). After a long frame, the limit
		// falls only as time passes.
		const double frames = driver ? 2 * driver->GetFrameSeconds() + FrameMargin : 0;
		const double most = GetGameTime(world, FMath::Max(MaxTimeBudget, frames));
		ClientTimeBudget = FMath::Min(ClientTimeBudget + passed, FMath::Max(most, ClientTimeBudget - passed));
	}
}

void UCharacterMovementComponent::ServerMove(const TArray<FCharacterMove>& moves)
{
	if (!HasValidData() || moves.Num() > MaxMovesPerCall)
	{
		return;
	}
	UpdateClientTimeBudget();
	ClientSilence = 0;
	if (VelocityBeforeSilence && IsMovingOnGround())
	{
		Velocity = *VelocityBeforeSilence;
	}
	VelocityBeforeSilence.Reset();
	const double longestMove = GetGameTime(*GetWorld(), LongestMove);
	const double before = LastClientTimeStamp;
	const FCharacterMove* last = nullptr;
	for (const FCharacterMove& move : moves)
	{
		const bool isSane = FMath::IsFinite(move.TimeStamp) && FMath::IsFinite(move.DeltaTime) &&
							!move.Acceleration.ContainsNaN() && !move.ControlRotation.ContainsNaN() &&
							!move.Place.Location.ContainsNaN();
		if (!isSane || move.TimeStamp <= LastClientTimeStamp)
		{
			continue;
		}
		if (ClientMoveBudget < 1)
		{
			// The next move also covers the time of the ignored ones.
			break;
		}
		--ClientMoveBudget;
		// Time since the previous received move. Includes the time of moves that were lost in between.
		const double elapsed = LastClientTimeStamp > 0 ? move.TimeStamp - LastClientTimeStamp : double(move.DeltaTime);
		const double time = FMath::Clamp(elapsed, 0., FMath::Min(longestMove, ClientTimeBudget));
		LastClientTimeStamp = move.TimeStamp;
		ClientTimeBudget -= time;

		if (AController* const controller = CharacterOwner->GetController())
		{
			controller->SetControlRotation(move.ControlRotation);
		}
		CharacterOwner->FaceRotation(move.ControlRotation, float(time));
		// Uses steps of the same length as the client, because a single long step would end at another position.
		const int32 steps = FMath::Max(FMath::RoundToInt(time / FMath::Max(double(move.DeltaTime), ShortestStep)), 1);
		for (int32 step = 0; step < steps; ++step)
		{
			MoveAutonomous(float(time / steps), move.Flags, move.Acceleration);
			if (!HasValidData())
			{
				return;
			}
		}
		last = &move;
	}
	if (!last)
	{
		return;
	}

	FVector location;
	const bool isKnown = FindPlace(last->Place, location);
	const bool isAlike = isKnown && last->MovementMode == PackNetworkMovementMode();
	const double error = isKnown ? FVector::Dist(location, UpdatedComponent->GetComponentLocation()) : 0;
	if ((isAlike && error <= AllowedError) || bIgnoreClientMovementErrorChecksAndCorrection)
	{
		CharacterOwner->ClientAckMove(last->TimeStamp);
		return;
	}
	// Small errors are frequent while players walk close together. Corrects them only once per CorrectionInterval.
	const auto getTurn = [](double time) { return FMath::FloorToDouble(time / CorrectionInterval); };
	if (isAlike && error < SmallError && getTurn(last->TimeStamp) == getTurn(before))
	{
		return;
	}
	FCharacterMoveCorrection correction;
	correction.TimeStamp = last->TimeStamp;
	correction.MovementMode = PackNetworkMovementMode();
	correction.Velocity = Velocity;
	correction.Place = error > LargeError ? FCharacterPlace{UpdatedComponent->GetComponentLocation()} : GetPlace();
	CharacterOwner->ClientAdjustPosition(correction);
}

// Functions that run on the owning client and on the server

void UCharacterMovementComponent::MoveAutonomous(float deltaTime, uint8 compressedFlags, const FVector& newAcceleration)
{
	UpdateFromCompressedFlags(compressedFlags);
	Acceleration = ConstrainInputAcceleration(newAcceleration).GetClampedToMaxSize(GetMaxAcceleration());
	UpdateAnalogInput();
	MakeMove(deltaTime);
}

void UCharacterMovementComponent::UpdateFromCompressedFlags(uint8 flags)
{
	const bool pressesJump = (flags & FSavedMove_Character::FLAG_JumpPressed) != 0;
	if (pressesJump && !CharacterOwner->bPressedJump)
	{
		CharacterOwner->Jump();
	}
	else if (!pressesJump && CharacterOwner->bPressedJump)
	{
		CharacterOwner->StopJumping();
	}
	bWantsToCrouch = (flags & FSavedMove_Character::FLAG_WantsToCrouch) != 0;
}

FCharacterPlace UCharacterMovementComponent::GetPlace() const
{
	const FVector location = UpdatedComponent->GetComponentLocation();
	UPrimitiveComponent* const base = GetMovementBase();
	const AActor* const carrier = base ? base->GetOwner() : nullptr;
	const bool isKnownToBoth = carrier && (carrier->GetIsReplicated() || carrier->IsNameStableForNetworking());
	if (!isKnownToBoth || base->Mobility != EComponentMobility::Movable || !base->IsSupportedForNetworking())
	{
		return {location};
	}
	return {base->GetComponentTransform().InverseTransformPosition(location), true, base};
}

// Functions for simulated proxies

void UCharacterMovementComponent::SmoothCorrection(
	const FVector& oldLocation, const FQuat& oldRotation, const FVector& newLocation, const FQuat& newRotation)
{
	if (!HasValidData())
	{
		return;
	}
	FNetworkPredictionData_Client_Character& data = *GetPredictionData_Client();
	const FVector lag = oldLocation - newLocation;
	if (lag.SizeSquared() > FMath::Square(data.NoSmoothNetUpdateDist))
	{
		data.MeshTranslationOffset = FVector::ZeroVector;
		data.MeshRotationOffset = FQuat::Identity;
	}
	else
	{
		data.MeshTranslationOffset = (data.MeshTranslationOffset + lag).GetClampedToMaxSize(data.MaxSmoothNetUpdateDist);
		data.MeshRotationOffset = data.MeshRotationOffset * oldRotation * newRotation.Inverse();
	}
	UpdatedComponent->SetWorldLocationAndRotation(newLocation, newRotation, false, nullptr, ETeleportType::TeleportPhysics);
	bJustTeleported = true;
}

void UCharacterMovementComponent::SmoothHeightChange(double rise)
{
	if (HasValidData() && CharacterOwner->GetLocalRole() == ROLE_SimulatedProxy)
	{
		GetPredictionData_Client()->MeshTranslationOffset.Z += rise;
	}
}

void UCharacterMovementComponent::SmoothClientPosition(float deltaSeconds)
{
	USkeletalMeshComponent* const mesh = HasValidData() ? CharacterOwner->GetMesh() : nullptr;
	if (!mesh || !ClientPredictionData || mesh->IsSimulatingPhysics())
	{
		return;
	}
	FVector& translation = ClientPredictionData->MeshTranslationOffset;
	FQuat& rotation = ClientPredictionData->MeshRotationOffset;
	const double left = FMath::Exp(-deltaSeconds / SmoothTime);
	translation = translation.IsNearlyZero(0.01) ? FVector::ZeroVector : translation * left;
	rotation = rotation.Equals(FQuat::Identity, 1e-4) ? FQuat::Identity : FQuat::Slerp(FQuat::Identity, rotation, left);
	const bool isBehind = !translation.IsZero() || rotation != FQuat::Identity;
	const bool wasBehind = ClientPredictionData->bIsMeshBehind;
	ClientPredictionData->bIsMeshBehind = isBehind;
	if (!isBehind && !wasBehind)
	{
		return;
	}

	const FQuat capsule = UpdatedComponent->GetComponentQuat();
	mesh->SetRelativeLocationAndRotation(CharacterOwner->GetBaseTranslationOffset() + capsule.UnrotateVector(translation),
		capsule.Inverse() * rotation * capsule * CharacterOwner->GetBaseRotationOffset());
}

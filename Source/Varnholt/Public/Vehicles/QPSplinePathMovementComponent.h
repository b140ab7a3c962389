#pragma once

#include "Containers/Set.h"
#include "GameFramework/MovementComponent.h"
#include "Saving/QPSaveInterface.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPSplinePathMovementComponent.generated.h"

class AQPDrivingTargetList;
class AQPTargetPoint;
class AQPWheeledVehicleInfo;

/**
 * Moves a truck along its route by the clock, without physics: where it is follows from the time since it began its lap.
 *
 * The server decides when it goes and when it waits. Clients know the same route and the same clock, and so the same place. While the
 * truck has physics, it is driven towards the place that is kept here.
 */
UCLASS()
class VARNHOLT_API UQPSplinePathMovementComponent : public UMovementComponent, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	UQPSplinePathMovementComponent();
	void EndPlay(const EEndPlayReason::Type reason) override;
	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }

	AQPDrivingTargetList* GetTargetList() const { return mTargetList; }
	void SetTargetList(AQPDrivingTargetList* list) { mTargetList = list; }
	/** Where the present piece of the way ends. */
	AQPTargetPoint* GetTarget() const { return mTarget; }

	// Where it is.

	/** It is known from the first step on. */
	bool HasValidPosition() const { return mPoseTime >= 0; }
	/** Works it out from the clock. A client comes nearer to the server's clock by that many seconds at most. */
	void CalculateSimulatedPosition(double maxAdjustment);
	/** With whatever keeps it beside the route for now. */
	FVector GetSimulatedLocation();
	FRotator GetSimulatedRotation();
	const FVector& GetVelocityVector() const { return mVelocity; }
	/** Seconds since the lap began. */
	double GetTimeSpentOnPath() const;
	bool IsMoving() const { return mIsMoving; }
	/** Far from players, a few times a second: its place is then worked out only when somebody asks. Clients decide for themselves. */
	void SetIsTickedSeldom(bool isSeldom);
	/** Its truck is held up, or goes another way for a moment. The route itself may be free: that is its state. */
	bool IsPaused() const { return mIsTruckHeldUp || !mQueuedLocations.IsEmpty(); }
	/** Others hold the way ahead. */
	bool IsBlocked() const { return mState == EState::Blocked; }
	const TSet<TWeakObjectPtr<AQPWheeledVehicleInfo>>& GetBlockingVehicles() const { return mBlockingVehicles; }
	/** It has come to a station, and stays there. */
	bool IsDocked() const { return mState == EState::Docked; }
	/** For those who look for mistakes. Clients only know whether it moves. */
	FString GetStateText() const;
	/** On the route itself, and not still on the way there. */
	bool IsOnRoute() const { return mTransitionLocationOffset.IsNearlyZero() && mTransitionRotationOffset.IsNearlyZero(); }

	// Server.

	void StartSplinePathMovement_Server(AQPTargetPoint* target);
	/** With a reset it also forgets where it was, and begins anew with the next start. */
	void SetTarget(AQPTargetPoint* target, bool reset);
	void ResetTarget(bool reset) { SetTarget(nullptr, reset); }
	/** While its truck cannot follow. The clock stands still meanwhile. */
	void SetPaused(bool isPaused) { mIsTruckHeldUp = isPaused; }
	/** It waits for others until it has the way to its target, and on from there if it would stop on a crossing. */
	void TryClaimTarget();
	/** Unless others hold it, or one that comes too close: these are its blocking vehicles then. */
	bool TryClaim(AQPTargetPoint* target, bool atPoint);
	/** Takes back what it stands on, after others drove over it. */
	void RestoreEssentialClaims();
	/** The path has changed: it goes on where it was, as far as there is such a place. */
	void OnPathChanged();
	/** After loading: behind that point and on its way to the next one, unless others are there. It has yet to claim its target. */
	bool TryResume(AQPTargetPoint* previous, AQPTargetPoint* target, bool isWhereItWas, bool isDocked);

	// A knot of vehicles that wait for each other, which AQPVehicleSubsystem takes apart. -1 for none.

	bool IsDeadlocked() const { return mDeadlockId != INDEX_NONE; }
	int32 GetDeadlockId() const { return mDeadlockId; }
	void SetDeadlockId(int32 id) { mDeadlockId = id; }
	/** It may go, whoever holds the way. */
	void OnBecameTheChosenWheeledVehicle();
	/** Places on the way to its target. */
	TArray<FVector> GetSearchPoints() const;
	/** Pushes it beside the route, out of somebody's way. */
	void IncrementSimulatedLocationOffset(const FVector& offset) { mSimulatedLocationOffset += offset; }
	void ResetSimulatedLocationOffset() { mSimulatedLocationOffset = FVector::ZeroVector; }
	/** It waits for its truck at these places, one after the other, before it goes on. */
	void AddDynamicStops_Server(const TArray<FVector>& positions);

	/** From where the truck stands now, it comes back to the route little by little. */
	void TransitionToSimulation();

	/** The truck has come to that point. */
	TDelegate<void(AQPTargetPoint*)> mOnTargetReached;

protected:
	UFUNCTION(NetMulticast, Reliable)
	void StartSplinePathMovement_Multi(AQPTargetPoint* target);
	UFUNCTION()
	void OnRep_IsMoving();

private:
	/** What the place on the route does; the server's to say. Clients only hear whether it drives. */
	enum class EState : uint8
	{
		/** By the clock. */
		Driving,
		/** At a point, for as long as its driver did. */
		Waiting,
		/** Others hold the way ahead. */
		Blocked,
		/** At a station, until that is done. */
		Docked,
		/** Nothing on the route holds it. It goes on with the next step, unless its truck cannot follow. */
		Paused,
	};

	AQPWheeledVehicleInfo* GetInfo() const;
	bool HasAuthority() const;
	double GetServerTime() const;
	/** It has a target, and a path that leads there. */
	bool HasPath() const;
	/** Changes from one clock to the other where it begins or ends to drive. */
	void SetState(EState state);
	/** By others, or by a station. */
	bool IsHeld() const { return mState == EState::Blocked || mState == EState::Docked; }
	/** Nothing on the route holds it any more. */
	void LetGo();

	// One step. The server decides what it does (UpdateState) and then lets it drive; clients do what they heard last (FollowServer).

	void TicTac(float deltaTime);
	void FollowServer(float deltaTime);
	/** True if it has left a point where it had waited. */
	bool UpdateState(float deltaTime);
	/** True if it has come to a point. */
	bool Drive(float deltaTime);
	/** Goes on by the clock, to the target at most. True there. */
	bool TickSplinePathMovement(float deltaTime);
	void AdvanceOnSplinePath();
	void ChangeTarget(AQPTargetPoint* target);

	// Claims (QPSplinePathClaims.cpp).

	void Claim(AQPTargetPoint* target, bool atPoint);
	void ReleaseClaims();
	using FWay = TArray<AQPTargetPoint*, TInlineAllocator<8>>;
	/** That target, and what lies behind it up to the first place where it is in nobody's way. */
	FWay FindWayThrough(AQPTargetPoint* target, const AQPTargetPoint* previous) const;
	bool IsLocked(const FWay& way, TSet<TWeakObjectPtr<AQPWheeledVehicleInfo>>& out_blockingVehicles) const;
	/** To somebody who has waited longer. */
	bool GivesWay(const FWay& way);
	/** Into the dock that it has claimed, or out of one. */
	void UpdateDock();

	/** As things are now, nothing would hold it there. */
	bool WillPass(const AQPTargetPoint* target) const;
	void UpdatePose();
	void PlaceInfo() const;
	/** On the route, or at the next stop beside it: what the simulated location is worked out from. */
	FVector GetSimulationLocation();

	UPROPERTY(Replicated)
	TObjectPtr<AQPDrivingTargetList> mTargetList;
	UPROPERTY(Transient)
	TObjectPtr<AQPTargetPoint> mTarget;
	/** The truck may still stand in its way. */
	UPROPERTY(Transient)
	TObjectPtr<AQPTargetPoint> mPreviousTarget;
	UPROPERTY(Replicated)
	FVector mSimulatedLocationOffset = FVector::ZeroVector;

	// Its time, in seconds. While it drives, the start of the lap rules, and the time on the segment is read from the clock. While it
	// stands, the time on the segment rules, which clients know as the pause time.

	void ReadClock(double maxAdjustment);
	/** Also sets the time that others hear of. */
	void SetTimeOnSegment(double time);
	/** When the lap began, by the server's clock. */
	double GetStartTime(double maxAdjustment);
	void SetStartTime(double time);

	UPROPERTY(Replicated)
	double mServerStartTime = 0;
	/** Where in its lap it stands while it does not move. */
	UPROPERTY(Replicated)
	double mServerPauseTime = 0;
	/** It drives. */
	UPROPERTY(ReplicatedUsing = OnRep_IsMoving)
	bool mIsMoving = false;
	/** The client's own start of the lap, which follows the server's. */
	double mLocalStartTime = 0;
	/** Since the point before the target. */
	UPROPERTY(SaveGame)
	double mTimeOnSegment = 0;
	/** From there to the target; 0: it has not started. */
	double mSegmentDuration = 0;

	bool IsTickedSeldom() const { return PrimaryComponentTick.TickInterval > 0.f; }
	bool IsPoseOld() const;

	/** Where it waits for the vehicle, one after the other, before the route goes on. */
	TArray<FVector> mQueuedLocations;
	/** What is left of the way back to the route. */
	FVector mTransitionLocationOffset = FVector::ZeroVector;
	FRotator mTransitionRotationOffset = FRotator::ZeroRotator;
	FVector mVelocity = FVector::ZeroVector;
	FVector mSimulatedLocation = FVector::ZeroVector;
	FRotator mSimulatedRotation = FRotator::ZeroRotator;
	float mSplineKey = 0.f;
	/** When that was, in seconds of the world; negative before the first time. */
	double mPoseTime = -1;
	EState mState = EState::Paused;
	/** It has fallen behind, or has no fuel. */
	bool mIsTruckHeldUp = false;
	int32 mDeadlockId = INDEX_NONE;
	TSet<TWeakObjectPtr<AQPWheeledVehicleInfo>> mBlockingVehicles;
	/** All that it holds. */
	TArray<TWeakObjectPtr<AQPTargetPoint>> mClaimedTargets;
	/** Seconds since the way was free. */
	float mBlockedTime = 0.f;
};

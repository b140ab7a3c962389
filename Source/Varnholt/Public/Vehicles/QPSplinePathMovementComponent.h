#pragma once

#include "Common/QPSaveInterface.h"
#include "Containers/Set.h"
#include "GameFramework/MovementComponent.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPSplinePathMovementComponent.generated.h"

class AQPDrivingTargetList;
class AQPTargetPoint;
class AQPWheeledVehicleInfo;

/**
 * Moves a truck along its route by time, without physics: its location follows from the time since it began its lap.
 *
 * The server decides when the truck drives and when it waits. Clients have the same route and the same clock, and so calculate the same
 * location. This is the simulated location. While the truck has physics, it is driven towards the simulated location.
 */
UCLASS(Within = QPWheeledVehicleInfo)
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
	/** Next point of the route, at the end of the current segment. */
	AQPTargetPoint* GetTarget() const { return mTarget; }

	/** True once a location on the route was calculated. */
	bool HasValidPosition() const { return mPoseTime >= 0; }
	/**
	 * Calculates the location from the start time of the lap. Clients first correct this time toward the server's, by at most maxAdjustment
	 * seconds.
	 */
	void CalculateSimulatedPosition(double maxAdjustment);
	/** Includes the offsets that temporarily move the truck beside the route. */
	FVector GetSimulatedLocation();
	FRotator GetSimulatedRotation();
	const FVector& GetVelocityVector() const { return mVelocity; }
	/** Seconds since the lap began. */
	double GetTimeSpentOnPath() const;
	bool IsMoving() const { return mIsMoving; }
	/** If true, this component ticks only a few times per second. Used for trucks that are far from players or not visible. */
	void SetIsTickedSeldom(bool isSeldom);
	/** True while the simulated location does not advance: the truck is too far behind, has no fuel or takes a detour. */
	bool IsPaused() const { return mIsTruckHeldUp || !mQueuedLocations.IsEmpty(); }
	/** True while the truck waits, because other vehicles have claimed points ahead of it. */
	bool IsBlocked() const { return mState == EState::Blocked; }
	const TSet<TWeakObjectPtr<AQPWheeledVehicleInfo>>& GetBlockingVehicles() const { return mBlockingVehicles; }
	bool IsDocked() const { return mState == EState::Docked; }
	/** Describes the state for debugging. Clients only know whether the truck moves. */
	FString GetStateText() const;
	/** True if the truck drives on the route. False while it is still returning to the route. */
	bool IsOnRoute() const { return mTransitionLocationOffset.IsNearlyZero() && mTransitionRotationOffset.IsNearlyZero(); }

	// Server only

	void StartSplinePathMovement_Server(AQPTargetPoint* target);
	/** Sets the point to which the truck drives. Null stops the truck. `reset` also clears its state, such as waiting for others. */
	void SetTarget(AQPTargetPoint* target, bool reset);
	void ResetTarget(bool reset) { SetTarget(nullptr, reset); }
	/** Pauses the simulated location while the real truck cannot follow it, for example without fuel. */
	void SetPaused(bool isPaused) { mIsTruckHeldUp = isPaused; }
	/** Claims the target point for this truck, or the whole way across a crossing. The truck is blocked until this succeeds. */
	void TryClaimTarget();
	/**
	 * Claims the point. Returns false if another vehicle has claimed it or a point too near. GetBlockingVehicles then returns that vehicle.
	 * `atPoint` is true if the truck already stands there.
	 */
	bool TryClaim(AQPTargetPoint* target, bool atPoint);
	/** Called after a deadlock. Claims the point at which this truck stands, even if another truck has claimed it. */
	void RestoreEssentialClaims();
	/** Keeps the progress on the current segment. */
	void OnPathChanged();
	/**
	 * Places a truck from a loaded save between `previous` and `target`. Returns false if other vehicles are in the way.
	 * @param isWhereItWas   false to place the truck at `previous` instead
	 * @param isDocked   true if the truck stands at a station
	 */
	bool TryResume(AQPTargetPoint* previous, AQPTargetPoint* target, bool isWhereItWas, bool isDocked);

	// Deadlock: vehicles that wait for each other. AQPVehicleSubsystem resolves it. The ID is -1 if there is none.

	bool IsDeadlocked() const { return mDeadlockId != INDEX_NONE; }
	int32 GetDeadlockId() const { return mDeadlockId; }
	void SetDeadlockId(int32 id) { mDeadlockId = id; }
	/** Called when this truck was chosen to end a deadlock. It drives on, although other trucks have claimed its target. */
	void OnBecameTheChosenWheeledVehicle();
	/** Returns locations on the way to the target, which are checked for other vehicles. */
	TArray<FVector> GetSearchPoints() const;
	/** Moves the simulated location beside the route, out of the way of other vehicles. */
	void IncrementSimulatedLocationOffset(const FVector& offset) { mSimulatedLocationOffset += offset; }
	void ResetSimulatedLocationOffset() { mSimulatedLocationOffset = FVector::ZeroVector; }
	/** Lets the truck drive around an obstacle, through these positions in order, and then back to the route. */
	void AddDynamicStops_Server(const TArray<FVector>& positions);

	/** Moves the truck gradually from its current location back to the route. */
	void TransitionToSimulation();

	TDelegate<void(AQPTargetPoint*)> mOnTargetReached;

protected:
	UFUNCTION(NetMulticast, Reliable)
	void StartSplinePathMovement_Multi(AQPTargetPoint* target);
	UFUNCTION()
	void OnRep_IsMoving();

private:
	/** State on the route, decided by the server. Clients only receive mIsMoving. */
	enum class EState : uint8
	{
		Driving,
		/** Waits at a point for as long as the driver waited there when the route was recorded. */
		Waiting,
		/** Waits, because other vehicles have claimed points ahead. */
		Blocked,
		/** Stays at a station until the truck may leave. */
		Docked,
		/** Stands for another reason, for example because IsPaused() returns true. */
		Paused,
	};

	AQPWheeledVehicleInfo* GetInfo() const;
	bool HasAuthority() const;
	double GetServerTime() const;
	/** Returns true if there is a target and a path to it. */
	bool HasPath() const;
	/** When the truck starts or stops driving, also updates the replicated start time or pause time. */
	void SetState(EState state);
	/** True while the truck waits for other vehicles, or stays at a station. */
	bool IsHeld() const { return mState == EState::Blocked || mState == EState::Docked; }
	/** Lets a standing truck drive on as soon as possible. */
	void LetGo();

	// Simulation steps. The server calls UpdateState and then Drive. Clients call FollowServer.

	void TicTac(float deltaTime);
	void FollowServer(float deltaTime);
	/** Returns true if the truck has left a point where it had waited. */
	bool UpdateState(float deltaTime);
	/** Returns true if the truck has reached at least one point of the route. */
	bool Drive(float deltaTime);
	/** Updates the progress toward the target. Returns true if the truck has reached it. */
	bool TickSplinePathMovement(float deltaTime);
	void AdvanceOnSplinePath();
	void ChangeTarget(AQPTargetPoint* target);

	// Claiming points of the route, so that other vehicles do not drive there (QPSplinePathClaims.cpp)

	void Claim(AQPTargetPoint* target, bool atPoint);
	void ReleaseClaims();
	using FWay = TArray<AQPTargetPoint*, TInlineAllocator<8>>;
	/** Returns the points that the truck has to claim together. Usually only the target, on a crossing the whole way across. */
	FWay FindWayThrough(AQPTargetPoint* target, const AQPTargetPoint* previous) const;
	bool IsLocked(const FWay& way, TSet<TWeakObjectPtr<AQPWheeledVehicleInfo>>& out_blockingVehicles) const;
	/** Returns true if another vehicle has waited longer for a point in `way`, and may drive first. */
	bool GivesWay(const FWay& way);
	/** Docks at the station to which the target belongs, and undocks from the previous station. */
	void UpdateDock();

	/** Returns true if nothing would currently stop the truck at `target`. */
	bool WillPass(const AQPTargetPoint* target) const;
	void UpdatePose();
	void PlaceInfo() const;
	/** Returns the next location of a detour, or the exact location on the route. */
	FVector GetSimulationLocation();

	UPROPERTY(Replicated)
	TObjectPtr<AQPDrivingTargetList> mTargetList;
	UPROPERTY(Transient)
	TObjectPtr<AQPTargetPoint> mTarget;
	/** Point before mTarget. The truck still claims this point, because its rear could still be there. */
	UPROPERTY(Transient)
	TObjectPtr<AQPTargetPoint> mPreviousTarget;
	UPROPERTY(Replicated)
	FVector mSimulatedLocationOffset = FVector::ZeroVector;

	// Time that the truck has driven in this lap, in seconds. While the truck stands, mServerPauseTime stores it.

	void ReadClock(double maxAdjustment);
	/** Sets the seconds since the truck passed the previous target point. Also updates the replicated times. */
	void SetTimeOnSegment(double time);
	/** Returns the server time at which the lap began. Clients first move mLocalStartTime toward it, by at most maxAdjustment seconds. */
	double GetStartTime(double maxAdjustment);
	void SetStartTime(double time);

	UPROPERTY(Replicated)
	double mServerStartTime = 0;
	/** Seconds from the start of the lap to the location where the truck stands. Valid while mIsMoving is false. */
	UPROPERTY(Replicated)
	double mServerPauseTime = 0;
	UPROPERTY(ReplicatedUsing = OnRep_IsMoving)
	bool mIsMoving = false;
	/** Start time of the lap on this client. Gradually adjusted to the server's value, so that the truck does not jump. */
	double mLocalStartTime = 0;
	/** Driving time from the previous point to the current location, in seconds. */
	UPROPERTY(SaveGame)
	double mTimeOnSegment = 0;
	/** Driving time from the previous point to mTarget, in seconds. 0 if the movement has not started. */
	double mSegmentDuration = 0;

	bool IsTickedSeldom() const { return PrimaryComponentTick.TickInterval > 0.f; }
	bool IsPoseOld() const;

	/** Remaining locations of a detour. The truck drives to them one after the other before it returns to the route. */
	TArray<FVector> mQueuedLocations;
	/** Offset of the truck from its place on the route. Shrinks to zero while the truck returns to the route. */
	FVector mTransitionLocationOffset = FVector::ZeroVector;
	FRotator mTransitionRotationOffset = FRotator::ZeroRotator;
	FVector mVelocity = FVector::ZeroVector;
	FVector mSimulatedLocation = FVector::ZeroVector;
	FRotator mSimulatedRotation = FRotator::ZeroRotator;
	float mSplineKey = 0.f;
	/** World time at which mSimulatedLocation was last calculated, in seconds. Negative before the first calculation. */
	double mPoseTime = -1;
	EState mState = EState::Paused;
	/** True while the truck is too far behind its simulated location, or has no fuel. */
	bool mIsTruckHeldUp = false;
	int32 mDeadlockId = INDEX_NONE;
	TSet<TWeakObjectPtr<AQPWheeledVehicleInfo>> mBlockingVehicles;
	/** Points that this truck has reserved (claimed), so that other vehicles wait. */
	TArray<TWeakObjectPtr<AQPTargetPoint>> mClaimedTargets;
	/** In seconds. */
	float mBlockedTime = 0.f;
};

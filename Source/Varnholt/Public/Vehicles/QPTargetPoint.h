#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPUseableInterface.h"
#include "Containers/Set.h"
#include "GameFramework/Actor.h"
#include "Templates/Function.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPTargetPoint.generated.h"

class AQPBuildableDockingStation;
class AQPDockingStationInfo;
class AQPDrivingTargetList;
class AQPTargetPoint;
class AQPWheeledVehicleInfo;

/** A conflict between two route points: vehicles at both could touch each other. Each point stores an entry for the other one. */
struct FIntersectingTarget
{
	AQPTargetPoint* Target = nullptr;
	/** True if vehicles could touch each other on the way to the two points. */
	bool OnTheWay = false;
	/** True if a vehicle that stands at Target blocks the way to the other point. */
	bool StandingThere = false;
	/** True if a vehicle that stops at the other point blocks the way to Target. False for parallel routes. */
	bool IsCrossing = false;
};

/**
 * One point of a truck's route, with the location, direction, speed and waiting time of the recorded truck. Self-driving trucks follow
 * these points.
 *
 * Each point belongs to one AQPDrivingTargetList. Points are net dormant, so flush the dormancy after changing their replicated data.
 * Self-driving vehicles claim the points ahead. They wait while another vehicle has claimed the same point or one that is too close.
 */
UCLASS()
class VARNHOLT_API AQPTargetPoint : public AActor, public IQPSaveInterface, public IQPUseableInterface
{
	GENERATED_BODY()
public:
	/** Seconds between two points while a player records a route. */
	static constexpr float RecordInterval = 1.5f;

	AQPTargetPoint();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return !IsTemporary(); }
	bool NeedTransform_Implementation() override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostNetReceiveLocationAndRotation() override;
	bool IsUseable_Implementation() const override { return true; }

	/** Null at the last point, although vehicles continue from there to the first point. */
	UFUNCTION(BlueprintPure)
	AQPTargetPoint* GetNext() const { return mNext; }
	UFUNCTION(BlueprintPure)
	AQPDrivingTargetList* GetOwningList() const { return mOwningList; }
	/** In km/h. */
	UFUNCTION(BlueprintPure)
	int32 GetTargetSpeed() const { return mTargetSpeed; }
	UFUNCTION(BlueprintPure)
	bool IsTargetSpeedStill() const { return mTargetSpeed < 2; }
	/** In seconds. 0 if vehicles do not stop here. */
	UFUNCTION(BlueprintPure)
	float GetWaitTime() const { return IsTargetSpeedStill() ? mWaitTime : 0.f; }
	float GetDefaultWaitTime() const { return mDefaultWaitTime; }
	/** In cm/s. */
	UFUNCTION(BlueprintPure)
	float GetForwardVelocity() const { return (float(mTargetSpeed) + 0.5f) * 27.777779f; }
	/** True if the recording of the route ends when the vehicle returns to this point. */
	UFUNCTION(BlueprintPure)
	bool IsLoopTarget() const { return mIsLoopTarget; }
	/** True if this point is the dock of its host station, where vehicles load and unload. */
	UFUNCTION(BlueprintPure)
	bool IsDockingTarget() const { return mIsDockingTarget; }
	UFUNCTION(BlueprintPure)
	AQPDockingStationInfo* GetHostStation() const { return mHostStation.Get(); }
	UFUNCTION(BlueprintPure)
	bool HasHostStation() const { return mHostStation.IsValid(); }
	/** Returns true if no vehicle and no saved route needs the point. */
	UFUNCTION(BlueprintPure)
	bool IsTemporary() const;
	/** Always 0. Exists for scripts that call it. */
	UFUNCTION(BlueprintPure)
	int32 GetDebugLevel() const { return 0; }

	// Segment from the previous point to this one. Valid once the route has a path (AQPDrivingTargetList::CreatePath).

	UFUNCTION(BlueprintPure)
	float GetCachedTargetDistance() const { return mCachedTargetDistance; }
	/** Seconds from the first point of the route to the point before this one. */
	UFUNCTION(BlueprintPure)
	float GetCachedTimeToPrevious() const { return mCachedTimeToPrevious; }
	UFUNCTION(BlueprintPure)
	float GetCachedTargetTime() const { return mCachedTargetTime; }
	/** Parameter of the route's spline at the previous point. It increases by 1 from point to point. */
	float GetCachedPreviousSplineKey() const { return mCachedPreviousSplineKey; }

	// Server only

	void SetNext(AQPTargetPoint* next);
	void SetWaitTime(float seconds);
	/** Increases the wait time by `seconds`, or by the default wait time if `seconds` is negative. */
	UFUNCTION(BlueprintCallable)
	void IncreaseWaitTime(float seconds = -1.f);
	void SetTargetSpeed(int32 speed);
	void SetIsLoopTarget(bool isLoopTarget);
	void SetIsDockingTarget(bool isDockingTarget);
	/**
	 * Sets the station whose docking area contains the point. Null if there is none. If the station changes, IsDockingTarget becomes false.
	 */
	void SetHostStation(AQPDockingStationInfo* station);
	void SetOwningList(AQPDrivingTargetList* list) { mOwningList = list; }
	void SetVisibility(bool isVisible);

	// Claims (QPTargetPointClaims.cpp), server only. A claim reserves the point for one vehicle. `atPoint` is true if the vehicle already
	// stands there.

	/** Claims the point if it is free. Otherwise, returns false and adds the vehicles that block it to out_blockingVehicles. */
	bool TryClaim(
		AQPWheeledVehicleInfo* vehicle, TSet<TWeakObjectPtr<AQPWheeledVehicleInfo>>& out_blockingVehicles, bool atPoint);
	/** Claims the point without a check. Replaces the claim of another vehicle. */
	void Claim(AQPWheeledVehicleInfo* vehicle, bool atPoint);
	/** Does nothing if another vehicle has claimed the point. */
	void Unclaim(const AQPWheeledVehicleInfo* vehicle);
	/** Returns true if another vehicle has claimed this point or a conflicting one. Adds that vehicle to out_blockingVehicles. */
	bool IsLocked(const AQPWheeledVehicleInfo* vehicle, TSet<TWeakObjectPtr<AQPWheeledVehicleInfo>>& out_blockingVehicles) const;
	/** Returns true if the point is a dock where another vehicle is docked. */
	bool IsLockedByDocking(const AQPWheeledVehicleInfo* vehicle) const;
	/** Finds all vehicles because of which `vehicle` cannot claim the point. */
	void FindBlockingVehicles(const AQPWheeledVehicleInfo* vehicle, TSet<AQPWheeledVehicleInfo*>& out_blockingVehicles) const;
	AQPWheeledVehicleInfo* GetClaimingVehicle() const { return mClaimingVehicle.Get(); }
	bool IsClaimed() const { return mClaimingVehicle.IsValid(); }
	/** Returns true if the point is on a crossing, where a vehicle that stops would block other vehicles. */
	bool IsOnCrossing() const;
	/** Sets whether the vehicle has waited for a long time to drive to this point. */
	void SetIsWaiting(AQPWheeledVehicleInfo* vehicle, bool isWaiting);
	/** Finds a vehicle that has waited long for this point, or for a point in mIntersectingTargets. Ignores `except`. */
	AQPWheeledVehicleInfo* FindWaitingVehicle(const AQPWheeledVehicleInfo* except) const;
	/** Draws the point for one frame. The color shows whether a vehicle has claimed the point. Large markers are drawn higher. */
	void DrawTargetDebug(const AQPWheeledVehicleInfo* vehicle, bool drawLinks, bool isLarge) const;
	FVector GetDebugPointLocation(float height) const { return GetActorTransform().TransformPosition(FVector(0, 0, height)); }

protected:
	// Events for Blueprints

	UFUNCTION(BlueprintImplementableEvent)
	void TargetSpeedChanged();
	UFUNCTION(BlueprintImplementableEvent)
	void IsLoopTargetChanged();
	UFUNCTION(BlueprintImplementableEvent)
	void IsDockingTargetChanged();
	UFUNCTION(BlueprintImplementableEvent)
	void HostStationChanged();

	UFUNCTION()
	void OnRep_TargetSpeed();
	UFUNCTION()
	void OnRep_IsLoopTarget() { IsLoopTargetChanged(); }
	UFUNCTION()
	void OnRep_IsDockingTarget();
	UFUNCTION()
	void OnRep_HostStation() { HostStationChanged(); }

private:
	friend class AQPDrivingTargetList;
	/** Destroys the path of the route, so that it is created again. Called on clients when this point has changed. */
	void ForgetPath() const;
	/** Station at which vehicles dock at this point. Null if there is none or it is being destroyed. */
	AQPBuildableDockingStation* GetDock() const;
	/**
	 * Calls the function for each vehicle that prevents `vehicle` from claiming the point, until the function returns true. Returns true in
	 * this case.
	 */
	bool FindLock(const AQPWheeledVehicleInfo* vehicle, TFunctionRef<bool(AQPWheeledVehicleInfo*)> function) const;

	UPROPERTY(Transient)
	TObjectPtr<AQPDrivingTargetList> mOwningList;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPTargetPoint> mNext;
	UPROPERTY(SaveGame, Replicated)
	float mWaitTime = 3.f;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_TargetSpeed)
	int32 mTargetSpeed = -1;
	UPROPERTY(EditDefaultsOnly)
	float mDefaultWaitTime = 3.f;
	UPROPERTY(ReplicatedUsing = OnRep_IsLoopTarget)
	bool mIsLoopTarget = false;
	UPROPERTY(ReplicatedUsing = OnRep_IsDockingTarget)
	bool mIsDockingTarget = false;
	UPROPERTY(ReplicatedUsing = OnRep_HostStation)
	TWeakObjectPtr<AQPDockingStationInfo> mHostStation;

	float mCachedTargetDistance = 0.f;
	float mCachedTimeToPrevious = 0.f;
	float mCachedTargetTime = 0.f;
	float mCachedPreviousSplineKey = 0.f;

	TWeakObjectPtr<AQPWheeledVehicleInfo> mClaimingVehicle;
	bool mIsClaimedAtPoint = false;
	TWeakObjectPtr<AQPWheeledVehicleInfo> mWaitingVehicle;

public:
	// Results of the route analysis (QPVehicleSubsystemCrossings.cpp)

	/** Points of any route that conflict with this point: vehicles at both points could touch. Each conflict is stored at both. */
	TArray<FIntersectingTarget> mIntersectingTargets;
	void ForgetIntersectingTargets();
	/** Locations along the segment from the previous point to this point. The last location is that of this point. */
	TArray<FVector> mSegmentSamples;
	/** Largest distance between neighboring samples, in cm. */
	double mLargestSampleGap = 0.;
};

#pragma once

#include "Character/QPUseableInterface.h"
#include "Containers/Set.h"
#include "GameFramework/Actor.h"
#include "Saving/QPSaveInterface.h"
#include "Templates/Function.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPTargetPoint.generated.h"

class AQPBuildableDockingStation;
class AQPDockingStationInfo;
class AQPDrivingTargetList;
class AQPTargetPoint;
class AQPWheeledVehicleInfo;

/** How vehicles that go to another point get in each other's way with those that go to this one. */
struct FIntersectingTarget
{
	AQPTargetPoint* Target = nullptr;
	/** While both drive. */
	bool OnTheWay = false;
	/** Whoever comes here touches who stands there. */
	bool StandingThere = false;
	/** Whoever stops here holds up those who go there, and the ways do not lead along each other. */
	bool IsCrossing = false;
};

/**
 * One point of a truck's route: where a driver was, which way the truck looked, how fast it went and how long it waited there.
 *
 * It belongs to one AQPDrivingTargetList and sleeps in the network, so everything that changes what others see wakes it. Vehicles that
 * drive themselves claim the points they are about to pass, and wait while others hold any that comes too close.
 */
UCLASS()
class VARNHOLT_API AQPTargetPoint : public AActor, public IQPSaveInterface, public IQPUseableInterface
{
	GENERATED_BODY()
public:
	/** Seconds between two points of a recording. */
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

	/** The next one; null at the last, after which the first comes again. */
	UFUNCTION(BlueprintPure)
	AQPTargetPoint* GetNext() const { return mNext; }
	UFUNCTION(BlueprintPure)
	AQPDrivingTargetList* GetOwningList() const { return mOwningList; }
	/** Whole kilometres an hour. */
	UFUNCTION(BlueprintPure)
	int32 GetTargetSpeed() const { return mTargetSpeed; }
	UFUNCTION(BlueprintPure)
	bool IsTargetSpeedStill() const { return mTargetSpeed < 2; }
	/** Seconds; none where the vehicle does not stop. */
	UFUNCTION(BlueprintPure)
	float GetWaitTime() const { return IsTargetSpeedStill() ? mWaitTime : 0.f; }
	/** Centimetres a second. */
	UFUNCTION(BlueprintPure)
	float GetForwardVelocity() const { return (float(mTargetSpeed) + 0.5f) * 27.777779f; }
	/** The recording ends when the vehicle comes back here. */
	UFUNCTION(BlueprintPure)
	bool IsLoopTarget() const { return mIsLoopTarget; }
	/** It stands in the dock of its host. */
	UFUNCTION(BlueprintPure)
	bool IsDockingTarget() const { return mIsDockingTarget; }
	UFUNCTION(BlueprintPure)
	AQPDockingStationInfo* GetHostStation() const { return mHostStation.Get(); }
	UFUNCTION(BlueprintPure)
	bool HasHostStation() const { return mHostStation.IsValid(); }
	/** No vehicle and no saved route needs it. */
	UFUNCTION(BlueprintPure)
	bool IsTemporary() const;

	// Of the way from the point before. Known once the route has a path (AQPDrivingTargetList::CreatePath).

	UFUNCTION(BlueprintPure)
	float GetCachedTargetDistance() const { return mCachedTargetDistance; }
	/** Seconds from the first point to the one before. */
	UFUNCTION(BlueprintPure)
	float GetCachedTimeToPrevious() const { return mCachedTimeToPrevious; }
	UFUNCTION(BlueprintPure)
	float GetCachedTargetTime() const { return mCachedTargetTime; }
	/** Where it begins on the path. */
	float GetCachedPreviousSplineKey() const { return mCachedPreviousSplineKey; }

	// Server.

	void SetNext(AQPTargetPoint* next);
	void SetWaitTime(float seconds);
	/** By the usual time if it is negative. */
	UFUNCTION(BlueprintCallable)
	void IncreaseWaitTime(float seconds = -1.f);
	void SetTargetSpeed(int32 speed);
	void SetIsLoopTarget(bool isLoopTarget);
	void SetIsDockingTarget(bool isDockingTarget);
	/** Without one it stands in no dock. */
	void SetHostStation(AQPDockingStationInfo* station);
	void SetOwningList(AQPDrivingTargetList* list) { mOwningList = list; }
	void SetVisibility(bool isVisible);

	// Claims (QPTargetPointClaims.cpp). Server. `atPoint`: the vehicle stands there, and does not need the way there any more.

	/** Unless it is locked. Whoever holds it is added. */
	bool TryClaim(
		AQPWheeledVehicleInfo* vehicle, TSet<TWeakObjectPtr<AQPWheeledVehicleInfo>>& out_blockingVehicles, bool atPoint);
	/** Takes it from others, too. */
	void Claim(AQPWheeledVehicleInfo* vehicle, bool atPoint);
	/** Nothing happens for others than the holder. */
	void Unclaim(const AQPWheeledVehicleInfo* vehicle);
	/** Whether another vehicle holds it or one that comes too close, and is added. */
	bool IsLocked(const AQPWheeledVehicleInfo* vehicle, TSet<TWeakObjectPtr<AQPWheeledVehicleInfo>>& out_blockingVehicles) const;
	/** It stands in a dock where another vehicle is. */
	bool IsLockedByDocking(const AQPWheeledVehicleInfo* vehicle) const;
	/** All that lock it. */
	void FindBlockingVehicles(const AQPWheeledVehicleInfo* vehicle, TSet<AQPWheeledVehicleInfo*>& out_blockingVehicles) const;
	AQPWheeledVehicleInfo* GetClaimingVehicle() const { return mClaimingVehicle.Get(); }
	bool IsClaimed() const { return mClaimingVehicle.IsValid(); }
	/** Whoever stops here holds up those who cross its way. */
	bool IsOnCrossing() const;
	/** It has waited long for the way here, or does so no more. */
	void SetIsWaiting(AQPWheeledVehicleInfo* vehicle, bool isWaiting);
	/** One that has waited long for a way that this one crosses. */
	AQPWheeledVehicleInfo* FindWaitingVehicle(const AQPWheeledVehicleInfo* except) const;
	/** Who holds what, drawn for this frame. The large ones stand higher. */
	void DrawTargetDebug(const AQPWheeledVehicleInfo* vehicle, bool drawLinks, bool isLarge) const;
	FVector GetDebugPointLocation(float height) const { return GetActorTransform().TransformPosition(FVector(0, 0, height)); }

protected:
	// For content that shows it.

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
	/** Clients: the way there, or the time that it takes, has changed. The route makes its path anew. */
	void ForgetPath() const;
	/** Null for none, and for one that is about to go. */
	AQPBuildableDockingStation* GetDock() const;
	/** Calls it for those whose claims lock the point for others, until it answers true. Answers whether it did. */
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
	// What the analysis of routes finds out, anew each time. Nobody else writes it.

	/** Those of any route that come too close. All of them know this one, too. */
	TArray<FIntersectingTarget> mIntersectingTargets;
	void ForgetIntersectingTargets();
	/** Places on the way here, which ends at the last one. */
	TArray<FVector> mSegmentSamples;
};

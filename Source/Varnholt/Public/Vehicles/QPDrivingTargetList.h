#pragma once

#include "Common/QPSaveInterface.h"
#include "GameFramework/Info.h"
#include "Slate/WidgetTransform.h"
#include "Templates/SubclassOf.h"
#include "QPDrivingTargetList.generated.h"

class AQPBuildableDockingStation;
class AQPTargetPoint;
class AQPWheeledVehicle;
class UQPActorRepresentation;
class UQPItemDescriptor;
class USplineComponent;

DECLARE_MULTICAST_DELEGATE_OneParam(FOnPathVisibilityChanged, bool);

/** A station that the map shows together with a route. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FDrivingTargetListMapStationData
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<UQPActorRepresentation> Station;
	UPROPERTY(BlueprintReadOnly)
	FVector2D DisplayPosition = FVector2D(0, 0);
};

/** Data for a widget that draws a route over a section of the map. All positions are in widget pixels. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FDrivingTargetListMapData
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	TArray<FVector2D> PathPoints;
	/** Transform that moves and scales the map so that the route is in the middle of the widget. */
	UPROPERTY(BlueprintReadOnly)
	FWidgetTransform MapTransform;
	UPROPERTY(BlueprintReadOnly)
	TArray<FDrivingTargetListMapStationData> Stations;
	/** Positions of two arrows that show the driving direction. The arrows are far from each other and from the stations. */
	UPROPERTY(BlueprintReadOnly)
	TArray<FWidgetTransform> ArrowTransforms;
};

/**
 * Route of a truck: a closed loop of points, recorded while a player drives (AQPWheeledVehicle::StartRecording). The server owns the
 * points. The path is a spline through them. Each computer creates its own path when a vehicle first needs it.
 */
UCLASS()
class VARNHOLT_API AQPDrivingTargetList : public AInfo, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	/** Height of the path spline above the points, in cm. Vehicles drive at the height of the points, below the spline. */
	static constexpr double PathHeight = 130;

	AQPDrivingTargetList();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	/** Also true for a new recording without points, because its truck already refers to the route. */
	bool ShouldSave_Implementation() const override { return !mIsTemporary && (mIsRecording || IsComplete()); }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	// Points

	UFUNCTION(BlueprintPure)
	AQPTargetPoint* GetFirstTarget() const { return mFirst; }
	UFUNCTION(BlueprintPure)
	AQPTargetPoint* GetLastTarget() const { return mLast; }
	/** Returns the point after `target`. The first point follows the last one. If `target` is null, returns the first point. */
	AQPTargetPoint* GetNextTarget(const AQPTargetPoint* target) const;
	/** Returns the point before `target`. The last point precedes the first one. Returns null if `target` belongs to another route. */
	AQPTargetPoint* FindPreviousTarget(const AQPTargetPoint* target) const;
	AQPTargetPoint* FindTargetByIndex(int32 index) const;
	int32 FindTargetIndex(const AQPTargetPoint* target) const;
	/** Returns true if the links lead from the first point to the last. False while points are still received or loaded. */
	UFUNCTION(BlueprintPure)
	bool IsComplete() const;
	/** Counts the points by following the links. */
	int32 CountTargets() const;
	/** Number of points when CalculateTargetCount last counted them. */
	UFUNCTION(BlueprintPure)
	int32 GetTargetCount() const { return mTargetCount; }
	bool HasData() const { return mTargetCount >= 1 && mTargetCount == CountTargets(); }
	/** Returns the nearest point ahead of the vehicle within maxAngle degrees and maxDistance cm. Negative values mean no limit. */
	AQPTargetPoint* FindBestTarget(const AActor* vehicle, float maxAngle, float maxDistance) const;

	// Server only

	/** Inserts the point after `behind`, or at the end of the route if `behind` is null. */
	void InsertItem(AQPTargetPoint* target, AQPTargetPoint* behind = nullptr);
	void AppendItem(AQPTargetPoint* target) { InsertItem(target); }
	/** Replaces all points of the route by `first` and the points that are linked after it. */
	void TakeOver(AQPTargetPoint* first);
	/** Returns and clears the next target point that older saves stored in the route. Null in newer saves. */
	AQPTargetPoint* TakeOldTarget() { return Exchange(mCurrentTarget, nullptr); }
	/** Removes the point from the route and destroys it. */
	void RemoveItem(AQPTargetPoint* target);
	int32 CalculateTargetCount();
	/** A route is temporary if no vehicle uses it and no player has named it. Temporary routes are not saved. */
	void SetIsTemporary(bool isTemporary) { mIsTemporary = isTemporary; }
	UFUNCTION(BlueprintPure)
	bool IsTemporary() const { return mIsTemporary; }
	/** Has to be true while a vehicle records this route. Only this vehicle may change the route during that time. */
	void SetIsRecording(bool isRecording) { mIsRecording = isRecording; }
	bool IsRecording() const { return mIsRecording; }
	void SetVehicleType(TSubclassOf<AQPWheeledVehicle> type) { mVehicleType = type; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<AQPWheeledVehicle> GetVehicleType() const { return mVehicleType; }
	/** Half width of the vehicles on this route, in cm. 0 if no vehicle uses the route. */
	float GetVehicleHalfWidth() const { return mVehicleHalfWidth; }
	/** Vehicles count as capsules. Half the length of the straight part between the round ends, in cm. */
	float GetVehicleReach() const { return mVehicleReach; }
	void SetVehicleSize(float halfWidth, float halfLength)
	{
		mVehicleHalfWidth = halfWidth;
		mVehicleReach = FMath::Max(halfLength - halfWidth, 0.f);
	}
	/** Calls ForgetIntersectingTargets for all points. Faster than separate calls if many points conflict with each other. */
	void ForgetIntersectingTargets() const;

	// Stations on the route (QPDrivingTargetStations.cpp), server only

	/**
	 * Replaces the points in the station's docking area by one at the dock, and adds up their waiting times.
	 * @param station   null to clean up all stations
	 * @return true if the route has changed
	 */
	bool CleanUpDockingTargets(const AQPBuildableDockingStation* station = nullptr);
	bool LeadsThrough(const AQPBuildableDockingStation& station) const;
	/** Adds the vehicle to the docking vehicles of each station on the route. */
	void AddToTouchedStations(AQPWheeledVehicle* vehicle) const;
	void RemoveFromTouchedStations(AQPWheeledVehicle* vehicle) const;

	// Path through the points (QPDrivingTargetPath.cpp)

	/** Creates the path, and calculates the times of all points. If the route is incomplete, only removes the old path. */
	void CreatePath();
	void DestroyPath_Server();
	/** Destroys the path on this computer. It is created again for the next vehicle that needs it. */
	void DestroyLocalActors();
	USplineComponent* GetPath() const { return mPath; }
	/** Duration and length of one lap, in seconds and cm. 0 if there is no path. */
	UFUNCTION(BlueprintPure)
	float GetPathTime() const { return mPathTime; }
	UFUNCTION(BlueprintPure)
	float GetPathLength() const { return mPathLength; }
	/** Energy for one lap, in MJ. 0 while unknown. */
	UFUNCTION(BlueprintPure)
	float GetPathFuelConsumption() const { return mPathFuelConsumption; }
	void SetPathFuelConsumption(float consumption);
	/** Average energy consumption on a lap, in MJ per second. */
	UFUNCTION(BlueprintPure)
	float GetFuelConsumptionRate() const { return mFuelConsumptionRate; }
	/** Returns the number of fuel items that a vehicle burns in one lap. */
	float CalculatePathFuelConsumption(TSubclassOf<UQPItemDescriptor> fuel) const;
	/** Returns the number of fuel items that a vehicle burns per second. Includes the waiting times of the lap. */
	float CalculateFuelConsumptionRate(TSubclassOf<UQPItemDescriptor> fuel) const;

	// Display of the route

	UFUNCTION(BlueprintPure)
	bool IsPathVisible() const { return mIsPathVisible; }
	void SetPathVisible(bool isVisible);
	FOnPathVisibilityChanged mOnPathVisibilityChanged;
	/** Calculates the data for a square widget that shows the route on the map. out_data is empty without a path or map. */
	UFUNCTION(BlueprintCallable)
	void GetMapData(float widgetSize, int32 sampleCount, FDrivingTargetListMapData& out_data) const;

protected:
	UFUNCTION()
	void OnRep_IsPathVisible();
	UFUNCTION()
	void OnRep_TargetCount() { DestroyLocalActors(); }

private:
	template <typename Function>
	void ForEachTarget(Function&& function) const;

	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPTargetPoint> mFirst;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPTargetPoint> mLast;
	/** Target of the truck in saves of older versions. See TakeOldTarget. */
	UPROPERTY(SaveGame)
	TObjectPtr<AQPTargetPoint> mCurrentTarget;
	UPROPERTY(ReplicatedUsing = OnRep_TargetCount)
	int32 mTargetCount = 0;
	bool mIsRecording = false;
	float mVehicleHalfWidth = 0.f;
	float mVehicleReach = 0.f;
	/** Class of the vehicle that recorded the route. */
	UPROPERTY(SaveGame, Replicated)
	TSubclassOf<AQPWheeledVehicle> mVehicleType;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_IsPathVisible)
	bool mIsPathVisible = true;
	UPROPERTY(Replicated)
	bool mIsTemporary = false;
	UPROPERTY(SaveGame, Replicated)
	float mPathFuelConsumption = 0.f;
	float mFuelConsumptionRate = 0.f;

	UPROPERTY(Transient)
	TObjectPtr<AActor> mPathActor;
	UPROPERTY(Transient)
	TObjectPtr<USplineComponent> mPath;
	float mPathTime = 0.f;
	float mPathLength = 0.f;
};

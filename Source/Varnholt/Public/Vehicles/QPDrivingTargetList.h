#pragma once

#include "GameFramework/Info.h"
#include "Saving/QPSaveInterface.h"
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

/** A station on the drawing of a route. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FDrivingTargetListMapStationData
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<UQPActorRepresentation> Station;
	UPROPERTY(BlueprintReadOnly)
	FVector2D DisplayPosition = FVector2D(0, 0);
};

/** How a widget draws a route over a piece of the map. All places are pixels of the widget. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FDrivingTargetListMapData
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	TArray<FVector2D> PathPoints;
	/** Brings the route into the middle of the widget. */
	UPROPERTY(BlueprintReadOnly)
	FWidgetTransform MapTransform;
	UPROPERTY(BlueprintReadOnly)
	TArray<FDrivingTargetListMapStationData> Stations;
	/** Two arrows that show which way it goes, far from each other and from the stations. */
	UPROPERTY(BlueprintReadOnly)
	TArray<FWidgetTransform> ArrowTransforms;
};

/**
 * A truck's route: a closed loop of points, which the truck drops while somebody drives it (AQPWheeledVehicle::StartRecording).
 *
 * The server owns the points. Every machine makes the path through them for itself, when a vehicle there follows it.
 */
UCLASS()
class VARNHOLT_API AQPDrivingTargetList : public AInfo, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	/** The path runs that much above the points, where nothing small comes through it. */
	static constexpr double PathHeight = 130;

	AQPDrivingTargetList();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return !mIsTemporary && IsComplete(); }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	// Its points.

	UFUNCTION(BlueprintPure)
	AQPTargetPoint* GetFirstTarget() const { return mFirst; }
	UFUNCTION(BlueprintPure)
	AQPTargetPoint* GetLastTarget() const { return mLast; }
	/** The first one after the last, and for null. */
	AQPTargetPoint* GetNextTarget(const AQPTargetPoint* target) const;
	/** The last one before the first; null for a point of another route. */
	AQPTargetPoint* FindPreviousTarget(const AQPTargetPoint* target) const;
	AQPTargetPoint* FindTargetByIndex(int32 index) const;
	int32 FindTargetIndex(const AQPTargetPoint* target) const;
	/** Whether the points hang together. */
	UFUNCTION(BlueprintPure)
	bool IsComplete() const;
	/** By walking them. */
	int32 CountTargets() const;
	/** As many as there were when they were last counted. */
	UFUNCTION(BlueprintPure)
	int32 GetTargetCount() const { return mTargetCount; }
	bool HasData() const { return mTargetCount >= 1 && mTargetCount == CountTargets(); }
	/** The nearest one that lies ahead, within so many degrees and centimetres. Negative for no limit. */
	AQPTargetPoint* FindBestTarget(const AActor* vehicle, float maxAngle, float maxDistance) const;

	// Server.

	/** Behind that point, or at the end. */
	void InsertItem(AQPTargetPoint* target, AQPTargetPoint* behind = nullptr);
	void AppendItem(AQPTargetPoint* target) { InsertItem(target); }
	/** All that hang from that point, in place of what it has. */
	void TakeOver(AQPTargetPoint* first);
	/** Where its truck was heading, if an older save says so. Answers once. */
	AQPTargetPoint* TakeOldTarget() { return Exchange(mCurrentTarget, nullptr); }
	/** The point ends with it. */
	void RemoveItem(AQPTargetPoint* target);
	int32 CalculateTargetCount();
	/** No vehicle and no saved route needs it, so it is not saved. */
	void SetIsTemporary(bool isTemporary) { mIsTemporary = isTemporary; }
	UFUNCTION(BlueprintPure)
	bool IsTemporary() const { return mIsTemporary; }
	/** While a vehicle records it, nobody else touches it. */
	void SetIsRecording(bool isRecording) { mIsRecording = isRecording; }
	bool IsRecording() const { return mIsRecording; }
	void SetVehicleType(TSubclassOf<AQPWheeledVehicle> type) { mVehicleType = type; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<AQPWheeledVehicle> GetVehicleType() const { return mVehicleType; }
	/** Of the vehicles that go here; 0 while there are none, and nobody has to make way. */
	float GetVehicleHalfWidth() const { return mVehicleHalfWidth; }
	/** So far they reach ahead and behind, as circles of that half width. */
	float GetVehicleReach() const { return mVehicleReach; }
	void SetVehicleSize(float halfWidth, float halfLength)
	{
		mVehicleHalfWidth = halfWidth;
		mVehicleReach = FMath::Max(halfLength - halfWidth, 0.f);
	}

	// Stations on it (QPDrivingTargetStations.cpp). Server.

	/**
	 * Of all points in one docking area, the first one moves to the dock and does the waiting of the others, which end. Whether there were
	 * any. Null for every station.
	 */
	bool CleanUpDockingTargets(const AQPBuildableDockingStation* station = nullptr);
	bool LeadsThrough(const AQPBuildableDockingStation& station) const;
	/** They count on that vehicle from now on. */
	void AddToTouchedStations(AQPWheeledVehicle* vehicle) const;
	void RemoveFromTouchedStations(AQPWheeledVehicle* vehicle) const;

	// The path through them (QPDrivingTargetPath.cpp).

	/** With the times of all points. Nothing happens while the points do not hang together. */
	void CreatePath();
	void DestroyPath_Server();
	/** It is made anew for the next vehicle that needs it. */
	void DestroyLocalActors();
	USplineComponent* GetPath() const { return mPath; }
	/** Of one lap: seconds and centimetres. 0 without a path. */
	UFUNCTION(BlueprintPure)
	float GetPathTime() const { return mPathTime; }
	UFUNCTION(BlueprintPure)
	float GetPathLength() const { return mPathLength; }
	/** Energy that a lap takes, in megajoules; 0 while nobody knows. */
	UFUNCTION(BlueprintPure)
	float GetPathFuelConsumption() const { return mPathFuelConsumption; }
	void SetPathFuelConsumption(float consumption);
	/** The same for each second of the lap. */
	UFUNCTION(BlueprintPure)
	float GetFuelConsumptionRate() const { return mFuelConsumptionRate; }
	/** Fuel items for a lap. */
	float CalculatePathFuelConsumption(TSubclassOf<UQPItemDescriptor> fuel) const;
	/** Fuel items a second, with all the waiting. */
	float CalculateFuelConsumptionRate(TSubclassOf<UQPItemDescriptor> fuel) const;

	// What players see of it.

	UFUNCTION(BlueprintPure)
	bool IsPathVisible() const { return mIsPathVisible; }
	void SetPathVisible(bool isVisible);
	FOnPathVisibilityChanged mOnPathVisibilityChanged;
	/** For a square widget that shows the whole map at scale 1. Empty without a path, and for a level without a map. */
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
	/** Of older saves: see TakeOldTarget. */
	UPROPERTY(SaveGame)
	TObjectPtr<AQPTargetPoint> mCurrentTarget;
	UPROPERTY(ReplicatedUsing = OnRep_TargetCount)
	int32 mTargetCount = 0;
	bool mIsRecording = false;
	float mVehicleHalfWidth = 0.f;
	float mVehicleReach = 0.f;
	/** Of the vehicle that recorded it. */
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

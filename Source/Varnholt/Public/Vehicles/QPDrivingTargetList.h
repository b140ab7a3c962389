#pragma once

#include "GameFramework/Info.h"
#include "Saving/QPSaveInterface.h"
#include "Templates/SubclassOf.h"
#include "QPDrivingTargetList.generated.h"

class AQPTargetPoint;
class AQPWheeledVehicle;
class USplineComponent;

DECLARE_MULTICAST_DELEGATE_OneParam(FOnPathVisibilityChanged, bool);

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
	/** How far the middle of a piece of the route may be from what matters to it. */
	static constexpr float MaxSegmentExtent = 3000.f;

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

	// The path through them (QPDrivingTargetPath.cpp).

	/** With the times of all points. Nothing happens while the points do not hang together. */
	void CreatePath();
	void DestroyPath_Server();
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

	// What players see of it.

	UFUNCTION(BlueprintPure)
	bool IsPathVisible() const { return mIsPathVisible; }
	void SetPathVisible(bool isVisible);
	FOnPathVisibilityChanged mOnPathVisibilityChanged;

protected:
	UFUNCTION()
	void OnRep_IsPathVisible();
	UFUNCTION()
	void OnRep_TargetCount() { DestroyLocalActors(); }

private:
	template <typename Function>
	void ForEachTarget(Function&& function) const;
	void DestroyLocalActors();

	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPTargetPoint> mFirst;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPTargetPoint> mLast;
	/** Of a saved route. */
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxLength = 2000;
	UPROPERTY(ReplicatedUsing = OnRep_TargetCount)
	int32 mTargetCount = 0;
	bool mIsRecording = false;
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

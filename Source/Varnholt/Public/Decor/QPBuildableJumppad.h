#pragma once

#include "Engine/HitResult.h"
#include "Engine/TimerHandle.h"
#include "InstancedSplineMeshComponent.h"
#include "Machines/QPBuildableFactory.h"
#include "QPBuildableJumppad.generated.h"

class AQPCharacterBase;
class AQPCharacterPlayer;
class AQPVehicle;
class UBoxComponent;
class USplineComponent;

/** Path of an object that is thrown. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FTrajectoryData
{
	GENERATED_BODY()

	FVector EndLocation = FVector::ZeroVector;
	/** Height of the highest point above the start. */
	float MaxHeight = 0.f;
	/** Points of the path, from start to end. */
	TArray<FVector> Points;
};

/**
 * Throws everything that comes onto it to one destination, which is calculated when the pad is built.
 *
 * Each launch uses stored power. Objects stay on the pad until there is enough.
 */
UCLASS()
class VARNHOLT_API AQPBuildableJumppad : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	AQPBuildableJumppad(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	bool CanProduce_Implementation() const override;
	EProductionStatus GetProductionIndicatorStatus() const override;
	float GetProductionProgress() const override;
	UFUNCTION(BlueprintPure)
	float GetPowerBankCapacity() const { return mPowerBankCapacity; }
	UFUNCTION(BlueprintPure)
	float GetLaunchPowerCost() const { return mLaunchPowerCost; }
	UFUNCTION(BlueprintPure)
	float GetChargeRateMultiplier() const { return mChargeRateMultiplier; }
	UFUNCTION(BlueprintPure)
	float GetCurrentPowerLevel() const { return mCurrentPowerLevel; }
	UFUNCTION(BlueprintPure)
	int32 GetNumAvailableCharges() const;
	UFUNCTION(BlueprintPure)
	bool HasPowerForLaunch() const { return mHasPowerForLaunch; }

	// Launching (QPJumppadLaunch.cpp)

	/** Launches everything on the pad, and reduces the stored power by mLaunchPowerCost. */
	UFUNCTION(BlueprintCallable)
	virtual void Launch();
	/** Returns the launch velocity from startLocation to the pad's destination. Zero if impossible. gravity has to be negative. */
	UFUNCTION(BlueprintCallable)
	FVector CalculateLaunchVelocity(const FVector& startLocation, float gravity) const;

	// Trajectory (QPJumppadTrajectory.cpp)

	/** In degrees above the pad's Y axis. */
	UFUNCTION(BlueprintCallable)
	void SetLaunchAngle(float Angle);
	static FRotator GetLauncherRotation(float launchAngle) { return FRotator(0, 0, 90 - launchAngle); }
	UFUNCTION(BlueprintPure)
	FVector GetLaunchDirection() const { return GetLaunchDirection(GetActorTransform(), mLaunchAngle); }
	static FVector GetLaunchDirection(const FTransform& pad, float launchAngle);
	UFUNCTION(BlueprintPure)
	float GetLaunchVelocity() const { return mLaunchVelocity; }
	UFUNCTION(BlueprintPure)
	float GetTrajectoryGravityMultiplier() const { return mTrajectoryGravityMultiplier; }
	UFUNCTION(BlueprintPure)
	UBoxComponent* GetLauncherBoxComponent() const { return mLauncherBox; }
	UFUNCTION(BlueprintPure)
	UStaticMeshComponent* GetLauncherMeshComponent() const { return mLauncherMeshComponent; }
	UFUNCTION(BlueprintPure)
	FTrajectoryData GetTrajectoryData() const { return mTrajectoryData; }
	/** Calculates the path of a thrown object up to the first obstacle. pJumpPad is not an obstacle, and may be null. */
	static FTrajectoryData SimulateTrajectory(const UWorld* pWorld, const FVector& StartLocation, const FVector& LaunchVector,
		float GravityMultiplier, const AQPBuildableJumppad* pJumpPad);
	UFUNCTION(BlueprintCallable)
	FTrajectoryData ResimulateTrajectory();

	// Trajectory display

	/** Each call with true needs a later call with false. */
	UFUNCTION(BlueprintCallable)
	void SetTrajectoryVisibility(bool Visible);
	UFUNCTION(BlueprintPure)
	bool ShouldDisplayTrajectory() const { return mShowTrajectoryCounter > 0; }
	UFUNCTION(BlueprintPure)
	FVector GetTrajectoryMeshScale() const { return mTrajectoryMeshScale; }
	UStaticMesh* GetTrajectorySplineMesh() const { return mTrajectorySplineMesh; }
	UStaticMesh* GetDestinationMesh() const { return mDestinationMesh; }
	/**
	 * Returns a trajectory segment for each arrow, in the spline's local space. In vertical launches, the lowest arrow begins at
	 * `firstHeight`.
	 */
	static TArray<FSplineInstance> MakeArrows(
		const USplineComponent& trajectory, int32 numArrows, float launchAngle, float firstHeight);

protected:
	void Factory_TickProducing(float dt) override;

	UFUNCTION()
	void OnOverlapBegin(UPrimitiveComponent* overlappedComponent, AActor* otherActor, UPrimitiveComponent* otherComp,
		int32 otherBodyIndex, bool isFromSweep, const FHitResult& sweepResult);
	UFUNCTION()
	void OnOverlapEnd(
		UPrimitiveComponent* overlappedComponent, AActor* otherActor, UPrimitiveComponent* otherComp, int32 otherBodyIndex);
	UFUNCTION()
	void OnRep_LaunchAngle();

	UFUNCTION(BlueprintImplementableEvent)
	void OnLaunch(float HighestLaunchSpeed);
	/** NumChainedBounces counts the launches of a player in quick succession, from any jump pads. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnPlayerLaunched(AQPCharacterPlayer* pPlayer, int32 NumChainedBounces);

	/** In megawatt-seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mPowerBankCapacity = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mLaunchPowerCost = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mChargeRateMultiplier = 1.f;
	UPROPERTY(EditAnywhere, SaveGame)
	float mCurrentPowerLevel = 0.f;
	UPROPERTY(Replicated)
	bool mHasPowerForLaunch = false;

	/** Initial speed of the simulated trajectory, and maximum speed of launched objects. */
	UPROPERTY(EditDefaultsOnly)
	float mLaunchVelocity = 0.f;
	UPROPERTY(EditAnywhere, SaveGame, ReplicatedUsing = OnRep_LaunchAngle)
	float mLaunchAngle = -1.f;
	/** OnPlayerLaunched restarts its count if the player's last launch was at least this many seconds ago. */
	UPROPERTY(EditDefaultsOnly)
	float mPlayerChainJumpResetTime = 8.f;
	UPROPERTY(EditDefaultsOnly)
	float mTrajectoryGravityMultiplier = 1.f;

	/** Transform of the mesh that marks the destination. */
	UPROPERTY(EditDefaultsOnly)
	FVector mTrajectoryMeshScale = FVector::OneVector;
	UPROPERTY(EditDefaultsOnly)
	FRotator mTrajectoryMeshRotation = FRotator::ZeroRotator;
	UPROPERTY(EditDefaultsOnly)
	float mDestinationMeshHeightOffset = 400.f;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mDestinationMesh;
	/** Mesh of the arrows that show the trajectory. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mTrajectorySplineMesh;
	UPROPERTY(EditDefaultsOnly)
	int32 mTrajectorySplineMeshNumPrimitiveDataFloats = 0;
	UPROPERTY(EditDefaultsOnly)
	FSplineDataSettings mTrajectorySplineMeshSplineDataSettings;
	UPROPERTY(EditDefaultsOnly)
	int32 mNumArrows = 5;

private:
	bool HasSomethingToLaunch() const;
	void UpdateHasPowerForLaunch() { mHasPowerForLaunch = mCurrentPowerLevel >= mLaunchPowerCost; }
	/** Launches the objects on the pad, if there are any and enough power is stored. */
	void TryLaunch();
	// These functions return the launch speed.
	float LaunchComponent(UPrimitiveComponent* component) const;
	float LaunchCharacter(AQPCharacterBase* character) const;
	float LaunchVehicle(const AQPVehicle* vehicle) const;
	void CountLaunch(AQPCharacterPlayer* player);
	void CreateTrajectoryDisplay();
	void UpdateDestinationLocation();
	void DestroyVisualizer();

	UPROPERTY(Transient)
	TArray<TObjectPtr<UPrimitiveComponent>> ComponentsToLaunch;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPCharacterBase>> CharactersToLaunch;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPVehicle>> VehiclesToLaunch;

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UBoxComponent> mLauncherBox;
	/** Tilts according to the launch angle. */
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UStaticMeshComponent> mLauncherMeshComponent;
	FTrajectoryData mTrajectoryData;

	UPROPERTY(Transient)
	TObjectPtr<UInstancedSplineMeshComponent> mTrajectorySplineComponent;
	UPROPERTY(Transient)
	TObjectPtr<UStaticMeshComponent> mDestinationMeshComponent;
	UPROPERTY(Transient)
	TObjectPtr<USplineComponent> mSplineComponent;
	/** Timer that destroys the trajectory display some time after it was hidden. */
	FTimerHandle mKillTimer;
	int32 mShowTrajectoryCounter = 0;
};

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

/** The way that something takes which is thrown. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FTrajectoryData
{
	GENERATED_BODY()

	/** Where it comes down. */
	FVector EndLocation = FVector::ZeroVector;
	/** Above the start. */
	float MaxHeight = 0.f;
	/** From the start to the end. */
	TArray<FVector> Points;
};

/**
 * Throws whatever comes onto it to one place, which is found out when the pad is built.
 *
 * It stores power; each launch takes a charge. Whoever stands on an empty pad waits for the next one. The way is shown as arrows while
 * somebody is about to build another pad nearby.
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

	// Power.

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

	// Launching (QPJumppadLaunch.cpp).

	/** All that waits on it, for one charge. */
	UFUNCTION(BlueprintCallable)
	virtual void Launch();
	/** What takes something from there to where the pad throws. Zero where nothing does. The gravity is negative. */
	UFUNCTION(BlueprintCallable)
	FVector CalculateLaunchVelocity(const FVector& startLocation, float gravity) const;

	// Where it throws (QPJumppadTrajectory.cpp).

	/** Degrees above the pad's right. */
	UFUNCTION(BlueprintCallable)
	void SetLaunchAngle(float Angle);
	/** How the launcher lies when it throws at that angle. */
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
	/** The pad, if there is one, is not in its own way. */
	static FTrajectoryData SimulateTrajectory(const UWorld* pWorld, const FVector& StartLocation, const FVector& LaunchVector,
		float GravityMultiplier, const AQPBuildableJumppad* pJumpPad);
	UFUNCTION(BlueprintCallable)
	FTrajectoryData ResimulateTrajectory();

	// How that is shown.

	/** It is shown until everybody who asked for it has taken that back. */
	UFUNCTION(BlueprintCallable)
	void SetTrajectoryVisibility(bool Visible);
	UFUNCTION(BlueprintPure)
	bool ShouldDisplayTrajectory() const { return mShowTrajectoryCounter > 0; }
	UFUNCTION(BlueprintPure)
	FVector GetTrajectoryMeshScale() const { return mTrajectoryMeshScale; }
	UStaticMesh* GetTrajectorySplineMesh() const { return mTrajectorySplineMesh; }
	UStaticMesh* GetDestinationMesh() const { return mDestinationMesh; }
	/** Equal pieces of a way, as its spline sees them. Straight up they stand above each other, from that height on. */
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

	/** After each launch. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnLaunch(float HighestLaunchSpeed);
	/** How many times in a row the player has been thrown again soon. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnPlayerLaunched(AQPCharacterPlayer* pPlayer, int32 NumChainedBounces);

	/** In what the pad consumes in a second. */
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

	/** The pad throws nothing faster than that. */
	UPROPERTY(EditDefaultsOnly)
	float mLaunchVelocity = 0.f;
	UPROPERTY(EditAnywhere, SaveGame, ReplicatedUsing = OnRep_LaunchAngle)
	float mLaunchAngle = -1.f;
	/** Seconds until a player's launches are counted anew. */
	UPROPERTY(EditDefaultsOnly)
	float mPlayerChainJumpResetTime = 8.f;
	UPROPERTY(EditDefaultsOnly)
	float mTrajectoryGravityMultiplier = 1.f;

	/** Of what marks the place. */
	UPROPERTY(EditDefaultsOnly)
	FVector mTrajectoryMeshScale = FVector::OneVector;
	UPROPERTY(EditDefaultsOnly)
	FRotator mTrajectoryMeshRotation = FRotator::ZeroRotator;
	UPROPERTY(EditDefaultsOnly)
	float mDestinationMeshHeightOffset = 400.f;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mDestinationMesh;
	/** The arrows. */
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
	/** If there is a charge and something on it. */
	void TryLaunch();
	// Each answers the speed.
	float LaunchComponent(UPrimitiveComponent* component) const;
	float LaunchCharacter(AQPCharacterBase* character) const;
	float LaunchVehicle(const AQPVehicle* vehicle) const;
	void CountLaunch(AQPCharacterPlayer* player);
	void CreateTrajectoryDisplay();
	void UpdateDestinationLocation();
	void DestroyVisualizer();

	// What is on it.

	UPROPERTY(Transient)
	TArray<TObjectPtr<UPrimitiveComponent>> ComponentsToLaunch;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPCharacterBase>> CharactersToLaunch;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPVehicle>> VehiclesToLaunch;

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UBoxComponent> mLauncherBox;
	/** Tilts. */
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UStaticMeshComponent> mLauncherMeshComponent;
	FTrajectoryData mTrajectoryData;

	UPROPERTY(Transient)
	TObjectPtr<UInstancedSplineMeshComponent> mTrajectorySplineComponent;
	UPROPERTY(Transient)
	TObjectPtr<UStaticMeshComponent> mDestinationMeshComponent;
	UPROPERTY(Transient)
	TObjectPtr<USplineComponent> mSplineComponent;
	/** Ends what has not been looked at for a while. */
	FTimerHandle mKillTimer;
	int32 mShowTrajectoryCounter = 0;
};

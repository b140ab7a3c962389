#pragma once

#include "Holograms/Structures/QPJumpPadHologram.h"
#include "QPJumpPadLauncherHologram.generated.h"

class UInstancedSplineMeshComponent;
class USplineComponent;

UENUM()
enum class EJumpPadHologramBuildStep : uint8
{
	JPHBS_PlacementAndRotation,
	JPHBS_AdjustAngle
};

/** Preview of a jump pad, with its trajectory. Once it is placed, the player chooses the launch angle. */
UCLASS()
class VARNHOLT_API AQPJumpPadLauncherHologram : public AQPJumpPadHologram
{
	GENERATED_BODY()
public:
	AQPJumpPadLauncherHologram();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	bool IsValidHitResult(const FHitResult& hitResult) const override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	bool DoMultiStepPlacement(bool isInputFromARelease) override;
	int32 GetRotationStep() const override;

protected:
	/** Leaves out the launcher, which mLauncherMeshComponent shows. */
	USceneComponent* SetupComponent(USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName,
		const FName& attachSocketName) override;
	bool ScrollPart(int32 degrees) override;
	bool AreMessageMembersSound() const override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;
	UFUNCTION()
	void OnRep_LaunchAngle();
	UFUNCTION(BlueprintImplementableEvent)
	void OnLaunchAngleAdjusted();

	/** Launch direction in degrees. 0 is along the pad's right axis, 90 is upward. */
	UPROPERTY(EditDefaultsOnly, ReplicatedUsing = OnRep_LaunchAngle, CustomSerialization)
	int32 mLaunchAngle = 45;
	UPROPERTY(EditDefaultsOnly)
	float mDestinationMeshHeightOffset = 400.f;
	UPROPERTY(EditDefaultsOnly)
	FRotator mDestinationMeshRotation = FRotator::ZeroRotator;
	UPROPERTY(EditDefaultsOnly)
	int32 mNumArrows = 5;

private:
	bool SnapToAimedFoundation(
		AQPBuildableFoundation* foundation, const FHitResult& hitResult, FVector& out_location, FRotator& out_rotation);
	void SimulateTrajectory();

	EJumpPadHologramBuildStep mBuildStep = EJumpPadHologramBuildStep::JPHBS_PlacementAndRotation;
	UPROPERTY()
	TObjectPtr<UStaticMeshComponent> mLauncherMeshComponent;
	UPROPERTY()
	TObjectPtr<USplineComponent> mSplineComponent;
	/** Arrows along the trajectory */
	UPROPERTY()
	TObjectPtr<UInstancedSplineMeshComponent> mTrajectorySplineComponent;
	UPROPERTY()
	TObjectPtr<UStaticMeshComponent> mDestinationMeshComponent;
};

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

/** The preview of a jump pad, with the way on which it will throw. Once it stands, the player chooses its angle. */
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
	/** Leaves out the pad's own launcher: the one here leans with the angle. */
	USceneComponent* SetupComponent(USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName,
		const FName& attachSocketName) override;
	bool ScrollPart(int32 degrees) override;
	bool AreMessageMembersSound() const override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;
	UFUNCTION()
	void OnRep_LaunchAngle();
	UFUNCTION(BlueprintImplementableEvent)
	void OnLaunchAngleAdjusted();

	/** Degrees above the pad's right. */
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
	/** Shows the way from where it stands now. */
	void SimulateTrajectory();

	EJumpPadHologramBuildStep mBuildStep = EJumpPadHologramBuildStep::JPHBS_PlacementAndRotation;
	UPROPERTY()
	TObjectPtr<UStaticMeshComponent> mLauncherMeshComponent;
	UPROPERTY()
	TObjectPtr<USplineComponent> mSplineComponent;
	/** The arrows along it. */
	UPROPERTY()
	TObjectPtr<UInstancedSplineMeshComponent> mTrajectorySplineComponent;
	UPROPERTY()
	TObjectPtr<UStaticMeshComponent> mDestinationMeshComponent;
};

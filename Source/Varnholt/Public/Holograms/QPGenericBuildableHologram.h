#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPGenericBuildableHologram.generated.h"

class AQPBuildableBeam;
class AQPBuildablePillar;

/** Ways to mount a building on beams */
UENUM(BlueprintType)
enum class EBeamSnappingMode : uint8
{
	BSM_None,
	BSM_Center,
	/** Snaps only to the vertical faces of a beam. */
	BSM_KeepUpright,
	BSM_AllSides
};

/** Ways to mount a building on pillars */
UENUM(BlueprintType)
enum class EPillarSnappingMode : uint8
{
	PSM_None,
	PSM_KeepUpright,
	PSM_Underneath,
	PSM_AllSides
};

/** Preview of buildings on walls, foundations, beams and pillars. Its properties select which of these surfaces are allowed. */
UCLASS()
class VARNHOLT_API AQPGenericBuildableHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
public:
	AQPGenericBuildableHologram();

	void BeginPlay() override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	int32 GetRotationStep() const override;
	void UpdateRotationValuesFromTransform() override;
	/** On a wall, lets the player move the preview up, down and sideways in small steps. */
	ENudgeFailReason NudgeHologram(const FVector& NudgeInput, const FHitResult& HitResult) override;

protected:
	bool IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const override;

	/** True if the player can also rotate a preview that is attached to a wall or to another vertical face. */
	UPROPERTY(EditDefaultsOnly)
	bool mIsWallRotationAllowed = true;
	/** True if the rotation step is 10 degrees while snapping to guidelines. */
	UPROPERTY(EditDefaultsOnly)
	bool mAllowGranularRotation = false;
	UPROPERTY(EditDefaultsOnly)
	bool mCanSnapToFoundationFloor = true;
	UPROPERTY(EditDefaultsOnly)
	bool mCanSnapToFoundationCeiling = false;
	UPROPERTY(EditDefaultsOnly)
	bool mCanSnapToFoundationSide = false;
	UPROPERTY(EditDefaultsOnly)
	bool mCanSnapToWalls = false;
	/** True if the preview can also snap to leaning walls. */
	UPROPERTY(EditDefaultsOnly)
	bool mCanSnapToAngularWalls = true;
	UPROPERTY(EditDefaultsOnly)
	EBeamSnappingMode mBeamSnappingMode = EBeamSnappingMode::BSM_None;
	UPROPERTY(EditDefaultsOnly)
	EPillarSnappingMode mPillarSnappingMode = EPillarSnappingMode::PSM_None;
	/** In degrees. Applies while the preview is snapped to a building. */
	UPROPERTY(EditDefaultsOnly)
	int32 mRotationStep = 0;
	UPROPERTY(EditDefaultsOnly)
	FVector mWallSnapOffset = FVector::ZeroVector;
	/** Axis that points out of the surface on which the building is mounted */
	UPROPERTY(EditDefaultsOnly)
	TEnumAsByte<EAxis::Type> mSnapAxis = EAxis::Z;
	/** Depth to which the building sinks into the surface, in cm */
	UPROPERTY(EditDefaultsOnly)
	float mFoundationSnappingInset = 0.f;

private:
	// These functions return false if the preview does not snap to the building. Otherwise they set location and rotation.

	bool SnapToAimedWall(AQPBuildableWall* wall, const FHitResult& hitResult, FVector& out_location, FRotator& out_rotation);
	bool SnapToAimedFoundation(
		AQPBuildableFoundation* foundation, const FHitResult& hitResult, FVector& out_location, FRotator& out_rotation);
	bool SnapToAimedBeam(AQPBuildableBeam* beam, const FHitResult& hitResult, FVector& out_location, FRotator& out_rotation);
	bool SnapToAimedPillar(
		AQPBuildablePillar* pillar, const FHitResult& hitResult, FVector& out_location, FRotator& out_rotation);
	/** Returns `rotation`, rotated further about mSnapAxis. */
	FQuat TurnAboutSnapAxis(const FQuat& rotation, double degrees) const;
};

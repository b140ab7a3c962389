#pragma once

#include "Components/SplineComponent.h"
#include "Holograms/QPBuildableHologram.h"
#include "QPSplineHologram.generated.h"

class USplineMeshComponent;

UENUM(BlueprintType)
enum class ESplineHologramBuildStep : uint8
{
	SHBS_FindStart,
	SHBS_AdjustStartingPole,
	SHBS_PlacePoleOrSnapEnding,
	SHBS_AdjustPole
};

/** Preview of a belt, pipe, track or road. Players place the two ends, and subclasses calculate the points between them. */
UCLASS()
class VARNHOLT_API AQPSplineHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
public:
	AQPSplineHologram();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool CanNudgeHologram() const override { return false; }
	void PreHologramPlacement(const FHitResult& hitResult) override;

	/** Returns true if the first end of the spline, or the second if lastConnection is true, is snapped to a connection. */
	virtual bool IsConnectionSnapped(bool lastConnection) const { return false; }
	virtual void ResetBuildSteps() { mBuildStep = ESplineHologramBuildStep::SHBS_FindStart; }
	ESplineHologramBuildStep GetCurrentBuildStep() const { return mBuildStep; }
	/** Relative to the preview */
	TArray<FSplinePointData> GetSplineData() const { return mSplineData; }
	/** Leaves out_data unchanged if there are no points. */
	void GetLastSplineData(FSplinePointData& out_data) const;
	/** In cm */
	float GetLength() const { return mSplineComponent->GetSplineLength(); }
	/** Maximum length of a valid spline. 0 if there is no limit. */
	virtual float GetMaxLength() const { return 0.f; }

protected:
	bool AreMessageMembersSound() const override;
	void CheckValidPlacement() override;
	bool IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const override { return false; }
	/** Called when mSplineData was replicated, and by BeginPlay. Has no effect before BeginPlay, because the meshes are not known yet. */
	UFUNCTION()
	virtual void OnRep_SplineData();
	/** Updates the spline, its meshes and its clearance (the space that has to be free) from mSplineData. */
	virtual void UpdateSplineComponent();
	/** Creates meshes that cover the spline up to a distance of maxLength from its start. Called by overrides of UpdateSplineComponent. */
	void UpdateSplineMeshes(UStaticMesh* mesh, float meshLength, float maxLength);
	/** Moves the preview's own connections to the ends of the spline, facing outwards. Called by overrides of UpdateSplineComponent. */
	void UpdateEnds(USceneComponent* first, USceneComponent* last);
	virtual void UpdateClearanceData() {}
	/** Stores where the player aims. Called when the player has placed the start. */
	void KeepAimOfStart() { mAimAtStart = mAim; }
	/** Returns true if the player still aims at the start, for example after an accidental second click. */
	bool IsStillAimedAtStart() const;
	/** Adds a disqualifier if an identical building already connects the same ends, for example because two players build at once. */
	void CheckIdenticalBuilding();
	/** Adds a disqualifier if the ends are not in the same blueprint designer. */
	void CheckEndsInSameDesigner(const USceneComponent* start, const USceneComponent* end);

	UPROPERTY()
	TObjectPtr<USplineComponent> mSplineComponent;
	UPROPERTY()
	TArray<TObjectPtr<USplineMeshComponent>> mSplineMeshes;
	UPROPERTY(ReplicatedUsing = OnRep_SplineData, CustomSerialization)
	TArray<FSplinePointData> mSplineData;
	UPROPERTY(Replicated)
	ESplineHologramBuildStep mBuildStep = ESplineHologramBuildStep::SHBS_FindStart;

private:
	FVector mAim = FVector::ZeroVector;
	FVector mAimAtStart = FVector::ZeroVector;
};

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

/** The preview of a belt, pipe, track or road: placed at one end, then at the other. Subclasses lay the points between. */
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

	/** Whether that end, the first or the last, is joined to something. */
	virtual bool IsConnectionSnapped(bool lastConnection) const { return false; }
	virtual void ResetBuildSteps() { mBuildStep = ESplineHologramBuildStep::SHBS_FindStart; }
	ESplineHologramBuildStep GetCurrentBuildStep() const { return mBuildStep; }
	/** As the preview sees them. */
	TArray<FSplinePointData> GetSplineData() const { return mSplineData; }
	/** Leaves it as it is when there are no points. */
	void GetLastSplineData(FSplinePointData& out_data) const;
	/** Along its bends. */
	float GetLength() const { return mSplineComponent->GetSplineLength(); }
	/** Longer ones are refused. 0 for any. */
	virtual float GetMaxLength() const { return 0.f; }

protected:
	bool AreMessageMembersSound() const override;
	bool IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const override { return false; }
	/** Points that arrive before play begins are shown then, when the preview knows its meshes. */
	UFUNCTION()
	virtual void OnRep_SplineData();
	/** Brings what is drawn up to date with the points. */
	virtual void UpdateSplineComponent();
	/** For that: pieces of the mesh all along it, as far as the longest length. */
	void UpdateSplineMeshes(UStaticMesh* mesh, float meshLength, float maxLength);
	/** For that: its own connections go to its ends. The first one faces against it. */
	void UpdateEnds(USceneComponent* first, USceneComponent* last);
	virtual void UpdateClearanceData() {}
	/** The player has clicked where it begins. */
	void KeepAimOfStart() { mAimAtStart = mAim; }
	/** Whoever clicks there once more has not drawn the line that is shown. */
	bool IsStillAimedAtStart() const;
	/** What stands in a blueprint designer does not lead out of it. */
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

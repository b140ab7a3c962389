#pragma once

#include "Common/QPSaveInterface.h"
#include "Components/SceneComponent.h"
#include "QPFactoryLegsComponent.generated.h"

class UMeshComponent;
class UStaticMesh;
struct FInstanceData;

/** Height of the ground below one foot */
USTRUCT()
struct VARNHOLT_API FFeetOffset
{
	GENERATED_BODY()

	FFeetOffset() = default;
	/** Creates an offset for a socket with a name like "foot_01". For other names, FeetIndex is 0. */
	explicit FFeetOffset(FName socket);

	/** Number of the foot, counted from 1. Invalid offsets have the number 0. */
	UPROPERTY(SaveGame)
	uint8 FeetIndex = 0;
	/** Height of the ground relative to the building's location, in cm */
	UPROPERTY(SaveGame)
	float OffsetZ = 0;
	/** True if the trace has found ground below the foot. */
	UPROPERTY()
	bool IsValidOffset = false;
};

/**
 * Legs of a machine on uneven ground. Has to be attached to the machine's mesh, whose sockets define the locations of the feet.
 *
 * The machine's preview measures the height of the ground below each foot, and passes these offsets to the component.
 */
UCLASS()
class VARNHOLT_API UQPFactoryLegsComponent : public USceneComponent, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	UQPFactoryLegsComponent();

	TArray<FFeetOffset> TraceFeetOffsets(const FTransform& buildingTransform, const AActor* ignoreActor) const;
	void SetFeetOffsets(const TArray<FFeetOffset>& offsets);
	/** Sets the offsets for flat ground at the height of the building. */
	void SetFeetOffsetsToZero();
	void ClearFeetOffsets() { SetFeetOffsets({}); }
	const TArray<FFeetOffset>& GetCachedFeetOffsets() const { return mCachedFeetOffset; }

	/** Returns true if the offset of at least one foot exceeds mMinimumLegLength, so that legs are shown. */
	bool HasValidLegs() const;
	float GetMaxLegLength() const;
	/** Appends the meshes of the legs, in the building's space. */
	void CreateLegInstances(TArray<FInstanceData>& out_instances) const;

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

protected:
	UPROPERTY(EditDefaultsOnly)
	TArray<FName> mLegSocketNames;
	/** These three members replace the values in UQPFactorySettings, unless they are null or 0. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mLegMeshOverride;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mFootMeshOverride;
	UPROPERTY(EditDefaultsOnly)
	float mMaxLegLengthOverride = 0;
	UPROPERTY(EditDefaultsOnly)
	FVector mLegScale = FVector::OneVector;
	/** Legs are shown if the offset of a foot exceeds this length, in cm. -1 always shows them. */
	UPROPERTY(EditDefaultsOnly)
	float mMinimumLegLength = 40;

private:
	FFeetOffset TraceFootOffset(
		const UMeshComponent& mesh, FName socket, const FTransform& buildingTransform, const AActor* ignoreActor) const;
	void CreateFootInstanced(const UMeshComponent& mesh, const FFeetOffset& foot, TArray<FInstanceData>& out_instances) const;
	UStaticMesh* GetLegMesh() const;
	UStaticMesh* GetFootMesh() const;

	UPROPERTY(SaveGame, Replicated)
	TArray<FFeetOffset> mCachedFeetOffset;
};

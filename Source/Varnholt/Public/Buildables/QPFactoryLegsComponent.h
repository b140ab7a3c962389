#pragma once

#include "Components/SceneComponent.h"
#include "Saving/QPSaveInterface.h"
#include "QPFactoryLegsComponent.generated.h"

class UMeshComponent;
class UStaticMesh;
struct FInstanceData;

/** How far down the ground is under one foot. */
USTRUCT()
struct VARNHOLT_API FFeetOffset
{
	GENERATED_BODY()

	FFeetOffset() = default;
	/** The foot of a socket called "foot_01"; not valid for other names. */
	explicit FFeetOffset(FName socket);

	/** From 1 on; 0 means no foot. */
	UPROPERTY(SaveGame)
	uint8 FeetIndex = 0;
	/** Above the building's own place. */
	UPROPERTY(SaveGame)
	float OffsetZ = 0;
	/** There is ground. */
	UPROPERTY()
	bool IsValidOffset = false;
};

/**
 * Puts a machine on uneven ground onto legs. Hangs from the machine's mesh, whose sockets say where its feet are.
 *
 * Whoever places the machine looks for the ground and tells the component. The machine then draws a leg and a foot for each socket.
 */
UCLASS()
class VARNHOLT_API UQPFactoryLegsComponent : public USceneComponent, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	UQPFactoryLegsComponent();

	/** The ground below a building that would stand there. */
	TArray<FFeetOffset> TraceFeetOffsets(const FTransform& buildingTransform, const AActor* ignoreActor) const;
	void SetFeetOffsets(const TArray<FFeetOffset>& offsets);
	/** As on level ground. */
	void SetFeetOffsetsToZero();
	void ClearFeetOffsets() { SetFeetOffsets({}); }
	const TArray<FFeetOffset>& GetCachedFeetOffsets() const { return mCachedFeetOffset; }

	/** Whether any foot is so far from the building that legs are to be seen. Then all have one. */
	bool HasValidLegs() const;
	float GetMaxLegLength() const;
	/** Appends the meshes, as the building sees them. */
	void CreateLegInstances(TArray<FInstanceData>& out_instances) const;

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

protected:
	UPROPERTY(EditDefaultsOnly)
	TArray<FName> mLegSocketNames;
	/** Instead of those of the factory settings. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mLegMeshOverride;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mFootMeshOverride;
	UPROPERTY(EditDefaultsOnly)
	float mMaxLegLengthOverride = 0;
	UPROPERTY(EditDefaultsOnly)
	FVector mLegScale = FVector::OneVector;
	/** -1: legs in any case. */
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

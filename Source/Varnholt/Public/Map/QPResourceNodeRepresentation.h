#pragma once

#include "Map/QPActorRepresentation.h"
#include "QPResourceNodeRepresentation.generated.h"

class AQPResourceNodeBase;

/** A resource node on map and compass. Not replicated. Each computer creates the representations for its own player. */
UCLASS()
class VARNHOLT_API UQPResourceNodeRepresentation : public UQPActorRepresentation
{
	GENERATED_BODY()
public:
	void SetupResourceNodeRepresentation(AQPResourceNodeBase* resourceNode);
	void UpdateRepresentation() override;
	/** Sets the nodes that a scanner has found: a single one, or several that are close together. */
	void SetNodes(const TArray<TObjectPtr<AQPResourceNodeBase>>& nodes);

	/** Null for a cluster of nodes. */
	AQPResourceNodeBase* GetResourceNode() const { return mResourceNode; }
	UFUNCTION(BlueprintPure)
	bool IsCluster() const { return mIsCluster; }
	/** For a cluster, returns true if all of its nodes are occupied. */
	UFUNCTION(BlueprintPure)
	bool IsOccupied() const;

	// Appearance on the compass. Nearer nodes have larger icons. An effect surrounds a node that was just scanned.

	bool NeedsDynamicCompassRepresentationScale() const override { return true; }
	float CalculateCompassRepresentationScale(APlayerController* player, float distance) const override;
	bool NeedsDynamicCompassRepresentationText() const override { return true; }
	FText GetDynamicCompassRepresentationText(APlayerController* player, float distance) const override;
	UMaterialInterface* GetRepresentationCompassEffectMaterial() const override;
	FVector2D GetRepresentationCompassEffectSize() const override;
	bool UpdateRepresentationCompassEffectMaterial(
		UMaterialInstanceDynamic* material, APlayerController* player, float distance, float time) const override;

private:
	void ChooseCompassMaterial();

	UPROPERTY()
	TObjectPtr<AQPResourceNodeBase> mResourceNode;
	bool mIsCluster = false;
	/** For a cluster: true if all nodes were occupied when the scanner found the cluster. */
	bool mIsOccupied = false;
};

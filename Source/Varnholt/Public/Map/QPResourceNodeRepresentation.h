#pragma once

#include "Map/QPActorRepresentation.h"
#include "QPResourceNodeRepresentation.generated.h"

class AQPResourceNodeBase;

/** A resource node on map and compass. Every machine makes its own: each knows from the node whether it is to be seen. */
UCLASS()
class VARNHOLT_API UQPResourceNodeRepresentation : public UQPActorRepresentation
{
	GENERATED_BODY()
public:
	void SetupResourceNodeRepresentation(AQPResourceNodeBase* resourceNode);
	void UpdateRepresentation() override;
	/** What a scanner has found: one node, or several that lie together. */
	void SetNodes(const TArray<TObjectPtr<AQPResourceNodeBase>>& nodes);

	/** Null for several. */
	AQPResourceNodeBase* GetResourceNode() const { return mResourceNode; }
	UFUNCTION(BlueprintPure)
	bool IsCluster() const { return mIsCluster; }
	/** Of several: all of them. */
	UFUNCTION(BlueprintPure)
	bool IsOccupied() const;

	// Large and named by its distance while it is near, and with an effect around it when a scanner has just found it.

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
	/** Of several: when they were found. */
	bool mIsOccupied = false;
};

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

	AQPResourceNodeBase* GetResourceNode() const { return mResourceNode; }
	UFUNCTION(BlueprintPure)
	bool IsOccupied() const;

private:
	UPROPERTY()
	TObjectPtr<AQPResourceNodeBase> mResourceNode;
};

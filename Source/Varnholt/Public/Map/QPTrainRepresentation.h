#pragma once

#include "Map/QPWarningIndicatorRepresentation.h"
#include "QPTrainRepresentation.generated.h"

/**
 * The representation of a train. Maps recognize trains by this class. It warns if a train has derailed, or cannot continue to drive by
 * itself.
 */
UCLASS()
class VARNHOLT_API UQPTrainRepresentation : public UQPWarningIndicatorRepresentation
{
	GENERATED_BODY()
protected:
	bool IsWarningIndicatorVisible(const AActor* actor, FLinearColor& out_color) const override;
};

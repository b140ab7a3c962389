#pragma once

#include "Map/QPWarningIndicatorRepresentation.h"
#include "QPTrainRepresentation.generated.h"

/** A train's mark. Maps tell trains from other marks by it. It warns of those that have left the track, or do not get on by themselves. */
UCLASS()
class VARNHOLT_API UQPTrainRepresentation : public UQPWarningIndicatorRepresentation
{
	GENERATED_BODY()
protected:
	bool IsWarningIndicatorVisible(const AActor* actor, FLinearColor& out_color) const override;
};

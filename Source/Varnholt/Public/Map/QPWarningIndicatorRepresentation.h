#pragma once

#include "Map/QPActorRepresentation.h"
#include "QPWarningIndicatorRepresentation.generated.h"

/** A mark that can warn: something is wrong with what it stands for. */
UCLASS()
class VARNHOLT_API UQPWarningIndicatorRepresentation : public UQPActorRepresentation
{
	GENERATED_BODY()
public:
	/** Null where the actor is not there. */
	virtual bool IsWarningIndicatorVisible(const AActor* actor, FLinearColor& out_color) const { return false; }
};

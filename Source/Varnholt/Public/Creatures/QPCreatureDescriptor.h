#pragma once

#include "Items/QPItemDescriptor.h"
#include "QPCreatureDescriptor.generated.h"

/** Represents a creature in lists. Cannot be picked up. */
UCLASS()
class VARNHOLT_API UQPCreatureDescriptor : public UQPItemDescriptor
{
	GENERATED_BODY()
protected:
	bool Internal_CanItemBePickedup() const override { return false; }
	UTexture2D* Internal_GetSmallIcon() const override;
	UTexture2D* Internal_GetBigIcon() const override;

private:
	/** Replaces both icons for players who do not want to see spiders. Null if the creature is not spider-like. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mArachnophobiaIcon;
};

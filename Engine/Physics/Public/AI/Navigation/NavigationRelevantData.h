#pragma once

#include "Math/Box.h"
#include "Templates/SubclassOf.h"

class UNavArea;
class UPrimitiveComponent;

/** A box in which the ground has another area class (UNavArea). */
struct FAreaNavModifier
{
	FBox Bounds;
	TSubclassOf<UNavArea> AreaClass;
};

struct ENGINE_API FCompositeNavModifier
{
	void CreateAreaModifiers(const UPrimitiveComponent* component, TSubclassOf<UNavArea> areaClass);

private:
	TArray<FAreaNavModifier> Areas;
};

/** Data of an actor or component that affects the navigation. */
struct FNavigationRelevantData
{
	FCompositeNavModifier Modifiers;
};

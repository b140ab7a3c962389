#pragma once

#include "Math/Box.h"
#include "Templates/SubclassOf.h"

class UNavArea;
class UPrimitiveComponent;

/** A box in which the ground belongs to another navigation area. */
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

/** Navigation data of an actor or component. */
struct FNavigationRelevantData
{
	FCompositeNavModifier Modifiers;
};

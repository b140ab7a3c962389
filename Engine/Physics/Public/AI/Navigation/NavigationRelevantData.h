#pragma once

#include "Math/Box.h"
#include "Templates/SubclassOf.h"

class UNavArea;
class UPrimitiveComponent;

/** A part of the world that is another area than the ground around it. */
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

/** What an actor or component says to whoever looks for ways. */
struct FNavigationRelevantData
{
	FCompositeNavModifier Modifiers;
};

#pragma once

#include "Progression/QPResearchTree.h"
#include "SampleTreeNode.generated.h"

/** A place in the sample game's research trees: all that there is to it is what is researched. */
UCLASS()
class SAMPLESCRIPTS_API USampleTreeNode : public UQPResearchTreeNode
{
	GENERATED_BODY()
public:
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPSchematic> Schematic;
};

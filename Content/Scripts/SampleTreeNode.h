#pragma once

#include "Progression/QPResearchTree.h"
#include "SampleTreeNode.generated.h"

/** Node of the sample game's research trees. Only has the schematic that is researched there. */
UCLASS()
class SAMPLESCRIPTS_API USampleTreeNode : public UQPResearchTreeNode
{
	GENERATED_BODY()
public:
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPSchematic> Schematic;
};

#pragma once

#include "Engine/DataAsset.h"
#include "QPMessage.generated.h"

/** Something that the characters of the story say to the players. Content makes an asset for each. */
UCLASS(BlueprintType)
class VARNHOLT_API UQPMessage : public UPrimaryDataAsset
{
	GENERATED_BODY()
public:
	/** It can be played again: nobody notes that it was. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mCanBeRepeated = false;
};

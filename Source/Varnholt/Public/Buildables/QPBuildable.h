#pragma once

#include "GameFramework/Actor.h"
#include "Internationalization/Text.h"
#include "Templates/SubclassOf.h"
#include "QPBuildable.generated.h"

class AQPHologram;

/** Anything that players build and that stays where it is. */
UCLASS()
class VARNHOLT_API AQPBuildable : public AActor
{
	GENERATED_BODY()
public:
	/** The preview that places it. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPHologram> mHologramClass;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mDisplayName;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mDescription;
};

#pragma once

#include "Internationalization/Text.h"
#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPMapArea.generated.h"

/** A part of the world with a name of its own. Never made: the class says everything. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPMapArea : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static FText GetAreaDisplayName(TSubclassOf<UQPMapArea> inClass)
	{
		return inClass ? inClass.GetDefaultObject()->mDisplayName : FText();
	}

protected:
	UPROPERTY(EditDefaultsOnly)
	FText mDisplayName;
};

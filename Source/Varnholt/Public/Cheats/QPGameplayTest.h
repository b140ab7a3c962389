#pragma once

#include "UObject/Object.h"
#include "QPGameplayTest.generated.h"

/** Something that the test manager tries out in a running game. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPGameplayTest : public UObject
{
	GENERATED_BODY()
public:
	const FText& GetDisplayName() const { return mDisplayName; }

protected:
	UPROPERTY(EditDefaultsOnly)
	FText mDisplayName;
};

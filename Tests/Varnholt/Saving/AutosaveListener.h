#pragma once

#include "Containers/String.h"
#include "Math/MathUtility.h"
#include "UObject/Object.h"
#include "AutosaveListener.generated.h"

/** Records the messages that players get. */
UCLASS()
class UAutosaveListener : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION()
	void HearTime(float timeLeft) { Heard += FString::FromInt(FMath::RoundToInt(timeLeft)) + TEXT(" "); }
	UFUNCTION()
	void HearEnd() { Heard += TEXT("end "); }

	FString Heard;
};

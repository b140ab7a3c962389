#pragma once

#include "Internationalization/Text.h"
#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPConstructDisqualifier.generated.h"

/** Why something cannot be built where it is held. The class itself is the reason; there are no instances. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPConstructDisqualifier : public UObject
{
	GENERATED_BODY()
public:
	UQPConstructDisqualifier();

	/** "N/A", and a warning in the log, without a class. */
	UFUNCTION(BlueprintPure)
	static FText GetDisqualifyingText(TSubclassOf<UQPConstructDisqualifier> inClass);
	/** Whether it only warns. */
	UFUNCTION(BlueprintPure)
	static bool GetIsSoftDisqualifier(TSubclassOf<UQPConstructDisqualifier> inClass);

protected:
	/** Its text is an entry of the string table "Messages_UI". */
	explicit UQPConstructDisqualifier(const TCHAR* textKey, bool isSoft = false);

	UPROPERTY(EditDefaultsOnly)
	FText mDisqfualifyingText;
	UPROPERTY(EditDefaultsOnly)
	bool mIsSoftDisqualifier = false;
};

#pragma once

#include "Internationalization/Text.h"
#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPConstructDisqualifier.generated.h"

/** Reason why a preview cannot be built at its location. Each reason is a class; there are no instances. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPConstructDisqualifier : public UObject
{
	GENERATED_BODY()
public:
	UQPConstructDisqualifier();

	/** Returns "N/A" and logs a warning if the class is null. */
	UFUNCTION(BlueprintPure)
	static FText GetDisqualifyingText(TSubclassOf<UQPConstructDisqualifier> inClass);
	/** Returns true if the reason is only shown as a warning, and the preview can be built anyway. */
	UFUNCTION(BlueprintPure)
	static bool GetIsSoftDisqualifier(TSubclassOf<UQPConstructDisqualifier> inClass);

protected:
	/** @param textKey   key in the string table "Messages_UI" */
	explicit UQPConstructDisqualifier(const TCHAR* textKey, bool isSoft = false);

	UPROPERTY(EditDefaultsOnly)
	FText mDisqfualifyingText;
	UPROPERTY(EditDefaultsOnly)
	bool mIsSoftDisqualifier = false;
};

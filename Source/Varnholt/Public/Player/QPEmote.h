#pragma once

#include "Internationalization/Text.h"
#include "Templates/SubclassOf.h"
#include "QPEmote.generated.h"

class UTexture2D;

/** A gesture. Content declares a class for each. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPEmote : public UObject
{
	GENERATED_BODY()
public:
	/** Null and empty without a class. */
	UFUNCTION(BlueprintPure)
	static UTexture2D* GetEmoteIcon(TSubclassOf<UQPEmote> inClass);
	UFUNCTION(BlueprintPure)
	static FText GetEmoteName(TSubclassOf<UQPEmote> inClass);

protected:
	UPROPERTY(EditDefaultsOnly)
	FText mEmoteName;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mEmoteIcon;
};

#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"
#include "QPMessageSender.generated.h"

class UTexture2D;

/** Who speaks. Content declares a class for each. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPMessageSender : public UObject
{
	GENERATED_BODY()
public:
	/** Null, and a line in the log, without a class. */
	UFUNCTION(BlueprintPure)
	static UQPMessageSender* GetSenderDefaultObject(TSubclassOf<UQPMessageSender> inClass);

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mSenderName;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mSenderMail;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UTexture2D> mTexture;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FLinearColor mSenderColor = FLinearColor::White;
	UPROPERTY(EditDefaultsOnly)
	FName mImportTag;
};

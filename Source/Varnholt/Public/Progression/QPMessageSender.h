#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"
#include "QPMessageSender.generated.h"

class UTexture2D;

/** The speaker of a message. Each speaker is a class in the game's `Content` folder. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPMessageSender : public UObject
{
	GENERATED_BODY()
public:
	/** Returns null and logs a line if the class is null. */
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

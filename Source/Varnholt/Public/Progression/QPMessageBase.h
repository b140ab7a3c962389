#pragma once

#include "Blueprint/UserWidget.h"
#include "Progression/QPMessageSender.h"
#include "QPMessageBase.generated.h"

class UTexture2D;

UENUM(BlueprintType)
enum class EMessageType : uint8
{
	MT_PIMARY,
	MT_TUTORIAL,
	MT_SPAM,
	MT_UNDEFINED,
};

/** Base class of the widgets that show a message to the local player. */
UCLASS(Abstract)
class VARNHOLT_API UQPMessageBase : public UUserWidget
{
	GENERATED_BODY()
public:
	/** Returns null and logs a line if the class is null. */
	UFUNCTION(BlueprintPure)
	static UQPMessageBase* GetMessageDefaultObject(TSubclassOf<UQPMessageBase> inClass);
	/** Messages with higher priority are shown first. */
	virtual int32 GetMessagePriority() const { return 0; }

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mTitle;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mPreviewText;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mIsPopup = false;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSubclassOf<UQPMessageSender> mSenderClass;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	EMessageType mType = EMessageType::MT_PIMARY;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<TObjectPtr<UTexture2D>> mImages;
};

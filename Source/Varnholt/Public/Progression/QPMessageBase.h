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

/** What shows a message to the player at this machine. */
UCLASS(Abstract)
class VARNHOLT_API UQPMessageBase : public UUserWidget
{
	GENERATED_BODY()
public:
	/** Null, and a line in the log, without a class. */
	UFUNCTION(BlueprintPure)
	static UQPMessageBase* GetMessageDefaultObject(TSubclassOf<UQPMessageBase> inClass);
	/** Higher ones come first. */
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

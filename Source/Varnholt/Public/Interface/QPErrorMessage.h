#pragma once

#include "Internationalization/Text.h"
#include "UObject/Object.h"
#include "QPErrorMessage.generated.h"

/** What becomes of the game after an error. */
UENUM(BlueprintType)
enum class EErrorResponse : uint8
{
	/** A popup; play goes on. */
	ER_NonIntrusivePopup,
	ER_SendToMainMenu,
	ER_Quit
};

/** An error that players are told of. One class for each kind; its default object says everything. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPErrorMessage : public UObject
{
	GENERATED_BODY()

public:
	UFUNCTION(BlueprintPure)
	FText GetErrorMessage() const { return mErrorMessage; }
	UFUNCTION(BlueprintPure)
	EErrorResponse GetErrorResponse() const { return mErrorResponse; }
	/** Play does not go on. */
	UFUNCTION(BlueprintPure)
	bool ShouldSendToMainMenu() const { return mErrorResponse != EErrorResponse::ER_NonIntrusivePopup; }

protected:
	UPROPERTY(EditDefaultsOnly)
	FText mErrorMessage = INVTEXT("UNSET ERROR");
	UPROPERTY(EditDefaultsOnly)
	EErrorResponse mErrorResponse = EErrorResponse::ER_NonIntrusivePopup;
};

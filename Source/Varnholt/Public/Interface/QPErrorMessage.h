#pragma once

#include "Internationalization/Text.h"
#include "UObject/Object.h"
#include "QPErrorMessage.generated.h"

/** What happens to the game after an error. */
UENUM(BlueprintType)
enum class EErrorResponse : uint8
{
	/** Shows a popup. The game continues. */
	ER_NonIntrusivePopup,
	ER_SendToMainMenu,
	ER_Quit
};

/** An error that is shown to players. Each kind of error is a class, whose default object holds the texts. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPErrorMessage : public UObject
{
	GENERATED_BODY()

public:
	UFUNCTION(BlueprintPure)
	FText GetErrorMessage() const { return mErrorMessage; }
	UFUNCTION(BlueprintPure)
	EErrorResponse GetErrorResponse() const { return mErrorResponse; }
	UFUNCTION(BlueprintPure)
	bool ShouldSendToMainMenu() const { return mErrorResponse != EErrorResponse::ER_NonIntrusivePopup; }

protected:
	UPROPERTY(EditDefaultsOnly)
	FText mErrorMessage = INVTEXT("UNSET ERROR");
	UPROPERTY(EditDefaultsOnly)
	EErrorResponse mErrorResponse = EErrorResponse::ER_NonIntrusivePopup;
};

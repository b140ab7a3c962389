#pragma once

#include "Internationalization/Text.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "UObject/ScriptDelegates.h"
#include "QPVirtualKeyboardLibrary.generated.h"

/** What the keyboard on the screen has keys for. */
UENUM(BlueprintType)
enum class EQPVirtualKeyboardType : uint8
{
	DEFAULT,
	NUMBER
};

DECLARE_DYNAMIC_DELEGATE_TwoParams(FQPOnVirtualKeyboardClosedDelegate, bool, bCanceled, const FText&, NewText);

/** Texts from players without a keyboard of their own. */
UCLASS()
class VARNHOLT_API UQPVirtualKeyboardLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	/** There is one keyboard: whoever asked before is not told any more. */
	UFUNCTION(BlueprintCallable)
	static void ShowVirtualKeyboard(
		FText InitialText, FQPOnVirtualKeyboardClosedDelegate ClosedDelegate, EQPVirtualKeyboardType KeyboardType);
};

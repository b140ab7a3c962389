#pragma once

#include "Internationalization/Text.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "UObject/ScriptDelegates.h"
#include "QPVirtualKeyboardLibrary.generated.h"

/** Keys that the on-screen keyboard shows. */
UENUM(BlueprintType)
enum class EQPVirtualKeyboardType : uint8
{
	DEFAULT,
	NUMBER
};

DECLARE_DYNAMIC_DELEGATE_TwoParams(FQPOnVirtualKeyboardClosedDelegate, bool, bCanceled, const FText&, NewText);

/** Text input for players without a physical keyboard. */
UCLASS()
class VARNHOLT_API UQPVirtualKeyboardLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	/** Shows the on-screen keyboard. If it is already open for another caller, that caller's ClosedDelegate is never called. */
	UFUNCTION(BlueprintCallable)
	static void ShowVirtualKeyboard(
		FText InitialText, FQPOnVirtualKeyboardClosedDelegate ClosedDelegate, EQPVirtualKeyboardType KeyboardType);
};

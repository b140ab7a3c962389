#pragma once

#include "Blueprint/UserWidget.h"
#include "GameFramework/InputMode.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "WidgetBlueprintLibrary.generated.h"

UCLASS()
class ENGINE_API UWidgetBlueprintLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()

public:
	/** Finds the widgets of a class, in order of creation. With TopLevelOnly, only those directly in the viewport. */
	UFUNCTION(BlueprintCallable)
	static void GetAllWidgetsOfClass(UObject* WorldContextObject, TArray<UUserWidget*>& FoundWidgets,
		TSubclassOf<UUserWidget> WidgetClass, bool TopLevelOnly = true);

	UFUNCTION(BlueprintPure)
	static FEventReply Handled() { return FEventReply(true); }
	UFUNCTION(BlueprintPure)
	static FEventReply Unhandled() { return FEventReply(false); }

	// Functions that set the input mode. If `flushInput` is true, all held keys are released.

	static void SetInputMode_GameAndUIEx(APlayerController* playerController, UWidget* widgetToFocus = nullptr,
		EMouseLockMode mouseLockMode = EMouseLockMode::DoNotLock, bool hideCursorDuringCapture = true, bool flushInput = false);
	static void SetInputMode_GameOnly(APlayerController* playerController, bool flushInput = false);
};

#pragma once

#include "Blueprint/UserWidget.h"
#include "GameFramework/InputMode.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "WidgetBlueprintLibrary.generated.h"

/** What scripts do with widgets. */
UCLASS()
class ENGINE_API UWidgetBlueprintLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()

public:
	/** In the order in which they were made. Top-level ones are those that lie in the viewport itself. */
	UFUNCTION(BlueprintCallable)
	static void GetAllWidgetsOfClass(UObject* WorldContextObject, TArray<UUserWidget*>& FoundWidgets,
		TSubclassOf<UUserWidget> WidgetClass, bool TopLevelOnly = true);

	UFUNCTION(BlueprintPure)
	static FEventReply Handled() { return FEventReply(true); }
	UFUNCTION(BlueprintPure)
	static FEventReply Unhandled() { return FEventReply(false); }

	// Who hears the player's keys. Flushing releases every held key.

	static void SetInputMode_GameAndUIEx(APlayerController* playerController, UWidget* widgetToFocus = nullptr,
		EMouseLockMode mouseLockMode = EMouseLockMode::DoNotLock, bool hideCursorDuringCapture = true, bool flushInput = false);
	static void SetInputMode_GameOnly(APlayerController* playerController, bool flushInput = false);
};

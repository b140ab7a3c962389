#pragma once

#include "Blueprint/UserWidget.h"
#include "Engine/TimerHandle.h"
#include "Interface/QPHUDBase.h"
#include "QPDebugOverlayWidget.generated.h"

/**
 * Text over the game that informs developers and testers, one page at a time. A Blueprint class defines the layout.
 *
 * The game instance owns the only instance, and AQPHUDBase shows and hides it. All data is read again once per second.
 */
UCLASS(Abstract)
class VARNHOLT_API UQPDebugOverlayWidget : public UUserWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeDestruct() override;

	UFUNCTION(BlueprintPure)
	EDebugOverlayType GetCurrentDebugOverlayType() const { return mType; }
	void SetDebugOverlayType(EDebugOverlayType type);
	UFUNCTION(BlueprintImplementableEvent)
	void UpdateDebugOverlayData(const TArray<FString>& debugOverlayData);

private:
	UFUNCTION()
	void UpdateDebugOverlay();

	// Pages. Each function appends the lines of one page, and leaves out values that are not available.

	UFUNCTION()
	void GetDefaultOverlayData(TArray<FString>& out_debugOverlayData) const;
	UFUNCTION()
	void GetStoryOverlayData(TArray<FString>& out_debugOverlayData) const;
	UFUNCTION()
	void GetOptionsOverlayData(TArray<FString>& out_debugOverlayData) const;
	UFUNCTION()
	void GetStatisticsOverlayData(TArray<FString>& out_debugOverlayData) const;
	UFUNCTION()
	void GetShoppingListOverlayData(TArray<FString>& out_debugOverlayData) const;
	UFUNCTION()
	void GetAdvancedGameSettingsOverlayData(TArray<FString>& out_debugOverlayData) const;
	UFUNCTION()
	void GetOnlineInfoOverlayData(TArray<FString>& out_debugOverlayData) const;

	EDebugOverlayType mType = EDebugOverlayType::DOT_Default;
	FTimerHandle mUpdateTimer;
};

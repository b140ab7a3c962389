#pragma once

#include "Blueprint/UserWidget.h"
#include "Engine/TimerHandle.h"
#include "Interface/QPHUDBase.h"
#include "QPDebugOverlayWidget.generated.h"

/**
 * Lines over the game that tell developers and testers what goes on, one page at a time. Content lays them out.
 *
 * The game instance has the only one; AQPHUDBase shows it and hides it. Once a second it reads everything anew.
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

	// The pages. Each adds its lines; those that nobody can tell are missing.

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

#pragma once

#include "GameFramework/HUD.h"
#include "SessionCreationInteractionHandler.h"
#include "QPHUDBase.generated.h"

class UQPBaseUI;

/** Page of the debug overlay. */
UENUM(BlueprintType)
enum class EDebugOverlayType : uint8
{
	DOT_Default,
	DOT_Story,
	DOT_Options,
	DOT_Statistics,
	DOT_ShoppingList,
	DOT_AdvancedGameSettings,
	DOT_OnlineInfo
};

/** Base class for the HUD of the local player, in menus and in the game. */
UCLASS(Abstract)
class VARNHOLT_API AQPHUDBase : public AHUD, public ISessionCreationInteractionHandler
{
	GENERATED_BODY()
public:
	/** Root widget of all screens. Null until it is constructed. */
	UFUNCTION(BlueprintPure)
	UQPBaseUI* GetBaseUI() const { return mBaseUI; }
	void SetBaseUI(UQPBaseUI* baseUI) { mBaseUI = baseUI; }

	/** Asks whether to play offline instead. If no prompt is configured, shows a popup and creates the offline session immediately. */
	void ShowSessionCreationFailurePopup(TDelegate<void(EOfflineSessionPromptResult)> onResult) override;
	void HideSessionCreationFailurePopup() override;

	// Console commands

	UFUNCTION(Exec)
	void ToggleDebugOverlay();
	UFUNCTION(Exec)
	void ToggleOptionsDebugOverlay();
	UFUNCTION(Exec)
	void ToggleStatisticsDebugOverlay();
	UFUNCTION(Exec)
	void ToggleShoppingListDebugOverlay();
	UFUNCTION(Exec)
	void ToggleAdvancedGameSettingsDebugOverlay();
	UFUNCTION(Exec)
	void ToggleOnlineInfoDebugOverlay();
	UFUNCTION(Exec)
	void ToggleStoryDebugOverlay() {}
	/** Switches between the primary and the secondary language of the game settings. */
	UFUNCTION(Exec)
	void QuickSwitchLanguage();
	/** Shows this page of the debug overlay, or closes the overlay if the page is open already. */
	static void ToggleDebugOverlayWidget(UWorld* world, EDebugOverlayType type);

protected:
	UPROPERTY()
	TObjectPtr<UQPBaseUI> mBaseUI;
};

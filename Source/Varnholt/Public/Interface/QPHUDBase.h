#pragma once

#include "GameFramework/HUD.h"
#include "SessionCreationInteractionHandler.h"
#include "QPHUDBase.generated.h"

class UQPBaseUI;

/** What the debug overlay tells of. */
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

/** What the person at this machine sees in front of the world, in menus and in the game. */
UCLASS(Abstract)
class VARNHOLT_API AQPHUDBase : public AHUD, public ISessionCreationInteractionHandler
{
	GENERATED_BODY()
public:
	/** The root of all screens; null until it is there. */
	UFUNCTION(BlueprintPure)
	UQPBaseUI* GetBaseUI() const { return mBaseUI; }
	void SetBaseUI(UQPBaseUI* baseUI) { mBaseUI = baseUI; }

	/** No online session could be made: would an offline one do? Without content for that question it would. */
	void ShowSessionCreationFailurePopup(TDelegate<void(EOfflineSessionPromptResult)> onResult) override;
	void HideSessionCreationFailurePopup() override;

	// On the console.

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
	/** Between the two languages that the player has chosen. */
	UFUNCTION(Exec)
	void QuickSwitchLanguage();
	/** Shows the overlay, or another page of it, or takes it away. */
	static void ToggleDebugOverlayWidget(UWorld* world, EDebugOverlayType type);

protected:
	UPROPERTY()
	TObjectPtr<UQPBaseUI> mBaseUI;
};

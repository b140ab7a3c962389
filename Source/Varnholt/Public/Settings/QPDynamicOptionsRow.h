#pragma once

#include "Interface/QPUserWidget.h"
#include "Settings/QPOptionInterface.h"
#include "Settings/QPOptionRowData.h"
#include "UObject/ScriptInterface.h"
#include "QPDynamicOptionsRow.generated.h"

class UQPOptionsValueController;
class UQPUserSetting;

UENUM(BlueprintType)
enum class EOptionCategory : uint8
{
	OC_Gameplay = 0,
	OC_Audio = 1,
	OC_Video = 2,
	OC_Controls = 3,
	OC_Keybindings = 4,
	OC_UserInterface = 5,
	OC_Online = 6,
	OC_Debug = 7
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnOptionRowHovered, UQPDynamicOptionsRow*, optionRow);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnOptionRowUnhovered, UQPDynamicOptionsRow*, optionRow);

/**
 * A row of an options menu: the name of an option, the widget that changes its value, and the rows of its sub-options.
 *
 * A widget Blueprint defines the layout. UQPOptionsLibrary creates the rows of options with a UQPUserSetting. Blueprints create all other
 * rows.
 */
UCLASS(Abstract)
class VARNHOLT_API UQPDynamicOptionsRow : public UQPUserWidget
{
	GENERATED_BODY()
public:
	void InitOptionRow(UQPUserSetting* userSetting, IQPOptionInterface* optionInterface);
	void InitOptionRow(const FOptionRowData& rowData, TSubclassOf<UQPOptionsValueController> valueControllerClass,
		IQPOptionInterface* optionInterface);

	UFUNCTION(BlueprintPure)
	FOptionRowData GetOptionRowData() const;
	/** Null if a Blueprint has created the row without a UQPUserSetting. */
	UFUNCTION(BlueprintPure)
	UQPUserSetting* GetUserSetting() const { return mUserSetting; }
	UFUNCTION(BlueprintPure)
	UQPOptionsValueController* GetValueControllerWidget() const { return mValueControllerWidget; }
	UFUNCTION(BlueprintPure)
	EOptionCategory GetOptionCategory() const { return EOptionCategory::OC_Gameplay; }

	void AddSubOption(UQPDynamicOptionsRow* subOption);
	UFUNCTION(BlueprintPure)
	TArray<UQPDynamicOptionsRow*> GetSubOptions() const;
	/** True if the rows of the sub-options are shown. Only stores the value. The Blueprint shows and hides the rows. */
	UFUNCTION(BlueprintPure)
	bool GetSubOptionsVisibility() const { return mSubOptionsVisible; }
	UFUNCTION(BlueprintCallable)
	void SetSubOptionsVisibility(bool isVisible) { mSubOptionsVisible = isVisible; }

	// Pending changes

	UFUNCTION(BlueprintPure)
	bool IsPendingApply() const;
	UFUNCTION(BlueprintPure)
	bool IsPendingRestart() const;
	UFUNCTION(BlueprintCallable)
	void OnOptionApplied();
	UFUNCTION(BlueprintCallable)
	void OnOptionReverted();

	// Events for the row's Blueprint

	UFUNCTION(BlueprintImplementableEvent)
	void OnOptionRowInit();
	/** Called when the displayed value has to be updated. */
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void OnOptionValueUpdated();
	UFUNCTION(BlueprintImplementableEvent)
	void OnSubOptionsUpdated();
	/** Called when the result of IsPendingApply or IsPendingRestart may have changed. */
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void UpdatePendingIconsVisibilty();

	UPROPERTY(BlueprintAssignable, BlueprintCallable)
	FOnOptionRowHovered mOnOptionRowHovered;
	UPROPERTY(BlueprintAssignable, BlueprintCallable)
	FOnOptionRowUnhovered mOnOptionRowUnhovered;

protected:
	/** Does nothing, because the row has no option yet at this time. The Blueprint initializes the row later, in OnOptionRowInit. */
	void NativePreConstruct() override {}

private:
	/** Data of the option if mUserSetting is null. */
	FOptionRowData mRowData;
	UPROPERTY(Transient)
	TObjectPtr<UQPUserSetting> mUserSetting;
	UPROPERTY(Transient)
	TScriptInterface<IQPOptionInterface> mOptionInterface;
	UPROPERTY(Transient)
	TObjectPtr<UQPOptionsValueController> mValueControllerWidget;
	UPROPERTY(Transient)
	TArray<TObjectPtr<UQPDynamicOptionsRow>> mSubOptions;
	bool mSubOptionsVisible = false;
};

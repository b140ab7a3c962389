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
 * A row of an options menu: the name of an option, the widget with which players choose its value, and the rows below it.
 *
 * Content lays it out. Made by UQPOptionsLibrary for options that are described, and by content itself for others.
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
	/** Null for a row that content made without a description. */
	UFUNCTION(BlueprintPure)
	UQPUserSetting* GetUserSetting() const { return mUserSetting; }
	UFUNCTION(BlueprintPure)
	UQPOptionsValueController* GetValueControllerWidget() const { return mValueControllerWidget; }
	UFUNCTION(BlueprintPure)
	EOptionCategory GetOptionCategory() const { return EOptionCategory::OC_Gameplay; }

	// The rows below it.

	void AddSubOption(UQPDynamicOptionsRow* subOption);
	UFUNCTION(BlueprintPure)
	TArray<UQPDynamicOptionsRow*> GetSubOptions() const;
	/** Content shows and hides them. */
	UFUNCTION(BlueprintPure)
	bool GetSubOptionsVisibility() const { return mSubOptionsVisible; }
	UFUNCTION(BlueprintCallable)
	void SetSubOptionsVisibility(bool isVisible) { mSubOptionsVisible = isVisible; }

	// What becomes of a choice.

	/** Something is chosen, and not applied yet. */
	UFUNCTION(BlueprintPure)
	bool IsPendingApply() const;
	UFUNCTION(BlueprintPure)
	bool IsPendingRestart() const;
	UFUNCTION(BlueprintCallable)
	void OnOptionApplied();
	UFUNCTION(BlueprintCallable)
	void OnOptionReverted();

	// For content.

	UFUNCTION(BlueprintImplementableEvent)
	void OnOptionRowInit();
	/** What the row shows is out of date. */
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void OnOptionValueUpdated();
	UFUNCTION(BlueprintImplementableEvent)
	void OnSubOptionsUpdated();
	/** Whether something waits to be applied, or for a restart, may have changed. */
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void UpdatePendingIconsVisibilty();

	UPROPERTY(BlueprintAssignable, BlueprintCallable)
	FOnOptionRowHovered mOnOptionRowHovered;
	UPROPERTY(BlueprintAssignable, BlueprintCallable)
	FOnOptionRowUnhovered mOnOptionRowUnhovered;

protected:
	/** Content prepares a row when it has its option, not before. */
	void NativePreConstruct() override {}

private:
	/** Of a row without a description. */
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

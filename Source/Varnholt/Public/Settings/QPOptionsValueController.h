#pragma once

#include "Blueprint/UserWidget.h"
#include "Interface/QPKeybinding.h"
#include "Settings/QPOptionInterface.h"
#include "Settings/QPOptionRowData.h"
#include "UObject/ScriptInterface.h"
#include "QPOptionsValueController.generated.h"

class UQPDynamicOptionsRow;
class UQPUserSetting;

/**
 * The widget with which players change an option's value: a check box, a slider or a list. Drawn by a widget Blueprint.
 *
 * Belongs to a row of the options menu, and reads and writes the option for this row.
 */
UCLASS(Abstract)
class VARNHOLT_API UQPOptionsValueController : public UUserWidget
{
	GENERATED_BODY()
public:
	void InitValueController(UQPUserSetting* userSetting, UQPDynamicOptionsRow* parentRow, IQPOptionInterface* optionInterface);
	void InitValueController(const FOptionRowData& rowData, UQPDynamicOptionsRow* parentRow, IQPOptionInterface* optionInterface);
	void NativeConstruct() override;

	UFUNCTION(BlueprintPure)
	TScriptInterface<IQPOptionInterface> GetOptionInterface() const { return mOptionInterface; }
	const FString& GetSettingIndentifier() const;
	UFUNCTION(BlueprintPure)
	FOptionRowData GetOptionRowData() const;
	EOptionType GetOptionType() const;

	// Current value, and the entries from which players can choose

	UFUNCTION(BlueprintPure)
	bool GetBoolOptionValue() const;
	/** Selects the next or previous entry. Returns false at the ends of the list. */
	UFUNCTION(BlueprintCallable)
	bool ChangeSelection(const FText& currentSelection, bool increase);
	/** Empty if no entry has the current value. */
	UFUNCTION(BlueprintPure)
	FText GetCurrentSelectionText() const;
	TArray<FIntegerSelection> GetIntegerSelectionValues() const;
	bool CanSelectIndex(int32 index) const;
	bool GetBlockLastIndexFromManualSelection() const;
	UFUNCTION(BlueprintPure)
	bool IsOptionEditable() const;

	// Events for the widget's Blueprint. Called by the row of the options menu that contains this widget.

	UFUNCTION(BlueprintImplementableEvent)
	void OnInitValueController();
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void OnOptionValueUpdated();
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void OnOptionAnalogValueUpdated(float value);
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void OnOptionApplied();
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void OnOptionReverted();
	virtual void OnOptionReverted_Implementation() {}
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void OnOptionValueReset();
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void OnOptionClicked();
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void OnOptionIncreased();
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void OnOptionDecreased();
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void OnRowFocused();
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void OnRowUnfocused();
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void OnRowHovered();
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void OnRowUnhovered();

	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	bool IsPendingApply() const;
	virtual bool IsPendingApply_Implementation() const;
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	bool IsPendingRestart() const;
	virtual bool IsPendingRestart_Implementation() const;
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	bool ShouldBeClickable() const;
	virtual bool ShouldBeClickable_Implementation() const { return false; }
	/** Gets the hint for the key that activates the option. Returns false if there is no hint. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	bool HandleActivateDetails(FQPKeyHint& out_keyHint);
	virtual bool HandleActivateDetails_Implementation(FQPKeyHint& out_keyHint) { return false; }
	/** Returns false if there is no hint for the key that resets the value. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	bool HandleResetValueDetails(FQPKeyHint& out_keyHint);
	virtual bool HandleResetValueDetails_Implementation(FQPKeyHint& out_keyHint) { return false; }

protected:
	/** Data of an option without a user setting. Not used if mUserSetting is set. */
	UPROPERTY(BlueprintReadOnly)
	FOptionRowData mOptionRowData;
	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<UQPUserSetting> mUserSetting;
	/** True if native code has created the widget for an option. False if it was placed in a widget Blueprint. */
	UPROPERTY(BlueprintReadOnly)
	bool mIsDynamicOption = false;
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<UQPDynamicOptionsRow> mParentOptionRow;
	UPROPERTY(Transient)
	TScriptInterface<IQPOptionInterface> mOptionInterface;
};

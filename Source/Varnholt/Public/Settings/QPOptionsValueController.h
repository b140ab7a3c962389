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
 * The widget with which players choose an option's value: a box to tick, a slider, a list. Content draws it.
 *
 * Belongs to a row, and reads and writes the option for it.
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
	/** The option's id. */
	const FString& GetSettingIndentifier() const;
	UFUNCTION(BlueprintPure)
	FOptionRowData GetOptionRowData() const;
	EOptionType GetOptionType() const;

	// Choosing.

	UFUNCTION(BlueprintPure)
	bool GetBoolOptionValue() const;
	/** To the neighbour of the entry of that name. False, and nothing changes, at either end. */
	UFUNCTION(BlueprintCallable)
	bool ChangeSelection(const FText& currentSelection, bool increase);
	/** Empty when no entry has the value. */
	UFUNCTION(BlueprintPure)
	FText GetCurrentSelectionText() const;
	TArray<FIntegerSelection> GetIntegerSelectionValues() const;
	/** Whether players may choose that entry of the list. */
	bool CanSelectIndex(int32 index) const;
	bool GetBlockLastIndexFromManualSelection() const;
	/** Whether players may change the option at the moment. */
	UFUNCTION(BlueprintPure)
	bool IsOptionEditable() const;

	// For content. The row raises them.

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

	/** Something is chosen, and not applied yet. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	bool IsPendingApply() const;
	virtual bool IsPendingApply_Implementation() const;
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	bool IsPendingRestart() const;
	virtual bool IsPendingRestart_Implementation() const;
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	bool ShouldBeClickable() const;
	virtual bool ShouldBeClickable_Implementation() const { return false; }
	/** False when nothing is to be told of the key that activates the option. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	bool HandleActivateDetails(FQPKeyHint& out_keyHint);
	virtual bool HandleActivateDetails_Implementation(FQPKeyHint& out_keyHint) { return false; }
	/** The same for the key that resets the value. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	bool HandleResetValueDetails(FQPKeyHint& out_keyHint);
	virtual bool HandleResetValueDetails_Implementation(FQPKeyHint& out_keyHint) { return false; }

protected:
	/** Of an option without a description. */
	UPROPERTY(BlueprintReadOnly)
	FOptionRowData mOptionRowData;
	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<UQPUserSetting> mUserSetting;
	/** Made for an option by code, not placed by content. */
	UPROPERTY(BlueprintReadOnly)
	bool mIsDynamicOption = false;
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<UQPDynamicOptionsRow> mParentOptionRow;
	UPROPERTY(Transient)
	TScriptInterface<IQPOptionInterface> mOptionInterface;
};

#pragma once

#include "MVVMViewModelBase.h"
#include "Settings/QPGameUserSettings.h"
#include "QPNetlaceModeModel.generated.h"

/** Online mode that a player has selected in the popup of the main menu, but not confirmed yet. */
UCLASS()
class VARNHOLT_API UQPNetlaceModeModel : public UMVVMViewModelBase
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	ENetlaceMode GetSelectedMode() const { return mSelectedMode; }
	UFUNCTION(BlueprintCallable)
	void SetSelectedMode(ENetlaceMode mode) { UE_MVVM_SET_PROPERTY_VALUE(mSelectedMode, mode); }

private:
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	ENetlaceMode mSelectedMode = ENetlaceMode::Undefined;
};

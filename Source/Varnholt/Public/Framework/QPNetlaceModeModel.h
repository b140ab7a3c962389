#pragma once

#include "MVVMViewModelBase.h"
#include "Settings/QPGameUserSettings.h"
#include "QPNetlaceModeModel.generated.h"

/** What somebody has picked in the main menu's question how they want to play online, before they confirm it. */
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

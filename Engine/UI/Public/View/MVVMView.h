#pragma once

#include "Extensions/UserWidgetExtension.h"
#include "INotifyFieldValueChanged.h"
#include "UObject/ScriptInterface.h"
#include "MVVMView.generated.h"

/** Stores the view models of a user widget by their names. */
UCLASS()
class ENGINE_API UMVVMView : public UUserWidgetExtension
{
	GENERATED_BODY()

public:
	/** Sets the view model with this name, or removes it if ViewModel is null. Returns false if the name is None. */
	UFUNCTION(BlueprintCallable)
	bool SetViewModel(FName ViewModelName, TScriptInterface<INotifyFieldValueChanged> ViewModel);
	UFUNCTION(BlueprintPure)
	TScriptInterface<INotifyFieldValueChanged> GetViewModel(FName ViewModelName) const;

private:
	UPROPERTY(Transient)
	TMap<FName, TScriptInterface<INotifyFieldValueChanged>> ViewModels;
};

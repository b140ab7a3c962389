#pragma once

#include "Decor/Signs/QPSignPrefabWidget.h"
#include "Interface/QPInteractWidget.h"
#include "QPPrefabSignInteract.generated.h"

/** The window in which players write on a sign. Content says how they choose. */
UCLASS(Abstract)
class VARNHOLT_API UQPPrefabSignInteract : public UQPInteractWidget
{
	GENERATED_BODY()
public:
	/** Replaces what the array held. Without a sign, nothing happens. */
	UFUNCTION(BlueprintCallable)
	void GetAvailablePrefabLayouts(TArray<TSoftClassPtr<UQPSignPrefabWidget>>& out_prefabLayouts) const;
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void SetPrefabLayout(const TSoftClassPtr<UQPSignPrefabWidget>& prefabLayout);
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void SetElementText(const FString& elementName, const FString& newText);
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void SetElementIconID(const FString& elementName, int32 iconID);
};

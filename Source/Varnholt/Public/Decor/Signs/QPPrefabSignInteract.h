#pragma once

#include "Decor/Signs/QPSignPrefabWidget.h"
#include "Interface/QPInteractWidget.h"
#include "QPPrefabSignInteract.generated.h"

/** The window in which players edit a sign. A widget Blueprint derives from it. */
UCLASS(Abstract)
class VARNHOLT_API UQPPrefabSignInteract : public UQPInteractWidget
{
	GENERATED_BODY()
public:
	/** Replaces the content of the array by the layouts of the sign's type. Does nothing if there is no sign. */
	UFUNCTION(BlueprintCallable)
	void GetAvailablePrefabLayouts(TArray<TSoftClassPtr<UQPSignPrefabWidget>>& out_prefabLayouts) const;
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void SetPrefabLayout(const TSoftClassPtr<UQPSignPrefabWidget>& prefabLayout);
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void SetElementText(const FString& elementName, const FString& newText);
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void SetElementIconID(const FString& elementName, int32 iconID);
};

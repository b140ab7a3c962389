#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "PanelSlot.generated.h"

class UPanelWidget;
class UWidget;

/** Connects a panel with one of its child widgets, and stores the layout settings for this child. */
UCLASS(BlueprintType, EditInlineNew)
class ENGINE_API UPanelSlot : public UObject
{
	GENERATED_BODY()

public:
	virtual void ReleaseSlateResources(bool releaseChildren);

	UPROPERTY()
	TObjectPtr<UPanelWidget> Parent;
	UPROPERTY(EditAnywhere, Instanced)
	TObjectPtr<UWidget> Content;
};

#pragma once

#include "Blueprint/UserWidget.h"
#include "QPInventorySettingsWidget.generated.h"

class AQPEquipment;

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnInventorySettingsWidgetClosed);

/** The settings of a piece of equipment, opened at its item in the inventory. */
UCLASS(Abstract)
class VARNHOLT_API UQPInventorySettingsWidget : public UUserWidget
{
	GENERATED_BODY()
public:
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<AQPEquipment> mEquipment;
	UPROPERTY(BlueprintAssignable)
	FOnInventorySettingsWidgetClosed OnInventorySettingsWidgetClosed;
};

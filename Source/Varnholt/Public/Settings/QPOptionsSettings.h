#pragma once

#include "Engine/DeveloperSettings.h"
#include "Settings/QPOptionRowData.h"
#include "UObject/SoftObjectPtr.h"
#include "QPOptionsSettings.generated.h"

class UInputAction;
class UQPDynamicOptionsRow;
class UQPOptionsValueController;

/** Content that the options need. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPOptionsSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPOptionsSettings* Get() { return GetDefault<UQPOptionsSettings>(); }

	// The options menu.

	/** With which players choose, by how the value is chosen. */
	UPROPERTY(EditAnywhere, Config)
	TMap<EOptionType, TSoftClassPtr<UQPOptionsValueController>> mOptionTypeWidgetsClasses;
	/** For lists that fold. */
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPOptionsValueController> mDropDownWidgetClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPDynamicOptionsRow> mOptionRowWidgetClass;

	// What stands for the keys that make others a combination.

	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UInputAction> mCtrlInputAction;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UInputAction> mShiftInputAction;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UInputAction> mAltInputAction;
};

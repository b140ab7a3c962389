#pragma once

#include "Engine/DeveloperSettings.h"
#include "Settings/QPOptionRowData.h"
#include "UObject/SoftObjectPtr.h"
#include "QPOptionsSettings.generated.h"

class UInputAction;
class UMaterialParameterCollection;
class UQPDynamicOptionsRow;
class UQPOptionsValueController;
class UQPUserSettingCategory;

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

	/** Resetting this page chooses the picture's quality anew. */
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPUserSettingCategory> mVideoQualityCategory;
	/** Levels of the picture's quality, and what the graphics card has to reach for each: the lowest first. */
	UPROPERTY(EditAnywhere, Config)
	TMap<int32, float> mVideoQualityBenchmarkMapping;
	/** Gets the colours of previews. */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UMaterialParameterCollection> mHologramColourParameterCollection;

	// What stands for the keys that make others a combination.

	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UInputAction> mCtrlInputAction;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UInputAction> mShiftInputAction;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UInputAction> mAltInputAction;
};

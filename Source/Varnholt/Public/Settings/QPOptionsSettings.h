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

/** Widget classes and other assets of the options menu. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPOptionsSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPOptionsSettings* Get() { return GetDefault<UQPOptionsSettings>(); }

	UPROPERTY(EditAnywhere, Config)
	TMap<EOptionType, TSoftClassPtr<UQPOptionsValueController>> mOptionTypeWidgetsClasses;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPOptionsValueController> mDropDownWidgetClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPDynamicOptionsRow> mOptionRowWidgetClass;

	/**
	 * Category that contains the video quality options. Resetting this category also initializes the video quality preset and the upscaling
	 * preset again.
	 */
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPUserSettingCategory> mVideoQualityCategory;
	/** Video quality levels, and the graphics benchmark result that each requires. The lowest level comes first. */
	UPROPERTY(EditAnywhere, Config)
	TMap<int32, float> mVideoQualityBenchmarkMapping;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UMaterialParameterCollection> mHologramColourParameterCollection;

	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UInputAction> mCtrlInputAction;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UInputAction> mShiftInputAction;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UInputAction> mAltInputAction;
};

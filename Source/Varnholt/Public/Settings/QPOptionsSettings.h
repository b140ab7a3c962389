#pragma once

#include "Engine/DeveloperSettings.h"
#include "UObject/Class.h"
#include "UObject/SoftObjectPtr.h"
#include "QPOptionsSettings.generated.h"

class UInputAction;

/** Content that the options need. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPOptionsSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPOptionsSettings* Get() { return GetDefault<UQPOptionsSettings>(); }

	// What stands for the keys that make others a combination.

	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UInputAction> mCtrlInputAction;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UInputAction> mShiftInputAction;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UInputAction> mAltInputAction;
};
